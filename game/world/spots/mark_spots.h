// Spots that mark the ground: where something will happen, and how far an area reaches.
#pragma once
#include "game/world/spots/spot_object.h"

class ApplyShape;
class TimeSignboard;

class TimeSpot : public SpotObject {
 public:
  void SetData(const SpotData& newData, bool isRegistRefresh) override;
  void Clear() override;
  void Dispose(bool dissolve) override;  // never dissolves
  FIELDS(TimeSpot, SpotObject)

 private:
  void CloseSign();
  Lease<TimeSignboard> timeSign;
};

class AreaCircle : public SpotObject {
 public:
  void SetData(const SpotData& newData, bool isRegistRefresh) override;
  void Clear() override;
  FIELDS(AreaCircle, SpotObject)

 private:
  Lease<ApplyShape> shape;
};
