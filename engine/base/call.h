// Callbacks that can be compared, and the one list of listeners.
#pragma once
#include "engine/base/type.h"

namespace M {

template <class T>
concept SceneThing = requires(T* thing) {
  { thing->GetLife() } -> std::convertible_to<const Life*>;
};

struct AnyCall : Counted {  // whatever it takes
  virtual bool Same(const AnyCall&) const { return false; }
  virtual bool Ended() const { return false; }
};
template <class... A> struct Call : AnyCall {
  virtual void Run(A...) = 0;
};
// Keeps a counted target alive; a scene object's destruction ends the call, its recycling does not.
template <class T> using Target = std::conditional_t<SceneThing<T>, Ref<T>, Ptr<T>>;

class AnyCallback {
 public:
  explicit operator bool() const { return bool(what); }
  bool Ended() const { return what && what->Ended(); }  // its target is gone for good
  bool operator==(const AnyCallback& other) const {
    return what == other.what || (what && other.what && what->Same(*other.what));
  }

 protected:
  friend class AnyListeners;
  constexpr AnyCallback() = default;
  explicit AnyCallback(Ptr<AnyCall> what) : what(std::move(what)) {}
  Ptr<AnyCall> what;
};

template <class... A> class Callback : public AnyCallback {  // {this, &Shop::OnSave}, &PlaceControl::OnMode, a closure
 public:
  constexpr Callback(std::nullptr_t = nullptr) {}
  template <class T, class B, class R, class... P>
    requires(std::derived_from<T, B> && std::invocable<R (B::*)(P...), B&, A...>)
  Callback(T* target, R (B::*method)(P...)) : Callback(Target<T>(target), method, 0) {}
  // {use, &Shop::OnGold}: ends with this use of a pooled screen, so there is nothing to remove.
  template <class T, class B, class R, class... P>
    requires(std::derived_from<T, B> && std::invocable<R (B::*)(P...), B&, A...>)
  Callback(const Lease<T>& target, R (B::*method)(P...)) : Callback(target, method, 0) {}
  template <class F>
    requires(std::invocable<F&, A...> && !std::same_as<std::remove_cvref_t<F>, Callback>)
  Callback(F function) {
    struct ByFunction : Call<A...> {
      F function;
      explicit ByFunction(F&& function) : function(std::move(function)) {}
      void Run(A... values) override { (void)function(std::forward<A>(values)...); }
      bool Same(const AnyCall& other) const override {
        if constexpr (std::is_pointer_v<F>) {
          auto* same = dynamic_cast<const ByFunction*>(&other);
          return same && same->function == function;
        } else {
          return false;  // a closure equals only its own copies
        }
      }
    };
    what = Make<ByFunction>(std::move(function));
  }
  explicit Callback(Ptr<Call<A...>> what) : AnyCallback(what) {}

  void operator()(A... values) const {  // nothing when empty or when its target is gone
    if (auto call = what) static_cast<Call<A...>&>(*call).Run(std::forward<A>(values)...);
  }

 private:
  template <class Held, class Method> Callback(Held target, Method method, int) {
    struct ByMethod : Call<A...> {
      Held target;
      Method method;
      void Run(A... values) override {
        if (auto held = target) (held.Get()->*method)(std::forward<A>(values)...);
      }
      bool Same(const AnyCall& other) const override {
        auto* same = dynamic_cast<const ByMethod*>(&other);
        return same && same->target == target && same->method == method;
      }
      bool Ended() const override { return !target; }
    };
    auto call = Make<ByMethod>();
    call->target = std::move(target);
    call->method = method;
    what = call;
  }
};

// For a model that listens to itself or to its own part: does not keep it alive. It must remove itself before it ends.
template <class T, class B, class R, class... A> Callback<A...> Weak(T* counted, R (B::*method)(A...)) {
  struct ByWeak : Call<A...> {
    T* target;
    R (B::*method)(A...);
    void Run(A... values) override { (target->*method)(std::forward<A>(values)...); }
    bool Same(const AnyCall& other) const override {
      auto* same = dynamic_cast<const ByWeak*>(&other);
      return same && same->target == target && same->method == method;
    }
  };
  auto call = Make<ByWeak>();
  call->target = counted;
  call->method = method;
  return Callback<A...>(Ptr<Call<A...>>(call));
}

struct CallsFromTemplate : Counted {          // what a template wrote behind `onClick=`
  virtual void Run(void* const* values) = 0;  // values[i] points to the event's i-th value
  using Relink = void (*)(const Type& link, void* ref);
  virtual Ptr<Counted> CopyFor(Relink) const = 0;  // for a copied tree: every reference it holds goes through Relink
};

class AnyListeners {  // all that doesn't ask what listeners take
 public:
  constexpr AnyListeners() = default;
  AnyListeners(const AnyListeners&);
  AnyListeners& operator=(const AnyListeners&);
  ~AnyListeners() { Clear(); }
  void Clear();
  bool Empty() const { return !Count() && !calls; }
  bool HasTemplateCalls() const { return bool(calls); }
  size_t Count() const { return shared ? shared->all.size() : 0; }
  Ptr<Counted>& TemplateCalls() { return calls; }

 protected:
  struct Shared : Counted {  // with deliveries under way: a listener may end the owner of this list
    List<AnyCallback> all;
    uint32_t changes = 0;
    bool Has(const AnyCallback&) const;
  };
  void Add(const AnyCallback&), Remove(const AnyCallback&);
  Ptr<AnyCall> TakeFirst();

  // Who is removed meanwhile is not called any more, who is added waits for the next delivery.
  static void Deliver(Ptr<Shared>, void (*run)(AnyCall&, void* values), void* values, bool guarded);
  static void CallTemplate(Ptr<Counted> calls, void* const* values);
  Ptr<Shared> shared;
  Ptr<Counted> calls;
};

template <class... A> class Listeners : public AnyListeners {
 public:
  void Add(const Callback<A...>& callback) { AnyListeners::Add(callback); }
  void Remove(const Callback<A...>& callback) { AnyListeners::Remove(callback); }  // the last equal one
  bool Has(const Callback<A...>& callback) const { return shared && shared->Has(callback); }
  Callback<A...> TakeFirst() {  // empty: none is left
    return Callback<A...>(Ptr<M::Call<A...>>(static_cast<M::Call<A...>*>(AnyListeners::TakeFirst().Get())));
  }

  void operator()(A... values) {  // first the template's calls, then those present now, each guarded
    auto present = shared;
    if (calls) {
      void* pointers[] = {const_cast<void*>(static_cast<const void*>(std::addressof(values)))..., nullptr};
      CallTemplate(calls, pointers);
    }
    DeliverTo(present, true, values...);
  }
  void Call(A... values) { DeliverTo(shared, false, values...); }  // an error ends the delivery and reaches the caller
  static constexpr std::array<TypeFunction, sizeof...(A)> takes = {&TypeOf<std::remove_cvref_t<A>>...};

 private:
  static void DeliverTo(const Ptr<Shared>& present, bool guarded, A&... values) {
    if (!present) return;
    auto run = [&](AnyCall& call) { static_cast<M::Call<A...>&>(call).Run(values...); };
    using Run = decltype(run);
    Deliver(present, [](AnyCall& call, void* run) { (*static_cast<Run*>(run))(call); }, &run, guarded);
  }
};
template <class... A> using Event = Listeners<A...>;

}
