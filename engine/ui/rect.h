// Where things stand.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Anchor {
  Vec2 min{.5f}, max{.5f}, pivot{.5f};  // shares of the parent, y up; templates say tl, top, fill
  FIELDS(Anchor, min, max, pivot)
};
struct Edges {
  float l = 0, t = 0, r = 0, b = 0;
  FIELDS(Edges, l, t, r, b)
};
struct Rect : Component, Placing {  // every node of a screen has one
  Anchor at;
  Edges inset;           // keeps off the edges of what the anchors span
  Vec2 pos{0}, size{0};  // size adds to what the anchors span
  float z = 0;
  Vec2 prefer{-1}, least{0}, grow{0};  // for layouts; −1: as the content likes it
  bool fitW = false, fitH = false;     // as large as the content likes it
  bool free = false;                   // a layout passes it over
  bool hits = false, clips = false;    // catches pointers; cuts off what leaves it
  Vec2 Size() const;
  Area Inner() const;                      // about the pivot
  Vec2 Preferred(float width = -1) const;  // of its text or layout
  void Arrange();                          // lay out now: sizes read afterwards are final
  Vec3 Place() const override;             // of the pivot, from the parent's pivot
  void SetPlace(Vec3) override;            // writes pos; a child of a Flow stands where that puts it
  FIELDS(Rect, Component, at, inset, pos, size, z, prefer, least, grow, fitW, fitH, free, hits, clips)

 private:
  friend struct Layout;
  const Rect* Above() const;
  Vec2 SizeIn(Vec2 parent) const;
  Vec2 PlaceIn(Vec2 parent, Vec2 parentPivot) const;
  mutable const Rect* flow = nullptr;  // the parent whose Flow has placed it last
  Vec2 flowSize{0}, flowPlace{0};      // what came out of that; the place is measured from the parent's corner
  Vec2 fitted{0};                      // the size of its content, when it is to fit
  mutable Vec2 liked{0};               // what the content likes, as long as nothing can have changed
  mutable float likedFor = 0;          // the width that the height was asked for
  mutable uint32_t likedX = 0, likedY = 0;
};
struct Canvas : Component {          // the root of a screen, or a layer of its own inside one
  std::optional<int> order;          // sorts among all canvases, however deep it lies; none: drawn in its place.
                                     // Below 0: behind the world, before cameras that clear nothing but depth
  bool world = false, faces = true;  // stands in the 3D world; turns to the camera
  FIELDS(Canvas, Component, order, world, faces)
};
struct Group : Component {
  float alpha = 1;
  bool takes = true, blocks = true;  // input below it is handled; pointers end here
  FIELDS(Group, Component, alpha, takes, blocks)
};
struct Ui {               // world: canvas units round the screen's centre
  static Vec2 design;     // 750 × 1334
  static float Factor();  // pixels per canvas unit
  static Vec2 Size();     // of the canvas: the screen's in canvas units
  static Vec3 ToWorld(Vec2 pixel, float depth = 0);
  static Vec2 ToPixel(Vec3 world), ToLocal(const Rect&, Vec2 pixel);
};

}
