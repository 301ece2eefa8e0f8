// The side menu's buttons, which come one by one, and the mark that slides behind the selected one.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/side_menu_control.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/alarm_control.h"

// The owner hands in a SelectEvent with the data, and the callback takes the item itself as its
// argument. A change of language runs the same Refresh as other updates, so translated texts
// belong in Refresh and not in SetData alone.
class GameSideMenuItemUI : public MUIItem {
 public:
  using SelectEvent = Callback<Lease<GameSideMenuItemUI>>;
  Ref<Image> icon, boarder;
  Ref<M::Text> tf_title;
  Ref<MAlarmUI> alarmUI;
  Ref<Object> selectGO;
  Color normalBoader, selectBoader, normalText, selectText;
  Ptr<SideMenuData> data;
  bool IsSelect = false;
  void SetData(Ptr<SideMenuData>, SelectEvent), Refresh(), SetSelect(bool), OnClick();
  void RefreshLocale() override { Refresh(); }
  FIELDS(GameSideMenuItemUI, MUIItem, icon, boarder, tf_title, alarmUI, selectGO, normalBoader, selectBoader,
         normalText, selectText)
  METHODS(GameSideMenuItemUI, OnClick)

 private:
  SelectEvent selectEvent;
};

// ShowMenus is a routine that runs in steps, so hiding or disposing of the menu may come while
// buttons are still being made.
class GameSideMenuUI : public MUIItem {
 public:
  Ref<Object> barGO;  // lies behind the buttons
  Ref<Object> topContainer, buttomRightContainer, buttomLeftContainer;
  static Lease<GameSideMenuUI> Create();
  void ShowSideMenu(Ptr<SideMenuSetData>, const std::string& selectMenuKey), HideSideMenu(), Refresh();
  void ChangedMenu(const std::string& menuKey), Select(Lease<GameSideMenuItemUI>);
  void Dispose() override;
  FIELDS(GameSideMenuUI, MUIItem, barGO, topContainer, buttomRightContainer, buttomLeftContainer)

 private:
  Steps ShowMenus();
  Lease<GameSideMenuItemUI> GetSideMenu(Ptr<SideMenuData>);
  Ref<Object> ContainerOf(DIRECTION) const;
  float WidthOf(DIRECTION) const;
  void PlaceSelector();
  Ptr<SideMenuSetData> shown;
  // Kept beside the data because the entry to select may not have its button yet when ShowSideMenu
  // is called.
  std::string selectMenuKey;
  List<Lease<GameSideMenuItemUI>> items;
  Lease<GameSideMenuItemUI> selected;
  Lease<Object> selector;
  Ptr<Tween> sliding;
  Ptr<MCoroutine> showing;
};
