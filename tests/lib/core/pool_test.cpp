/*
 * Checks object pooling, a singleton component and message observers. The fixture starts a
 * windowless app and builds one pattern, from which the tests spawn instances, hand them back
 * through their leases and count what is pooled or spawned. Its teardown resets the pools while
 * the pattern still exists, then destroys the pattern and ends the app. Observers are plain
 * functions or methods of a component, and the tests read what they noted down after a post.
 */
#include <gmock/gmock.h>

#include "lib/core/message_center.h"
#include "lib/core/object_pool.h"

using namespace M;
using testing::ElementsAre;

namespace {

struct Spark : Component, IObjectPoolItem {
  int uses = 0;
  std::function<void()> onRecycle;
  void OnRecycle() override {
    ++uses;
    if (onRecycle) onRecycle();
  }
  FIELDS(Spark, Component, uses)
};

struct Ember : Spark {
  FIELDS(Ember, Spark)
};

struct Pool : testing::Test {
  Ref<Object> pattern;
  void SetUp() override {
    App::Begin({.window = false, .frame = 0.02f});
    pattern = Object::NewPattern("spark");
    pattern->Add<Spark>();
    pattern->SetLocalPos({1, 2, 3});
  }
  void TearDown() override {
    MObjectPool::Reset();
    pattern->DestroyNow();
    App::End();
  }
};

struct Shy : Component {  // goes back as soon as it is shown
  // Runs inside the spawn, so the lease that Spawn returns has already ended.
  void Activated() override { MObjectPool::Recycle(Lease<Object>(object)); }
  FIELDS(Shy, Component)
};
struct Manager : MSingletonWithComponent<Manager> {
  FIELDS(Manager, Component)
};

List<std::string> heard;
void Hear(const MNotification&) { heard.push_back("hear"); }
// Takes Hear off the list while the message is still going round.
void Leave(const MNotification&) {
  heard.push_back("leave");
  MNotificationManager::RemoveObserver(&Hear);
}

}

TEST_F(Pool, HandsOutTheLongestIdleAndEndsLeases) {
  Lease<Spark> one = MObjectPool::Spawn<Spark>(pattern), two = MObjectPool::Spawn<Spark>(pattern);
  Spark *first = one.Get(), *second = two.Get();
  // One goes back before two, so it has been idle longer and must be the next one handed out.
  EXPECT_TRUE(MObjectPool::Recycle(one));
  EXPECT_FALSE(one);
  EXPECT_FALSE(MObjectPool::Recycle(one)) << "it has gone back";
  EXPECT_TRUE(MObjectPool::Recycle(two));
  EXPECT_EQ(MObjectPool::CountPooled(pattern), 2);
  // Moved while it lies in the pool, so a position of 1, 2, 3 after the next spawn must come from
  // the pattern.
  first->object->SetLocalPos({9, 9, 9});
  Lease<Spark> again = MObjectPool::Spawn<Spark>(pattern, {}, true);
  EXPECT_EQ(again.Get(), first);
  EXPECT_EQ(again->object->LocalPos(), Vec3(1, 2, 3));
  EXPECT_FALSE(one) << "the old lease does not come back to life";
  // The lease returned here is dropped at once, yet its instance still counts as spawned: dropping
  // a lease does not recycle.
  EXPECT_EQ(MObjectPool::Spawn<Spark>(pattern).Get(), second);
  EXPECT_EQ(MObjectPool::CountSpawned(pattern), 2);
}

TEST_F(Pool, TellsWhoeverWasAskedFor) {
  pattern->Add<Ember>();
  const Lease<Ember> ember = MObjectPool::Spawn<Ember>(pattern);
  // The instance has a Spark and an Ember, which is a Spark too; the count is read from the one
  // the lease asked for. The reference is taken first because the lease ends with the recycling.
  Ember& second = *ember;
  MObjectPool::Recycle(ember);
  EXPECT_EQ(second.uses, 1);
}

TEST_F(Pool, ASpawnInsideTheHookGetsAnotherInstance) {
  Lease<Spark> one = MObjectPool::Spawn<Spark>(pattern);
  Lease<Spark> made;
  // The hook spawns while its own instance is still on the way back, and that one must not be
  // handed out in the middle of it.
  one->onRecycle = [&] { made = MObjectPool::Spawn<Spark>(pattern); };
  Spark* first = one.Get();
  MObjectPool::Recycle(one);
  EXPECT_TRUE(made);
  EXPECT_NE(made.Get(), first);
}

TEST_F(Pool, AHookThatFailsOrRecyclesCostsOnlyItself) {
  LogTo([](Level, std::string_view) {});
  Lease<Spark> one = MObjectPool::Spawn<Spark>(pattern);
  one->onRecycle = [] { throw Error("broken"); };
  EXPECT_TRUE(MObjectPool::Recycle(one));
  EXPECT_FALSE(one);
  EXPECT_EQ(MObjectPool::CountPooled(pattern), 1);
  LogTo({});

  pattern->Add<Shy>();
  // The instance pooled above was made before the pattern had Shy; without the reset it would be
  // handed out again.
  MObjectPool::Reset();
  MObjectPool::Recycle(MObjectPool::Spawn(pattern));
  EXPECT_FALSE(MObjectPool::Spawn(pattern)) << "it went back before anyone held it";
}

