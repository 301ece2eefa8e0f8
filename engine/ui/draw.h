// What is drawn.
#pragma once
#include "engine/ui/rect.h"

namespace M {

struct Picture;  // picture/draw.h

struct Sprites {
  static std::optional<Vec2> Size(std::string_view name);                 // none: no such sprite
  static void StandIn(const std::string& name, const std::string& like);  // where nobody has drawn it
};
struct Easel;
struct Painter {  // for widgets that draw themselves: a wheel's slices, a line
  Area area;      // the widget's rectangle, about its pivot
  Easel& easel;   // easel.h: for the toolkit's own
  void Sprite(std::string_view name, Area, Color);
  void Triangles(std::span<const Vec2> corners, std::span<const Color>);
  void Strip(std::span<const Vec2> line, float width, Color);
};
struct Graphic : Component {  // shown as color × tint × the groups above
  Color color, tint;
  virtual void Draw(Painter&) {}
  FIELDS(Graphic, Component, color, tint)
};
struct Image : Graphic {
  std::string sprite;    // by name
  Ptr<Picture> picture;  // or a file, or a camera's target
  enum Fill : uint8_t { All, X, Y, Round } fill = All;
  float amount = 1, from = 0;  // Round: clockwise, `from` degrees past the top
  float rim = 0;               // a cream edge, for stickers
  Vec2 offset{0};              // scrolls the texture
  void NativeSize();
  void Draw(Painter&) override;
  NAMES(Fill, All, X, Y, Round)
  FIELDS(Image, Graphic, sprite, fill, amount, from, rim, offset)
  METHODS(Image, NativeSize)
};
ENUM(Align, lt, ct, rt, lm, cm, rm, lb, cb, rb)
struct Style {
  std::string font = "body";
  float px = 28, outline = 0, grow = 0, line = 1.3f;  // a line of ink round the letters; letters this much bolder
  Align align = Align::lm;
  bool wrap = false;
  FIELDS(Style, font, px, outline, grow, line, align, wrap)
};
struct Text : Graphic, Style {
  std::string text;
  bool rich = false;
  float fit = 0;  // px it may shrink to; 16 before it is cut
  static Vec2 Measure(const Style&, std::string_view, Vec2 room);
  static std::string Plain(std::string_view);  // players' words inside a rich text
  Vec2 Wants(Vec2 room) const;                 // its own words, with their tags
  Area Before(size_t place) const;   // where a letter begins, from the pivot: as high as the letters, without a width
  size_t Nearest(Vec2 point) const;  // the place between two letters: places count bytes of plain words
  void Draw(Painter&) override;
  FIELDS(Text, Graphic, Style, text, rich, fit)

 private:
  bool Rests(Vec2 place);  // on whole pixels, which would make it tremble while it moves
  Vec2 shownAt{0};
  double shownWhen = -1;
};
struct Flow : Component {  // places its active children in order
  int columns = 0;         // 0: one row; 1: one column; more: a grid
  Vec2 cell{0}, gap{0};
  Edges pad;
  Align align = Align::cm;
  bool stretch = false;
  FIELDS(Flow, Component, columns, cell, gap, pad, align, stretch)
};

}
