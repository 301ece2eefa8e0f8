/*
 * Plays the tutorial as a newcomer, once with patience and once with hasty taps at a single point.
 * Progress is read from TutorialControl::Step(), together with whether somebody is talking, and
 * each part waits for the step before it. The patient run also restarts the program midway and
 * goes on to the first quest and its reward. The hasty one checks that taps meant for the talk
 * don't fall through to the screen that follows.
 */
#include "tests/play/quest_evening.h"

#include "game/progress/talk/tutorial_control.h"
#include "lib/app/application_manager.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/lock_control.h"

namespace {

using namespace M;

struct Tutorial : QuestEvening {
  Tutorial() : QuestEvening(true) {}
  // Finger 1 goes down and moves 8 pixels a frame, eleven times, to end 88 to the right. It is
  // held for 50 more frames, and the distance is checked before the release.
  static void Walk() {
    const Vec2 thumb(30, 90);  // beside the arrow
    const float before = MinoControl::MyMino()->moveTrans->Pos().x;
    Driver::Press(1, thumb);
    for (int i = 1; i < 12; ++i) {
      Driver::Frames(1);
      Driver::Move(1, thumb + Vec2(8.f * static_cast<float>(i), 0));
    }
    Driver::Frames(50);
    EXPECT_GT(MinoControl::MyMino()->moveTrans->Pos().x, before + 1) << "he walks at once";
    Driver::Release(1);
    Driver::Frames(10);
  }
  // The tap comes before the check, so at least one is made even if the condition holds already,
  // and the last one may hit the screen that has just appeared. That is what the hasty test is
  // after.
  static bool TapUntil(const std::function<bool()>& holds) {  // as one does who hardly reads, where the arrow is
    return Wait([&] {
      Driver::Tap("595,80");
      Driver::Frames(8);
      return holds();
    });
  }
};

TEST_F(Tutorial, LeadsANewcomerFromStepToStep) {
  ASSERT_TRUE(Wait([] { return bool(TalkControl::talkingUI); }));
  EXPECT_FALSE(Driver::Shown("GameMenuUI"));
  Driver::Frames(60);
  evening.Picture("welcome");
  Listen();
  ASSERT_TRUE(UntilShown("NickNameUI"));
  Driver::Frames(40);
  Driver::Write("if_nickname", "Juniper");
  Driver::Tap("NickNameUI/bt_ok");
  ASSERT_TRUE(Wait([] { return TutorialControl::Step() == 1 && TalkControl::talkingUI; }));
  Driver::Frames(60);
  Listen();
  ASSERT_TRUE(UntilShown("CharacterCustomizingUI"));
  // Back must not lead out of the choice of a look: its button is tapped below as if nothing had
  // happened.
  Driver::Back();
  Driver::Frames(70);
  evening.Picture("look");
  Driver::Tap("CharacterCustomizingUI/bt_ok");
  ASSERT_TRUE(Wait([] { return TutorialControl::Step() == 2 && TalkControl::talkingUI; }));
  EXPECT_TRUE(UntilGone("CharacterCustomizingUI"));
  // Restarting in the middle of step 2 must neither lose the step nor skip its talk.
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("bt_start"));
  Driver::Frames(30);
  Driver::Tap("bt_start");
  ASSERT_TRUE(Wait([] { return TutorialControl::Step() == 2 && TalkControl::talkingUI; })) << "the same scene again";
  Driver::Frames(60);
  Listen();
  ASSERT_TRUE(UntilShown("MGuideDrag"));
  Driver::Frames(40);
  evening.Picture("stick");
  Walk();
  ASSERT_TRUE(Wait([] { return TutorialControl::Step() == 3 && TalkControl::talkingUI; }));
  Listen();
  ASSERT_TRUE(Wait([] { return TutorialControl::Step() == 100; }));
  ASSERT_TRUE(UntilShown("MGuide"));
  Driver::Frames(60);
  evening.Picture("first_quest");
  // The tip answers a tap elsewhere by growing for a moment: it is wider after 4 frames and has
  // exactly its old width again after 40 more.
  const float width = Driver::Where("MGuide/tipGO").size.x;
  Driver::Tap("375,500");
  Driver::Frames(4);
  EXPECT_GT(Driver::Where("MGuide/tipGO").size.x, width) << "a tap elsewhere is answered, too";
  Driver::Frames(40);
  EXPECT_EQ(Driver::Where("MGuide/tipGO").size.x, width);
  Driver::Tap("MGuide/guideTrans");
  ASSERT_TRUE(UntilShown("MainQuestUI"));
  Driver::Back();
  ASSERT_TRUE(UntilGone("MainQuestUI"));

