/*
 * Drives coroutines frame by frame and compares a transcript of what they did. Coroutines and
 * completion handlers append words to one shared string and Frames adds a bar after each app step,
 * so an expected text shows both the order of events and the frame they fell in. Told returns the
 * string and empties it, so a check covers what came since the last one. The remaining tests cover
 * query strings, small collection helpers and work handed to the main thread.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/movement/animator.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/utils.h"
#include "tests/peer.h"

namespace M {
namespace {

std::string told;
void Tell(const std::string& what) { told += what + " "; }
std::string Told() { return std::exchange(told, {}); }
RoutineHandler Tells(std::string what) {
  return [what] { Tell(what); };
}

struct Routines : testing::Test {
  void SetUp() override {
    App::Begin({.window = false, .frame = 0.1f});
    LogTo([this](Level, std::string_view text) { log += std::string(text) + "\n"; });
    Told();
  }
  void TearDown() override {
    App::End();
    // Taken off after App::End, so that what is logged while the app ends still lands in log. The
    // handler holds this fixture and must not outlive it.
    LogTo({});
  }
  static void Frames(int count) {
    while (count--) {
      App::Step();
      Tell("|");
    }
  }
  std::string log;
};

Steps Lines(int frames, std::string name) {
  for (int i = 0; i < frames; ++i) {
    Tell(name + std::to_string(i));
    co_yield nullptr;
  }
  Tell(name + ".");
}
Steps Parent(Steps child) {
  co_yield child;
  Tell("p.");
}
// Waits for the same object again in each round. With 0.15 s and frames of 0.1 the time is up in
// the second frame and noticed in the third, so w0 comes in frame 3 and w1 in frame 6.
Steps Waits(Ptr<MCoroutine> wait, int times) {
  for (int i = 0; i < times; ++i) {
    co_yield wait;
    Tell("w" + std::to_string(i));
  }
}

// StartCoroutine makes the first step at once, so what stands before the first bar comes from the
// start and the first frame: a0, then a1. A row must finish within its six frames, or its words
// would turn up in the next row.
TEST_F(Routines, CountTheirSteps) {
  struct {
    std::string name;
    std::function<void()> start;
    std::string told;
  } rows[] = {
      {"three frames", [] { MCoroutiner::StartCoroutine(Lines(3, "a"), Tells("done")); },
       "a0 a1 | a2 | a. done | | | | "},
      {"a nested function ends in the step that makes it",
       [] { MCoroutiner::StartCoroutine(Parent(Lines(1, "c")), Tells("done")); }, "c0 c. p. done | | | | | | "},
      {"a longer one goes on step by step", [] { MCoroutiner::StartCoroutine(Parent(Lines(3, "c")), Tells("done")); },
       "c0 c1 c2 | c. | p. done | | | | "},
      {"a registered child: noticed, then advanced",
       [] {
         auto child = MCoroutiner::StartCoroutine(Lines(2, "c"));
         MCoroutiner::StartCoroutine(Waits(child, 1), Tells("done"));
       },
       "c0 c1 | c. | w0 done | | | | "},
      {"one wait, used again", [] { MCoroutiner::StartCoroutine(Waits(Make<MCoroutineTime>(0.15f), 2)); },
       "| | w0 | | | w1 | "},
      {"no delay", [] { MCoroutineTime::StartCoroutine(0, Tells("done")); }, "done | | | | | | "},
      {"never started by anyone",
       [] { MCoroutiner::StartCoroutine(Waits(MCoroutiner::CreateCoroutine(Lines(9, "n")), 1)); }, "w0 | | | | | | "},
      {"in turn",
       [] {
         auto sequence = Make<MCoroutineSequencce>();
         for (float time : {0.2f, 0.1f}) sequence->AddCoroutine(Make<MCoroutineTime>(time)->OnComplete(Tells("next")));
         sequence->OnComplete(Tells("done"))->Start();
         // Added after the start: its nine seconds are not waited for, since done comes in the
         // fifth frame.
         sequence->AddCoroutine(Make<MCoroutineTime>(9.0f));
       },
       "| next | | next | done | | "},
      {"its function is called anew",
       [] {
         // Keeps the function with its arguments, so a restart runs Lines from its beginning. The
         // handler restarts it twice, which makes three runs.
         auto method = MCoroutineMethod::StartCoroutine(Lines, 1, "m");
         method->OnComplete([count = 0](MCoroutine& routine) mutable {
           if (++count < 3) routine.Start();
         });
       },
       "m0 m. m0 | m. m0 | m. | | | | "},
      {"a tween",
       [] {
         auto object = Object::New("Bee");
         // The tween is a parameter and not a capture: the lambda object dies at the end of this
         // statement, while parameters live on in the coroutine.
         MCoroutiner::StartCoroutine([](Ptr<Tween> tween) -> Steps {
           co_yield tween;
           Tell("landed");
         }(MoveTo(object, {1, 0, 0}, {.seconds = 0.2f})));
       },
       "| | | landed | | | "},
  };
  for (auto& row : rows) {
    row.start();
    Frames(6);
    EXPECT_EQ(Told(), row.told) << row.name;
  }
  EXPECT_EQ(MCoroutineManager::Instance()->TotalCount(), 0);
  EXPECT_EQ(log, "");
}

// ---------------------------------------------------------------- errors

struct Broken : MCoroutine {  // can't tell what it waits for
  bool Holds() override { throw M::Error("broken"); }
  std::string Name() const override { return "Broken"; }
  bool IsAutoStart() const override { return true; }
};
Steps Fails(int frames) {
  for (; frames; --frames) co_yield nullptr;
  throw Error("no honey");
}
Task<> FailsLater() {
  co_await NextFrame();
  throw Error("no flowers");
}

TEST_F(Routines, OneThatFailsCostsOnlyItself) {
  auto broken = Make<Broken>();
  EXPECT_THROW(broken->Start(), Error);
  MCoroutineTime::StartCoroutine(0.1f, Tells("delay"));
  MCoroutiner::StartCoroutine(Fails(1), [](MCoroutine& routine) { Tell(routine.Error() ? "failed" : "fine"); });
  Frames(2);
  EXPECT_EQ(Told(), "delay | failed | ");
  EXPECT_EQ(log, "[Broken] error : broken\n[Task] error : no honey\n[Broken] error : broken\n");
  // A Holds that throws does not end the coroutine: it is logged in both frames and goes on until
  // Stop.
  EXPECT_EQ(broken->state(), COROUTINE_STATE::PROCESSING);
  broken->Stop();
  EXPECT_THROW(MCoroutiner::StartCoroutine(Fails(0), Tells("done")), Error);
  Frames(1);
  EXPECT_EQ(Told(), "done | ");
}

template <class T> Steps Catches(T what) {
  try {
    co_yield what;
    Tell("went on");
  } catch (const Error& error) { Tell(error.what()); }
}
// Has no catch, so an error from what it awaits must pass through it to whoever awaits this one.
template <class T> Steps Passes(T what) {
  co_yield what;
  Tell("went on");
}

TEST_F(Routines, AnErrorIsThrownWhereItIsAwaited) {
  MCoroutiner::StartCoroutine(Catches(Fails(0)));
  MCoroutiner::StartCoroutine(Catches(Passes(Fails(2))));
  MCoroutiner::StartCoroutine(Catches(FailsLater()));
  MCoroutiner::StartCoroutine(Catches(MUtils::YieldWait(FailsLater())));
  MCoroutiner::StartCoroutine(Catches(Make<Broken>()));
  auto cancelled = NextFrame();
  MCoroutiner::StartCoroutine(Catches(MUtils::YieldWait(cancelled)));
  // Ended and not failed: the one waiting for it goes on and gets no error.
  cancelled.End();
  Frames(8);
  EXPECT_EQ(Told(), "broken | no honey no flowers went on | no flowers | no honey | | | | | ");
  EXPECT_EQ(log, "");
}

// ---------------------------------------------------------------- ends and beginnings

TEST_F(Routines, AreHeldAndSteppedOnce) {
  auto flag = Make<MCoroutineBool>();
  flag->SetTrue();
  flag->Start();  // registered once, waited for by a parent later
  flag->SetFalse();
  MCoroutiner::StartCoroutine(Waits(flag, 1));
  Frames(2);
  EXPECT_EQ(Told(), "| | ");
  flag->SetTrue();
  Frames(2);
  EXPECT_EQ(Told(), "| w0 | ");

  struct Counts : MCoroutine {
    int steps = 0;
    bool Holds() override { return ++steps % 2 == 0; }
    std::string Name() const override { return "Counts"; }
  };
  auto counts = Make<Counts>();
  // Restarts itself without end through a handler that refers to a local variable, so Dispose has
  // to stop it before the test returns.
  counts->OnComplete([&] { counts->Start(); })->Start();
  Frames(6);
  EXPECT_EQ(counts->steps, 1 + 6 + 6) << "restarted from its own callback";
  counts->Dispose();
}

Ptr<MCoroutiner> self;
// The parameters live in the coroutine's frame. Reading local after how() shows that a Stop or
// Dispose from inside leaves the frame alive until the step is over; the weak pointer in the test
// shows that it is freed later.
Steps EndsItself(std::shared_ptr<int> local, std::function<void()> how) {
  co_yield nullptr;
  how();
  Tell("still here " + std::to_string(*local));
  co_yield nullptr;
  Tell("again");
}

TEST_F(Routines, MayEndThemselves) {
  struct {
    std::function<void()> how;
    std::string told;
    COROUTINE_STATE state;
  } rows[] = {
      {[] { self->Stop(); }, "| still here 5 | | ", COROUTINE_STATE::STOP},
      {[] { self->Dispose(); }, "| still here 5 | | ", COROUTINE_STATE::STOP},
      {[] {
         // The coroutine goes on behind its yield and does not begin anew, hence "again done"
         // without a second "still here".
         self->Stop();
         self->Start();
       },
       "| still here 5 | again done | ", COROUTINE_STATE::DONE},
  };
  for (auto& row : rows) {
    std::weak_ptr<int> local;
    {
      auto made = std::make_shared<int>(5);
      local = made;
      self = MCoroutiner::CreateCoroutine(EndsItself(made, row.how), Tells("done"));
    }
    Frames(1);
    self->Start();
    Frames(2);
    EXPECT_EQ(Told(), row.told);
    EXPECT_EQ(self->state(), row.state);
    self = nullptr;
    Frames(1);
    Told();
    EXPECT_TRUE(local.expired());
  }
}

struct Screen : Component {
  Steps Show() {
    Tell("shown");
    co_yield nullptr;
    Tell("never");
  }
};

TEST_F(Routines, EndWithTheirOwnerAndTheirParent) {
  auto screen = Object::New("Screen")->Add<Screen>();
  auto routine = MCoroutiner::StartCoroutine(screen->Show(), Tells("done"));
  // Show is a method and would go on using its component. Destroying the object stops the routine,
  // and its handler is not called.
  screen->object->DestroyNow();
  Frames(2);
  EXPECT_EQ(Told(), "shown | | ");
  EXPECT_EQ(routine->state(), COROUTINE_STATE::STOP);

  auto child = MCoroutineTime::StartCoroutine(0.1f, Tells("child"), false);
  auto parent = MCoroutiner::StartCoroutine(Waits(child, 1), Tells("parent"));
  // Stopping the parent stops the child it waits for as well, and neither handler is told.
  parent->Stop();
  EXPECT_EQ(child->state(), COROUTINE_STATE::STOP);
  Frames(3);
  EXPECT_EQ(Told(), "| | | ");
}

TEST_F(Routines, WaitForMotionsAndAnswers) {
  auto animator = Object::New("Hero")->Add<Animator>();
  Frames(1);
  Told();
  MCoroutineAnimator::StartCoroutine(animator, "ATTACK", Tells("struck"));
  MCoroutineAnimator::StartCoroutine(animator, {}, Tells("moved"));
  Frames(2);
  EXPECT_EQ(Told(), "| | ");
  animator->Trigger(Id("AttackTrigger"));
  Frames(2);
  EXPECT_EQ(Told(), "| moved | ");
  for (int i = 0; i < 100 && told.find("struck") == told.npos; ++i) Frames(1);
  EXPECT_NE(Told().find("struck"), std::string::npos);
  EXPECT_FALSE(MCoroutineAnimator::StartCoroutine({}));

  Peer peer([](Peer::Line& line) {
    line.ReadTo("\r\n\r\n");
    line.Write("HTTP/1.1 200 OK\r\nContent-Length: 5\r\nConnection: close\r\n\r\nhoney");
  });
  auto request = Make<MCoroutineWebRequest>(peer.Url());
  MCoroutiner::StartCoroutine(Waits(request, 1));
  // The answer comes in real time and not in frames, hence the sleep of a millisecond per frame
  // and the high limit.
  for (int i = 0; i < 20'000 && told.find("w0") == told.npos; ++i) {
    Frames(1);
    usleep(1000);
  }
  EXPECT_EQ(request->www().body, "honey");
  request->Dispose();
}

TEST(UtilsTest, ReadQueriesAndChangeCollections) {
  struct {
    std::string address, pairs;
  } rows[] = {{"/a/b?t=b&v=3", "{t=b,v=3}"}, {"?t=b|p", "{t=b|p}"}, {"/a/b", "{}"}, {"?a.b=%20&c=", "{a.b=%20}"}};
  for (auto& row : rows) EXPECT_EQ(MUtils::ToString(MUtils::ParseQueryString(row.address)), row.pairs);
  EXPECT_THROW(MUtils::ParseQueryString("?a=1&a=2"), Error);
  const std::string endless(100'000, 'a');
  EXPECT_EQ(MUtils::ParseQueryString("?t=" + endless).At("t"), endless);

  List<int> stack = {1, 2, 1, 3};
  // Returns the value and takes away its last occurrence: the 1 at index 2 goes, the one at index
  // 0 stays.
  EXPECT_EQ(MUtils::Remove(stack, 1), 1);
  EXPECT_EQ(stack, (List<int>{1, 2, 3}));
  EXPECT_EQ(MUtils::Remove(stack, 9), std::nullopt);
  MUtils::ListFill(stack, 5, 0);
  MUtils::ListFill(stack, 2, 7);
  EXPECT_EQ(stack, (List<int>{1, 2, 3, 0, 0}));
  Dict<std::string, int> one = {{"a", 1}}, two = {{"b", 2}, {"a", 3}};
  EXPECT_EQ(MUtils::ToString(MUtils::MergeWith(one, two)), "{a=4,b=2}");
}

TEST_F(Routines, TakeWorkFromOtherThreads) {
  // The thread has ended before the frame in which its work runs on the main thread.
  std::thread([] { MainThreadTask::Run([] { Tell(OnMainThread() ? "main" : "other"); }); }).join();
  auto number = MainThreadTask::RunAsync([] { return 7; });
  EXPECT_EQ(Told(), "");
  Frames(1);
  EXPECT_EQ(number.get(), 7);
  EXPECT_EQ(Told(), "main | ");
}

}
}
