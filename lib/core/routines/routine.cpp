/*
 * Runs coroutines in steps: a step function yields what it waits for, and its routine polls that
 * child until it is over before resuming the function. Start takes the first step at once; a
 * registered routine is also listed with the manager, whose UpdateCoroutine steps it on each later
 * pass. Children made from yielded steps, runs, tweens and the like are not registered, so the
 * waiting routine steps them itself. A child's error is kept and handed to the waiting function
 * when it next resumes.
 */
#include "lib/core/routines/routine.h"

#include "lib/core/cached_list.h"
#include "lib/core/routines/routine_kinds.h"

namespace M {

// ---------------------------------------------------------------- step functions

Steps::Frame::~Frame() { std::coroutine_handle<promise_type>::from_promise(body).destroy(); }

bool Steps::Advance(std::exception_ptr thrown) {
  // The body may drop or replace the Steps it was started from; this reference keeps its frame
  // alive until resume returns.
  const Ptr<Frame> held = frame;
  const auto coroutine = std::coroutine_handle<promise_type>::from_promise(held->body);
  if (held->inside) return true;  // it has restarted itself
  if (coroutine.done()) return false;
  held->body.yielded = nullptr;
  held->body.thrown = std::move(thrown);
  held->inside = true;
  coroutine.resume();
  held->inside = false;
  if (auto error = std::exchange(held->body.error, nullptr)) std::rethrow_exception(error);
  return !coroutine.done();
}
Ptr<MCoroutine> Steps::Yielded() const { return frame->body.yielded; }
bool Steps::StartsYielded() const { return frame->body.starts; }
bool Steps::OwnerGone() const { return frame->body.owner.Gone(); }
std::string_view Steps::OwnerName() const { return frame->body.owner.name; }

using Wait = Steps::promise_type::Wait;
Wait Steps::promise_type::StartAndWait(Ptr<MCoroutine> routine) {
  yielded = std::move(routine);
  starts = true;
  return {thrown};
}
// A null routine just waits for the next step. One that doesn't start by itself is taken as it is:
// unless already running, it counts as over at once.
Wait Steps::promise_type::yield_value(Ptr<MCoroutine> routine) {
  yielded = std::move(routine);
  starts = yielded && yielded->IsAutoStart();
  return {thrown};
}
Wait Steps::promise_type::yield_value(Steps steps) {
  return StartAndWait(MCoroutiner::CreateCoroutine(std::move(steps)));
}
Wait Steps::promise_type::yield_value(Ptr<Run> run) {
  return run ? StartAndWait(Make<MCoroutineAsync>(std::move(run))) : yield_value(nullptr);
}
Wait Steps::promise_type::yield_value(Ptr<Tween> tween) {
  return StartAndWait(Make<MCoroutineTween>(std::move(tween)));
}
Wait Steps::promise_type::yield_value(Request request) {
  return StartAndWait(Make<MCoroutineWebRequest>(std::move(request)));
}
Wait Steps::promise_type::yield_value(Ref<Animator> animator) {
  return StartAndWait(Make<MCoroutineAnimator>(animator));
}

// ---------------------------------------------------------------- routines

Ptr<MCoroutine> MCoroutine::OnComplete(RoutineHandler handler) {
  DoneHandler = std::move(handler);
  return this;
}

// The state is set before Step, which does nothing in another state. A short routine can therefore
// be done, its handler called, before Start returns.
Ptr<MCoroutine> MCoroutine::Start(bool regist) {
  Ptr<MCoroutine> held = this;
  if (now == COROUTINE_STATE::PROCESSING) return held;
  now = COROUTINE_STATE::PROCESSING;
  isRegisted = regist;
  if (regist) MCoroutineManager::AddCoroutiner(held);
  StartAdditional();
  Step();
  return held;
}

Ptr<MCoroutine> MCoroutine::ReStart() {
  Ptr<MCoroutine> held = this;
  Stop();
  return Start();
}

void MCoroutine::Stop() {
  if (now == COROUTINE_STATE::PROCESSING) {
    if (isRegisted) MCoroutineManager::RemoveCoroutine(this);
    StopAdditional();
  }
  now = COROUTINE_STATE::STOP;
}

void MCoroutine::Dispose() {
  Stop();
  DoneHandler = {};
}

// True means "not done", which includes a stopped routine; whoever needs to tell the two apart
// must look at the state.
bool MCoroutine::Step() {
  return now == COROUTINE_STATE::PROCESSING && Holds() ? Complete() : now != COROUTINE_STATE::DONE;
}

// The handler is copied because it may dispose this routine and so clear DoneHandler while it
// runs. DONE is set first because Start ignores a routine that is still PROCESSING.
bool MCoroutine::Complete() {
  Ptr<MCoroutine> held = this;
  const auto handler = DoneHandler;
  now = COROUTINE_STATE::DONE;
  handler(*this);
  return now != COROUTINE_STATE::DONE;  // it may have been started again
}

// ---------------------------------------------------------------- routines that run a step function

Ptr<MCoroutiner> MCoroutiner::CreateCoroutine(Steps steps, RoutineHandler completeHandler) {
  auto routine = Make<MCoroutiner>();
  routine->steps = std::move(steps);
  routine->DoneHandler = std::move(completeHandler);
  return routine;
}
Ptr<MCoroutiner> MCoroutiner::StartCoroutine(Steps steps, RoutineHandler completeHandler, bool isRegist) {
  auto routine = CreateCoroutine(std::move(steps), std::move(completeHandler));
  routine->Start(isRegist);
  return routine;
}
// The running step function may call this itself: Start then returns at once, and Step sees that
// `steps` changed and leaves the new ones for the next step.
void MCoroutiner::StartCoroutineInternal(Steps next, RoutineHandler completeHandler, bool isRegist) {
  steps = std::move(next);
  DoneHandler = std::move(completeHandler);
  Start(isRegist);
}
Steps MCoroutiner::Await(Ptr<Run> run) { co_yield run; }

bool MCoroutiner::Step() {
  Ptr<MCoroutine> held = this;
  if (state() != COROUTINE_STATE::PROCESSING) return state() != COROUTINE_STATE::DONE;
  if (!steps || steps.OwnerGone()) {
    Stop();
    return false;
  }
  // The step that sees the child end doesn't resume the function; the one after it does.
  if (child) return StepChild(false);

  Steps running = steps;
  bool goesOn = false;
  try {
    goesOn = running.Advance(std::exchange(thrown, nullptr));
  } catch (...) {
    // The state stays PROCESSING, so the completion handler still runs: the next Advance finds the
    // coroutine done and leads to Complete. A waiting parent picks up the error then.
    error = std::current_exception();  // the next step finds the end
    throw;
  }
  if (state() != COROUTINE_STATE::PROCESSING || !(steps == running))  // it stopped, disposed or restarted itself
    return state() != COROUTINE_STATE::DONE;
  if (!goesOn) {
    // Emptied before the handler runs, so that steps it puts in for a new start are not lost.
    steps = {};
    return Complete();
  }
  child = running.Yielded();
  return !child || StepChild(running.StartsYielded());
}

bool MCoroutiner::StepChild(bool starts) {
  const Ptr<MCoroutine> waited = child;
  bool goesOn = true;
  try {
    if (starts) waited->Start(false);
    // The manager steps a registered child, so here its state is only read; stepping it too would
    // advance it twice in a pass.
    goesOn = waited->state() == COROUTINE_STATE::PROCESSING && (waited->IsRegisted() || waited->Step());
  } catch (...) {
    if (!waited->Error()) {  // a kind that can't tell what it waits for
      thrown = std::current_exception();
      waited->Stop();
      goesOn = false;
    }
  }
  // The child's step may have stopped or restarted this routine, and then `child` is no longer the
  // one waited for and must be left alone.
  if (!goesOn && child == waited) {
    if (auto why = waited->Error()) thrown = why;
    child = nullptr;
  }
  return state() != COROUTINE_STATE::DONE;
}

void MCoroutiner::Stop() {
  // Taken out before Dispose, so that a call back into this routine finds no child to dispose
  // again.
  if (state() == COROUTINE_STATE::PROCESSING)
    if (auto waited = std::exchange(child, nullptr)) waited->Dispose();
  MCoroutine::Stop();
}
void MCoroutiner::Dispose() {
  MCoroutine::Dispose();
  steps = {};
}
std::string MCoroutiner::Name() const { return std::string(steps ? steps.OwnerName() : "MCoroutiner"); }

// ---------------------------------------------------------------- the manager

namespace {
struct Lists {
  CachedList<Ptr<MCoroutine>> ready, running, gone;
};
Lists& TheLists() {
  static Lists& lists = *new Lists;
  return lists;
}
}

// New routines go to `ready`, so a start during a pass leaves `running` untouched. One stopped and
// restarted between passes is still listed and simply stays, without a second entry.
void MCoroutineManager::AddCoroutiner(const Ptr<MCoroutine>& routine) {
  if (!routine || routine->isListed || !Instance()) return;
  routine->isListed = true;
  TheLists().ready.Add(routine);
}
void MCoroutineManager::RemoveCoroutine(const Ptr<MCoroutine>& routine) {
  if (routine) routine->isRegisted = false;  // the next pass drops it
}
int MCoroutineManager::TotalCount() const { return TheLists().running.Count; }

void MCoroutineManager::UpdateCoroutine() {
  auto& [ready, running, gone] = TheLists();
  for (int i = 0; i < ready.Count; ++i) running.Add(std::move(ready[i]));
  ready.Clear();
  auto lives = [](const Ptr<MCoroutine>& routine) {
    return routine->isRegisted && routine->now == COROUTINE_STATE::PROCESSING;
  };
  // Checked right before each step, since an earlier routine in the same pass may have stopped
  // this one.
  for (int i = 0; i < running.Count; ++i) {
    if (!lives(running[i])) continue;
    try {
      running[i]->Step();
    } catch (...) { LogCaught(running[i]->Name()); }
  }
  int left = 0;
  // Closes the gaps and keeps the order: of A, B, C with B done, C moves to place 1, `left` ends
  // at 2 and B goes to `gone`.
  for (int i = 0; i < running.Count; ++i) {
    Ptr<MCoroutine> routine = std::move(running[i]);
    routine->isListed = lives(routine);
    if (routine->isListed)
      running[left++] = std::move(routine);
    else
      gone.Add(std::move(routine));
  }
  running.Count = left;
  for (int i = 0; i < gone.Count; ++i) gone[i] = nullptr;  // what they hold may start others
  gone.Clear();
}

// Clearing the mark lets routines that outlive the manager be listed again later.
void MCoroutineManager::Destroyed() {
  for (auto* list : {&TheLists().ready, &TheLists().running})
    while (list->Count) list->RemoveEnd()->isListed = false;
}

}
