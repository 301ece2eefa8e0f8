/*
 * Gives each kind of wait its two halves: StartAdditional records what to measure against, such as
 * an end time, a sent request or an animator state, and Holds, polled afterwards, answers true
 * once the wait is over. The sequence and the method routine instead build a fresh step function
 * at every start and leave the stepping to MCoroutiner. StopAdditional and Dispose let go of what
 * a start has set up.
 */
#include "lib/core/routines/routine_kinds.h"

#include "engine/movement/animator.h"
#include "lib/core/util/number_text.h"

namespace M {

// ---------------------------------------------------------------- times

Ptr<MCoroutine> MCoroutineTime::StartCoroutine(float delay, RoutineHandler completeHandler, bool isRegist) {
  // The handler goes in before Start, because the first step runs inside that call and a wait of
  // zero seconds can be over at once.
  return Make<MCoroutineTime>(delay)->OnComplete(std::move(completeHandler))->Start(isRegist);
}
void MCoroutineTime::StartCoroutineInternal(RoutineHandler doneHandler, bool isRegist) {
  OnComplete(std::move(doneHandler))->Start(isRegist);
}
std::string MCoroutineTime::Name() const { return "MCoroutineTime: delayTime=" + NumberText(delayTime); }
bool MCoroutineTime::Holds() { return Time::Now() >= targetTime; }
void MCoroutineTime::StartAdditional() { targetTime = Time::Now() + delayTime; }

bool MCoroutineRealtime::Holds() { return Time::Utc() >= targetTime; }
// Time::Utc counts in units of 100 ns, so a delay of 1.5 seconds adds 15,000,000.
void MCoroutineRealtime::StartAdditional() { targetTime = Time::Utc() + static_cast<int64_t>(delayTime * 1e7f); }

Steps WaitForSecondsRealtime(float seconds) {
  // The body is suspended until its first step, so the time counts from there and not from the
  // call.
  const double end = Time::Real() + seconds;
  while (Time::Real() < end) co_yield nullptr;
}

// ---------------------------------------------------------------- tasks and answers

void MCoroutineAsync::Dispose() {
  MCoroutine::Dispose();
  // Holds takes a missing operation for a finished one, and Error then has nothing to report.
  operation = nullptr;
}

MCoroutineWebRequest::MCoroutineWebRequest(std::string url, const Dict<std::string, std::string>& form)
    : request{.url = std::move(url), .method = "POST", .body = Form(form)} {}
void MCoroutineWebRequest::StartAdditional() {
  // One request goes out until StopAdditional resets the flag; a further start keeps waiting for
  // the same answer.
  if (!std::exchange(isSent, true)) answer = Send(request);
}
void MCoroutineWebRequest::StopAdditional() {
  // The reply goes with the task, so it has to be read through www() before this; the cleared flag
  // lets the next start send anew.
  answer.End();
  answer = {};
  isSent = false;
}
void MCoroutineWebRequest::Dispose() {
  MCoroutine::Dispose();
  StopAdditional();
  request.body.clear();
}

// ---------------------------------------------------------------- motions

MCoroutineAnimator::MCoroutineAnimator(Ref<Animator> animator, std::string tag)
    : animator(animator), tag(std::move(tag)) {}
Ptr<MCoroutine> MCoroutineAnimator::StartCoroutine(Ref<Animator> animator, std::string tag,
                                                   RoutineHandler completeHandler, bool isRegist) {
  if (!animator) {
    Log(Level::Warning, "[MCoroutineAnimator] animator is null");
    return nullptr;
  }
  return Make<MCoroutineAnimator>(animator, std::move(tag))->OnComplete(std::move(completeHandler))->Start(isRegist);
}
void MCoroutineAnimator::StartAdditional() {
  watched.reset();
  // Without a tag, the state at the start is the one to be left. With a tag, watched stays empty
  // until Holds meets a tagged state.
  if (tag.empty() && animator) watched = animator->State();
}
bool MCoroutineAnimator::Holds() {
  if (!animator) return true;  // nothing moves any more
  // A tagged wait takes two phases: the step that finds the tagged state records it below, and a
  // later step that finds any other state ends the wait here, even if that one carries the same
  // tag.
  if (watched) return animator->State() != *watched;
  if (animator->Tagged(Id(tag))) watched = animator->State();
  return false;
}

// ---------------------------------------------------------------- several in turn

Ptr<MCoroutineSequencce> MCoroutineSequencce::AddCoroutine(Ptr<MCoroutine> routine) {
  if (!Runs()) sequencceList.push_back(std::move(routine));
  return this;
}
Ptr<MCoroutineSequencce> MCoroutineSequencce::AddCoroutine(const List<Ptr<MCoroutine>>& routines) {
  if (!Runs()) sequencceList.insert(sequencceList.end(), routines.begin(), routines.end());
  return this;
}
// Takes out the first match only; a routine listed twice is still there once.
Ptr<MCoroutineSequencce> MCoroutineSequencce::RemoveCoroutine(const Ptr<MCoroutine>& routine) {
  auto found = std::find(sequencceList.begin(), sequencceList.end(), routine);
  if (!Runs() && found != sequencceList.end()) sequencceList.erase(found);
  return this;
}
Ptr<MCoroutineSequencce> MCoroutineSequencce::RemoveCoroutineAt(int index) {
  if (Runs()) return this;
  (void)sequencceList[index];  // throws outside
  sequencceList.erase(sequencceList.begin() + index);
  return this;
}
Ptr<MCoroutineSequencce> MCoroutineSequencce::RemoveCoroutineAll(const Ptr<MCoroutine>& routine) {
  if (!Runs()) std::erase(sequencceList, routine);
  return this;
}

Steps MCoroutineSequencce::Walk(MCoroutineSequencce* sequence) {
  // The loop runs over a copy kept in the coroutine's frame, so Dispose can clear sequencceList
  // without upsetting it.
  for (auto& routine : List<Ptr<MCoroutine>>(sequence->sequencceList)) {
    sequence->current = routine;
    const auto state = routine->state();
    // A routine already under way is only waited for, and a finished one starts again only if it
    // is auto-start. The same MCoroutineTime listed twice is NONE the first time and DONE the
    // second, and is started both times. Start(false) keeps it from the manager, since the
    // sequence steps it.
    if (state == COROUTINE_STATE::NONE || (state != COROUTINE_STATE::PROCESSING && routine->IsAutoStart()))
      routine->Start(false);
    co_yield routine;
  }
}
void MCoroutineSequencce::StartAdditional() {
  MCoroutiner::StartAdditional();
  SetSteps(Walk(this));
}
void MCoroutineSequencce::StopAdditional() {
  // current is emptied before the call, so that coming back here from Stop finds nothing to stop
  // twice.
  if (auto stopped = std::exchange(current, nullptr)) stopped->Stop();
  SetSteps({});
}
void MCoroutineSequencce::Dispose() {
  MCoroutiner::Dispose();
  sequencceList.clear();
}

void MCoroutineMethod::StartAdditional() {
  MCoroutiner::StartAdditional();
  // This only creates the suspended step function, from the argument values copied at
  // construction; its body runs with the first step.
  SetSteps(method());
}

}
