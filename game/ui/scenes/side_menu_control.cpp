/*
 * Keeps which side menu belongs to the current scene mode and which entry is chosen, and has one
 * screen draw them. ShowSideMenu changes the mode, ChangeSideMenu only the entry within it, and
 * SetSideMenu takes over what was tapped. Listeners of OnSideMenuChange get the entry, or null
 * once the menu is hidden.
 */
#include "game/ui/scenes/side_menu_control.h"

#include "game/ui/scenes/side_menu_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/assets/built_in_control.h"

constinit Lease<GameSideMenuUI> SideMenuControl::SideMenuUI;
SCENE_MODE SideMenuControl::CurrentMode = SCENE_MODE::NONE;
constinit Ptr<SideMenuSetData> SideMenuControl::CurrentSideMenuSetData;
constinit Ptr<SideMenuData> SideMenuControl::CurrentSideMenuData;
constinit Event<Ptr<SideMenuData>> SideMenuControl::OnSideMenuChange;

namespace {

const auto& Sets() {
  // Read at the first use and never deleted, so the sets stay usable while other statics are
  // destroyed.
  static const auto& sets =
      *new auto(BuiltInControl::Read<Dict<SCENE_MODE, Ptr<SideMenuSetData>>>("sideMenuSetDataDic"));
  return sets;
}

}

std::string SideMenuData::Title() const { return MLocaleManager::Get(TITLE_PREFIX + key); }

void SideMenuControl::Init() {
  if (SideMenuUI) return;
  SideMenuUI = GameSideMenuUI::Create();
}
void SideMenuControl::Dispose() {
  CurrentMode = SCENE_MODE::NONE;
  CurrentSideMenuSetData = nullptr;
  CurrentSideMenuData = nullptr;
  if (auto screen = std::exchange(SideMenuUI, {})) screen->Close();
}

void SideMenuControl::ShowSideMenu(SCENE_MODE mode, const std::string& menuKey, bool force) {
  if (!SideMenuUI || (!force && mode == CurrentMode)) return;
  // Hiding sets the mode back to NONE, so the new mode can only be stored afterwards.
  HideSideMenu();
  CurrentMode = mode;
  const auto* set = Sets().Find(mode);
  CurrentSideMenuSetData = set ? *set : nullptr;
  if (!CurrentSideMenuSetData) return;
  CurrentSideMenuData = Select(menuKey);
  SideMenuUI->ShowSideMenu(CurrentSideMenuSetData, CurrentSideMenuData ? CurrentSideMenuData->key : "");
  OnSideMenuChange(CurrentSideMenuData);
}

void SideMenuControl::ChangeSideMenu(SCENE_MODE mode, const std::string& menuKey) {
  if (mode != CurrentMode || !CurrentSideMenuSetData) return;
  CurrentSideMenuData = Select(menuKey);
  if (CurrentSideMenuData) SideMenuUI->ChangedMenu(CurrentSideMenuData->key);
  OnSideMenuChange(CurrentSideMenuData);
}

// A matching key wins even if its entry is left out or not selectable. Otherwise, with A left out,
// B not selectable and then C, the result is C; it is null if nothing qualifies.
Ptr<SideMenuData> SideMenuControl::Select(const std::string& menuKey) {
  Ptr<SideMenuData> first;
  for (auto& menu : CurrentSideMenuSetData->menus) {
    if (menu->key == menuKey) return menu;
    if (!first && menu->selectable && !menu->isDev) first = menu;
  }
  if (!menuKey.empty()) Log(Level::Warning, "[SideMenuControl] no entry " + menuKey);
  return first;
}

void SideMenuControl::Offer(SCENE_MODE mode, const std::set<std::string>& menuKeys) {
  // The flag sits in the shared sets and so holds for later showings too. Buttons already on
  // screen stay until the menu is built again.
  for (auto& menu : Sets().At(mode)->menus) menu->isDev = !menuKeys.contains(menu->key);
}

void SideMenuControl::HideSideMenu() {
  if (SideMenuUI) SideMenuUI->HideSideMenu();
  CurrentMode = SCENE_MODE::NONE;
  CurrentSideMenuData = nullptr;
  OnSideMenuChange(nullptr);
}

void SideMenuControl::SetSideMenu(const Ptr<SideMenuData>& data) {
  CurrentSideMenuData = data;
  if (data->key != BACK) OnSideMenuChange(data);
}
