/*
 * Hands out copies of templates and takes them back for later use. An Item moves between two
 * tables: the idle queues, keyed by template, and Spawned, keyed by instance. Spawn takes an idle
 * copy or makes a new one, and Recycle returns it to its queue. The keys are bare addresses, which
 * may be used again after a destruction, so lookups compare the Ref as well.
 */
#include "lib/core/object_pool.h"

namespace M {

bool (*MObjectPool::DisposeItem)(Ref<Object>) = nullptr;

namespace {

struct Item {
  Ref<Object> pattern, object;
  Ref<IObjectPoolItem> listener;
  // Gives Live its order, since an unordered_map has none.
  uint64_t turn = 0;  // of spawning
};
struct Queue {  // the longest idle first
  Ref<Object> pattern;
  List<Item> idle;
};

std::unordered_map<const Object*, Queue>& Pools() {  // by template
  static auto& pools = *new std::unordered_map<const Object*, Queue>;
  return pools;
}
std::unordered_map<const Object*, Item>& Spawned() {  // by instance
  static auto& spawned = *new std::unordered_map<const Object*, Item>;
  return spawned;
}
Item* FindSpawned(const Ref<Object>& object) {  // not the one that was destroyed at the same address
  auto found = Spawned().find(object.Get());
  return found != Spawned().end() && found->second.object == object ? &found->second : nullptr;
}

Queue& QueueOf(Ref<Object> pattern) {
  Queue& queue = Pools()[pattern.Get()];
  if (queue.pattern != pattern) queue = {pattern, {}};  // another template at the address of a forgotten one
  return queue;
}

void Place(Object& object, const Object& pattern, bool withScale) {
  object.SetLocalPos(pattern.LocalPos());
  object.SetLocalTurn(pattern.LocalTurn());
  if (withScale) object.SetScale(pattern.Scale());
}

Ref<Object> TakeIdle(Queue& queue, Ref<Object> parent, Item& item) {
  while (!queue.idle.empty()) {
    item = queue.idle.front();
    queue.idle.erase(queue.idle.begin());
    if (!item.object) continue;  // somebody destroyed it while it rested
    // Without a parent given, the copy stays under the one it rested with.
    if (parent) item.object->SetParent(parent);
    return item.object;
  }
  return {};
}

// A null pointer means every template. The result is a copy of the items, because its callers go
// on to erase from Spawned or may run code that does.
List<Item> Live(const Ref<Object>* pattern) {  // in the order of their spawning
  List<Item> live;
  for (auto& [object, item] : Spawned())
    if (item.object && (!pattern || item.pattern == *pattern)) live.push_back(item);
  std::sort(live.begin(), live.end(), [](const Item& one, const Item& other) { return one.turn < other.turn; });
  return live;
}

}

Lease<Object> MObjectPool::Spawn(Pattern wanted, Ref<Object> parent, bool copyLocalPosRot, bool withScale) {
  static uint64_t turns = 0;
  Ref<Object> pattern = wanted.object;
  if (!pattern) return {};
  if (!parent && parent.GetLife()) throw Error("the parent is destroyed");  // whether or not one is idle
  Item item;
  Ref<Object> object = TakeIdle(QueueOf(pattern), parent, item);
  const bool isUsed = bool(object);
  if (!isUsed) {
    object = Object::Copy(pattern, parent);
    if (!parent) object->survives = true;
    // A new copy has no listener yet; the typed Spawn sets it through Listen. An idle one brings
    // along the listener it had.
    item = {pattern, object, {}};
  }
  // Position and turn are set on new and used copies, the size just on used ones.
  if (copyLocalPosRot) Place(*object, *pattern, withScale && isUsed);
  item.turn = ++turns;
  // Entered before SetActive, because Recycle finds an object by this entry and activation may
  // already send it back.
  Spawned()[object.Get()] = item;
  const Lease<Object> lease = object;
  if (isUsed) object->SetActive(true);  // it may go back at once
  return lease;
}

// Does nothing when the object is not out, for instance because activation has already returned
// it.
void MObjectPool::Listen(Object& object, Ref<IObjectPoolItem> listener) {
  if (Item* item = FindSpawned(&object)) item->listener = listener;
}

bool MObjectPool::Recycle(Lease<Object> lease) {
  if (!lease || App::Quitting()) return false;
  const Item* found = FindSpawned(lease.Get());
  if (!found) return false;
  // Copied and erased before the listener runs: found points into the table, and a second Recycle
  // from within OnRecycle must find nothing and return false.
  const Item item = *found;
  Spawned().erase(lease.Get());
  if (item.listener) Quietly(item.object->name, [&] { item.listener->OnRecycle(); });
  // The listener may have destroyed the object; it then counts as recycled but does not join the
  // idle ones.
  if (!item.object) return true;
  item.object->SetActive(false);
  if (auto holder = Instance()) item.object->SetParent(holder->object);
  item.object->Recycled();
  QueueOf(item.pattern).idle.push_back(item);  // last: the hook above may have spawned the same template
  return true;
}

void MObjectPool::RecycleAll() {
  for (const Item& item : Live(nullptr)) Recycle(item.object);
}
void MObjectPool::RecycleAll(Pattern pattern) {
  for (const Item& item : Live(&pattern.object)) Recycle(item.object);
}

void MObjectPool::CreatePool(Pattern wanted, int initialPoolSize) {
  if (!wanted.object) return;
  // The size is a minimum, not an addition: with 3 idle and a size of 5, two copies are made.
  // Those that are out do not count.
  while (static_cast<int>(QueueOf(wanted.object).idle.size()) < initialPoolSize) {
    Ref<Object> object = Object::Copy(wanted.object, Instance()->object);
    object->SetActive(false);
    QueueOf(wanted.object).idle.push_back({wanted.object, object, object->Get<IObjectPoolItem>()});
  }
}

bool MObjectPool::IsSpawned(const Ref<Object>& object) { return FindSpawned(object); }
int MObjectPool::CountPooled(Pattern pattern) {
  return pattern.object ? static_cast<int>(QueueOf(pattern.object).idle.size()) : 0;
}
int MObjectPool::CountSpawned(Pattern pattern) { return static_cast<int>(Live(&pattern.object).size()); }
int MObjectPool::CountAllPooled() {
  int count = 0;
  for (auto& [pattern, queue] : Pools()) count += static_cast<int>(queue.idle.size());
  return count;
}

namespace {

void DestroyIdle(Queue& queue) {
  // The queue is emptied before the first Destroy, so code that runs during the destruction can't
  // disturb this loop.
  for (const Item& item : std::exchange(queue.idle, {}))
    if (item.object) item.object->Destroy();
}

}

void MObjectPool::DestroyPooled(Pattern pattern) {
  if (pattern.object) DestroyIdle(QueueOf(pattern.object));
}
void MObjectPool::DestroyAll(Pattern pattern) {
  // Recycling first makes the spawned copies idle, so that DestroyPooled reaches them too.
  RecycleAll(pattern);
  DestroyPooled(pattern);
}
// Without a template just the idle copies go; those that are out stay.
void MObjectPool::DestroyAll() {
  for (auto& [pattern, queue] : Pools()) DestroyIdle(queue);
}

void MObjectPool::Reset() {
  for (const Item& item : Live(nullptr)) {
    // When DisposeItem returns true, it has taken care of the object, and Destroy is skipped.
    if (!item.object || (DisposeItem && DisposeItem(item.object))) continue;
    item.object->Destroy();
  }
  // Recycle is not used here, so the objects destroyed above get no OnRecycle from the pool.
  Spawned().clear();
  DestroyAll();
  Pools().clear();
}

void MObjectPoolWarmup::CreateStartupPools() {
  // Two entries for one prefab do not add up: sizes 3 and 5 leave 5 idle copies if none goes out
  // in between.
  for (const StartupPool& pool : startupPools) MObjectPool::CreatePool(pool.prefab, pool.size);
}

}
