#include "lib/core/object_pool.h"

namespace M {

bool (*MObjectPool::DisposeItem)(Ref<Object>) = nullptr;

namespace {

struct Item {
  Ref<Object> pattern, object;
  Ref<IObjectPoolItem> listener;
};
struct Queue {  // the longest idle first
  Ref<Object> pattern;
  List<Item> idle;
};

constinit std::unordered_map<const Object*, Queue>* pools = nullptr;   // by template
constinit std::unordered_map<const Object*, Item>* spawned = nullptr;  // by instance
constinit List<const Object*> comings;                                 // of spawning

std::unordered_map<const Object*, Queue>& Pools() {
  return *(pools ? pools : pools = new std::unordered_map<const Object*, Queue>);
}
std::unordered_map<const Object*, Item>& Spawned() {
  return *(spawned ? spawned : spawned = new std::unordered_map<const Object*, Item>);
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
    if (parent) item.object->SetParent(parent);
    return item.object;
  }
  return {};
}

List<Item> Live(const Ref<Object>* pattern) {
  List<Item> live;
  for (const Object* object : comings) {
    auto found = Spawned().find(object);
    if (found != Spawned().end() && (!pattern || found->second.pattern == *pattern)) live.push_back(found->second);
  }
  return live;
}

}

Lease<Object> MObjectPool::Spawn(Pattern wanted, Ref<Object> parent, bool copyLocalPosRot, bool withScale) {
  Ref<Object> pattern = wanted.object;
  if (!pattern) return {};
  Item item;
  Ref<Object> object = TakeIdle(QueueOf(pattern), parent, item);
  const bool isUsed = bool(object);
  if (!isUsed) {
    object = Object::Copy(pattern, parent);
    if (!parent) object->survives = true;
    item = {pattern, object, {}};
  }
  if (copyLocalPosRot) Place(*object, *pattern, withScale && isUsed);
  Spawned()[object.Get()] = item;
  comings.push_back(object.Get());
  if (isUsed) object->SetActive(true);
  return object;
}

void MObjectPool::Listen(Object& object, Ref<IObjectPoolItem> listener) {
  auto found = Spawned().find(&object);
  if (found != Spawned().end()) found->second.listener = listener;
}

bool MObjectPool::Recycle(Lease<Object> object) {
  if (!object || App::Quitting()) return false;
  auto found = Spawned().find(object.Get());
  if (found == Spawned().end()) return false;
  const Item item = found->second;
  Spawned().erase(found);
  std::erase(comings, object.Get());
  if (item.listener) item.listener->OnRecycle();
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
  while (static_cast<int>(QueueOf(wanted.object).idle.size()) < initialPoolSize) {
    Ref<Object> object = Object::Copy(wanted.object, Instance()->object);
    object->SetActive(false);
    QueueOf(wanted.object).idle.push_back({wanted.object, object, object->Get<IObjectPoolItem>()});
  }
}

bool MObjectPool::IsSpawned(const Ref<Object>& object) { return object && Spawned().count(object.Get()); }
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
  for (const Item& item : std::exchange(queue.idle, {}))
    if (item.object) item.object->Destroy();
}

}

void MObjectPool::DestroyPooled(Pattern pattern) {
  if (pattern.object) DestroyIdle(QueueOf(pattern.object));
}
void MObjectPool::DestroyAll(Pattern pattern) { RecycleAll(pattern), DestroyPooled(pattern); }
void MObjectPool::DestroyAll() {
  for (auto& [pattern, queue] : Pools()) DestroyIdle(queue);
}

void MObjectPool::Reset() {
  for (const Item& item : Live(nullptr)) {
    if (!item.object || (DisposeItem && DisposeItem(item.object))) continue;
    item.object->Destroy();
  }
  Spawned().clear();
  comings.clear();
  DestroyAll();
  Pools().clear();
}

void MObjectPoolWarmup::CreateStartupPools() {
  for (const StartupPool& pool : startupPools) MObjectPool::CreatePool(pool.prefab, pool.size);
}

}
