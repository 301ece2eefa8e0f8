/*
 * Plays the motions of gained and spent items as coroutines that start one pooled model per
 * INTERVAL. Gained items pass from Create to RigidItemCreate, where RigidbodyItem takes over the
 * flight and, if asked, reports back through AddCollectItemMotion, which queues them for the bag.
 * Spent items are flown and recycled by Use itself. lastRigidMotionTime links the flights to
 * whoever waits for them.
 */
#include "game/items/motion/rigid_item_control.h"

#include "engine/sound/sound.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/items/motion/inven_item.h"
#include "game/items/motion/item_motion_ui.h"
#include "game/items/motion/rigidbody_item.h"
#include "game/progress/reward/reward_control.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/time_control.h"
#include "lib/core/util/transform.h"
#include "lib/presentation/camera/camera_control.h"

using Control = RigidItemControl;

// Zero lies in the past, so a wait ends at once when nothing has flown yet.
constinit int64_t Control::lastRigidMotionTime = 0;
std::deque<ItemMotionData> Control::ContainerMotionQueue;
constinit Event<> Control::ContainerMotionEvent;

namespace {

Ptr<Material> ObjectMaterial() { return Material::Named(InvenItem::OBJECT_MATERIAL); }

// What flies: a currency does not.
Ptr<ItemAssetData> Thing(const std::string& key) {
  // Null for an unknown key as well as for a currency, so callers need a single check.
  const auto row = ItemAssetData::GetData(key);
  return row && row->category != InventoryControl::PROPERTY ? row : nullptr;
}

}

// ---------------------------------------------------------------- gained

Ptr<MCoroutine> Control::AddRigidItemMotion(const Items& items, Vec3 position, Target target, Vec3 targetOffset,
                                            bool withContainerMotion) {
  // The bag listens to ContainerMotionEvent, so it has to exist before the first item lands.
  if (withContainerMotion) ItemMotionUI::Create();
  return MCoroutiner::StartCoroutine(Create(items, position, target, targetOffset, withContainerMotion));
}
Ptr<MCoroutine> Control::AddRigidItemMotion(const std::string& itemKey, int count, Vec3 position, Target target,
                                            Vec3 targetOffset, bool withContainerMotion) {
  return AddRigidItemMotion({{itemKey, count}}, position, target, targetOffset, withContainerMotion);
}

// The items are taken by value because the coroutine outlives the call; a reference to the
// caller's dictionary could dangle after the first co_yield.
Steps Control::Create(Items items, Vec3 position, Target target, Vec3 targetOffset, bool withContainerMotion) {
  const auto wait = Make<MCoroutineTime>(INTERVAL);
  for (auto& [key, count] : items) {
    const auto row = Thing(key);
    if (!row) continue;
    // A count of 3 gives three models, started 0.1 s apart.
    for (int i = 0; i < count; ++i) {
      RigidItemCreate(key, position, target, targetOffset, withContainerMotion);
      co_yield wait;
    }
    // Once per key, whatever the count, and after the last piece has started, not after it has
    // landed.
    if (row->category == ItemInfoControl::DECO) RewardControl::ShowAddItemResultUI(row);
  }
}

void Control::RigidItemCreate(const std::string& itemKey, Vec3 position, const Target& target, Vec3 targetOffset,
                              bool withContainerMotion) {
  if (!target) return;  // it has left the place meanwhile
  const auto model = InvenItem::Spawn(itemKey);
  if (!model) return;
  model->SetMaterial(ObjectMaterial());
  model->object->LayerTree(LayerNamed("Default"));
  // A pooled model may still carry the component from an earlier flight, so it is added only when
  // absent.
  auto flying = model->object->Get<RigidbodyItem>();
  if (!flying) flying = model->object->Add<RigidbodyItem>();
  auto split = [] { return Random::Real(-SPLIT_RANGE, SPLIT_RANGE); };
  // Each axis shifts by up to 0.25 either way, so pieces from one position don't all start in the
  // same spot.
  const Vec3 start = position + Vec3(split(), split(), split());
  const int64_t lands = flying->SetData(itemKey, target, targetOffset, start, CREATE_FORCE, withContainerMotion);
  // The maximum is kept because a piece with a shorter flight may start later and still land
  // sooner.
  lastRigidMotionTime = std::max(lastRigidMotionTime, lands);
}

