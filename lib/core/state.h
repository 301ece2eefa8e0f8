// A value that tells when it changes: the lifecycle of controls, requests and screens.
#pragma once
#include "engine/base/call.h"

namespace M {

template <class...> class MState;

template <class E> class MState<E> {
 public:
  constexpr explicit MState(E initState = {}, bool IsChangeWithSameState = false)
      : current(initState), always(IsChangeWithSameState) {}
  E Current() const { return current; }
  E Prev() const { return prev; }  // the zero value before the first change

  // Calls every handler before it returns. One that sets another state nests that change; the others then hear the
  // newer value. An error of a handler reaches the caller.
  void SetState(E state) {
    if (!always && state == current) return;
    prev = std::exchange(current, state);
    handlers.Call(current);
    handlersWithPrev.Call(current, prev);
  }

  // A handler is held once; adding it again moves it to the end.
  void AddStateChangeHandler(Callback<const E&> handler) {
    handlers.Remove(handler);
    handlers.Add(handler);
  }
  void RemoveStateChangeHandler(const Callback<const E&>& handler) { handlers.Remove(handler); }
  void AddStateChangeWithPrevHandler(Callback<const E&, const E&> handler) {
    handlersWithPrev.Remove(handler);
    handlersWithPrev.Add(handler);
  }
  void RemoveStateChangeWithPrevHandler(const Callback<const E&, const E&>& handler) {
    handlersWithPrev.Remove(handler);
  }
  void ClearStateChangeHandler() {
    handlers.Clear();
    handlersWithPrev.Clear();
  }

 private:
  E current, prev{};
  bool always;
  Listeners<const E&> handlers;
  Listeners<const E&, const E&> handlersWithPrev;
};

template <class T, class E> class MState<T, E> {  // bound to its owner, which handlers find in it
 public:
  constexpr MState(T setTarget, E initState) : owner(std::move(setTarget)), now(initState), before(initState) {}
  const T& target() const { return owner; }
  E current() const { return now; }
  E prev() const { return before; }
  void setState(E state) {
    if (state == now) return;
    before = std::exchange(now, state);
    handlers.Call(*this);
  }
  void addStateChangeHandler(Callback<MState&> handler) { handlers.Add(std::move(handler)); }
  void removeStateChangeHandler(const Callback<MState&>& handler) { handlers.Remove(handler); }
  void clearStateChangeHandler() { handlers.Clear(); }

 private:
  T owner;
  E now, before;
  Listeners<MState&> handlers;
};

ENUM(MStateCommon, NONE = 0, READY, WORKING, DONE, ERROR, UPDATE)
inline bool Abailable(MStateCommon state) { return state != MStateCommon::WORKING; }
inline bool IsDone(MStateCommon state) { return state == MStateCommon::DONE; }
inline bool IsReady(MStateCommon state) { return state == MStateCommon::READY; }

}