TEST_F(Pool, TakesNoOtherObjectForOneThatWasDestroyed) {
  auto list = Object::New("list");
  for (int i = 0; i < 50; ++i) MObjectPool::Spawn(pattern, list);
  list->DestroyNow();
  App::Step();  // their memory is free for others
  for (int i = 0; i < 50; ++i) EXPECT_FALSE(MObjectPool::Recycle(Object::New("other")));
  EXPECT_EQ(MObjectPool::CountSpawned(pattern), 0);
  MObjectPool::CreatePool(pattern, 1);
  // The parent is gone, so the spawn fails, and the pooled instance must stay in the pool.
  EXPECT_THROW(MObjectPool::Spawn(pattern, list), Error);
  EXPECT_EQ(MObjectPool::CountPooled(pattern), 1);
}

TEST_F(Pool, ForgetsEverythingAtAReset) {
  Lease<Spark> one = MObjectPool::Spawn<Spark>(pattern);
  MObjectPool::CreatePool(pattern, 3);
  MObjectPool::Reset();
  App::Step();
  EXPECT_FALSE(one);
  EXPECT_EQ(MObjectPool::CountAllPooled(), 0);
  EXPECT_TRUE(MObjectPool::Spawn(pattern));
  EXPECT_FALSE(MObjectPool::Spawn("No/Such/Template"));
}

TEST_F(Pool, ASingletonIsOneAndSaysItsName) {
  Ref<Manager> manager = Manager::Instance();
  EXPECT_TRUE(manager->object->survives);
  EXPECT_EQ(manager->object->tag, "Singleton");
  Ref<Manager> other = Object::New("other")->Add<Manager>();
  App::Step();
  EXPECT_FALSE(other) << "a second one removes itself";
  EXPECT_EQ(Manager::Instance(), manager);
}

TEST_F(Pool, MessagesReachThosePresent) {
  heard.clear();
  Ref<Object> sender = Object::New("sender"), bound = Object::New("bound");
  // Leave is added first, so it can remove both entries of Hear before their turn in the same
  // post.
  MNotificationManager::AddObserver(MMessage::M_APPLICATION_RESTART, &Leave);
  MNotificationManager::AddObserver(MMessage::M_APPLICATION_RESTART, &Hear);
  MNotificationManager::AddObserver(MMessage::M_APPLICATION_RESTART, &Hear);
  MNotificationManager::AddObserver(bound, MMessage::M_APPLICATION_QUIT, &Hear);
  MNotificationManager::PostNotification(sender, {}, MMessage::M_APPLICATION_RESTART);
  EXPECT_THAT(heard, ElementsAre("leave")) << "Hear was removed by the one before it";
  // Posted for a particular object, the message does not reach Leave, which was added for none.
  MNotificationManager::PostNotification(sender, sender, MMessage::M_APPLICATION_RESTART);
  EXPECT_THAT(heard, ElementsAre("leave")) << "nobody is bound to the sender";
  MNotificationManager::RemoveObserver(&Leave);
}

struct Cabin : Component {
  int heard = 0;
  Ptr<Counted> brought;
  void Hear(const MNotification& message) {
    ++heard;
    brought = message.userData();
  }
};
TEST_F(Pool, ObserversLeaveInEveryWay) {
  auto sender = Object::New("sender"), bound = Object::New("bound"), gone = Object::New("gone");
  const Ref<Cabin> cabin = sender->Add<Cabin>();
  constexpr auto pause = MMessage::M_APPLICATION_PAUSE, resume = MMessage::M_APPLICATION_RESUME;
  const auto heard = [&] {
    cabin->heard = 0;
    for (auto message : {pause, resume}) MNotificationManager::PostNotification(sender, {}, message);
    return cabin->heard;
  };
  const auto add = [&](Ref<Object> particular) {
    for (auto message : {pause, resume})
      MNotificationManager::AddObserver(particular, message, {cabin.Get(), &Cabin::Hear});
  };
  add({});
  add(bound);
  // Two messages, each heard by the entry for none and the one for bound: a post for none reaches
  // both kinds.
  EXPECT_EQ(heard(), 4);
  EXPECT_FALSE(cabin->brought);
  const auto letter = Make<Counted>();
  MNotificationManager::PostNotification(sender, bound, pause, {letter});
  EXPECT_TRUE(cabin->brought == letter);
  MNotificationManager::RemoveObserver(bound, pause);
  EXPECT_EQ(heard(), 3);
  gone->DestroyNow();
  MNotificationManager::RemoveObserver(gone);
  EXPECT_EQ(heard(), 3) << "a destroyed object is not none";
  // An empty reference takes away the two entries added for none, which leaves the one of bound
  // for resume: 3 - 2 = 1.
  MNotificationManager::RemoveObserver(Ref<Object>());
  EXPECT_EQ(heard(), 1);
  MNotificationManager::RemoveObserverAll(cabin.Get());
  EXPECT_EQ(heard(), 0);
  add({});
  MNotificationManager::RemoveObserverType<Pool>();
  EXPECT_EQ(heard(), 2);
  MNotificationManager::RemoveObserverType<Cabin>();
  EXPECT_EQ(heard(), 0);
}
