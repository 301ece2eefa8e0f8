/*
 * Follows one character as client and server both see him, while he walks by stick, by tap and
 * across journeys. The long test goes from an empty device through the terms, the village, a cut
 * line and stopped servers to a second start of the program, and its parts rely on that order. The
 * shorter ones keep a thumb on the glass while something else happens: a screen, a journey, a
 * locked phone. The fixture gives each test its own Evening, with Agree() comparing both positions
 * and ExpectToWalkOn() checking a thumb that stayed down.
 */
#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/core/time_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "server/fights/fighter.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

bool StandsIn(const std::string& map) {
  return Driver::Until([&] {
    // The state is asked first, so the map's data is read only once the place has been entered;
    // the menu shows that loading is over.
    return PlaceControl::State == PLACE_STATE::IN && PlaceControl::CurrentMapAssetData->key == map &&
           Driver::Shown("GameMenuUI");
  });
}
Vec2 Here() {
  const Vec3 at = MinoControl::MyMino()->object->Pos();
  return {at.x, at.z};
}
float FromPicture() {  // how far my character stands from the middle of what the camera follows
  return glm::distance(CameraControl::MainCameraSet->target->Pos(), MinoControl::MyMino()->CameraTarget->Pos());
}

struct Walk : testing::Test {
  const server::Player& OnServer() { return *evening.Server().PlayerOf(UserControl::userID()); }
  bool Agree() {
    // Both positions are taken anew at each check, so the two may still be closing in on each
    // other while it waits.
    return Driver::Until([&] { return glm::distance(OnServer().At(Time::Utc() / 10000), Here()) < 0.2f; }, 5);
  }
  // Finger 0 has to be down already, at the given point. For 20 frames the hero must stand still,
  // then 80 pixels upwards must move him by more than 1. The finger is released at the end.
  static void ExpectToWalkOn(Vec2 thumb) {  // which has never left the glass
    const Vec2 before = Here();
    Driver::Frames(20);
    EXPECT_LT(glm::distance(before, Here()), 0.1f) << "the stick begins where the thumb is";
    Driver::Move(0, thumb + Vec2(0, -80));
    Driver::Frames(60);
    EXPECT_GT(glm::distance(before, Here()), 1);
    Driver::Release(0);
    Driver::Frames(60);
  }
  Evening evening;
};

