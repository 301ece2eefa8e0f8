/*
 * Draws a wheel of equal slices, lays labels over them and turns it until a chosen slice is at the
 * top. Angles are in degrees, clockwise from the top, and slice i has its middle at i times
 * SliceAngle. Rebuild must run after the slices change, as labels are spawned only there, while
 * Draw reads the slices itself.
 */
#include "lib/ui/widgets/prize_wheel.h"

#include "lib/core/object_pool.h"
#include "lib/core/util/transform.h"

namespace M {

void WheelView::TurnTo(float degrees) {
  turned = degrees;
  object->SetLocalTurn(FromAngles({0, 0, -degrees}));
}

void WheelView::Rebuild() {
  if (spinning) spinning->Kill();
  TurnTo(0);
  MUtilTransform::RecycleAllChildTransform(object);
  for (size_t i = 0; i < slices.size(); ++i) {
    const auto shown = MObjectPool::Spawn<WheelLabel>(label, object, true);
    if (!shown) return;
    shown->object->SetLocalTurn(FromAngles({0, 0, -SliceAngle() * static_cast<float>(i)}));
    if (shown->icon) shown->icon->sprite = slices[i].icon;
    if (shown->tf_text) shown->tf_text->text = slices[i].text;
  }
}

int WheelView::IndexOf(std::string_view key) const {
  const auto found = std::find_if(slices.begin(), slices.end(), [&](auto& slice) { return slice.key == key; });
  return found == slices.end() ? -1 : static_cast<int>(found - slices.begin());
}

void WheelView::Spin(int index) {
  // IndexOf gives −1 for an unknown key; that ends here, without onSpinComplete.
  if (index < 0 || index >= static_cast<int>(slices.size()))
    return Log(Level::Warning, "[WheelView] no slice " + std::to_string(index));
  if (spinning) spinning->Kill();
  // With 8 slices, 5 rounds and index 3, the end is 2160 − 135 = 2025, five turns and 225; slice
  // 3, at 135, then stands at 360, the top.
  const float from = std::fmod(turned, 360.0f), to = 360 * static_cast<float>(rounds + 1) - SliceAngle() * index;
  spinning = Play(object, [this, from, to](float share) { TurnTo(from + (to - from) * share); },
                  {.seconds = seconds, .ease = Ease::outQuart, .done = [this] { onSpinComplete(); }});
}

void WheelView::Draw(Painter& painter) {
  const float radius = std::min(painter.area.size.x, painter.area.size.y) / 2;
  const Vec2 middle = painter.area.min + painter.area.size / 2.0f;
  const auto edge = [&](float degrees) {
    const float angle = glm::radians(degrees);
    return middle + radius * Vec2(std::sin(angle), std::cos(angle));
  };
  for (size_t i = 0; i < slices.size(); ++i) {
    const int steps = std::max(1, static_cast<int>(SliceAngle() / 6));
    // With 8 slices, slice 0 runs from −22.5 to 22.5 in 7 steps of about 6.4 degrees.
    const float step = SliceAngle() / static_cast<float>(steps), start = SliceAngle() * (static_cast<float>(i) - 0.5f);
    std::vector<Vec2> corners;
    for (int k = 0; k < steps; ++k)
      for (Vec2 corner : {middle, edge(start + step * k), edge(start + step * (k + 1))}) corners.push_back(corner);
    painter.Triangles(corners, {&slices[i].color, 1});
  }
}

}
