// A curious thumb: taps every button that can be reached and finds its way back from every screen.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <deque>
#include <fstream>
#include <regex>
#include <set>

#include "engine/ui/draw.h"
#include "engine/ui/hit.h"
#include "engine/ui/shown.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "game/ui/scenes/page_host.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "server/changes.h"
#include "server/goods.h"
#include "tests/play/contact_sheet.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
using Way = std::vector<std::string>;  // the buttons that lead from the island to a screen

struct Found {
  std::string name;
  Vec2 pixel;
};

std::string Words(const Object& object) {
  for (auto& text : object.Below<Text>(false))
    if (!text->text.empty() && !std::regex_search(text->text, std::regex("[0-9]"))) return text->text;
  return {};
}

// Cells of one list are one button; those that a screen brings itself are told apart by what they say.
std::string NameOf(const Ref<Object>& object) {
  Ref<MUIItem> item;
  for (auto here = object; here && !item; here = here->Parent()) item = here->Get<MUIItem>();
  const std::string owner = item ? item->object->name : "";
  const bool isCell = item && !item->IsRegistered();
  return owner + "/" + object->name + (isCell ? "" : " " + Words(*object));
}

std::vector<Found> Buttons() {
  std::vector<Found> all;
  for (auto& canvas : ShownCanvases()) {
    if (!canvas.canvas || canvas.canvas->world) continue;
    for (auto& node : canvas.nodes) {
      if (!node.object || !node.rect || !Takes(*node.object, Act::Click)) continue;
      const Vec2 middle = (Vec2(.5f) - node.pivot) * node.size;
      const Vec2 pixel = Ui::ToPixel(node.matrix * Vec4(middle, 0, 1));
      const Struck struck = StrikeScreens(pixel);
      if (struck && struck.takes && Taker(struck.node.Get(), Act::Click) == node.object)
        all.push_back({NameOf(node.object), pixel});
    }
  }
  return all;
}

// What stands on the screens, by the item that it belongs to.
using Looks = std::map<std::string, size_t>;
std::string OwnerOf(Ref<Object> object) {
  for (; object; object = object->Parent())
    if (auto item = object->Get<MUIItem>(); item && item->IsRegistered()) return object->name;
  return {};
}
Looks Look() {
  Looks looks;
  for (auto& canvas : ShownCanvases())
    for (auto& node : canvas.nodes) {
      if (!node.object || !canvas.canvas || canvas.canvas->world) continue;
      const glm::ivec2 place(node.matrix[3] / 4.f);
      std::string told = fmt::format("{} {} {}", place.x, place.y, node.alpha > 0.5f);
      if (auto text = node.object->Get<Text>()) told += text->text + ToText(text->color);
      if (auto image = node.object->Get<Image>()) told += image->sprite + ToText(image->color);
      looks[OwnerOf(node.object)] += std::hash<std::string>()(told);
    }
  return looks;
}
std::set<std::string> Changed(const Looks& before, const Looks& now) {
  std::set<std::string> changed;
  for (auto& [owner, look] : before)
    if (!now.count(owner)) changed.insert(owner);
  for (auto& [owner, look] : now)
    if (auto old = before.find(owner); old == before.end() || old->second != look) changed.insert(owner);
  return changed;
}

class Curious {
 public:
  explicit Curious(Evening& evening) : evening(evening) {}

  void Explore() {
    std::deque<Way> ways{{}};
    while (!ways.empty() && known.size() < 400) {
      const Way way = ways.front();
      ways.pop_front();
      if (!Go(way)) {
        std::string names;
        for (auto& name : way) names += " > " + name;
        Say("not found again:" + names + " on " + Screen());
        if (known.size() < 20) evening.Picture("lost.png");
        continue;
      }
      const std::string screen = Screen();
      if (PlaceControl::State != PLACE_STATE::IN || !known.insert(screen).second) continue;
      Keep(screen);
      for (int tapped = 0; tapped < 60; ++tapped) {
        const auto next = Next(screen);
        if (!next) break;
        Try(way, screen, *next, ways);
        if (Screen() != screen && !Return(way, screen)) break;
      }
    }
  }
  std::vector<std::string> faults;
  std::vector<std::filesystem::path> pictures;
  std::vector<std::string> silent;  // taps that changed nothing: chosen already, or nothing to be had

