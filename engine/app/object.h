// Everything in a scene or on a screen.
#pragma once
#include "engine/base/call.h"

namespace M {

struct Component;
struct Placing;
struct Kin;  // object.cpp: a class of components and whoever belongs to it
enum class Hook : uint8_t { Created, Activated, FirstFrame, FixedStep, EachFrame, LateFrame, Deactivated, Destroyed };

class Object final {
 public:
  std::string name, tag;
  int layer = 0;
  bool survives = false;  // a root that outlives scene changes, with its tree
  static Ref<Object> New(std::string name, Ref<Object> parent = {});
  static Ref<Object> NewPattern(std::string name);  // dormant, with its tree: no hook runs before it is copied
  static Ref<Object> Copy(Ref<Object> pattern, Ref<Object> parent = {});  // of a template, which keeps its placement
  static Ref<Object> Named(std::string_view);                             // an active one
  static const List<Ref<Object>>& Roots();
  template <class T> static Ref<T> Any();        // the oldest active component of a class
  template <class T> static List<Ref<T>> All();  // the active ones, oldest first
  void Destroy(), DestroyNow();                  // at the end of the frame; inside the call
  void Recycled();                               // the pool took the tree back: leases on it end
  bool Active() const { return active; }
  bool ActiveInTree() const { return activeInTree; }
  void SetActive(bool);
  std::string Id() const;  // unique in the process, decimal

  Ref<Object> Parent() const, Child(std::string_view name) const;
  void SetParent(Ref<Object>, bool keepWorld = false);
  const List<Ref<Object>>& Children() const { return children; }
  int Index() const;                         // among its siblings
  void SetIndex(int), LayerTree(int layer);  // clamped; for everything below too

  template <class T> Ref<T> Add();
  Ref<Component> Add(const Type&);
  const std::vector<Component*>& Components() const { return components; }
  template <class T> Ref<T> Get() const;    // by class, base or interface; the first added wins
  template <class T> Ref<T> Above() const;  // here or on the nearest parent
  template <class T> List<Ref<T>> Below(bool inactiveToo = true) const;  // here and in the tree, parents first

  Vec3 Pos() const, LocalPos() const, WorldScale() const, Forward() const, Up() const;
  Vec3 Scale() const { return scale; }
  Quat Turn() const;
  Quat LocalTurn() const { return localTurn; }
  void SetPos(Vec3), SetLocalPos(Vec3), SetScale(Vec3), SetTurn(Quat), SetLocalTurn(Quat);
  Vec3 ToWorld(Vec3 local) const, ToLocal(Vec3 world) const;
  glm::mat4 Matrix() const;  // from here to the world
  const Life* GetLife() const { return life; }
  METHODS(Object, SetActive)

 private:
  friend struct Component;
  friend struct Scenery;  // object.cpp: runs the hooks
  Object() = default;
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  void Refresh() const, Moved() const;
  template <class T> void Gather(List<Ref<T>>& found, bool inactiveToo) const;
  using Is = bool (*)(Component*);             // asked of one of each class
  static Component* Oldest(Is);                // the oldest active one
  static std::vector<Component*> Actives(Is);  // oldest first

  Life* life = nullptr;
  uint64_t number = 0;
  Object* parent = nullptr;
  List<Ref<Object>> children;
  std::vector<Component*> components;
  bool active = true, activeInTree = false, pattern = false, isMarked = false, ending = false, ended = false;

  // Where it stands in the world is worked out when asked for. Whoever has `moved` set has it set in the whole tree.
  Placing* placing = nullptr;
  bool placed = false;  // by a component here or further up, whose plain members may change unnoticed
  mutable bool moved = true;
  mutable Vec3 localPos{0}, pos{0};
  Vec3 scale{1};
  Quat localTurn{1, 0, 0, 0};
  mutable Quat turn{1, 0, 0, 0};
  mutable glm::mat3 axes{1};
  Object* copy = nullptr;  // while its tree is copied
};

struct Placing {  // a component that says where its object stands, as a rectangle does
  virtual ~Placing() = default;
  virtual Vec3 Place() const = 0;  // local; asked whenever someone wants to know
  virtual void SetPlace(Vec3) = 0;
};

struct ClassFacts {    // of a component's class, worked out by the compiler
  uint32_t hooks = 0;  // a bit for each hook that it overrides
  int order = 0;
  Component* (*make)() = nullptr;
};

struct Component {  // hooks that a class does not override cost nothing. A component's first base is a component
  Ref<Object> object;
  bool Enabled() const { return enabled; }
  void Enable(bool);         // as if its object were active or not, for this component alone
  virtual void Created() {}  // once per instance, inside Add or Copy
  virtual void Activated() {}
  virtual void FirstFrame() {}
  virtual void FixedStep() {}
  virtual void EachFrame() {}
  virtual void LateFrame() {}
  virtual void Deactivated() {}
  virtual void Destroyed() {}
  Component() = default;
  Component(const Component&) = delete;
  Component& operator=(const Component&) = delete;
  virtual ~Component();
  static constexpr int order = 0;  // a class may say −1: before the others in each frame
  const Life* GetLife() const { return object->GetLife(); }
  const Type& GetType() const;              // of its own class, whatever it is known as
  bool Running() const { return running; }  // active and enabled
  template <class T> const T* As() const { return const_cast<Component*>(this)->As<T>(); }
  template <class T> T* As();  // another face of it, or none
  template <class T> static const struct ClassFacts* ClassFacts();
  METHODS(Component, Enable)

