// What a beaten foe leaves hops out of it and flies to my character. Only shown: the bag is filled by the server.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/core/object_pool.h"

struct Character;

class DropItem : public Component, public IObjectPoolItem {
 public:
  Ref<Image> sprite;
  float radius = 1.2f;  // of where it lands
  Ease jumpEase = Ease::linear;
  float jumpPower = 1.6f;
  int jumpNum = 1;
  float jumpDuration = 0.4f, waitInterval = 0.25f, collectDuration = 0.35f;

  static Task<> Create(Ref<Character> sender, Lease<Object> target, std::string itemKey, int count, float delay);
  static void Create(Vec3 source, const Lease<Object>& target, const std::string& itemKey, int count);
  static Lease<DropItem> CreateInternal(Vec3 source, const Lease<Object>& target, const std::string& itemKey);
  void SetData(const std::string& itemKey, const Lease<Object>& target);
  void OnRecycle() override;
  FIELDS(DropItem, Component, sprite, radius, jumpEase, jumpPower, jumpNum, jumpDuration, waitInterval, collectDuration)

 private:
  Task<> Fly(Cancel, Lease<Object> target);
  Ptr<Tween> moving;
  Cancel sequence;
};
