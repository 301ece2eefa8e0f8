/*
 * Turns finger events into taps and drags for floating buttons and list cells, and lets rects
 * follow a dragged one. An item's state goes to PRESS on Down, leaves it once the finger has gone
 * minimumDragLength along an axis, and ends at NONE. A cell has one state more, since the axis
 * decides between scrolling its list and dragging a copy. The list hears the beginning and end of
 * a drag either way, but its moves only in SCROLL.
 */
#include "lib/ui/widgets/drag_items.h"

#include "engine/app/app.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/tooltips.h"

namespace M {

namespace {
bool IsFar(float way, float least) { return std::abs(way) >= least; }
// Empties the handle before Kill, so a second Stop finds nothing to end.
void Stop(Ptr<Tween>& tween) {
  if (auto running = std::exchange(tween, {})) running->Kill();
}
}

void MDragItem::Created() {
  if (!interactiveArea) Log(Level::Error, "[" + std::string(GetType().name) + "] interactiveArea is missing");
  ShowArea(false);
}
void MDragItem::ShowArea(bool show) {
  if (interactiveArea) interactiveArea->SetActive(show);
}
void MDragItem::On(Act act, const Pointer& pointer) {
  if (act == Act::Down) {
    state = PRESS;
    return Pressed();
  }
  if (act == Act::Up) {
    // Cleared before the callbacks run, so a handler already sees NONE; a cancelled press does
    // nothing.
    const STATE before = std::exchange(state, NONE);
    if (before == DRAG) return Dropped(pointer.pos);
    if (before == PRESS && !pointer.cancelled) onClick();
    return;
  }
  const Vec2 way = pointer.pos - pointer.press;
  // Each axis is tested alone: with a minimum of 8, a way of (6, 6) is still a press, (8, 0) is a
  // drag.
  if (state == PRESS && (IsFar(way.x, minimumDragLength) || IsFar(way.y, minimumDragLength))) {
    state = DRAG;
    ShowArea(true);
  }
  if (state != DRAG) return;
  if (moveSelf) object->SetPos(Ui::ToWorld(pointer.pos));
  onDrag(pointer.pos);
}

// A glide still running would pull the button away from the finger.
void MDragAnchorItem::Pressed() { Stop(_tweener); }
void MDragAnchorItem::Dropped(Vec2 place) {
  const Vec2 screen = Device::Screen();
  Vec2 corner = anchorOffset;
  // On a screen of 1080 by 1920 with offsets of 50, a drop at (700, 300) ends at (1030, 50).
  for (int axis : {0, 1})
    if (place[axis] > std::floor(screen[axis] / 2)) corner[axis] = screen[axis] - anchorOffset[axis];
  _tweener = MoveTo(object, Ui::ToWorld(corner), {.seconds = 0.5f, .ease = Ease::outQuart});
  ShowArea(false);
}

// ---------------------------------------------------------------- cells

void MScrollDragItem::PassOn(Act act, const Pointer& pointer) {
  if (_scrollRect) _scrollRect->On(act, pointer);
}

void MScrollDragItem::On(Act act, const Pointer& pointer) {
  switch (act) {
    case Act::Down:
      state = PRESS;
      return ShowItemInfo();
    case Act::BeginDrag:
      MUIManager::CurrentDragItem = object;
      return PassOn(act, pointer);
    case Act::Drag:
      if (state == PRESS) return Decide(pointer);
      if (state == SCROLL) return PassOn(act, pointer);
      if (state == DRAG) PlaceCopy(pointer.pos);
      return;
    case Act::EndDrag:
      MUIManager::CurrentDragItem = {};
      return PassOn(act, pointer);
    case Act::Up:
      if (state == DRAG) DragStop();
      // A press survives Up because Click must still find it; after a scroll or drag, Click finds
      // NONE and does nothing.
      if (state != PRESS) state = NONE;
      return HideItemInfo();
    case Act::Click:
      if (std::exchange(state, NONE) == PRESS) OnClickItem();
  }
}

void MScrollDragItem::Decide(const Pointer& pointer) {
  const int along = scrollAxsis == AXSIS_Y;
  const Vec2 way = pointer.pos - pointer.press;
  // The list's own axis is asked first: if it scrolls along y, a way of (10, 9) scrolls and (10,
  // 3) drags a copy.
  if (IsFar(way[along], minimumDragLength)) {
    state = SCROLL;
    if (isHideInfoWithScroll) HideItemInfo();
  } else if (IsFar(way[1 - along], minimumDragLength)) {
    DragStart(pointer.pos);
    state = DRAG;
  }
}

void MScrollDragItem::ShowItemInfo() {
  if ((_dragItemInfo = infoItemWindow())) _dragItemInfo->SetTarget(object);
}
void MScrollDragItem::HideItemInfo() {
  // The lease is taken out first, so a scroll and the later Up can both call this.
  if (auto window = std::exchange(_dragItemInfo, {})) window->Dispose();
}

void MScrollDragItem::PlaceCopy(Vec2 position) {
  if (_dragItem) _dragItem->SetPos(Ui::ToWorld(position + Vec2(dragItemOffset), dragItemOffset.z));
}
void MScrollDragItem::DragStart(Vec2 position) {
  HideItem();
  _dragItem = dragItemTrans();
  _dragItem->SetParent(MUIManager::Instance()->UISafeAreaTrans->object);
  PlaceCopy(position);
  ScaleTo(_dragItem, _dragItem->Scale() * dragItemScale, {.seconds = 1, .ease = Ease::outElastic});
  // The info window was opened for the cell on Down; from here the copy is its target.
  if (_dragItemInfo) _dragItemInfo->SetTarget(_dragItem);
}
void MScrollDragItem::DragStop() {
  ShowItem();
  if (auto copy = std::exchange(_dragItem, {})) copy->Destroy();
}
void MScrollDragItem::DragitemShakeStart() {
  Stop(_dragItemShakeTween);
  if (_dragItem)
    _dragItemShakeTween = ShakeTurn(_dragItem, {.power = {0, 0, 12}, .vibrato = 8, .randomness = 90, .fade = false},
                                    {.seconds = 1, .loops = 0});
}
void MScrollDragItem::DragitemShakeStop() {
  Stop(_dragItemShakeTween);
  // The shake may be cut at any angle, so the copy is set upright.
  if (_dragItem) _dragItem->SetLocalTurn(FromAngles(Vec3(0)));
}
void MScrollDragItem::Deactivated() {  // its finger is lost
  if (state == DRAG) DragStop();
  state = NONE;
  HideItemInfo();
}

void MPositionSync::On(Act act, const Pointer&) {
  if (act != Act::Drag) _isSync = act == Act::BeginDrag;
}
void MPositionSync::LateFrame() {
  if (!_isSync || !sourceTrans) return;
  for (auto& rect : syncTrans)
    if (rect) rect->pos = sourceTrans->pos;
}

}
