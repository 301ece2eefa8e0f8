/*
 * Moves lists by code, asks for more data when one is pulled past an end, hands drags to an outer
 * list, fits popups to their content and slides a background. Positions are shares of the
 * scrollable way, vertically 0 at the bottom and 1 at the top; they depend on the content's size,
 * hence the calls to Arrange first. MScrollRectTween notes the allowed axes once and switches them
 * off for a lock or, if told to, a tween.
 */
#include "lib/ui/widgets/scrolling.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/draw.h"
#include "lib/core/util/number_text.h"

namespace M {

// ---------------------------------------------------------------- by code

void MScrollRectTween::Created() {
  _scrollRect = object->Get<M::Scroll>();
  if (_scrollRect) {
    // What the scroll allows now is what RestoreScrollability brings back; later changes to these
    // two are not kept.
    _wasHorizontal = _scrollRect->horizontal;
    _wasVertical = _scrollRect->vertical;
  }
}

void MScrollRectTween::Scroll(Vec2 share, Callback<> onComplete) {
  if (!_scrollRect || !_scrollRect->content) return;
  _scrollRect->content->Arrange();
  // Measured over the whole content: half a share of a content 1000 high is 500, so a moveSpeed of
  // 250 takes 2 seconds.
  const Vec2 way = (share - _scrollRect->Share()) * _scrollRect->content->Size();
  Scroll(share, glm::length(way) / moveSpeed, onComplete);
}
void MScrollRectTween::Scroll(Vec2 share, float duration, Callback<> onComplete) {
  if (!_scrollRect || !_scrollRect->content) return;
  _scrollRect->content->Arrange();
  if (_tween) _tween->Kill();
  if (disableDragWhileTweening) LockScrollability();
  const auto done = [this, onComplete] {
    // A lock set by SetScrollLock outlasts the tween.
    if (!_scrollLock) RestoreScrollability();
    onComplete();
  };
  const auto step = [this, from = _scrollRect->Share(), share](float now) {
    _scrollRect->SetShare(Between(from, share, now));
  };
  // With a duration of 0, as when the share is already reached, the list jumps and onComplete runs
  // before Scroll returns.
  if (duration > 0) return void(_tween = Play(object, step, {.seconds = duration, .ease = ease, .done = done}));
  step(1);
  done();
}

void MScrollRectTween::ScrollHorizontal(float x, Callback<> done) { Scroll({x, _scrollRect->Share().y}, done); }
void MScrollRectTween::ScrollVertical(float y, Callback<> done) { Scroll({_scrollRect->Share().x, y}, done); }
void MScrollRectTween::ScrollHorizontal(float x, float duration) { Scroll({x, _scrollRect->Share().y}, duration); }
void MScrollRectTween::ScrollVertical(float y, float duration) { Scroll({_scrollRect->Share().x, y}, duration); }

void MScrollRectTween::StopScroll() {
  if (_tween) _tween->Kill();
  if (disableDragWhileTweening) RestoreScrollability();
}

bool MScrollRectTween::Takes(Act act) const { return act == Act::BeginDrag && _scrollRect && _scrollRect->Takes(act); }
void MScrollRectTween::On(Act, const Pointer&) {  // where the player may drag meanwhile, the finger wins
  if (!disableDragWhileTweening && !_scrollLock) StopScroll();
}

namespace {
void LogStep(const char* what, Vec2 value) {
  Log(Level::Info, what + std::string("(") + ShortText(value.x) + ", " + ShortText(value.y) + ")");
}
}
void MScrollRectTween::CenterOnItem(const Rect& target, float duration) {
  const auto middle = [](const Rect& rect) {
    const Area inner = rect.Inner();
    return Vec2(rect.object->ToWorld(Vec3(inner.min + inner.size / 2.f, 0)));
  };
  const auto own = object->Get<Rect>();
  // A target 100 above the middle gives way −100; a content of 1000 in a window of 600 leaves room
  // 400, so part is −0.25 and a share of 0.5 becomes 0.75.
  const Vec2 way = middle(MaskTransform ? *MaskTransform : *own) - middle(target);
  const Vec2 room = _scrollRect->content->Size() - own->Size();
  Vec2 part(0);
  // Asks the axes noted at creation, as a lock sets the present ones to false. An axis without
  // room keeps its share, which also avoids dividing by 0.
  for (int axis : {0, 1})
    if ((axis ? _wasVertical : _wasHorizontal) && room[axis] > 0) part[axis] = way[axis] / room[axis];
  Vec2 share = _scrollRect->Share() - part;
  LogStep("Difference: ", way);
  LogStep("Normalized difference: ", part);
  LogStep("New normalized position: ", share);
  if (_scrollRect->movement != M::Scroll::Free) share = glm::clamp(share, Vec2(0), Vec2(1));
  LogStep("Clamped normalized position: ", share);
  if (Snap) return _scrollRect->SetShare(share);
  Play(object,
       [this, from = _scrollRect->Share(), share](float now) { _scrollRect->SetShare(Between(from, share, now)); },
       {.seconds = duration, .ease = ease});
}

void MScrollRectTween::SetScrollLock(bool lock) {
  _scrollLock = lock;
  if (lock)
    LockScrollability();
  else
    RestoreScrollability();
}
void MScrollRectTween::LockScrollability() { _scrollRect->horizontal = _scrollRect->vertical = false; }
void MScrollRectTween::RestoreScrollability() {
  _scrollRect->horizontal = _wasHorizontal;
  _scrollRect->vertical = _wasVertical;
}

void ShowFrom(const Ref<Object>& content, Vec2 share) {
  const auto scroll = content->Above<Scroll>();
  if (!scroll) return;
  scroll->content->Arrange();
  scroll->SetShare(share);
}
void ShowWhole(const Rect& row) {
  const auto scroll = row.object->Above<Scroll>();
  if (!scroll || !scroll->content) return;
  scroll->content->Arrange();
  const auto window = scroll->viewport ? scroll->viewport : scroll->object->Get<Rect>();
  const auto bottom = [](const Rect& rect) { return rect.object->ToWorld(Vec3(rect.Inner().min, 0)).y; };
  // How far the row's lower edge lies under the window's: 60 hidden with a room of 300 lowers a
  // share of 0.5 to 0.3. A row cut off at the top is left alone.
  const float hidden = bottom(*window) - bottom(row), room = scroll->content->Size().y - window->Size().y;
  if (hidden <= 0 || room <= 0) return;
  const Vec2 from = scroll->Share(), share(from.x, std::max(from.y - hidden / room, 0.0f));
  Play(scroll->object, [scroll, from, share](float now) { scroll->SetShare(Between(from, share, now)); },
       {.seconds = 0.2f, .ease = Ease::outQuart});
}

// ---------------------------------------------------------------- in pages

void MScrollDataLoader::LateFrame() {  // a short list moves without telling: its share stays the same
  if (!scrollRect) return;
  const Edges pulled = scrollRect->Pulled();
  // Negative for a pull at the bottom, which asks for the next data, positive at the top for the
  // previous; the bottom wins if both are pulled.
  const float now = pulled.b > 0 ? -pulled.b : pulled.t;
  // The new pull is stored even when nothing follows. An unchanged one asks for nothing, so a
  // finger held still doesn't load again once isLoading is false.
  if (std::exchange(pull, now) == now || isLoading || std::abs(now) <= threshold) return;
  Event<>& wanted = now < 0 ? onLoadNextData : onLoadPreviousData;
  // Without this, isLoading would be set with no loader to reset it.
  if (!wanted.HasTemplateCalls()) return;
  isLoading = true;
  wanted();
}

// ---------------------------------------------------------------- one inside another

void ScrollConflictManager::SetParentScrollRect(Ref<Scroll> parent) {
  ParentScrollRect = parent;
  const auto inner = object->Get<Scroll>();
  if (!inner || !parent) return;
  const auto warn = [](const char* text) { Log(Level::Warning, text); };
  if (inner->vertical && inner->horizontal)
    warn("You have added the SecondScrollRect to a scroll view that already has both directions selected");
  if (inner->vertical && !parent->horizontal) warn("The other scroll rect doesnt support scrolling horizontally");
  if (!inner->vertical && !parent->vertical) warn("The other scroll rect doesnt support scrolling vertically");
}

void ScrollConflictManager::On(Act act, const Pointer& pointer) {
  const auto inner = object->Get<Scroll>();
  if (!ParentScrollRect || ParentScrollRect == inner)  // a template that names none
    SetParentScrollRect(object->Parent() ? object->Parent()->Above<Scroll>() : nullptr);
  if (!inner || !ParentScrollRect) return;
  if (act == Act::BeginDrag) {
    const Vec2 way = glm::abs(pointer.pos - pointer.press);
    // Decided once for each drag: in a vertical list a way of (12, 5) goes to the parent, (5, 12)
    // stays, and so does a tie.
    scrollOther = inner->vertical ? way.x > way.y : way.y > way.x;
    // Switched off until EndDrag, or both lists would move under one finger.
    if (scrollOther) inner->Enable(false);
  }
  if (!scrollOther) return;
  ParentScrollRect->On(act, pointer);
  if (act != Act::EndDrag) return;
  scrollOther = false;
  inner->Enable(true);
}

// ---------------------------------------------------------------- popups around a list

void MSnug::LateFrame() {
  const auto rect = object->Get<Rect>();
  const auto list = holds ? holds->Get<Rect>() : Ref<Rect>(),
             window = list ? holds->Parent()->Get<Rect>() : Ref<Rect>();
  if (!rect || !window) return;
  // With no upper limit given, the height it has now becomes the limit.
  if (most <= 0) most = rect->size.y;
  list->Arrange();  // or what has just come in would push all others aside for a frame, and from beneath a finger
  // Keeps what surrounds the window: a height of 500 with a window of 400 and a list of 250 gives
  // 350. The lower limit may not pass the upper one, as clamp requires.
  rect->size.y = std::clamp(rect->Size().y - window->Size().y + list->Size().y, std::min(least, most), most);
}

void MFilled::LateFrame() {
  if (!list) return;
  const bool isFilled = std::ranges::any_of(list->Children(), [](auto& child) { return child->Active(); });
  if (filled) filled->SetActive(isFilled);
  if (empty) empty->SetActive(!isFilled);
}

// ---------------------------------------------------------------- without end

void ScrollBG::Activated() {
  // Starts from the present offset, not from a fixed place, each time it is activated.
  if (image)
    tween = To(image, &Image::offset, image->offset + scrollOffset,
               {.seconds = duration, .ease = Ease::linear, .loops = 0});
}
void ScrollBG::Deactivated() {
  if (tween) tween->Kill();
}

}
