/*
 * Moves a camera rig through modes, sequences, shakes and finger gestures and checks where it ends
 * up. Rows describing modes are written into the settings that CameraControl shares, the rig is
 * switched to one by name, and frames pass until the switch is over. The pivot carries place and
 * yaw, another transform the pitch, and the camera's local z the zoom. Callbacks raise
 * `completed`, which shows whether and when a switch reported its end.
 */
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/needs.h"
#include "tests/lib/presentation/new_camera.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

// What the cameraGesture callback answers at the moment; a test changes it between two gestures.
CameraGesture fingers = CameraGesture::ZOOM;

struct CameraTest : Running {
  Dict<std::string, Ptr<CameraMovingData>>& modes = CameraControl::cameraMovingSettings()->cameraMovingDataDic;
  Ref<Object> hero = Object::New("hero");
  Ref<GameCameraMoving> moving;
  CameraSet* rig = nullptr;
  int completed = 0;

  // The callbacks are set before the camera is made, and the rig is fetched once the camera
  // stands.
  CameraTest() {
    PresentationNeeds::cameraGesture = [] { return fingers; };
    PresentationNeeds::cameraBounds = [] { return PanRect{-5, -5, 10, 10}; };
    moving = NewCamera("MAIN");
    rig = CameraControl::MainCameraSet.Get();
    rig->Tracking = true;
  }
  ~CameraTest() override { moving->object->DestroyNow(); }
  // Writes a row into the shared settings, replacing one of the same name, and returns it for
  // changes. The dictionary keeps the row alive, so the reference holds as long as the entry does.
  // A switch lasts 0.2 seconds, which is why many tests look after 0.3.
  CameraMovingData& Mode(const char* name, CAMERA_STATE state, int property = 15) {
    auto row = Make<CameraMovingData>();
    row->state = state;
    row->property = property;
    row->duration = 0.2f;
    row->cameraPos = {0, 1, 4};
    row->trackingDelay = 0.2f;
    row->trackingSpeed = 0.1f;
    row->pitch = 30;
    row->zoom = -60;
    modes[name] = row;
    return *row;
  }
  Callback<> Done() {
    return [this] { ++completed; };
  }
  static void ExpectNear(Vec3 is, Vec3 wanted, const char* what, float by = 0.01f) {
    EXPECT_LT(glm::distance(is, wanted), by) << what << ": " << is.x << ' ' << is.y << ' ' << is.z;
  }
};

}

TEST_F(CameraTest, EveryStatePlacesTheRigInItsWay) {
  struct Case {
    CAMERA_STATE state;
    Vec3 pivot;
    float yaw = 10;
    bool gesture = false;
  };
  using enum CAMERA_STATE;
  // The row's offset (0, 1, 4) turned by 90 degrees is (4, 1, 0), and added to the target (10, 0,
  // 2) it gives (14, 1, 2). Unturned it gives (10, 1, 6).
  const Vec3 target(10, 0, 2), row(0, 1, 4), beside(14, 1, 2);  // beside: turned by 90 degrees about the target
  for (const Case& one : {Case{NONE, row},
                          {MOVE, row},
                          {MOVE_TO_TARGET, target + row},
                          {MOVE_TO_TARGET_LOCAL, target + row},
                          {MOVE_TO_TARGET_FRONT, beside, 100.11f},
                          {MOVE_TO_TARGET_AND_GESTURE, target + row, 10, true},
                          {MOVE_AND_ROTATE_TO_TARGET, target + row, 100},
                          {FOLLOW_TARGET, target + row},
                          {FOLLOW_TARGET_WITH_GESTURE, target + row, 10, true},
                          {FOLLOW_TARGET_WITH_MAP, row},
                          {MOVE_AND_GESTURE, row, 10, true},
                          {LOAD_AND_GESTURE, row, 10, true},
                          {ORBIT_TARGET, beside, 100.11f}}) {
    SCOPED_TRACE(std::string(NameOf(one.state)));
    CameraMovingData& mode = Mode("TEST", one.state);
    mode.cameraRotation = {0, 10, 0};
    // A delay far longer than the 0.3 seconds watched keeps tracking out of the result, so the
    // switch alone is judged.
    mode.trackingDelay = 9;
    rig->SetCameraMovingMode("TEST", target, {0, 90, 0}, Done());
    // Gestures are off during a switch whatever the state; afterwards they are on for the states
    // marked in the table.
    EXPECT_FALSE(moving->GestureEnable);
    EXPECT_EQ(completed, 0);
    Frames(0.3f);
    // The counter goes back to 0 here because the next case uses the same rig and must again see
    // exactly one call.
    EXPECT_EQ(std::exchange(completed, 0), 1);
    ExpectNear(moving->pivotTrans->Pos(), one.pivot, "pivot");
    EXPECT_NEAR(Angles(moving->pivotTrans->Turn()).y, one.yaw, 1);
    EXPECT_NEAR(Angles(moving->pitchTrans->LocalTurn()).x, 30, 0.01f);
    EXPECT_EQ(moving->ZoomValue(), -60);
    EXPECT_EQ(moving->GestureEnable, one.gesture);
    EXPECT_EQ(rig->state.Current(), one.state);
  }
}

