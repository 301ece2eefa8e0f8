/*
 * Drives coroutines from start to end and decides when a waiting one is resumed. A run is listed
 * from Start until its body is dropped; while it waits it stands in the list of the run it awaits,
 * whose Close resumes it and whose End ends it too. Waits for time or a condition are kept by
 * their place in the frame, and RunQueue, StepWaits and EndOfFrameWaits finish those that are due,
 * which resumes the waiting tasks inside that call. Runs and waits belong to the main thread;
 * other threads hand work over through Post and its locked queue.
 */
#include "engine/base/task.h"

#include <mutex>
#include <thread>

#include "engine/app/app.h"
#include "engine/app/frame.h"

namespace M {

// ---------------------------------------------------------------- runs

struct Runs {  // every coroutine that has not finished
  static List<Run*>& All() {
    static List<Run*>& all = *new List<Run*>;
    return all;
  }
  // Collects first and ends afterwards, because End takes runs out of All() and may end others
  // too. One that was ended along the way is still held here, and its End returns at once.
  template <class F> static void EndIf(F holds) {
    List<Ptr<Run>> ending;
    for (Run* run : All())
      if (holds(*run)) ending.push_back(run);
    for (auto& run : ending) run->End();
  }
  static void EndOrphans() {
    EndIf([](Run& run) { return run.owner.Gone(); });
  }
};

Run::~Run() = default;

void Run::Start(std::coroutine_handle<> coroutine) {
  body = coroutine;
  inside = true;
  Runs::All().push_back(this);
}

Run::Next Run::Await(Run* what) {
  Ptr<Run> held = this;
  if (!Going() || owner.Gone() || (what && what->state == State::Ended)) {
    // Lowered before End so that End drops the body itself; the DropBody below serves a run that
    // was ended while its own code was running. held is needed because the promise destroyed with
    // the body owns a reference to this run.
    inside = false;
    if (Going()) End();
    DropBody();
    return Next::Waits;
  }
  if (!what || !what->Going()) return Next::GoesOn;
  inside = false;
  awaited = what;
  what->waiting.push_back(held);
  return Next::Waits;
}

void Run::GoOn() {
  if (!Going()) return;
  awaited = nullptr;
  if (owner.Gone()) return End();
  inside = true;
  body.resume();
}

void Run::Finish(std::coroutine_handle<>) {
  inside = false;
  // The body goes before Close, so its locals are destroyed before anyone waiting is resumed.
  DropBody();
  if (Going()) Close();
}

void Run::DropBody() {
  // Emptied first: destructors of the coroutine's locals may end this run and come back here.
  auto coroutine = std::exchange(body, {});
  if (!coroutine) return;
  std::erase(Runs::All(), this);
  coroutine.destroy();
  owner.keeps = nullptr;  // it may hold this very run
}

void Run::Close() {
  assert(OnMainThread());
  Ptr<Run> held = this;
  state = error ? State::Failed : State::Finished;
  onEnd = {};
  for (auto& run : std::exchange(waiting, {})) run->GoOn();
  if (error && !seen)  // the caller may still await it
    Post([held] {
      if (!held->seen) Quietly(held->owner.name, [&] { held->Check(); });
    });
}

void Run::End() {
  assert(OnMainThread());
  if (!Going()) return;
  Ptr<Run> held = this;
  // Set before the rest, so calls that come back through the awaited run, a destructor or the
  // callback return at once.
  state = State::Ended;
  if (auto what = std::exchange(awaited, nullptr)) {
    std::erase(what->waiting, held);
    if (what->waiting.empty()) what->End();  // a shared task goes on for the others
  }
  // A body whose code is on the stack can't be destroyed yet; its next Await or Finish drops it.
  if (!inside) DropBody();
  auto callback = std::exchange(onEnd, {});
  Quietly(owner.name, [&] { callback(); });
  for (auto& run : std::exchange(waiting, {})) {
    run->awaited = nullptr;
    run->End();
  }
}

void Run::Check() const {
  if (error) {
    seen = true;
    std::rethrow_exception(error);
  }
  if (state != State::Finished) throw Error(Going() ? "the task has not finished" : "the task was ended");
}

// ---------------------------------------------------------------- tokens

namespace {
struct Ends : Counted {
  bool done = false;
  List<Ptr<Run>> runs;
};
}

Cancel::Cancel() : ends(Make<Ends>()) {}
bool Cancel::Done() const { return static_cast<Ends&>(*ends).done; }
void Cancel::operator()() const {
  auto held = ends;
  auto& all = static_cast<Ends&>(*held);
  all.done = true;
  for (auto& run : std::exchange(all.runs, {})) run->End();
}
void Run::EndWith(const Cancel& token) {
  auto& ends = static_cast<Ends&>(*token.ends);
  // The body has not started here, so only the state is set; the first Await, made by Begin, then
  // drops it.
  if (ends.done) state = State::Ended;
  std::erase_if(ends.runs, [](auto& run) { return !run->Going(); });
  ends.runs.push_back(this);
}

// ---------------------------------------------------------------- the main queue and the waits

namespace {

std::thread::id mainThread = std::this_thread::get_id();

struct Queue {
  std::mutex lock;
  std::vector<std::function<void()>> work;
};
Queue& TheQueue() {
  static Queue& queue = *new Queue;
  return queue;
}

struct Wait {
  Later<> later;
  std::function<bool()> due;
};
class Waits {  // at one place of the frame; what begins meanwhile is looked at next time
 public:
  Task<> Add(std::function<bool()> due) {
    Later<> later;
    all.push_back({later, std::move(due)});
    return later.task;
  }
  void Look() {
    // Conditions and resumed tasks may call Add. Their waits land in the emptied list, so a loop
    // over NextFrame turns once per look instead of forever.
    auto present = std::exchange(all, {});
    std::erase_if(present, [](Wait& wait) {
      if (wait.later.task.Done()) return true;
      try {
        if (!wait.due()) return false;
        wait.later.Finish();
      } catch (...) { wait.later.Fail(std::current_exception()); }
      return true;
    });
    all.insert(all.begin(), std::make_move_iterator(present.begin()), std::make_move_iterator(present.end()));
  }
  void Clear() { all.clear(); }

