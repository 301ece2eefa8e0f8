/*
 * Turns points into a ranking's order and writes the cells that FillRanking spawns. FillRanking
 * counts places from 1 in the order MostFirst returns, so that order alone decides who stands
 * where. Place and score are written at once, while the name comes through a callback that has to
 * find the row still showing the same user.
 */
#include "game/social/rank/rank_rows.h"

#include "game/progress/reward/step_reward_ui.h"
#include "game/social/rank/rank_control.h"
#include "game/ui/popups/info_popups.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"

List<std::pair<std::string, int>> MostFirst(const Dict<std::string, int>& points) {
  List<std::pair<std::string, int>> all;
  for (auto& [name, count] : points) all.emplace_back(name, count);
  // The negated count lets one ascending sort do both: b 5, a 5, c 9 come out as c, a, b.
  std::ranges::sort(all, {}, [](auto& one) { return std::pair(-one.second, std::string_view(one.first)); });
  return all;
}

void PlayerItemUI::ShowUser(const std::string& userID) {
  _userID = userID;
  tf_name->text.clear();
  UserControl::GetUserInfoData(userID, [use = Lease<PlayerItemUI>(this), userID](UserInfoData& player) {
    if (use && use->_userID == userID)
      use->tf_name->text = Format(LEVEL_NAME_FORMAT, player.level, Text::Plain(player.name));
  });
}
void PlayerItemUI::OnClickItem() {
  if (!_userID.empty()) ShowPlayer(_userID);
}

void RankItemUI::SetData(const std::string& userID, int rank, const std::string& score) {
  tf_rank->text = std::to_string(rank);
  tf_score->text = score;
  ShowUser(userID);
}
void LeagueRankItemUI::SetData(const std::string& userID, int rank, const std::string& score) {
  RankItemUI::SetData(userID, rank, score);
  const bool hasMedal = rank <= 3;
  rankIcon->object->SetActive(hasMedal);
  if (hasMedal) {
    rankIcon->sprite = RANK_ICON + std::to_string(rank);
    tf_rank->text = "";
  }
}

void RankRewardItemUI::SetData(const std::string& rewardIndex, const KeyValueData& reward) {
  tf_description->text = RankControl::RewardIndexToString(rewardIndex);
  rewardIcon->sprite = StepRewardItemUI::IconOf(reward.sub);
  tf_reward->text = NumberText(reward.value);
  // FillRanking sets the row's index from this number. "4~10" as the second band gives 1 + 4 - 1 =
  // 4, below three players and one earlier reward.
  if (rewardIndex.find('%') == rewardIndex.npos)
    _rewardStartRank = TryNumber<int>(rewardIndex.substr(0, rewardIndex.find('~'))).value_or(0);
}
void LeagueRankRewardItemUI::SetData(const std::string& rewardIndex, const KeyValueData& reward) {
  RankRewardItemUI::SetData(rewardIndex, reward);
  tf_description->text = rewardIndex + MLocaleManager::Get("RANK");
}