TEST_F(Walk, FromAnEmptyDeviceToTheSamePlayerAgain) {
  evening.Play();
  // Each picture shows the screen on which its button is about to be tapped, so the names describe
  // what is seen before the tap.
  for (auto [button, picture] : {std::pair{"bt_login", "title"},
                                 {"bt_guest", "account"},
                                 {"bt_start", "start"},
                                 {"ConfirmConditionPopup/bt_ok", "terms"}}) {
    ASSERT_TRUE(UntilShown(button)) << button;
    Driver::Frames(30);
    evening.Picture(picture);
    Driver::Tap(button);
  }
  ASSERT_TRUE(StandsIn("ISLAND"));
  Driver::Frames(60);
  const std::string me = UserControl::userID();
  EXPECT_EQ(Driver::Text("GameMenuUI/tf_level"), "1");
  EXPECT_LT(glm::length(Here()), 0.1f);
  evening.Picture("island");
  const Vec2 usual = Device::Screen();
  ApplicationManager::SetResolution(1080, 2340);
  Driver::Frames(10);
  evening.Picture("island_tall");
  ApplicationManager::SetResolution(static_cast<int>(usual.x), static_cast<int>(usual.y));
  Driver::Frames(10);

  // By stick, then by a tap on the ground.
  const Vec2 thumb(160, 300);
  Driver::Press(0, thumb);
  Driver::Frames(2);
  // Six moves of 20 pixels in as many frames: a drag of 120 upwards, as a slow thumb does it.
  for (int step = 1; step <= 6; ++step) {
    Driver::Move(0, thumb + Vec2(0, -20 * step));
    Driver::Frames(1);
  }
  Driver::Frames(60);
  evening.Picture("stick");
  Driver::Release(0);
  Driver::Frames(30);
  EXPECT_GT(glm::length(Here()), 1);
  EXPECT_TRUE(Driver::Until([&] { return evening.Server().Count("Mino.S") > 0; }));
  // Asked without waiting: the line above has already waited until the server got word of the
  // walk.
  EXPECT_GT(evening.Server().Count("Mino.M"), 0);
  EXPECT_TRUE(Agree());
  EXPECT_LT(FromPicture(), 0.1f);

  Driver::Press(0, thumb);  // a quick thumb: all its way in one frame
  Driver::Frames(2);
  Driver::Move(0, thumb + Vec2(80, 0));
  // Counted after the move but before the next frame, so a higher number can only come from
  // messages sent since then.
  const int told = evening.Server().Count("Mino.M");
  const float x = Here().x;
  Driver::Frames(2);
  EXPECT_TRUE(Driver::Until([&] { return evening.Server().Count("Mino.M") > told; }, 0.1f)) << "and at once";
  Driver::Frames(50);
  Driver::Release(0);
  EXPECT_GT(Here().x, x + 1);
  Driver::Frames(30);
  const Vec2 before = Here();
  Driver::Tap("300,420");
  Driver::Frames(90);
  // No stick is involved here: the tap alone has to make him go, and the server has to follow.
  EXPECT_GT(glm::distance(before, Here()), 0.5f);
  EXPECT_TRUE(Agree());

  // To the village, where Mia strolls.
  Driver::Tap("bt_map");
  ASSERT_TRUE(UntilShown("WorldMapUI"));
  Driver::Frames(60);
  evening.Picture("map");
  Driver::Tap("worldMap1GO/VILLIGE");
  Driver::Frames(60);
  Driver::Tap("WorldMapUI/bt_move");
  ASSERT_TRUE(UntilShown("LoadingSceneUI"));
  Driver::Frames(20);
  evening.Picture("loading");
  ASSERT_TRUE(StandsIn("VILLIGE"));
  ASSERT_TRUE(Driver::Until([] { return MinoControl::minoDic.Has("mia"); }));
  Driver::Frames(90);
  evening.Picture("village");
  const Lease<Mino> mia = PlaceControl::GetMino("mia");
  EXPECT_TRUE(MeetMia([&] { return mia->animator->State() == Id("M1"); })) << "Mia waves";
  Driver::Frames(8);
  evening.Picture("wave");

  // The line breaks: one alert, then everything again, without a tap.
  evening.Server().Of(me)->Close("the test cuts the line");
  ASSERT_TRUE(UntilShown("MAlert"));
  Driver::Frames(40);
  evening.Picture("lost");
  Driver::Tap("MAlert/bt_ok");
  // Closing the alert leads to the title. From there the way must end in the village, not at home,
  // and with the same user.
  ASSERT_TRUE(UntilShown("bt_start"));
  Driver::Frames(30);
  Driver::Tap("bt_start");
  ASSERT_TRUE(StandsIn("VILLIGE"));
  EXPECT_EQ(UserControl::userID(), me);

  // Compared with an empty list rather than by size, so a failure prints the complaints
  // themselves. It stands before the servers are stopped on purpose.
  EXPECT_EQ(evening.Complaints(), List<std::string>());

  evening.StopServer();
  ASSERT_TRUE(UntilShown("MAlert"));
  // Requests keep failing during these frames. They must not pile up further alerts, since a
  // single tap has to clear the screen.
  Driver::Frames(240);  // the game goes on asking for the time
  Driver::Tap("MAlert/bt_ok");
  EXPECT_TRUE(UntilGone("MAlert")) << "while the servers are away, too";

  // The next morning: another start of the program, and of the servers.
  evening.End();
  evening.StartServer();
  const std::string picture = (evening.folder / "again.png").string();
  const std::string script = "until bt_start\nwait 0.5\ntap bt_start\nuntil GameMenuUI\nwait 1\npicture " + picture;
  // The script does by itself what was tapped above: it starts, waits for the menu and takes a
  // picture. A result of 0 means that it got to its end.
  EXPECT_EQ(evening.PlayElsewhere(script), 0);
  EXPECT_GT(evening.Server().Frames(me).size(), 0);
  EXPECT_EQ(evening.Server().TheWorld().players.size(), 2);  // nobody new: Mia and me
  // This server must not have been asked for any of these sheets; the message names the one that
  // was.
  for (auto& [file, text] : evening.Server().TheWorld().sheets.Files())
    if (file.ends_with(".gd")) EXPECT_EQ(evening.Server().Count("GET /static/" + file), 0) << file;
}