  // The kill is reported directly instead of fought, which is enough to bring the guide to the
  // reward.
  Happen("F_KILL", "SLIME");
  ASSERT_TRUE(UntilShown("MGuide"));
  Driver::Frames(60);
  evening.Picture("first_reward");
  Driver::Tap("MGuide/guideTrans");
  ASSERT_TRUE(UntilShown("MainQuestUI/bt_reward"));
  Driver::Frames(40);
  Driver::Tap("MainQuestUI/bt_reward");
  TakeReward("paid");
  EXPECT_TRUE(Wait([] { return TutorialControl::Step() == 200; }));

  Driver::Back();
  ASSERT_TRUE(UntilShown("gameActionUI/bt_weapon"));
  Driver::Frames(60);
  evening.Picture("display");
  EXPECT_FALSE(Driver::Shown("gameActionUI/bt_potion")) << "better potions come later";
  // The lock's value is set by hand, without raising the character, to see the button appear at 3.
  LockControl::SetValue("LEVEL", 3);
  EXPECT_TRUE(UntilShown("gameActionUI/bt_potion"));
}

TEST_F(Tutorial, TakesNoTapThatWasStillMeantForBram) {
  ASSERT_TRUE(TapUntil([] { return Driver::Shown("NickNameUI"); }));
  Driver::Write("if_nickname", "Juniper");
  Driver::Tap("NickNameUI/bt_ok");
  ASSERT_TRUE(TapUntil([] { return Driver::Shown("CharacterCustomizingUI"); }));
  Driver::Frames(10);
  // A talk may linger as an object while it fades, so what counts is how visible it is. With none
  // left the loop has nothing to check, which is right as well.
  for (auto& talk : Object::All<TalkingUI>()) EXPECT_LT(talk->canvasGroup()->alpha, 0.1f) << "he has gone";
  evening.Picture("gone");
  // Four taps within 32 frames, all before the screen has settled; none may confirm the look.
  // After 60 quiet frames the same screen must accept its button.
  for (int i = 0; i < 4; ++i) {
    Driver::Tap("318,60");
    Driver::Frames(8);
  }
  EXPECT_TRUE(Driver::Shown("CharacterCustomizingUI")) << "nobody has chosen a look yet";
  EXPECT_EQ(TutorialControl::Step(), 1);
  Driver::Frames(60);
  Driver::Tap("CharacterCustomizingUI/bt_ok");
  ASSERT_TRUE(Wait([] { return TutorialControl::Step() == 2 && TalkControl::talkingUI; }));
  ASSERT_TRUE(TapUntil([] { return Driver::Shown("MGuideDrag"); }));
  Walk();
  // Aims 1.5 above the foot of the fire and turns that into a pixel, so the tap meets the flame
  // wherever the camera stands after the walk.
  const Vec3 fire = SpotControl::GetSpotObjectInCurrentPlace("b1")->object->Pos() + Vec3(0, 1.5f, 0);
  const Vec3 flame = CameraControl::MainCamera()->ToPixel(fire);
  Driver::Tap(flame);
  Driver::Frames(30);
  EXPECT_TRUE(SubSceneControl::IsBaseMode(SubSceneControl::state.Current())) << "he only walks to the fire";
  // Waiting for either of the two ends the tapping as soon as the menu opens by mistake, and the
  // next line then says so instead of a long wait running out.
  ASSERT_TRUE(TapUntil([] { return Driver::Shown("MGuide") || Driver::Shown("MenuPopup"); }));
  EXPECT_FALSE(Driver::Shown("MenuPopup")) << "its key lies where the arrow was";
}

}
