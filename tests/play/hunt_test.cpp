// Two taps on a slime: the hero walks there and strikes until it falls. Somebody else strikes too, and sees it all.
#include <gtest/gtest.h>

#include "engine/picture/camera.h"
#include "game/battle/combat/dead_popup.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "server/fights/monsters.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// At the pace of the server's clock.
void Pass(int frames) {
  for (; frames > 0; --frames) {
    Driver::Frames(1);
    // The server's clock runs in real time, so each frame also has to take some: 60 frames last
    // about a second (60 × 16 ms = 960 ms).
    usleep(16'000);
  }
}
// Counts frames, not seconds: the usual limit of 1200 is a good 19 seconds. The condition is asked
// before the first frame, so what already holds costs no time.
bool Wait(const std::function<bool()>& holds, int most = 1200) {
  for (int frames = 0; !holds(); ++frames, Pass(1))
    if (frames > most) return false;
  return true;
}
void Touch(const std::string& spot) {
  // Aims 1.5 above the spot's foot, at the body and not the ground. The spot has to be in the
  // current place, as the result is used unchecked.
  const Vec3 middle = SpotControl::GetSpotObjectInCurrentPlace(spot)->object->Pos() + Vec3(0, 1.5f, 0);
  const Vec3 pixel = CameraControl::MainCamera()->ToPixel(middle);
  Driver::Tap(Vec2(pixel));
}
bool UntilIn(const std::string& map) {
  // Being in the place isn't enough: the scene has to be chosen, too, or taps would come too
  // early. The place's data is tested before the map's key is read.
  return Wait([&] {
    return PlaceControl::State == PLACE_STATE::IN && PlaceControl::CurrentPlaceInfoData &&
           PlaceControl::CurrentMapAssetData->key == map && SubSceneControl::state.Current() != SCENE_MODE::NONE;
  });
}

// SetUp has to come as far as storing the player's id, since Me() and The() look the player up by
// it; if its ASSERT fails, gtest skips the test's body. Complaints don't fail these tests, they
// are only printed beside another failure.
struct Fight : testing::Test {
  Evening evening;
  std::string me;

  void SetUp() override {
    evening.EnterWorld();
    ASSERT_TRUE(UntilIn("ISLAND"));
    Pass(90);
    me = UserControl::userID();
  }
  void TearDown() override {
    if (HasFailure())
      for (auto& complaint : evening.Complaints()) std::puts(complaint.c_str());
  }
  server::Player& Me() { return *evening.Server().TheWorld().players.At(me); }
  server::Monster& The(size_t place) { return *Me().place->monsters[place]; }
};

}

TEST_F(Fight, Hunt) {
  server::World& world = evening.Server().TheWorld();
  server::Visitor ann(evening.Server().Loop(), evening.Server().SocketPort(), "ann");
  world.cloud.SignInAs("ann", [&](const std::string& token) { ann.LogIn(token); });
  ASSERT_TRUE(Wait([&] { return ann.heard.size() > 1; }));
  // She names the player's id as well as the map, so she comes to his island. Two people in the
  // place prove it.
  ann.Ask("Place.Move", {"ISLAND", me, 0});
  ASSERT_TRUE(Wait([&] { return Me().place->people.size() == 2; }));
  // Hits takes the striker's id and the blows he is to deal next, so the course of the fight
  // doesn't hang on chance.
  evening.Server().Hits(me, {"-18", "-12:C", "-10"});
  evening.Picture("island");
  // Read before the first blow, because the reward is checked as a difference.
  const int64_t gold = DataControl::MyLoadData->propertyData->gold;
  const int wood = DataControl::MyLoadData->inventoryData->GetValue("WOOD");

  // The first touch only selects the slime and shows its profile. The second one sends the hero to
  // strike.
  Touch("s1.1");
  ASSERT_TRUE(UntilShown("SpotProfileUI"));
  Pass(30);
  Touch("s1.1");
  ASSERT_TRUE(Wait([&] { return The(0).Health() < The(0).MostHealth(); })) << "the hero walks there and strikes";
  Pass(18);
  evening.Picture("blow");
  const Area free = Driver::Where("GameMenuUI/fightRoom");
  // The hero and his foe both have to be inside the part of the display that the HUD leaves free,
  // measured at the middle of their bodies.
  for (const Lease<Character>& fighter : {Lease<Character>(MinoControl::MyMino()), TargetControl::SelectedCharacter}) {
    const Vec3 middle = fighter->moveTrans->Pos() + Vec3(0, 1.5f, 0);
    EXPECT_TRUE(free.Holds(CameraControl::MainCamera()->ToPixel(middle)))
        << "behind a sign: " << fighter->CharacterID();
  }
  // From here two people strike the same slime, and the player must get his reward all the same.
  ann.Ask("Mino.SetTarget", {"s1.1"});
  ASSERT_TRUE(Wait([&] { return The(0).IsDead(); }));
  Pass(30);
  evening.Picture("fall");
  EXPECT_TRUE(Wait([&] { return DataControl::MyLoadData->propertyData->gold > gold; })) << "gold arrives";
  // Asked without a wait, so the wood has to be there by the time the gold is, and it must be
  // exactly one piece.
  EXPECT_EQ(DataControl::MyLoadData->inventoryData->GetValue("WOOD"), wood + 1);
  EXPECT_GT(DataControl::MyMinoData->exp, 0);
  EXPECT_TRUE(Wait([&] { return !SpotControl::GetSpotObjectInCurrentPlace("s1.1"); })) << "it dissolves";
  // The next slime has an id of its own, s1.2, so it can't be mistaken for the fallen one.
  EXPECT_TRUE(Wait([&] { return SpotControl::GetSpotObjectInCurrentPlace("s1.2") != nullptr; })) << "another comes";
  Pass(60);
  evening.Picture("next");
}

