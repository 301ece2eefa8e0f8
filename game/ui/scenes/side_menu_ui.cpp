/*
 * Draws the side menu: buttons that appear one after the other, and a mark that slides to the
 * selected one. SideMenuControl hands over a set and a key; a coroutine then spawns the buttons
 * from the pool and places the mark last. A tap goes from the button to Select here, then runs the
 * calls of the entry, and finally reports the entry to SideMenuControl. A change from outside
 * arrives through ChangedMenu, and HideSideMenu takes everything down before the next set.
 */
#include "game/ui/scenes/side_menu_ui.h"

#include "engine/app/resources.h"
#include "engine/ui/markup/values.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"

namespace {
constexpr float showMenuInterval = .1f;
}

// ---------------------------------------------------------------- one button

void GameSideMenuItemUI::SetData(Ptr<SideMenuData> entry, SelectEvent event) {
  data = entry;
  selectEvent = event;
  GuideControl::SetGuide(guidePrefix + data->key, this);
  if (alarmUI)
    alarmUI->SetData(data->alarmPrefix + std::string(NameOf(SideMenuControl::CurrentMode)) + "/" + data->key);
  SetSelect(false);
  Refresh();
}

void GameSideMenuItemUI::Refresh() {
  if (!data) return;
  tf_title->text = data->Title();
  icon->sprite = data->IconName();
}

void GameSideMenuItemUI::SetSelect(bool isSelect) {
  IsSelect = isSelect;
  if (selectGO) selectGO->SetActive(isSelect);
  if (boarder) boarder->color = isSelect ? selectBoader : normalBoader;
  tf_title->color = isSelect ? selectText : normalText;  // icons keep their own colours
}

void GameSideMenuItemUI::OnClick() {
  // Held in locals because the calls below may replace the menu, and this button can then be
  // recycled or filled with another entry.
  const Ptr<SideMenuData> clicked = data;
  const Ptr<SideMenuSetData> set = SideMenuControl::CurrentSideMenuSetData;
  if (clicked->selectable) selectEvent(this);
  const SCENE_MODE mode = SideMenuControl::CurrentMode;
  if (!clicked->click.empty()) {
    const auto calls = Make<Markup::Calls>();
    calls->where = "side menu, " + clicked->key;
    calls->text = clicked->click;
    calls->Run(object, nullptr);
  }
  // It may have opened another screen, whose entries are the ones to remember.
  if (mode == SideMenuControl::CurrentMode && set == SideMenuControl::CurrentSideMenuSetData)
    SideMenuControl::SetSideMenu(clicked);
}

// ---------------------------------------------------------------- all of them

Lease<GameSideMenuUI> GameSideMenuUI::Create() { return MUIManager::AddAbsoluteUI<GameSideMenuUI>(); }

// The mode is passed by value and so survives the reset to NONE on hiding. The empty key leads
// back to the first entry that can be selected.
void GameSideMenuUI::Refresh() { SideMenuControl::ShowSideMenu(SideMenuControl::CurrentMode, {}, true); }

void GameSideMenuUI::ShowSideMenu(Ptr<SideMenuSetData> set, const std::string& key) {
  HideSideMenu();
  shown = set;
  selectMenuKey = key;
  barGO->SetActive(true);
  showing = MCoroutiner::StartCoroutine(ShowMenus());
}

Steps GameSideMenuUI::ShowMenus() {
  const auto wait = Make<MCoroutineTime>(showMenuInterval);
  // Walks a copy, as the routine pauses between entries.
  for (auto& data : List(shown->menus)) {
    if (data->isDev) continue;
    auto item = GetSideMenu(data);
    if (!item) continue;
    // Compared at each step, since ChangedMenu may have set another key during a pause.
    if (data->key == selectMenuKey) {
      selected = item;
      item->SetSelect(true);
    }
    items.push_back(item);
    item->RectTrans()->size.x = WidthOf(data->direction);
    item->ShowForce();
    co_yield wait;
  }
  PlaceSelector();
}

