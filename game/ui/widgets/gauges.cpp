/*
 * Puts plain numbers into bars, texts and an arc. The bars take their value at once, while the arc
 * glides to it through a tween that it holds on to, so that the next value can end it.
 */
#include "game/ui/widgets/gauges.h"

#include "game/data/config/names.h"
#include "lib/core/util/number_text.h"

void GaugeUI::SetData(int min, int max, int value) {
  slider->min = static_cast<float>(min);
  slider->max = static_cast<float>(max);
  slider->value = static_cast<float>(value);
  if (tf_value) tf_value->text = CountText(value, max);
}

void ShowWhetherFull(const M::Slider& gauge, bool isFull) {
  gauge.fill->object->Get<Image>()->color = Color::Named(isFull ? "leaf" : "honey");
}

void ValueGage::SetData(float min, float max, Color color) {
  slider->min = min;
  slider->max = max;
  sliderImage->color = color;
}
void ValueGage::SetValue(float value) {
  slider->value = value;
  // The cast drops the fraction: 12.9 reads 12, though the bar itself stands at 12.9.
  tf_value->text = std::to_string(static_cast<int64_t>(value));
}

void CircleGauge::SetData(int min, int max, int value, bool isStartMinvalue, float delay) {
  minValue = min;
  deltaValue = max - min;
  SetValue(value, isStartMinvalue, delay);
}
void CircleGauge::SetValue(int value, bool isStartMinvalue, float delay) {
  constexpr float start = ConfigManager::START_GAGE_FILL, end = ConfigManager::END_GAGE_FILL;
  // Otherwise two tweens would write the same amount.
  if (filling) filling->Kill();
  if (isStartMinvalue) fillImage->amount = start;
  const int past = value - minValue;
  // With a range of 10 to 30, the value 15 gives 5 / 20 = 0.25. A range of zero width never
  // reaches the division.
  const float share = past <= 0            ? 0
                      : past >= deltaValue ? 1
                                           : static_cast<float>(past) / static_cast<float>(deltaValue);
  filling =
      To(fillImage, &Image::amount, start + share * (end - start), {.seconds = duration, .delay = delay, .ease = ease});
}
