// Until the rooms next door have theirs.
#include "engine/app/tween.h"
#include "engine/picture/physics.h"
#include "engine/ui/draw.h"

namespace M {

[[gnu::weak]] std::optional<Vec2> Sprites::Size(std::string_view) { return Vec2(1); }
[[gnu::weak]] int LayerNamed(std::string_view name) { return name == "UI" ? 5 : 0; }
[[gnu::weak]] Vec2 Text::Measure(const Style& style, std::string_view words, Vec2) {
  return {words.size() * style.px / 2, style.px};
}

[[gnu::weak]] Ease::Ease(Kind kind) : kind(kind) {}
[[gnu::weak]] float Ease::operator()(float share) const { return share; }

[[gnu::weak]] Vec3 Approach(Vec3 now, Vec3 goal, Vec3& speed, float smooth, float step) {
  const float omega = 2 / smooth, x = omega * step, fade = 1 / (1 + x + .48f * x * x + .235f * x * x * x);
  const Vec3 change = now - goal, pull = (speed + omega * change) * step;
  speed = (speed - omega * pull) * fade;
  return goal + (change + pull) * fade;
}

}
