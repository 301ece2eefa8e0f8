// Until the rooms next door have theirs.
#include "engine/picture/physics.h"
#include "engine/ui/draw.h"

namespace M {

// These weak definitions give way at link time to an ordinary one of the same function, and serve
// where none is linked.
[[gnu::weak]] std::optional<Vec2> Sprites::Size(std::string_view) { return Vec2(1); }
[[gnu::weak]] int LayerNamed(std::string_view name) { return name == "UI" ? 5 : 0; }
[[gnu::weak]] Vec2 Text::Measure(const Style& style, std::string_view words, Vec2) {
  return {words.size() * style.px / 2, style.px};
}


}
