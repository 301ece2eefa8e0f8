// Buttons that open scenes by name.
#pragma once
#include "game/economy/shop/shop_control.h"
#include "lib/ui/mui_item.h"

struct GameSubMenuUI : MUIItem {
  static constexpr const char* MAIN_QUEST = "MAIN_QUEST";
  void ShowSubScene(const std::string& mode), ShowPopup(const std::string& name);
  void ShopType(SHOP_TYPE type) { ShopControl::CurrentShopType = type; }  // before the shop opens
  void OnBack() override;
  FIELDS(GameSubMenuUI, MUIItem)
  METHODS(GameSubMenuUI, ShowSubScene, ShowPopup, ShopType)
};
