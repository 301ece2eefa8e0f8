// A page that comes back: whatever covered it, it goes on as if it had just been opened.
#include <gtest/gtest.h>

#include <regex>

#include "engine/app/frame.h"
#include "engine/sound/sound.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/util/calendar.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/look.h"
#include "tests/play/noon.h"
#include "tests/play/tour.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

constexpr int settles = 40;  // frames

int SecondsIn(const std::string& line) {
  static const std::regex part("([0-9]+)([dhms:]?)");
  const std::map<std::string, int> units{{"d", 86400}, {"h", 3600}, {"m", 60}, {"s", 1}};
  int seconds = 0;
  for (std::sregex_iterator found(line.begin(), line.end(), part), end; found != end; ++found)
    if (const auto unit = units.find((*found)[2]); unit != units.end())
      seconds += std::stoi((*found)[1]) * unit->second;
  return seconds;
}
// Both were read within a few seconds; a clock that stands is an hour late.
bool AreAlike(const std::string& one, const std::string& other) {
  return Lasting(one) == Lasting(other) && std::abs(SecondsIn(one) - SecondsIn(other)) < 600;
}

struct Covers : testing::Test {
  Noon noon;  // each page covers the same hour each day: letters come and go with some
  Evening evening;

  void SetUp() override { ComeHomeAsVeteran(evening, Membership::MASTER); }

  static void Notice() {
    MUIManager::ShowAlert("A notice", "Somebody has something to say.");
    TapOn("MAlert/bt_ok");
    Driver::Frames(settles);
  }
  static void AnotherPage() {
    SubSceneControl::ShowScene(SubSceneControl::CurrentMode() == SCENE_MODE::MAIL ? SCENE_MODE::RANK
                                                                                  : SCENE_MODE::MAIL);
    Driver::Frames(settles);
    Driver::Back();
    Driver::Frames(settles);
  }
  void Pocket() {
    TheDeviceInput().away = true;
    Driver::Frames(2);
    evening.Pass(Calendar::MINUTE);
    TheDeviceInput().away = false;
    Driver::Frames(settles);
  }
  void PassToNextHour() {  // when all clocks have just been read
    evening.Pass(Calendar::HOUR - Time::Utc() / 10000 % Calendar::HOUR + 2 * Calendar::SECOND);
    Driver::Frames(70);
  }
  static Look LookAt(const Stop& stop) {  // of a window its clocks: all else may come of the tap that opened it
    AwaitAnswers();
    Driver::Frames(5);  // lists that the cloud has
    Look look = LookAround();
    std::erase_if(look, [&](auto& line) {
      const bool isTold = line.ends_with(" ago") && !line.starts_with("DeadPopup");  // once
      return isTold || !line.starts_with(stop.window) || (!stop.window.empty() && Lasting(line) == line);
    });
    return look;
  }
  void CoverAndOpenAnew(const Stop& stop) {
    Driver::Frames(settles);
    const bool wasMuted = Sound::muted;
    const std::string music = Sound::Playing();
    Notice();
    if (stop.window.empty()) AnotherPage();
    Pocket();
    EXPECT_EQ(Sound::muted, wasMuted) << stop.name;
    EXPECT_EQ(Sound::Playing(), music) << stop.name;
    PassToNextHour();
    const Look covered = LookAt(stop);
    stop.open();
    Driver::Frames(settles);
    const Look fresh = LookAt(stop);
    const bool isSame = std::ranges::equal(covered, fresh, AreAlike);
    const bool countsFromItsOpening = stop.name == "SLEEP" || stop.window == "SleepUI";
    if (isSame == countsFromItsOpening)
      ADD_FAILURE() << stop.name << " was covered, and is now opened anew:\n" << Changes(covered, fresh);
  }
};

TEST_F(Covers, LeavePagesAsTheyWere) {
  VisitPages([&](auto& page) { CoverAndOpenAnew(page); });
}
TEST_F(Covers, LeaveWindowsAsTheyWere) {
  VisitWindows([&](auto& window) { CoverAndOpenAnew(window); });
}

}
