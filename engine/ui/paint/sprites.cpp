/*
 * Chooses a row of drawing instructions for a picture's name and fills its shapes into a bitmap.
 * Sprite::Named remembers what Choose finds: a row of exactly that name, or else one of the kind
 * that the beginning of the name stands for. Sprite::Draw reads the row's texts as Cuts, asks each
 * for its shape and colour, and lays them over one another in the row's order. The tables are read
 * at first use and kept, so pointers to their rows stay good.
 */
#include "engine/ui/paint/sprites.h"

#include <boost/json.hpp>
#include <charconv>
#include <cmath>

#include "engine/app/resources.h"
#include "engine/base/text.h"
#include "engine/ui/draw.h"
#include "engine/ui/markup/values.h"

namespace M {

namespace {

// Lengths are in units of the grid, so a line of 5 on 96 is about a twentieth of an icon; `light`
// and `dark` are shares for mixing.
struct IconLook {
  float grid = 96, line = 5, light = 0.42f, dark = 0.3f;
  float sticker = 5;  // only templates ask for it
  std::string toLight = "cream", toDark = "plum";
  FIELDS(IconLook, grid, line, light, dark, sticker, toLight, toDark)
};

// Each call reads the file anew into an object that isn't freed, so callers keep the result in a
// static. Without the file an empty object is read; asking it for a member throws, and the table
// stays as it was constructed.
template <class T> T& Table(std::string_view path, std::string_view member = {}) {
  T& table = *new T;
  Quietly("Sprites", [&] {
    boost::json::value read;
    FromText(read, Resources::Text(path).value_or("{}"));
    FromJson(table, member.empty() ? read : read.at(member));
  });
  return table;
}
const IconLook& TheIconLook() {
  static const auto& look = Table<IconLook>("look/tokens", "icon");
  return look;
}
using Rows = Dict<std::string, SpriteRow>;
const Rows& Kit() {
  static const auto& kit = Table<Rows>("ui/kit");
  return kit;
}
const Rows& Icons() {
  static const auto& icons = Table<Rows>("look/icons");
  return icons;
}

// FNV-1a in 32 bits. Unlike std::hash it is fixed arithmetic, so a name gets the same picture and
// colours on each device.
uint32_t Hash(std::string_view name) {
  uint32_t hash = 2166136261u;
  for (char letter : name) hash = (hash ^ static_cast<uint8_t>(letter)) * 16777619u;
  return hash;
}

// The longest beginning that the table of names knows says what kind of picture it is, or which other row has the same
// pictures. A whole name may have colours of its own: "sword clay bark".
List<std::string_view> KindOf(std::string& name) {
  static const auto& kinds = Table<Dict<std::string, std::string>>("ui/sprites");
  const std::string* kind = nullptr;
  size_t longest = 0;
  for (auto& [beginning, row] : kinds)
    if (beginning.size() > longest && name.starts_with(beginning)) {
      longest = beginning.size();
      kind = &row;
    }
  if (!kind) return {};
  // The entry is itself a beginning, so it takes the place of the old one and the search starts
  // again. The caller's name changes with it: if "foe_" leads to "enemy_", "foe_bat" goes on as
  // "enemy_bat".
  if (kinds.Has(*kind)) {
    name.replace(0, longest, *kind);
    return KindOf(name);
  }
  auto words = Markup::Split(*kind, ' ');
  // Colours belong to the whole name only; a longer name keeps just the first word, the kind.
  if (longest < name.size()) words.resize(1);
  return words;
}

Dict<std::string, std::string>& StandIns() {
  static auto& names = *new Dict<std::string, std::string>;
  return names;
}

const SpriteRow* RowNamed(const std::string& name) {
  const SpriteRow* row = Kit().Find(name);
  return row ? row : Icons().Find(name);
}

const SpriteRow* OneOfKind(const std::string& kind, const std::string& name) {
  if (auto* row = RowNamed(kind)) return row;
  const std::string lower = Lower(name);
  std::vector<const SpriteRow*> all;
  const SpriteRow* named = nullptr;
  size_t longest = 0;
  for (const Rows* rows : {&Kit(), &Icons()})
    for (auto& [rowName, row] : *rows) {
      if (row.is != kind) continue;
      all.push_back(&row);
      // "item_axe_big" matches a row "axe", but "axe_big" wins by its length. The sought name is
      // in lower case here, so a row's name must be too.
      if (rowName.size() > longest && lower.find("_" + rowName) != lower.npos) {
        longest = rowName.size();
        named = &row;
      }
    }
  if (named) return named;
  if (const std::string* like = StandIns().Find(name)) {
    // A copy, because KindOf may rewrite what it is given.
    std::string beginning = *like;
    const auto kindOfLike = KindOf(beginning);
    if (auto* row = RowNamed(kindOfLike.empty() ? *like : std::string(kindOfLike[0]))) return row;
  }
  // The hash makes the choice repeatable: 12 in its upper half picks index 2 of five rows. Adding
  // a row may change the picture of names that come this far.
  return all.empty() ? nullptr : all[(Hash(name) >> 16) % all.size()];
}

Color Mix(Color a, Color b, float share) {
  return {glm::mix(a.r, b.r, share), glm::mix(a.g, b.g, share), glm::mix(a.b, b.b, share), a.a};
}

// "a~5 10,20 30,40 …": colour a, corners rounded by 5, with the line; "a+ …" a light plane, "a- …" a dark one, both
// without it; "o a 48,48 20" a disc, "ring a 48,48 30 17" a ring.
struct Cut {
  std::string role;
  char tone = 0, kind = 'p';
  float round = 0;
  std::vector<Vec2> points;

