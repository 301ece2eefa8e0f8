// Small windows that stand beside something and keep within the screen.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/rect.h"
#include "lib/core/object_pool.h"

namespace M {

ENUM(WINDOW_SIDE, TOP, BUTTOM, LEFT, RIGHT)

struct SideWindow : Component {
  WINDOW_SIDE defaultWindowSide = WINDOW_SIDE::TOP;
  bool isSideChangeable = false;  // near an edge it goes where that edge says; its own side: it stays
  WINDOW_SIDE leftOverSide = WINDOW_SIDE::LEFT, rightOverSide = WINDOW_SIDE::RIGHT, topOverSide = WINDOW_SIDE::TOP,
              buttomOverSide = WINDOW_SIDE::BUTTOM;
  bool isLimitedMoveLeft = false, isLimitedMoveRight = false, isLimitedMoveTop = false, isLimitedMoveButtom = false;
  float sideOffset = 0;  // pixels between it and its target
  Edges rectOffset;      // pixels that it keeps off the screen's edges
  float zOffset = 0;
  void SetTarget(Ref<Object> target);
  void LateFrame() override { Place(); }
  FIELDS(SideWindow, Component, defaultWindowSide, isSideChangeable, leftOverSide, rightOverSide, topOverSide,
         buttomOverSide, isLimitedMoveLeft, isLimitedMoveRight, isLimitedMoveTop, isLimitedMoveButtom, sideOffset,
         rectOffset, zOffset)

 protected:
  void CheckSize();

 private:
  void Place();
  Vec2 Beside(Vec2 anchor, WINDOW_SIDE, int budget) const;
  Ref<Object> _targetTrans;
  Area _moveableArea;  // of its middle
  Vec2 half{0};        // of its size
};

class MDragItemInfo : public SideWindow {  // tells of a cell while it is pressed
 public:
  template <class T> static Lease<T> Create(MObjectPool::Pattern pattern, Ref<Object> parent) {
    return MObjectPool::Spawn<T>(pattern, parent);
  }
  void Created() override { CheckSize(); }
  void Activated() override {
    object->SetScale(Vec3(0));
    Show();
  }
  void Show() { Glide(1); }
  void Hide() { Glide(0); }
  void Dispose() { MObjectPool::Recycle(Lease<Object>(object)); }
  FIELDS(MDragItemInfo, SideWindow)

 private:
  void Glide(float scale) { ScaleTo(object, Vec3(scale), {.seconds = 0.3f, .ease = Ease::outExpo}); }
};

struct MTooltipUI : SideWindow {  // measured anew for each target
  void SetTarget(Ref<Object> target) {
    CheckSize();
    SideWindow::SetTarget(target);
  }
  using SideWindow::CheckSize;
  FIELDS(MTooltipUI, SideWindow)
};

}
