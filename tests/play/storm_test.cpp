#include <gtest/gtest.h>

#include <random>

#include "engine/app/object.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Somebody taps, drags and presses back at random while the server is slow, silent, cut and restarted.
struct Storm : testing::Test {
  static unsigned Seed() {
    const char* chosen = std::getenv("STORM_SEED");
    return chosen ? static_cast<unsigned>(std::strtoul(chosen, nullptr, 10)) : std::random_device{}();
  }
  int Below(int end) { return static_cast<int>(luck() % static_cast<unsigned>(end)); }
  Vec2 Somewhere() {
    const Vec2 screen = Device::Screen();
    return {Below(static_cast<int>(screen.x)), Below(static_cast<int>(screen.y))};
  }

  void Touch() {
    Driver::Press(0, Somewhere());
    Driver::Frames(1 + Below(20));
    if (Below(2)) Driver::Move(0, Somewhere()), Driver::Frames(1 + Below(30));
    Driver::Release(0);
    Driver::Frames(1);
  }
  void Weather() {
    static constexpr const char* addresses[] = {"auth", "Place.MoveWithChannel", "Place.Move", "Place.GetMinoData",
                                                "POST /Game/GetTimestamp"};
    server::Fault& fault = evening.Server().Next(addresses[Below(std::size(addresses))]);
    switch (Below(6)) {
      case 0:
        return (void)fault.Delay(Below(8000));
      case 1:
        return (void)fault.Silent();
      case 2:
        return (void)fault.Refuse("TRY_LATER");
      case 3:
        if (auto* line = evening.Server().Of(UserControl::userID())) line->Close("a storm");
        return;
      case 4:
        if (Below(4)) return;
        evening.StopServer();
        Driver::Frames(Below(300));
        return evening.StartServer();
      default:
        return;
    }
  }
  // Whatever is open can be left, and the way into the world is there again.
  void CalmDown() {
    const bool calm = Driver::Until(
        [&] {
          for (const char* wayOn : {"MAlert/bt_ok", "ConfirmConditionPopup/bt_ok", "bt_guest", "bt_login", "bt_start"})
            if (Driver::Shown(wayOn)) {
              try {
                Driver::Tap(wayOn);
              } catch (const Error&) { Driver::Back(); }  // something lies over it
              Driver::Frames(30);
              return false;
            }
          if (PlaceControl::State == PLACE_STATE::IN && Driver::Shown("GameMenuUI")) return true;
          Driver::Back();
          Driver::Frames(60);
          return false;
        },
        60);
    evening.Picture(calm ? "calm" : "stuck");
    ASSERT_TRUE(calm) << "see stuck.png";
  }
  static size_t Things() {
    std::function<size_t(const List<Ref<Object>>&)> count = [&](auto& among) {
      size_t all = among.size();
      for (auto& object : among) all += count(object->Children());
      return all;
    };
    return count(Object::Roots());
  }

  const unsigned seed = Seed();
  std::mt19937 luck{seed};
  Evening evening;
};

TEST_F(Storm, LeavesAWayOutOfEverything) {
  const char* asked = std::getenv("STORM");
  const double minutes = asked ? std::strtod(asked, nullptr) : 0.5;
  std::printf("STORM_SEED=%u\n", seed);
  evening.EnterWorld();
  CalmDown();
  const size_t before = Things();
  for (double end = Time::Real() + minutes * 60; Time::Real() < end && !App::Quitting();) {
    Below(12) ? Touch() : Below(3) ? Driver::Back() : Weather();
    Driver::Frames(10);
    if (Driver::Shown("MConfirm")) Driver::Back();  // which asks whether to quit
  }
  if (App::Quitting()) return;  // somebody said yes
  evening.Picture("after");
  CalmDown();
  EXPECT_LT(Things(), before * 2);
}

}
