// What can be used, at a glance: a grid by kind. It closes when a fight begins or ends.
#pragma once
#include "game/battle/combat/battle_control.h"
#include "game/items/cells/inven_item_scroll_ui.h"
#include "game/ui/widgets/tabs.h"

class ItemUsePopup : public MUIItem {
 public:
  Ref<Object> frame;  // of the grid
  Ref<Object> emptyGO;
  Ref<TabUI> tabUI;  // named like FILTER
  void SetData(), Refresh();
  void SetViewMode(const std::string& tab) { tabUI->SetSelectedTab(tab); }
  void Created() override, OnRecycle() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(ItemUsePopup, MUIItem, frame, emptyGO, tabUI)

 private:
  void OnTab(const std::string& tab), ShowWhetherEmpty();
  void OnBattle(const BattleControl::STATE&) { OnBack(); }
  Lease<InvenItemScrollUI> _itemScrollUI;
};

struct FoodListItemUI : MUIItem {  // a thing with all that it does
  Ref<Image> image, gradeImage;
  Ref<Text> tf_count;
  Ref<Object> abilityContainer;
  Ptr<InvenItemData> invenItemData;
  void SetData(const Ptr<InvenItemData>&, int count);
  void OnClickMinus() {}
  FIELDS(FoodListItemUI, MUIItem, image, gradeImage, tf_count, abilityContainer)
  METHODS(FoodListItemUI, OnClickMinus)
};
