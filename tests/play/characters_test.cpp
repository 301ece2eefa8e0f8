/*
 * Plays one player's session against a game server that runs within the test, and compares what
 * the client shows with what the server holds and was asked. Characters logs in as a guest and
 * keeps the player's id in me, by which the helpers find the player's record and requests and
 * invite visitors to the same island. The single test is one long story: walking, being stopped, a
 * pet, a guest, and actors that are used again. Its steps start from the position, targets and
 * counts that earlier ones left, so they can't be moved freely.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "game/character/actors/bodies.h"
#include "game/character/actors/mino.h"
#include "game/character/actors/overlays.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/world/places/place_control.h"
#include "game/world/places/player_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"
#include "lib/net/records/record_player.h"
#include "tests/play/evening.h"

namespace {

struct Characters : testing::Test {
  Evening evening;
  std::string me;

  // A failed ASSERT in here keeps the test body from running. The id is read only after the login,
  // and the wait for simulateDataDic makes sure that the player's own data is there before a test
  // asks for it.
  void SetUp() override {
    evening.Play();
    for (const char* button : {"bt_login", "bt_guest", "bt_start"}) TapOn(button);
    ASSERT_TRUE(UntilShown("ConfirmConditionPopup"));
    Driver::Frames(30);  // until it stands still
    Driver::Tap("ConfirmConditionPopup/bt_ok");
    me = UserControl::userID();
    ASSERT_TRUE(Driver::Until([&] { return SimulateControl::simulateDataDic.Has(me); }));
    Driver::Frames(60);
  }
  static Vec3 Here() { return MinoControl::MyMino()->moveTrans->Pos(); }
  const server::Player& OnServer() { return *evening.Server().PlayerOf(me); }
  // Counts from the first kept frame on each call, so a test compares with a total or with an
  // earlier count. A client frame whose body is {"t": "Mino.M"} adds one to Mino.M; frames without
  // a body object or a string in t add nothing.
  int Asked(std::string_view request) {
    int count = 0;
    for (auto& frame : evening.Server().Frames(me)) {
      auto* body = frame.fromClient ? frame.json.if_contains("b") : nullptr;
      auto* name = body && body->is_object() ? body->get_object().if_contains("t") : nullptr;
      count += name && name->is_string() && name->get_string() == request;
    }
    return count;
  }
  // The thumb goes down at (150, 250), strays 40 in y and ends 100 to the right of where it began.
  // The result is the change in x over all 34 frames, and 0 if the character is held. The caller
  // has to release finger 1 before the next push.
  static float PushRight() {  // the thumb stays down; how far that went
    const float from = Here().x;
    Driver::Press(1, {150, 250});
    Driver::Frames(2);
    Driver::Move(1, {150, 290});
    Driver::Frames(2);
    Driver::Move(1, {250, 250});
    Driver::Frames(30);
    return Here().x - from;
  }
  // The points go into the JSON as they are, as a flat row of x and z: "4,0,4,-3" stands for (4,
  // 0, 0) and then (4, 0, -3).
  void Lead(const std::string& points) const {  // as the server does
    RecordControl::Play(R"([{"items":[{"type":"MN","sender":")" + me + R"(","data":{"value":[)" + points + "]}}]}]");
    Driver::Frames(1);
  }
  // Brings a visitor in step by step, as each request needs the one before: sign in, be known to
  // the server, move to this island, be seen by the client. State and stateMap are written
  // straight into the server's record, without a request from the visitor. The caller owns the
  // visitor and has to keep the pointer for as long as the connection is needed.
  std::unique_ptr<server::Visitor> Invite(const std::string& name, SIMULATE_STATE state = SIMULATE_STATE::IDLE) {
    server::GameServer& game = evening.Server();
    auto guest = std::make_unique<server::Visitor>(game.Loop(), game.SocketPort(), name);
    guest->onFrame = [](auto&) {};
    game.TheWorld().cloud.SignInAs(name, [&](const std::string& token) { guest->LogIn(token); });
    EXPECT_TRUE(Driver::Until([&] { return game.Of(name) != nullptr; }));
    guest->Ask("Place.Move", {"ISLAND", me, 0});
    server::Player& player = *game.TheWorld().players.At(name);
    EXPECT_TRUE(Driver::Until([&] { return player.place->id == me; }));
    player.Character()["state"] = static_cast<int>(state);
    player.Character()["stateMap"] = {{"MOSSY", {{"end", 0}}}};
    player.fell = game.TheWorld().clock.Now() + 60'000;  // if so, they stay dead
    EXPECT_TRUE(Driver::Until([&] { return bool(PlaceControl::GetMino(name)); }));
    return guest;
  }
};

}

// A player's first evening on their island, and a guest.
TEST_F(Characters, StandWalkAndMeet) {
  EXPECT_EQ(MinoControl::MyMinoData()->characterData->MaxHP(), 105) << "as the server has composed it";
  // The server keeps places in two dimensions and its y is the client's z: (2, -3) there is (2, 0,
  // -3) here.
  EXPECT_EQ(Here(), Vec3(OnServer().from.x, 0, OnServer().from.y));
  evening.Picture("standing");

  Driver::Tap("200,300");
  EXPECT_TRUE(Driver::Until([&] { return OnServer().path.size() == 1; }));
  // A copy, so that the goal stays the same whatever becomes of the server's path during the walk.
  const Vec2 goal = OnServer().path[0];
  EXPECT_GT(glm::length(goal), 1);
  EXPECT_TRUE(Driver::Until([&] { return glm::distance(Vec2(Here().x, Here().z), goal) < 0.01f; }));
  EXPECT_TRUE(Driver::Until([&] { return Asked("Mino.M") == 1; }));

  EXPECT_GT(PushRight(), 0.5f);
  EXPECT_TRUE(Driver::Until([&] { return Asked("Mino.M") > 1; }));
  evening.Picture("thumb");
  Driver::Release(1);
  Driver::Frames(10);
  const Vec3 stopped = Here();
  Driver::Frames(30);
  EXPECT_EQ(Here(), stopped);
  EXPECT_TRUE(Driver::Until([&] { return Asked("Mino.S") == 1; }));
  EXPECT_GT(PushRight(), 0.5f) << "the same way again";
  Driver::Release(1);
  Driver::Frames(10);
  const Vec3 there = Here();
  EXPECT_TRUE(Driver::Until([&] { return glm::distance(OnServer().from, Vec2(there.x, there.z)) < 0.01f; }));

  // Taken before the stun, so the comparison further down covers both the stunned push and the
  // walk of the dead: neither may send a request.
  const int asked = Asked("Mino.M");
  ExplorationStateControl::SetState(*MinoControl::MyMinoData()->characterData, ExplorationStateControl::STUN, 0);
  EXPECT_EQ(PushRight(), 0) << "stunned";
  Driver::Release(1);
  Driver::Frames(2);
  ExplorationStateControl::DeleteState(*MinoControl::MyMinoData()->characterData, ExplorationStateControl::STUN);
  // The path is set before the death and Move is called after it, so neither a walk under way nor
  // a new one may carry the dead along.
  MinoControl::MyMinoData()->characterData->SetPath({{0, 0, 0}});
  MinoControl::MyMino()->Death();
  MinoControl::Move({0, 0, 0}, false, true);
  Driver::Frames(10);
  EXPECT_EQ(Here(), there) << "dead";
  EXPECT_EQ(Asked("Mino.M"), asked);
  MinoControl::MyMino()->characterData->State().SetState(SIMULATE_STATE::NONE);
  MinoControl::MyMino()->Appear();

  ModelControl::UpdateField("Preset", "pet", "PET_1");
  // A Lease turns false once its object is gone, so this same handle shows later that clearing the
  // preset took the pet away.
  const Lease<PetBody> pet = MinoControl::MyMino()->petBody;
  ASSERT_TRUE(pet);
  MinoControl::Move({4, 0, -3}, false, true);
  // The second lead replaces the first instead of adding to it: (-4, 0, 0) must not be left among
  // the paths.
  Lead("-4,0");
  Lead("4,0,4,-3");
  EXPECT_EQ(MinoControl::MyMinoData()->characterData->paths, (List<Vec3>{{4, 0, 0}, {4, 0, -3}})) << "round a corner";
  EXPECT_TRUE(Driver::Until([&] { return !MinoControl::MyMino()->IsMoving(); }));
  Driver::Frames(60);
  EXPECT_NEAR(glm::distance(pet->object->Pos(), Here()), pet->followDistance, 0.2f);
  evening.Picture("pet");
  ModelControl::UpdateField("Preset", "pet", nullptr);
  EXPECT_FALSE(pet);

  // Has to come before the guest, whose stateMap Invite fills with MOSSY; the particle awaited
  // below belongs to that state.
  StateAssetData::GetData("MOSSY")->particle = "GUARD_KEEP";
  auto guest = Invite("guest");
  const Lease<Mino> actor = PlaceControl::GetMino("guest");
  EXPECT_TRUE(Driver::Until([&] { return bool(actor->minoBody) && actor->object->Active(); }));
  EXPECT_TRUE(Driver::Until([&] { return !actor->stateParticleDic.empty(); })) << "what blesses them shines";
  guest->Walk({0, 0}, {{-2, -3}});
  EXPECT_TRUE(Driver::Until([&] { return glm::distance(actor->moveTrans->Pos(), {-2, 0, -3}) < 0.01f; }));
  Driver::Frames(20);
  guest->Play("M1");
  EXPECT_TRUE(Driver::Until([&] { return actor->animator->State() == Id("M1"); }));
  // Out by 1 and back again, so the guest ends where they stood and the next walk can start from
  // there.
  guest->Walk({-2, -3}, {{-2, -4}, {-2, -3}});
  EXPECT_TRUE(Driver::Until([&] { return actor->animator->State() == Id("MOVE"); }, 2)) << "who walks waves no more";
  EXPECT_TRUE(Driver::Until([&] { return !actor->IsMoving(); }));
  // The same call twice, with different answers: false when the actor is newly chosen, true when
  // they are the target already.
  EXPECT_FALSE(TargetControl::SetTarget(actor));
  EXPECT_TRUE(TargetControl::SetTarget(actor));
  EXPECT_EQ(MinoControl::MyMinoData()->characterData->target.lock().get(), actor->characterData.Get());
  Driver::Frames(2);
  evening.Picture("guest");

  const Vec3 taken = NavControl::GetTargetPosition(*SpotControl::GetSpotObjectInCurrentPlace("n1"));
  // The guest has to arrive first, as the player's own walk to n1 must then end beside a place
  // that is taken.
  guest->Walk({-2, -3}, {{taken.x, taken.z}});
  EXPECT_TRUE(Driver::Until([&] { return glm::distance(actor->moveTrans->Pos(), taken) < 0.01f; }));
  MinoControl::Move("n1");
  EXPECT_TRUE(Driver::Until([&] { return !MinoControl::MyMino()->IsMoving(); }));
  EXPECT_GT(glm::distance(Here(), taken), 1.4f) << "friends stand beside each other";
  Driver::Frames(20);
  evening.Picture("beside");

  // Written straight to the cloud, so the client has to notice it without any request from the
  // guest.
  evening.Server().TheWorld().cloud.Put("data", "mino/guest/preset/pet", "PET_1");
  EXPECT_TRUE(Driver::Until([&] { return bool(actor->petBody); })) << "others see at once what somebody changes";

  // Who uses the actor next shows nothing of this one.
  const Object* used = actor->object.Get();
  // Leaves a cast and an animation on the actor, which is also the selected target, so that there
  // is something to clear away. The next visitor must get the very same object, or the checks on
  // it would prove nothing; the old pointer is only compared, never followed.
  actor->CastStart("", 60);
  actor->PlayAnimationWithParse("1:M1");
  guest->Leave();
  EXPECT_TRUE(Driver::Until([&] { return !actor; }));
  EXPECT_FALSE(TargetControl::SelectedCharacter);
  auto next = Invite("next");
  const Lease<Mino> reused = PlaceControl::GetMino("next");
  ASSERT_EQ(reused->object.Get(), used);
  Driver::Frames(90);
  EXPECT_TRUE(reused->object->Below<CastGauge>().empty());
  EXPECT_TRUE(reused->object->Below<SpotTarget>().empty());
  EXPECT_NE(reused->CurrentAnimation(), "M1");

  PlayerControl::RegistPlayerData("ghost", DataControl::RTDB);  // somebody's card is open, from before they fell
  // The declarations run in order: ghost has come, dead from the start, before late is invited
  // alive. The second one dies only after their record is here but before they are shown.
  auto ghost = Invite("ghost", SIMULATE_STATE::DEAD), late = Invite("late");
  const Lease<Mino> arriving = PlaceControl::GetMino("late");
  EXPECT_FALSE(arriving->object->Active()) << "nobody is a name without a body";
  ASSERT_TRUE(Driver::Until([&] { return !arriving->characterData->stateMap.empty(); })) << "the server's record";
  EXPECT_FALSE(arriving->object->Active()) << "who comes after me is beamed down";
  arriving->Death();
  Driver::Frames(200);
  for (auto dead : {"ghost", "late"})
    EXPECT_FALSE(PlaceControl::GetMino(dead)->object->Active()) << dead << ": the living would stand there by now";
}
