/*
 * Puts a small window beside its target, reckoning in pixels and ending in a world position.
 * CheckSize must come before Place, since it measures the window and the room its middle may take.
 * Place runs in SetTarget and again each late frame, so the window follows a target that moves;
 * Beside picks the spot and the limits then pull it back in.
 */
#include "lib/ui/widgets/tooltips.h"

#include "engine/app/app.h"

namespace M {

void SideWindow::CheckSize() {
  auto rect = object->Get<Rect>();
  rect->Arrange();
  const Vec2 size = rect->Size() * Ui::Factor(), screen = Device::Screen();
  half = size / 2.0f;
  // The room is for the middle, so half the window comes off at either end: a screen 1000 wide, a
  // window of 200 and 10 kept left and right give 110 to 890.
  _moveableArea.min = half + Vec2(rectOffset.l, rectOffset.t);
  _moveableArea.size = screen - size - Vec2(rectOffset.l + rectOffset.r, rectOffset.t + rectOffset.b);
}

void SideWindow::SetTarget(Ref<Object> target) {
  _targetTrans = target;
  Place();
}

// It goes to another side once, not from there to a third.
Vec2 SideWindow::Beside(Vec2 anchor, WINDOW_SIDE side, int budget) const {
  static constexpr Vec2 ways[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};
  const Vec2 there = anchor + ways[static_cast<int>(side)] * (Vec2(sideOffset) + half);
  // Place gives a budget of 2, so the call for the second side ends here and two sides that name
  // each other can't go round for ever.
  if (--budget < 1 || !isSideChangeable) return there;
  const auto goes = [](bool isOver, WINDOW_SIDE to, WINDOW_SIDE stays) { return isOver && to != stays; };
  const Vec2 low = _moveableArea.min, high = _moveableArea.Max();
  std::optional<Vec2> moved;
  if (goes(there.x < low.x, leftOverSide, WINDOW_SIDE::LEFT))
    moved = Beside(anchor, leftOverSide, budget);
  else if (goes(there.x > high.x, rightOverSide, WINDOW_SIDE::RIGHT))
    moved = Beside(anchor, rightOverSide, budget);
  // With both directions over, the sideways result is the new anchor: the shifts add up to a
  // diagonal.
  if (goes(there.y > high.y, topOverSide, WINDOW_SIDE::TOP)) return Beside(moved.value_or(anchor), topOverSide, budget);
  if (goes(there.y < low.y, buttomOverSide, WINDOW_SIDE::BUTTOM))
    return Beside(moved.value_or(anchor), buttomOverSide, budget);
  return moved.value_or(there);
}

void SideWindow::Place() {
  if (!_targetTrans) return;
  Vec2 place = Beside(Ui::ToPixel(_targetTrans->Pos()), defaultWindowSide, 2);
  const Vec2 low = _moveableArea.min, high = _moveableArea.Max();
  if (isLimitedMoveLeft && place.x < low.x)
    place.x = low.x;
  else if (isLimitedMoveRight && place.x > high.x)
    place.x = high.x;
  if (isLimitedMoveButtom && place.y < low.y)
    place.y = low.y;
  else if (isLimitedMoveTop && place.y > high.y)
    place.y = high.y;
  object->SetPos(Ui::ToWorld(place) + Vec3(0, 0, zOffset));
}

}
