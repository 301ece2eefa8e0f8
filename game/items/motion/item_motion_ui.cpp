/*
 * Slides a bag into view, drops queued items into it one by one and slides it out again.
 * RigidItemControl fills the queue and raises the event; the handler starts ShowMotion if the
 * state is READY, and its loop also takes what is queued while it runs. Deactivation cancels the
 * motion and empties the queue.
 */
#include "game/items/motion/item_motion_ui.h"

#include "engine/movement/physics.h"
#include "engine/sound/sound.h"
#include "game/items/motion/inven_item.h"
#include "game/items/motion/rigid_item_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/ui/mui_manager.h"

namespace {
constinit Lease<ItemMotionUI> alive;
}

Lease<ItemMotionUI> ItemMotionUI::Create() {
  // While an instance lives it is returned as it is, so its mode handler is added just once.
  if (alive) return alive;
  alive = MUIManager::AddAbsoluteUI<ItemMotionUI>("Prefab/Common/ItemMotionUI");
  if (!alive) return {};
  alive->RectTrans()->pos = alive->hidePos;
  alive->modelViewerUI->SetData();
  alive->modelViewerUI->SetOff();
  SubSceneControl::state.AddStateChangeHandler({alive, &ItemMotionUI::OnMode});
  alive->OnMode(SubSceneControl::state.Current());
  return alive;
}

void ItemMotionUI::Created() {
  MUIItem::Created();
  RigidItemControl::ContainerMotionEvent.Add({this, &ItemMotionUI::ContainerMotionHandler});
}
void ItemMotionUI::OnMode(const SCENE_MODE&) { object->SetActive(!SubSceneControl::IsWorldCovered()); }
void ItemMotionUI::Deactivated() {  // a page, or a change of place: afterwards it begins empty
  MUIItem::Deactivated();
  // The coroutine stops first, so it can't take another entry or start a new slide during the
  // reset.
  if (auto running = std::exchange(_motion, nullptr)) running->Dispose();
  if (auto tween = std::exchange(_slide, nullptr)) tween->Kill();
  _state = READY;
  RigidItemControl::ContainerMotionQueue.clear();
  RectTrans()->pos = hidePos;
  Hidden();
}

void ItemMotionUI::ContainerMotionHandler() {
  // Entries that arrive while the bag is inactive are dropped rather than played late.
  if (!object->Active()) return RigidItemControl::ContainerMotionQueue.clear();
  if (_state == READY) _motion = MCoroutiner::StartCoroutine(ShowMotion());
}

Steps ItemMotionUI::ShowMotion() {
  modelViewerUI->SetOn();
  // The bag may still be sliding out. Left running, that tween would end in Hidden and switch the
  // viewer off during the new motion.
  if (auto tween = std::exchange(_slide, nullptr)) tween->Kill();
  _state = MOTION;
  co_yield _slide = To(RectTrans(), &Rect::pos, showPos, {.seconds = containerMoveDuration, .ease = Ease::outQuart});
  const auto wait = Make<MCoroutineTime>(itemInterval);
  auto& queue = RigidItemControl::ContainerMotionQueue;
  while (!queue.empty()) {
    // Copied, because pop_front destroys the entry.
    const ItemMotionData next = queue.front();
    queue.pop_front();
    ShowItem(next);
    co_yield wait;
    // With the defaults the sound comes 0.3 s after the item appears: 0.2 s of itemInterval, then
    // this 0.1 s.
    MCoroutineTime::StartCoroutine(0.1f, [] { Sound::Play(ITEM_ADD_BAG_SOUND); });
  }
  // The last item has had only itemInterval of its fall, 0.2 s of 0.5 s by default, so the bag
  // stays until it is down.
  wait->delayTime = itemMoveDuration;
  co_yield wait;
  _state = READY;
  _slide = To(RectTrans(), &Rect::pos, hidePos,
              {.seconds = containerMoveDuration, .ease = Ease::outQuart, .done = {this, &ItemMotionUI::Hidden}});
}
void ItemMotionUI::Hidden() {
  _slide = nullptr;
  modelViewerUI->SetOff();
}

void ItemMotionUI::ShowItem(const ItemMotionData& data) {
  const auto model = InvenItem::Spawn(data.itemKey, modelViewerUI->modelContainer());
  if (!model) return;
  const Ref<Object> thing = model->object;
  thing->LayerTree(LayerNamed("Presentation"));
  thing->SetLocalTurn(FromAngles(MODEL_CONTAINER_RORATE));
  thing->SetLocalPos(startPos);
  LocalMoveTo(thing, {startPos.x, targetPos.y, startPos.z},
              {.seconds = itemMoveDuration, .ease = itemMoveEase, .done = {model, &InvenItem::Recycle}});
  // Fitted before the scale is set to zero, as the result is the size the model then grows to.
  const Vec3 scale(SizeFitter(*thing, MODEL_SIZE));
  thing->SetScale(Vec3(0));
  ScaleTo(thing, scale, {.seconds = itemScaleDuration, .ease = itemScaleEase});
}
