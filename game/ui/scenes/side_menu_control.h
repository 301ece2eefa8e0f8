// The row of entries that a full screen may have: tabs of the bag, of the shop. Which ones is data.
#pragma once
#include <set>

#include "game/data/records/inventory_data.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/ui/mui_item.h"

class GameSideMenuUI;

ENUM(DIRECTION, TOP, BUTTOM_LEFT, BUTTOM_RIGHT)

struct SideMenuData : Counted {
  std::string key, alarmPrefix = "MENU/";
  bool selectable = true;  // otherwise it only does what `click` says
  bool isDev = false;      // left out
  DIRECTION direction = DIRECTION::BUTTOM_LEFT;
  std::string replaceTemplate;  // instead of the usual button
  PROPERTY_TYPE property = PROPERTY_TYPE::NONE;
  List<std::string> itemCounter;  // also shown while it is selected
  std::string click;              // calls, as in templates: "InventoryUI.SetUI(EQUIP)"
  std::string replaceIcon;        // instead of the one by its key
  static constexpr const char *ICON_PREFIX = "ICON_", *TITLE_PREFIX = "SIDE_MENU_";
  std::string Title() const;
  std::string IconName() const { return replaceIcon.empty() ? ICON_PREFIX + key : replaceIcon; }
  FIELDS(SideMenuData, key, alarmPrefix, selectable, isDev, direction, replaceTemplate, property, itemCounter, click,
         replaceIcon)
};
struct SideMenuSetData : Counted {
  std::string selector;  // the template of the mark behind the selected entry
  DIRECTION selectorDirection = DIRECTION::BUTTOM_LEFT;
  List<Ptr<SideMenuData>> menus;
  FIELDS(SideMenuSetData, selector, selectorDirection, menus)
};

class SideMenuControl {
 public:
  static constexpr const char* BACK = "BACK";  // the key of an entry that leads back
  static Lease<GameSideMenuUI> SideMenuUI;
  static SCENE_MODE CurrentMode;
  static Ptr<SideMenuSetData> CurrentSideMenuSetData;
  static Ptr<SideMenuData> CurrentSideMenuData;
  static Event<Ptr<SideMenuData>> OnSideMenuChange;  // none: there is no menu

  static void Init(), Dispose();
  static void ShowSideMenu(SCENE_MODE, const std::string& menuKey = {}, bool force = false);
  static void ChangeSideMenu(SCENE_MODE, const std::string& menuKey);
  static std::string SelectedKey() { return CurrentSideMenuData ? CurrentSideMenuData->key : ""; }
  static void HideSideMenu(), SetSideMenu(const Ptr<SideMenuData>&);
  static void Offer(SCENE_MODE, const std::set<std::string>& menuKeys);  // no others, for nothing lies behind them

 private:
  static Ptr<SideMenuData> Select(const std::string& menuKey);
};
