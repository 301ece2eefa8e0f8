// The root of a stage, and what drifts across it.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"

struct MapFlowData {  // one kind of drifting object
  struct Bounds {
    Vec3 center{0}, extents{0};
    FIELDS(Bounds, center, extents)
  } bounds;
  Vec2 speed{0};  // lowest and highest, along x
  int count = 0;
  List<std::string> prefabList;  // each object is one of these
  FIELDS(MapFlowData, bounds, speed, count, prefabList)
};

class MapFlow : public Component {  // clouds, birds: each crosses its box and begins again at the other side
 public:
  static constexpr std::string_view FlowContainer = "FlowContainer";
  List<MapFlowData> mapFlowDataList;
  bool world = false;  // the boxes are given in the world, not in the stage
  void Created() override { SplatFlowObjects(); }
  void EachFrame() override;
  void Destroyed() override { ClearFlowObjects(); }
  void SplatFlowObjects(), ClearFlowObjects(), Dispose();
  FIELDS(MapFlow, Component, mapFlowDataList, world)

 private:
  struct ObjectFlowData {
    Ref<Object> obj;
    float speed;
    MapFlowData::Bounds bounds;
    Vec2 speedRange;
  };
  void Splat(const MapFlowData&, const Ref<Object>& container);
  void Place(Object&, Vec3) const;
  List<ObjectFlowData> flowObjects;
};

class Map : public MapFlow {
 public:
  Vec2 mapSize{0};  // x and z
  Map() { world = true; }
  void Created() override;
  FIELDS(Map, MapFlow, mapSize)
};
