#include "game/ui/widgets/shore.h"

#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "engine/ui/shown.h"

namespace {

constexpr float air = 40;  // between the page and the tree tops
constexpr float forSun = 380, forClouds = 610, dawn = 60;

bool IsBelow(const Object& one, const Object& root) {
  const Object* here = &one;
  while (here && here != &root) here = here->Parent().Get();
  return here;
}

float LowEnd(const Shown& node) { return node.matrix[3].y - node.pivot.y * node.size.y; }
float HighEnd(const Shown& node) { return LowEnd(node) + node.size.y; }

bool LiesOnLand(const Object& one) {  // a button at the page's lower edge, with its ink line
  const auto button = one.Above<Button>();
  return button && button->object->Get<Rect>()->at.max.y == 0;
}

// Where what one sees of it ends: a text may fill less than its rectangle.
std::optional<float> SeenDownTo(const Shown& node) {
  const auto graphic = node.rect ? node.object->Get<Graphic>() : nullptr;
  if (!graphic || !graphic->Enabled() || graphic->color.a * node.alpha < .2f) return {};  // a shadow
  float low = LowEnd(node);
  if (const auto text = graphic->As<Text>()) {
    if (text->text.empty()) return {};
    const float free = std::max(node.size.y - text->Wants(node.size).y, 0.f);
    low += free * (1 - static_cast<float>(static_cast<int>(text->align) / 3) / 2);
  }
  return std::max(low, node.clip.min.y);
}

}

float Shore::Room() const {
  for (auto& canvas : ShownCanvases()) {
    const auto mine = std::ranges::find(canvas.nodes, coast->object, &Shown::object);
    if (mine == canvas.nodes.end()) continue;
    const float floor = LowEnd(*mine) - coast->pos.y + foot;
    float lowest = floor + air + forClouds + dawn;
    for (auto node = canvas.nodes.end() - 1; node != mine && lowest > floor; --node) {
      if (LowEnd(*node) >= lowest || HighEnd(*node) < floor + 1 || IsBelow(*node->object, *coast->object)) continue;
      const auto low = SeenDownTo(*node);
      if (low && *low < lowest && IsBelow(*node->object, *object) && !LiesOnLand(*node->object)) lowest = *low;
    }
    return lowest - floor - air;
  }
  return 0;
}

void Shore::LateFrame() {
  const float room = Room();
  land->SetActive(room > 0);
  coast->pos.y = foot + std::min(room - coast->size.y, 0.f);
  sun->alpha = std::clamp((room - forSun) / dawn, 0.f, 1.f);
  clouds->alpha = std::clamp((room - forClouds) / dawn, 0.f, 1.f);
}
