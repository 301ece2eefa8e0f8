/*
 * Works out the sizes and places of a tree of rectangles from anchors, contents and Flows.
 * Rect::Arrange starts a new pass, climbs to the topmost rectangle that a change can reach and
 * goes down from there. Layout::Settle stores what it finds in the rectangles (fitted, flow,
 * flowSize, flowPlace), and Rect::SizeIn and PlaceIn read it back. A Flow is worked out by a Grid,
 * which asks its children through Layout::Width and Height, and these build further Grids for
 * nested Flows.
 */
#include "engine/ui/layout.h"

#include <cmath>

namespace M {

namespace {

// Remembered sizes carry the number of their pass, so raising it makes them all stale without a
// visit to any rectangle.
uint32_t pass = 1;  // what contents like is asked once in each

const Rect* RectAbove(const Rect& rect) {
  auto parent = rect.object->Parent();
  return parent ? parent->Get<Rect>().Get() : nullptr;
}

bool FillsScreen(const Rect& rect) {  // the root of a screen does, whatever its members say
  auto canvas = rect.object->Get<Canvas>();
  return canvas && !canvas->world && !RectAbove(rect);
}

float Sound(float length) { return std::isfinite(length) ? length : 0; }

template <class T> const T* Used(const Rect& rect) {
  T* found = rect.object->Get<T>().Get();
  return found && found->Enabled() ? found : nullptr;
}

// A Flow gives if at least one child that takes part in it does, however deep.
bool Gives(const Rect& rect) {  // takes less width than it likes, where there is too little
  if (const Text* text = Used<Text>(rect)) return text->wrap || text->fit > 0;
  if (!Used<Flow>(rect)) return false;
  for (auto& child : rect.object->Children())
    if (const auto inner = child->Get<Rect>(); child->Active() && inner && !inner->free && Gives(*inner)) return true;
  return false;
}

struct Track {  // a column or a row of a Flow
  float size = 0, floor = 0, grow = 0;
};

// Room left over goes by grow, or evenly with stretch. Where there is too little, tracks lose in
// proportion to what they have above their floor: 100 and 50 with floors 40 and 50 in a room of
// 120 lack 30 of a slack of 60, so they become 70 and 50. Floors hold even if the tracks then
// stick out.
void Share(std::vector<Track>& tracks, float room, bool stretch) {
  float total = 0, grow = 0, slack = 0;
  for (const Track& track : tracks) {
    total += track.size;
    grow += track.grow;
    slack += track.size - track.floor;
  }
  const float over = room - total;
  if (over > 0) {
    for (Track& track : tracks) {
      if (grow > 0)
        track.size += over * track.grow / grow;
      else if (stretch)
        track.size += over / tracks.size();
    }
  } else if (slack > 0) {
    const float part = std::min(1.f, -over / slack);
    for (Track& track : tracks) track.size -= (track.size - track.floor) * part;
  }
}

float Total(const std::vector<Track>& tracks, float gap) {
  float total = tracks.empty() ? 0 : gap * (tracks.size() - 1);
  for (const Track& track : tracks) total += track.size;
  return total;
}

}

// Widths must come before Heights, and both before Place, since heights are asked for at the final
// widths.
struct Grid {  // a Flow at work: a row and a column are grids of one
  struct Item {
    Rect* rect;
    bool gives;
    Vec2 size{0};
  };
  const Flow& flow;
  std::vector<Item> items;
  std::vector<Track> columns, rows;
  float spare = 0;  // left of the first column

  Grid(const Rect& owner, const Flow& flow) : flow(flow) {
    for (auto& child : owner.object->Children()) {
      if (!child->Active()) continue;
      Rect* rect = child->Get<Rect>().Get();
      if (!rect || rect->free) continue;
      items.push_back({rect, flow.cell.x <= 0 && (rect->grow.x > 0 || Gives(*rect))});
    }
    // 0 puts all items side by side, 1 puts them below each other; -5 counts as five until Fill
    // knows the room.
    Divide(flow.columns != 0 ? std::abs(flow.columns) : items.size());
  }
  // There are no more columns than items: 7 items with 3 at most give 3 columns and (7 + 2) / 3 =
  // 3 rows. Without items both lists are empty, and the loops that divide by the number of columns
  // don't run.
  void Divide(size_t most) {
    const size_t wide = std::min(most, items.size());
    columns.assign(wide, {});
    rows.assign(wide ? (items.size() + wide - 1) / wide : 0, {});
  }
  void Fill(float inner) {  // columns=-5: five, or as many as there is room for, and these in the middle
    const float step = flow.cell.x + flow.gap.x;
    // The last column needs no gap after it, hence the added one: cells of 100 with gaps of 10 in
    // 600 give 610 / 110, so 5 columns, and half of the remaining 60 becomes spare.
    const int most = std::max(-flow.columns, static_cast<int>((inner + flow.gap.x) / step));
    Divide(most);
    spare = std::max(0.f, inner + flow.gap.x - step * static_cast<float>(most)) / 2;
  }

