// Gear is given new powers; the server draws them.
#pragma once
#include "game/items/forge/forge_ui.h"

class ItemMaterialUI;

class InventoryEnchantUI : public ForgeUI {
 public:
  Ref<Object> abillityContainer, enchantableContainer;  // what it has, and what it may get
  Ref<Object> powersGO, possibleGO;                     // their headings
  Ref<Text> tf_enchantCount;
  Ref<ItemMaterialUI> gold;
  std::string successEffect;  // a template
  void OnClickEnchant();
  FIELDS(InventoryEnchantUI, ForgeUI, abillityContainer, enchantableContainer, powersGO, possibleGO, tf_enchantCount,
         gold, successEffect)
  METHODS(InventoryEnchantUI, OnClickEnchant)

 protected:
  const char* MaterialType() const override { return "ENCHANT"; }
  void ShowInfo(bool withEffect) override;
  bool IsWorthIt(const Row&) const override;

 private:
  void ShowPossible();
  void OnAnswer(JSONResponse&);
  double answered = -1;  // when its new powers were seen
};
