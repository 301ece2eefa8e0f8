/*
 * Keeps a table of named targets and lays a pointing overlay over the screen until it is answered.
 * An entry is a function that finds its target at the moment of the call, so it may outlast the
 * target and then gives null. ShowGuide opens the overlay only if the key leads to something, and
 * the overlay looks the target up again as it follows it. An answer raises the target's event,
 * then the caller's callback, then closes the overlay if it is still there.
 */
#include "lib/ui/guide_control.h"

#include "engine/picture/draw.h"
#include "engine/ui/markup/template.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/object_control.h"

namespace M {

constinit bool GuideControl::isWayAskedFor = true;

// ---------------------------------------------------------------- targets

namespace {

Vec2 InWorld(const Ref<Camera>& camera, Vec3 place) { return camera ? Vec2(camera->ToPixel(place)) : Vec2(0); }

constinit Dict<std::string, GuideControl::Target> targets;

template <class Held> void Set(const std::string& key, const Held& target) {
  targets[key] = [target]() -> IGuideTarget* { return target.Get(); };
}

}

void MGuideSource::SetGuide(const std::string& key) {
  // With the prefix "shop_" the key "3" is registered as "shop_3". KEY takes the key as it is, and
  // NONE registers nothing.
  if (guideType != GUIDE_TYPE::NONE)
    GuideControl::SetGuide(guideType == GUIDE_TYPE::PREFIX ? guidePrefix + key : key, Lease<MGuideSource>(this));
}
void MGuideSource::Activated() {
  // A PREFIX source doesn't register here: its full key is known only when somebody calls SetGuide
  // with the rest.
  if (guideType == GUIDE_TYPE::KEY) SetGuide(guideKey);
}
Vec2 MGuideSource::GuideSourcePosition() const {
  const Vec2 place = dimention == GUIDE_DIMENTION::TWO_D
                         ? Ui::ToPixel(object->Pos())
                         : InWorld(sourceCamera ? sourceCamera : CameraControl::MainCamera(), object->Pos());
  // Added after the projection, so the offset is the same number of pixels at any distance from
  // the camera.
  return place + guideOffset;
}
Vec2 GuideData::GuideSourcePosition() const {
  constexpr Vec3 middle(0, 1.5f, 0);  // where a thumb touches it, not where it stands
  return InWorld(CameraControl::MainCamera(), transform->Pos() + middle);
}

void GuideControl::SetGuide(const std::string& key, Lease<MUIItem> target) { Set(key, target); }
void GuideControl::SetGuide(const std::string& key, Lease<MGuideSource> target) { Set(key, target); }
void GuideControl::SetGuide(const std::string& key, Ptr<GuideData> target) {
  // The captured Ptr keeps the GuideData alive until the key is set again. Once its transform is
  // gone the entry stays, but yields null.
  targets[key] = [target]() -> IGuideTarget* { return target->transform ? target.Get() : nullptr; };
}
IGuideTarget* GuideControl::GetGuide(const std::string& key) {
  const Target* found = targets.Find(key);
  return found ? (*found)() : nullptr;
}

// ---------------------------------------------------------------- the overlay

namespace {
template <class Guide>
Lease<Guide> Open(const std::string& key, const std::string& tip, Callback<> callback, float delay) {
  if (!GuideControl::GetGuide(key)) return {};
  const auto target = [key] { return GuideControl::GetGuide(key); };  // whoever stands there by then
  auto guide = MUIManager::AddUI<Guide>();
  if (guide) guide->SetData(key, tip, target, callback, delay);
  return guide;
}
}

bool GuideControl::ShowGuide(const std::string& key, const std::string& tip, Callback<> callback, float delay) {
  return bool(Open<MGuide>(key, tip, callback, delay));
}
bool GuideControl::ShowGuide(const std::string& key, const std::string& tip, GUIDE_DRAG drag, Callback<> callback,
                             float delay) {
  auto guide = Open<MGuideDrag>(key, tip, callback, delay);
  if (guide) guide->SetDrag(drag);
  return bool(guide);
}

void MGuide::SetData(const std::string& itsKey, const std::string& tip, GuideControl::Target target, Callback<> then,
                     float delay) {
  key = itsKey;
  _tip = tip;
  guideableItem = target;
  callback = then;
  Layer();
  // Without a delay the finger is placed before SetData returns. Otherwise the overlay hides
  // itself and the coroutine brings it back.
  if (delay == 0) return Place();
  HideImmediate();
  showing = MCoroutiner::StartCoroutine(ShowLater(delay));
}
Steps MGuide::ShowLater(float delay) {
  co_yield Make<MCoroutineTime>(delay);
  while (!guideableItem()) co_yield nullptr;  // its screen has closed meanwhile, and whoever asked waits for an answer
  Show();
  Place();
}

void MGuide::Place() {
  constexpr float part = 150, inWorld = 280, rim = 16;
  const auto* target = guideableItem();
  const auto* item = dynamic_cast<const MUIItem*>(target);  // framed whole, unless only a part of it is meant
  const bool isWhole = item && item->guideOffset == Vec2(0);
  isWay = dynamic_cast<const GuideData*>(target);
  since = Time::Now();
  guideTrans->size = Vec2(isWay ? inWorld : part);
  // An item of 200 by 80 gets a frame of 216 by 96. One with an offset keeps the fixed size, since
  // only a spot on it is meant.
  if (isWhole) guideTrans->size = item->RectTrans()->Size() + Vec2(rim);
  tf_tip->text = _tip.empty() ? std::string() : MLocaleManager::Get(_tip);
  tipGO->SetActive(!_tip.empty());
  Point();
}

// Popups lie above it, or nobody could answer them: it takes all taps. Only one that holds what it points at stays
// beneath.
void MGuide::Layer() {
  const auto top = MUIManager::CurrentPopup();
  const auto* target = guideableItem ? dynamic_cast<Component*>(guideableItem()) : nullptr;
  // Climbs from the target through its parents. Meeting the popup's object leaves holder set, and
  // the guide stays on top. Running out of parents leaves it null, and the guide goes just beneath
  // the popup.
  const Object* holder = target ? target->object.Get() : nullptr;
  while (top && holder && holder != top->object.Get()) holder = holder->Parent().Get();
  const bool isCovered = top && !holder;
  canvas->order = isCovered ? MUIManager::POPUP_ORDER - 1 : MUIManager::GUIDE_ORDER;
}

// The camera may go on, and what is pointed at. All else waits for a tap, so it stays within reach.
void MGuide::Point() {
  const IGuideTarget* target = guideableItem ? guideableItem() : nullptr;
  // A thing in the world that has gone counts as answered. The exchange clears isWay, so later
  // frames don't answer again.
  if (!target && std::exchange(isWay, false)) return OnClickGuide();
  if (!target) return;
  // Half of the space left over: 1000 units of width and a finger of 150 allow 425 to either side.
  // A finger larger than the screen gets 0 and stays in the middle.
  const Vec2 room = glm::max((RectTrans()->Size() - guideTrans->size) / 2.f, Vec2(0));
  const Vec2 place = glm::clamp(Ui::ToLocal(*RectTrans(), target->GuideSourcePosition()), -room, room);
  guideTrans->object->SetLocalPos(Vec3(place, 0));
  constexpr float above = 190, below = 250;  // on the pointer's inner side; up there a foe's name lies between
  // At a height of 100 the tip lies at -150, at -100 it lies at 90. It stays centred across the
  // screen.
  tipGO->SetLocalPos({0, place.y + (place.y > 0 ? -below : above), 0});
}

void MGuide::OnClickGuide() {
  // The target is looked up before anything closes, and the callback is moved out of the member,
  // so a second tap can't run it again.
  AnswerAndClose([target = guideableItem(), then = std::exchange(callback, {})] {
    if (target) target->GuideEvent()();
    then();
  });
}
void MGuide::OnClickElsewhere() {
  constexpr double surprise = 1.5;  // seconds in which a tap was meant for something else
  if (isWay && !GuideControl::isWayAskedFor && Time::Now() - since < surprise) return;
  // For a target on the screen a tap elsewhere only plays the hint. For one in the world it gives
  // up the way and still gives the caller an answer.
  if (!std::exchange(isWay, false)) return answer->Play("leap");
  ObjectControl::Unregist(key);  // nobody goes there
  OnClickGuide();
}
void MGuide::OnRecycle() {
  MUIItem::OnRecycle();
  // A waiting ShowLater would otherwise show an overlay that is already back in the pool.
  if (showing) std::exchange(showing, {})->Dispose();
  isWay = false;
  guideableItem = {};
  callback = {};
}

void MGuideDrag::SetDrag(GUIDE_DRAG drag) {
  _drag = drag;
  // Indexed by the enum's order, UP, DOWN, LEFT, RIGHT, so LEFT turns by 90. A change of that
  // order needs the same change here.
  constexpr float turns[] = {0, 180, 90, -90};
  guideImage->SetLocalTurn(FromAngles({0, 0, turns[static_cast<int>(drag)]}));
}
void MGuideDrag::OnDragGuide(const std::string& drag) {
  // The string must be the enum's own name, such as "LEFT". Drags in other directions are ignored.
  if (drag == NameOf(_drag)) OnClickGuide();
}

}
