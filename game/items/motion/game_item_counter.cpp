/*
 * Shows an item's model with its count, and can send both jumping to a target, after which the
 * counter removes itself. Both creators use the same template; Landed destroys a counter that has
 * no UI type and closes any other.
 */
#include "game/items/motion/game_item_counter.h"

#include "lib/ui/mui_manager.h"

namespace {
constexpr const char* TEMPLATE = "Prefab/GameScene/GameItemCounter";
}

Lease<GameItemCounter> GameItemCounter::CreateAbsoluteUI() {
  return MUIManager::AddAbsoluteUI<GameItemCounter>(TEMPLATE);
}
Lease<GameItemCounter> GameItemCounter::CreateWithParent(const Ref<Object>& parent) {
  const auto pattern = Resources::Template(TEMPLATE);
  const auto copy = pattern ? Object::Copy(pattern, parent) : nullptr;
  // Null when the template or its copy is missing, so callers have to check.
  return copy ? Lease<GameItemCounter>(copy->Get<GameItemCounter>()) : nullptr;
}

void GameItemCounter::SetData(const KeyValueData& data, Vec3 scale) {
  _data = data;
  // The old model goes at once, so a refilled counter never shows two. Without a prefab for the
  // new item, just the number remains.
  if (auto before = std::exchange(_itemTrans, nullptr)) before->DestroyNow();
  if (const auto pattern = Resources::Template("Prefab/GameScene/Item/" + data.sub)) {
    _itemTrans = Object::Copy(pattern, object);
    _itemTrans->SetLocalPos(ITEM_POSITION);
  }
  object->SetScale(scale);
  tf_count->text = std::to_string(data.value);
}

void GameItemCounter::JumpAndDestroy(Vec3 target, Callback<> completeHandler) {
  _completeHandler = std::move(completeHandler);
  object->SetScale(Vec3(0));
  ScaleTo(object, Vec3(1), {.seconds = 0.3f});
  Jump(object, target, Random::Real(400, 500), 1,
       {.seconds = 2, .ease = Ease::linear, .done = {this, &GameItemCounter::Landed}});
}
void GameItemCounter::Landed() {
  // Taken out before the call, so it can't run a second time, and called while the counter still
  // exists.
  std::exchange(_completeHandler, {})();
  if (UIType() == UI_TYPE::NONE)
    object->Destroy();
  else
    Close();
}