TEST_F(CameraTest, FollowsWhileAPlaceIsJoined) {
  Mode("TEST", CAMERA_STATE::FOLLOW_TARGET);
  rig->Tracking = false;
  rig->SetCameraMovingMode("TEST", hero);
  Frames(0.5f);
  hero->SetPos({6, 0, 0});
  Frames(1);
  ExpectNear(moving->pivotTrans->Pos(), {0, 1, 4}, "not tracking");
  rig->Tracking = true;
  Frames(1);
  ExpectNear(moving->pivotTrans->Pos(), {6, 1, 4}, "tracking", 0.05f);
  // The row is changed in place with no new switch, and the rig follows the new state.
  modes["TEST"]->state = CAMERA_STATE::FOLLOW_TARGET_WITH_MAP;
  Frames(1);
  // The bounds start at -5 and are 10 wide, so they end at 5: the hero's x of 6 is held at 5. The
  // row's offset of (0, 1, 4) is not added in this state.
  ExpectNear(moving->pivotTrans->Pos(), {5, 0, 0}, "inside the map", 0.05f);
  // Nothing is compared after this; the frames just have to pass without a target.
  rig->target = nullptr;
  Frames(0.1f);
}

TEST_F(CameraTest, ReturnsToWhereItStoodInAMode) {
  Mode("A", CAMERA_STATE::LOAD_AND_GESTURE);
  Mode("B", CAMERA_STATE::MOVE);
  rig->SetCameraMovingMode("A", Vec3(0), Vec3(0));
  Frames(0.3f);
  moving->pivotTrans->SetPos({7, 1, 7});
  moving->camTrans->SetLocalPos({0, 0, -44});
  // The last argument asks for the present place to be kept under A before B takes over. Returning
  // to A then gives the pivot (7, 1, 7) and zoom -44 instead of the row's own (0, 1, 4) and -60.
  rig->SetCameraMovingMode("B", Vec3(0), Vec3(0), {}, true);
  Frames(0.3f);
  rig->SetCameraMovingMode("A", Vec3(0), Vec3(0));
  Frames(0.3f);
  ExpectNear(moving->pivotTrans->Pos(), {7, 1, 7}, "as left");
  EXPECT_EQ(moving->ZoomValue(), -44);
  rig->ResetSavedCameraPositionData("A", {1, 1, 1});
  rig->SetCameraMovingMode("A", Vec3(0), Vec3(0));
  Frames(0.3f);
  ExpectNear(moving->pivotTrans->Pos(), {1, 1, 1}, "as written");
}

TEST_F(CameraTest, OnlyTheLastSwitchCompletes) {
  Mode("A", CAMERA_STATE::MOVE);
  Mode("B", CAMERA_STATE::MOVE);
  rig->SetCameraMovingMode("A", hero, Done());
  Frames(0.1f);
  rig->SetCameraMovingMode("NOWHERE", hero, Done());
  EXPECT_EQ(completed, 1) << "at once, and A goes on";
  rig->SetCameraMovingMode("B", hero, Done());
  Frames(1);
  // One call came from NOWHERE and one from B. A was replaced after 0.1 of its 0.2 seconds and its
  // callback was dropped, or there would be three.
  EXPECT_EQ(completed, 2);
}

TEST_F(CameraTest, ASequenceEndsWhenAnotherTakesTheCamera) {
  Mode("A", CAMERA_STATE::MOVE).zoom = -70;
  Mode("B", CAMERA_STATE::MOVE).zoom = -80;
  auto sequence = Make<CameraSequenceData>();
  sequence->cameraDataList = {"A", "NOWHERE", "B"};
  CameraControl::cameraMovingSettings()->cameraMovingSequenceDic["S"] = sequence;
  EXPECT_FALSE(rig->PlaySequence("NOWHERE"));
  rig->PlaySequence("S");
  Frames(0.1f);
  EXPECT_EQ(rig->CurretnCameraMovingSetting(), "A");
  Frames(0.2f);
  // At 0.3 seconds A's 0.2 are over and B is under way: the unknown name between them is skipped
  // without taking time of its own.
  EXPECT_EQ(rig->CurretnCameraMovingSetting(), "B");
  Frames(0.3f);
  EXPECT_FALSE(rig->IsSequncing());
  rig->PlaySequence("S");
  rig->SetCameraMovingMode("BASIC", hero);
  EXPECT_FALSE(rig->IsSequncing());
  Frames(1);
  // After a second the mode is still BASIC, so the interrupted sequence did not go on to B.
  EXPECT_EQ(rig->CurretnCameraMovingSetting(), "BASIC");
}

