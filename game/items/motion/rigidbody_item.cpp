/*
 * Carries a gained item to its target: physics moves it during the delay, then a tween takes over
 * and shrinks it at the end. SetData clears the previous flight through Forget before it starts
 * another, Land recycles the model and may pass its key on to the bag, and Deactivated breaks a
 * flight off.
 */
#include "game/items/motion/rigidbody_item.h"

#include "engine/sound/sound.h"
#include "game/data/config/colors.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/motion/rigid_item_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/ui/mui_manager.h"

void ItemSignboard::SetData(const std::string& itemKey) {
  tf_name->text = MLocaleManager::Get(itemKey);
  const auto row = ItemAssetData::GetDataWithoutError(itemKey);
  // An item without a row keeps its present color, which is also the fallback for a grade without
  // a named color.
  if (row) tf_name->color = ColorNamed("T_" + row->grade, tf_name->color);
}

void RigidbodyItem::Created() {
  collider = object->Get<Collider>();
  body = object->Add<Body>();
}

int64_t RigidbodyItem::SetData(const std::string& key, const Lease<Object>& target, Vec3 targetOffset, Vec3 startPos,
                               Vec3 force, bool withMotion) {
  Forget(true);
  itemKey = key;
  withCollectMotion = withMotion;
  itemSignboard = MUIManager::AddBillboard<ItemSignboard>("Prefab/Common/ItemSignboard", object);
  if (itemSignboard) itemSignboard->SetData(key);

  object->SetScale(rigidItemScale);
  object->SetPos(startPos);
  if (collider) {  // it has touched nothing yet
    collider->Enable(false);
    collider->Enable(true);
  }
  // Forget has just set byCode; it is cleared here so that physics moves the body again and the
  // push takes effect.
  body->Enable(false);
  body->byCode = false;
  body->Enable(true);
  body->Push(force);

  Fly(target->Pos() + targetOffset);
  _itemParticle = AutoRecycleParticle::Create("Prefab/Particle/ITEM_CREATE", object);
  if (_itemParticle) _itemParticle->SetDuration(0);
  Sound::PlayAt(POP_ITEM_SOUND, startPos);
  // In milliseconds: with the defaults, (1.3 + 0.5) * 1000, about 1800 from now.
  return TimeControl::ServerUTCTime() + static_cast<int64_t>((delay + duration) * 1000);
}

void RigidbodyItem::Fly(Vec3 end) {
  // The start is read at the first step, not here, because the item is still falling during the
  // delay; setting byCode then keeps physics from working against SetPos.
  auto step = [this, end, from = std::optional<Vec3>()](float share) mutable {
    if (!from) {
      from = object->Pos();
      body->byCode = true;
    }
    object->SetPos(Between(*from, end, share));
  };
  _tween = Play(object, step,
                {.seconds = duration, .delay = delay, .ease = Ease::inQuart, .done = {this, &RigidbodyItem::Land}});
  // Timed to end with the flight: by default it starts at 1.3 + 0.5 - 0.1 = 1.7 s and ends at 1.8
  // s.
  _scaleTween = ScaleTo(object, Vec3(0),
                        {.seconds = scaleDuration, .delay = delay + duration - scaleDuration, .ease = Ease::inQuad});
}

void RigidbodyItem::Land() {
  Forget(true);
  // Key and flag are copied before the recycling, after which the object belongs to the pool.
  const std::string key = itemKey;
  const bool toBag = withCollectMotion;
  MObjectPool::Recycle(Lease<Object>(object));
  if (toBag) RigidItemControl::AddCollectItemMotion(key);
}

// Out of the hands first: what ends here may look back.
void RigidbodyItem::Forget(bool atOnce) {
  for (auto* tween : {&_tween, &_scaleTween})
    if (auto running = std::exchange(*tween, nullptr)) running->Kill();
  if (auto label = std::exchange(itemSignboard, nullptr)) label->Close();
  if (auto effect = std::exchange(_itemParticle, nullptr)) {
    if (atOnce)
      effect->StopImmediate();
    else
      effect->Stop();
  }
  if (body) body->byCode = true;
}
void RigidbodyItem::Deactivated() { Forget(false); }
