// Callbacks that can be compared, and the one list of listeners.
#pragma once
#include "engine/base/type.h"

namespace M {

template <class T>
concept SceneThing = requires(T* thing) {
  { thing->GetLife() } -> std::convertible_to<const Life*>;
};

template <class... A> struct Call : Counted {
  virtual void Run(A...) = 0;
  virtual bool Same(const Call&) const { return false; }
  virtual bool Ended() const { return false; }
};
// Keeps a counted target alive; a scene object's destruction ends the call, its recycling does not.
template <class T> using Target = std::conditional_t<SceneThing<T>, Ref<T>, Ptr<T>>;

template <class... A> class Callback {  // {this, &Shop::OnSave}, &PlaceControl::OnMode, or a closure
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
      bool Same(const Call<A...>& other) const override {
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
  explicit Callback(Ptr<Call<A...>> what) : what(std::move(what)) {}

  void operator()(A... values) const {  // nothing when empty or when its target is gone
    if (auto call = what) call->Run(std::forward<A>(values)...);
  }
  explicit operator bool() const { return bool(what); }
  bool Ended() const { return what && what->Ended(); }  // its target is gone for good
  bool operator==(const Callback& other) const {
    return what == other.what || (what && other.what && what->Same(*other.what));
  }

 private:
  template <class Held, class Method> Callback(Held target, Method method, int) {
    struct ByMethod : Call<A...> {
      Held target;
      Method method;
      void Run(A... values) override {
        if (auto held = target) (held.Get()->*method)(std::forward<A>(values)...);
      }
      bool Same(const Call<A...>& other) const override {
        auto* same = dynamic_cast<const ByMethod*>(&other);
        return same && same->target == target && same->method == method;
      }
      bool Ended() const override { return !target; }
    };
    auto call = Make<ByMethod>();
    call->target = std::move(target), call->method = method;
    what = call;
  }
  Ptr<Call<A...>> what;
};

// For a model that listens to itself or to its own part: does not keep it alive. It must remove itself before it ends.
template <class T, class B, class R, class... A> Callback<A...> Weak(T* counted, R (B::*method)(A...)) {
  struct ByWeak : Call<A...> {
    T* target;
    R (B::*method)(A...);
    void Run(A... values) override { (target->*method)(std::forward<A>(values)...); }
    bool Same(const Call<A...>& other) const override {
      auto* same = dynamic_cast<const ByWeak*>(&other);
      return same && same->target == target && same->method == method;
    }
  };
  auto call = Make<ByWeak>();
  call->target = counted, call->method = method;
  return Callback<A...>(Ptr<Call<A...>>(call));
}

struct CallsFromTemplate : Counted {          // what a template wrote behind `onClick=`
  virtual void Run(void* const* values) = 0;  // values[i] points to the event's i-th value
  using Relink = void (*)(const Type& link, void* ref);
  virtual Ptr<Counted> CopyFor(Relink) const = 0;  // for a copied tree: every reference it holds goes through Relink
};

template <class... A> class Listeners {
 public:
  constexpr Listeners() = default;
  Listeners(const Listeners& other) : calls(other.calls) {
    if (other.Count()) Shared().all = other.shared->all;
  }
  Listeners& operator=(const Listeners& other) {
    Listeners copy(other);
    return std::swap(shared, copy.shared), std::swap(calls, copy.calls), *this;
  }
  ~Listeners() { Clear(); }

  void Add(Callback<A...> callback) {
    std::erase_if(Shared().all, [](auto& other) { return other.Ended(); });
    shared->all.push_back(std::move(callback)), ++shared->changes;
  }
  void Remove(const Callback<A...>& callback) {  // the last equal one
    for (size_t i = Count(); i-- > 0;)
      if (auto& all = shared->all; all[i] == callback) {
        auto gone = all[i];  // its end may look into this very list
        return ++shared->changes, void(all.erase(all.begin() + i));
      }
  }
  void Clear() {
    if (!shared) return;
    auto gone = std::exchange(shared->all, {});
    ++shared->changes;
  }

  void operator()(A... values) {  // first the template's calls, then those present now, each guarded
    auto present = shared;
    if (calls) {
      void* pointers[] = {const_cast<void*>(static_cast<const void*>(std::addressof(values)))..., nullptr};
      auto held = calls;
      Quietly("Event", [&] { static_cast<CallsFromTemplate&>(*held).Run(pointers); });
    }
    Deliver(present, [&](const Callback<A...>& callback) { Quietly("Event", [&] { callback(values...); }); });
  }
  void Call(A... values) {  // the same unguarded: an error ends the delivery and reaches the caller
    Deliver(shared, [&](const Callback<A...>& callback) { callback(values...); });
  }
  bool Empty() const { return !Count() && !calls; }
  bool HasTemplateCalls() const { return bool(calls); }
  size_t Count() const { return shared ? shared->all.size() : 0; }
  bool Has(const Callback<A...>& callback) const { return shared && shared->Has(callback); }
  Ptr<Counted>& TemplateCalls() { return calls; }
  static constexpr std::array<TypeFunction, sizeof...(A)> takes = {&TypeOf<std::remove_cvref_t<A>>...};

 private:
  struct List : Counted {  // shared with deliveries under way: a listener may end the owner of this list
    M::List<Callback<A...>> all;
    uint32_t changes = 0;
    bool Has(const Callback<A...>& callback) const { return std::find(all.begin(), all.end(), callback) != all.end(); }
  };
  List& Shared() {
    if (!shared) shared = Make<List>();
    return *shared;
  }
  // Who is removed meanwhile is not called any more, who is added waits for the next delivery.
  template <class F> static void Deliver(Ptr<List> list, F call) {
    if (!list || list->all.empty()) return;
    const auto present = list->all;
    const uint32_t before = list->changes;
    for (auto& callback : present)
      if (list->changes == before || list->Has(callback)) call(callback);
  }
  Ptr<List> shared;
  Ptr<Counted> calls;
};
template <class... A> using Event = Listeners<A...>;

}
