/*
 * Checks how fights look on the client, by two routes. The first test writes records itself and
 * plays them through RecordControl, so it decides what is told and when; later it puts deaths into
 * the client's model and has the server change the price of restoring them. The second test lets
 * the server work out each blow and measures the result in the figures' joints and in the numbers'
 * places. Both count frames closely, because most effects last only a few of them.
 */
#include <gtest/gtest.h>

#include "engine/picture/models/model.h"
#include "game/battle/combat/apply_battle_log.h"
#include "game/battle/combat/dead_popup.h"
#include "game/battle/combat/drop_item.h"
#include "game/character/actors/bodies.h"
#include "game/character/actors/mino.h"
#include "game/character/actors/overlays.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"
#include "lib/core/util/calendar.h"
#include "lib/net/records/record_player.h"
#include "lib/presentation/camera/camera_control.h"
#include "server/fights/blow.h"
#include "server/fights/monsters.h"
#include "server/happened.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Wraps the items as one record in a list of one. Several items joined by commas, as in the first
// call below, are therefore told together.
void Say(const std::string& items) { RecordControl::Play(R"([{"items":[)" + items + "]}]"); }

// What the server tells of a fight is seen: numbers that go by themselves, drops that fly home, a fall and a rise.
TEST(Blows, AreSeenByWhomeverTheyHit) {
  Evening evening;
  evening.EnterWorld();
  ASSERT_TRUE(Driver::Until([] { return SubSceneControl::state.Current() == SCENE_MODE::ISLAND; }));
  Driver::Frames(60);
  const std::string me = UserControl::userID();
  // One item with two values, which must become two numbers on the screen. The hero is the sender
  // and the foe the target, and that alone has to select the foe.
  Say(R"({"type":"HP","sender":")" + me + R"(","target":"s1.1","data":{"value":["-8","-12:C"]}},{"type":"LOOK"})");
  ASSERT_TRUE(TargetControl::SelectedCharacter);
  EXPECT_EQ(TargetControl::SelectedCharacter->CharacterID(), "s1.1") << "who is told of first is meant on";
  Driver::Frames(2);
  // A reference to the selection itself and not a copy: should the target change, foe changes with
  // it.
  const auto& foe = TargetControl::SelectedCharacter;
  for (auto& gauge : Object::All<HPGauge>())
    EXPECT_EQ(gauge->name->object->Active(), gauge->object->Parent() == foe->moveTrans) << "names would lie on names";
  const auto flinches = [&] { return foe->animator->Tagged(Id("GET_HIT")); };
  EXPECT_TRUE(flinches());
  Driver::Frames(14);
  const auto numbers = Object::All<ApplyBattleLog>();
  ASSERT_EQ(numbers.size(), 2u);
  EXPECT_GT(std::abs(numbers[0]->object->Pos().y - numbers[1]->object->Pos().y), 1) << "one above the other";
  evening.Picture("blows");
  Driver::Frames(80);
  EXPECT_TRUE(Object::All<ApplyBattleLog>().empty());
  // Fifteen numbers are asked for within one frame and fewer than seven may stand, so the older or
  // the surplus ones have to give way.
  for (int blows = 0; blows < 15; ++blows) ApplyBattleLog::Show(*foe, ApplyBattleLog::LOG_TYPE::DAMAGE, 8);
  EXPECT_LT(Object::All<ApplyBattleLog>().size(), 7u) << "no tower after a while away";
  const auto camera = CameraControl::MainCamera();
  // The foe's depth is used so that the points at the edges lie as far from the camera as a real
  // number would.
  const float depth = camera->ToPixel(foe->object->Pos()).z, middle = Device::Screen().x / 2;
  for (const float x : {1.f, middle * 2 - 1}) {
    const Vec3 edge = camera->ToWorld({x, 600, depth});
    const auto number = ApplyBattleLog::Show(edge, ApplyBattleLog::LOG_TYPE::DAMAGE, "79", x < middle);
    ASSERT_TRUE(number);
    // The tolerance leaves 30 pixels at either side. In a picture 1080 wide the middle is 540 and
    // the tolerance 510, so the number has to stand between 30 and 1050, though it was asked for
    // at 1 or 1079.
    EXPECT_NEAR(camera->ToPixel(number->object->Pos()).x, middle, middle - 30) << "all of it is in the picture";
  }
  EXPECT_FALSE(flinches());
  // The foe is in the middle of its own blow when it is hit. The same record made it flinch above,
  // while it stood idle.
  foe->Attack();
  Driver::Frames(2);
  Say(R"({"type":"HP","sender":")" + me + R"(","target":"s1.1","data":{"value":["-8"]}})");
  Driver::Frames(2);
  EXPECT_FALSE(flinches()) << "its own blow goes on";

  Say(R"({"type":"DROP","sender":"s1.1","sub":"GOLD","data":{"value":5}})");
  Driver::Frames(36);
  EXPECT_GE(Object::All<DropItem>().size(), 2u);
  evening.Picture("coins");
  EXPECT_TRUE(Driver::Until([] { return Object::All<DropItem>().empty(); }));

  // The alert may stay for 0.4 at most once the bag is closed. The second visit shows that it
  // comes again after it has been sent away.
  for (int visits = 0; visits < 2; ++visits) {
    TapOn("GameMenuUI/bt_bag");
    ASSERT_TRUE(UntilShown("InventoryUI"));
    Say(R"({"type":"HP","sender":"s1.1","target":")" + me + R"(","data":{"value":["-1"]}})");
    ASSERT_TRUE(UntilShown("DisappearAlertUI")) << "something hits";
    Driver::Back();
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
    EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("DisappearAlertUI"); }, 0.4f)) << "one sees what it is";
  }

  Say(R"({"type":"DEAD","sender":")" + me + "\"}");
  ASSERT_TRUE(UntilShown("FallDownUI"));
  Driver::Frames(40);
  evening.Picture("fallen");
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("FallDownUI"); })) << "or the next death shows none";
  // Gets the hero up again before the menu is used below.
  Say(R"({"type":"REVIVAL_DIRECT","sender":")" + me + "\"}");

  // Put into the client's model directly, without a fight, which fixes what the cell has to say:
  // 12 experience, and 1 of 10 in the list.
  ModelControl::UpdateDictionary("LoadData", "dead", {{"1767225600000", {{"from", "WOLF"}, {"exp", 12}}}});
  ASSERT_TRUE(UntilShown("GameMenuUI/deadGO"));
  Driver::Frames(30);
  Driver::Tap("GameMenuUI/deadGO");
  ASSERT_TRUE(UntilShown("DeadCell"));
  Driver::Frames(40);
  evening.Picture("deaths");
  EXPECT_TRUE(Driver::Text("DeadCell/tf_time").ends_with(" ago"));
  EXPECT_EQ(Driver::Text("DeadPopup/tf_count"), "1/10");
  EXPECT_TRUE(Driver::Text("DeadCell/tf_exp").starts_with("Experience 12 ("));
  ModelControl::UpdateDictionary("LoadData", "dead", {{"1767225700000", {{"from", "WOLF"}, {"exp", 9}}}});
  EXPECT_TRUE(Driver::Until([] { return Object::All<DeadCell>().size() == 2; }, 1)) << "also while one looks";
  const auto costs = [](const std::string& price) {
    return Driver::Until([&] { return Driver::Text("DeadCell/tf_cost") == price; }, 5);
  };
  Driver::Frames(40);
  // Kept as the text shown, since it is words and not a number. The last check wants the very same
  // words back.
  const std::string free = Driver::Text("DeadCell/tf_cost");
  server::World& world = evening.Server().TheWorld();
  // Three restores are counted on the server without any being made. The tap is then cancelled, so
  // the death stays in the list, now at a price of 5.
  if (server::Changes changes(world, evening.Me()); true) server::CountMission(world, changes, "D_DEAD_RESTORE", 3);
  TapOn("DeadCell/tf_cost");
  TapOn("MConfirm/tf_cancel");
  EXPECT_TRUE(costs("5"));
  // Moves the clock by just what is left of the day: with three hours to go, by three hours.
  evening.Pass(Calendar::NextDay(world.clock.Now()) - world.clock.Now());
  EXPECT_TRUE(costs(free)) << "it is another day";
  Driver::Back();
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("DeadPopup"); }));
}

