// What a run's event asks of the player. The server answers with what happens at the spot.
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/net/answer.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"

namespace {

Ptr<JSOCRequest> AskAtSpot(const char* address) {
  // The spot is read when the request is made, so a later change of selection doesn't alter it.
  // With nothing selected the request still goes out, with an empty spot.
  const auto spot = TargetControl::SelectedSpotObject();
  return Ask(address, spot && spot->data ? spot->data->spot : std::string());
}

void PlayEvent(JSONResponse& answer) {
  // SelectedEventPresentation is left alone here, so the motion of the choice can still play,
  // unlike in PlayEventAfresh.
  if (answer.IsSuccess()) SpotEventControl::PlayEventPresentation();
}
void PlayEventAfresh(JSONResponse& answer) {  // without the motion of the choice that led here
  if (!answer.IsSuccess()) return;
  SpotEventControl::SelectedEventPresentation.clear();
  SpotEventControl::PlayEventPresentation();
}

template <class Row> void AddTags(List<std::string>& tags, const Ptr<Row>& row) {
  // A null row adds nothing, so callers can pass a lookup's result as it is. Tags that two rows
  // share appear twice.
  if (row) tags.insert(tags.end(), row->tag.begin(), row->tag.end());
}

}

void ExplorationControl::ProcessWithMatch(const List<int>& answers) {
  AskAtSpot("Exploration.ProcessWithMatch")->AddParam(answers)->Send(&PlayEvent);
}
void ExplorationControl::UseSkill(const std::string& skill) {
  AskAtSpot("Exploration.UseSkill")->AddParam(skill)->Send(&PlayEvent);
}

void ExplorationControl::UseItem(const std::string& item) {
  // Closed before the request is sent, so the popup is gone even if the server refuses.
  MUIManager::ClosePopup("ItemSelectPopupUI");
  const auto request = AskAtSpot("Exploration.UseItem");
  const auto* own = DataControl::MyLoadData->inventoryData->changeableItemDic.Find(item);
  // The parameters depend on the item. One found in changeableItemDic sends its key and then its
  // own id. Another sends its key and 1, also when it has no row, but one of category "PROPERTY"
  // sends the key alone.
  request->AddParam(own ? (*own)->key : item);
  const auto row = ItemAssetData::GetDataWithoutError(item);
  if (own)
    request->AddParam(item);
  else if (!row || row->category != "PROPERTY")
    request->AddParam(1);
  request->Send(&PlayEventAfresh);
}
void ExplorationControl::UseBagItem(const std::string& item, int count) {
  // No callback is given, so no presentation is started from here.
  AskAtSpot("Exploration.UseBagItem")->AddParam(item)->AddParam(count)->Send();
}
// Both rests use plain Ask, so no spot is sent, whatever is selected.
void ExplorationControl::RestWithAD() { Ask("Exploration.RestWithAD")->Send(&PlayEventAfresh); }
void ExplorationControl::RestWithStamina() { Ask("Exploration.RestWithStamina")->Send(&PlayEventAfresh); }

List<std::string> ExplorationControl::GetCurrentEventTagList() {
  List<std::string> tags;
  const auto spot = TargetControl::SelectedSpotObject();
  if (!spot || !spot->data || spot->data->key.empty()) return tags;
  AddTags(tags, EventAssetData::GetData(spot->data->key));
  // A foe waiting for battle adds the tags of its monster row to those of the event, so items fit
  // for either can be chosen.
  if (spot->data->type == SPOT_TYPE::BATTLE_READY && spot->data->character)
    AddTags(tags, MonsterAssetData::GetData(spot->data->character->key));
  return tags;
}
