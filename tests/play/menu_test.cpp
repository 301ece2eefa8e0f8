/*
 * Walks once through the game as a new guest: signing in, another player's kind of header, the
 * menu with its notices, the settings, and signing out. Frames run between the taps so that a
 * screen is in place before it is touched. Each part leaves the game where the next one expects
 * it, so a step can't be taken out without looking at the Back calls behind it.
 */
#include <gtest/gtest.h>

#include "game/display/indicators/other_indicator_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/settings/setting_ui.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

bool Toasts(const std::string& key) {
  // Waits for an alert whose title is the key's text in the current language; false when the time
  // runs out first.
  return Driver::Until([&] {
    return Driver::Shown("DisappearAlertUI") && Driver::Text("DisappearAlertUI/tf_title") == MLocaleManager::Get(key);
  });
}

// From the island through the full menu into the settings, and out of the game.
TEST(Menu, LeadsToTheSettings) {
  Evening evening;
  evening.Play();
  ASSERT_TRUE(UntilShown("bt_login"));
  Driver::Tap("bt_login");
  ASSERT_TRUE(UntilShown("bt_guest"));
  Driver::Frames(30);
  Driver::Tap("bt_guest");
  TapOn("bt_start");
  ASSERT_TRUE(UntilShown("ConfirmConditionPopup"));
  Driver::Frames(30);
  Driver::Tap("ConfirmConditionPopup/bt_ok");
  ASSERT_TRUE(Driver::Until([] { return SubSceneControl::state.Current() == SCENE_MODE::ISLAND; }));
  Driver::Frames(120);

  auto header = MUIManager::AddAbsoluteUI<OtherIndicatorUI>();
  header->SetData(UserControl::userID());
  Driver::Frames(2);
  EXPECT_TRUE(Driver::Until([&] { return Driver::Text("OtherIndicatorUI/tf_name").starts_with("Lv.1, "); }));
  // Written on the server while the header is open: the number must change on the screen without
  // opening it again.
  evening.Server().TheWorld().cloud.Put("run", UserControl::userID() + "/point", 17);
  EXPECT_TRUE(Driver::Until([&] { return Driver::Text("OtherIndicatorUI/tf_point") == "17"; }));
  Driver::Frames(30);
  evening.Picture("header");
  Driver::Tap("OtherIndicatorUI/bt_profile");
  ASSERT_TRUE(UntilShown("CharacterPopupUI"));
  Driver::Frames(30);
  Driver::Back();
  Driver::Frames(30);
  header->Close();
  Driver::Frames(60);

  Driver::Tap("GameMenuUI/bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup"));
  Driver::Frames(30);
  evening.Picture("menu");
  Driver::Tap("MenuPopup/tf_userID");
  EXPECT_EQ(Device::Clipboard(), UserControl::userID());
  Driver::Tap("MenuPopup/notices");
  ASSERT_TRUE(UntilShown("NoticePopup"));
  Driver::Frames(30);
  evening.Picture("notices");
  Driver::Back();
  Driver::Frames(30);
  Driver::Tap("MenuPopup/settings");
  ASSERT_TRUE(UntilShown("SettingGameUI"));
  Driver::Frames(40);
  evening.Picture("settings");

  const float zoom = CameraControl::cameraMovingSettings()->cameraMovingDataDic.At("BASIC")->zoom;
  const float before = SettingGameUI::ZoomValue();
  const Area slider = Driver::Where("ZoomSlider");
  // From the middle of the slider to nine tenths of its width at the same height, with frames in
  // between so that press, move and release come as separate steps.
  Driver::Press(0, slider.min + slider.size * Vec2(0.5f));
  Driver::Frames(2);
  Driver::Move(0, slider.min + slider.size * Vec2(0.9f, 0.5f));
  Driver::Frames(2);
  Driver::Release(0);
  Driver::Frames(2);
  EXPECT_GT(SettingGameUI::ZoomValue(), before + 5);
  // The camera must move by just as much as the setting: if the slider's value rises by 10, so
  // does the zoom.
  EXPECT_FLOAT_EQ(CameraControl::cameraMovingSettings()->cameraMovingDataDic.At("BASIC")->zoom,
                  zoom + SettingGameUI::ZoomValue() - before);

  const Vec2 screen = Device::Screen();
  Driver::Tap("tf_resolution");
  Driver::Frames(5);
  EXPECT_LT(Device::Screen().x, screen.x);
  Driver::Tap("tf_resolution");
  Driver::Frames(5);
  evening.Picture("coarse");
  for (const Vec2 window : {Vec2(1000), Vec2(750, 1334)}) {  // somebody pulls at its corner
    Device::SetResolution(window);
    Driver::Frames(5);
    // The screen is the window times the factor in SCREEN_RES: a window 1000 wide at 0.5 would
    // give 500, give or take a pixel.
    EXPECT_NEAR(Device::Screen().x, window.x * ApplicationManager::PersistantMProperty().GetFloat("SCREEN_RES"), 1);
    Driver::Tap("tf_resolution");
    Driver::Frames(5);
    EXPECT_NEAR(Device::Screen().x / Device::Screen().y, window.x / window.y, 0.01f);
  }
  Driver::Tap("tf_resolution");
  Driver::Frames(5);
  Driver::Tap("tf_resolution");
  Driver::Frames(5);
  // Six taps since the size was noted, with 750 by 1334 as the loop's last window, lead back to
  // it. A seventh would leave the screen smaller, as the first one did.
  EXPECT_EQ(Device::Screen(), screen);

  // One code that isn't accepted and one that is, the latter with blanks around it, which mustn't
  // matter. The window closes after either answer.
  for (auto& [code, answer] : {std::pair("SUGAR", "WRONG_COUPON"), {" HONEY ", "SHOP_REWARD_MAIL"}}) {
    Driver::Tap("bt_coupon");
    ASSERT_TRUE(UntilShown("CouponUI"));
    Driver::Frames(30);
    Driver::Write("CouponUI/tf_couponCode", code);
    Driver::Tap("CouponUI/tf_ok");
    EXPECT_TRUE(Toasts(answer)) << code;
    Driver::Frames(30);
    EXPECT_FALSE(Driver::Shown("CouponUI"));
  }

  Driver::Back();
  EXPECT_TRUE(Driver::Until([] { return SubSceneControl::state.Current() == SCENE_MODE::SUB_MENU; }));
  Driver::Frames(30);
  EXPECT_FALSE(SettingUI::MainUI);
  SettingUI::SetUI("GAME");
  ASSERT_TRUE(UntilShown("SettingGameUI"));
  Driver::Frames(40);
  Driver::Tap("SettingGameUI/bt_logout");
  ASSERT_TRUE(UntilShown("MConfirm"));
  Driver::Frames(30);
  evening.Picture("sign_out");
  Driver::Tap("MConfirm/tf_ok");
  EXPECT_TRUE(UntilShown("bt_login")) << "back at the title";
  EXPECT_EQ(UserControl::userID(), "");
}

}