// Whatever kind of blow it is: blade, number, stop and dent fall together, and the numbers lie outside of both.
TEST(Blows, HaveWeight) {
  Evening evening;
  evening.ComeHome();
  server::World& world = evening.Server().TheWorld();
  server::Player& me = evening.Me();
  server::Monster& slime = *me.place->monsters[0];
  // A place on the ground: its second number is the z of the world, as the Warp below and the
  // check against there.y show.
  const Vec2 there = slime.At(world.clock.Now());
  const auto foe = PlaceControl::GetCharacter(slime.id);
  const auto hero = MinoControl::MyMino();
  // Reads one joint of the pose as it is drawn now. A joint that the pose doesn't hold counts as a
  // JointTurn at its defaults, so a missing one can't read past the end.
  const auto joint = [](const Lease<Character>& who, const char* name) {
    const Pose& pose = who->object->Below<Figure>()[0]->State().pose;
    const auto number = static_cast<size_t>(JointNumber(name));
    return number < pose.size() ? pose[number] : JointTurn();
  };
  const auto height = [&] { return joint(foe, "all").size.y; };
  const auto arm = [&] { return joint(hero, "armR").turn; };
  const auto numbers = [] { return Object::All<ApplyBattleLog>(); };
  for (const std::string skill : {"ATTACK", "ATTACK", "ATTACK", "ATTACK", "ATTACK", "SLASH", "FROST", "BOLT"}) {
    SCOPED_TRACE(skill);
    // SLASH comes from the right and the rest from the left. Multiplying by side turns both into
    // one check: from the left, a number 1.5 beyond the foe gives 1.5 * -4 = -6, below 0, so it
    // lies on the far side.
    const float side = skill == "SLASH" ? 4 : -4;
    // The hero is moved on the server and on the client, or the two would disagree on where the
    // blow comes from.
    me.Stand(there + Vec2(side, 0));
    hero->Warp({me.from.x, 0, me.from.y});
    // Filled up before each blow, so that the slime lives through all eight.
    slime.Character()["hp"] = 1000;
    evening.Server().Hits(me.id, {"-5:C"});
    server::Hurt(world, me, slime, *world.sheets.Find<SkillAssetData>(skill), 0);
    slime.aim = {};  // it doesn't strike back
    // Everything up to the arm is checked in the frame in which the first number appears. That is
    // how the test proves that they fall together.
    ASSERT_TRUE(Driver::Until([&] { return !numbers().empty(); }, 1));
    EXPECT_LT((numbers()[0]->object->Pos().x - there.x) * side, 0);
    EXPECT_LT(numbers()[0]->object->Pos().z, there.y - 2) << "before whatever the foe moves";
    EXPECT_TRUE(hero->minoBody->blow->Playing());
    EXPECT_LT(height(), 0.8f);
    EXPECT_LT(joint(foe, "all").move.x, 0) << "out of whoever steps in";
    const Vec3 struck = arm();
    EXPECT_GT(glm::length(struck), 40) << "the arm has come down";
    Driver::Frames(4);
    EXPECT_EQ(arm(), struck) << "and rests there";
    // Long enough for the numbers to go. One left over would end the next round's wait at once,
    // before its blow had landed.
    Driver::Frames(70);
    EXPECT_FLOAT_EQ(height(), 1);
    EXPECT_LT(joint(hero, "all").turn.y, -5) << "he stays turned to his foe";
    EXPECT_TRUE(numbers().empty());
  }
  hero->Guard();
  hero->Attack();
  Driver::Frames(6);
  EXPECT_FALSE(hero->animator->Tagged(Id("GUARD"))) << "the next blow goes on";
  const auto arc = hero->minoBody->object->Child("arc");
  hero->minoBody->Apply();
  Driver::Frames(5);
  EXPECT_GT(arc->Scale().x, 0);
  hero->Disappear();
  Driver::Frames(1);
  hero->Appear();
  Driver::Frames(2);
  EXPECT_EQ(arc->Scale(), Vec3(0)) << "whoever fell in the midst of a blow has risen";

  PlaceControl::Move("CAVE_1");
  ASSERT_TRUE(Driver::Until([] { return HasArrived() && PlaceControl::GetCharacter("s15.1"); }));
  const auto king = PlaceControl::GetCharacter("s15.1");
  // Looks at every single frame of three attacks, since a lunge that lasts for a frame or two
  // would slip through wider steps.
  for (int action = 0; action < 3; ++action) {
    king->Attack();
    for (int frame = 0; frame < 40; ++frame, Driver::Frames(1))
      ASSERT_LT(joint(king, "all").move.x, 0.3f) << "he stays outside of whoever stands before him";
  }
}

}
