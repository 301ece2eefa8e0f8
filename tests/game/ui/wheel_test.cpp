#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "engine/app/object.h"
#include "engine/ui/rect.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/prize_wheel.h"

#include "engine/app/resources.h"
#include "tests/game/ui/screens.h"

namespace {

struct Wheel : ScreensOfGame {};

TEST_F(Wheel, StopsWhereItIsTold) {
  auto canvas = Object::New("canvas");
  canvas->Add<Rect>();
  canvas->Add<Canvas>();
  auto wheel = Object::Copy(Resources::Template("Prefab/Common/PrizeWheel"), canvas)->Get<DeterministicWheel>();
  int stopped = 0;
  wheel->wheel->onSpinComplete.Add([&] { ++stopped; });
  List<WheelSlice> slices;
  for (int i = 0; i < 6; ++i)
    slices.push_back({"X" + std::to_string(i), "x" + std::to_string(i + 1), i % 2 ? "ICON_RANDOMBOX" : "ICON_GOLD", 0,
                      Color::Named(i % 2 ? "apricot" : "cream")});
  wheel->SetData(slices);
  Pass(0.2f);
  Picture("wheel");
  wheel->Spin("X9");
  Pass(0.2f);
  EXPECT_EQ(Angles(wheel->wheel->object->LocalTurn()).z, 0) << "no such prize";
  for (int slice : {2, 5}) {
    wheel->Spin("X" + std::to_string(slice));
    Pass(4.1f);
    EXPECT_NEAR(Angles(wheel->wheel->object->LocalTurn()).z, 60 * slice, 0.01f);
  }
  EXPECT_EQ(stopped, 2);
  Picture("wheel_stopped");
}

}
