/*
 * Camera controllers are driven by simulated fingers or by direct calls, and the resulting
 * positions and angles are compared with worked values. The touch controller moves its camera
 * about a target position, so most checks read the distance and tilt between the two. A finger's
 * press and move are put in separate frames, because a drag is the change from one frame to the
 * next.
 */
#include "lib/presentation/camera/touch_camera.h"

#include "engine/app/driver.h"
#include "engine/movement/physics.h"
#include "engine/ui/draw.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

struct TouchCameraTest : Running {
  Ref<MMoveController> camera;
  // The camera starts about 14.14 from the origin, inside the limits of 5 and 20. isEnable is
  // static and a test may leave it false, so it is set each time. The step lets the controller run
  // once before a test reads targetPosition.
  void SetUp() override {
    camera = Object::New("camera")->Add<MMoveController>();
    camera->targetTrans = camera->object;
    camera->object->SetPos({0, 10, -10});
    camera->minDistance = 5;
    camera->maxDistance = 20;
    camera->minXAngle = 20;
    camera->maxXAngle = 80;
    MMoveController::isEnable = true;
    App::Step();
  }
  float Distance() { return glm::distance(camera->object->Pos(), camera->targetPosition); }
  float Tilt() { return Angles(camera->object->Turn()).x; }
};

}

TEST_F(TouchCameraTest, AFingerPansAndLetsGo) {
  camera->showDebug = true;
  Driver::Press(1, {300, 300});
  App::Step();
  Driver::Move(1, {300, 320});
  App::Step();
  EXPECT_NEAR(camera->targetPosition.z, -1, 0.01f) << "20 pixels down the map";
  EXPECT_NEAR(Distance(), std::sqrt(200.0f), 0.01f);
  EXPECT_EQ(Object::All<Image>().size(), 1u) << "developers see the finger";
  // Friction is set while the finger is still down, so it acts on the glide alone. The drag moved
  // the target by 1, and the glide adds 1/2 + 1/4 + 1/8 and so on, nearly 1 more, which ends at
  // -2.
  camera->panFriction = 0.5f;
  Driver::Release(1);
  Frames(0.4f);
  EXPECT_NEAR(camera->targetPosition.z, -2, 0.05f) << "half of it, and half of that";
  auto blocker = Object::New("blocker")->Add<MEventBlocker>();
  blocker->eventListenerGOList = {camera->object};
  // Either barrier must be enough alone: first the blocker holds while isEnable is true, then the
  // blocker lets go while isEnable is false. At the rate seen above, 100 pixels would have moved
  // the target by 5.
  for (bool isBlocked : {true, false}) {
    if (isBlocked)
      blocker->On(Act::Down, {});
    else
      blocker->On(Act::Up, {});
    MMoveController::isEnable = isBlocked;
    Driver::Press(1, {300, 300});
    App::Step();
    Driver::Move(1, {300, 400});
    App::Step();
    Driver::Release(1);
    App::Step();
    EXPECT_NEAR(camera->targetPosition.z, -2, 0.05f) << "nobody listens";
  }
  const auto receiver = Object::New("floor")->Add<MMoveControllerReceiver>();
  receiver->useBoxCollider = true;
  receiver->size = {8, 1, 8};
  App::Step();
  EXPECT_EQ(receiver->object->Get<Collider>()->size, receiver->size);
  for (const Act act : {Act::Down, Act::Up}) {
    receiver->On(act, {});
    EXPECT_EQ(MMoveController::isEnable, act == Act::Down);
  }
}

TEST_F(TouchCameraTest, ItIsDrawnBackFromBeyondItsArea) {
  camera->isPannigLimit = true;
  camera->pannigMinArea = Vec3(-5);
  camera->pannigMaxArea = Vec3(5);
  camera->panningOverSize = 10;
  camera->panFriction = 0;
  // The target starts 10 beyond the edge at 5, which is the whole of panningOverSize. Glide is
  // called directly, so a single pull can be measured without frames.
  camera->targetPosition = {15, 0, 0};
  camera->Glide();
  EXPECT_NEAR(camera->targetPosition.x, 15 - 0.21f, 1e-4f);
  for (int i = 0; i < 2000; ++i) camera->Glide();
  EXPECT_NEAR(camera->targetPosition.x, 5, 0.02f);
}

