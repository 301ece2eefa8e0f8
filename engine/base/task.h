// Whatever finishes later returns a Task.
#pragma once
#include <coroutine>

#include "engine/base/call.h"

namespace M {

class Cancel {  // copies are one
 public:
  Cancel();
  void operator()() const;
  bool Done() const;

 private:
  Ptr<Counted> ends;
};
template <class T> struct Promise;      // base/promise.h
template <class T = void> class Task {  // copies share one run
 public:
  using promise_type = Promise<T>;
  bool Done() const;              // also after an error or an early end
  decltype(auto) Result() const;  // throws what went wrong
  void End() const;               // silently, with whatever it waits for and whoever awaits it
  auto operator co_await() const;
};
template <class T = void> struct Later {  // feeds a task by hand: a reply, a button, a closed advertisement
  Task<T> task;
  template <class... V> void Finish(V&&... value) const;
  void Fail(std::string why) const, OnEnd(Callback<>) const;  // ended from outside: abort the work
};
enum class Pace : uint8_t { Game, Real, Fixed };  // scaled frames, unscaled frames, fixed steps
Task<> NextFrame(), NextStep(), EndOfFrame(), Delay(float seconds, Pace = Pace::Game);
Task<> Until(std::function<bool()> condition);  // looked at once per frame
void Post(std::function<void()> work);          // from any thread to the main one: the only way in

}
