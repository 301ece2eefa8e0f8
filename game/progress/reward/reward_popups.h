// Popups that list rewards: what a box holds, what a boss leaves; and a notice of one gain.
#pragma once
#include "game/data/info_data_control.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Image;
struct Text;
}
struct ModelViewerUI;

class RewardInfoPopup : public MUIItem {  // a tap on one tells of it
 public:
  Ref<Object> itemContainer;
  static void Create(const List<KeyValueData>&), Create(const Dict<std::string, int>&);  // by item
  void SetData(const List<KeyValueData>&), SetData(const Dict<std::string, int>&);
  FIELDS(RewardInfoPopup, MUIItem, itemContainer)
};

class RewardBoxItemUI : public MUIItem {  // one thing in the box
 public:
  Ref<Object> rewardContainer, invenGO, otherGO;
  Ref<M::Text> tf_name;
  void SetData(const KeyValueData&);
  FIELDS(RewardBoxItemUI, MUIItem, rewardContainer, invenGO, otherGO, tf_name)
};
class RewardBoxPopup : public MUIItem {
 public:
  static constexpr const char* SUPPLY_BOX = "SUPPLY_BOX";
  Ref<Image> boxImage;
  Ref<M::Text> tf_boxName;
  Ref<Object> rewardItemContainer, useButtonGO;
  static void Create(const List<KeyValueData>&);
  void SetData(const List<KeyValueData>&);
  void OnClickUse() {}
  FIELDS(RewardBoxPopup, MUIItem, boxImage, tf_boxName, rewardItemContainer, useButtonGO)
  METHODS(RewardBoxPopup, OnClickUse)
};

class DisappearRewardUI : public MUIItem {  // a notice of something won, which goes by itself
 public:
  Ref<Image> icon;
  Ref<M::Text> tf_title;
  static Lease<DisappearRewardUI> Create(ITEM_INFO_TYPE, const std::string& key, const std::string& title);
  FIELDS(DisappearRewardUI, MUIItem, icon, tf_title)
};

class BossRewardUI : public MUIItem {
 public:
  using Rewards = Dict<std::string, Dict<std::string, int>>;  // "rank", "last", "info": by item or name
  Ref<Object> rankGO, rankContainer, lastGO, lastContainer;
  Ref<M::Text> tf_rank;
  Ref<ModelViewerUI> hero;  // cheers
  void SetData(const Rewards&);
  FIELDS(BossRewardUI, MUIItem, rankGO, rankContainer, lastGO, lastContainer, tf_rank, hero)
};