TEST_F(Fight, Fall) {
  // Gives him experience to lose: the check near the end wants less than these 60 after two
  // deaths.
  evening.Give({{"ADD_EXP", 60}});
  PlaceControl::Move("FOREST_1");
  ASSERT_TRUE(UntilIn("FOREST_1"));
  const Vec2 wolf = The(0).info.pos;
  TapOn("gameActionUI/bt_auto");
  ASSERT_TRUE(Wait([&] { return DataControl::MyMinoData->characterData->auto_; }));
  // The server's position and the client's body are moved separately and have to agree. The
  // server's second coordinate is the client's third: for a wolf at (10, 4) that is (7, 4) here
  // and (7, 0, 4) below.
  Me().Stand(wolf + Vec2(-3, 0));  // it comes from behind
  MinoControl::MyMino()->Warp({wolf.x - 3, 0, wolf.y});
  // The second blow is far more than he can bear, so he falls while auto_ is on.
  evening.Server().Hits("s1.1", {"-5", "-999"});
  ASSERT_TRUE(Wait([&] { return Me().IsDead(); }));
  Pass(60);
  evening.Picture("fallen");
  EXPECT_FALSE(TargetControl::SelectedCharacter) << "and its bar has gone";
  ASSERT_TRUE(Wait([&] { return !Me().IsDead(); }));
  Me().Character()["hp"] = Me().MostHealth() / 2;  // as if he weren't new
  EXPECT_TRUE(Wait([] { return !Driver::Shown("FallDownUI"); }, 200));
  evening.Picture("risen");
  const auto& character = *DataControl::MyMinoData->characterData;
  EXPECT_NE(DataControl::MyMinoData->characterData->State().Current(), SIMULATE_STATE::DEAD);
  // The client's x and z are compared with the server's starting point, so both sides have to
  // agree on where he rises.
  EXPECT_NEAR(glm::distance(Vec2(character.Pos().x, character.Pos().z), Me().place->Start()), 0, 0.5);
  EXPECT_GE(character.hp, character.mHP / 2);
  EXPECT_TRUE(Wait([] { return Driver::Shown("gameActionUI/tf_pause"); })) << "he goes on, but not half dead";
  Pass(30);
  evening.Picture("rests");

  Me().Stand(wolf + Vec2(-3, 0));
  MinoControl::MyMino()->Warp({wolf.x - 3, 0, wolf.y});
  // The second death follows soon after the first. After that one he went on by himself; this time
  // auto_ has to be switched off and an alert shown.
  evening.Server().Hits(The(0).id, {"-999"});
  ASSERT_TRUE(Wait([&] { return Me().IsDead(); }));
  Pass(60);
  evening.Picture("too_much");
  EXPECT_FALSE(DataControl::MyMinoData->characterData->auto_) << "twice within two minutes";
  TapOn("MAlert/tf_ok");
  PlaceControl::Exit();
  ASSERT_TRUE(UntilIn("VILLIGE"));
  const Mino& me = *MinoControl::MyMino();
  EXPECT_LT(glm::distance(me.CameraTarget->Pos(), me.object->Pos()), 0.5f) << "the light of his arrival falls there";
  Pass(90);
  EXPECT_FALSE(Me().IsDead());
  EXPECT_FALSE(Driver::Shown("FallDownUI"));
  EXPECT_NE(DataControl::MyMinoData->characterData->State().Current(), SIMULATE_STATE::DEAD);
  evening.Picture("village");

  // Taken after both deaths and before anything is won back, so the next checks can show first the
  // loss and then the gain.
  const int64_t exp = DataControl::MyMinoData->exp;
  EXPECT_LT(exp, 60);
  TapOn("GameMenuUI/deadGO");
  TapOn("DeadCell/tf_cost");
  TapOn("MConfirm/tf_ok");
  EXPECT_TRUE(Wait([&] { return DataControl::MyMinoData->exp > exp; }));
  // Each death has a cell of its own, so making good one of the two must leave exactly one, and
  // that one shows what the next would cost.
  EXPECT_TRUE(Wait([] { return Object::All<DeadCell>().size() == 1; })) << "one of the two deaths is made good";
  EXPECT_EQ(Driver::Text("DeadCell/tf_cost"), "2 free today");
  Pass(30);
  evening.Picture("won_back");
}
