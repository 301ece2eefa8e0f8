/*
 * Counts down to a moment in server time, rewriting the rest each second while active and
 * switching itself off when nothing is left. The three setters clear the former mode first, so a
 * boss listener does not outlive its use. TIME and BOSS count to targetTime, while GUILD_WAR works
 * out its text at each tick.
 */
#include "game/world/spots/time_board_ui.h"

#include "game/character/states/exploration_state_control.h"
#include "game/data/config/people.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/places/place_control.h"
#include "lib/account/firebase_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/text.h"

namespace {

constexpr const char *READY = "READY", *BOSS_PATH = "boss/";

int64_t Left(int64_t time) { return time - TimeControl::ServerUTCTime(); }

}

void TimeBoardUI::Clear() {
  if (auto watched = std::exchange(bossTime, nullptr)) watched->Dispose();
  object->SetActive(false);
}

void TimeBoardUI::ShowUntil(int64_t time) {
  targetTime = time;
  // A moment already past keeps the board hidden: a target of 100 at server time 130 leaves -30.
  object->SetActive(Left(time) > 0);
  Refresh();
}
void TimeBoardUI::SetData(int64_t time) {
  Clear();
  mode = TIME;
  ShowUntil(time);
}

void TimeBoardUI::SetBossData() {
  Clear();
  mode = BOSS;
  // Without a place the board stays hidden, as Clear left it.
  if (!PlaceControl::CurrentPlaceInfoData) return;
  bossTime = Make<DBStruct<int64_t>>(BOSS_PATH + PlaceControl::PlaceID(), FirebaseControl::run);
  bossTime->AddValueChangeListener({this, &TimeBoardUI::OnBossTime});
}
void TimeBoardUI::OnBossTime(const std::string& placeID, const int64_t& time) {
  // A time for a place that has been left meanwhile is dropped.
  if (placeID == PlaceControl::PlaceID()) ShowUntil(time);
}

void TimeBoardUI::SetGuildWarData() {
  Clear();
  mode = GUILD_WAR;
  // Refresh switches it off again at once if there is no war to show.
  object->SetActive(true);
  Refresh();
}
std::string TimeBoardUI::GuildWarText() const {
  const StateData* ready = ExplorationStateControl::GetState(*DataControl::MyMinoData->characterData, READY);
  // The player's own READY state goes before the end of the battle for as long as it has time
  // left.
  if (ready && Left(ready->end) > 0)
    return MLocaleManager::Get("GUILD_WAR_READY") + " " + MUtilTime::ToTimeString(Left(ready->end));
  const auto& map = PlaceControl::CurrentMapAssetData;
  const auto* battle = map ? ConfigManager::GUILD_BATTLE.Find(map->key) : nullptr;
  // No map or no battle gives 0, hence an empty text.
  const int64_t left = battle ? Left(battle->time.GetEndTime()) : 0;
  return left > 0 ? MUtilTime::ToTimeString(left) : "";
}

void TimeBoardUI::Refresh() {
  const int64_t left = Left(targetTime);
  tf_time->text = mode == GUILD_WAR ? GuildWarText() : left > 0 ? MUtilTime::ToTimeString(left) : "";
  if (tf_time->text.empty()) object->SetActive(false);
}

void TimeBoardUI::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {this, &TimeBoardUI::Refresh});
}
void TimeBoardUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}
void TimeBoardUI::Dispose() {
  Clear();
  MUIItem::Dispose();
}
