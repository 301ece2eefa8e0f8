// Who stands where: the best by power, level and duels, a ranking a page, and my own row below them.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/social_data.h"
#include "game/social/rank/rank_control.h"
#include "game/ui/scenes/page_host.h"
#include "lib/ui/widgets/scrolling.h"

struct RankUI : PageHost<RankUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::RANK;
  static std::span<const Page> Pages();
  FIELDS(RankUI, PageHost)
  METHODS(RankUI, SetUI)
};

class RankingCell : public MUIItem {  // one player
 public:
  Ref<Image> rankIcon;  // of the first three
  Ref<Text> tf_rank, tf_rankUp, tf_rankDown, tf_name, tf_guild, tf_score, tf_reward;
  Ref<Object> upGO, downGO, sameGO;  // since the ranking before
  Ref<Object> mineGO;                // it's me
  void SetData(RTDBRankControl::RANK_TYPE, const RankingData&);
  void OnClick();
  void OnRecycle() override;
  FIELDS(RankingCell, MUIItem, rankIcon, tf_rank, tf_rankUp, tf_rankDown, tf_name, tf_guild, tf_score, tf_reward, upGO,
         downGO, sameGO, mineGO)
  METHODS(RankingCell, OnClick)

 private:
  Task<> FetchAndSetUserInfoAsync(Cancel), FetchAndSetPrevRankingAsync(Cancel);
  void ShowChange(std::optional<int> since);  // places; none: there is nothing to compare with
  RTDBRankControl::RANK_TYPE _type = RTDBRankControl::POWER;
  RankingData _data;
  Cancel _cts;  // ends what is read for whom it showed before
};

class RankingUI : public MUIItem {  // one ranking; pulled past its end, it goes on with the next page
 public:
  Ref<Object> rankContainer, emptyGO;
  Ref<RankingCell> myRankCell;
  Ref<MScrollDataLoader> scrollDataLoader;
  void SetData(), LoadNextRank();
  void RefreshLocale() override { SetData(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { ShowMine(); }
  FIELDS(RankingUI, MUIItem, rankContainer, emptyGO, myRankCell, scrollDataLoader)
  METHODS(RankingUI, LoadNextRank)

 protected:
  using RANK_TYPE = RTDBRankControl::RANK_TYPE;
  RANK_TYPE type = RANK_TYPE::POWER;

 private:
  void LoadTopRank();
  void LoadedTopRankHandler(const RTDBRankControl::Ranking&), ShowMine();
  RTDBRankControl::Ranking shown;
};
struct RankingBattlePointUI : RankingUI {
  FIELDS(RankingBattlePointUI, RankingUI)
};
struct RankingLevelUI : RankingUI {
  RankingLevelUI() { type = RANK_TYPE::LEVEL; }
  FIELDS(RankingLevelUI, RankingUI)
};
struct RankingPVPUI : RankingUI {
  RankingPVPUI() { type = RANK_TYPE::PVP; }
  FIELDS(RankingPVPUI, RankingUI)
};
