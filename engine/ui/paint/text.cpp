/*
 * Lays a text into its rectangle, draws it letter by letter, and turns byte offsets into caret
 * places and points back into offsets. Drawing and both caret questions go through Place, which
 * gets its lines from SetInto, so the caret follows the text as it was shrunk or cut. The string
 * is UTF-8 while the lines count in UTF-16 units, so offsets are converted on the way in and out.
 */
#include <cmath>

#include "engine/app/app.h"
#include "engine/ui/paint/easel.h"
#include "engine/ui/paint/typeset.h"

namespace M {

namespace {

bool Fits(const Typeset& set, Vec2 room) { return set.size.x <= room.x + 0.5f && set.size.y <= room.y + 0.5f; }

// Shrinks down to `fit`, and to what can just be read before it tears a word or cuts.
Ptr<const Typeset> SetInto(const Text& text, Vec2 room) {
  // Tried in this order: the full size, smaller sizes as long as words tear or overflow, the
  // largest torn set that fits, and at last a cut with an ellipsis. With a fit of 0 or less the
  // first set is taken even if it overflows.
  auto set = Typeset::Of(text, text.text, text.rich, room.x);
  if (text.fit <= 0) return set;
  Ptr<const Typeset> torn;  // the largest that fits
  const auto isGood = [&] {
    if (!Fits(*set, room)) return false;
    if (set->isTorn && !torn) torn = set;
    return !set->isTorn;
  };
  if (isGood()) return set;
  constexpr float readable = 16;
  const float least = std::min(text.fit, readable);
  Style style = text;
  while (style.px > least) {
    // Wrapped text breaks anew at each size, so it goes down in small steps: 40, 37.7, 35.6.
    // Unwrapped text scales as a whole and jumps by its overflow: 300 wide in a room of 200 goes
    // from 30 to 20. The 1.01 keeps the loop moving.
    const float over = text.wrap ? 1.06f : std::max({set->size.x / room.x, set->size.y / room.y, 1.01f});
    style.px = std::max(least, style.px / over);
    set = Typeset::Of(style, text.text, text.rich, room.x);
    if (isGood()) return set;
  }
  if (torn) return torn;
  // A cut by bytes could land inside a tag, so rich text stays at the smallest size tried.
  if (text.rich) return set;
  auto isInside = [&](size_t at) { return at < text.text.size() && (text.text[at] & 0xC0) == 0x80; };
  size_t fits = 0, over = text.text.size();
  // Halves between a prefix that fits and one that does not, stepping back to the first byte of a
  // letter so that none is split. If no prefix fits, the ellipsis stands alone.
  while (over - fits > 1) {
    size_t middle = (fits + over) / 2;
    while (middle > fits && isInside(middle)) --middle;
    if (middle == fits) break;
    auto cut = Typeset::Of(style, text.text.substr(0, middle) + "…", false, room.x);
    if (Fits(*cut, room))
      fits = middle;
    else
      over = middle;
  }
  return Typeset::Of(style, text.text.substr(0, fits) + "…", false, room.x);
}

int UnitsOf(char byte) {  // of the letter that begins with it, as UTF-16 counts
  return (byte & 0xC0) == 0x80 ? 0 : (byte & 0xF8) == 0xF0 ? 2 : 1;
}
size_t UnitsIn(std::string_view text) {
  size_t units = 0;
  for (const char byte : text) units += UnitsOf(byte);
  return units;
}
// Continuation bytes count 0, so a letter is passed whole before it stops: 1 unit of "가b" is 3
// bytes.
size_t BytesOf(std::string_view text, size_t units) {  // that so many units take
  size_t bytes = 0;
  for (size_t passed = 0; bytes < text.size(); ++bytes)
    if ((passed += UnitsOf(text[bytes])) > units) break;
  return bytes;
}

struct Place {  // of a text's lines in its rectangle
  Ptr<const Typeset> set;
  Area area;
  Vec2 part;  // of the free room that lies to the left and above
  // The alignments run in rows of three: 5 is column 2 of row 1, which gives (1, 0.5), the right
  // edge at half height.
  Place(const Text& text, Area area)
      : set(SetInto(text, area.size)),
        area(area),
        part(static_cast<int>(text.align) % 3 * .5f, static_cast<int>(text.align) / 3 * .5f) {}
  float Top() const { return area.Max().y - (area.size.y - set->size.y) * part.y; }
  float Left(const Typeset::Line& line) const { return area.min.x + (area.size.x - line.width) * part.x; }
  // A set has at least one line, even without words, so the divisor is not zero.
  float High() const { return set->size.y / static_cast<float>(set->lines.size()); }
};

struct Writer {
  const Easel& easel;
  bool rests;

