// Stronger potions, for herbs: each raise improves one of their effects in turn.
#pragma once
#include "engine/ui/draw.h"
#include "game/items/cells/item_material_ui.h"

namespace M {
class JSONResponse;
}
struct EffectValueData;

struct PotionAbilityCell : MUIItem {
  Ref<M::Text> tf_effect, tf_up;
  Ref<Object> upGO;  // the next raise improves this one
  Color enableFontColor, disableFontColor;
  float enableFontSize = 24, disableFontSize = 24;
  void SetData(const EffectValueData&, int step, bool isEnable);
  FIELDS(PotionAbilityCell, MUIItem, tf_effect, tf_up, upGO, enableFontColor, disableFontColor, enableFontSize,
         disableFontSize)
};

struct PotionSlotCell : MUIItem {
  Ref<Object> abilityContainer, effectTrans;
  Ref<ItemMaterialUI> cost;
  std::string potionKey, costKey, effect;  // `effect`: a template, seen when it is better
  void Activated() override;
  void Refresh(), OnClickUp();
  FIELDS(PotionSlotCell, MUIItem, abilityContainer, effectTrans, cost, potionKey, costKey, effect)
  METHODS(PotionSlotCell, OnClickUp)

 private:
  void OnRaised(JSONResponse&);
  bool isPriced = false;  // the list of prices may end
};

struct CharacterPotionUI : MUIItem {
  static void Open();
  FIELDS(CharacterPotionUI, MUIItem)
  METHODS(CharacterPotionUI, Open)
};
