// What a finger takes along: floating buttons, and cells dragged out of their list.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/input.h"

namespace M {

class MDragItemInfo;

struct MDragItem : Component, PointerUser {  // tapped, or dragged
  enum STATE { NONE, PRESS, DRAG } state = NONE;
  float minimumDragLength = 8;  // pixels, along an axis
  Ref<Object> interactiveArea;  // shown while it is dragged
  bool moveSelf = false;
  Event<> onClick;
  Event<Vec2> onDrag;  // where the finger is
  void Created() override;
  bool Takes(Act act) const override { return act == Act::Down || act == Act::Up || act == Act::Drag; }
  bool AtOnce() const override { return true; }
  void On(Act, const Pointer&) override;
  FIELDS(MDragItem, Component, minimumDragLength, interactiveArea, moveSelf, onClick, onDrag)

 protected:
  virtual void Pressed() {}
  virtual void Dropped(Vec2) { ShowArea(false); }
  void ShowArea(bool);
};

struct MDragAnchorItem : MDragItem {  // glides to the nearest corner of the screen when it is let go
  Vec2 anchorOffset{50, 50};          // pixels
  MDragAnchorItem() { moveSelf = true; }
  FIELDS(MDragAnchorItem, MDragItem, anchorOffset)

 protected:
  void Pressed() override;
  void Dropped(Vec2) override;

 private:
  Ptr<Tween> _tweener;
};

// A cell that is tapped, scrolls its list, or has a copy of itself dragged out of it.
struct MScrollDragItem : Component, PointerUser {
  enum STATE { NONE, PRESS, SCROLL, DRAG } state = NONE;
  enum SCROLL_AXIS : int { AXSIS_X, AXSIS_Y } scrollAxsis = AXSIS_X;  // along which the list scrolls
  float minimumDragLength = 8;
  Vec3 dragItemOffset{0};  // of the copy, from the finger
  float dragItemScale = 1.2f;
  bool isHideInfoWithScroll = false;

  virtual Ref<Object> dragItemTrans() = 0;            // makes the copy
  virtual Lease<MDragItemInfo> infoItemWindow() = 0;  // none: there is nothing to tell
  virtual void OnClickItem() = 0, HideItem() = 0, ShowItem() = 0;

  void SetScrollRect(Ref<Scroll> scrollRect) { _scrollRect = scrollRect; }
  void DragStart(Vec2 position), DragStop(), ShowItemInfo(), HideItemInfo(), DragitemShakeStart(), DragitemShakeStop();
  Ref<Object> DragItemObject() const { return _dragItem; }
  Lease<MDragItemInfo> DragItemInfo() const { return _dragItemInfo; }
  bool Takes(Act) const override { return true; }
  bool AtOnce() const override { return true; }
  void On(Act, const Pointer&) override;
  void Deactivated() override;
  NAMES(SCROLL_AXIS, AXSIS_X, AXSIS_Y)
  FIELDS(MScrollDragItem, Component, scrollAxsis, minimumDragLength, dragItemOffset, dragItemScale,
         isHideInfoWithScroll)

 private:
  void Decide(const Pointer&), PlaceCopy(Vec2 position), PassOn(Act, const Pointer&);
  Ref<Object> _dragItem;
  Lease<MDragItemInfo> _dragItemInfo;
  Ref<Scroll> _scrollRect;
  Ptr<Tween> _dragItemShakeTween;
};

struct MPositionSync : Component, PointerUser {  // while it is dragged, others go along
  Ref<Rect> sourceTrans;
  List<Ref<Rect>> syncTrans;
  bool Takes(Act act) const override { return act == Act::BeginDrag || act == Act::Drag || act == Act::EndDrag; }
  void On(Act, const Pointer&) override;
  void LateFrame() override;
  FIELDS(MPositionSync, Component, sourceTrans, syncTrans)

 private:
  bool _isSync = false;
};

}