 private:
  List<Wait> all;
};

struct Clocks {
  Waits inQueue, atStep, atEnd;
  double game = 0, real = 0, fixed = 0;  // the lengths of the frames so far
};
Clocks& TheClocks() {
  static Clocks& clocks = *new Clocks;
  return clocks;
}
std::function<bool()> After(const double& clock, float seconds) {
  // Allows for rounding in the summed frame lengths: Delay(1) begun at 5 is due from 5.99999. The
  // clock is captured by reference and must outlive the wait.
  return [&clock, end = clock + seconds - 1e-5] { return clock >= end; };
}
bool Always() { return true; }

}

void BeMainThread() { mainThread = std::this_thread::get_id(); }
bool OnMainThread() { return std::this_thread::get_id() == mainThread; }

void Post(std::function<void()> work) {
  Queue& queue = TheQueue();
  std::lock_guard guard(queue.lock);
  queue.work.push_back(std::move(work));
}

Task<> NextFrame() { return TheClocks().inQueue.Add(Always); }
Task<> NextStep() { return TheClocks().atStep.Add(Always); }
Task<> EndOfFrame() { return TheClocks().atEnd.Add(Always); }
Task<> Until(std::function<bool()> condition) { return TheClocks().inQueue.Add(std::move(condition)); }
Task<> Delay(float seconds, Pace pace) {
  Clocks& clocks = TheClocks();
  if (pace == Pace::Fixed) return clocks.atStep.Add(After(clocks.fixed, seconds));
  return clocks.inQueue.Add(After(pace == Pace::Game ? clocks.game : clocks.real, seconds));
}

bool IsQueueWaiting() {
  std::lock_guard guard(TheQueue().lock);
  return !TheQueue().work.empty();
}

namespace {
std::vector<std::function<void()>> TakePosted() {
  std::lock_guard guard(TheQueue().lock);
  // Taken out under the lock but run without it, so work may itself call Post; what it adds runs
  // next time.
  return std::exchange(TheQueue().work, {});
}
}

void RunPosted() {
  for (auto& work : TakePosted()) {
    Quietly("Post", work);
    work = nullptr;  // what it holds ends before the next one runs
  }
}

void RunQueue() {
  Clocks& clocks = TheClocks();
  clocks.game += Time::Frame();
  clocks.real += Time::RealFrame();
  // Comes before the waits, so a condition that posted work makes true is seen in the same frame.
  RunPosted();
  clocks.inQueue.Look();
}

void StepWaits() {
  TheClocks().fixed += Time::step;
  TheClocks().atStep.Look();
}

void EndOfFrameWaits() {
  Runs::EndOrphans();  // before anything looks at a condition of theirs again
  TheClocks().atEnd.Look();
}

void EndAllTasks() {
  Runs::EndIf([](Run&) { return true; });
  Clocks& clocks = TheClocks();
  clocks.inQueue.Clear();
  clocks.atStep.Clear();
  clocks.atEnd.Clear();
  TakePosted();
}

}
