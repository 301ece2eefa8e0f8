// Movers: each walks one character along its path, at the same pace as the server does.
#pragma once
#include "game/data/records/character_data.h"

class AIBase : public IAI {
 public:
  static constexpr Vec3 FORWARD_SCALE{1, 1, 1}, BACKWARD_SCALE{-1, 1, 1};
  CharacterData* characterData = nullptr;
  Vec3 forward = FORWARD_SCALE, backward = BACKWARD_SCALE;  // facing is a mirrored body, not a turned one

  void SetData(CharacterData&) override;
  void Simulate() override;
  void Dispose() override { characterData = nullptr; }
  ISimulateData::Handle Detect();  // aims at the nearest monster
  void SetPathSync(const List<float>& syncStart, int64_t syncTime, List<Vec3> path) override;
  virtual void MoveUpdate();
  void LookAt(const Lease<Object>& target) override;
  void LookAt(float angle) override;
  void MoveTo(Vec3 target, bool isTargetClear) override;
  void MoveStop() override;
  void MoveStopWithSync() override;
  void SetScale(Vec3) override;

 protected:
  void Face(bool toTheRight);
};

class AIMonster : public AIBase {};

class AIUser : public AIBase {  // another player
 public:
  void SetData(CharacterData&) override;
};
