/*
 * Draws a value as the width of a bar and moves it to a target by a tween. Each step of the tween
 * goes through SetValue, which redraws the bar, the pending stretch and the text together. A new
 * range drops the glide that belonged to the old one, but the value itself stays.
 */
#include "lib/presentation/motion_gauge.h"

#include "lib/core/util/number_text.h"
#include "lib/presentation/needs.h"

namespace M {

namespace {

// Changes the size by the difference, so it also holds where size isn't the whole width: 80 wide
// and 50 wanted takes 30 off.
void SetWidth(Rect& rect, float width) { rect.size.x += width - rect.Size().x; }

}

void MotionGauge::Created() {
  MUIItem::Created();
  if (targetGaugeTrans) targetGaugeTrans->object->SetActive(false);
}

void MotionGauge::SetData(float minValue, float maxValue, VALUE_MODE mode) {
  valueMode = mode;
  if (minValue == _minValue && maxValue == _maxValue) return;
  _minValue = minValue;
  _maxValue = maxValue;
  _range = maxValue - minValue;
  ResetTargetValue();
  OnUpdateGauge();
}

void MotionGauge::ResetTargetValue() {
  targetValue.reset();
  if (auto motion = std::exchange(_gaugeTweener, nullptr)) motion->Kill();
  if (targetGaugeTrans) targetGaugeTrans->object->SetActive(false);
}

int MotionGauge::SetTargetValue(float value) {
  if (targetValue == value) return 0;
  const float start = _value, change = std::trunc(value - start);
  // Fractions fall away towards zero: 10 to 7.5 gives −2. The upper bound is the largest float
  // below 2^31, as casting more to int would be undefined.
  const int difference = static_cast<int>(std::clamp(change, -2147483648.0f, 2147483520.0f));
  targetValue = value;
  if (isApplyValueUI && difference != 0 && PresentationNeeds::showValue)
    PresentationNeeds::showValue(difference, object->Pos() + applyValueUIOffset);
  // Two tweens would both write the value.
  if (_gaugeTweener) _gaugeTweener->Kill();
  auto pending = targetGaugeTrans ? targetGaugeTrans->object : nullptr;
  if (pending) pending->SetActive(true);
  _gaugeTweener = Play(object, [this, start, value](float share) { SetValue(Between(start, value, share)); },
                       {.seconds = targetDuration, .ease = targetEase, .done = [pending] {
                          if (pending) pending->SetActive(false);
                        }});
  return difference;
}

// A range that hasn't arrived yet is full with any value.
float MotionGauge::WidthOf(float value) const {
  const float share = _range != 0 ? value / _range : value > 0 ? 1 : 0;
  return gaugeAreaTrans->Size().x * std::clamp(share, 0.0f, 1.0f);
}
std::string MotionGauge::ValueText() const {
  if (valueMode == NORMAL) return NumberText(_value, "N0") + "/" + NumberText(_maxValue, "N0");
  // Not clamped like the bar: 15 of 10 reads 150%, and 2 of 3 reads 66%.
  const float share = _maxValue != 0 ? _value / _maxValue : _value > 0 ? 1 : 0;
  return NumberText(std::trunc(share * 100)) + "%";
}

void MotionGauge::OnUpdateGauge() {
  if (gaugeAreaTrans && gaugeTrans) {
    // With an area 200 wide and a range of 100, 30 on its way to 80 gives a bar of 60 and a
    // pending stretch from 60, 100 wide. For 80 on its way to 30 the stretch is the same, now
    // inside the bar's 160.
    const float now = WidthOf(_value), later = targetValue ? WidthOf(*targetValue) : now;
    SetWidth(*gaugeTrans, now);
    if (targetGaugeTrans) {
      targetGaugeTrans->pos = {std::min(now, later), 0};
      SetWidth(*targetGaugeTrans, std::abs(later - now));
    }
  }
  if (valueMode != NONE && tf_value) SetText(ValueText());
}
void MotionGauge::SetText(const std::string& text) {
  if (tf_value) tf_value->text = text;
}

}
