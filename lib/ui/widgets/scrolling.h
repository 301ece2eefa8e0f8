// What stands beside a Scroll: scrolling by code, lists that come in pages, a list inside a pager.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/input.h"

namespace M {

struct Image;

struct MScrollRectTween : Component, PointerUser {
  Ease ease;
  float moveSpeed = 5000;  // canvas units a second, where no duration is given
  bool disableDragWhileTweening = true, Snap = false;
  Ref<Rect> MaskTransform;  // whose middle CenterOnItem aims at; none: the window
  void Scroll(Vec2 share, Callback<> onComplete = {}), Scroll(Vec2 share, float duration, Callback<> onComplete = {});
  void ScrollHorizontal(float x, Callback<> onComplete = {}), ScrollVertical(float y, Callback<> onComplete = {});
  void ScrollHorizontal(float x, float duration), ScrollVertical(float y, float duration);
  void ScrollToLeft(Callback<> done = {}) { ScrollHorizontal(0, done); }
  void ScrollToRight(Callback<> done = {}) { ScrollHorizontal(1, done); }
  void ScrollToTop(Callback<> done = {}) { ScrollVertical(1, done); }
  void ScrollToBottom(Callback<> done = {}) { ScrollVertical(0, done); }
  void StopScroll();
  void CenterOnItem(const Rect& target, float duration);
  bool ScrollLock() const { return _scrollLock; }
  void SetScrollLock(bool);
  void LockScrollability(), RestoreScrollability();
  void Created() override;
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;
  FIELDS(MScrollRectTween, Component, ease, moveSpeed, disableDragWhileTweening, Snap, MaskTransform)

 private:
  Ref<M::Scroll> _scrollRect;
  bool _wasHorizontal = false, _wasVertical = false, _scrollLock = false;
  Ptr<Tween> _tween;
};

void ShowFrom(const Ref<Object>& content, Vec2 share = {0, 1});  // a list that has just been filled: its beginning
void ShowWhole(const Rect& row);  // one that has grown: its list moves until nothing of it is cut off below

struct MScrollDataLoader : Component {  // pulled past an end, a list asks once for more
  Event<> onLoadPreviousData, onLoadNextData;
  float threshold = 10;  // canvas units
  Ref<Scroll> scrollRect;
  void LoadComplete() { isLoading = false; }
  void LateFrame() override;
  void Deactivated() override { LoadComplete(); }  // no answer reaches a screen that has closed
  FIELDS(MScrollDataLoader, Component, onLoadPreviousData, onLoadNextData, threshold, scrollRect)
  METHODS(MScrollDataLoader, LoadComplete)

 private:
  bool isLoading = false;
  float pull = 0;  // past the end; below 0: past the last row
};

struct ScrollConflictManager : Component, PointerUser {  // named behind the Scroll that lies inside another one
  Ref<Scroll> ParentScrollRect;                  // gets the drags across this one's direction; none: the next one above
  void SetParentScrollRect(Ref<Scroll> parent);  // warns of one that doesn't move across this one
  bool Takes(Act act) const override { return act == Act::BeginDrag || act == Act::Drag || act == Act::EndDrag; }
  void On(Act, const Pointer&) override;
  FIELDS(ScrollConflictManager, Component, ParentScrollRect)

 private:
  bool scrollOther = false;
};

struct MSnug : Component {  // a popup no higher than what its list holds; its size in the template is the most
  Ref<Object> holds;        // the list's content
  float least = 0;          // its height with nothing to show
  void LateFrame() override;
  FIELDS(MSnug, Component, holds, least)

 private:
  float most = 0;
};

struct MFilled : Component {        // a heading only above something, a kind word in place of nothing
  Ref<Object> list, filled, empty;  // what shows with the list, and what without it; either may lack
  void LateFrame() override;
  FIELDS(MFilled, Component, list, filled, empty)
};

struct ScrollBG : Component {  // an endless background
  Ref<Image> image;
  Vec2 scrollOffset{0};  // of its texture, each time round
  float duration = 1;
  void Activated() override, Deactivated() override;
  FIELDS(ScrollBG, Component, image, scrollOffset, duration)

 private:
  Ptr<Tween> tween;
};

}
