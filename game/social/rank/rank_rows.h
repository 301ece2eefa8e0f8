// Rows of small rankings: who has how many points, and between them what each band of places gives.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/data/sheets/asset_progress.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

class PlayerItemUI : public MUIItem {  // a player by level and name, as soon as they are known
 public:
  static constexpr const char* LEVEL_NAME_FORMAT = "<color=#74506A>Lv.{0}</color> {1}";
  Ref<Text> tf_name;  // rich
  void OnClickItem();
  FIELDS(PlayerItemUI, MUIItem, tf_name)
  METHODS(PlayerItemUI, OnClickItem)

 protected:
  void ShowUser(const std::string& userID);
  std::string _userID;
};

class RankItemUI : public PlayerItemUI {
 public:
  Ref<Text> tf_rank, tf_score;
  void SetData(const std::string& userID, int rank, const std::string& score);
  FIELDS(RankItemUI, PlayerItemUI, tf_rank, tf_score)
};
class LeagueRankItemUI : public RankItemUI {  // the first three have a medal
 public:
  static constexpr const char* RANK_ICON = "MEDAL_RANK_";
  Ref<Image> rankIcon;
  void SetData(const std::string& userID, int rank, const std::string& score);
  FIELDS(LeagueRankItemUI, RankItemUI, rankIcon)
};

class RankRewardItemUI : public MUIItem {  // of the band "4~10"
 public:
  Ref<Text> tf_description, tf_reward;
  Ref<Image> rewardIcon;
  void SetData(const std::string& rewardIndex, const KeyValueData& reward);
  int RewardStartRank() const { return _rewardStartRank; }
  FIELDS(RankRewardItemUI, MUIItem, tf_description, tf_reward, rewardIcon)

 private:
  int _rewardStartRank = 0;  // of a share, "10%": that of the band before
};
class LeagueRankRewardItemUI : public RankRewardItemUI {
 public:
  void SetData(const std::string& rewardIndex, const KeyValueData& reward);
  FIELDS(LeagueRankRewardItemUI, RankRewardItemUI)
};

List<std::pair<std::string, int>> MostFirst(
    const Dict<std::string, int>& points);  // of equals the first by name, as places are reckoned

template <class Player, class Reward>
Task<> FillRanking(Ref<Object> container, Dict<std::string, int> points, Ptr<LeagueAssetData> league, Cancel) {
  if (!container->Children().empty() && !Input::Fingers().empty())
    co_await Until([] { return Input::Fingers().empty(); });
  if (!container) co_return;
  MUtilTransform::RecycleAllChildTransform(container);
  int rows = 0;
  for (auto& [userID, score] : MostFirst(points))
    if (auto row = MUIManager::Spawn<Player>(container)) row->SetData(userID, ++rows, std::to_string(score));
  for (int band = 0; band < static_cast<int>(std::min(league->rankIndex.size(), league->rewardRank.size())); ++band) {
    if (league->rewardRank[band].empty()) continue;
    auto row = MUIManager::Spawn<Reward>(container);
    if (!row) co_return;
    row->SetData(league->rankIndex[band], league->rewardRank[band][0]);
    row->object->SetIndex(std::clamp(band + row->RewardStartRank() - 1, 0, rows++));
  }
}

struct RankingShown : Component {  // on its container
  Cancel filling;
};

// The most points first; each band's reward stands above its first place. No row moves beneath a finger: what waits for
// it gives way to what comes later.
template <class Player, class Reward> void ShowRanking(const Ref<Object>& container,
                                                       const Dict<std::string, int>& points,
                                                       const Ptr<LeagueAssetData>& league) {
  Ref<RankingShown> shown = container->Get<RankingShown>();
  if (!shown) shown = container->Add<RankingShown>();
  shown->filling();
  shown->filling = Cancel();
  FillRanking<Player, Reward>(container, points, league, shown->filling);
}