  void Widths(std::optional<float> room) {
    const float inner = std::max(0.f, room.value_or(0) - flow.pad.l - flow.pad.r);
    if (flow.columns < 0 && room && flow.cell.x > 0) Fill(inner);
    for (size_t i = 0; i < items.size(); ++i) {
      auto& [rect, gives, size] = items[i];
      size.x = flow.cell.x > 0 ? flow.cell.x : Layout::Width(*rect, inner);
      Widen(columns[i % columns.size()], size.x, gives ? rect->least.x : size.x, rect->grow.x);
    }
    // 1.f makes this a float subtraction; in size_t, 0 columns less 1 would wrap around.
    if (room && !(flow.cell.x > 0)) Share(columns, inner - flow.gap.x * (columns.size() - 1.f), flow.stretch);
    for (size_t i = 0; i < items.size(); ++i) {
      auto& [rect, gives, size] = items[i];
      const float track = columns[i % columns.size()].size;
      // The shared track goes back to the items: some fill it, one that gives is just cut down to
      // it, the rest keep their size. The least width wins even over the track.
      if (flow.cell.x > 0 || flow.stretch || rect->grow.x > 0)
        size.x = std::max(track, rect->least.x);
      else if (gives)
        size.x = std::max(std::min(size.x, track), rect->least.x);
    }
  }

  void Heights(std::optional<float> room) {
    const float inner = std::max(0.f, room.value_or(0) - flow.pad.t - flow.pad.b);
    for (size_t i = 0; i < items.size(); ++i) {
      auto& [rect, gives, size] = items[i];
      size.y = flow.cell.y > 0 ? flow.cell.y : Layout::Height(*rect, size.x, inner);
      // Only items that grow may be squeezed here; wrapped text needs its full height at this
      // width.
      Widen(rows[i / columns.size()], size.y, rect->grow.y > 0 ? rect->least.y : size.y, rect->grow.y);
    }
    if (room && !(flow.cell.y > 0)) Share(rows, inner - flow.gap.y * (rows.size() - 1.f), flow.stretch);
    for (size_t i = 0; i < items.size(); ++i) {
      auto& [rect, gives, size] = items[i];
      if (flow.cell.y > 0 || flow.stretch || rect->grow.y > 0)
        size.y = std::max(rows[i / columns.size()].size, rect->least.y);
    }
  }

  static void Widen(Track& track, float size, float floor, float grow) {
    track = {std::max(track.size, size), std::max(track.floor, floor), std::max(track.grow, grow)};
  }

  Vec2 Size() const {
    return {Total(columns, flow.gap.x) + flow.pad.l + flow.pad.r, Total(rows, flow.gap.y) + flow.pad.t + flow.pad.b};
  }

