/*
 * Shows the duels kept in my battle log. PvpLogUI::Read fetches the latest entries, and Refresh
 * makes a cell of each. A cell names a monster at once from the sheets, while for a player it has
 * to ask and wait. Cells are reused, so each cancels its open question before it takes another
 * duel or is recycled.
 */
#include "game/battle/duel/pvp_ui.h"

#include "game/data/config/hero.h"
#include "game/data/sheets/asset_skills.h"
#include "game/ui/popups/info_popups.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/widgets/cells.h"
#include "lib/ui/widgets/scrolling.h"

std::span<const PvpUI::Page> PvpUI::Pages() {
  // Static, because the returned span only points to it.
  static constexpr Page all[] = {{"PVP_LOG", &Open<PvpLogUI>}, {"PVP_MAIN", nullptr}};
  return all;
}

// ---------------------------------------------------------------- one duel

void PvpLogCell::SetData(const BattleData& duel) {
  CancelOngoingTasks();
  // A duel stamped slightly ahead of this clock counts as 0 ms ago, not as a negative time.
  const int64_t since = std::max<int64_t>(TimeControl::ServerUTCTime() - duel.t, 0);
  tf_time->text = MUtilTime::ToShortTimeString(since) + MLocaleManager::Get("AGO");
  tf_result->text = MLocaleManager::Get(duel.r == "w" ? "BATTLE_WIN" : "BATTLE_LOSE");
  wonGO->SetActive(duel.r == "w");
  tf_name->text = "";
  tf_guild->text = "";
  opponent.clear();
  tf_guild->object->SetActive(false);
  // An ID missing from the monster sheet is no error here: it belongs to a player.
  if (MonsterAssetData::GetDataWithoutError(duel.id))
    tf_name->text = MLocaleManager::Get(duel.id);
  else
    ShowOpponent(asking, duel.id);
}
void PvpLogCell::OnClick() {
  if (!opponent.empty()) ShowPlayer(opponent);
}
Task<> PvpLogCell::ShowOpponent(Cancel, std::string id) {
  const Ptr<UserInfoData> user = co_await UserControl::LoadUserInfoDataOnce(id);
  // `opponent` stays empty in this case, so a click on the cell does nothing.
  if (!user || user->name.empty()) co_return void(tf_name->text = MLocaleManager::Get("LEFT_FOR_GOOD"));
  tf_name->text = user->name;
  tf_guild->text = user->guild;
  opponent = id;
  tf_guild->object->SetActive(!user->guild.empty());
}
void PvpLogCell::CancelOngoingTasks() {
  asking();
  // A fresh one, since the one just triggered can't serve the next question.
  asking = Cancel();
}
void PvpLogCell::OnRecycle() {
  CancelOngoingTasks();
  MUIItem::OnRecycle();
}

// ---------------------------------------------------------------- all of them

void PvpLogUI::SetData() {
  // Old rows go before the wait, so they aren't shown while the log is read.
  MUtilTransform::RecycleAllChildTransform(container);
  Read(this);
}
// Static and with a lease, because the popup may close during the wait; it is checked before
// anything is written to it.
Task<> PvpLogUI::Read(Lease<PvpLogUI> log) {
  if (!FirebaseControl::log) co_return;
  const Branch mine = FirebaseControl::log->Child(LOG_PATH + UserControl::userID() + "/battle");
  List<BattleData> duels;
  // Ordered by key and cut from the end: the last PVP_LOG_COUNT entries.
  for (const Snapshot& child : (co_await mine.ByKey().Last(ConfigManager::PVP_LOG_COUNT).Get()).children)
    FromText(duels.emplace_back(), child.json);
  if (!log) co_return;
  log->battleDatas = std::move(duels);
  log->Refresh();
}
void PvpLogUI::Refresh() {
  FillList<PvpLogCell>(container, battleDatas);
  emptyGO->SetActive(battleDatas.empty());
  ShowFrom(container, {0, 0});  // the newest comes last
}
void PvpLogUI::OnRecycle() {
  MUIItem::OnRecycle();
  MUtilTransform::RecycleAllChildTransform(container);
  battleDatas.clear();
}
