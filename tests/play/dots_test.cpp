// A dot that leads nowhere: each red one must lead to something that can be taken or read, and go out then.
#include <gtest/gtest.h>

#include <ranges>
#include <set>

#include "engine/ui/hit.h"
#include "game/data/sheets/asset_progress.h"
#include "lib/account/user_control.h"
#include "lib/app/property.h"
#include "lib/ui/alarm_control.h"
#include "server/happened.h"
#include "tests/play/noon.h"
#include "tests/play/tour.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

struct Dot {
  std::string path;
  int count;  // of what waits behind it
  Reachable button;
  bool HasLess() const { return AlarmControl::Count(path) < count; }
};

struct Dots : testing::TestWithParam<int> {  // my level
  Noon sunday{Noon::NEXT_SUNDAY};
  Evening evening;
  std::set<std::string> nowhere;  // paths of dots that lead there

  void LetEverythingHappen() {
    server::World& world = evening.Server().TheWorld();
    server::Changes changes(world, evening.Me());
    std::set<std::string> words;
    for (auto& row : world.sheets.All<MissionAssetData>())
      if (row->group != "MAP_EVENT") words.insert(row->mission);  // runs pay those themselves
    words.erase("");
    words.erase("ATTEND");  // each day it happens by itself
    for (auto& word : words) server::Happened(world, changes, word, {{"KEY", "SLIME"}}, 12);
  }

  bool IsKnown(const std::string& path) const {  // all behind it leads nowhere
    int left = AlarmControl::Count(path);
    for (auto& one : nowhere)
      if (one.starts_with(path)) left -= AlarmControl::Count(one);
    return left <= 0;
  }
  static bool IsOn(const MAlarmUI& dot, const Ref<Object>& button) {  // or beside it, in the same tab
    const auto under = Taker(dot.object, Act::Click);
    return under ? under == button : dot.object->Parent() == button->Parent();
  }
  std::optional<Dot> NextAfter(const std::vector<Dot>& way) const {
    const auto buttons = ButtonsInReach();
    for (auto& button : std::views::reverse(buttons)) {  // what lies on top is open already
      if (std::ranges::any_of(way, [&](auto& dot) { return dot.button.name == button.name; })) continue;
      for (auto& dot : Object::All<MAlarmUI>())
        if (dot->isAlarm && dot->object->ActiveInTree() && IsOn(*dot, button.button) && !IsKnown(dot->Path()))
          return Dot{dot->Path(), AlarmControl::Count(dot->Path()), button};
    }
    return {};
  }

  // From dot to dot until one has been read, and at the last one whatever can be pressed.
  bool FollowOne(const std::string& when) {  // false: there is none
    GoHome();
    std::vector<Dot> way;
    while (const auto next = NextAfter(way)) {
      way.push_back(*next);
      Press(next->button);
      if (next->HasLess()) return true;
    }
    if (way.empty()) return false;
    const std::string& path = way.back().path;
    if (LeadsToSomething(way)) return true;
    nowhere.insert(path);
    std::string buttons;
    for (auto& dot : way) buttons += " > " + dot.button.name;
    ADD_FAILURE() << path << " leads nowhere " << when << ":" << buttons;
    evening.Picture("nowhere" + std::to_string(nowhere.size()));
    return true;
  }
  static bool IsInReach(const Dot& dot) {
    const auto dots = Object::All<MAlarmUI>();
    return std::ranges::any_of(ButtonsInReach(), [&](auto& button) {
      return button.pixel == dot.button.pixel &&
             std::ranges::any_of(dots, [&](auto& one) { return one->Path() == dot.path && IsOn(*one, button.button); });
    });
  }
  bool LeadsToSomething(const std::vector<Dot>& way) {
    const server::json::value skills = evening.Me().Mino().at("skill");  // who learns one may learn it further
    std::set<std::pair<float, float>> tried;
    for (;;) {
      std::optional<Reachable> next;
      for (auto& button : ButtonsInReach())
        if (!next && tried.insert({button.pixel.x, button.pixel.y}).second) next = button;
      if (!next) return false;
      Press(*next);
      if (way.back().HasLess() || Driver::Shown("RewardUI") || evening.Me().Mino().at("skill") != skills) return true;
      GoHome();
      for (size_t i = 0; i < way.size(); ++i)
        if (i + 1 == way.size() || !IsInReach(way[i + 1])) Press(way[i].button);
    }
  }
  void FollowAll(const std::string& when) {
    int most = 100;
    while (FollowOne(when) && --most) {}
    EXPECT_GT(most, 0) << "they come again and again " << when;
    for (auto& path : MProperty::Get("ALARM_" + UserControl::userID(), MProperty::PERSISTANT).GetKeys())
      if (!IsKnown(path)) ADD_FAILURE() << path << " waits without a dot " << when;
  }
};

TEST_P(Dots, LeadToSomething) {
  evening.ComeHome();
  if (GetParam() > 1) Grow(evening.Server().TheWorld(), evening.Me(), GetParam(), 3);
  const std::pair<const char*, int> days[] = {{"on the first day", 1}, {"on the second day", 6}, {"a week later", 0}};
  for (auto& [when, pass] : days) {
    LetEverythingHappen();
    Driver::Frames(60);
    FollowAll(when);
    evening.Pass(pass * Calendar::DAY);
    Driver::Frames(90);
  }
}
INSTANTIATE_TEST_SUITE_P(, Dots, testing::Values(1, 20));

}