 private:
  static std::string Screen() {
    std::string name;
    const auto add = [&](const Lease<MUIItem>& item) {
      if (!item || item->transient) return;
      name += (name.empty() ? "" : "+") + item->object->name;
      if (auto* paged = dynamic_cast<PagedUI*>(&*item)) name += "." + paged->tab;
    };
    if (auto scene = SubSceneControl::CurrentSceneData)
      for (auto& item : scene->uiItemList) add(item);
    if (name.empty()) name = "mode " + ToText(SubSceneControl::state.Current());
    for (auto& item : MUIManager::CurrentAbsoluteUIList())
      if (item && item->takesBack) add(item);
    add(MUIManager::CurrentPopup());
    return name;
  }
  std::optional<Found> Next(const std::string& screen) {
    for (int page = 0; page < 8; ++page) {
      auto buttons = Buttons();
      std::reverse(buttons.begin(), buttons.end());  // the first of a list is often chosen already
      for (auto& button : buttons)
        if (done.insert(screen + " > " + button.name).second) return button;
      if (!ScrollOn()) break;
    }
    return {};
  }
  static bool ScrollOn() {
    for (auto& scroll : Object::All<Scroll>()) {
      if (!scroll->vertical || scroll->Share().y < 0.02f || !scroll->object->ActiveInTree()) continue;
      scroll->SetShare({scroll->Share().x, std::max(0.f, scroll->Share().y - 0.25f)});
      Driver::Frames(5);
      return true;
    }
    return false;
  }

  void Try(const Way& way, const std::string& screen, const Found& button, std::deque<Way>& ways) {
    const Looks earlier = Look();
    Driver::Frames(30);
    const Looks before = Look();
    const auto restless = Changed(earlier, before);  // clocks, figures, whatever glides
    const size_t asked = Asked();
    Driver::Press(0, button.pixel), Driver::Frames(1);
    Driver::Release(0), Driver::Frames(1);
    const auto answered = [&] {
      return Screen() != screen || Asked() != asked || Driver::Shown("DisappearAlertUI") || Driver::Shown("MTooltipUI");
    };
    bool answers = Driver::Until(answered, 0.6f);
    for (auto& owner : Changed(before, Look())) answers |= !restless.count(owner);
    Driver::Frames(20);
    if (!answers) silent.push_back(screen + " > " + button.name);
    Say(screen + " > " + button.name + " = " + Screen());
    if (Screen() == screen || known.count(Screen())) return;
    ways.push_back(way);
    ways.back().push_back(button.name);
  }
  size_t Asked() {
    size_t count = 0;
    for (auto& frame : evening.Server().Frames(UserControl::userID()))
      if (frame.fromClient && frame.json.contains("a")) ++count;
    return count;
  }

  bool Return(const Way& way, const std::string& screen) {
    for (int i = 0; i < 2 && Screen() != screen; ++i) Driver::Back(), Driver::Frames(40);
    return Screen() == screen || (Go(way) && Screen() == screen);
  }
  bool Go(const Way& way) {
    if (!GoHome()) return false;
    for (auto& name : way) {
      const auto find = [&]() -> std::optional<Found> {
        for (int page = 0; page < 8; ++page) {
          for (auto& button : Buttons())
            if (button.name == name) return button;
          if (!ScrollOn()) break;
        }
        return {};
      };
      std::optional<Found> button;
      if (!Driver::Until([&] { return (button = find()).has_value(); }, 1.5f)) return false;
      Driver::Press(0, button->pixel), Driver::Frames(1);
      Driver::Release(0), Driver::Frames(45);
    }
    return true;
  }
  bool GoHome() {
    const std::string from = Screen();
    for (auto& finger : Object::All<MGuide>()) finger->OnClickGuide();
    for (int i = 0; i < 40; ++i) {
      bool atTitle = false;
      for (const char* wayOn :
           {"SleepUI/bt_stop", "MAlert/bt_ok", "ConfirmConditionPopup/bt_ok", "bt_guest", "bt_login", "bt_start"})
        if (Driver::Shown(wayOn)) {
          try {
            Driver::Tap(wayOn);
          } catch (const Error&) { Driver::Back(); }
          Driver::Frames(60);
          atTitle = true;
        }
      if (atTitle) continue;
      const bool atHome = PlaceControl::State == PLACE_STATE::IN && Driver::Shown("GameMenuUI") &&
                          !MUIManager::TakesBack() && !SubSceneControl::CurrentSceneData;
      if (atHome && SubSceneControl::state.Current() == SCENE_MODE::ISLAND) return true;
      if (atHome) {
        PlaceControl::Move(PLACE_TYPE::ISLAND, UserControl::userID(), 0, true);
        Driver::Until([] { return SubSceneControl::state.Current() == SCENE_MODE::ISLAND; }, 10);
        Driver::Frames(60);
        continue;
      }
      Driver::Back();
      Driver::Frames(45);
    }
    evening.Picture("stuck" + std::to_string(faults.size()) + ".png");
    faults.push_back("no way home from " + from);
    return false;
  }