  // Calls `put` with each child, its size and its lower left corner inside a parent of that size.
  template <class F> void Place(Vec2 parent, F put) const {
    // align is read in rows of three: 5 gives x = 2 * .5 and y = 1 * .5, so right and middle. The
    // same parts place the grid in the parent and an item in its cell.
    const Vec2 part{static_cast<int>(flow.align) % 3 * .5f, static_cast<int>(flow.align) / 3 * .5f};
    const Vec2 over = parent - Size();
    // y points up, so the rows go down from the upper edge. If the grid is larger than the parent,
    // over is negative and it sticks out on the side away from the alignment, or on both if
    // centred.
    float top = parent.y - flow.pad.t - over.y * part.y;
    for (size_t row = 0, i = 0; row < rows.size(); top -= rows[row++].size + flow.gap.y) {
      float left = flow.pad.l + spare + over.x * part.x;
      for (size_t column = 0; column < columns.size() && i < items.size(); ++column, ++i) {
        const Vec2 size = items[i].size;
        put(*items[i].rect, size,
            Vec2(left + (columns[column].size - size.x) * part.x, top - size.y - (rows[row].size - size.y) * part.y));
        left += columns[column].size + flow.gap.x;
      }
    }
  }
};

void Layout::Begin() { ++pass; }

std::optional<float> Layout::ContentWidth(const Rect& rect) {
  // A nested Flow is asked by its parent's Grid and again at its own turn; without this the work
  // would multiply with the depth.
  if (rect.likedX == pass) return rect.liked.x;
  float width;
  if (const Text* text = Used<Text>(rect)) {
    width = text->Wants(Vec2(1e6f)).x;
  } else if (const Flow* flow = Used<Flow>(rect)) {
    Grid grid(rect, *flow);
    grid.Widths({});
    width = grid.Size().x;
  } else {
    return {};
  }
  rect.likedX = pass;
  return rect.liked.x = Sound(width);
}

std::optional<float> Layout::ContentHeight(const Rect& rect, float width) {
  // Just the height for the latest width is kept; another width measures again.
  if (rect.likedY == pass && rect.likedFor == width) return rect.liked.y;
  float height;
  if (const Text* text = Used<Text>(rect)) {
    height = text->Wants({width, 1e6f}).y;
  } else if (const Flow* flow = Used<Flow>(rect)) {
    Grid grid(rect, *flow);
    grid.Widths(width);
    grid.Heights({});
    height = grid.Size().y;
  } else {
    return {};
  }
  rect.likedY = pass;
  rect.likedFor = width;
  return rect.liked.y = Sound(height);
}

float Layout::Width(const Rect& rect, float span) {
  // A preferred width from 0 up wins over contents, and these over anchors. With anchors 0 and 1,
  // insets of 10 on both sides and size 0, a span of 300 gives 280.
  float width = rect.prefer.x;
  if (width < 0) {
    auto content = ContentWidth(rect);
    width = content ? *content : (rect.at.max.x - rect.at.min.x) * span - rect.inset.l - rect.inset.r + rect.size.x;
  }
  return std::max(Sound(width), rect.least.x);
}

float Layout::Height(const Rect& rect, float width, float span) {
  float height = rect.prefer.y;
  if (height < 0) {
    auto content = ContentHeight(rect, width);
    height = content ? *content : (rect.at.max.y - rect.at.min.y) * span - rect.inset.t - rect.inset.b + rect.size.y;
  }
  return std::max(Sound(height), rect.least.y);
}

Vec2 Layout::Size(const Rect& rect, Vec2 parent) { return rect.SizeIn(parent); }
Vec2 Layout::Place(const Rect& rect, Vec2 parent, Vec2 parentPivot) { return rect.PlaceIn(parent, parentPivot); }

// Overwrites the members of a screen's root, so whatever was set there can't keep it from filling
// the screen.
Vec2 Layout::Outer(Rect& rect) {
  if (const Rect* above = rect.Above()) return above->Size();
  if (!FillsScreen(rect)) return Vec2(0);
  rect.at.min = Vec2(0);
  rect.at.max = Vec2(1);
  rect.inset = {};
  rect.size = Vec2(0);
  rect.fitW = rect.fitH = false;
  return Ui::Size();
}

bool Layout::Settle(Rect& rect, Vec2 parent, bool flows) {
  if (!flows || rect.free) rect.flow = nullptr;
  // The order matters: the height is asked for at the width from SizeIn, which reads fitted.x. In
  // a Flow neither is needed, because flowSize wins there.
  if (!rect.flow && rect.fitW) rect.fitted.x = Width(rect, parent.x);
  if (!rect.flow && rect.fitH) rect.fitted.y = Height(rect, rect.SizeIn(parent).x, parent.y);
  const Flow* flow = Used<Flow>(rect);
  if (!flow) return false;
  const Vec2 size = rect.SizeIn(parent);
  Grid grid(rect, *flow);
  grid.Widths(size.x);
  grid.Heights(size.y);
  // The place kept is that of the child's pivot, from the parent's lower left corner: corner 10,
  // width 100 and pivot .5 give 60.
  grid.Place(size, [&](Rect& child, Vec2 childSize, Vec2 corner) {
    child.flow = &rect;
    child.flowSize = childSize;
    child.flowPlace = corner + child.at.pivot * childSize;
  });
  return true;
}

Vec2 Rect::SizeIn(Vec2 parent) const {
  if (flow) return flowSize;
  Vec2 whole = (at.max - at.min) * parent - Vec2(inset.l + inset.r, inset.t + inset.b) + size;
  if (fitW) whole.x = fitted.x;
  if (fitH) whole.y = fitted.y;
  return {Sound(whole.x), Sound(whole.y)};
}

// Tells where the pivot is, seen from the parent's pivot. In a parent 200 wide with pivot .5, a
// child with anchors 0 and 1, insets of 10 and 30, pivot .5 and pos 0 gets 10 + 160 * .5 - 100 =
// -10.
Vec2 Rect::PlaceIn(Vec2 parent, Vec2 parentPivot) const {
  if (flow) return flowPlace - parentPivot * parent;
  const Vec2 low = at.min * parent + Vec2(inset.l, inset.b), high = at.max * parent - Vec2(inset.r, inset.t);
  return low + (high - low) * at.pivot + pos - parentPivot * parent;
}

// Corrects flow as well, though const. Call it before reading that member, or a rectangle that has
// got another parent keeps the place from its old one.
const Rect* Rect::Above() const {
  const Rect* above = RectAbove(*this);
  if (flow != above || free) flow = nullptr;  // it has moved since
  return above;
}

Vec2 Rect::Size() const {
  if (FillsScreen(*this)) return Ui::Size();
  const Rect* above = Above();
  // In a Flow the size is stored already, so the climb through the parents ends here.
  return SizeIn(above && !flow ? above->Size() : Vec2(0));
}

Vec3 Rect::Place() const {
  if (FillsScreen(*this)) return {(at.pivot - .5f) * Ui::Size() + pos, z};
  const Rect* above = Above();
  return {above ? PlaceIn(above->Size(), above->at.pivot) : pos, z};
}

// Outside a Flow, pos counts one to one in the place, so the difference can be added to it. The
// Flow is set aside for that sum and then put back: the child stays where the Flow has it, and the
// new pos counts once it leaves.
void Rect::SetPlace(Vec3 to) {
  Above();
  const Rect* placed = std::exchange(flow, nullptr);
  pos += Vec2(to) - Vec2(Place());
  z = to.z;
  flow = placed;
}

Area Rect::Inner() const {
  const Vec2 whole = Size();
  return {-at.pivot * whole, whole};
}

// Starts a new pass, so it sees contents that changed after the last Arrange, and leaves the
// arranged size as it is.
Vec2 Rect::Preferred(float width) const {
  Layout::Begin();
  const Rect* above = Above();
  const Vec2 span = above ? above->Size() : Vec2(0);
  if (width < 0) width = Layout::Width(*this, span.x);
  return {width, Layout::Height(*this, width, span.y)};
}

namespace {

// Parents come first: a child needs its parent's size and the place from its Flow. A child that is
// inactive or has no Rect ends the way down, for all below it too.
void ArrangeTree(Rect& rect, Vec2 parent, bool flows) {
  const bool places = Layout::Settle(rect, parent, flows);
  const Vec2 size = Layout::Size(rect, parent);
  for (auto& child : rect.object->Children())
    if (Rect* below = child->Active() ? child->Get<Rect>().Get() : nullptr) ArrangeTree(*below, size, places);
}

}

void Rect::Arrange() {
  Layout::Begin();
  Rect* top = this;  // who stands in a Flow gets its size from there
  // What one child likes can change the tracks and so its siblings, and the size of the Flow in
  // another one further up. Cells fixed in both directions stop that, and so does a free
  // rectangle.
  for (const Rect* above; !top->free && (above = top->Above());) {
    const Flow* flows = Used<Flow>(*above);
    if (!flows || (flows->cell.x > 0 && flows->cell.y > 0)) break;
    top = const_cast<Rect*>(above);
  }
  // Below a Flow of fixed cells, flow is still set, so the size and place of that cell are kept.
  ArrangeTree(*top, Layout::Outer(*top), top->flow);
}

}
