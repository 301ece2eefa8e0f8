/*
 * Opens the mission, achievement, pass and event screens on a clock set to a known noon and
 * compares their rows, buttons and texts with the sheets. Progress is fed in through Tell, the way
 * counted values arrive, and a screen is then refreshed, shown again or left to update by itself.
 * Most goals are read from the sheets, so a test says "reached" or "halfway" and not a fixed
 * number.
 */
#include "engine/ui/input.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/items/cells/item_material_ui.h"
#include "game/progress/mission/achieve_ui.h"
#include "game/progress/mission/main_event_ui.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/mission/mission_ui.h"
#include "game/progress/mission/pass_ui.h"
#include "game/ui/widgets/gauges.h"
#include "lib/core/time_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct MissionScreens : ScreensOfGame {
  MissionScreens() {
    // Noon leaves twelve hours of the day, which the texts for the time left rely on. The clock is
    // set before the controls start.
    TimeControl::SetTimestamp(1'767'268'800'000);  // 2026-01-01, noon
    DataControl::Init();
    MissionControl::Init();
  }
  ~MissionScreens() override {
    // Takes things down in the reverse order of the constructor, screens first, and gives the
    // clock back last because it is shared by all tests.
    End();
    MissionControl::Dispose();
    DataControl::Dispose();
    TimeControl::SetTimestamp(0);
  }
  static void Tell(const std::string& key, int value, int reward) {
    auto told = Make<MissionValueData>();
    told->value = value;
    told->reward = reward;
    // The id names the period a value belongs to. Taking it from the present record makes the new
    // value count for today; with the id of a past day it would be dropped to 0.
    told->id = MissionControl::GetMissionValueData(key)->id;
    MissionControl::UpdateMissionValueDataDic({{key, told}});
  }
  // The step counts from 0 and is not checked, so it must be one the row has.
  static int Goal(const std::string& key, size_t step = 0) { return MissionAssetData::GetData(key)->values[step]; }
  template <class Cell> static Ref<Cell> At(const Ref<Object>& container, size_t place) {
    return container->Children()[place]->Get<Cell>();
  }
};

TEST_F(MissionScreens, ShowWhatTheDayAsksFor) {
  // Halfway between the first and the second goal, so one step and a half are done. The slider
  // further down has to show this as 1.5 divided by the number of steps.
  Tell("D_POINT", (Goal("D_POINT") + Goal("D_POINT", 1)) / 2, 0);
  Tell("D_LOOT", Goal("D_LOOT"), 0);
  // Reached as well, but with its one reward already taken, so it must not push D_LOOT from the
  // top.
  Tell("D_KILL", Goal("D_KILL"), 1);
  Tell("A_KILL", Goal("A_KILL"), 0);
  const auto screen = MissionUI::Create();
  Pass(0.5f);
  Picture("missions");
  EXPECT_EQ(screen->missionContainer->Children().size(), MissionControl::GetMissionGroup("DAILY").size());
  EXPECT_EQ(MissionControl::WhatCounts(*MissionAssetData::GetData("ME_RAID")), MLocaleManager::Get("ME_RAID_D"));
  const auto first = At<MissionItemUI>(screen->missionContainer, 0);
  EXPECT_EQ(first->tf_title->text, MLocaleManager::Get("D_LOOT")) << "what can be taken comes first";
  EXPECT_TRUE(first->bt_reward->Active());
  // A finger stays down while D_FORGE becomes ready to take. The same cell must still be first, as
  // a changed order would put another row under the finger.
  Driver::Press(0, {375, 700});
  Pass(0.1f);
  Tell("D_FORGE", Goal("D_FORGE"), 0);
  EXPECT_EQ(At<MissionItemUI>(screen->missionContainer, 0), first) << "no row moves beneath a finger";
  Driver::Release(0);
  Pass(0.1f);
  for (auto& row : screen->missionContainer->Children()) {
    row->Get<MissionItemUI>()->OnClickMove();
    Pass(0.1f);
    EXPECT_NE(Driver::Text("InfoPopupUI/tf_description"), "") << "how it is done";
    // Closed and given time to go, so that the next round reads the text of its own popup.
    MUIManager::CloseAllPopup();
    Pass(0.5f);
  }
  EXPECT_NEAR(screen->stepRewardUI->rewardSlider->value,
              1.5f / static_cast<float>(MissionAssetData::GetData("D_POINT")->values.size()), 0.01f);
  EXPECT_EQ(screen->tf_leftTime->text, "12h 0m 0s");
  screen->SetViewMode("WEEKLY");
  EXPECT_EQ(screen->missionContainer->Children().size(), MissionControl::GetMissionGroup("WEEKLY").size());
  screen->SetViewMode("ACHIEVEMENT");
  Pass(0.5f);
  Picture("feats");
  EXPECT_TRUE(At<AchievementCell>(screen->achievementContainer, 0)->rewardGO->Active());
  screen->SetViewMode("DAILY");
  EXPECT_EQ(screen->missionContainer->Children().size(), MissionControl::GetMissionGroup("DAILY").size());
}

