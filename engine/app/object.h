// Everything in a scene or on a screen.
#pragma once
#include "engine/base/call.h"

namespace M {

struct Component;
class Object final {
 public:
  std::string name, tag;
  int layer = 0;
  bool survives = false;  // a root that outlives scene changes, with its tree
  static Ref<Object> New(std::string name, Ref<Object> parent = {});
  static Ref<Object> Copy(Ref<Object> pattern, Ref<Object> parent = {});  // of a template, which keeps its placement
  static Ref<Object> Named(std::string_view);                             // an active one
  template <class T> static Ref<T> Any();                                 // the oldest active component of a class
  void Destroy(), DestroyNow();                                           // at the end of the frame; inside the call
  void Recycled();  // the pool took the tree back: leases on it end
  bool Active() const, ActiveInTree() const;
  void SetActive(bool);
  std::string Id() const;  // unique in the process, decimal

  Ref<Object> Parent() const, Child(std::string_view name) const;
  void SetParent(Ref<Object>, bool keepWorld = false);
  const List<Ref<Object>>& Children() const;
  int Index() const;                         // among its siblings
  void SetIndex(int), LayerTree(int layer);  // clamped; for everything below too

  template <class T> Ref<T> Add();
  Ref<Component> Add(const Type&);
  template <class T> Ref<T> Get() const;    // by class, base or interface; the first added wins
  template <class T> Ref<T> Above() const;  // here or on the nearest parent
  template <class T> List<Ref<T>> Below(bool inactiveToo = true) const;  // here and in the tree, parents first

  Vec3 Pos() const, LocalPos() const, Scale() const, WorldScale() const, Forward() const, Up() const;
  Quat Turn() const, LocalTurn() const;
  void SetPos(Vec3), SetLocalPos(Vec3), SetScale(Vec3), SetTurn(Quat), SetLocalTurn(Quat);
  Vec3 ToWorld(Vec3 local) const, ToLocal(Vec3 world) const;
  const Life* GetLife() const { return life; }

 private:
  Object() = default;
  Life* life = nullptr;
};

enum class Hook : uint8_t { Created, Activated, FirstFrame, FixedStep, EachFrame, LateFrame, Deactivated, Destroyed };
struct ClassFacts {    // of a component's class, worked out by the compiler
  uint32_t hooks = 0;  // a bit for each hook that it overrides
  int order = 0;
  Component* (*make)() = nullptr;
};

struct Component {  // hooks that a class does not override cost nothing
  Ref<Object> object;
  bool Enabled() const;
  void Enable(bool);         // as if its object were active or not, for this component alone
  virtual void Created() {}  // once per instance, inside Add or Copy
  virtual void Activated() {}
  virtual void FirstFrame() {}
  virtual void FixedStep() {}
  virtual void EachFrame() {}
  virtual void LateFrame() {}
  virtual void Deactivated() {}
  virtual void Destroyed() {}
  virtual ~Component() = default;
  static constexpr int order = 0;  // a class may say −1: before the others in each frame
  const Life* GetLife() const { return object->GetLife(); }
  template <class T> static const struct ClassFacts* ClassFacts();
  METHODS(Component, Enable)
};

template <class T> const ClassFacts* Component::ClassFacts() {
#define M_OVERRIDES(hook) \
  (std::is_same_v<decltype(&T::hook), decltype(&Component::hook)> ? 0u : 1u << static_cast<int>(Hook::hook))
  static constexpr struct ClassFacts facts = {
      M_OVERRIDES(Created) | M_OVERRIDES(Activated) | M_OVERRIDES(FirstFrame) | M_OVERRIDES(FixedStep) |
          M_OVERRIDES(EachFrame) | M_OVERRIDES(LateFrame) | M_OVERRIDES(Deactivated) | M_OVERRIDES(Destroyed),
      T::order, []() -> Component* {
        if constexpr (std::default_initializable<T>)
          return new T();
        else
          return nullptr;
      }};
#undef M_OVERRIDES
  return &facts;
}

}
