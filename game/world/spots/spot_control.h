// Mirrors the server's spots of the current place into objects on the map, and finds them again.
#pragma once
#include "game/data/records/place_data.h"
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/presentation/material_property_tweener.h"

class SkillObject;
class SpotObject;
enum class PLACE_TYPE : int;

class SpotControl {
 public:
  using SpotMap = Dict<std::string, Ptr<SpotData>>;
  static constexpr const char *OBJECT_PATH = "Prefab/Object/", *SKILL_PATH = "Prefab/Skill/",
                              *BLOB_ONLY_SKILL_PATH = "Prefab/Skill/BLOB_ONLY";
  static Dict<std::string, Lease<SpotObject>> SpotObjectDic;  // by spot; whose object has gone reads as none
  static Dict<std::string, Lease<SkillObject>> SkillObjectDic;
  static List<std::string> DeadSpot;  // died before they had an object

  static void RegisterRecords(), Init(), Dispose();
  static void ResetAllSpotData(SpotMap&), RefreshEventData(const Events&);
  static void SetSpotData(const SpotData&), RemoveSpotData(const std::string& spotKey);
  // In the place's model, as if the server had said so. Without data the spot goes.
  static void SetEventData(const std::string& spot, const SpotData* eventData);
  static void ClearAllObject(), RemoveSkillObject(SkillObject&);
  static void AddDeadSpot(const std::string& senderID) { DeadSpot.push_back(senderID); }

  static Lease<SpotObject> GetSpotObjectInCurrentPlace(const std::string& spotID);
  static Lease<SkillObject> GetSkillObjectInCurrentPlace(const std::string& spotID);
  // The first of equals wins; none: nothing fits.
  static Lease<SpotObject> GetNearestSpotObject(Vec3 pos, float radius);  // that offers something
  static Lease<SpotObject> GetNearestSpotObjectWithEventKey(Vec3 pos, const std::string& eventKey);
  static Lease<SpotObject> GetNearestSpotObjectWithLootKey(Vec3 pos, const std::string& lootKey);
  static Lease<SpotObject> GetNearestStructure(Vec3 pos, const std::string& structureKey);
  static Lease<SpotObject> GetNearestMonster(Vec3 pos, const std::string& monsterKey = {});
  static Lease<SpotObject> GetNearestMonster(Vec3 pos, const List<std::string>& monsterKeys);  // of any of them
  static void GetAreaSpotObject(Vec3 pos, List<Lease<SpotObject>>& result);
  static Ref<Object> SpotContainer();  // their parent on the map; none: no map is shown
  static bool IsDynamaic(SPOT_TYPE type) { return type == SPOT_TYPE::CHARACTER || type == SPOT_TYPE::PLANT; }

 private:
  static void SetSkillData(const SpotData&);
  static void PlaceChangeHandler(const PLACE_TYPE&), RefreshDataHandler(IslandData&, const Events&);
};
