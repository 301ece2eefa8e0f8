// Whatever moves, can be hit or looked for in the present place, by id and by layer. Each is stepped with the physics.
#pragma once
#include "game/data/records/character_data.h"

struct MinoData;
struct SpotData;

struct CollisionLayer {  // of players: who is a friend in a fight, by the player's id or the guild's
  static constexpr const char *NONE = "NONE", *ALL = "ALL", *SKILL = "SKILL", *MONSTER = "MONSTER", *USER = "USER";
  static void SetCollisionLayer(MinoData&);
  static std::string GetCollisionLayer(const SpotData&);
};

class SimulateControl {
 public:
  using Objects = Dict<std::string, ISimulateData::Handle>;  // in the order in which they came
  static Objects simulateDataDic;
  static Dict<std::string, Objects> simulateDataLayerDic;
  static Dict<std::string, std::string> registedLayerDic;  // under which each is found there

  static void Init(), Dispose();
  static void AddSimulateData(const std::string& id, ISimulateData&);  // again: replaces it, or follows its layer
  static void RemoveSimulateData(const std::string& id, const ISimulateData&);  // only while it is this one
  static void ResetSimulateData(const std::string& id, ISimulateData&, const std::string& newLayer);
  template <class T> static void AddSimulateData(const std::string& id, const Ptr<T>& data) {
    AddSimulateData(id, *data);
  }
  template <class T> static void RemoveSimulateData(const std::string& id, const Ptr<T>& data) {
    RemoveSimulateData(id, *data);
  }
  static void ClearSimulateDataWithoutMe(const std::string& myID);

  // The nearest that lives. Height doesn't count; of equals the first registered.
  static ISimulateData::Handle GetNearestMonster(const CharacterData&);
  static ISimulateData::Handle GetNearestSimulateData(Vec3 pos, float radius, const std::string& layer);
  static float DistanceXZ(Vec3 a, Vec3 b);
  static void UpdateSimulateData();
};