TEST_F(MissionScreens, ShowWhatWasCountedWhileAnotherScreenLayOverThem) {
  const auto screen = MissionUI::Create();
  const auto feats = MUIManager::AddUI<AchievementUI>();
  const auto passes = MUIManager::AddUI<PassAttendUI>();
  feats->SetData();
  passes->SetData();
  // The three screens are held by their common base, so one loop can hide them all and another can
  // show them. The values arrive in between and have to be picked up on showing, without another
  // SetData.
  const List<Lease<MUIItem>> all{screen, feats, passes};
  for (auto& one : all) one->HideImmediate();
  Tell("D_KILL", Goal("D_KILL"), 0);
  Tell("A_KILL", Goal("A_KILL"), 0);
  Tell("PASS_DAYS", 1, 1);
  for (auto& one : all) one->ShowImmediate();
  EXPECT_TRUE(At<MissionItemUI>(screen->missionContainer, 0)->bt_reward->Active());
  EXPECT_TRUE(At<AchievementCell>(feats->container, 0)->rewardGO->Active());
  EXPECT_EQ(feats->takeAll->sprite, "key");
  const auto pass = At<PassAttendCell>(passes->container, 0);
  EXPECT_TRUE(At<PassItemCell>(pass->container, 0)->doneGO->Active());
}

TEST_F(MissionScreens, AddUpAchievements) {
  size_t steps = 0;
  for (auto& feat : MissionControl::GetMissionGroup("ACHIEVEMENT"))
    steps += MissionAssetData::GetData(feat->key)->values.size();
  Tell("A_KILL", Goal("A_KILL"), 1);
  const auto page = MUIManager::AddUI<AchievementUI>();
  page->SetData();
  // Called twice on purpose: the totals must start from nothing each time and not add up to "2 /
  // ...".
  page->SetData();
  EXPECT_EQ(page->tf_count->text, "1 / " + std::to_string(steps));
  // Whole-number division drops the fraction, so only the leading digits are looked for: with 40
  // steps, 2 would be found in 2.5.
  EXPECT_THAT(page->tf_percent->text, testing::HasSubstr(std::to_string(100 / steps)));
}

TEST_F(MissionScreens, SayHowOftenWhatIsOverWasDone) {
  const auto row = MissionAssetData::GetData("A_KILL");
  // As many rewards taken as there are steps means that nothing is left to reach. The cell then
  // gives the bare count without a goal.
  Tell("A_KILL", 5123, static_cast<int>(row->values.size()));
  const auto cell = MUIManager::AddUI<AchievementCell>();
  cell->SetData(MissionControl::GetMissionValueData("A_KILL"), {});
  EXPECT_EQ(cell->tf_count->text, "(<color=#FB8C00>5123</color>)");
}

