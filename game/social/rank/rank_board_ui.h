// Who has done the most damage: to the boss of a place, to the statues of a war.
#pragma once
#include "engine/ui/draw.h"
#include "game/battle/combat/battle_control.h"
#include "lib/ui/mui_item.h"

enum class PLACE_TYPE : int;
enum class SCENE_MODE : int;

class RankBoardItemUI : public MUIItem {
 public:
  enum class RankType { BOSS, STATUE };  // players; guilds
  Ref<Text> tf_name, tf_score;
  void SetData(RankType, const std::string& key, int value);
  FIELDS(RankBoardItemUI, MUIItem, tf_name, tf_score)

 private:
  std::string _key;
};

class RankBoardUI : public MUIItem {
 public:
  using RankType = RankBoardItemUI::RankType;
  Ref<Object> itemContainer;
  void SetData(RankType);
  static void Follow();  // opens with each place that has one
  FIELDS(RankBoardUI, MUIItem, itemContainer)

 private:
  static void OnPlace(const PLACE_TYPE&);
  void OnMode(const SCENE_MODE&);
  void RankDataChangeHandler(const BattleControl::DamageRank&), Refresh();
  BattleControl::DamageRank rankData;
  RankType rankType = RankType::BOSS;
};