  void Keep(const std::string& screen) {
    Driver::Frames(40);
    std::string name = (std::to_string(100 + pictures.size()) + " " + screen).substr(0, 120);
    std::replace(name.begin(), name.end(), '/', '.');
    evening.Picture(name);
    pictures.push_back(evening.folder / (name + ".png"));
    for (auto& canvas : ShownCanvases())
      for (auto& node : canvas.nodes)
        if (auto text = node.object ? node.object->Get<Text>() : Ref<Text>(); text && node.alpha > 0.1f)
          if (std::regex_match(text->text, std::regex("[A-Z][A-Z0-9]*(_[A-Z0-9]+)+")))
            faults.push_back("no words for " + text->text + " on " + screen);
  }
  void Say(const std::string& line) { std::ofstream(evening.folder / "ways.txt", std::ios::app) << line << "\n"; }

  Evening& evening;
  std::set<std::string> known, done;
};

// Of every thing a few, all companions, gold, and the highest level.
void MakeRich(Evening& evening) {
  auto& world = evening.Server().TheWorld();
  auto& player = evening.Me();
  server::Changes changes(world, player);
  server::Goods goods;
  for (auto& row : world.sheets.All<ItemAssetData>())
    goods.push_back({row->key, server::IsSingle(world, row->key) ? 1 : 50});
  goods.push_back({"GOLD", 12345678}), goods.push_back({"CASH", 54321});
  goods.push_back({"ADD_EXP", world.sheets.All<MinoAssetData>().back()->exp});
  server::Give(world, changes, goods);
  const auto own = [&](const char* model, const auto& rows) {
    for (auto& row : rows)
      changes.Entry(model, "data", row->key,
                    {{"id", row->key}, {"count", 5}, {"lv", 0}, {"soul", boost::json::array()}});
  };
  own("AvatarSetData", world.sheets.All<AvatarAssetData>());
  own("PetSetData", world.sheets.All<PetAssetData>());
}

// SCREENS_LANGUAGE=ko, SCREENS_SIZE=1080x2400 and SCREENS_RICH=1 show the same to somebody else.
TEST(Screens, AnswerEveryTapAndLeadBack) {
  const auto wish = [](const char* name) { return std::string(std::getenv(name) ? std::getenv(name) : ""); };
  const std::string size = wish("SCREENS_SIZE"), rich = wish("SCREENS_RICH"), language = wish("SCREENS_LANGUAGE");
  const std::string name = "screens" + size + (rich.empty() ? "" : "_rich") + language;
  Evening evening(name);
  std::sscanf(size.c_str(), "%dx%d", &evening.width, &evening.height);
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI"));
  if (!rich.empty()) {
    MakeRich(evening);
    ApplicationManager::Restart();
    ASSERT_TRUE(UntilShown("bt_start"));
    Driver::Frames(30);
    Driver::Tap("bt_start");
    ASSERT_TRUE(UntilShown("GameMenuUI"));
  }
  if (!language.empty()) MLocaleManager::SetISOCode(language);
  Driver::Frames(150);
  Curious thumb(evening);
  thumb.Explore();
  WriteContactSheets(thumb.pictures, name);
  std::ofstream report(evening.folder / "faults.txt");
  for (auto& fault : thumb.faults) report << fault << "\n";
  for (auto& tap : thumb.silent) report << "changes nothing: " << tap << "\n";
  for (auto& line : evening.Complaints()) report << "log: " << line << "\n";
  EXPECT_TRUE(thumb.faults.empty()) << "see faults.txt";
}

}
