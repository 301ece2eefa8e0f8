// Who holds what. `->` on an empty holder throws Error.
#pragma once
#include <utility>

#include "engine/base/value.h"

namespace M {

[[noreturn]] void ThrowEmpty();

struct Counted {  // models, records, requests, routines, tweens
  Counted() = default;
  Counted(const Counted&) {}  // a copy has holders of its own
  Counted& operator=(const Counted&) { return *this; }
  virtual ~Counted();
  int holders = 1;  // Make adopts the first: a constructor may hand out `this`
};

template <class T> class Ptr {  // counted, not atomic: main thread only
 public:
  constexpr Ptr(std::nullptr_t = nullptr) {}
  Ptr(T* thing) : Ptr(thing, Base(thing)) {}
  Ptr(const Ptr& other) : Ptr(other.thing, other.held) {}
  Ptr(Ptr&& other) noexcept : thing(other.thing), held(other.held) {
    other.thing = nullptr;
    other.held = nullptr;
  }
  template <class D>
    requires(!std::same_as<D, T> && std::convertible_to<D*, T*>)
  Ptr(const Ptr<D>& other) : Ptr(other.Get(), other.held) {}
  ~Ptr() { Release(); }
  Ptr& operator=(Ptr other) noexcept {
    thing = other.thing;
    std::swap(held, other.held);
    return *this;
  }
  static Ptr Adopt(T* made) {  // takes over the holder that a new thing begins with
    Ptr ptr;
    ptr.thing = made;
    ptr.held = Base(made);
    return ptr;
  }
  T* Get() const { return thing; }
  T* operator->() const { return thing ? thing : (ThrowEmpty(), nullptr); }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return thing; }
  bool operator==(const Ptr& other) const { return thing == other.thing; }
  template <class D> Ptr<D> As() const { return dynamic_cast<D*>(thing); }  // empty when it is something else

 private:
  template <class> friend class Ptr;
  static Counted* Base(const T* thing) { return const_cast<std::remove_const_t<T>*>(thing); }
  Ptr(T* thing, Counted* held) : thing(thing), held(held) {
    if (held) ++held->holders;
  }
  void Release() {
    if (held && --held->holders == 0) delete held;
  }
  T* thing = nullptr;
  Counted* held = nullptr;  // the same thing, known even where T is only declared
};

template <class T, class... A> Ptr<T> Make(A&&... values) { return Ptr<T>::Adopt(new T(std::forward<A>(values)...)); }

struct Life {  // one per scene object, its memory never freed
  uint32_t born = 0, used = 0;
};

template <class T> class Ref {  // yours: empty once the object is destroyed
 public:
  constexpr Ref(std::nullptr_t = nullptr) {}
  Ref(T* thing) : thing(thing), life(thing ? thing->GetLife() : nullptr), born(life ? life->born : 0) {}
  template <class D>
    requires(!std::same_as<D, T> && std::convertible_to<D*, T*>)
  Ref(const Ref<D>& other) : thing(other.Get()), life(other.life), born(other.born) {}
  T* Get() const { return life && life->born == born ? thing : nullptr; }
  T* operator->() const {
    if (T* here = Get()) return here;
    ThrowEmpty();
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return Get(); }
  bool operator==(const Ref& other) const { return Get() == other.Get(); }
  const Life* GetLife() const { return life; }
  static Ref Raw(void* thing, const Life* life) {  // T may be declared only; `thing` must be a T
    Ref ref;
    if (thing) {
      ref.thing = static_cast<T*>(thing);
      ref.life = life;
      ref.born = life->born;
    }
    return ref;
  }
  template <class D> Ref<D> As() const {  // another face of the same object: a derived class or an interface
    T* here = Get();
    return here ? Ref<D>::Raw(dynamic_cast<D*>(here), life) : Ref<D>();
  }

 private:
  template <class> friend class Ref;
  T* thing = nullptr;
  const Life* life = nullptr;
  uint32_t born = 0;
};

template <class T> class Lease {  // borrowed from the pool: empty also once it went back
 public:
  constexpr Lease(std::nullptr_t = nullptr) {}
  Lease(T* thing) : Lease(Ref<T>(thing)) {}
  template <class D>
    requires std::convertible_to<D*, T*>
  Lease(const Ref<D>& other) : thing(other), used(other ? other.GetLife()->used : 0) {}
  template <class D>
    requires(!std::same_as<D, T> && std::convertible_to<D*, T*>)
  Lease(const Lease<D>& other) : thing(other.thing), used(other.used) {}
  T* Get() const {
    T* here = thing.Get();
    return here && thing.GetLife()->used == used ? here : nullptr;
  }
  T* operator->() const {
    if (T* here = Get()) return here;
    ThrowEmpty();
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return Get(); }
  bool operator==(const Lease& other) const { return Get() == other.Get(); }
  const Life* GetLife() const { return thing.GetLife(); }
  static Lease Raw(void* thing, const Life* life) {
    Lease lease;
    if (thing) {
      lease.thing = Ref<T>::Raw(thing, life);
      lease.used = life->used;
    }
    return lease;
  }
  template <class D> Lease<D> As() const { return *this ? Lease<D>(thing.template As<D>()) : Lease<D>(); }

 private:
  template <class> friend class Lease;
  Ref<T> thing;
  uint32_t used = 0;
};

}
