#include "game/world/travel/destination.h"

#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"

void Destination::Activated() {
  constexpr int tips = 6;
  tf_tip->text = MLocaleManager::Get("TIP_" + std::to_string(Random::Whole(0, tips)));
  ship->SetData("SHIP");
  const auto hero = ship->modelGO() ? ship->modelGO()->Below<MinoPresentation>() : List<Ref<MinoPresentation>>();
  for (auto& mine : hero)
    DataControl::MyMinoData ? mine->SetData(DataControl::MyMinoData) : mine->object->SetActive(false);
}
void Destination::EachFrame() {
  const auto map = PlaceControl::CurrentMapAssetData;
  words->SetActive(bool(map));
  if (map) tf_place->text = MLocaleManager::Get(PlaceControl::IsVisiting() ? "MAP_ISLAND" : map->key);
}
