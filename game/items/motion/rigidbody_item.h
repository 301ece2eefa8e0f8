// A gained thing in the world: it falls for a moment, then flies to whoever gets it.
#pragma once
#include "engine/app/tween.h"
#include "engine/movement/physics.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/presentation/auto_recycle_particle.h"
#include "lib/ui/widgets/billboards.h"

struct ItemSignboard : MBillboardItem {  // its name over it
  Ref<Text> tf_name;
  void SetData(const std::string& itemKey);
  FIELDS(ItemSignboard, MBillboardItem, tf_name)
};

class RigidbodyItem : public Component {
 public:
  static constexpr const char* POP_ITEM_SOUND = "POP_ITEM";
  static constexpr Vec3 rigidItemScale{0.5f};
  float delay = 1.3f, duration = 0.5f, scaleDuration = 0.1f;  // it falls, flies, and shrinks at the end of the flight
  std::string itemKey;
  // When it lands, by the server's clock. The target is not followed: the flight ends where it stands now.
  int64_t SetData(const std::string& itemKey, const Lease<Object>& target, Vec3 targetOffset, Vec3 startPos, Vec3 force,
                  bool withCollectMotion);
  void Created() override, Deactivated() override;
  FIELDS(RigidbodyItem, Component, delay, duration, scaleDuration)

 private:
  void Fly(Vec3 end), Land(), Forget(bool atOnce);
  bool withCollectMotion = false;
  Ref<Body> body;
  Ref<Collider> collider;
  Lease<ItemSignboard> itemSignboard;
  Lease<AutoRecycleParticle> _itemParticle;
  Ptr<Tween> _tween, _scaleTween;
};