TEST_F(TouchCameraTest, TwoFingersZoomTurnAndTilt) {
  const float before = Distance();
  // The first two points are where the fingers are now, the last two how far they have moved. Here
  // the gap grew from 100 to 110, and 10 pixels take a tenth off the distance.
  camera->Pinched({0, 0}, {110, 0}, {0, 0}, {10, 0});
  EXPECT_NEAR(Distance(), before * 0.9f, 0.01f);
  // A gap 90 wider would leave a tenth of the distance, about 1.27. That is below the minimum of
  // 5, and the zoom is refused rather than cut off at 5.
  camera->Pinched({0, 0}, {9000, 0}, {0, 0}, {90, 0});
  EXPECT_NEAR(Distance(), before * 0.9f, 0.01f) << "too near: it stays";
  // The second finger was at (100, 0) and is now at (0, 100): a quarter turn with the gap
  // unchanged, so only the angle changes.
  camera->Pinched({0, 0}, {0, 100}, {0, 0}, {-100, 100});
  EXPECT_NEAR(Angles(camera->object->Turn()).y, 90, 0.1f);
  const float tilt = Tilt();
  camera->Pinched({0, 5}, {100, 12}, {0, 5}, {0, 12});
  EXPECT_NEAR(Tilt(), tilt - 5, 0.1f);
  camera->Pinched({0, 5}, {100, -5}, {0, 5}, {0, -5});
  EXPECT_NEAR(Tilt(), tilt - 5, 0.1f) << "one up, one down";
  // Unlike zoom, tilt is held at its limit: 99 more would pass the minimum of 20, and it stops
  // there.
  camera->Pinched({0, 99}, {100, 99}, {0, 99}, {0, 99});
  EXPECT_NEAR(Tilt(), 20, 0.1f);
}

TEST_F(TouchCameraTest, ACameraStaysBesideItsTarget) {
  auto mover = Object::New("mover")->Add<MCameraMover>();
  mover->PositionTarget = Object::New("target");
  mover->cameraPosOffset = {0, 0, -4};
  mover->PositionTarget->SetPos({3, 0, 0});
  App::Step();
  EXPECT_EQ(mover->object->Pos(), Vec3(3, 0, -4));
  EXPECT_NEAR(Angles(mover->object->Turn()).y, 0, 0.01f);
  mover->RotationTarget = mover->PositionTarget;
  mover->RotationTarget->SetTurn(FromAngles({0, 90, 0}));
  App::Step();
  // The offset turns with the rotation target: (0, 0, -4) turned by 90 degrees about y becomes
  // (-4, 0, 0), and 3 - 4 = -1.
  EXPECT_NEAR(mover->object->Pos().x, -1, 0.01f);
}

TEST_F(TouchCameraTest, ADemonstrationTurnsAboutItsMiddle) {
  auto demo = Object::New("demo")->Add<MDemoCamera>();
  demo->Pivot = Object::New("pivot");
  demo->object->SetPos({0, 0, -2});
  App::Step();
  const auto drag = [](int finger, Vec2 way) {
    Driver::Press(finger, {300, 300});
    App::Step();
    Driver::Move(finger, Vec2(300, 300) + way);
    App::Step();
  };
  drag(1, {400, 0});
  EXPECT_GT(Angles(demo->object->Turn()).y, 0);
  EXPECT_NEAR(glm::length(demo->object->Pos()), 2, 1e-3f);
  EXPECT_EQ(demo->Pivot->Pos(), Vec3(0));
  // Finger 1 is still down from the first drag, so this makes two, and moving finger 1 back now
  // shifts the pivot as well.
  drag(2, {0, 0});
  Driver::Move(1, {300, 300});
  App::Step();
  EXPECT_GT(glm::length(demo->Pivot->Pos()), 0) << "two fingers move both";
  Driver::Release(1);
  Driver::Release(2);
  App::Step();
  demo->ResetView();
  EXPECT_EQ(demo->object->Pos(), Vec3(0, 0, -2));
  EXPECT_EQ(demo->Pivot->Pos(), Vec3(0));
}