TEST_F(Walk, StopWhenTheOtherThumbOpensAScreen) {
  evening.ComeHome();
  for (auto [button, screen] : {std::pair("bt_bag", "InventoryUI"), {"bt_map", "WorldMapUI"}}) {
    const Vec2 thumb(160, 300);
    // Looked up before the thumb goes down, so the second finger can land on the middle of the
    // button while the first one pulls.
    const Area opens = Driver::Where(button);
    Driver::Press(0, thumb);
    Driver::Frames(2);
    Driver::Move(0, thumb + Vec2(80, 0));
    Driver::Frames(44);  // the server hears of the way now and then
    Driver::Press(1, opens.min + opens.size / 2.f);
    Driver::Frames(2);
    Driver::Release(1);
    Driver::Frames(90);
    EXPECT_TRUE(Driver::Shown(screen));
    // The limit is far tighter than in Agree(), because by now he should stand still on both
    // sides. If the stop weren't told, the server would let him walk on.
    EXPECT_LT(glm::distance(OnServer().At(Time::Utc() / 10000), Here()), 0.01f) << screen;
    Driver::Back();
    Driver::Frames(60);
    // Finger 0 has stayed down through opening and closing, 80 pixels from where it began. That
    // point has to be the new middle of the stick.
    ExpectToWalkOn(thumb + Vec2(80, 0));
  }
}

TEST_F(Walk, GoOnAfterAJourneyWithTheSameThumb) {
  evening.ComeHome();
  const Vec2 thumb(160, 300);
  Driver::Press(0, thumb);
  Driver::Frames(2);
  Driver::Move(0, thumb + Vec2(60, 0));
  Driver::Frames(30);
  // Leaves while finger 0 still pulls, so the stick has to cope with a change of place under a
  // thumb that is down.
  PlaceControl::GoToHome();
  ASSERT_TRUE(StandsIn("VILLIGE"));
  ASSERT_TRUE(Driver::Until(&HasArrived));
  Driver::Frames(30);
  ExpectToWalkOn(thumb + Vec2(60, 0));
}

TEST_F(Walk, WithAThumbThatComesEarlyAndLeavesUnseen) {
  evening.ComeHome();
  Driver::Tap("GameMenuUI/bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup"));
  Driver::Frames(30);
  Driver::Back();
  Driver::Frames(2);  // it is still closing

  const Vec2 thumb(160, 300);
  Vec2 before = Here();
  Driver::Press(0, thumb);
  Driver::Frames(2);
  // Makes sure that the thumb really came while the menu was in the way; otherwise the check below
  // would prove nothing.
  EXPECT_TRUE(Driver::Shown("MenuPopup"));
  Driver::Move(0, thumb + Vec2(80, 0));
  Driver::Frames(60);
  EXPECT_GT(glm::distance(before, Here()), 1);

  // Where the server puts my hero, there he is, also while the thumb pulls; and it hears of him after a line that
  // stood.
  server::World::Tell(
      *OnServer().place,
      {boost::json::object{{"type", "DASH"}, {"sender", OnServer().id}, {"data", {{"value", server::Pair({0, 0})}}}}});
  // The thumb is still pulling to the right, so he won't rest exactly at the origin. Being within
  // 0.3 of it for a moment is enough.
  EXPECT_TRUE(Driver::Until([] { return glm::length(Here()) < 0.3f; }, 1));
  const int64_t now = TimeControl::ServerUTCTime();
  // The clock jumps 20,000 ahead and then back to 500 past the start, so times already used come
  // round again. A move must be sent soon all the same, not only once the clock has caught up.
  TimeControl::SetTimestamp(now + 20'000);
  Driver::Frames(30);
  TimeControl::SetTimestamp(now + 500);
  const int told = evening.Server().Count("Mino.M");
  EXPECT_TRUE(Driver::Until([&] { return evening.Server().Count("Mino.M") > told; }, 1));

  // The test doesn't release finger 0 itself: being away has to end its pull, or the hero would go
  // on walking after the phone is unlocked.
  TheDeviceInput().away = true;
  Driver::Frames(3);  // the phone is locked
  TheDeviceInput().away = false;
  Driver::Frames(1);
  before = Here();
  Driver::Frames(60);
  EXPECT_LT(glm::distance(before, Here()), 0.1f);
  EXPECT_TRUE(Agree());
}

}
