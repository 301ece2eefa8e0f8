#include "game/ui/settings/language_popup.h"
#include "game/ui/settings/setting_ui.h"
#include "lib/app/application_manager.h"
#include "lib/app/game_control.h"
#include "lib/ui/widgets/inputs.h"
#include "tests/game/ui/screens.h"

namespace {

struct Settings : ScreensOfGame {
  ~Settings() override { MLocaleManager::SetISOCode("en"); }
  void Open() {
    SubSceneControl::Leave();  // the restart before has closed the screens alone
    SettingUI::SetUI("GAME");
    Pass(0.5f);
  }
  static std::string Labels() {
    std::string all;
    for (auto name : {"tf_frame", "tf_resolution", "tf_autoRange", "tf_language"}) all += Driver::Text(name) + " ";
    for (auto name : {"cameraShake", "damageText", "pushNoti"})
      all += Driver::Text(std::string(name) + "/tf_state") + " ";
    return all;
  }
  static void Tap(std::string_view name) {
    Driver::Tap(name);
    Pass(0.1f);
  }
};

TEST_F(Settings, AreKeptOverARestart) {
  MLocaleManager::SetISOCode("en");  // whatever this machine speaks
  Open();
  EXPECT_EQ(Labels(), "Best Best 20 M English ON ON OFF ");
  Picture("settings");
  for (int i = 0; i < 4; ++i) Tap("tf_frame");
  Tap("tf_autoRange");
  Tap("tf_autoRange");
  Tap("cameraShake");
  Tap("damageText");
  Tap("damageText");
  auto page = SettingUI::ContentUI().As<SettingGameUI>();
  page->BGMSlider->SetValue(0.25f);
  page->ZoomSlider->SetValue(-12);
  EXPECT_EQ(Labels(), "Normal Best 10 M English OFF ON OFF ");

  End();
  Start();
  Open();
  EXPECT_EQ(Labels(), "Normal Best 10 M English OFF ON OFF ");
  page = SettingUI::ContentUI().As<SettingGameUI>();
  EXPECT_FLOAT_EQ(page->BGMSlider->Value(), 0.25f);
  EXPECT_FLOAT_EQ(page->ZoomSlider->Value(), -12);
  EXPECT_EQ(ApplicationManager::PersistantMProperty().GetInt("FRAME"), 40);
  EXPECT_FLOAT_EQ(SettingGameUI::AutoRangeValue(), 10);
  page->AutoRange = {10, 100};
  Tap("tf_autoRange");
  EXPECT_EQ(Driver::Text("tf_autoRange"), "Everywhere");
}

TEST_F(Settings, SpeakAnotherLanguageAtOnce) {
  Open();
  Tap("tf_language");
  Pass(0.5f);
  Picture("languages");
  const auto cells = Object::All<LanguageCell>();
  ASSERT_EQ(cells.size(), 2u);
  EXPECT_TRUE(cells[0]->selectGO->Active());
  cells[1]->OnClick();
  EXPECT_FALSE(cells[0]->selectGO->Active());
  Pass(0.2f);
  EXPECT_EQ(Driver::Text("tf_language"), "한국어");
  MUIManager::CloseAllPopup();
  Pass(0.5f);
  Picture("settings_ko");
}

TEST_F(Settings, AskForACoupon) {
  Open();
  Tap("bt_coupon");
  Pass(0.5f);
  Driver::Write("CouponUI/tf_couponCode", "   ");
  Driver::Tap("CouponUI/tf_ok");
  Pass(0.5f);
  EXPECT_TRUE(Driver::Shown("CouponUI")) << "blanks are no code";
  Picture("coupon");
  Driver::Tap("CouponUI/tf_cancel");
  Pass(0.5f);
  EXPECT_FALSE(Driver::Shown("CouponUI"));
}

}
