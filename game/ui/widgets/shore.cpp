#include "game/ui/widgets/shore.h"

#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "engine/ui/shown.h"

namespace {

constexpr float air = 40;       // between the page and the tree tops
constexpr float rising = 1500;  // units in a second
constexpr float forSun = 380, forClouds = 610, dawn = 60;

bool IsBelow(const Object& one, const Object& root) {
  const Object* here = &one;
  while (here && here != &root) here = here->Parent().Get();
  return here;
}

float LowEnd(const Shown& node) { return node.matrix[3].y - node.pivot.y * node.size.y; }
float HighEnd(const Shown& node) { return LowEnd(node) + node.size.y; }

bool LiesOnLand(const Object& one) {  // a button at the page's lower edge, alone or in a row, with its ink line
  const auto isLow = [](const Ref<Object>& node) {
    const auto rect = node->Get<Rect>();
    return rect && rect->at.max.y == 0;
  };
  const auto button = one.Above<Button>();
  return button && (isLow(button->object) || isLow(button->object->Parent()));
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

float Shore::Room() const {  // 0: nothing is shown yet
  for (auto& canvas : ShownCanvases()) {
    const auto mine = std::ranges::find(canvas.nodes, coast->object, &Shown::object);
    if (mine == canvas.nodes.end()) continue;
    const float floor = LowEnd(*mine) - coast->pos.y + foot;
    float lowest = floor + air + forClouds + dawn;
    for (auto node = canvas.nodes.end() - 1; node != mine && lowest > floor; --node) {
      if (LowEnd(*node) >= lowest || HighEnd(*node) < floor + 1) continue;
      if (!node->object || IsBelow(*node->object, *coast->object)) continue;
      const auto low = SeenDownTo(*node);
      if (low && *low < lowest && IsBelow(*node->object, *object) && !LiesOnLand(*node->object)) lowest = *low;
    }
    return std::max(lowest - floor - air, 0.f);
  }
  return 0;
}

void Shore::LateFrame() {  // a list that fills takes its room at once, and gives it back little by little
  room = std::min(Room(), room + rising * Time::RealFrame());
  land->SetActive(room > 0);
  coast->pos.y = foot + std::min(room - coast->size.y, 0.f);
  sun->alpha = std::clamp((room - forSun) / dawn, 0.f, 1.f);
  clouds->alpha = std::clamp((room - forClouds) / dawn, 0.f, 1.f);
}
