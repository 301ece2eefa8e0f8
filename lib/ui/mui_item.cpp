/*
 * Runs the life of a screen item: its transitions, its closing and reuse, and the models it
 * listens to. State changes pass through one handler, which raises the matching event and keeps a
 * popup's back button entry in step. Show and Hide cancel what is running, then start a coroutine
 * that plays tweens and settles on SHOW or HIDE. Close leaves registered items to MUIManager,
 * while others hide and then dispose of themselves. Models are subscribed only while the object is
 * active, and what they missed is made up for on return.
 */
#include "lib/ui/mui_item.h"

#include "engine/app/app.h"
#include "engine/base/promise.h"
#include "engine/ui/input.h"
#include "lib/app/android_control.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"

namespace M {

MUIItem::MUIItem() = default;  // here, not once more in the file of each screen
MUIItem::~MUIItem() = default;

Vec2 MUIItem::GuideSourcePosition() const { return Ui::ToPixel(object->ToWorld(Vec3(guideOffset, 0))); }

void MUIItem::Created() {
  rect = object->Get<Rect>();
  if (!transition.rectTrans) transition.rectTrans = rect;
  state.addStateChangeHandler({this, &MUIItem::StateChangeHandler});
}

void MUIItem::Activated() {
  const bool wasAway = state.current() == UI_STATE::HIDE || state.current() == UI_STATE::REMOVED;
  if (wasAway) state.setState(UI_STATE::NONE);  // or the models that it asks for now would count as not heard
  RefreshableDataSetActive(true);
  if (guideType == GUIDE_TYPE::KEY) GuideControl::SetGuide(guideKey, this);
}
void MUIItem::Deactivated() {
  RefreshableDataSetActive(false);
  if (transient && !registered) MObjectPool::Recycle(object);  // it would play once more when its screen comes back
}

void MUIItem::Destroyed() {
  // From here on Close and Dispose return at once.
  destroyed = true;
  ClearTransition();
}

void MUIItem::OnRecycle() {  // also when nobody has disposed it: the next row must not hear this one's models
  ClearTransition();
  ClearAllRefreshableData();
  for (auto& list : object->Below<Scroll>())  // the next use reads it from its beginning
    if (list->content && !list->As<Pager>()) list->content->pos = Vec2(0);
}

MUIItem* MUIItem::InitUI(UI_TYPE itsType, int itsDepth, bool useObjectPool) {
  // A second call keeps the first type and depth. Dispose clears the flag, so a reused item is set
  // up anew.
  if (registered) return this;
  type = itsType;
  depth = itsDepth;
  pooled = useObjectPool;
  registered = true;
  state.setState(UI_STATE::ADDED);
  return this;
}

void MUIItem::OnDimClick() {
  // With toSee at 1.5 and shown at 10, a tap at 11.4 is ignored and one at 11.5 goes back.
  if (Time::Real() >= shown + toSee) OnBack();
}

void MUIItem::OnBack() {
  const Lease<MUIItem> self(this);
  OnBackEvent();
  // A listener of the event may have closed or recycled this item already, and then the lease is
  // empty.
  if (self) Close();
}

void MUIItem::Close() {
  if (destroyed) return;
  // First of all, so that no further tap lands on the item while it fades out.
  TakeNoInput();
  if (registered)
    MUIManager::Close(this);
  else
    Hide({this, &MUIItem::Dispose});
}

void MUIItem::TakeNoInput() {
  // Asks whether a value is held, not whether it is true. Only the first call may remember it: a
  // second would store the false set below, and the item would stay deaf when shown again.
  if (!tookInput) tookInput = canvasGroup()->takes;
  canvasGroup()->takes = false;
}

void MUIItem::BeginToShow() {
  hidden = false;
  shown = Time::Real();
  if (tookInput) canvasGroup()->takes = *std::exchange(tookInput, {});
}

void MUIItem::Show(Callback<> complete) {
  BeginToShow();
  if (dim) MUIManager::showPopupDim();
  ClearTransition();
  ShowAnimationStart(routine, complete);
}

void MUIItem::ShowForce(Callback<> complete) {
  // Show skips the transition in state SHOW and only calls complete, so the item has to leave that
  // state first.
  if (state.current() == UI_STATE::SHOW) HideImmediate();
  Show(complete);
}

void MUIItem::Hide(Callback<> complete) {
  // Only Hide and HideImmediate set this. HideWithGroup leaves it alone, so it still tells whether
  // the item was hidden for its own sake.
  hidden = true;
  HideWithGroup(complete);
  if (dim) MUIManager::PlaceDim();
}

void MUIItem::HideWithGroup(Callback<> complete) {
  ClearTransition();
  // No coroutine is started while the app ends: the caller gets its answer at once, and the state
  // stays as it is.
  if (App::Quitting()) return complete();
  HideAnimation(routine, complete);
}

bool MUIItem::ShowImmediate() {
  BeginToShow();
  ClearTransition();
  object->SetActive(true);
  if (state.current() == UI_STATE::SHOW) return false;
  if (auto faded = object->Get<Group>()) faded->alpha = 1;  // hiding may have faded it out
  state.setState(UI_STATE::SHOW);
  return true;
}

void MUIItem::HideImmediate() {
  hidden = true;
  ClearTransition();
  object->SetActive(false);
  state.setState(UI_STATE::HIDE);
  if (dim) MUIManager::PlaceDim();
}

void MUIItem::StopTransition() {
  routine();
  // The cancelled coroutine holds the old token and finds it done. The next one needs a fresh
  // token, or it would count as stopped from the start.
  routine = Cancel();
}

void MUIItem::ClearTransition() {
  StopTransition();
  // The list is emptied before the first Kill, so whatever that sets off can't change the list
  // being walked.
  for (auto& tween : std::exchange(tweens, {})) tween->Kill();
}

void MUIItem::Dispose() {
  if (disposing || destroyed) return;
  // Handlers and the recycling below may lead back here, and this ends such a second call.
  disposing = true;
  ClearTransition();
  registered = dim = false;
  state.setState(UI_STATE::REMOVED);
  // After the change to REMOVED, or OnRemoveEvent would have no listeners left to tell.
  for (auto* event : {&OnAddedEvent, &OnShowEvent, &OnHideEvent, &OnRemoveEvent, &OnBackEvent}) event->Clear();
  // Last of all: a handler above may have opened the same screen and must not be given this very object.
  const bool kept = App::Quitting() || MObjectPool::Recycle(object) || pooled;
  disposing = false;
  // Reached only if the app goes on, the pool didn't take the object and the item wasn't opened as
  // a pooled one.
  if (!kept) object->Destroy();
}

void MUIItem::StateChangeHandler(State& changed) {
  // Built afresh at each change, so removing the back button entry relies on it being equal to the
  // one added: same item, same method.
  const Callback<> close(Lease<MUIItem>(this), &MUIItem::Close);
  if (type == UI_TYPE::POPUP && changed.current() == UI_STATE::ADDED) AndroidControl::AddBackButtonEvent(close);
  if (type == UI_TYPE::POPUP && changed.current() == UI_STATE::REMOVED) AndroidControl::RemoveBackButtonEvent(close);
  switch (changed.current()) {
    case UI_STATE::ADDED:
      return OnAddedEvent();
    case UI_STATE::SHOW:
      return OnShowEvent();
    case UI_STATE::HIDE:
      return OnHideEvent();
    case UI_STATE::REMOVED:
      OnRemoveEvent();
      // After the event, so its listeners still find the models registered.
      return ClearAllRefreshableData();
    default:
      return;
  }
}

Ref<Group> MUIItem::canvasGroup() {
  if (!group) group = object->Get<Group>();
  if (!group) group = object->Add<Group>();
  return group;
}

// ---------------------------------------------------------------- coming and going

namespace {

bool StartsUnseen(TRANSITION_TYPE type) {  // its first visible frame must show the prepared layout
  return type == TRANSITION_TYPE::SCALE || type == TRANSITION_TYPE::MOVE_WORLD_OFFSET || type == TRANSITION_TYPE::SIZE;
}

Ptr<Tween> Slide(Ref<Rect> rect, int axis, float end, const Motion& motion) {  // the other axis may move meanwhile
  // Read when the tween is made, not when its delay is over.
  const float start = rect->pos[axis];
  return Play(rect->object, [=](float share) { rect->pos[axis] = glm::mix(start, end, share); }, motion);
}

}

Task<> MUIItem::ShowAnimationStart(Cancel stopped, Callback<> complete) {
  if (state.current() != UI_STATE::SHOW) {
    state.setState(UI_STATE::TWEEN);
    object->SetActive(true);
    ShowAnimationTweenInit(transition);
    for (auto& other : transitionList) ShowAnimationTweenInit(other);
    // Invisible for one frame while the layout takes on its prepared start, then set back to 1
    // before the tweens begin.
    if (StartsUnseen(transition.showMotionType)) canvasGroup()->alpha = 0;
    if (transition.showMotionType == TRANSITION_TYPE::NONE || StartsUnseen(transition.showMotionType))
      co_await NextFrame();
    if (auto faded = object->Get<Group>()) faded->alpha = 1;
    ShowAnimationTween(transition);
    for (auto& other : transitionList) ShowAnimationTween(other);
    while (Moving()) co_await NextFrame();
    // ClearTransition empties the tween list, which also ends the loop above. This check keeps a
    // cancelled show from claiming SHOW over the state of its successor.
    if (stopped.Done()) co_return;
    state.setState(UI_STATE::SHOW);
  }
  if (!stopped.Done()) complete();
}

Task<> MUIItem::HideAnimation(Cancel stopped, Callback<> complete) {
  // An item already hidden or removed plays nothing, but its caller still gets complete.
  if (state.current() != UI_STATE::HIDE && state.current() != UI_STATE::REMOVED) {
    state.setState(UI_STATE::TWEEN);
    HideAnimationStart(transition);
    for (auto& other : transitionList) HideAnimationStart(other);
    while (Moving()) co_await NextFrame();
    if (stopped.Done()) co_return;
    object->SetActive(false);
    state.setState(UI_STATE::HIDE);
  }
  if (!stopped.Done()) complete();
}

bool MUIItem::Moving() {
  // Finished tweens are dropped here, so the wait lasts as long as the slowest of all the
  // rectangles.
  std::erase_if(tweens, [](auto& tween) { return !tween->Playing(); });
  return !tweens.empty();
}

void MUIItem::Add(Ptr<Tween> tween) {
  if (tween) tweens.push_back(tween);
}

Ref<Rect> MUIItem::Moved(const UITransitionData& data) const { return data.rectTrans ? data.rectTrans : rect; }

void MUIItem::ShowAnimationTweenInit(UITransitionData& data) {
  auto moved = Moved(data);
  if (!moved) return;
  Vec3& start = data.transitionStartVector;
  if (data.useStartPos) moved->object->SetLocalPos(data.startPos);
  switch (data.showMotionType) {
    case TRANSITION_TYPE::SCALE:
      // A scale of 0 on an axis becomes .01, so (0, 0, 1) starts as (.01, .01, 1). It is written
      // into the data itself, so a hide by SCALE shrinks to the same values.
      for (int axis = 0; axis < 3; ++axis)
        if (start[axis] == 0) start[axis] = .01f;
      return moved->object->SetScale(start);
    case TRANSITION_TYPE::MOVE:
      return void(moved->pos = start);
    case TRANSITION_TYPE::MOVE_X:
      return void(moved->pos.x = start.x);
    case TRANSITION_TYPE::MOVE_Y:
      return void(moved->pos.y = start.y);
    case TRANSITION_TYPE::SIZE:
      return void(moved->size = start);
    default:
      return;
  }
}

namespace {

// Towards a goal, or by an offset from where it is.
Ptr<Tween> Glide(MUIItem& item, Ref<Rect> moved, TRANSITION_TYPE type, float alpha, Vec3 goal, Vec3 offset,
                 const Motion& motion) {
  switch (type) {
    case TRANSITION_TYPE::ALPHA:
      return To(item.canvasGroup(), &Group::alpha, alpha, motion);
    case TRANSITION_TYPE::SCALE:
      return ScaleTo(moved->object, goal, motion);
    case TRANSITION_TYPE::MOVE:
      return To(moved, &Rect::pos, Vec2(goal), motion);
    case TRANSITION_TYPE::MOVE_X:
      return Slide(moved, 0, goal.x, motion);
    case TRANSITION_TYPE::MOVE_Y:
      return Slide(moved, 1, goal.y, motion);
    case TRANSITION_TYPE::MOVE_OFFSET:
      // The goal is fixed when the tween is made: from 100 an offset of 300 ends at 400.
      return To(moved, &Rect::pos, moved->pos + Vec2(offset), motion);
    case TRANSITION_TYPE::MOVE_WORLD_OFFSET:
      return MoveTo(moved->object, moved->object->Pos() + offset, motion);
    case TRANSITION_TYPE::SIZE:
      return To(moved, &Rect::size, Vec2(goal), motion);
    case TRANSITION_TYPE::NONE:
      return {};
  }
  return {};
}

}

void MUIItem::ShowAnimationTween(UITransitionData& data) {
  auto moved = Moved(data);
  if (!moved || data.showMotionType == TRANSITION_TYPE::NONE) return;
  // Has to follow the reset to 1 in ShowAnimationStart, or the fade would begin fully visible.
  if (data.showMotionType == TRANSITION_TYPE::ALPHA) canvasGroup()->alpha = data.transitionStartValue;
  // Showing goes to the end values, and the offset kinds move by the start vector. Hiding passes
  // the two the other way round.
  Add(Glide(*this, moved, data.showMotionType, data.transitionEndValue, data.transitionEndVector,
            data.transitionStartVector,
            {.seconds = data.showDuration, .delay = data.showDelay, .ease = data.showEase, .pace = Pace::Real}));
}

void MUIItem::HideAnimationStart(UITransitionData& data) {
  auto moved = Moved(data);
  if (!moved || data.hideMotionType == TRANSITION_TYPE::NONE) return;
  Add(Glide(*this, moved, data.hideMotionType, data.transitionStartValue, data.transitionStartVector,
            data.transitionEndVector,
            {.seconds = data.hideDuration, .delay = data.hideDelay, .ease = data.hideEase, .pace = Pace::Real}));
}

// ---------------------------------------------------------------- the models it shows

void MUIItem::HandleRefresh(RefreshableData<>& data, const Events& events) {
  Quietly(GetType().name, [&] { RefreshableDataHandler(data, events); });  // the model's other listeners must hear too
}

void MUIItem::Missed() {
  // Walks a copy, as the handlers may change the list. A model that changed several times is
  // reported once.
  for (const Model& model : List<Model>(models))  // whoever hears of one may ask for others
    if (model.missed) RefreshableDataHandler(*model.data, {RefreshEventData()});
}

void MUIItem::RegistRefreshableData(Ptr<RefreshableData<>> data, bool isAddictive) {
  // Comes before the search for duplicates, so registering the only model again drops it and adds
  // it anew. Null without isAddictive just clears the list.
  if (!isAddictive) ClearAllRefreshableData();
  const auto known = [&](const Model& model) { return model.data == data; };
  if (!data || std::any_of(models.begin(), models.end(), known)) return;
  const bool heard =
      object->ActiveInTree() && state.current() != UI_STATE::HIDE && state.current() != UI_STATE::REMOVED;
  // An inactive item only notes the model and its present count. The subscription follows when it
  // is activated.
  models.push_back({data, heard, data->Refreshes()});
  if (heard) data->SubscribeFirst({this, &MUIItem::HandleRefresh});
}

void MUIItem::UnregistRefreshableData(const Ptr<RefreshableData<>>& data) {
  // The argument may refer to the very entry that is erased below, so a copy keeps the model alive
  // for the unsubscribing.
  const Ptr<RefreshableData<>> held = data;
  if (std::erase_if(models, [&](const Model& model) { return model.data == held; }))
    held->UnsubscribeFirst({this, &MUIItem::HandleRefresh});
}

void MUIItem::ClearAllRefreshableData() {
  for (const Model& model : std::exchange(models, List<Model>()))
    if (model.heard) model.data->UnsubscribeFirst({this, &MUIItem::HandleRefresh});
}

void MUIItem::RefreshableDataSetActive(bool active) {
  bool hasMissed = false;
  for (auto& [data, heard, refreshes, missed] : models) {
    if (heard == active) continue;
    heard = active;
    // The count noted on going away is compared with the present one: 7 then and 9 now means
    // missed, 7 and 7 means nothing happened.
    missed = active && refreshes != data->Refreshes();
    hasMissed |= missed;
    refreshes = data->Refreshes();
    if (active)
      data->SubscribeFirst({this, &MUIItem::HandleRefresh});
    else
      data->UnsubscribeFirst({this, &MUIItem::HandleRefresh});
  }
  // Only after the loop, because a handler may register further models and so change the list that
  // the loop walks.
  if (hasMissed) Quietly(GetType().name, [&] { Missed(); });
}

}
