#include "game/world/travel/destination.h"

#include "game/data/sheets/asset_world.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"

void Destination::EachFrame() {
  const auto map = PlaceControl::CurrentMapAssetData;
  words->SetActive(bool(map));
  if (map) tf_place->text = MLocaleManager::Get(PlaceControl::IsVisiting() ? "MAP_ISLAND" : map->key);
}