  explicit Cut(std::string_view text) {
    auto word = [&] {
      const auto one = text.substr(0, text.find(' '));
      // The last word has no space behind it, so the step is limited to what is left.
      text.remove_prefix(std::min(one.size() + 1, text.size()));
      return one;
    };
    std::string_view head = word();
    if (head == "o" || head == "ring") {
      kind = head[0];
      head = word();
    }
    // The rounding is cut off before the sign is looked for, so a light plane with round corners
    // is written "a+~5".
    if (const size_t mark = head.find('~'); mark != head.npos) {
      std::from_chars(head.data() + mark + 1, head.data() + head.size(), round);
      head = head.substr(0, mark);
    }
    if (head.ends_with('+') || head.ends_with('-')) {
      tone = head.back();
      head.remove_suffix(1);
    }
    role = head;
    while (!text.empty()) {
      const auto pair = word();
      const size_t comma = pair.find(',');
      // A number without a comma sets x and leaves y at 0; radii come in this way.
      Vec2& point = points.emplace_back(0);
      std::from_chars(pair.data(), pair.data() + pair.size(), point.x);
      if (comma != pair.npos) std::from_chars(pair.data() + comma + 1, pair.data() + pair.size(), point.y);
    }
  }
  bool HasLine() const { return !tone && role != "ink" && role != "white"; }
  // True for a white circle in the middle that reaches the sides: "o white 48,48 48" on a size of
  // 96.
  bool IsDisc(Vec2 size) const {
    return kind == 'o' && role == "white" && points == std::vector{size / 2.0f, Vec2(size.x / 2, 0)};
  }

  Color In(const Sprite& sprite) const {
    const SpriteRow& row = *sprite.row;
    // A role other than these three isn't found, which gives a huge place; the role itself is then
    // the colour's name.
    const size_t place = std::string_view("abc").find(role);
    std::string name = role;
    // Colours from the name's own entry go first: "clay bark" sets a and b, while c still comes
    // from the row.
    if (place < sprite.own.size()) {
      name = sprite.own[place];
    } else if (place < 3) {
      const auto names = Markup::Split(place == 0 ? row.a : place == 1 ? row.b : row.c, ' ');
      // Each role looks at the hash 5 bits further on, so they don't all pick alike: for b, 70 >>
      // 5 is 2, the third of three names.
      if (!names.empty()) name = names[(sprite.colors >> place * 5) % names.size()];
    }
    const IconLook& look = TheIconLook();
    const Color base = Color::Named(name);
    if (tone == '+') return Mix(base, Color::Named(look.toLight), look.light);
    return tone == '-' ? Mix(base, Color::Named(look.toDark), look.dark) : base;
  }

