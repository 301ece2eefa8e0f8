/*
 * Follows items that pop out, fly to someone and drop into the bag's picture, along with the
 * counter and the panel that present a new item. Time is moved on by hand, and the pool's count of
 * spawned objects tells what is in the air or left behind.
 */
#include "engine/picture/models/figure.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/motion/game_item_counter.h"
#include "game/items/motion/inven_item.h"
#include "game/items/motion/item_motion_ui.h"
#include "game/items/motion/rigid_item_control.h"
#include "game/items/motion/rigidbody_item.h"
#include "game/progress/reward/reward_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct ThingsThatFly : ScreensOfGame {
  const Ref<Object> hero = Object::New("hero");
  ThingsThatFly() {
    hero->SetPos({4, 0, 0});
    // The queue is static, so whatever an earlier test left in it would otherwise play here.
    RigidItemControl::ContainerMotionQueue.clear();
  }
  static int Flying() { return Out("Prefab/Common/ItemSignboard"); }
  static int Out(const char* path) { return MObjectPool::CountSpawned(path); }
};

}

TEST_F(ThingsThatFly, ThingsPopUpFallFlyAndDropIntoTheBag) {
  // The pieces start one after the other: one is out at once, all three within half a second.
  const auto routine =
      RigidItemControl::AddRigidItemMotion({{"GOLD", 9}, {"WOOD", 3}}, {0, 1.5f, 0}, hero, {0, 1, 0}, true);
  EXPECT_EQ(Flying(), 1);  // gold stays out of it
  Pass(0.5f);
  EXPECT_EQ(Flying(), 3);
  EXPECT_EQ(routine->state(), COROUTINE_STATE::DONE);
  const auto first = Object::All<RigidbodyItem>()[0];
  // The hero jumps to the far side. The first piece must still be beyond x = 1, on its way to
  // where the hero stood at 4.
  hero->SetPos({-9, 0, 0});  // nobody follows
  Pass(1.25f);
  EXPECT_GT(first->object->Pos().x, 1);
  Pass(0.6f);
  EXPECT_EQ(Flying(), 0);
  EXPECT_TRUE(Driver::Shown("ItemMotionUI"));
  EXPECT_GT(Out("Prefab/Item/WOOD"), 0);  // now in the bag's own picture
  Picture("into_the_bag");
  Pass(2.5f);
  EXPECT_EQ(Out("Prefab/Item/WOOD"), 0);
  EXPECT_EQ(Out("Prefab/Particle/ITEM_CREATE"), 0);
  EXPECT_TRUE(RigidItemControl::ContainerMotionQueue.empty());

  const auto bag = Object::All<ItemMotionUI>()[0];
  RigidItemControl::ContainerMotionEvent();
  Pass(0.1f);
  // Switching the object off interrupts the slide. Once it is on again, the bag must lie at its
  // hidden place and not halfway.
  bag->object->SetActive(false);  // by a page that opens while it slides in
  Pass(0.5f);
  bag->object->SetActive(true);
  EXPECT_EQ(bag->RectTrans()->pos, bag->hidePos);
}

TEST_F(ThingsThatFly, ACounterShowsItsThing) {
  const auto counter = GameItemCounter::CreateWithParent(MUIManager::Instance()->UICanvasTrans->object);
  ASSERT_TRUE(counter);
  for (const char* thing : {"WOOD", "HERB"}) {
    counter->SetData({"ADD_ITEM", thing, 3}, Vec3(1));
    EXPECT_EQ(counter->tf_count->text, "3");
    // The second item has to replace the first one's figure, or two would be found.
    EXPECT_EQ(counter->object->Below<Figure>().size(), 1u) << thing;
  }
}

TEST_F(ThingsThatFly, WhoeverHasLeftGetsNothingMore) {
  auto guest = MObjectPool::Spawn("Prefab/Item/WOOD");
  const auto routine = RigidItemControl::AddRigidItemMotion("WOOD", 3, {}, guest, {}, false);
  EXPECT_EQ(Flying(), 1);
  // The receiver goes after the first of three pieces is out. The routine ends without sending the
  // others, and the one in the air flies on.
  MObjectPool::Recycle(guest);
  Pass(0.5f);
  EXPECT_EQ(Flying(), 1);
  EXPECT_EQ(routine->state(), COROUTINE_STATE::DONE);
  MObjectPool::RecycleAll();  // in the middle of the flight
  EXPECT_EQ(Flying(), 0);
  Pass(2);
  EXPECT_TRUE(RigidItemControl::ContainerMotionQueue.empty());
}

TEST_F(ThingsThatFly, ADecorationIsShownOneAfterTheOther) {
  const auto sword = ItemAssetData::GetData("SWORD_1");
  // Both are asked for at once, yet one panel is out at a time. Closing it brings the second.
  RewardControl::ShowAddItemResultUI(sword);
  RewardControl::ShowAddItemResultUI(sword);
  Pass(1);
  EXPECT_EQ(Out("Prefab/UI/items/motion/AddItemResultUI"), 1);
  Picture("new_item");
  Driver::Tap("bt_close");
  Pass(1);
  EXPECT_EQ(Out("Prefab/UI/items/motion/AddItemResultUI"), 1);
}