float GameSideMenuUI::WidthOf(DIRECTION direction) const {  // of each entry: all of them fit
  const auto count =
      std::ranges::count_if(shown->menus, [=](auto& entry) { return !entry->isDev && entry->direction == direction; });
  const float usual = MUIManager::GetUI<GameSideMenuItemUI>()->Get<Rect>()->size.x;
  // In a container 900 wide, 6 entries get 150 each; 3 entries could have 300 but stay at a usual
  // 200. The count is at least 1, because the entry being placed counts itself.
  return std::min(usual, ContainerOf(direction)->Get<Rect>()->Size().x / static_cast<float>(count));
}

Ref<Object> GameSideMenuUI::ContainerOf(DIRECTION direction) const {
  return direction == DIRECTION::TOP           ? topContainer
         : direction == DIRECTION::BUTTOM_LEFT ? buttomLeftContainer
                                               : buttomRightContainer;
}

Lease<GameSideMenuItemUI> GameSideMenuUI::GetSideMenu(Ptr<SideMenuData> data) {
  // An entry may bring its own template, which needs a GameSideMenuItemUI as well.
  const auto pattern = data->replaceTemplate.empty() ? MUIManager::GetUI<GameSideMenuItemUI>()
                                                     : Resources::Template(data->replaceTemplate);
  auto item = MObjectPool::Spawn<GameSideMenuItemUI>(pattern, ContainerOf(data->direction));
  if (item) item->SetData(data, {this, &GameSideMenuUI::Select});
  return item;
}

void GameSideMenuUI::PlaceSelector() {
  // Runs after the last button, so the selected one exists if it is in the set. Without a selected
  // button there is no place for the mark, and none is made.
  if (shown->selector.empty() || !selected) return;
  selector = MObjectPool::Spawn(shown->selector, ContainerOf(shown->selectorDirection));
  if (!selector) return;
  selector->SetIndex(0);  // behind the buttons
  const auto rect = selector->Get<Rect>();
  rect->free = true;
  rect->size.x = selected->RectTrans()->size.x;
  selector->SetLocalPos({selected->object->LocalPos().x, selector->LocalPos().y, 0});
}

void GameSideMenuUI::HideSideMenu() {
  // Stopped before the buttons are recycled, or the routine would go on adding entries to a menu
  // that is gone.
  if (auto routine = std::exchange(showing, nullptr)) routine->Stop();
  if (auto running = std::exchange(sliding, {})) running->Kill();  // the next menu gets the same mark
  MObjectPool::Recycle(std::exchange(selector, {}));
  selected = {};
  for (auto& item : std::exchange(items, {})) MObjectPool::Recycle(item);
  barGO->SetActive(false);
}
void GameSideMenuUI::Dispose() {
  HideSideMenu();
  MUIItem::Dispose();
}

void GameSideMenuUI::ChangedMenu(const std::string& menuKey) {
  for (auto& item : items)
    if (item && item->data->key == menuKey) return Select(item);
  // ShowMenus selects that button when it reaches the key. Until then none is lit, so the old one
  // is switched off.
  selectMenuKey = menuKey;  // its button may still come
  if (auto before = std::exchange(selected, {})) before->SetSelect(false);
}
void GameSideMenuUI::Select(Lease<GameSideMenuItemUI> item) {
  if (!item->data->selectable) return;
  if (selected) selected->SetSelect(false);
  selected = item;
  selectMenuKey = item->data->key;
  item->SetSelect(true);
  // While buttons are still appearing there is no mark yet; PlaceSelector will put it straight at
  // the selected button.
  if (!selector) return;
  const Vec3 place{item->object->LocalPos().x, selector->LocalPos().y, 0};
  // A second tap within the half second ends the first slide, so that two do not pull at the same
  // mark.
  if (sliding) sliding->Kill();
  sliding = LocalMoveTo(selector.Get(), place, {.seconds = .5f, .ease = Ease::outBack});
}
