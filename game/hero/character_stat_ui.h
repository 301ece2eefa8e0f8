// Strength, wit and toughness, raised for gold. Four points make one; each improves another of four things.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

namespace M {
class JSONResponse;
}
class ItemMaterialUI;
struct CharacterAbilityContainerUI;
struct GaugeUI;
struct MinoAssetData;
struct ModelViewerUI;

struct CharacterStatBlock : Component {  // one of the three
  std::string stat;
  Ref<Text> tf_name, tf_value, tf_step, tf_percent;
  Ref<Object> picture;     // on it one sees whether it worked
  List<Ref<Image>> steps;  // of four
  Ref<ItemMaterialUI> price;
  Ref<Image> button;
  List<Ref<Text>> tf_effects;  // the next point improves the coloured one, which is larger, too
  Color enableColor, disableColor, buttonEnableColor, buttonDisableColor;
  float enableSize = 24, disableSize = 24;
  void SetData(const MinoAssetData& grade, int count);  // of tries at one tap
  int Points() const;
  bool IsMax() const;
  void OnClickUp();
  FIELDS(CharacterStatBlock, Component, stat, picture, tf_name, tf_value, tf_step, steps, price, tf_percent, button,
         tf_effects, enableColor, disableColor, buttonEnableColor, buttonDisableColor, enableSize, disableSize)
  METHODS(CharacterStatBlock, OnClickUp)
};

struct StatResultBox : MUIItem {  // "x7"
  Ref<Text> tf_count;
  void SetData(int count) { tf_count->text = "x" + std::to_string(count); }
  FIELDS(StatResultBox, MUIItem, tf_count)
};

struct StatResetUI : MUIItem {  // all points for gifts; the higher the grade, the better
  Ref<Text> tf_grade;
  Ref<Object> bt_reset;
  List<Ref<Text>> tf_rewards, tf_rewardValues;
  void SetData(), Refresh();
  void OnClickLeft(), OnClickRight();  // through the gifts of all grades. A reset is always that of mine
  void OnClickReset();
  void OnBack() override { object->SetActive(false); }
  FIELDS(StatResetUI, MUIItem, tf_grade, bt_reset, tf_rewards, tf_rewardValues)
  METHODS(StatResetUI, OnClickLeft, OnClickRight, OnClickReset)

 private:
  int currentGrade = 0;
};

struct CharacterStatUI : MUIItem {
  Dict<std::string, Ref<CharacterStatBlock>> blocks;  // by stat
  Ref<StatResetUI> statResetUI;
  Ref<ModelViewerUI> characterViewerUI;
  Ref<CharacterAbilityContainerUI> characterAbilityContainerUI;
  Ref<GaugeUI> gage;
  Ref<Text> tf_grade, tf_power;
  Dict<std::string, Ref<Object>> countMarks;  // which of the counts is chosen
  std::string successEffect, failEffect;      // templates
  static void Open();
  void SetData(), Refresh();
  void OnClickUpCount(int count), OnClickUp(const std::string& stat), OnClickReset();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  void Activated() override, Deactivated() override;
  void OnBack() override;
  FIELDS(CharacterStatUI, MUIItem, blocks, statResetUI, characterViewerUI, characterAbilityContainerUI, gage, tf_grade,
         tf_power, countMarks, successEffect, failEffect)
  METHODS(CharacterStatUI, OnBack, Open, OnClickUpCount, OnClickUp, OnClickReset)

 private:
  void ShowPower();
  void OnRaised(const std::string& stat, int count, JSONResponse&);
  int statUpCount = 1;
};
