/*
 * Opens the game's pages and windows one after another and hands each to a visitor while it is
 * open. Pages() works out the list from the scene modes and the side menu data; both walks go
 * through it, and Open() returns to the display first, so a stop doesn't depend on the one before
 * it. Windows are found by tapping buttons that ButtonsInReach() reports, until a page has no
 * untried name left. What a visitor gets includes a closure that repeats the way there.
 */
#include "tests/play/tour.h"

#include <set>

#include "engine/ui/draw.h"
#include "engine/ui/hit.h"
#include "engine/ui/shown.h"
#include "game/ui/scenes/side_menu_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/assets/built_in_control.h"
#include "lib/ui/mui_manager.h"

namespace M {

namespace {

constexpr int opens = 25;  // frames that a screen takes to come or go

// The name is the key by which VisitWindows knows a button it has tapped. Inside a registered item
// the first text that isn't empty is added, which tells buttons of the same object name apart;
// other buttons keep the bare name.
std::string NameOf(const Ref<Object>& button) {
  const auto item = button->Above<MUIItem>();
  std::string name = (item ? item->object->name + "/" : "") + button->name;
  if (!item || !item->IsRegistered()) return name;
  for (auto& text : button->Below<Text>(false))
    if (!text->text.empty()) return name + " " + text->text;
  return name;
}

std::vector<std::string> Pages() {
  static const std::set<SCENE_MODE> elsewhere{
      SCENE_MODE::NICKNAME,        SCENE_MODE::GUILD_NAME, SCENE_MODE::GUILD_FIRST,
      SCENE_MODE::EXPLORATION_END, SCENE_MODE::GACHA,      SCENE_MODE::RECORD_PLAY};  // they belong to a moment
  const auto menus = BuiltInControl::Read<Dict<SCENE_MODE, Ptr<SideMenuSetData>>>("sideMenuSetDataDic");
  std::vector<std::string> pages;
  for (int number = 0; number <= static_cast<int>(SCENE_MODE::SLEEP); ++number) {
    const auto mode = static_cast<SCENE_MODE>(number);
    if (M::NameOf(mode).empty() || !SubSceneControl::IsBuilt(mode) || !CoversWorld(mode) || elsewhere.contains(mode))
      continue;
    // A mode with a side menu is replaced by the entries of that menu, even if it is a base mode.
    // Without a menu the mode itself is the page, unless it is a base mode.
    if (const auto* menu = menus.Find(mode)) {
      for (auto& entry : (*menu)->menus)
        if (!entry->click.empty()) pages.push_back(entry->click);
    } else if (!SubSceneControl::IsBaseMode(mode)) {
      pages.emplace_back(M::NameOf(mode));
    }
  }
  return pages;
}

bool IsHome() { return HasArrived() && !SubSceneControl::CurrentSceneData && !MUIManager::TakesBack(); }
void Open(const std::string& page) {  // none: the display
  GoHome();
  if (page.empty()) return;
  if (page.find('.') == page.npos)
    SubSceneControl::ShowSceneInvoke(page);
  else
    OpenByName(page);
  Driver::Frames(opens);
  AwaitAnswers();
}

}

void Press(const Reachable& button) {
  Driver::Tap(button.pixel);
  Driver::Frames(opens);
}

void GoHome() {
  // Twenty tries of 25 frames each, so at most 500 frames before it gives up. The sleep screen is
  // left by its own button, the others by Back.
  for (int tries = 0; tries < 20 && !IsHome(); ++tries) {
    if (Driver::Shown("SleepUI/bt_stop"))
      Driver::Tap("SleepUI/bt_stop");
    else
      Driver::Back();
    Driver::Frames(opens);
  }
  if (!IsHome()) throw Error("no way home from " + std::string(M::NameOf(SubSceneControl::CurrentMode())));
}

std::vector<Reachable> ButtonsInReach(const Covered& covered) {
  std::vector<Reachable> all;
  for (auto& canvas : ShownCanvases())
    for (auto& node : canvas.nodes) {
      if (!node.object || !canvas.canvas || canvas.canvas->world || !Takes(*node.object, Act::Click)) continue;
      // The pivot is the origin of the node's own space, so the middle lies at (0.5 - pivot) *
      // size: for a size of 100 by 40 that is (50, 20) with pivot (0, 0), and (0, 0) with a
      // centred pivot.
      const Vec2 middle(node.matrix * Vec4((Vec2(.5f) - node.pivot) * node.size, 0, 1));
      const Vec2 pixel = Ui::ToPixel(Vec3(middle, 0));
      const Struck struck = StrikeScreens(pixel);
      // What is struck may be a label or picture inside the button, so the comparison is with
      // whoever takes the click for it.
      if (struck && struck.takes && Taker(struck.node.Get(), Act::Click) == node.object)
        all.push_back({node.object, pixel, NameOf(node.object)});
      else if (covered && struck && node.alpha > 0.1f && node.Holds(middle))
        covered(node.object, struck.node.Get());
    }
  return all;
}

void VisitPages(const Visit& visit) {
  for (auto& page : Pages()) {
    // The page is captured by value, so the visitor may keep the stop and open it again after the
    // list is gone.
    const Stop stop{page, "", [=] { Open(page); }};
    stop.open();
    visit(stop);
  }
  GoHome();
}

void VisitWindows(const Visit& visit) {
  std::set<std::string> tapped, seen;
  std::vector<std::string> pages = Pages();
  pages.insert(pages.begin(), "");
  for (auto& page : pages)
    for (;;) {
      Open(page);
      std::optional<Reachable> next;
      // Once next is set the insert is skipped, so the remaining names stay untried and get their
      // turn after the page has been opened again. The set is shared by all pages: a name met on
      // two of them is tapped once.
      for (auto& button : ButtonsInReach())
        if (!next && tapped.insert(button.name).second) next = button;
      if (!next) break;
      Press(*next);
      const auto popup = MUIManager::CurrentPopup();
      const std::string window = popup ? popup->object->name : "";
      if (popup && seen.insert(window).second)
        visit({page + " > " + window, window, [=] {
                 Open(page);
                 Press(*next);
               }});
    }
  GoHome();
}

}
