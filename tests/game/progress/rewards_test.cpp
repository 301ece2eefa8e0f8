/*
 * Opens reward windows and bars through the popup manager, lets time pass and reads back what
 * stands in them. A window fills piece by piece, so a tap hurries it, closes it or does nothing,
 * depending on how far it has come. The callback given to a window runs when that window closes.
 */
#include "engine/ui/input.h"
#include "game/progress/reward/reward_control.h"
#include "game/progress/reward/reward_popups.h"
#include "game/progress/reward/reward_ui.h"
#include "game/progress/reward/step_reward_ui.h"
#include "tests/game/ui/screens.h"

namespace {

struct Rewards : ScreensOfGame {
  static size_t Pieces() { return MUIManager::GetPopup<RewardUI>()->itemContainer->Children().size(); }
  static bool IsOpen() { return bool(MUIManager::GetPopup<RewardUI>()); }
};

TEST_F(Rewards, GatherBetweenTwoMarks) {
  // Stands before the first mark, so it belongs to no gathering, and the empty pair that follows
  // opens no window.
  RewardControl::AddReward("WOOD", 1);
  RewardControl::RewardStart();
  RewardControl::RewardEnd();
  EXPECT_FALSE(IsOpen()) << "nothing was won between the marks";
  RewardControl::RewardStart();
  RewardControl::AddReward("GOLD", 100);
  RewardControl::AddReward({{"WOOD", 2}, {"SWORD_1", 1}});
  RewardControl::RewardEnd();
  RewardControl::AddReward("CASH", 5);
  ASSERT_TRUE(IsOpen());
  Pass(1);
  EXPECT_EQ(Pieces(), 3u);
  Picture("rewards");
}

TEST_F(Rewards, ComePieceByPieceUntilHurried) {
  int closed = 0;
  // Runs inside the closing of the first window and opens the second from there. The count then
  // goes 1 for the first, 2 for the second and 3 for the empty one.
  const auto again = [&] {
    if (++closed == 1) RewardUI::Create({{"ADD_ITEM", "WOOD", 1}}, [&] { ++closed; });
  };
  const auto window = RewardUI::Create(List<KeyValueData>(6, {"ADD_ITEM", "GOLD", 10}), again);
  EXPECT_EQ(Pieces(), 0u);
  EXPECT_TRUE(Driver::Until([] { return Pieces() == 1; }, 2));
  Pass(0.05f);
  const auto first = window->itemContainer->Children()[0];
  const float place = first->Pos().x;
  EXPECT_TRUE(Driver::Until([] { return Pieces() == 2; }, 2));
  // With four pieces still to come this tap hurries them; the next tap, once all six are there,
  // closes.
  window->OnClickOK();
  Pass(0.3f);  // the piece under way still takes its time
  EXPECT_EQ(Pieces(), 6u);
  EXPECT_NEAR(first->Pos().x, place, 1) << "it stands where it stays";
  window->OnClickOK();
  EXPECT_EQ(closed, 1);
  Pass(0.5f);
  ASSERT_TRUE(IsOpen()) << "its end has opened the next one";
  EXPECT_EQ(Pieces(), 1u);
  MUIManager::GetPopup<RewardUI>()->OnDimClick();
  EXPECT_TRUE(IsOpen()) << "nobody can have read it";
  Pass(1);
  MUIManager::GetPopup<RewardUI>()->OnDimClick();
  EXPECT_EQ(closed, 2);
  RewardUI::Create(List<KeyValueData>(), [&] { ++closed; })->OnClickOK();
  EXPECT_EQ(closed, 3) << "with nothing in it";
}

TEST_F(Rewards, FillABarStepByStep) {
  const auto parent = Object::New("bar", MUIManager::Instance()->UICanvasTrans->object);
  const auto bar = parent->Add<StepRewardUI>();
  const auto text = Object::New("value", parent), steps = Object::New("steps", parent),
             line = Object::New("line", parent);
  bar->tf_rewardValue = text->Add<Text>();
  bar->rewardItemContainer = steps;
  bar->rewardSlider = line->Add<Slider>();
  List<int> taken;
  bar->SetData({10, 20, 40}, {{{"ADD_ITEM", "GOLD", 1}}, {{"ADD_ITEM", "WOOD", 1}, {"ADD_ITEM", "GOLD", 1}}}, 0,
               [&](int step) { taken.push_back(step); });
  // Every mark takes an equal third of the bar, whatever its value: 15 is one third for reaching
  // 10 plus half the way to 20, so 1/3 + 1/6 = 0.5. Past the last mark it stays full.
  for (auto [value, share] : {std::pair(0, 0.f), {5, 1 / 6.f}, {15, 0.5f}, {40, 1.f}, {99, 1.f}}) {
    bar->SetValue(value);
    EXPECT_NEAR(bar->rewardSlider->value, share, 0.001f) << value;
  }
  // Down again from 99: the mark at 10 is the one reached now, so of all the taps just index 0 is
  // reported.
  bar->SetValue(15);
  for (auto& step : steps->Children()) step->Get<StepRewardItemUI>()->OnClickReward();
  EXPECT_EQ(taken, List<int>{0});
}

TEST_F(Rewards, TellWhatABossLeft) {
  const auto popup = MUIManager::ShowPopup<BossRewardUI>();
  popup->SetData({{"last", {{"GOLD", 5}}}});
  EXPECT_FALSE(popup->rankGO->Active());
  EXPECT_EQ(popup->lastContainer->Children().size(), 1u);
  // The popup is used again, so a part shown before must be hidden when its key is absent.
  popup->SetData({{"rank", {{"GOLD", 5}, {"WOOD", 1}}}, {"info", {{"index", 3}}}});
  EXPECT_EQ(popup->tf_rank->text, "3");
  EXPECT_EQ(popup->rankContainer->Children().size(), 2u);
  EXPECT_FALSE(popup->lastGO->Active());
}

}
