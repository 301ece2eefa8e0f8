/*
 * Drives actors built on AnimationBase through animation keys and checks the answer, the
 * remembered state and the animator's tag. An actor's table of keys is put together from the
 * interfaces it names, and PlayAnimation looks keys up there. The animator follows in the next
 * App::Step, so the tests step before they read a tag. Further tests cover periods, routines that
 * wait for a state, delayed transitions and replaced clips.
 */
#include "lib/presentation/animation_base.h"

#include "engine/app/resources.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/presentation/classes.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

struct Everyman : AnimationBase {
  const AnimationTable& Animations() const override {
    return AnimationsOf<IAnimationMoveable, IAnimationLiveable, IAnimationMotionable, IAnimationAttackable,
                        IAnimationActionable>();
  }
};
struct Walker : AnimationBase {
  const AnimationTable& Animations() const override { return AnimationsOf<IAnimationMoveable>(); }
};

// NewHero copies the hero template for each call and adds the actor type to the copy, so what one
// test plays does not touch another's hero.
struct AnimationTest : Running {
  template <class Actor> static Ref<Actor> NewHero() {
    return Object::Copy(Resources::Template("Prefab/Body/hero"))->template Add<Actor>();
  }
};

}

TEST_F(AnimationTest, TheHeroPlaysEveryKey) {
  // What only ends or calms something has no state of its own.
  const Dict<std::string, std::string> leadsTo = {{"NONE", "IDLE"}, {"M_END", "IDLE"}, {"ACTION_END", "IDLE"}};
  int count = 0;
  for (auto& [key, attributes] : Everyman().Animations()) {
    SCOPED_TRACE(key);
    auto hero = NewHero<Everyman>();
    App::Step();
    ASSERT_TRUE(hero->PlayAnimation(key));
    App::Step();
    const std::string* other = leadsTo.Find(key);
    EXPECT_TRUE(hero->animator->Tagged(Id(other ? *other : key)));
    EXPECT_EQ(hero->GetCurrentAnimationState(attributes[0].stateType), key);
    hero->object->DestroyNow();
    ++count;
  }
  // The five numbers add up to 50 keys, in a table merged from five interfaces. A key used twice
  // would take one entry, and the sum would come out too low.
  EXPECT_EQ(count, 2 + 2 + 11 + 20 + 15) << "two keys have two meanings";
}

TEST_F(AnimationTest, AHigherPeriodKeepsLowerOnesAway) {
  auto hero = NewHero<Everyman>();
  EXPECT_TRUE(hero->PlayAnimation("ATTACK_3", 5));
  EXPECT_FALSE(hero->PlayAnimation("MOVE", 3));
  // An unknown key is refused even with the higher period 9, and ATTACK_3 stays current.
  EXPECT_FALSE(hero->PlayAnimation("NOTHING", 9));
  EXPECT_EQ(hero->CurrentAnimation(), "ATTACK_3");
  // An equal period is enough to replace what plays: 5 gives way to 5, though not to 3.
  EXPECT_TRUE(hero->PlayAnimation("GET_HIT", 5));
  EXPECT_TRUE(hero->PlayAnimation("MOVE")) << "without a period always";
  EXPECT_TRUE(hero->PlayAnimation("IDLE", 0));
}

TEST_F(AnimationTest, AnActorKnowsTheKeysOfItsInterfaces) {
  auto hero = NewHero<Walker>();
  EXPECT_FALSE(hero->PlayAnimation("DEATH"));
  // Before anything is played the text form is empty, while the typed form already answers IDLE.
  EXPECT_EQ(hero->GetCurrentAnimationState(IAnimationMoveable::MOVE_STATE_TYPE), "");
  EXPECT_EQ(hero->GetCurrentAnimationState<MOVE_STATE>(), MOVE_STATE::IDLE);
  hero->PlayAnimation("MOVE");
  App::Step();
  EXPECT_EQ(hero->GetCurrentAnimationState<MOVE_STATE>(), MOVE_STATE::MOVE);
  hero->ResetAnimation();
  App::Step();
  EXPECT_EQ(hero->GetCurrentAnimationState<MOVE_STATE>(), MOVE_STATE::IDLE);
  EXPECT_TRUE(hero->animator->Tagged(Id("IDLE")));
  EXPECT_FALSE(Object::New("a thing")->Add<Walker>()->PlayAnimation("MOVE")) << "nothing that moves";
}

TEST_F(AnimationTest, ARoutineWaitsUntilTheStateIsLeft) {
  auto hero = NewHero<Everyman>();
  App::Step();
  auto blow = MCoroutiner::StartCoroutine(hero->PlayAnimationStart("ATTACK_3"));
  // A key that is not in the table gives a routine that is done at once instead of one that waits
  // forever.
  EXPECT_EQ(MCoroutiner::StartCoroutine(hero->PlayAnimationStart("NOTHING"))->state(), COROUTINE_STATE::DONE);
  Frames(0.2f);
  EXPECT_EQ(blow->state(), COROUTINE_STATE::PROCESSING);
  Frames(1);
  EXPECT_EQ(blow->state(), COROUTINE_STATE::DONE);
}

TEST_F(AnimationTest, ATriggerComesLateUnlessTheStateIsLeft) {
  Resources::Overlay("tests/lib/presentation/resources");
  RegisterPresentation();
  auto hero = Object::New("hero");
  auto animator = hero->Add<Animator>();
  animator->states = "late";
  // Sets the condition, lets time pass and tells whether DEATH was reached. The wait lies between
  // 0.3 and 0.6 seconds and starts anew when the condition drops: the first 0.3 seconds do not
  // count towards the third call, but the third and fourth together suffice.
  auto go = [&](bool moves, float seconds) {
    animator->Set(Id("Moving"), moves);
    Frames(seconds);
    return animator->Tagged(Id("DEATH"));
  };
  EXPECT_FALSE(go(true, 0.3f));
  EXPECT_FALSE(go(false, 0.5f)) << "left before";
  EXPECT_FALSE(go(true, 0.3f));
  EXPECT_TRUE(go(true, 0.3f));
}

TEST_F(AnimationTest, ClipsCanBeReplacedForOne) {
  auto hero = NewHero<Walker>();
  // For clips other than walk the answer is empty, which means no replacement, so `instead` holds
  // a single entry.
  JUtilAnimation::CreateOverrideControl(*hero->animator,
                                        [](const std::string& clip) { return clip == "walk" ? "dance" : ""; });
  EXPECT_EQ(hero->animator->instead, (Dict<std::string, std::string>{{"walk", "dance"}}));
}
