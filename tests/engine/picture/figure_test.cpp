/*
 * Drives an Animator and the Figure below it frame by frame and checks which state each written
 * parameter leads to. The fixture builds a hero with both, Write turns a line of text into Set and
 * Trigger calls, Frames lets time pass, and Now or Tagged reads the state back. What clips and
 * states call on components is gathered in one shared string, which the fixture empties before
 * each test. The later tests look at joints, bounds, the choice of a model and a state file
 * written in place.
 */
#include <gmock/gmock.h>

#include "engine/app/frame.h"
#include "engine/movement/animator.h"
#include "engine/movement/states.h"
#include "engine/picture/models/figure.h"
#include "engine/picture/models/model.h"

using namespace M;

namespace {

std::string calls;

// Stands beside the animator so that clips have methods to call by name. Shout takes an argument,
// and no expected string contains its word.
struct Fighter : Component {
  void Apply() { calls += "Apply "; }
  void FootL() { calls += "FootL "; }
  void Shout(int) { calls += "never "; }
  METHODS(Fighter, Apply, FootL, Shout)
};

struct Herald : StateUser {  // told by the states of a file of its own
  std::string word;
  void Enter(Animator&) override { calls += "enter " + word + " "; }
  void Leave(Animator&) override { calls += "leave " + word + " "; }
  FIELDS(Herald, StateUser, word)
};

// Runs 50 frames for a second, which fits the clock's step of 0.02: Frames(0.1f) is 5 frames,
// Frames(0.02f) exactly one. The clock goes first, so that the figures step with the new time, and
// destroyed objects are freed last.
void Frames(float seconds) {
  for (int i = 0; i < std::lround(seconds * 50); ++i) {
    AdvanceClock();
    CallFirstFrames();
    StepFigures();
    FreeDestroyed();
  }
}

struct FigureTest : testing::Test {
  Ref<Object> hero = Object::New("hero");
  Ref<Animator> animator;
  FigureTest() {
    StartClock(0.02f);
    calls.clear();
    hero->Add<Fighter>();
    animator = hero->Add<Animator>();
    // The figure sits on a child object, not beside the animator, so tests fetch it with Below.
    auto figure = Object::New("body", hero)->Add<Figure>();
    figure->model = {"hero"};
  }
  ~FigureTest() override { hero->DestroyNow(); }

  // "Moving=0 Action=2 AttackTrigger"
  void Write(std::string_view parameters) {
    while (!parameters.empty()) {
      const std::string_view one = parameters.substr(0, parameters.find(' '));
      // Removes the word and the space behind it. The last word has no space: for "AttackTrigger"
      // one.size() + 1 is 14 but only 13 characters are left, and remove_prefix must not go past
      // the end.
      parameters.remove_prefix(std::min(one.size() + 1, parameters.size()));
      const size_t equals = one.find('=');
      if (equals == one.npos)
        animator->Trigger(Id(one));
      else
        animator->Set(Id(one.substr(0, equals)), std::stoi(std::string(one.substr(equals + 1))));
    }
  }
  // The first tag in the list that fits wins, so a numbered attack that also carries ATTACK is
  // reported as plain "ATTACK". Tests that need the exact one ask Tagged themselves.
  std::string Now() {
    for (const char* state : {"IDLE", "MOVE", "DEATH", "GET_HIT", "EAT", "ATTACK"})
      if (animator->Tagged(Id(state))) return state;
    return "another";
  }
};

struct Key {
  std::string name, writes;
  bool loops = false;
};

// Everything a character can be asked for, and how it is asked.
List<Key> Keys() {
  List<Key> keys = {
      {"ATTACK", "Moving=0 AttackTrigger"},
      {"ATTACK_1", "Action=0 AttackTrigger"},
      {"ATTACK_3", "Action=2 AttackTrigger"},
      {"ATTACK_9", "Action=8 AttackTrigger"},
      {"STRONG_ATTACK", "Action=2 Weapon=6 Moving=0 AttackTrigger"},
      {"GROUND_SLAM", "Action=20 Weapon=1 Moving=0 AttackTrigger"},
      {"SKILL_CAST", "Action=10 ActionEnd=0 AttackTrigger", true},
      {"SKILL_1", "Action=11 AttackTrigger"},
      {"SKILL_4", "Action=14 AttackTrigger"},
      {"GET_HIT", "GetHitTrigger"},
      {"M1", "Action=1 MotionTrigger", true},
      {"M10", "Action=10 MotionTrigger", true},
      {"PICKUP", "Action=1 Weapon=-1 ActionTrigger"},
      {"ACTIVATE", "Action=2 Weapon=-1 ActionTrigger"},
      {"BOOST", "Action=3 Weapon=-1 ActionTrigger"},
  };
  // These differ only in their number and all loop: EAT becomes "Action=5 Weapon=-1
  // ActionTrigger".
  for (auto [name, action] : {std::pair{"EAT", "5"},
                              {"WATERING", "6"},
                              {"INSTALL", "11"},
                              {"FORGE", "12"},
                              {"FIX", "13"},
                              {"REST", "100"},
                              {"MINING", "110"},
                              {"FARMING", "111"},
                              {"LUMBERING", "112"},
                              {"COLLECT", "120"},
                              {"SITTING", "200"},
                              {"LAYDOWN", "201"},
                              {"LAYDOWN_D", "202"}})
    keys.push_back({name, std::string("Action=") + action + " Weapon=-1 ActionTrigger", true});
  return keys;
}
// A loop needs one of these to end. Keys started by MotionTrigger take the second, the other loops
// the first, whose ActionEnd=1 also undoes the ActionEnd=0 that SKILL_CAST writes.
constexpr const char *actionEnd = "ActionEnd=1 ActionEndTrigger", *motionEnd = "MotionEndTrigger";

}