TEST_F(CameraTest, ShakesEndWhereTheyBeganAndLeaveTheZoomAlone) {
  rig->Shake(0.3f, 0.8f, 25);
  Frames(0.1f);
  EXPECT_GT(glm::length(Vec2(moving->camTrans->LocalPos())), 0);
  rig->SetZoom(-90);
  // This shake starts while the first still runs, and the next one while this runs. Each has to
  // end at the resting place, not at the shifted one it found, and the zoom set in between must
  // survive.
  rig->Shake(0.2f, 0.3f, 20);
  Frames(0.1f);
  rig->Shake(0.2f, 0.3f, 20);
  Frames(0.5f);
  ExpectNear(moving->camTrans->LocalPos(), {0, 0, -90}, "camera", 1e-4f);
}

TEST_F(CameraTest, FingersZoomAndPanWithinTheirLimits) {
  auto pinch = hero->Add<Pinch>();
  moving->SetGesture(pinch);
  moving->SetData("MAP");
  // An unknown name leaves the data of MAP in force, so the limits written below still count.
  moving->SetData("NOWHERE");
  auto& limits = *CameraControl::cameraMovingSettings()->cameraMovingSetDataDic["MAP"];
  limits.panLimitRect = {-10, -10, 20, 20};
  limits.panLimitBounce = 4;
  limits.ZoomLimitMin = -200;
  limits.ZoomLimitMax = -50;
  limits.ZoomSpeed = 50;
  limits.PanSpeed = 0.1f;
  PresentationNeeds::onScreenMode();
  auto zoom = [&](float scale) {
    pinch->onChange({.count = 2, .scale = scale});
    return moving->ZoomValue();
  };
  fingers = CameraGesture::ZOOM;
  EXPECT_NEAR(zoom(1.2f), -90, 0.001f);
  // However far the fingers ask, the zoom stops at its limits: -200 here and -50 further down.
  EXPECT_EQ(zoom(-9), -200);
  rig->Shake(0.2f, 0.8f, 25);
  Frames(0.1f);
  EXPECT_EQ(zoom(9), -50);
  Frames(0.2f);
  ExpectNear(moving->camTrans->LocalPos(), {0, 0, -50}, "no step aside by a shake", 1e-4f);
  fingers = CameraGesture::NONE;
  EXPECT_EQ(zoom(0.5f), -50);
  fingers = CameraGesture::MAP_PAN;
  // The pivot moves against the finger at PanSpeed 0.1, so a drag of -110 adds 11. The limits end
  // at 10, and beyond them a drag counts half: -20 adds 1 instead of 2 to x, while z, still
  // inside, gets its full 2. The last pull of -200 would add 10 but stops at 14, the limit plus
  // the bounce of 4.
  auto drag = [&](float x, float y) {
    pinch->onChange({.count = 1, .move = {x, y}, .scale = 1});
    return moving->PivotPositionTarget;
  };
  EXPECT_EQ(drag(-110, -20), Vec3(11, 0, 2));
  EXPECT_EQ(drag(-20, -20), Vec3(12, 0, 4)) << "half as far outside";
  EXPECT_EQ(drag(-200, 0), Vec3(14, 0, 4));
  moving->GestureEnable = false;
  EXPECT_EQ(drag(50, 0), Vec3(14, 0, 4));
}

TEST_F(CameraTest, ADestroyedCameraGivesItsNameAway) {
  // The first camera gets the rig of that name; the second stays without one, so its SetMode
  // reports completion at once.
  auto first = NewCamera("GACHA"), second = NewCamera("GACHA");
  EXPECT_TRUE(CameraControl::GetCameraSet(Ref<ICameraMoving>(first.As<ICameraMoving>())));
  second->SetMode("BASIC", hero, Done());
  EXPECT_EQ(completed, 1) << "it has no rig to wait for";
  first->object->DestroyNow();
  second->object->DestroyNow();
  auto third = NewCamera("GACHA");
  EXPECT_EQ(CameraControl::GetCameraSet(third.As<ICameraMoving>())->CameraPivotTrans, third->pivotTrans);
  // The main camera is not found among the named sets, which is why the dictionary is empty once
  // the last GACHA is gone.
  EXPECT_FALSE(CameraControl::GetCameraSet(moving.As<ICameraMoving>()));
  third->object->DestroyNow();
  EXPECT_TRUE(CameraControl::CameraSetDic.empty());
}
