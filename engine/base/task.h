// Whatever finishes later returns a Task. A function that awaits is itself a task:
//   Task<> Shop::Greet() { co_await Delay(1); auto reply = co_await Send({.url = address}); Show(reply.body); }
//
// It runs inside the call up to its first wait and goes on inside the call that ends what it waits for.
// It ends silently with its component (a counted owner stays alive instead), with a Cancel among its parameters,
// and with what it awaits. An error is thrown at the awaiting line, and logged when nobody awaits.
// Pass parameters by value, and never make a capturing lambda a task: both would dangle at the first wait.
#pragma once
#include <coroutine>

#include "engine/base/call.h"

namespace M {

struct Run;
template <class T> struct Outcome;
template <class T> struct Promise;

class Cancel {  // copies are one: ends every task that has it among its parameters
 public:
  Cancel();
  void operator()() const;
  bool Done() const;

 private:
  friend struct Run;
  Ptr<Counted> ends;
};

template <class T = void> class Task {  // copies share one run; an empty one is done
 public:
  using promise_type = Promise<T>;
  Task() = default;
  explicit Task(Ptr<Outcome<T>> run) : run(std::move(run)) {}
  bool Done() const;              // also after an error or an early end
  decltype(auto) Result() const;  // throws what went wrong
  void End() const;               // silently, with whatever it waits for and whoever awaits it
  auto operator co_await() const&;
  auto operator co_await() &&;
  Ptr<Run> GetRun() const;  // for who waits for tasks of any kind; none: an empty one

 private:
  template <class> friend struct Later;
  Ptr<Outcome<T>> run;
};

template <class T = void> struct Later {  // feeds a task by hand: a reply, a button, a closed advertisement
  Task<T> task;
  Later();
  template <class... V> void Finish(V&&... value) const;  // once; later calls change nothing
  void Fail(std::string why) const, Fail(std::exception_ptr) const;
  void OnEnd(Callback<>) const;  // ended from outside: abort the work
};

enum class Pace : uint8_t { Game, Real, Fixed };  // scaled frames, unscaled frames, fixed steps
Task<> NextFrame(), NextStep(), EndOfFrame(), Delay(float seconds, Pace = Pace::Game);
Task<> Until(std::function<bool()> condition);  // looked at once per frame
void Post(std::function<void()> work);          // from any thread to the main one: the only way in
bool OnMainThread();

}

#include "engine/base/promise.h"