// Tries all 28 by 28 pairs, a key after itself included, on one animator. Each pair has to end in
// IDLE, since the next one starts from whatever is left.
TEST_F(FigureTest, EveryKeyPlaysTwiceInARowAndAfterAnyOther) {
  for (const Key& before : Keys())
    for (const Key& key : Keys()) {
      SCOPED_TRACE(before.name + " then " + key.name);
      Write(before.writes);
      Frames(0.1f);
      for (int round = 0; round < 2; ++round) {
        Write(key.writes);
        // A single frame has to be enough to enter the state, also in the second round, when the
        // same key is already playing.
        Frames(0.02f);
        ASSERT_TRUE(animator->Tagged(Id(key.name)));
      }
      // A loop must still run after 150 frames; the others are only asked again after 10, before
      // their clip may end.
      Frames(key.loops ? 3 : 0.2f);
      ASSERT_TRUE(animator->Tagged(Id(key.name)));
      if (key.loops) Write(key.writes.ends_with("MotionTrigger") ? motionEnd : actionEnd);
      Frames(1);
      ASSERT_EQ(Now(), "IDLE");
    }
}

TEST_F(FigureTest, OneBlowDoesNotSpoilTheNext) {
  Write("Action=2 Weapon=6 AttackTrigger");
  Frames(0.02f);
  EXPECT_TRUE(animator->Tagged(Id("STRONG_ATTACK")));
  // Weapon isn't written again, yet the plain third attack is expected, so the 6 of the blow
  // before must not linger. The bare trigger below asks the same of Action.
  Write("Action=2 AttackTrigger");
  Frames(0.02f);
  EXPECT_TRUE(animator->Tagged(Id("ATTACK_3")));
  Write("AttackTrigger");
  Frames(0.02f);
  EXPECT_EQ(Now(), "ATTACK");
  Write("Moving=1");
  Frames(0.02f);
  EXPECT_EQ(Now(), "MOVE") << "the first step ends it";
}

TEST_F(FigureTest, RestsWhereItsFlagsSay) {
  Frames(0.02f);
  EXPECT_EQ(Now(), "IDLE");
  Write("Moving=1");
  Frames(0.02f);
  EXPECT_EQ(Now(), "MOVE");
  Write("ActionTrigger");  // without an action: no line can use it
  Frames(0.02f);
  EXPECT_EQ(Now(), "MOVE");
  // 110 is the number of MINING in Keys, so a trigger still waiting would now find its line and
  // leave MOVE.
  Write("Action=110");
  Frames(0.1f);
  EXPECT_EQ(Now(), "MOVE") << "the trigger has gone out";
  Write("eat=1");
  Frames(0.02f);
  EXPECT_EQ(Now(), "EAT");
}

TEST_F(FigureTest, TheDeadStayDownUntilSomethingIsWritten) {
  Write("DeathTrigger");
  Frames(0.1f);
  Write("Moving=0");  // still falling: comes from the walk that death has ended
  Frames(5);
  EXPECT_EQ(Now(), "DEATH");
  // The same words that did nothing during the fall raise the hero now that it is over.
  Write("Moving=0");
  Frames(0.04f);
  EXPECT_EQ(Now(), "IDLE");
}