  Outline Shape(const Sprite& sprite, Vec2 scale, float margin) const {
    // Rows count y from the top, bitmaps from below. On a size of 96 with a margin of 4 and a
    // scale of 2, the point 10,20 lands on 28,160.
    auto place = [&](Vec2 p) { return Vec2(p.x + margin, sprite.size.y - p.y + margin) * scale; };
    Outline outline;
    if (kind == 'p') {
      std::vector<Vec2> corners;
      for (Vec2 p : points) corners.push_back(place(p));
      outline.Polygon(corners, round * std::min(scale.x, scale.y), sprite.IsIcon() ? Outline::Soft : Outline::Arc);
    } else if (points.size() > 1) {
      const bool isRing = kind == 'r';
      // The second point's x is the radius. A third number is the height's radius for a disc, but
      // the inner radius for a ring.
      const Vec2 radius(points[1].x, isRing || points.size() < 3 ? points[1].x : points[2].x);
      outline.Oval(place(points[0]), radius * scale);
      // One negative radius makes the inner circle run the other way round, which leaves a hole
      // instead of filling it twice.
      if (isRing && points.size() > 2) outline.Oval(place(points[0]), -Vec2(points[2].x, -points[2].x) * scale);
    }
    return outline;
  }
};

std::optional<Sprite> Choose(std::string name) {
  Sprite sprite;
  if (!(sprite.row = RowNamed(name))) {
    // This may rewrite `name`, and the choice and the hash below use the new one: names that lead
    // to the same one share picture and colours.
    const auto kind = KindOf(name);
    if (kind.empty() || !(sprite.row = OneOfKind(std::string(kind[0]), name))) return {};
    sprite.colors = Hash(name);
    // The first word was the kind, the rest are colours for a, b and c.
    sprite.own.assign(kind.begin() + 1, kind.end());
  }
  sprite.size = sprite.IsIcon() ? Vec2(TheIconLook().grid) : sprite.row->size;
  if (sprite.row->draw.size() == 1) sprite.isDisc = Cut(sprite.row->draw[0]).IsDisc(sprite.size);
  return sprite;
}

}

const Sprite* Sprite::Named(std::string_view name) {
  // Names without a picture are remembered too, as empty. A map's entries don't move when others
  // are added, so the pointers handed out stay valid.
  static auto& known = *new std::map<std::string, std::optional<Sprite>, std::less<>>;
  if (name.empty()) return nullptr;
  auto found = known.find(name);
  if (found == known.end()) found = known.emplace(name, Choose(std::string(name))).first;
  return found->second ? &*found->second : nullptr;
}

// Half the line and twice the rim lie outside a shape, as in Draw: a line of 5 with a rim of 3
// needs 8.5, rounded up to 9, and one more for soft edges.
float Sprite::Overhang(float rim) const { return IsIcon() ? std::ceil(TheIconLook().line / 2 + 2 * rim) + 1 : 0; }

Bitmap Sprite::Draw(Vec2 scale, float line, float rim) const {
  const float margin = Overhang(rim);
  const Vec2 pixels = (size + 2 * margin) * scale;
  // The hundredth forgives rounding errors: 64.00001 stays 64 pixels instead of becoming 65.
  Bitmap bitmap(static_cast<int>(std::ceil(pixels.x - 0.01f)), static_cast<int>(std::ceil(pixels.y - 0.01f)));
  std::vector<Cut> cuts(row->draw.begin(), row->draw.end());
  const float ink = row->line.value_or(line), even = std::min(scale.x, scale.y);
  // The rim of all cuts goes down before any colour, or a later cut's rim would cover its
  // neighbours. It is 4 rims wider than the line because half of that falls inside.
  if (rim > 0)
    for (const Cut& cut : cuts)
      if (cut.HasLine()) {
        Outline shape = cut.Shape(*this, scale, margin), edge = shape.Line((ink + 4 * rim) * even);
        bitmap.Fill(edge.Get(), Color::Named("cream"));
        bitmap.Fill(shape.Get(), Color::Named("cream"));
      }
  for (const Cut& cut : cuts) {
    Outline shape = cut.Shape(*this, scale, margin);
    bitmap.Fill(shape.Get(), cut.In(*this));
    if (ink <= 0 || !cut.HasLine()) continue;
    // Drawn after the fill because the inner half of the line lies over it; the next cut may cover
    // both.
    Outline edge = shape.Line(ink * even);
    bitmap.Fill(edge.Get(), Color::Named("ink"));
  }
  return bitmap;
}

// Has to come before the name is first looked up, since Named keeps its first answer. A second
// call for the same name replaces the first.
void Sprites::StandIn(const std::string& name, const std::string& like) { StandIns()[name] = like; }
std::optional<Vec2> Sprites::Size(std::string_view name) {
  const Sprite* sprite = Sprite::Named(name);
  return sprite ? std::optional(sprite->size) : std::nullopt;
}

}
