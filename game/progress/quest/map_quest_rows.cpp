/*
 * Fills two small rows: a place's task as one line of text, and the time left until the place
 * closes, redrawn each second.
 */
#include "game/progress/quest/map_quest_rows.h"

#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"

void MapQuestItemUI::SetData(const Ptr<QuestAssetData>& quest, int index) {
  oddBG->SetActive(index % 2 == 0);
  const auto words = [](const std::string& of) { return MLocaleManager::GetOrNull("Q_" + of + "_ALARM"); };
  const auto map = PlaceControl::CurrentMapAssetData;
  // Wording goes from special to general: "Q_" + map key + "_ALARM", then the same with the task's
  // mission, then MAP_QUEST_ALARM. GetOrNull tells a missing text from a found one.
  auto text = map ? words(map->key) : std::nullopt;
  if (!text) text = words(quest->mission);
  const std::string thing = quest->condition.empty() ? "" : MLocaleManager::Get(quest->condition[0].condition.value);
  tf_quest->text = Format(text ? *text : MLocaleManager::Get(MAP_QUEST_ALARM), thing);
}

void PlaceLimitTimeUI::SetData(int64_t end) {
  activeTime = end;
  leftLabel = " " + MLocaleManager::Get("LEFT");
  // The end and label are set first, since Refresh reads both.
  TimeControl::AddSecondChangeAction(this, {Lease<PlaceLimitTimeUI>(this), &PlaceLimitTimeUI::Refresh});
  Refresh();
}
void PlaceLimitTimeUI::Refresh() {
  tf_time->text = MUtilTime::ToShortTimeString(activeTime - TimeControl::ServerUTCTime()) + leftLabel;
}