TEST_F(MissionScreens, TellOnWhichDaysAnEventIsOn) {
  const auto sun = MissionAssetData::GetData("PASS_SUN"), snow = MissionAssetData::GetData("PASS_SNOW");
  // The sheet row is shared with other tests, so its dates are kept and put back at the end. A
  // failed EXPECT does not leave the test, so that part is still reached.
  const auto before = *snow;
  FromText(*snow, R"({"start":"2025-12-20T00:00:00Z","end":"2026-01-03T00:00:00Z"})");
  const auto cell = MUIManager::AddUI<PassAttendCell>();
  cell->SetData(snow);
  EXPECT_EQ(cell->tf_time->text, "2025-12-20 - 2026-01-03");
  // The same cell is used again, so the dates of the row before have to be cleared.
  cell->SetData(sun);
  EXPECT_EQ(cell->tf_time->text, "") << "it is always on";
  snow->start = before.start;
  snow->end = before.end;
}

TEST_F(MissionScreens, OpenPassesOnceTheyAreBought) {
  Tell("PASS_HUNT", 12, 0);
  const auto page = MUIManager::AddUI<PassLevelUI>();
  page->SetData();
  // Looks the cell up anew at each call, so it stays right if a refresh fills the container with
  // other cells.
  const auto pass = [&] { return At<PassAttendCell>(page->container, 0); };
  EXPECT_TRUE(pass()->bt_pass->Active());
  EXPECT_TRUE(pass()->lastRewardCell->lockGO->Active());
  EXPECT_EQ(pass()->price->tf_value->text, "50");
  for (auto& row : MissionControl::GetMissionList("LEVEL"))
    for (auto& step : row->rewards) EXPECT_EQ(step.size(), 1) << row->key << ": a step shows one thing";
  Pass(0.5f);
  Picture("pass");
  auto bought = Make<ShopData>();
  // One purchase in the history opens the pass for the first round. Below, loop 1 asks for a
  // second one that is not there, so the buy button returns.
  FromText(*bought, R"({"history":{"PASS_HUNT":{"type":"ALL","sub":"ALL","value":1}}})");
  DataControl::shopData->SetData(bought);
  page->Refresh();
  EXPECT_TRUE(pass()->bt_recieve->Active());
  EXPECT_FALSE(pass()->lastRewardCell->lockGO->Active());
  EXPECT_TRUE(At<PassItemCell>(pass()->container, 0)->rewardableGO->Active());
  Tell("PASS_HUNT", 0, 0);
  MissionControl::GetMissionValueData("PASS_HUNT")->loop = 1;
  page->Refresh();
  EXPECT_TRUE(pass()->bt_pass->Active()) << "each round is bought anew";
}

TEST_F(MissionScreens, TellHowLongEventsLast) {
  auto sun = Make<PeriodMissionData>();
  // 90,000 milliseconds are the 1m 30s expected below.
  sun->end = TimeControl::ServerUTCTime() + 90'000;
  DataControl::MyLoadData->period["SUN"] = sun;
  const auto screen = MainEventUI::Create();
  Pass(0.5f);
  Picture("events");
  EXPECT_EQ(screen->fixItemList[0]->tf_timeLimit->text, "12h 0m");
  EXPECT_TRUE(screen->fixItemList[1]->lockGO->Active()) << "a league for who has come further";
  const auto row = At<MainEventItemUI>(screen->periodContainer, 0);
  EXPECT_EQ(row->tf_timeLimit->text, "1m 30s");
  EXPECT_EQ(row->tf_title->text, MLocaleManager::Get("EVENT_SUN"));
}

TEST_F(MissionScreens, BeginADayAnewWhileItIsShown) {
  Tell("D_KILL", 2, 0);
  const auto row = MUIManager::AddUI<EventMissionItemUI>();
  row->SetDate(MissionControl::GetMissionValueData("D_KILL"));
  Pass(0.5f);
  Picture("event_mission");
  EXPECT_EQ(row->gauge->tf_value->text, "2/3");
  // Yesterday's id makes the record out of date. The handler is called directly, so the clock need
  // not pass midnight, and the count of 2 has to fall to 0.
  MissionControl::GetMissionValueData("D_KILL")->id = "20251231";
  row->TimeHandler();
  EXPECT_EQ(row->gauge->tf_value->text, "0/3");
}

}