// The landing time is read again at each step, so pieces started during the wait prolong it.
Steps Control::WaitRigidItemCollectMotion() {
  while (TimeControl::ServerUTCTime() < lastRigidMotionTime) co_yield nullptr;
}

// ---------------------------------------------------------------- into the bag

void Control::AddCollectItemMotion(const std::string& itemKey, ItemMotionData::TYPE type, Vec3 startPos,
                                   List<Vec3> path) {
  AddCollectItemMotion({{itemKey, 1}}, type, startPos, path);
}
void Control::AddCollectItemMotion(const Items& items, ItemMotionData::TYPE type, Vec3 startPos,
                                   const List<Vec3>& path) {
  for (auto& [key, count] : items)
    for (int i = 0; i < count; ++i) ContainerMotionQueue.push_back({type, key, startPos, path});
  // Raised after the whole batch is queued, so the listener finds every piece at its first look.
  ContainerMotionEvent();
}

// ---------------------------------------------------------------- spent

Ptr<MCoroutine> Control::UseItemMotion(const Items& stackable, const List<std::string>& ids, float targetHeight) {
  return MCoroutiner::StartCoroutine(Use(stackable, ids, targetHeight));
}
Steps Control::Use(Items stackable, List<std::string> ids, float targetHeight) {
  co_yield Use(stackable, targetHeight);
  // Ids become counts per key to share the other motion: two ids of the same key give a count of
  // 2, and an id that isn't found adds nothing.
  Items single;
  for (const std::string& id : ids)
    if (const auto item = InventoryControl::GetChangeableItem(id)) ++single[item->key];
  if (!single.empty()) co_yield Use(single, targetHeight);
}

// From the left and the right corner in turn, along a curve into the scene.
Steps Control::Use(Items items, float targetHeight) {
  constexpr float corner = 0.055f;  // of the screen's width
  const auto wait = Make<MCoroutineTime>(INTERVAL);
  for (auto& [key, count] : items) {
    if (!Thing(key)) continue;
    for (int i = 0; i < count; ++i) {
      // Looked up for each piece, since the camera can change or vanish between two of them;
      // without one the piece is skipped.
      const auto camera = CameraControl::MainCamera();
      const auto model = camera ? InvenItem::Spawn(key) : nullptr;
      if (!model) continue;
      model->SetMaterial(ObjectMaterial());
      model->object->LayerTree(LayerNamed("Default"));
      const Ref<Object> eye = camera->object, thing = model->object;
      // Even pieces start near the left edge, odd ones near the right: on a screen 1000 wide,
      // across is 55, then 945.
      const float depth = std::abs(eye->LocalPos().z), across = Device::Screen().x * (i % 2 ? 1 - corner : corner);
      const Vec3 start = camera->ToWorld({across, 0, depth / 2});
      // The corner's x in the camera's own space. The curve's middle point keeps it, so the item
      // stays on its side at first.
      const float side = eye->ToLocal(start).x;
      thing->SetPos(start);
      thing->SetScale(useItemStartScale);
      ScaleTo(thing, Vec3(0.3f), {.seconds = useItemMoveDuration, .ease = Ease::inOutQuad});
      // Through three quarters of the depth on the starting side to the full depth in the middle,
      // both at targetHeight; the model goes back to the pool at the end.
      Along(thing, {eye->ToWorld({side, targetHeight, depth * 0.75f}), eye->ToWorld({0, targetHeight, depth})}, 10,
            {.seconds = useItemMoveDuration, .ease = Ease::inOutQuad, .done = {model, &InvenItem::Recycle}});
      MCoroutineTime::StartCoroutine(0.2f, [] { Sound::Play(ITEM_USE_BAG_SOUND); });
      co_yield wait;
    }
  }
}
