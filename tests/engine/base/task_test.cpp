/*
 * Follows coroutines through waiting, ending, cancelling and failing by the words they leave in
 * the shared string told. Told returns the text and empties it, so an expectation covers just what
 * happened since the last look. Farewell lives inside a coroutine and tells when its frame is
 * gone. Frame moves a hand-driven clock by 0.1 seconds and runs the queue and the waits, while
 * some tests finish or end tasks directly without a frame.
 */
#include "engine/base/task.h"

#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/frame.h"

namespace M {
namespace {

std::string told;  // what happened, in order
void Tell(std::string what) { told += what + " "; }
std::string Told() { return std::exchange(told, {}); }

// As a local of the coroutine it speaks up whether the body returns, throws or is ended while it
// waits.
struct Farewell {  // tells when the coroutine that holds it is gone
  std::string name;
  ~Farewell() { Tell("~" + name); }
};

struct Tasks : testing::Test {
  void SetUp() override {
    StartClock(0.1f);
    // Throws away words left over from before.
    Told();
  }
  void TearDown() override {
    EndAllTasks();
    LogTo({});
  }
  // The order of these calls is the order in which waiting tasks go on: posted work first, then
  // delays and next frames, and the end of the frame last.
  static void Frame() {
    AdvanceClock();
    RunQueue();
    StepWaits();
    EndOfFrameWaits();
  }
};

// Both parameters are taken by value, so the coroutine's frame owns them for as long as it waits.
Task<int> Number(Task<int> from, std::string name) {
  Farewell farewell{name};
  Tell(name);
  int value = co_await from;
  Tell(name + "=" + std::to_string(value));
  co_return value + 1;
}

TEST_F(Tasks, GoOnAtOnceInTheOrderOfWaiting) {
  Later<int> later;
  // c awaits a, not later. When a finishes, c goes on at once, before b gets the value, though b
  // was waiting earlier.
  auto one = Number(later.task, "a"), two = Number(later.task, "b"), three = Number(one, "c");
  EXPECT_EQ(Told(), "a b c ");
  later.Finish(5);
  // A second result is ignored, so b still reads 5.
  later.Finish(6);
  EXPECT_EQ(Told(), "a=5 ~a c=6 ~c b=5 ~b ");
  EXPECT_EQ(two.Result(), 6);
  // One is added at each stage: 5 becomes 6 in a and 7 in c.
  EXPECT_EQ(three.Result(), 7);
}

TEST_F(Tasks, EndWithWhatTheyWaitForAndWhoeverAwaits) {
  Later<int> later;
  bool aborted = false;
  later.OnEnd([&] { aborted = true; });
  auto inner = Number(later.task, "inner"), outer = Number(inner, "outer"), other = Number(later.task, "other");
  Told();
  // Ends outward to whoever awaits it, but not inward: later.task is still awaited by other, so
  // its OnEnd doesn't run yet.
  inner.End();
  EXPECT_EQ(Told(), "~inner ~outer ");
  EXPECT_TRUE(inner.Done() && outer.Done());
  EXPECT_FALSE(aborted || other.Done()) << "someone else awaits it";
  // An ended task is done but has no result to give.
  EXPECT_THROW(inner.Result(), Error);
  // The last waiter goes, and only now is the awaited work aborted.
  other.End();
  EXPECT_TRUE(aborted);
  Told();
  Number(inner, "late");
  EXPECT_EQ(Told(), "late ~late ") << "nothing to wait for any more";
}

// The token is not used in the body: having it among the parameters is enough to tie the coroutine
// to it.
Task<> WithToken(Cancel, std::string name) {
  Farewell farewell{name};
  for (;;) co_await NextFrame();
}
Task<> EndsItself(Cancel token) {
  Farewell farewell{"itself"};
  // Ends the other three at once, but this coroutine is still running and goes on to its next
  // co_await.
  token();
  Tell("still here");
  // An empty task would let the coroutine pass straight through, so stopping here is due to the
  // token alone.
  co_await Task<>();
  Tell("never");
}

TEST_F(Tasks, OneTokenEndsAllAtOnce) {
  Cancel token;
  List<Task<>> all = {WithToken(token, "1"), WithToken(token, "2"), WithToken(token, "3")};
  Frame();
  EXPECT_EQ(Told(), "");
  EndsItself(token);
  EXPECT_EQ(Told(), "~1 ~2 ~3 still here ~itself ");
  for (auto& task : all) EXPECT_TRUE(task.Done());
  // The token has been used already, so the coroutine is done before its first line.
  EXPECT_TRUE(WithToken(token, "late").Done());
  EXPECT_EQ(Told(), "") << "its body never ran";
}

struct Model : Counted {
  Task<> work;
  ~Model() override { Tell("~Model"); }
  // A coroutine of a counted object holds that object while it runs, so the model survives without
  // any other pointer to it.
  Task<> Work() {
    co_await NextFrame();
    Tell("worked");
  }
};
// Its Life lies outside, so the test can free the figure and still have the counter read.
struct Figure {  // as something in a scene
  Life* life;
  const Life* GetLife() const { return life; }
  bool ready = false;
  Task<> Walk() {
    Farewell farewell{"walk"};
    co_await Until([this] { return ready; });
    Tell("arrived");
  }
};

TEST_F(Tasks, EndWithTheirOwnerOrKeepIt) {
  Make<Model>()->Work();
  Frame();
  EXPECT_EQ(Told(), "worked ~Model ");
  auto model = Make<Model>();
  // A circle of model, task and coroutine. It opens when the coroutine finishes, and the model
  // then goes as well.
  model->work = model->Work();  // they hold each other only as long as it runs
  model = nullptr;
  Frame();
  EXPECT_EQ(Told(), "worked ~Model ");

  Life life;
  auto figure = std::make_unique<Figure>(&life);
  // The second task only awaits the first, to show that the end of the owner reaches the waiter
  // too.
  auto task = figure->Walk(), outer = [](Task<> walk) -> Task<> { co_await walk; }(task);
  Frame();
  EXPECT_FALSE(task.Done());
  // Marks the figure as ended. From here on the condition of Until, which reads ready through
  // this, must not be called.
  ++life.born;
  EndOfFrameWaits();
  figure.reset();  // its memory is gone: nobody may look at its condition again
  Frame();
  EXPECT_EQ(Told(), "~walk ");
  EXPECT_TRUE(outer.Done());
}

Task<> Fails(Task<> first) {
  co_await first;
  throw Error("no more honey");
}
Task<> Catches(Task<> task) {
  try {
    co_await task;
  } catch (const Error& error) { Tell(error.what()); }
}

TEST_F(Tasks, ThrowAtTheAwaitingLineOrLog) {
  LogTo([](Level, std::string_view text) { Tell(std::string(text)); });
  // Fails throws before anyone awaits it, so the error has to be kept until Catches does. In the
  // next line it comes a frame later, with Catches already waiting.
  Catches(Fails({}));
  Catches(Fails(NextFrame()));
  Frame();
  // One more frame, to show that an error that was caught is not logged as well.
  Frame();
  EXPECT_EQ(Told(), "no more honey no more honey ");
  // Nobody awaits this one, so its error goes to the log.
  Fails({});
  Frame();
  EXPECT_EQ(Told(), "[Task] error : no more honey ");
}

// Waits twice in a row, to show that a wait begun while a frame runs belongs to a later one.
Task<> Waits(std::string name, Task<> (*wait)()) {
  for (int i = 0; i < 2; ++i) {
    co_await wait();
    Tell(name);
  }
}

TEST_F(Tasks, MeetTheFrameAtItsPlaces) {
  // The rows are deliberately not in the expected order: the place in the frame decides, not who
  // began to wait first.
  struct {
    std::string name;
    Task<> (*wait)();
  } rows[] = {
      {"end", EndOfFrame},
      {"step", NextStep},
      {"0.15", [] { return Delay(0.15f); }},
      {"0.1", [] { return Delay(0.1f, Pace::Real); }},
      {"0.02", [] { return Delay(0.02f, Pace::Fixed); }},
      {"next", NextFrame},
  };
  for (auto& row : rows) Waits(row.name, row.wait);
  Post([] {
    Tell("posted");
    // Work posted by posted work runs in the next frame, so the queue can't keep a single frame
    // busy for ever.
    Post([] { Tell("again"); });
    // Ends a wait that has just been listed, before the waits of this frame are stepped.
    NextFrame().End();
  });
  Frame();
  EXPECT_EQ(Told(), "posted 0.1 next step 0.02 end ");
  Frame();
  EXPECT_EQ(Told(), "again 0.15 0.1 next step 0.02 end ");
  // The others have finished both rounds by now. The second 0.15 began at 0.2 seconds and stands
  // still while the scale is 0; later it needs two frames, since 0.3 is short of 0.35 and 0.4 is
  // past it.
  Time::scale = 0;
  Frame();
  Frame();
  EXPECT_EQ(Told(), "");
  Time::scale = 1;
  Frame();
  Frame();
  EXPECT_EQ(Told(), "0.15 ");
}

TEST_F(Tasks, WorkThatIsDroppedMayPostMore) {
  int left = 0;
  // The posted work itself does nothing. Its captured pointer posts a new job when it is dropped,
  // and thus adds to the queue while EndAllTasks is emptying it. The deleter doesn't free left,
  // which is a local.
  Post([goodbye = std::shared_ptr<int>(&left, [](int* left) { Post([left] { ++*left; }); })] {});
  EndAllTasks();  // as at the end of the program
  Frame();
  EXPECT_EQ(left, 1);
}

}
}
