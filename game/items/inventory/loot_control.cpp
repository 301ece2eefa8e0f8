/*
 * Keeps a basket of counts by key, which Loot sends whole and then empties. Adding and removing
 * tell the basket's listeners at once. The answer comes when the basket is already empty, so the
 * chat line is made from a copy taken before.
 */
#include "game/items/inventory/loot_control.h"

#include "game/character/control/target_control.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/place_type.h"
#include "game/social/chat/chat_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/exploration/run_choices.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"

std::string LootControl::GetState;

LootData& LootControl::LootData() {
  // The heap pointer is deliberately not freed, so the basket stays usable while other statics are
  // destroyed at exit.
  static const Ptr<::LootData>& basket = *new Ptr<::LootData>(Make<::LootData>());
  return *basket;
}

void LootControl::AddLootItem(const std::string& key) {
  ++LootData().lootDic[key];
  LootData().Refresh();
}
void LootControl::RemoveLootItem(const std::string& key) {
  int* count = LootData().lootDic.Find(key);
  if (!count) return;
  // A key that reaches 0 is removed, so a basket emptied by hand is really empty and gives no chat
  // line.
  if (--*count <= 0) LootData().lootDic.Remove(key);
  LootData().Refresh();
}
Lease<MUIItem> LootControl::ShowGetStateUI() {
  auto screen = MUIManager::AddAbsoluteUI<ExplorationChoiceStateUI>("Prefab/Exploration/ExplorationChoiceStateUI");
  const auto spot = TargetControl::SelectedSpotObject();
  if (screen && spot) screen->SetData(spot->data, TargetControl::SelectedEventKey());
  return screen;
}
void LootControl::ClearLootData() {
  GetState.clear();
  LootData().lootDic.clear();
}

void LootControl::Loot() {
  const PLACE_TYPE place = PlaceControl::Type.Current();
  const bool isRun = place == PLACE_TYPE::LOCK || place == PLACE_TYPE::PUBLIC;
  const auto spot = TargetControl::SelectedSpotObject();
  // Leaves before the basket is cleared, so what was picked is kept.
  if (!spot || !spot->data || (!isRun && place != PLACE_TYPE::ISLAND)) return;
  const Dict<std::string, int> picked = LootData().lootDic;
  Ask(isRun ? "Exploration.Process" : "Island.Process", spot->data->spot, spot->data->selectedEventIndex, picked)
      ->Send([picked](JSONResponse& answer) {
        if (!answer.IsSuccess()) return SpotEventControl::RepresentationEventObject();
        if (const std::string line = LootSystemMessage(picked); !line.empty()) ChatControl::SendSystemChat(line);
        SpotEventControl::PlayEventPresentation();
      });
  // Runs as soon as the request is sent, without waiting for the answer.
  ClearLootData();
}

std::string LootControl::LootSystemMessage(const Dict<std::string, int>& picked) {
  if (picked.empty()) return {};
  int sum = 0;
  for (auto& [key, count] : picked) sum += count;
  // Names one key, the first that the Dict yields, with the sum of all: 2 of one and 3 of another
  // give that name and 5.
  return Format(MLocaleManager::Get("SYSTEM_EXPLORATION_COLLECT"), MLocaleManager::Get(picked.begin()->first), sum);
}
