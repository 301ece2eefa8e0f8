// What stands where on the map that the player is in, and which maps belong together.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"
#include "lib/core/refreshable_data.h"

class Map;
class MapContainer;
enum class PLACE_TYPE : int;
struct IslandData;
struct MapAssetData;

struct MapTarget {  // what the map of the world shows when it opens next
  static std::string TargetMap, TargetMapGroup;
};

class MapControl {
 public:
  static Event<> OnMapStateChange;      // a switch of the place has changed
  static Event<> OnMapContainerChange;  // another stage is shown
  using Group = Dict<PLACE_TYPE, List<Ptr<MapAssetData>>>;
  static Dict<std::string, Group> MapGroupDic;
  static Ref<Map> CurrentMap;

  static void Init(), Dispose();
  static void SetMapGroupDic();
  static bool IsLocked(const MapAssetData&);  // until the player has cleared another one

  // The cards of a page, each for the map that its template names. Where the server has no such map, the next one that
  // fits stands in, unless another card shows it; a card without a map is hidden.
  struct Card {
    std::string& key;  // a map's, or the region of a story
    Ref<Object> object;
    bool (*fits)(const MapAssetData&);
  };
  static void FindMaps(const List<Card>&);

  static bool CheckMapState(const std::string& key, const std::string& value);
  static float GetHeight(Vec3 position);  // of the ground there
  static void SetPositionAndRotation(const std::string& spotID, const Ref<Object>& spotObject, Vec2 fallback);
  static void ChangeMapInnerPosition(Vec3& target);
  static void ShowIsle(const MapAssetData&, const Ref<Object>& in);  // from far above, in place of what lies there
  static Ref<MapContainer> CurrentMapContainer();
  static void SetCurrentMapContainer(Ref<MapContainer>);

 private:
  static void RefreshDataHandler(IslandData&, const Events&);
};
