#include <gtest/gtest.h>

#include "lib/account/user_control.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

bool Until(std::string_view shown, float seconds = 20) {
  return Driver::Until([&] { return Driver::Shown(shown); }, seconds);
}

// An evening on a new device, from the terms to the next morning.
TEST(Walk, FromAnEmptyDeviceToTheSamePlayerAgain) {
  Evening evening("walk");
  evening.Play();

  ASSERT_TRUE(Until("bt_login"));
  evening.Picture("title");
  Driver::Tap("bt_login");
  ASSERT_TRUE(Until("bt_guest"));
  Driver::Frames(30);
  evening.Picture("account");
  Driver::Tap("bt_guest");
  ASSERT_TRUE(Until("bt_start"));
  const std::string player = UserControl::userID();
  Driver::Tap("bt_start");
  ASSERT_TRUE(Until("ConfirmConditionPopup"));
  Driver::Frames(30);
  evening.Picture("terms");
  Driver::Tap("ConfirmConditionPopup/bt_ok");
  ASSERT_TRUE(Driver::Until([&] { return evening.Server().Of(player) != nullptr; }));
}

}
