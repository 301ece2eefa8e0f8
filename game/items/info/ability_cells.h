// Lines that tell what something does.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/info_data_control.h"
#include "game/items/info/ability_text.h"
#include "lib/ui/mui_item.h"

class ItemAbilityCell : public MUIItem {  // one ability with its values, signed and coloured
 public:
  Ref<Text> tf_description, tf_value;
  Ref<Object> valueGO, effect;
  Ref<Image> valueBG;
  void SetData(const std::string& effectString), SetData(const EffectValueData&);
  void SetData(const std::string& descriptionKey, float value);
  void SetData(ITEM_INFO_TYPE, const std::string& icon, const std::string& descriptionKey, float value);
  void SetData(ITEM_INFO_TYPE, const std::string& icon, const std::string& descriptionKey, const List<float>& values);
  void ShowEffect();
  ITEM_INFO_TYPE itemInfoType = ITEM_INFO_TYPE::NONE;
  std::string key;  // of its icon
  List<float> values;
  FIELDS(ItemAbilityCell, MUIItem, tf_description, tf_value, valueGO, effect, valueBG)
};

struct AbilityCell : MUIItem {
  Ref<Text> tf_name, tf_value;
  void SetData(const std::string& effectString), SetData(const EffectValueData&);
  void SetData(const std::string& descriptionKey, float value);
  void Clear();
  FIELDS(AbilityCell, MUIItem, tf_name, tf_value)
};

struct PlateAbilityCell : AbilityCell {  // light on dark
  FIELDS(PlateAbilityCell, AbilityCell)
};

struct ItemAbilityLargeCell : MUIItem {  // a value and what the forge has added to it
  Ref<Object> firstLine;                 // parts it from the line before
  Ref<Text> tf_description, tf_value, tf_plusValue;
  void SetData(EffectValueData, float startValue, float currentValue, bool isFirst);
  FIELDS(ItemAbilityLargeCell, MUIItem, firstLine, tf_description, tf_value, tf_plusValue)
};

struct ItemAbilityLockCell : MUIItem {  // opens at a forge level
  Ref<Text> tf_lock, tf_value;
  Color lockColor, unlockColor;
  void SetData(const std::string& lockLevel, const EffectValueData&, bool isLock);
  FIELDS(ItemAbilityLockCell, MUIItem, tf_lock, tf_value, lockColor, unlockColor)
};

// What a piece of gear gives at its level, then what opens with the next ones, in place of what lies in the containers.
void ShowGearAbilities(const Ptr<InvenItemData>&, const Ref<Object>& abilities, const Ref<Object>& locked);

struct ItemAbilityAdditionUI : MUIItem {
  Ref<Text> tf_title, tf_value;
  void SetData(const std::string& titleKey, int value);
  FIELDS(ItemAbilityAdditionUI, MUIItem, tf_title, tf_value)
};

struct AbillityCompareItemUI : MUIItem {  // now and then
  Ref<Text> tf_ability, tf_current, tf_next;
  Ref<Object> arrow, effect;
  Color sameColor, differentColor;
  void SetData(const std::string& ability, const std::string& current,
               const std::string& next);  // none: it is the most
  void ShowEffect();
  FIELDS(AbillityCompareItemUI, MUIItem, tf_ability, tf_current, tf_next, arrow, effect, sameColor, differentColor)
};
