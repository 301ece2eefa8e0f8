#include <cmath>

#include "engine/ui/input.h"

namespace M {

bool Button::Takes(Act act) const { return act == Act::Click; }
void Button::On(Act act, const Pointer&) {
  if (act == Act::Click) onClick();
}

float Slider::Share() const {  // an empty range draws empty
  const float share = (value - min) / (max - min);
  return std::isfinite(share) ? std::clamp(share, 0.f, 1.f) : 0;
}

bool Slider::Takes(Act act) const { return handle && (act == Act::Click || act == Act::Drag); }

void Slider::On(Act, const Pointer& pointer) {
  auto track = handle ? handle->object->Parent()->Get<Rect>() : Ref<Rect>();
  if (!track || pointer.cancelled) return;
  const Area inner = track->Inner();
  const float share = (Ui::ToLocal(*track, pointer.pos).x - inner.min.x) / inner.size.x;
  if (!std::isfinite(share)) return;
  const float before = std::exchange(value, min + (max - min) * std::clamp(share, 0.f, 1.f));
  if (value != before) onChange(value);
}

void Slider::LateFrame() {
  if (fill) fill->at.max.x = Share();
  if (handle) handle->at.min.x = handle->at.max.x = Share();
}

}
