#include "game/ui/gauges.h"

#include "tests/game/ui/screens.h"

namespace {

struct Gauges : ScreensOfGame {};

TEST_F(Gauges, ShowSharesOfAnyRange) {
  auto made = Object::New("gauge");
  auto gauge = made->Add<GaugeUI>();
  gauge->slider = made->Add<M::Slider>(), gauge->tf_value = made->Add<M::Text>();
  auto ring = made->Add<CircleGauge>();
  ring->fillImage = made->Add<Image>();
  struct {
    int min, max, value;
    float share, arc;
  } rows[] = {{0, 10, 3, 0.3f, 0.358f},
              {5, 10, 2, 0, 0.145f},
              {0, 10, 12, 1, 0.855f},
              {4, 4, 5, 0, 0.855f},
              {4, 4, 4, 0, 0.145f}};
  for (auto& [min, max, value, share, arc] : rows) {
    gauge->SetData(min, max, value);
    EXPECT_FLOAT_EQ(gauge->slider->Share(), share) << value << " of " << min << " to " << max;
    EXPECT_EQ(gauge->tf_value->text, std::to_string(value) + "/" + std::to_string(max));
    ring->SetData(min, max, value, true, 0);
    Pass(0.5f);
    EXPECT_NEAR(ring->fillImage->amount, arc, 1e-4f) << value << " of " << min << " to " << max;
  }
}

}
