// What the player owns of the things that the selected entry of the side menu speaks of, and the way back.
#pragma once
#include "game/ui/scenes/side_menu_control.h"

class IndicatorUI : public MUIItem {
 public:
  Ref<Object> counterContainer;
  static Lease<IndicatorUI> Create();
  void OnClickClose();
  void Created() override;
  FIELDS(IndicatorUI, MUIItem, counterContainer)
  METHODS(IndicatorUI, OnClickClose)

 private:
  void OnSideMenuChange(Ptr<SideMenuData>);
};