  void Write(const Typeset::Letter& letter, Vec2 at, float edge, Color color) const {
    const float fine = easel.Fineness();
    Vec2 pen = at + letter.pos;
    int quarter = 0;
    if (rests && easel.upright) {  // whole pixels up, quarters along the line
      const Vec2 middle = Device::Screen() / 2.0f, shift(easel.toCanvas[3]);
      Vec2 pixel = (pen + shift) * easel.pixels + middle;
      // An x of 10.3 becomes 41 quarters: pixel 10, quarter 1. Flooring keeps the quarter within 0
      // to 3 below zero too: −3 quarters are pixel −1, quarter 1.
      const float along = std::floor(pixel.x * 4 + 0.5f);
      quarter = static_cast<int>(along - std::floor(along / 4) * 4);
      pixel = {std::floor(along / 4), std::round(pixel.y)};
      pen = (pixel - middle) / easel.pixels - shift;
    }
    const Spot spot = letter.font->Letter(letter.glyph, letter.px * fine, quarter, edge * fine);
    const Vec2 size = (spot.to - spot.from) * float(Atlas::side) / fine;
    if (size.x * fine > 1.5f) easel.Paint(Atlas::Texture(), {pen + spot.shift / fine, size}, spot, color);
  }
};

}

Vec2 Text::Measure(const Style& style, std::string_view words, Vec2 room) {
  return Typeset::Of(style, words, false, room.x)->size;
}
// Measured at the full px, without the shrinking of SetInto.
Vec2 Text::Wants(Vec2 room) const { return Typeset::Of(*this, text, rich, room.x)->size; }

Area Text::Before(size_t place) const {
  const Place at(*this, object->Get<Rect>()->Inner());
  const size_t unit = UnitsIn(std::string_view(text).substr(0, place));
  auto line = at.set->lines.end() - 1;
  while (line != at.set->lines.begin() && line->place > unit) --line;
  float pen = line->end;
  size_t next = std::string::npos;
  // Letters lie in the order they are seen, not read, so the smallest place from the caret on has
  // to be searched for.
  for (auto& letter : line->letters)
    if (letter.place >= unit && letter.place < next) {
      next = letter.place;
      pen = letter.begins;
    }
  const float middle = at.Top() - at.High() * (static_cast<float>(line - at.set->lines.begin()) + .5f);
  const float high = at.High() / this->line;
  return {{std::min(at.Left(*line) + pen, at.area.Max().x), middle - high / 2}, {0, high}};
}

size_t Text::Nearest(Vec2 point) const {
  const Place at(*this, object->Get<Rect>()->Inner());
  const auto& lines = at.set->lines;
  // A point above the first line would give a negative number, which size_t cannot hold.
  const auto row = std::clamp<size_t>(std::max((at.Top() - point.y) / at.High(), 0.f), 0, lines.size() - 1);
  const auto& line = lines[row];
  size_t nearest = 0;
  float least = 1e9f;
  const auto offer = [&](size_t place, float pen) {
    const float away = std::abs(at.Left(line) + pen - point.x);
    if (away < least) {
      least = away;
      nearest = place;
    }
  };
  for (auto& letter : line.letters) offer(BytesOf(text, letter.place), letter.begins);
  // In "ab\ncd" the second line begins at byte 3, so the first one offers 2, before the newline;
  // the last line offers 5, the text's end.
  const size_t end = row + 1 < lines.size() ? BytesOf(text, lines[row + 1].place) : text.size() + 1;
  if (end > text.size() || text[end - 1] == '\n') offer(end - 1, line.end);  // else it goes on in the next line
  return nearest;
}

// Each call renews both remembered values, so ask once per drawing.
bool Text::Rests(Vec2 place) {
  constexpr double justNow = 0.1;
  const double now = Time::Now(), before = std::exchange(shownWhen, now);
  return std::exchange(shownAt, place) == place || before < 0 || now - before > justNow;
}

void Text::Draw(Painter& painter) {
  if (text.empty() || !(px > 0)) return;
  const Place place(*this, painter.area);
  const Writer writer{painter.easel, Rests(Vec2(painter.easel.toCanvas[3]))};
  Easel& easel = painter.easel;
  const Vec4 own = easel.color;
  // Dividing by the text's own alpha leaves what was laid on from outside: 0.4 with a color.a of
  // 0.8 gives 0.5.
  const Vec4 tinted(tint.r, tint.g, tint.b, color.a > 0 ? own.a / color.a : 0);  // for words with a colour of their own
  auto write = [&](float edge, bool isInk) {
    for (auto& line : place.set->lines) {
      const Vec2 at(place.Left(line), place.Top());
      for (auto& letter : line.letters) {
        easel.color = isInk ? Vec4(1, 1, 1, own.a) : letter.color ? tinted : own;
        writer.Write(letter, at, edge, isInk ? Color::Named("ink") : letter.color.value_or(Color()));
      }
    }
  };
  if (outline > 0) write((outline + grow) / 2, true);  // behind all letters, or it cuts into its neighbours
  write(grow / 2, false);
}

}
