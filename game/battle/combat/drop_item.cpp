/*
 * Shows loot that hops out of a place and flies to a target. Both ways to create it announce the
 * item and end in CreateInternal, which takes a drop from the pool; SetData then starts Fly, which
 * ends by giving the drop back. OnRecycle stops what still runs, so that the next use begins
 * afresh.
 */
#include "game/battle/combat/drop_item.h"

#include "engine/sound/sound.h"
#include "game/character/actors/character.h"
#include "game/data/records/character_data.h"
#include "game/ui/notices/log_message_ui.h"
#include "lib/assets/built_in_control.h"

namespace {

constexpr float coinInterval = 0.07f;  // seconds

// Bounds of 3 and 6 give 3, 4 or 5 coins. The settings are read once, at the first call.
int Coins(bool isBoss) {  // the lower bound may come, the upper one not
  static const auto &few = *new auto(BuiltInControl::Read<List<int>>("dropCoin")),
                    &many = *new auto(BuiltInControl::Read<List<int>>("bossDropCoin"));
  const List<int>& bounds = isBoss ? many : few;
  return Random::Whole(bounds[0], bounds[1]);
}

}

Task<> DropItem::Create(Ref<Character> sender, Lease<Object> target, std::string itemKey, int count, float delay) {
  // Read before the first wait, because the sender may be gone after it.
  const Vec3 source = sender->object->Pos();
  const bool isBoss = sender->characterData->type == SIMULATE_TYPE::BOSS;
  co_await Delay(delay);
  LogMessageUI::Show(itemKey, count);
  const int pieces = itemKey == "GOLD" ? Coins(isBoss) : 1;
  for (int i = 0; i < pieces; ++i) {
    if (i > 0) co_await Delay(coinInterval);
    CreateInternal(source, target, itemKey);
  }
}
void DropItem::Create(Vec3 source, const Lease<Object>& target, const std::string& itemKey, int count) {
  LogMessageUI::Show(itemKey, count);
  CreateInternal(source, target, itemKey);
}
Lease<DropItem> DropItem::CreateInternal(Vec3 source, const Lease<Object>& target, const std::string& itemKey) {
  constexpr size_t most = 40;  // who wakes the phone hears of all loot at once
  // With 40 drops about, further loot is told by its message alone.
  if (Object::All<DropItem>().size() >= most) return {};
  auto drop = MObjectPool::Spawn<DropItem>("Prefab/UI/DropItem");
  if (!drop) return {};
  drop->object->SetPos(source);
  drop->SetData(itemKey, target);
  return drop;
}

void DropItem::SetData(const std::string& itemKey, const Lease<Object>& target) {
  sprite->sprite = "DROP_" + itemKey;
  Fly(sequence, target);
}
Task<> DropItem::Fly(Cancel, Lease<Object> target) {
  const auto beside = [this] { return Random::Real(-radius, radius); };
  const Vec3 landing = object->Pos() + Vec3(beside(), 0, beside());
  moving = Jump(object, landing, jumpPower, jumpNum, {.seconds = jumpDuration, .ease = jumpEase});
  co_await Delay(jumpDuration + waitInterval);
  // The target's place is read once, so a target that walks on isn't followed. Without one, the
  // drop lies where it landed until the same time is up.
  if (target) moving = MoveTo(object, target->Pos(), {.seconds = collectDuration, .ease = Ease::inQuart});
  co_await Delay(collectDuration);
  Sound::PlayAt("LOOT", object->Pos());
  MObjectPool::Recycle(object);
}

void DropItem::OnRecycle() {
  sequence();
  // The used Cancel is replaced, so that the next flight gets one of its own.
  sequence = Cancel();
  if (auto tween = std::exchange(moving, nullptr)) tween->Kill();
}
