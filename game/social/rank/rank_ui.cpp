/*
 * Shows a ranking page by page with the player's own row. SetData empties the list and asks for
 * the top; scrolling on asks for more, and both answers arrive in LoadedTopRankHandler, which
 * compares them with shown to append or start again. A cell writes place and reward at once, then
 * two coroutines add the user's details and the change of place. Both run under _cts, which ends
 * them when the cell is reused.
 */
#include "game/social/rank/rank_ui.h"

#include "game/data/records/social_data.h"
#include "game/ui/popups/info_popups.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"

std::span<const RankUI::Page> RankUI::Pages() {
  static constexpr Page all[] = {
      {"POWER", &Open<RankingBattlePointUI>}, {"LEVEL", &Open<RankingLevelUI>}, {"PVP", &Open<RankingPVPUI>}};
  return all;
}

// ---------------------------------------------------------------- one ranking

void RankingUI::SetData() {
  MUtilTransform::RecycleAllChildTransform(rankContainer);
  shown.clear();
  emptyGO->SetActive(false);
  RegistRefreshableData(RTDBRankControl::MyRankingData);
  ShowMine();
  // SetData runs again on a change of language, so the handler must not be added a second time.
  MUtils::AddOnlyOne(RTDBRankControl::OnNewRanking, {Lease<RankingUI>(this), &RankingUI::LoadTopRank});
  LoadTopRank();
}
void RankingUI::LoadTopRank() {
  RTDBRankControl::GetTopRank(type, {Lease<RankingUI>(this), &RankingUI::LoadedTopRankHandler});
}
void RankingUI::ShowMine() {
  const RTDBRankData& mine = *RTDBRankControl::MyRankingData;
  myRankCell->SetData(type, {UserControl::userID(), RTDBRankControl::PlaceIn(mine, type)});
}

void RankingUI::LoadNextRank() {
  RTDBRankControl::GetNextTopRank(type, {Lease<RankingUI>(this), &RankingUI::LoadedTopRankHandler});
}
void RankingUI::LoadedTopRankHandler(const RTDBRankControl::Ranking& ranking) {
  // With A B shown, A B C adds just C, while B A C or a lone A starts over. The size is tested
  // first because std::equal would otherwise read past the end of a shorter ranking.
  const bool goesOn = shown.size() <= ranking.size() && std::equal(shown.begin(), shown.end(), ranking.begin());
  if (!goesOn) {  // there is a new one
    MUtilTransform::RecycleAllChildTransform(rankContainer);
    shown.clear();
  }
  // Taken after the clearing above, so a replaced ranking also starts from the top, while an
  // appended page leaves the scroll position alone.
  const bool isFirst = shown.empty();
  for (size_t place = shown.size(); place < ranking.size(); ++place)
    if (auto cell = MUIManager::Spawn<RankingCell>(rankContainer)) cell->SetData(type, ranking[place]);
  if (isFirst) scrollDataLoader->scrollRect->SetShare({0, 1});  // from the top
  shown = ranking;
  emptyGO->SetActive(shown.empty());
  scrollDataLoader->LoadComplete();
}

// ---------------------------------------------------------------- one player

namespace {

std::string ScoreOf(RTDBRankControl::RANK_TYPE type, const UserInfoData& player) {
  if (type == RTDBRankControl::LEVEL) return "Lv." + NumberText(player.level);
  if (type == RTDBRankControl::PVP) return Format(MLocaleManager::Get("RANK_WON"), player.won);
  return NumberText(player.power, "N0");
}

}

void RankingCell::SetData(RTDBRankControl::RANK_TYPE type, const RankingData& data) {
  // The old token is swapped out before it is called, so the two reads below run under a fresh
  // one.
  std::exchange(_cts, {})();
  _type = type;
  _data = data;
  const int rank = data.rank;
  const bool hasMedal = rank >= 1 && rank <= 3;
  rankIcon->object->SetActive(hasMedal);
  if (hasMedal) rankIcon->sprite = "ICON_RANK_" + std::to_string(rank);
  tf_rank->text = hasMedal ? "" : rank > 0 ? std::to_string(rank) + MLocaleManager::Get("RANK") : "-";
  tf_reward->text = rank > 0 ? RTDBRankControl::GetRewardForRank(type, rank) : "";
  tf_name->text = "";
  tf_score->text = "";
  tf_reward->object->SetActive(!tf_reward->text.empty());
  tf_guild->object->SetActive(false);
  mineGO->SetActive(data.userID == UserControl::userID());
  ShowChange({});
  FetchAndSetUserInfoAsync(_cts);
  FetchAndSetPrevRankingAsync(_cts);
}
void RankingCell::OnRecycle() {
  _cts();
  MUIItem::OnRecycle();
}
void RankingCell::ShowChange(std::optional<int> since) {
  upGO->SetActive(since > 0);
  // An empty optional compares as less than any number, so a missing value has to be ruled out
  // here; the test for more than 0 needs no such guard.
  downGO->SetActive(since && since < 0);
  sameGO->SetActive(!since || since == 0);
  tf_rankUp->text = since > 0 ? "+" + std::to_string(*since) : "";
  tf_rankDown->text = since && since <= 0 ? std::to_string(*since) : "";
}

Task<> RankingCell::FetchAndSetUserInfoAsync(Cancel) {
  const auto player = co_await UserControl::LoadUserInfoDataOnce(_data.userID);
  if (!player) co_return;
  tf_name->text = player->name;
  tf_guild->text = player->guild;
  tf_guild->object->SetActive(!player->guild.empty());
  tf_score->text = ScoreOf(_type, *player);
}
void RankingCell::OnClick() { ShowPlayer(_data.userID); }
Task<> RankingCell::FetchAndSetPrevRankingAsync(Cancel) {
  const int before = co_await RTDBRankControl::GetPrevRanking(_data.userID, _type);
  // From place 7 to place 4 gives 3, a rise. Without two real places the neutral state from
  // SetData stays.
  if (before > 0 && _data.rank > 0) ShowChange(before - _data.rank);
}
