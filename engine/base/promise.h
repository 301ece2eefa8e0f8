// How tasks work inside. Include task.h instead.
#pragma once
#include <cassert>

#include "engine/base/task.h"

namespace M {

// Whom a coroutine belongs to: the first parameter of a method is the object itself. Something in a scene ends it
// with its destruction, something counted stays alive.
struct Owner {
  std::string_view name = "Task";
  Ptr<Counted> keeps;
  const Life* life = nullptr;
  uint32_t born = 0;
  bool Gone() const { return life && life->born != born; }
  template <class T> void Set(T& owner) {
    if constexpr (requires { owner.operator->(); } || !std::is_class_v<T>) {
    } else if constexpr (std::derived_from<T, Counted>) {
      name = TypeName<std::remove_cv_t<T>>();
      keeps = const_cast<std::remove_cv_t<T>*>(&owner);
    } else if constexpr (SceneThing<T>) {
      name = TypeName<std::remove_cv_t<T>>();
      if ((life = owner.GetLife())) born = life->born;
    }
  }
};

struct Run : Counted {  // what all copies of a task share
  Run() = default;
  Run(const Run&) = delete;
  ~Run() override;
  bool Going() const { return state == State::Going; }
  void End();
  void Close();  // finished, or failed when there is an error: whoever waits goes on, in the order of waiting
  void Check() const;
  std::exception_ptr Failure() const {  // none: it goes on, is done or was ended
    seen |= bool(error);
    return error;
  }

  // Of a task that is a coroutine:
  enum class Next : uint8_t { GoesOn, Waits };
  void Start(std::coroutine_handle<>);
  void EndWith(const Cancel&);
  Next Await(Run* what);  // may destroy the coroutine
  void Finish(std::coroutine_handle<>);

  std::exception_ptr error;
  Callback<> onEnd;
  Owner owner;

 private:
  friend struct Runs;
  enum class State : uint8_t { Going, Finished, Failed, Ended } state = State::Going;
  void GoOn();
  void DropBody();
  std::coroutine_handle<> body;
  bool inside = false;        // its code is on the stack
  mutable bool seen = false;  // its error was thrown at someone
  Ptr<Run> awaited;
  List<Ptr<Run>> waiting;
};

template <class T> struct Outcome : Run {
  std::optional<T> value;
  const T& Result() const {
    Check();
    return *value;
  }
  T Take(bool last) {
    Check();
    if constexpr (std::copy_constructible<T>)
      if (!last) return *value;
    return std::move(*value);
  }
};
template <> struct Outcome<void> : Run {
  void Result() const { Check(); }
  void Take(bool) { Check(); }
};

template <class T> struct Awaiter {
  Ptr<Outcome<T>> what;
  bool await_ready() const { return false; }
  template <class U> bool await_suspend(std::coroutine_handle<Promise<U>> body) {
    return body.promise().run->Await(what.Get()) == Run::Next::Waits;
  }
  T await_resume() {
    if (!what) {
      if constexpr (std::is_void_v<T>)
        return;
      else
        ThrowEmpty();
    } else {
      return what->Take(what->holders == 1);
    }
  }
};

template <class T> struct Returned {
  template <class V = T> void return_value(V&& value) {
    static_cast<Promise<T>*>(this)->run->value.emplace(std::forward<V>(value));
  }
};
template <> struct Returned<void> {
  void return_void() {}
};

template <class A> void EndWithToken(Run& run, A& parameter) {
  if constexpr (std::same_as<std::remove_cv_t<A>, Cancel>) run.EndWith(parameter);
}

// The first parameter of a method is the object itself.
template <class T> constexpr bool isMaybeSelf = !std::is_const_v<T> || std::derived_from<T, Counted> || SceneThing<T>;

template <class T> struct Promise : Returned<T> {
  Ptr<Outcome<T>> run = Make<Outcome<T>>();

  Promise() = default;
  template <class First, class... More> explicit Promise(First& first, More&... more) {
    static_assert(isMaybeSelf<First> && (!std::is_const_v<More> && ...), "a reference would dangle at the first wait");
    run->owner.Set(first);
    EndWithToken(*run, first);
    (EndWithToken(*run, more), ...);
  }
  Task<T> get_return_object() {
    run->Start(std::coroutine_handle<Promise>::from_promise(*this));
    return Task<T>(run);
  }
  void unhandled_exception() { run->error = std::current_exception(); }

  struct Begin {  // with a token that has already been used the body never runs
    bool await_ready() const { return false; }
    bool await_suspend(std::coroutine_handle<Promise> body) {
      return body.promise().run->Await(nullptr) == Run::Next::Waits;
    }
    void await_resume() const {}
  };
  Begin initial_suspend() { return {}; }
  struct Last {
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<Promise> body) const noexcept {
      auto run = body.promise().run;
      run->Finish(body);
    }
    void await_resume() const noexcept {}
  };
  Last final_suspend() noexcept { return {}; }
};

template <class T> bool Task<T>::Done() const { return !run || !run->Going(); }
template <class T> decltype(auto) Task<T>::Result() const { return run->Result(); }
template <class T> Ptr<Run> Task<T>::GetRun() const { return run; }
template <class T> void Task<T>::End() const {
  if (auto held = run) held->End();
}
template <class T> auto Task<T>::operator co_await() const& { return Awaiter<T>{run}; }
template <class T> auto Task<T>::operator co_await() && { return Awaiter<T>{std::move(run)}; }

template <class T> Later<T>::Later() : task(Make<Outcome<T>>()) {}
template <class T> template <class... V> void Later<T>::Finish(V&&... value) const {
  auto run = task.run;
  if (!run->Going()) return;
  if constexpr (!std::is_void_v<T>) run->value.emplace(std::forward<V>(value)...);
  run->Close();
}
template <class T> void Later<T>::Fail(std::exception_ptr error) const {
  auto run = task.run;
  if (!run->Going()) return;
  run->error = std::move(error);
  run->Close();
}
template <class T> void Later<T>::Fail(std::string why) const { Fail(std::make_exception_ptr(Error(std::move(why)))); }
template <class T> void Later<T>::OnEnd(Callback<> callback) const { task.run->onEnd = std::move(callback); }

}
