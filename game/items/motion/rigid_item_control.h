// Things that are gained pop up in the world, fall, fly to whoever gets them and drop into the bag. What is spent rises
// from the lower corners of the screen. Nothing here changes what anybody owns.
#pragma once
#include <deque>

#include "engine/app/object.h"
#include "game/game.h"
#include "lib/core/routines/steps.h"

struct ItemMotionData {  // one thing on its way into the bag
  enum TYPE { COLLECT_PRESET, COLLECT_POS_WITH_WORLD_SPACE, COLLECT_POS_WITH_SCREEN_SPACE } type = COLLECT_PRESET;
  std::string itemKey;
  Vec3 startPos{0};
  List<Vec3> path;
};

class RigidItemControl {
 public:
  using Items = Dict<std::string, int>;
  using Target = Lease<Object>;
  static constexpr const char* ITEM_USE_BAG_SOUND = "ITEM_USE_BAG";
  static constexpr Vec3 CREATE_FORCE{0, 2, 0}, useItemStartScale{1};
  static constexpr float INTERVAL = 0.1f, SPLIT_RANGE = 0.25f, useItemMoveDuration = 0.8f;
  static int64_t lastRigidMotionTime;  // when the last of them lands, by the server's clock
  static std::deque<ItemMotionData> ContainerMotionQueue;
  static Event<> ContainerMotionEvent;

  static Ptr<MCoroutine> AddRigidItemMotion(const Items&, Vec3 position, Target, Vec3 targetOffset,
                                            bool withContainerMotion);
  static Ptr<MCoroutine> AddRigidItemMotion(const std::string& itemKey, int count, Vec3 position, Target,
                                            Vec3 targetOffset, bool withContainerMotion);
  static void RigidItemCreate(const std::string& itemKey, Vec3 position, const Target&, Vec3 targetOffset,
                              bool withContainerMotion);
  static Steps WaitRigidItemCollectMotion();
  static Ptr<MCoroutine> UseItemMotion(const Items& stackable, const List<std::string>& ids, float targetHeight);

  static void AddCollectItemMotion(const std::string& itemKey) {
    AddCollectItemMotion(itemKey, ItemMotionData::COLLECT_PRESET, {}, {});
  }
  static void AddCollectItemMotion(const std::string& itemKey, ItemMotionData::TYPE, Vec3 startPos, List<Vec3> path);
  static void AddCollectItemMotion(const Items&, ItemMotionData::TYPE, Vec3 startPos, const List<Vec3>& path);

 private:
  static Steps Create(Items, Vec3 position, Target, Vec3 targetOffset, bool withContainerMotion);
  static Steps Use(Items stackable, List<std::string> ids, float targetHeight), Use(Items, float targetHeight);
};
