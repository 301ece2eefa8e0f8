// What a character is made of, stat by stat, in words.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/effects/effect_data.h"
#include "lib/ui/mui_item.h"

struct AbilityLine;

ENUM(EFFECT_VALUE_DISPLAY_MODE, FINAL, BASE, AMP)  // as it is; before what multiplies it; what that comes to

struct EffectValueInfoControl {
  using Set = Ptr<EffectValueSetData>;  // none: of somebody whose stats aren't known
  using Stat = EffectValueSetData::AppliedEffectValueData;
  static const Stat* GetAppliedEffectValueData(const Set&, const std::string& type);
  static float GetBaseValue(const Set&, const std::string& type), GetMulValue(const Set&, const std::string& type),
      GetMulPercent(const Set&, const std::string& type), GetFinalValue(const Set&, const std::string& type);
  static bool HasAmplification(const Set&, const std::string& type);
  static float GetValueByMode(const Set&, const std::string& type, EFFECT_VALUE_DISPLAY_MODE);
  static std::string GetMulDisplayString(const Set&, const std::string& type);
  static AbilityLine GetDisplayInfo(const Set&, const std::string& type, EFFECT_VALUE_DISPLAY_MODE);
};

struct CharacterAbilityItemUI : Component {  // one stat; the template says which
  Ref<Text> tf_title, tf_value;
  std::string effectValueType;
  EFFECT_VALUE_DISPLAY_MODE displayMode = EFFECT_VALUE_DISPLAY_MODE::FINAL;
  void SetData(const EffectValueInfoControl::Set&);
  FIELDS(CharacterAbilityItemUI, Component, tf_title, tf_value, effectValueType, displayMode)
};

struct CharacterAbilityContainerUI : MUIItem {  // a list of them, which follows its set
  List<Ref<CharacterAbilityItemUI>> characterAbilityItemList;
  Ptr<EffectValueSetData> effectValueSetData;
  void SetData(const Ptr<EffectValueSetData>&), Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void RefreshLocale() override { Refresh(); }
  FIELDS(CharacterAbilityContainerUI, MUIItem, characterAbilityItemList)
};

struct CharacterAbillityUI : MUIItem {  // all that can be said of one character, as it is when it's shown
  Ptr<EffectValueSetData> effectValueSetData;
  static void Open();  // of mine
  void SetData(const Ptr<EffectValueSetData>&), Refresh();
  void Activated() override;
  FIELDS(CharacterAbillityUI, MUIItem)
  METHODS(CharacterAbillityUI, Open)
};

struct CharacterBattleAbilityUI : MUIItem {  // the four numbers of a fight
  static constexpr const char *ATTACK = "ATTACK", *ARMOR_P = "ARMOR_P", *ARMOR_M = "ARMOR_M", *AGILITY = "AGILITY";
  Ref<Text> tf_attack, tf_armorP, tf_armorM, tf_agility;
  Ptr<EffectValueSetData> effectValueSetData;
  void SetData(const Ptr<EffectValueSetData>&), Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(CharacterBattleAbilityUI, MUIItem, tf_attack, tf_armorP, tf_armorM, tf_agility)
};
