#include "game/ui/notices/noti_alert_ui.h"
#include "game/ui/notices/notice_popup.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "game/ui/widgets/progress_title.h"
#include "lib/core/time_control.h"
#include "lib/ui/widgets/buttons.h"
#include "tests/game/ui/screens.h"

namespace {

struct Notices : ScreensOfGame {};

TEST_F(Notices, OpenTheFirstOfThem) {
  MUIManager::ShowPopup<NoticePopup>()->SetData();
  Pass(0.5f);
  EXPECT_EQ(Object::All<NoticeCell>().size(), 2u);
  EXPECT_EQ(Driver::Text("NoticePopup/tf_desciption"), "The village is open.");
  Object::All<NoticeCell>()[1]->bt_cell->Click();
  Pass(0.2f);
  EXPECT_EQ(Driver::Text("tf_desciption"), MLocaleManager::Get("NOTICE_D_3"));
  Picture("notices");
}

TEST_F(Notices, FromOperatorsEndWithTheirTime) {
  auto banner = NotiAlertUI::Create();
  auto data = Make<NotificationTimeData>();
  data->noti = "NOTI_MAINTENANCE";
  data->time = TimeControl::ServerUTCTime() + 10000;
  banner->SetData(data);
  Pass(0.2f);
  EXPECT_TRUE(banner->contents->Active());
  Picture("banner");
  data->time = TimeControl::ServerUTCTime() - 1;
  data->Refresh();
  EXPECT_FALSE(banner->contents->Active());
}

TEST_F(Notices, OfLastingGainsComeInTurn) {
  TopAlarmCell::ShowStart();
  EXPECT_FALSE(TopAlarmCell::IsPresentation());
  for (auto title : {"One", "Two", "Three"}) TopAlarmCell::Regist(title, "Attack +5");
  TopAlarmCell::ShowStart();
  TopAlarmCell::ShowStart();
  std::string seen;
  for (auto title : {"One", "Two", "Three"}) {
    Pass(0.7f);
    EXPECT_EQ(Driver::Text("TopAlarmCell/tf_title"), title);
    if (title == std::string("Two")) Picture("top_alarm");
    Pass(0.8f);
  }
  Pass(0.2f);
  EXPECT_FALSE(TopAlarmCell::IsPresentation());
  TopAlarmCell::Regist("Four", "");
  TopAlarmCell::ShowStart();
  MUIManager::SetActiveAbsoluteUI(false);
  Pass(3);
  MUIManager::SetActiveAbsoluteUI(true);
  Pass(0.3f);
  EXPECT_EQ(Driver::Text("TopAlarmCell/tf_title"), "Four") << "nobody had seen it";
  MUIManager::CloseAllAbsoluteUIContainer();
  EXPECT_FALSE(TopAlarmCell::IsPresentation()) << "its screen has gone";
}

TEST_F(Notices, OfWorkUnderWayReplaceEachOther) {
  TitleControl::ShowProgressTitle("Loading the shop", 100);
  TitleControl::ShowProgressTitle("Loading the bag", -200);
  Pass(0.3f);
  EXPECT_EQ(Object::All<ProgressTitleUI>().size(), 1u);
  EXPECT_EQ(Driver::Text("ProgressTitleUI/tf_title"), "Loading the bag");
  Picture("progress");
  TitleControl::CloseProgressTitleUI();
  Pass(0.3f);
  EXPECT_FALSE(Driver::Shown("ProgressTitleUI"));
}

}