 private:
  friend class Object;
  friend struct Scenery;
  std::ptrdiff_t& OffsetIn(std::vector<std::ptrdiff_t>& byClass) const;  // PTRDIFF_MIN: not known yet
  Kin* kin = nullptr;
  Component *older = nullptr, *younger = nullptr;  // of the same class
  uint64_t age = 0;
  bool enabled = true, created = false, running = false, started = false, waits = false;
  uint8_t listed = 0;  // a bit for each list of hooks that it stands in
};

template <class T> consteval int OrderOf() {
  if constexpr (requires { typename std::integral_constant<int, T::order>; })
    return T::order;
  else
    return 0;  // a canvas or a camera has an order of its own, that of drawing
}
template <class T> const ClassFacts* Component::ClassFacts() {
#define M_OVERRIDES(hook) \
  (std::is_same_v<decltype(&T::hook), decltype(&Component::hook)> ? 0u : 1u << static_cast<int>(Hook::hook))
  static constexpr struct ClassFacts facts = {
      M_OVERRIDES(Created) | M_OVERRIDES(Activated) | M_OVERRIDES(FirstFrame) | M_OVERRIDES(FixedStep) |
          M_OVERRIDES(EachFrame) | M_OVERRIDES(LateFrame) | M_OVERRIDES(Deactivated) | M_OVERRIDES(Destroyed),
      OrderOf<T>(), []() -> Component* {
        if constexpr (std::default_initializable<T>)
          return new T();
        else
          return nullptr;
      }};
#undef M_OVERRIDES
  return &facts;
}

template <class T> T* Component::As() {
  if constexpr (std::is_same_v<T, Component>) return this;
  constexpr std::ptrdiff_t none = PTRDIFF_MAX;
  static std::vector<std::ptrdiff_t>& offsets = *new std::vector<std::ptrdiff_t>;  // by class: a cast is asked for once
  std::ptrdiff_t& offset = OffsetIn(offsets);
  if (offset == PTRDIFF_MIN) {
    T* cast = dynamic_cast<T*>(this);
    offset = cast ? reinterpret_cast<char*>(cast) - reinterpret_cast<char*>(this) : none;
  }
  return offset == none ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(this) + offset);
}

template <class T> Ref<T> Object::Add() {
  static_assert(std::derived_from<T, Component>);
  Component* added = Add(TypeOf<T>()).Get();
  return added ? Ref<T>::Raw(static_cast<T*>(added), life) : Ref<T>();
}
template <class T> Ref<T> Object::Get() const {
  for (Component* component : components)
    if (T* found = component->As<T>()) return Ref<T>::Raw(found, life);
  return {};
}
template <class T> Ref<T> Object::Above() const {
  for (const Object* here = this; here; here = here->parent)
    if (auto found = here->Get<T>()) return found;
  return {};
}
template <class T> List<Ref<T>> Object::Below(bool inactiveToo) const {
  List<Ref<T>> found;
  Gather(found, inactiveToo);
  return found;
}
template <class T> void Object::Gather(List<Ref<T>>& found, bool inactiveToo) const {
  if (!inactiveToo && !activeInTree) return;
  for (Component* component : components)
    if (T* here = component->As<T>()) found.push_back(Ref<T>::Raw(here, life));
  for (auto& child : children)
    if (child) child->Gather(found, inactiveToo);
}
template <class T> Ref<T> Object::Any() {
  Component* oldest = Oldest([](Component* one) { return one->As<T>() != nullptr; });
  return oldest ? Ref<T>::Raw(oldest->As<T>(), oldest->GetLife()) : Ref<T>();
}
template <class T> List<Ref<T>> Object::All() {
  const auto all = Actives([](Component* one) { return one->As<T>() != nullptr; });
  List<Ref<T>> found;
  found.reserve(all.size());
  for (Component* one : all) found.push_back(Ref<T>::Raw(one->As<T>(), one->GetLife()));
  return found;
}

}
