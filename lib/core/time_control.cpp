/*
 * Estimates the server's time between its answers: the last timestamp received plus what the
 * device's clock has advanced since. Update refreshes the estimate each frame and checks that
 * clock against one that can't be set; a jump or a long gap starts a new synchronisation. A
 * successful one sets isSync and, the first time, starts a routine that ticks about once a second
 * and runs the registered second and hour actions. Everything but the stopwatches, isSync and
 * serverUTCTime lives in one State, which Dispose swaps for a new one.
 */
#include "lib/core/time_control.h"

#include "engine/app/app.h"
#include "lib/core/message_center.h"
#include "lib/core/routines/routine_kinds.h"

namespace M {

namespace {

struct Action {
  Callback<> call;
  Ref<Component> owner;
  // Kept apart from owner, because a destroyed owner reads as empty, just like an action that
  // never had one.
  bool isOwned;
};
using Actions = Dict<std::string, Action>;

struct State {
  int64_t clientTimestamp = 0, serverTimestamp = 0;  // when they were told each other, in ms
  int64_t lastClientUpdateTime = 0;
  double lastUpdate = 0;  // the same moment on the clock that nobody can set
  int64_t hour = -1;      // since 1970, when the hour's actions last ran; −1: not in sync since Init
  int asking = 0;         // synchronisations under way
  bool isLost = false;    // the last one failed
  float beforeTimescale = 1;
  Cancel run;
  Ptr<MCoroutiner> timeChangeCoroutine;
  Actions secondChange, hourChange;
};
// Allocated once and never freed, so it can still be used while static objects are destroyed at
// exit.
State& It() {
  static State& state = *new State;
  return state;
}
SortedDict<std::string, int64_t>& Stopwatches() {  // these outlive a restart
  static auto& all = *new SortedDict<std::string, int64_t>;
  return all;
}

int64_t ClientMs() { return Time::Utc() / 10000; }

void RunAll(Actions& actions) {
  for (auto& key : actions.Keys()) {  // an action may add and remove
    // Looked up again for each key, as an earlier action may have removed this one. The call is
    // copied before it runs, so an action can remove itself without destroying the function it is
    // in.
    auto* action = actions.Find(key);
    if (!action) continue;
    if ((action->isOwned && !action->owner) || action->call.Ended())
      actions.Remove(key);
    else
      Quietly("TimeControl", [call = action->call] { call(); });
  }
}

// A second action under the same name replaces the first.
void Add(Actions& actions, const TimeControl::Key& key, Callback<> call) {
  actions[key.name] = {std::move(call), key.owner, key.isOwned};
}

}

Task<std::optional<int64_t>> (*TimeControl::AskServer)() = nullptr;
bool TimeControl::isSync = false;
int64_t TimeControl::serverUTCTime = 0;

void TimeControl::Init() {
  MNotificationManager::AddObserver(MMessage::M_APPLICATION_RESUME, &TimeControl::ApplicationOnHandler);
}

void TimeControl::Dispose() {
  isSync = false;
  MNotificationManager::RemoveObserver(&TimeControl::ApplicationOnHandler);
  It().run();
  if (auto& ticking = It().timeChangeCoroutine) ticking->Dispose();
  // The new State is in place before the old actions are destroyed, so whatever their destructors
  // call here meets a complete one.
  const State old = std::exchange(It(), {});  // what the actions hold ends last
}

// Checks the clock right on resume; a sleep longer than the tolerance leads to a new
// synchronisation.
void TimeControl::ApplicationOnHandler(const MNotification&) { Update(); }

// ---------------------------------------------------------------- the clock

Task<> TimeControl::GetTimestampStart() { return Synchronise(It().run); }

Task<> TimeControl::Synchronise(Cancel) {
  isSync = false;
  // Assumed lost until the end is reached, so a refusal and an exception both leave it set.
  It().isLost = true;
  // The starts are readings of the clock now given up; GetDeltaTime gives 0 until SetDeltaTime is
  // called again.
  Stopwatches().clear();
  // Counts down on every way out, exceptions included. It is a count because synchronisations can
  // overlap.
  struct Asking {
    Asking() { ++It().asking; }
    ~Asking() { --It().asking; }
  } asking;
  if (!AskServer) throw Error("there is no server to ask for the time");
  const auto time = co_await AskServer();
  if (!time) co_return;
  // isLost is still set here; it is the count in asking that keeps SetTimestamp from starting yet
  // another synchronisation.
  SetTimestamp(*time);
  It().isLost = false;
  State& state = It();
  if (state.hour < 0) state.hour = *time / HOUR_TIMESTAMP;  // later ones must not swallow an hour that has passed
  // Made once and kept through later synchronisations; while isSync is false it goes on waiting
  // but skips Tick.
  if (!state.timeChangeCoroutine)
    state.timeChangeCoroutine = MCoroutiner::StartCoroutine([]() -> Steps {
      auto rest = Make<MCoroutineTime>(1.0f);
      // Due at 10.0 and woken at 10.02, it aims for 11.0 and rests 0.98. After a hitch, due at
      // 11.0 but woken at 13.5, it goes on from 13.5 instead of making up each lost second.
      for (double due = Time::Now() + 1;; due = std::max(due + 1, Time::Now())) {  // frames don't add up
        rest->delayTime = static_cast<float>(due - Time::Now());
        co_yield rest;
        if (isSync) Tick();
      }
    }());
  // Set last, when timestamp, hour and ticking are in place; an exception before this leaves the
  // clock out of sync.
  isSync = true;
}

void TimeControl::GetTimestamp(Callback<> callback) {
  // The lambda captures nothing and takes both by value: parameters live in the coroutine's frame,
  // while captures would be gone with the lambda when it resumes. A refusal ends without an
  // exception, hence the check of isSync.
  [](Task<> synchronised, Callback<> callback) -> Task<> {
    co_await synchronised;
    if (isSync) callback();
  }(GetTimestampStart(), std::move(callback));
}

void TimeControl::SetTimestamp(int64_t timestamp) {
  constexpr int64_t end = 253402300800000;  // of the calendar: the year 10000
  if (timestamp < 0 || timestamp >= end) throw Error("no time: " + std::to_string(timestamp));
  // Has to come before the client stamps are overwritten, since Update measures the gap from them.
  Update();  // what was on its way when the phone fell asleep is old: then the server is asked anew
  State& state = It();
  state.lastClientUpdateTime = state.clientTimestamp = ClientMs();
  state.lastUpdate = Time::RealWithSleep();
  serverUTCTime = state.serverTimestamp = timestamp;
  // A timestamp that arrives after a failed synchronisation, with none under way, starts a new
  // one.
  if (state.isLost && !state.asking) GetTimestamp();
}

void TimeControl::Update() {
  // Out of sync the server time stands still. SetTimestamp renews both stamps before isSync
  // returns, so that pause does not count as a gap.
  if (!isSync) return;
  State& state = It();
  const int64_t now = ClientMs(), passed = now - std::exchange(state.lastClientUpdateTime, now);
  const double real = Time::RealWithSleep(), lived = (real - std::exchange(state.lastUpdate, real)) * 1000;
  // If the device's clock is put forward an hour between two frames, passed is about 3,600,000 and
  // lived about 16: the estimate is left alone and the server is asked. If both show ten minutes,
  // the estimate moves on, but the gap exceeds the tolerance and the server is asked too.
  const bool wasClockSet = std::abs(static_cast<double>(passed) - lived) > TOLERANCE_MILLISECONDS;
  if (!wasClockSet) serverUTCTime = state.serverTimestamp + now - state.clientTimestamp;
  if (wasClockSet || passed < 0 || passed > TOLERANCE_MILLISECONDS) GetTimestamp();
}

void TimeControl::Tick() {
  State& state = It();
  RunAll(state.secondChange);
  if (!isSync) return;  // an action has restarted the game
  // Any different hour counts, and only once: from hour 5 straight to 8 the actions run a single
  // time.
  if (const int64_t hour = serverUTCTime / HOUR_TIMESTAMP; std::exchange(state.hour, hour) != hour)
    RunAll(state.hourChange);
}

// ---------------------------------------------------------------- reading it

int64_t TimeControl::LocalTime() { return LocalDateTime().utc / 10000 + 62135596800000; }
DateTime TimeControl::ServerDateTime() { return GetDateTimeByMillseconds(serverUTCTime); }
DateTime TimeControl::LocalDateTime() { return ToLocalDatetime(serverUTCTime); }
// The result carries the zone's offset inside its utc field, so it is for display and calendar
// fields, not for comparing with ServerDateTime.
DateTime TimeControl::ToLocalDatetime(int64_t ms) {
  return GetDateTimeByMillseconds(ms + Time::ZoneMinutes(ms * 10000) * Calendar::MINUTE);
}
std::string TimeControl::ToLocalDateFormat(int64_t ms, std::string_view format) {
  return Calendar::Format(ToTimestamp(ToLocalDatetime(ms)), format);
}

// Read from the scale itself, so a scale of 0 set elsewhere counts as a pause too.
bool TimeControl::IsPause() { return Time::scale == 0; }
void TimeControl::SetIsPause(bool pause) {
  if (pause == IsPause()) return;  // a second pause must not be what is gone back to
  if (pause) It().beforeTimescale = Time::scale;
  Time::scale = pause ? 0 : It().beforeTimescale;
}

// IsAfterNow(start) means that now is later than start. Both comparisons are strict, so the exact
// start and end lie outside.
bool TimeControl::IsBetweenNow(DateTime start, DateTime end) { return IsAfterNow(start) && IsBeforeNow(end); }
bool TimeControl::IsBeforeNow(DateTime time) { return ServerDateTime() < time; }
bool TimeControl::IsAfterNow(DateTime time) { return ServerDateTime() > time; }

// Turns Sunday from 0 into 7: (0 + 6) % 7 + 1 = 7, while Monday stays 1.
int TimeControl::GetServerDayOfWeek() { return (Calendar::Weekday(serverUTCTime) + 6) % 7 + 1; }
// One day back with wrap-around: Monday 1 gives (1 + 5) % 7 + 1 = 7.
int TimeControl::GetServerYesterdayDayOfWeek() { return (GetServerDayOfWeek() + 5) % 7 + 1; }

// ---------------------------------------------------------------- ticks and stopwatches

TimeControl::Key::Key(Component* owner)
    : name("@" + std::to_string(reinterpret_cast<uintptr_t>(owner))), owner(owner), isOwned(true) {}

void TimeControl::AddSecondChangeAction(const Key& key, Callback<> call) { Add(It().secondChange, key, call); }
void TimeControl::AddHourChangeAction(const Key& key, Callback<> call) { Add(It().hourChange, key, call); }
void TimeControl::RemoveSecondChangeAction(const Key& key) { It().secondChange.Remove(key.name); }
void TimeControl::RemoveHourChangeAction(const Key& key) { It().hourChange.Remove(key.name); }

void TimeControl::SetDeltaTime(const std::string& name) {
  // Setting a name again restarts its stopwatch; out of sync nothing is stored.
  if (isSync) Stopwatches()[name] = serverUTCTime;
}
void TimeControl::ClearDeltaTime(const std::string& name) { Stopwatches().Remove(name); }
int64_t TimeControl::GetDeltaTime(const std::string& name) {
  const int64_t* start = Stopwatches().Find(name);
  return isSync && start ? serverUTCTime - *start : 0;
}

}
