/*
 * Fills the screen shown on the way to a place. Activated picks a random tip and puts the player's
 * hero and pet on the ship; EachFrame keeps looking for the map and shows the place's name once
 * there is one.
 */
#include "game/world/travel/destination.h"

#include "engine/picture/models/figure.h"
#include "game/companions/pet_control.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/random_control.h"

namespace {

std::string AnyTip() {
  // The list's size is the next number to try, so a gap ends the search: of TIP_0, TIP_1 and TIP_3
  // only the first two are found.
  List<std::string> tips;
  while (const auto next = MLocaleManager::GetOrNull("TIP_" + std::to_string(tips.size()))) tips.push_back(*next);
  return tips.empty() ? "" : RandomControl::GetRandomElement(tips);
}

}

void Destination::Activated() {
  tf_tip->text = AnyTip();
  ship->SetData("SHIP");
  if (!ship->modelGO()) return;
  const auto& me = DataControl::MyMinoData;
  for (auto& hero : ship->modelGO()->Below<MinoPresentation>()) {
    if (me)
      hero->SetData(me);
    else
      hero->object->SetActive(false);
  }
  const std::string pet = me ? PetControl::GetCurrentPetPrefabKey(*me) : "";
  if (const auto companion = ship->modelGO()->Child("friend"))
    companion->Get<Figure>()->model = {pet.empty() ? "pet" : pet, "pet"};
}
void Destination::EachFrame() {
  const auto map = PlaceControl::CurrentMapAssetData;
  words->SetActive(bool(map));
  if (map) tf_place->text = MLocaleManager::Get(PlaceControl::IsVisiting() ? "MAP_ISLAND" : map->key);
}
