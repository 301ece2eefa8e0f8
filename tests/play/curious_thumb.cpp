/*
 * Explores the game by tapping whatever buttons it finds, and notes where each tap leads, which
 * taps stay without an answer, and which texts are cut, overlap or lack words. Explore takes a
 * list of doors; Go reaches a door from the home map, and Look works through the screen behind it,
 * calling itself for each screen that a tap opens. The way there is kept as a list of button
 * names, so that Return can replay it when the back key does not lead back. What has been seen and
 * tapped is remembered across doors, so no screen is worked through twice. Pictures and findings
 * gather in members, and the log of taps goes to ways.txt.
 */
#include "tests/play/curious_thumb.h"

#include <fmt/format.h>

#include <fstream>
#include <regex>

#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "engine/ui/shown.h"
#include "game/character/control/target_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/scenes/page_host.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/tour.h"

namespace M {

namespace {

constexpr int mostAlike = 5;  // cells of one list that are tapped

// The first text without a digit: counts, prices and clocks change between visits, and a name that
// holds them would not be found again by Find.
std::string Words(const Object& object) {
  for (auto& text : object.Below<Text>(false))
    if (!text->text.empty() && !std::regex_search(text->text, std::regex("[0-9]"))) return text->text;
  return {};
}
// The set sorts the sprites and drops doubles, so the result does not depend on the order of the
// children.
std::string Pictures(const Object& object) {
  std::set<std::string> sprites;
  for (auto& image : object.Below<Image>(false)) sprites.insert(image->sprite);
  std::string all;
  for (auto& sprite : sprites) all += " " + sprite;
  return all;
}

// True for the page that a PagedUI is holding at the moment. The search begins at the parent, not
// at the item itself.
bool IsPage(const MUIItem& item) {
  const auto host = item.object->Parent() ? item.object->Parent()->Above<PagedUI>() : Ref<PagedUI>();
  return host && host->page && &*host->page == &item;
}

// Those that a screen brings itself are told apart by what they say, cells by what they show.
struct Name {
  // `kind` is the same for like buttons, `own` sets them apart. `own` begins with a space, and
  // Next cuts the joined name at the first space to get the kind back.
  std::string kind, own;
  bool isCell;
};
// Climbs to the nearest item. If that is neither registered nor a page it counts as a cell and is
// named by the pictures of the whole cell, not just of the button.
Name NameOf(const Ref<Object>& object) {
  Ref<MUIItem> item;
  for (auto here = object; here && !item; here = here->Parent()) item = here->Get<MUIItem>();
  const std::string kind = (item ? item->object->name : "") + "/" + object->name;
  const bool isCell = item && !item->IsRegistered() && !IsPage(*item);
  return {kind, isCell ? Pictures(*item->object) : " " + Words(*object), isCell};
}

bool IsOnScreens(const ShownCanvas& canvas) { return canvas.canvas && !canvas.canvas->world; }

// The nearest registered item above, or empty; whatever has no such item shares the empty name.
std::string OwnerOf(Ref<Object> object) {
  for (; object; object = object->Parent())
    if (auto item = object->Get<MUIItem>(); item && item->IsRegistered()) return object->name;
  return {};
}

// What stands on the screens, by the item that it belongs to.
using Looks = std::map<std::string, size_t>;
Looks LookAround() {
  Looks looks;
  for (auto& canvas : ShownCanvases())
    for (auto& node : canvas.nodes) {
      if (!node.object || !IsOnScreens(canvas)) continue;
      // Places are rounded to steps of 4, so trembling within a step is no change.
      const glm::ivec2 place(node.matrix[3] / 4.f);
      std::string told = fmt::format("{} {} {}", place.x, place.y, node.alpha > 0.5f);
      if (auto text = node.object->Get<Text>()) told += text->text + ToText(text->color);
      if (auto image = node.object->Get<Image>()) told += image->sprite + ToText(image->color);
      // A sum of hashes does not depend on the order in which the nodes are drawn.
      looks[OwnerOf(node.object)] += std::hash<std::string>()(told);
    }
  return looks;
}
// Owners that went, that came, or whose sum differs.
std::set<std::string> Changed(const Looks& before, const Looks& now) {
  std::set<std::string> changed;
  for (auto& [owner, look] : before)
    if (!now.count(owner)) changed.insert(owner);
  for (auto& [owner, look] : now)
    if (auto old = before.find(owner); old == before.end() || old->second != look) changed.insert(owner);
  return changed;
}

// Page A on tab B with popup C above it gives "A.B+C". The key of the map stands in when no scene
// gives a name. Transient items are left out, or a passing alert would pass for a new screen.
std::string Screen() {
  std::string name;
  const auto add = [&](const Lease<MUIItem>& item) {
    if (!item || item->transient || name.ends_with(item->object->name)) return;
    name += (name.empty() ? "" : "+") + item->object->name;
    if (auto* paged = dynamic_cast<PagedUI*>(&*item)) name += "." + paged->tab;
  };
  if (auto scene = SubSceneControl::CurrentSceneData)
    for (auto& item : scene->uiItemList) add(item);
  if (name.empty() && PlaceControl::CurrentMapAssetData) name = PlaceControl::CurrentMapAssetData->key;
  for (auto& item : MUIManager::CurrentAbsoluteUIList())
    if (item && item->takesBack) add(item);
  add(MUIManager::CurrentPopup());
  return name;
}

// Moves one list by a quarter of its way and tells whether there was any left to move; from 1 to
// the end at 0 it takes four calls.
bool ScrollOn() {
  for (auto& scroll : Object::All<Scroll>()) {
    if (!scroll->vertical || scroll->Share().y < 0.02f || !scroll->object->ActiveInTree()) continue;
    scroll->SetShare({scroll->Share().x, std::max(0.f, scroll->Share().y - 0.25f)});
    Driver::Frames(5);
    return true;
  }
  return false;
}

// ---- words

struct Line {
  std::string text, owner;
  Area area;  // that it covers, in canvas units
};

bool Fits(const Text& text, Vec2 room) {
  const Vec2 wants = text.Wants(room);
  return wants.x <= room.x + 1 && wants.y <= room.y + 1;
}
// Measures with the smallest size allowed and then puts px back, as the text is the live one on
// the screen. Without a fit size it is not judged at all.
bool IsCut(Text& text, Vec2 room) {  // though it has shrunk as far as it may
  if (text.fit <= 0 || Fits(text, room)) return false;
  const float px = std::exchange(text.px, std::min(text.px, text.fit));
  const bool fits = Fits(text, room);
  text.px = px;
  return !fits;
}

Line Written(const Shown& node, const Text& text) {
  Vec2 size = text.Wants(node.size);
  if (text.fit > 0) size = glm::min(size, node.size);
  // The alignment counts nine places in rows from the upper left: 0 gives (0, 1), 4 gives the
  // middle (.5, .5), 8 gives (1, 0).
  const Vec2 part{static_cast<int>(text.align) % 3 * .5f, 1 - static_cast<int>(text.align) / 3 * .5f};
  const Vec2 from = -node.pivot * node.size + (node.size - size) * part;
  const Vec2 low(node.matrix * Vec4(from, 0, 1)), high(node.matrix * Vec4(from + size, 0, 1));
  return {text.text, OwnerOf(node.object), {glm::min(low, high), glm::abs(high - low)}};
}

// A side is negative when the areas lie apart in that direction, so both sides have to be checked.
Vec2 Shared(const Area& one, const Area& other) {
  return glm::min(one.Max(), other.Max()) - glm::max(one.min, other.min);
}

}

// ---------------------------------------------------------------- looking

std::vector<CuriousThumb::Found> CuriousThumb::Buttons() {
  std::vector<Found> all;
  for (auto& found : ButtonsInReach([&](auto& button, auto& by) { NoteCovered(button, by); })) {
    const Name name = NameOf(found.button);
    all.push_back({name.kind + name.own, found.pixel});
  }
  return all;
}

// By something of its own screen. An empty button lies behind all others, to close the screen.
void CuriousThumb::NoteCovered(const Ref<Object>& button, Ref<Object> by) {
  if (button->Children().empty() || OwnerOf(button) != OwnerOf(by)) return;
  const Name name = NameOf(button);
  const std::string line = name.kind + name.own + " by " + NameOf(by).kind;
  while (by && by != button) by = by->Parent();
  if (!by) covered.insert(line);
}

// Marks a button as done before handing it out, so it is not offered again on this screen. Just
// new ones count towards their kind; the sixth of a kind is marked and passed over. When nothing
// new is in sight it scrolls on and looks again.
std::optional<CuriousThumb::Found> CuriousThumb::Next(const std::string& screen) {
  for (int page = 0; page < 8; ++page) {
    auto buttons = Buttons();
    std::reverse(buttons.begin(), buttons.end());  // the first of a list is often chosen already
    for (auto& button : buttons) {
      const std::string kind = screen + " > " + button.name.substr(0, button.name.find(' '));
      if (!done.insert(screen + " > " + button.name).second || ++alike[kind] > mostAlike) continue;
      return button;
    }
    if (!ScrollOn()) break;
  }
  return {};
}
// Like Next, but it marks nothing, as replaying a way must meet buttons that are done.
std::optional<CuriousThumb::Found> CuriousThumb::Find(const std::string& name) {
  for (int page = 0; page < 8; ++page) {
    for (auto& button : Buttons())
      if (button.name == name) return button;
    if (!ScrollOn()) break;
  }
  return {};
}

// Takes a picture when the screen shows a part not seen on it before. The insertion runs for every
// visible node, so one new part does not hide the others from the record.
void CuriousThumb::Keep(const std::string& screen) {
  bool isNew = false;
  for (auto& canvas : ShownCanvases())
    for (auto& node : canvas.nodes)
      if (IsOnScreens(canvas) && node.object && node.alpha > 0.1f)
        isNew |= parts[screen].insert(OwnerOf(node.object) + "/" + node.object->name).second;
  if (!isNew) return;
  std::string name = fmt::format("{} {}", 100 + pictures.size(), screen).substr(0, 120);
  // A slash would be taken for a folder.
  std::replace(name.begin(), name.end(), '/', '.');
  evening.Picture(name);
  pictures.push_back(evening.folder / (name + ".png"));
  // The picture has been added by now, so 99 gives the number in its name: the first is 100 in
  // both places.
  Read(std::to_string(99 + pictures.size()) + " " + screen);
}

void CuriousThumb::Read(const std::string& screen) {
  std::vector<Line> lines;
  const Area sight{-Ui::Size() / 2.f, Ui::Size()};
  for (auto& canvas : ShownCanvases())
    for (auto& node : canvas.nodes) {
      auto text = IsOnScreens(canvas) && node.object ? node.object->Get<Text>() : Ref<Text>();
      if (text && OwnerOf(node.object) == "DisappearAlertUI") continue;
      if (!text || text->text.empty() || node.alpha * text->color.a < 0.1f) continue;
      // Capitals joined by underscores, such as MAX_HP, are taken for a key that was shown instead
      // of its words.
      if (std::regex_match(text->text, std::regex("[A-Z][A-Z0-9]*(_[A-Z0-9]+)+")))
        faults.push_back("no words for " + text->text + " on " + screen);
      const Line line = Written(node, *text);
      const Area seen{glm::max(line.area.min, node.clip.min), Shared(line.area, node.clip)};
      if (seen.size.x <= 0 || seen.size.y < line.area.size.y * 0.9f) continue;  // scrolls on
      if (IsCut(*text, node.size)) words.push_back(screen + ", cut: " + line.text);
      // Four units of tolerance; the height was dealt with above, where lines that scroll out were
      // skipped.
      if (seen.size.x < line.area.size.x - 4 || Shared(seen, sight).x < seen.size.x - 4)
        words.push_back(screen + ", leaves the picture: " + line.text);
      // Compares with the lines before it and joins them afterwards, so each pair is met once. A
      // few units or a slight overlap in height do not count.
      for (auto& other : lines) {
        const Vec2 common = Shared(line.area, other.area), least = glm::min(line.area.size, other.area.size);
        if (other.owner == line.owner && common.x > 4 && common.y > least.y * 0.4f)
          words.push_back(screen + ", on each other: " + line.text + " | " + other.text);
      }
      lines.push_back(line);
    }
}

void CuriousThumb::Say(const std::string& line) {
  // Opened and closed for each line, so the log is on disk even if the run breaks off.
  std::ofstream(evening.folder / "ways.txt", std::ios::app) << line << "\n";
}

// ---------------------------------------------------------------- tapping

void CuriousThumb::Explore(const std::vector<std::string>& doors) {
  for (auto& door : doors) {
    // The budget of taps is for one door with all screens behind it, as the nested calls of Look
    // share it.
    taps = 0;
    if (Go({door}))
      Look({door});
    else
      Say("closed: " + door + " on " + Screen());
  }
}

void CuriousThumb::Look(const Way& way) {
  const std::string screen = Screen();
  const SCENE_MODE mode = SubSceneControl::state.Current();
  if (!HasArrived()) return;
  // Screens of other modes are just noted, unless the door itself led there.
  if (!modes.count(mode) && way.size() > 1) return void(passed.insert(mode));
  if (!known.insert(screen).second) return;
  Driver::Frames(40);
  Keep(screen);
  for (int tapped = 0; tapped < mostTapsOnScreen && taps < mostTaps; ++tapped, ++taps) {
    const auto next = Next(screen);
    if (!next) break;
    Try(screen, *next);
    if (Screen() == screen) continue;
    Way on = way;
    on.push_back(next->name);
    Look(on);
    // If the screen cannot be reached again, the remaining buttons found would belong to another
    // one, so the work on it ends here.
    if (!Return(way, screen)) return Say("lost: " + screen + " behind " + next->name);
  }
}

// Two looks taken 20 frames apart, before the tap, show which owners move by themselves. A change
// in those proves nothing; a new screen, a request, an alert, a tooltip or a change elsewhere
// counts as an answer.
void CuriousThumb::Try(const std::string& screen, const Found& button) {
  const Looks earlier = LookAround();
  Driver::Frames(20);
  const Looks before = LookAround();
  const auto restless = Changed(earlier, before);  // clocks, figures, whatever glides
  const size_t asked = Asked();
  Driver::Tap(button.pixel);
  const auto answered = [&] {
    return Screen() != screen || Asked() != asked || Driver::Shown("DisappearAlertUI") || Driver::Shown("MTooltipUI");
  };
  bool answers = Driver::Until(answered, 0.6f);
  for (auto& owner : Changed(before, LookAround())) answers |= !restless.count(owner);
  Driver::Frames(20);
  if (!answers) silent.push_back(screen + " > " + button.name);
  Say(screen + " > " + button.name + " = " + Screen());
  if (Screen() == screen) Keep(screen);
}

size_t CuriousThumb::Asked() {
  size_t count = 0;
  for (auto& frame : evening.Server().Frames(UserControl::userID()))
    if (frame.fromClient && !frame.json.contains("t")) ++count;  // no step, no sign of life
  return count;
}

// ---------------------------------------------------------------- finding the way

bool CuriousThumb::Return(const Way& way, const std::string& screen) {
  // Two steps back are tried first, being cheaper than going home and replaying the way.
  for (int i = 0; i < 2 && Screen() != screen; ++i) {
    Driver::Back();
    Driver::Frames(30);
  }
  return Screen() == screen || (Go(way) && Screen() == screen);
}

// The first entry is a door, with its map before a colon if that is not ISLAND; "b1/BONFIRE" means
// that spot on the island. The rest are names of buttons, tapped in order. The way must not be
// empty.
bool CuriousThumb::Go(const Way& way) {
  const size_t colon = way[0].find(':');
  if (!GoHome(colon == std::string::npos ? "ISLAND" : way[0].substr(0, colon))) return false;
  Open(colon == std::string::npos ? way[0] : way[0].substr(colon + 1));
  Driver::Frames(45);
  for (size_t i = 1; i < way.size(); ++i) {
    std::optional<Found> button;
    if (!Driver::Until([&] { return (button = Find(way[i])).has_value(); }, 1.5f)) return false;
    Driver::Tap(button->pixel);
    Driver::Frames(45);
  }
  return true;
}

// A slash means spot and event, a bracket a call by name, anything else a scene. The slash is
// looked for first, so a call must not contain one. An empty door stays on the map.
void CuriousThumb::Open(const std::string& door) {
  const size_t slash = door.find('/');
  if (door.empty()) return;
  if (slash != std::string::npos)
    TargetControl::SetCurrentSpotAndEvent(door.substr(0, slash), door.substr(slash + 1));
  else if (door.find('(') != std::string::npos)
    OpenByName(door);
  else
    SubSceneControl::ShowSceneInvoke(door);
}

// Each round does one thing and looks again: tap a button that leads on, prepare a new player,
// move to the map, or go back. After 40 rounds it gives up with a picture and a fault.
bool CuriousThumb::GoHome(const std::string& map) {
  const std::string from = Screen();
  for (auto& finger : Object::All<MGuide>()) finger->OnClickGuide();
  for (int i = 0; i < 40; ++i) {
    bool isOnTheWay = false;
    for (const char* wayOn : {"SleepUI/bt_stop", "MAlert/bt_ok", "ConfirmConditionPopup/bt_ok", "bt_guest", "bt_login",
                              "bt_start", "TalkingUI/MButton"})
      if (Driver::Shown(wayOn)) {
        // A button can be shown and yet be out of reach for the tap; then back is tried instead of
        // ending the run.
        try {
          Driver::Tap(wayOn);
        } catch (const Error&) { Driver::Back(); }
        Driver::Frames(60);
        isOnTheWay = true;
      }
    if (isOnTheWay) continue;
    const bool isInWorld =
        HasArrived() && Driver::Shown("GameMenuUI") && !MUIManager::TakesBack() && !SubSceneControl::CurrentSceneData;
    // The exchange stores the present user, so prepare runs once for a player and again when
    // another has logged in. The next round then checks anew, as preparing may have changed the
    // screen.
    if (isInWorld && prepare && std::exchange(player, UserControl::userID()) != UserControl::userID()) {
      prepare();
      continue;
    }
    if (isInWorld && PlaceControl::CurrentMapAssetData->key == map) return true;
    if (isInWorld) {
      if (map == "ISLAND")
        PlaceControl::Move(PLACE_TYPE::ISLAND, UserControl::userID(), 0, true);
      else
        PlaceControl::Move(map);
      Driver::Until([&] { return HasArrived() && PlaceControl::CurrentMapAssetData->key == map; }, 10);
      Driver::Frames(60);
      continue;
    }
    Driver::Back();
    Driver::Frames(45);
  }
  // The number of faults so far keeps the names apart, since a fault is added right after.
  evening.Picture("stuck" + std::to_string(faults.size()));
  faults.push_back("no way home from " + from);
  return false;
}

}
