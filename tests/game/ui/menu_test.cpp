#include "game/ui/scenes/menu_popup.h"

#include "engine/app/resources.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/lock_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct Menu : ScreensOfGame {
  static void Reach(int level) {
    LockControl::SetValue("LEVEL", level);
    LockNeeds::onLevelChange();
    Pass(0.2f);
  }
};

TEST_F(Menu, OpensPagesWithLevels) {
  Reach(1);
  const auto key = Object::New("key", MUIManager::Instance()->UICanvasTrans->object);
  key->Add<Rect>();
  key->Add<MenuKey>();
  const auto dot = Object::Copy(Resources::Template("Prefab/Common/RedDot"), key)->Get<MAlarmUI>();
  dot->SetData("mission");
  AlarmControl::AddAlarm("mission/monthly");
  const auto menu = MUIManager::AddAbsoluteUI<MenuPopup>();
  menu->SetData();
  Reach(2);

  EXPECT_TRUE(Driver::Shown("passes/lockGO"));
  EXPECT_FALSE(Driver::Shown("passes/RedDot/alarmGO"));
  EXPECT_FALSE(dot->object->Active()) << "the key knows of it";
  Driver::Tap("MenuPopup/assist");
  Pass(0.3f);
  EXPECT_EQ(Driver::Text("DisappearAlertUI/tf_title"), "Opens at level 5.");

  menu->HideImmediate();  // levels come while it is closed
  Reach(5);
  menu->ShowImmediate();
  EXPECT_EQ(MenuPopup::Announce(2, 3), "Missions, Dungeons, Events, Passes, Heroes, Artifacts");
  EXPECT_EQ(MenuPopup::Announce(4, 5), "Away");
  EXPECT_EQ(MenuPopup::Announce(5, 6), "");
  Pass(0.2f);
  EXPECT_FALSE(Driver::Shown("passes/lockGO"));
  EXPECT_TRUE(Driver::Shown("passes/RedDot/alarmGO"));
  EXPECT_TRUE(dot->object->Active());
  EXPECT_TRUE(Driver::Shown("assist/news/wave"));
  EXPECT_FALSE(Driver::Shown("cards/news/wave"));
  Driver::Tap("MenuPopup/assist");
  Pass(0.2f);
  EXPECT_FALSE(Driver::Shown("assist/news/wave")) << "it was seen";
  EXPECT_TRUE(Driver::Shown("passes/news/wave"));
}

}