TEST_F(FigureTest, HiddenItTakesParametersAndPlaysThemLater) {
  hero->SetActive(false);
  Write("AttackTrigger");
  // Fifty frames pass while hidden, and the trigger must still be there afterwards, unlike one
  // that goes unused in plain sight.
  Frames(1);
  hero->SetActive(true);
  Frames(0.02f);
  EXPECT_EQ(Now(), "ATTACK");
  animator->Reset();
  Write("Unknown=5 UnknownTrigger");
  Frames(0.02f);
  EXPECT_EQ(Now(), "IDLE");
}

TEST_F(FigureTest, ClipsCallTheComponentsBesideTheAnimator) {
  Write("AttackTrigger");
  Frames(0.1f);
  // The clip is 5 frames in, and the pause covers the next 25, so its call can only come later.
  animator->Pause(0.5f);
  Frames(0.5f);
  EXPECT_EQ(calls, "");
  Frames(1);
  EXPECT_EQ(calls, "Apply ");
  Write("Moving=1");
  Frames(1.2f);
  EXPECT_EQ(calls, "Apply FootL FootL FootL ");
}

TEST_F(FigureTest, AHandFollowsThroughMirrorsAndScales) {
  auto figure = hero->Below<Figure>()[0];
  auto hand = figure->Joint("armR");
  EXPECT_EQ(hand, figure->Joint("armR"));
  Frames(0.2f);
  const Vec3 right = hand->Pos();
  EXPECT_LT(right.x, 0);
  EXPECT_GT(right.y, 1);
  hero->SetPos({10, 0, 0});
  hero->SetScale({-2, 2, 2});
  Frames(0.02f);
  // Mirrored and doubled, an offset of right.x becomes -2 * right.x from the new place: -0.5 would
  // land at 11. The tolerance leaves room for the pose, which moves on by a frame.
  EXPECT_NEAR(hand->Pos().x, 10 - 2 * right.x, 0.15f);
  EXPECT_NEAR(hand->Pos().y, 2 * right.y, 0.2f);
  const Box bounds = figure->Bounds();
  for (int i = 0; i < 3; ++i) {
    EXPECT_LE(bounds.min[i], hand->Pos()[i]);
    EXPECT_GE(bounds.max[i], hand->Pos()[i]);
  }
}

TEST_F(FigureTest, IsChosenByTheTemplatesName) {
  auto figure = hero->Below<Figure>()[0];
  auto chosen = [&](const char* name) {
    figure->model = {name, "mossback", "wickling", "duskmoth"};
    return figure->State().model;
  };
  EXPECT_EQ(chosen("SLIME"), Model::Get("slime"));
  // Names without a model of their own fall back on the three listed. Eight names have to reach
  // all three, and one name has to give the same model each time.
  std::set<const Model*> others;
  for (const char* name : {"M_1", "M_2", "M_3", "M_4", "M_5", "M_6", "M_7", "M_8"}) others.insert(chosen(name).Get());
  EXPECT_EQ(others.size(), 3u);
  EXPECT_EQ(chosen("M_1"), chosen("M_1"));
}

TEST_F(FigureTest, LeansAsTheLookSaysWhateverItsPlaceLeans) {
  auto figure = hero->Below<Figure>()[0];
  const Box upright = figure->Bounds();
  hero->SetTurn(FromAngles({35, 0, 0}));
  const Box onMap = figure->Bounds();
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(upright.max[i], onMap.max[i], 0.01f);
}

TEST_F(FigureTest, ClassesNamedInALineAreToldOfItsState) {
  // Registered before the file is read, because its CALL line names the class and sets its word.
  Register<Herald>();
  const auto file = Make<StateFile>(
      "CALL: clip=use when=CallTrigger Herald word=ho\n"
      "REST: clip=idle loop=true\n");
  Machine machine(file);
  machine.Write(Id("CallTrigger"), 1);
  // Forty steps are 0.8 seconds, enough for the clip to end and the machine to leave CALL again.
  for (int i = 0; i < 40; ++i) machine.Step(*animator, 0.02f);
  EXPECT_EQ(calls, "enter ho leave ho ");
  // A misspelt key is refused when the file is read, not passed over.
  EXPECT_THROW(StateFile("CALL: clap=use"), Error);
}
