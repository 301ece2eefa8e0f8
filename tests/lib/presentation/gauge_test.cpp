/*
 * Checks a gauge whose bar shows a value at once and glides to a target over time, with a second
 * bar for the part still pending. SetUp builds a small pattern 200 wide, wires its parts and
 * copies it; the tests then set values, let frames pass and compare a short text made by Looks.
 * With a range of 100, one unit is 2 wide, and the glide is linear over one second, so half a
 * second covers half the way.
 */
#include "lib/presentation/motion_gauge.h"

#include "lib/presentation/needs.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

// The last difference the gauge reported through the showValue callback.
int shown = 0;

struct GaugeTest : Running {
  Ref<MotionGauge> gauge;
  void SetUp() override {
    PresentationNeeds::showValue = [](int value, Vec3) { shown = value; };
    auto pattern = Object::NewPattern("gauge");
    pattern->Add<Rect>()->size = {200, 20};
    auto made = pattern->Add<MotionGauge>();
    auto part = [&](const char* name) {
      auto rect = Object::New(name, pattern)->Add<Rect>();
      rect->at = {{0, 0.5f}, {0, 0.5f}, {0, 0.5f}};
      rect->size = {50, 20};
      return rect;
    };
    made->gaugeAreaTrans = pattern->Get<Rect>();
    made->gaugeTrans = part("bar");
    made->targetGaugeTrans = part("pending");
    made->tf_value = part("text")->object->Add<Text>();
    made->targetDuration = 1;
    made->targetEase = Ease::linear;
    made->isApplyValueUI = true;
    gauge = Object::Copy(pattern)->Get<MotionGauge>();
  }
  std::string Looks() {  // width of the bar, of what is pending, the text
    const bool moves = gauge->targetGaugeTrans->object->Active();
    return std::to_string(std::lround(gauge->gaugeTrans->Size().x)) +
           (moves ? "+" + std::to_string(std::lround(gauge->targetGaugeTrans->Size().x)) : "") + " " +
           gauge->tf_value->text;
  }
};

}

TEST_F(GaugeTest, ShowsWidthAndText) {
  struct Case {
    float least, most, value;
    MotionGauge::VALUE_MODE mode;
    const char* looks;
  };
  // 999.6 of 2000 is rounded to 1,000 as a number but cut from 49.98 to 49 as a percentage. 250 of
  // 100 fills the bar and no more, while the text keeps the real value. An empty range counts as
  // full for a value above 0. NONE leaves the text alone, so the last case still shows the 0% of
  // the one before, which makes the order matter.
  for (const Case& one : {Case{0, 2000, 999.6f, MotionGauge::NORMAL, "100 1,000/2,000"},
                          {0, 2000, 999.6f, MotionGauge::PERCENT, "100 49%"},
                          {0, 100, 250, MotionGauge::NORMAL, "200 250/100"},
                          {0, 0, 5, MotionGauge::PERCENT, "200 100%"},
                          {0, 0, 0, MotionGauge::PERCENT, "0 0%"},
                          {0, 10, 5, MotionGauge::NONE, "100 0%"}}) {
    gauge->SetData(one.least, one.most, one.mode);
    gauge->SetValue(one.value);
    EXPECT_EQ(Looks(), one.looks);
  }
}

TEST_F(GaugeTest, GlidesToWhatIsNewest) {
  gauge->SetData(0, 100, MotionGauge::NORMAL);
  gauge->SetValue(100);
  EXPECT_EQ(gauge->SetTargetValue(30), -70);
  EXPECT_EQ(shown, -70);
  EXPECT_EQ(gauge->SetTargetValue(30), 0) << "under way";
  Frames(0.5f);
  // Half way from 100 to 30 is 65, so the bar is 130 wide and the 35 still pending are 70.
  EXPECT_EQ(Looks(), "130+70 65/100");
  // The difference counts from what is shown now, 65, and not from the old target 30.
  EXPECT_EQ(gauge->SetTargetValue(80), 15);
  Frames(0.5f);
  EXPECT_EQ(Looks(), "145+15 73/100");
  Frames(0.6f);
  EXPECT_EQ(Looks(), "160 80/100");
  gauge->SetValue(10);
  // A target is compared with the last target, not with the value: 80 was the last one, so nothing
  // starts although the gauge stands at 10. ResetTargetValue forgets it, and the same call then
  // yields 70.
  EXPECT_EQ(gauge->SetTargetValue(80), 0) << "it was there last";
  gauge->ResetTargetValue();
  EXPECT_EQ(gauge->SetTargetValue(80), 70);
  Frames(0.5f);
  // Forgetting the target also stops the glide; otherwise it would go on and overwrite the 100 set
  // next.
  gauge->ResetTargetValue();
  gauge->SetValue(100);
  Frames(0.6f);
  EXPECT_EQ(Looks(), "200 100/100") << "the next foe begins whole, though the one before still lost blood";
}
