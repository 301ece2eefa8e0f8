/*
 * Packs pictures into one square texture and remembers by key where each lies. Atlas::Put looks
 * for room along the upper edge of what is filled; if there is none, it draws what the brush has
 * queued and starts the page anew. A restart forgets the earlier spots, so a spot has to be used
 * before the next Put. Every page begins with a white patch under the empty key, which White
 * relies on.
 */
#include "engine/ui/paint/atlas.h"

#include "engine/picture/gpu.h"
#include "engine/ui/paint/brush.h"

namespace M {

namespace {

constexpr int gap = 1;  // or neighbours shine through at the edges

struct HashKey {
  size_t operator()(const Atlas::Key& key) const {
    size_t hash = reinterpret_cast<size_t>(key.of);
    for (uint32_t part : {key.a, key.b, key.c}) hash = (hash ^ part) * 0x9E3779B97F4A7C15u;
    return hash ^ hash >> 32;
  }
};

struct Page {
  Ptr<OnChip> texture;
  std::unordered_map<Atlas::Key, Spot, HashKey> spots;
  struct Step {
    int left, top;
  };
  std::vector<Step> steps;  // the upper edge of what is filled, from left to right

  void Start() {
    if (!texture || !texture->Lives()) texture = NewTexture();
    spots.clear();
    steps = {{0, 0}};
    glBindTexture(GL_TEXTURE_2D, texture->name);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, Atlas::side, Atlas::side, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    for (auto way : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, way, GL_LINEAR);
    for (auto way : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, way, GL_CLAMP_TO_EDGE);
    // The new storage has no defined content and Put doesn't write the gaps, so they have to be
    // cleared to transparent here.
    Empty();
    Bitmap white(4, 4);
    white.rgba.assign(white.rgba.size(), 255);
    Put({}, white);
  }

  void Empty() const {
    GLint before = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &before);
    const auto whole = NewFramebuffer();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, whole->name);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture->name, 0);
    glClearColor(0, 0, 0, 0);
    // A scissor left on would confine the clear to its rectangle.
    glDisable(GL_SCISSOR_TEST);
    glClear(GL_COLOR_BUFFER_BIT);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, static_cast<GLuint>(before));
  }

  // The lowest place that is wide enough, on top of what lies there.
  std::optional<std::pair<int, int>> Room(int width, int height) {
    size_t best = steps.size();
    // One above the highest bottom that still fits, so the strict comparison below also refuses
    // what would stick out at the top.
    int bottom = Atlas::side - height + 1;
    for (size_t i = 0; i < steps.size() && steps[i].left + width <= Atlas::side; ++i) {
      int highest = 0;
      for (size_t k = i; k < steps.size() && steps[k].left < steps[i].left + width; ++k)
        highest = std::max(highest, steps[k].top);
      if (highest < bottom) {
        bottom = highest;
        best = i;
      }
    }
    if (best == steps.size()) return {};
    const int left = steps[best].left, right = left + width;
    const auto start = steps.begin() + static_cast<ptrdiff_t>(best);
    const auto after = std::find_if(start, steps.end(), [&](const Step& step) { return step.left >= right; });
    // In a fresh page a 5 by 5 piece turns the step (0, 0) into (0, 5) and (5, 0): the rest keeps
    // the old height from x = 5 on. Read before the erase, which invalidates `after`.
    const Step rest{right, std::prev(after)->top};  // what is left of the last one beneath
    const bool ends = right == (after == steps.end() ? Atlas::side : after->left);
    const auto next = steps.erase(start, after);
    steps.insert(ends ? next : steps.insert(next, rest), {left, bottom + height});
    return std::pair(left, bottom);
  }

  std::optional<Spot> Put(const Atlas::Key& key, const Bitmap& bitmap, Vec2 shift = Vec2(0)) {
    const auto room = Room(bitmap.width + gap, bitmap.height + gap);
    if (!room) return {};
    const auto [x, y] = *room;
    glBindTexture(GL_TEXTURE_2D, texture->name);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, bitmap.width, bitmap.height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.rgba.data());
    const Vec2 from(x, y), size(bitmap.width, bitmap.height);
    return spots[key] = {from / float(Atlas::side), (from + size) / float(Atlas::side), shift};
  }
};

Page& ThePage() {
  // Never destroyed, so its destructor doesn't run at program exit.
  static Page& page = *new Page;
  if (!page.texture || !page.texture->Lives()) page.Start();
  return page;
}

}

std::optional<Spot> Atlas::Find(const Key& key) {
  Page& page = ThePage();
  auto found = page.spots.find(key);
  return found == page.spots.end() ? std::nullopt : std::optional(found->second);
}

Spot Atlas::Put(const Key& key, const Bitmap& bitmap, Vec2 shift) {
  if (auto spot = ThePage().Put(key, bitmap, shift)) return *spot;
  Brush::Flush();  // what is painted already still needs the old ones
  ThePage().Start();
  // A picture too large even for a fresh page gets an empty spot at the corner.
  return ThePage().Put(key, bitmap, shift).value_or(Spot());
}

Vec2 Atlas::White() {
  // The centre lies two texels from the patch's edges, so linear filtering meets only white.
  const Spot white = *Find({});
  return (white.from + white.to) / 2.0f;
}
uint32_t Atlas::Texture() { return ThePage().texture->name; }

}
