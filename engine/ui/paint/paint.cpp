/*
 * Walks the shown canvases and lets the graphics of each node paint themselves through an Easel
 * made for that node. PaintInWorld sorts the canvases that stand in the world, while PaintScreens
 * takes those of the screens on one side of order 0; both begin the Brush with their matrix and
 * flush it at the end. Nodes with a rectangle go to PaintNode. On screens, those without one go to
 * PaintModels, which paints flat shapes as triangles and leaves the others to DrawOnScreen.
 */
#include "engine/ui/paint/paint.h"

#include <glm/geometric.hpp>

#include "engine/app/app.h"
#include "engine/picture/camera.h"
#include "engine/picture/drawn.h"
#include "engine/ui/paint/brush.h"
#include "engine/ui/paint/easel.h"

namespace M {

namespace {

void PaintNode(const Shown& node, const glm::mat4* toWorld, float pixelsPerUnit) {
  if (!node.rect || node.alpha <= 0) return;
  Easel easel{.toCanvas = node.matrix, .toWorld = toWorld, .clip = node.clip};
  const glm::mat4& m = node.matrix;
  // The length of the y axis is the node's scale: at 1.5 pixels per unit, a node scaled by 2 has 3
  // pixels to its unit.
  easel.pixels = pixelsPerUnit * glm::length(Vec3(m[1]));
  easel.upright = !toWorld && m[0] == Vec4(1, 0, 0, 0) && m[1] == Vec4(0, 1, 0, 0);
  // Nothing can be drawn at a scale of zero, and a NaN fails this test as well.
  if (!(easel.pixels > 0)) return;
  // The node's origin is its pivot: with a pivot of 0.5 and a width of 200 the area runs from -100
  // to 100.
  Painter painter{{-node.pivot * node.size, node.size}, easel};
  for (Component* component : node.object->Components()) {
    Graphic* graphic = component->Running() ? component->As<Graphic>() : nullptr;
    if (!graphic) continue;
    const Color color = graphic->color * graphic->tint;
    easel.color = {color.r, color.g, color.b, color.a * node.alpha};
    if (easel.color.a > 0) Quietly(graphic->GetType().name, [&] { graphic->Draw(painter); });
  }
}

// Particles are flat: painted like a widget, sixty glowing cells are one draw call.
void PaintFlat(const Drawn& drawn, const Shown& node) {
  // The easel's matrix stays the identity, since the shape's own matrix below already leads to the
  // canvas.
  const Easel easel{.clip = node.clip, .color = {drawn.tint.r, drawn.tint.g, drawn.tint.b, drawn.tint.a * node.alpha}};
  const Vec2 white = Atlas::White();
  const auto& triangles = drawn.shape->triangles;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    Dots triangle;
    for (size_t k = i; k < i + 3; ++k) {
      const Corner& corner = drawn.shape->corners[triangles[k]];
      const Vec4 color(corner.color[0], corner.color[1], corner.color[2], corner.color[3]);
      triangle.push_back({Vec2(drawn.matrix * Vec4(corner.pos, 1)), white, color / 255.0f});
    }
    easel.Paint(Atlas::Texture(), std::move(triangle));
  }
}

void PaintModels(const Shown& node, const glm::mat4& toScreen) {
  const auto& models = OnScreen(*node.object);
  // A single model without `faces` sends them all to DrawOnScreen, so they stay together. An empty
  // list passes the test and paints nothing.
  if (std::all_of(models.begin(), models.end(), [](const Drawn* drawn) { return drawn->faces; })) {
    for (const Drawn* drawn : models) PaintFlat(*drawn, node);
    return;
  }
  // The widgets gathered so far come before these models, so they have to be drawn first or the
  // order would be lost.
  Brush::Flush();
  DrawOnScreen(*node.object, toScreen, {Ui::ToPixel(Vec3(node.clip.min, 0)), node.clip.size * Ui::Factor()},
               node.alpha);
}

}

void PaintInWorld(const Camera& camera, const View& view) {
  struct Standing {
    const ShownCanvas* canvas;
    float depth;
  };
  std::vector<Standing> standing;
  for (const ShownCanvas& canvas : ShownCanvases()) {
    if (!canvas.canvas || !canvas.canvas->world) continue;
    const Object& object = *canvas.canvas->object;
    const float depth = (view.toEye * Vec4(object.Pos(), 1)).z;
    // The layer is a bit of the camera's mask: layer 3 needs the bit worth 8. What is nearer than
    // `nearest`, or behind the eye, is left out.
    if ((camera.layers >> object.layer & 1) && depth > camera.nearest) standing.push_back({&canvas, depth});
  }
  if (standing.empty()) return;
  // The canvases' order decides first, then the farther one is painted before the nearer, as
  // see-through things need. The address settles ties, so that the comparison stays strict.
  std::sort(standing.begin(), standing.end(), [](auto& one, auto& other) {
    if (one.canvas->order != other.canvas->order) return one.canvas->order < other.canvas->order;
    return one.depth != other.depth ? one.depth > other.depth : one.canvas < other.canvas;
  });
  Brush::Begin(view.toScreen, true);
  // The matrix's second row: how far a world unit moves a point up the screen, before the division
  // by distance.
  const float up = glm::length(Vec3(view.toScreen[0][1], view.toScreen[1][1], view.toScreen[2][1]));
  for (auto& [canvas, depth] : standing) {
    const glm::mat4 toWorld = view.Upright(FromWorldCanvas(*canvas->canvas, camera));
    const float away = (view.toScreen * toWorld[3]).w;
    // With up at 2, a distance of 10, a view 1000 pixels high and a canvas scale of 0.01, a unit
    // is 2 / 10 * 500 * 0.01 = 1 pixel. The lower limit keeps the division away from zero.
    const float pixels = up / std::max(away, 1e-3f) * view.pixels.y / 2 * glm::length(Vec3(toWorld[1]));
    for (const Shown& node : canvas->nodes) PaintNode(node, &toWorld, pixels);
  }
  Brush::Flush();
}

void PaintScreens(bool behind) {
  const Vec2 size = Ui::Size();
  // The origin is the middle of the screen: at a width of 1000, x = 500 lands on 1, the right
  // edge. The column for z stays zero, so depth has no effect.
  glm::mat4 toScreen(0);
  toScreen[0][0] = 2 / size.x;
  toScreen[1][1] = 2 / size.y;
  toScreen[3][3] = 1;
  Brush::Begin(toScreen, false);
  for (const ShownCanvas& canvas : ShownCanvases()) {
    // Order -1 is painted only by the call for behind, 0 and above only by the other, so the two
    // calls share no canvas.
    if (!canvas.canvas || canvas.canvas->world || (canvas.order < 0) != behind) continue;
    for (const Shown& node : canvas.nodes) {
      if (node.rect)
        PaintNode(node, nullptr, Ui::Factor());
      else if (node.object && node.alpha > 0)
        PaintModels(node, toScreen);
    }
  }
  Brush::Flush();
}

}
