/*
 * Keeps the index of one chosen panel and works out the way that brings it to the middle of the
 * window. Setup places the first panel, LetGo picks one by speed and nearness, and LateFrame
 * follows moves from elsewhere. They share `left`, the content's last known place, by which
 * LateFrame tells such moves from those made here.
 */
#include <cmath>

#include "engine/ui/input.h"

namespace M {

namespace {
constexpr float fling = 300;  // canvas units a second that turn the page before it is half over
}

List<Ref<Rect>> Pager::Panels() const {
  List<Ref<Rect>> panels;
  if (content)
    for (auto& child : content->object->Children())
      if (auto rect = child->Active() ? child->Get<Rect>() : Ref<Rect>(); rect && !rect->free) panels.push_back(rect);
  return panels;
}

Vec2 Pager::ToPanel(const Rect& panel) const {  // the way that brings it into the middle of the window
  const Area window = Window()->Inner(), inner = panel.Inner();
  const Vec2 place = Vec2(content->object->LocalPos()) + Vec2(panel.object->LocalPos()) + inner.min + inner.size / 2.f;
  const Vec2 way = window.min + window.size / 2.f - place;
  return {horizontal ? way.x : 0, vertical ? way.y : 0};
}

int Pager::Nearest() const {
  const auto panels = Panels();
  int nearest = 0;
  for (int i = 1; i < static_cast<int>(panels.size()); ++i)
    if (glm::length(ToPanel(*panels[i])) < glm::length(ToPanel(*panels[nearest]))) nearest = i;
  return nearest;
}

void Pager::Choose(int panel) {
  // Without panels the upper bound is still 0, so the clamp stays valid.
  panel = std::clamp<int>(panel, 0, std::max<int>(Panels().size(), 1) - 1);
  if (std::exchange(current, panel) != panel) onPanel(panel);
}

void Pager::Setup() {
  set = true;
  if (!content || !Window()) return;
  content->Arrange();
  const auto panels = Panels();
  if (panels.empty()) return void(current = 0);
  const int panel = std::clamp<int>(start, 0, panels.size() - 1);
  content->pos += ToPanel(*panels[panel]);
  speed = Vec2(0);
  // Otherwise the next LateFrame would take this jump for a move from elsewhere.
  left = content->pos;
  Choose(panel);
}

void Pager::FirstFrame() {
  if (!set) Setup();
}

Vec2 Pager::ToRest() const {
  const auto panels = Panels();
  return current < static_cast<int>(panels.size()) ? ToPanel(*panels[current]) : Vec2(0);
}

void Pager::LetGo() {
  const int axis = horizontal ? 0 : 1;
  const float way = axis ? speed.y : -speed.x;  // forwards: to the right or downwards
  const int nearest = Nearest();
  // At 450 units a second with panel 2 both current and nearest, 3 is chosen; if 3 is nearest
  // already, it stays 3.
  Choose(std::abs(way) > fling && nearest == current ? nearest + (way > 0 ? 1 : -1) : nearest);
  // Without this LateFrame could see a difference and choose the nearest again, undoing the fling.
  left = content->pos;
}

void Pager::LateFrame() {
  if (!content || !Window()) return;
  if (content->pos != left) Choose(Nearest());  // a finger or code has moved it
  Scroll::LateFrame();
  left = content->pos;
}

}
