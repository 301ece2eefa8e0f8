// The pieces of an event's ranking: who stands on the podium, a tab for each thing that counts, what it pays.
#pragma once
#include "game/social/rank/rank_rows.h"

// Named only, so whoever includes this header doesn't pull in the item cell and the model viewer.
class SmallItemUI;
struct ModelViewerUI;

// Player and reward are set apart from each other, by SetData and SetRewardData, and Clear empties
// only the player's part.
class TopRankItemUI : public PlayerItemUI {
 public:
  Ref<ModelViewerUI> modelViewerUI;
  Ref<Text> tf_score, tf_lv, tf_reward;
  Ref<Image> rewardIcon;
  void SetData(const std::string& userID, const std::string& score), SetRewardData(const KeyValueData&), Clear();
  FIELDS(TopRankItemUI, PlayerItemUI, modelViewerUI, tf_score, tf_lv, tf_reward, rewardIcon)
};

// A click doesn't change the tab's own state. The handler gets the tab and can read `index` and
// `itemKey` and call SetState on it and on the others.
class RankTapItemUI : public MUIItem {
 public:
  enum class STATE { ENABLE, DISABLE };
  using Handler = Callback<Lease<RankTapItemUI>>;
  Ref<Object> enableGO, disableGO;
  Ref<Text> tf_name;
  Ref<SmallItemUI> smallItemUI;
  int index = 0;
  std::string itemKey;
  void SetData(const std::string& itemKey, int index, STATE, Handler), OnClickTab();
  STATE State() const { return _state; }
  void SetState(STATE);
  FIELDS(RankTapItemUI, MUIItem, enableGO, disableGO, tf_name, smallItemUI)
  METHODS(RankTapItemUI, OnClickTab)

 private:
  // Change it through SetState, which also switches the two looks; State just reads it.
  STATE _state = STATE::ENABLE;
  Handler OnClick;
};

struct RankRewardPopup : MUIItem {
  Ref<Object> itemContainer;
  void SetData(const std::string& dateID, const List<Ptr<MissionAssetData>>&);  // it lists nothing
  FIELDS(RankRewardPopup, MUIItem, itemContainer)
};
// Adds no fields to MUIItem.
struct RankRewardPopupItemUI : MUIItem {
  FIELDS(RankRewardPopupItemUI, MUIItem)
};
struct RankFishUI : MUIItem {
  FIELDS(RankFishUI, MUIItem)
};
