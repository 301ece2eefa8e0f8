/*
 * Keeps the tree of objects and runs the hooks of their components. A component is attached,
 * created (which gives it its age) and then settled, which compares its flags with its running
 * state, calls Activated or Deactivated and enters it in the lists that the steps of a frame walk.
 * Hooks may change the tree at nearly any point, so loops go by index or over a snapshot, and
 * flags are set before the hook that could ask for them. Destruction ends references at once, but
 * memory is released in FreeDestroyed, after the lists have been purged.
 */
#include "engine/app/object.h"

#include <cassert>

#include "engine/app/frame.h"

namespace M {

namespace {

// It outlives its object: Free puts it into freeLives instead of deleting it, because references
// may still hold its address.
struct ObjectLife : Life {  // finds the object that a reference speaks of
  Object* object = nullptr;
};

struct Member {  // what a copy takes over
  // Bytes from the start of the component, the same for each instance of the class.
  std::ptrdiff_t at;
  const Type* type;
  bool links;  // refers to other objects somewhere inside
};

}

struct Kin {
  const Type* type;
  const ClassFacts* facts;
  // Its index in Kins(), by which OffsetIn finds the class's entry in a table.
  size_t number;
  std::optional<std::vector<Member>> members;  // worked out at the first copy
  // Ends of a chain through Component::older and younger. Create appends at the young end, so the
  // chain is in order of age.
  Component *oldest = nullptr, *youngest = nullptr;
  bool Has(Hook hook) const { return facts->hooks >> static_cast<int>(hook) & 1; }
};

namespace {

// Held by pointer, so a Kin keeps its address when the vector grows; components and byType store
// that address. The vector is never freed, so it can still be used while other statics are
// destroyed.
std::vector<std::unique_ptr<Kin>>& Kins() {
  static auto& all = *new std::vector<std::unique_ptr<Kin>>;
  return all;
}

Kin& KinOf(const Type& type) {
  static auto& byType = *new std::unordered_map<const Type*, Kin*>;
  Kin*& kin = byType[&type];
  // The entry is null the first time, and stays null if the type is refused, so a second attempt
  // throws again.
  if (!kin) {
    if (!type.more) throw Error(std::string(type.name) + " is no component");
    Kins().push_back(std::make_unique<Kin>(Kin{&type, static_cast<const ClassFacts*>(type.more), Kins().size(), {}}));
    kin = Kins().back().get();
  }
  return *kin;
}

struct HookList {  // components that have one of the hooks of a frame, by order, then by age
  Hook hook;
  void (Component::*method)();
  // `all` is sorted by Before. `fresh` takes in whoever starts running, unsorted, until the next
  // Walk merges it.
  std::vector<Component*> all, fresh;
};

uint64_t lastNumber = 0, lastAge = 0;
List<Ref<Object>> roots;
std::vector<Ref<Object>> marked;  // Destroy was called
std::vector<Object*> graveyard;   // destroyed, their memory still in use by whoever is inside a method
std::vector<Component*> starters;
// CallFixedSteps, CallEachFrames and CallLateFrames pick their list by index, so this order must
// match theirs.
HookList hookLists[] = {{Hook::FixedStep, &Component::FixedStep, {}, {}},
                        {Hook::EachFrame, &Component::EachFrame, {}, {}},
                        {Hook::LateFrame, &Component::LateFrame, {}, {}}};
std::vector<ObjectLife*> freeLives;

// A reused Life keeps its counters. Bury has raised them, so a reference to the former object
// doesn't match the new one.
ObjectLife* NewLife(Object* object) {
  ObjectLife* life;
  if (freeLives.empty())
    life = new ObjectLife;
  else {
    life = freeLives.back();
    freeLives.pop_back();
  }
  life->object = object;
  return life;
}

}

// Make, Attach, Append, Detach and the copying functions change the structure and run no hooks.
// Create, Settle, UpdateTree and EndTree do run them, so after calling these, take nothing about
// the tree for granted.
struct Scenery {  // the hooks of objects and components
  // Order −1 with age 9 comes before order 0 with age 2; with equal orders the lower age wins.
  static bool Before(const Component* one, const Component* other) {
    const int order = one->kin->facts->order, otherOrder = other->kin->facts->order;
    return order != otherOrder ? order < otherOrder : one->age < other->age;
  }
  // The reference goes empty when Bury raises the life's count. The component itself can still be
  // read until Free.
  static bool IsGone(const Component* component) { return !component->object; }

  static void Run(Component* component, void (Component::*hook)()) {
    Quietly(component->kin->type->name, [&] { (component->*hook)(); });
  }

  static void FirstFrame(Component* component) {
    // Cleared even if the hook isn't due now: a component that was switched off meanwhile can then
    // be queued again by Settle.
    component->waits = false;
    if (!component->running || component->started) return;
    // Set before the hook, so nothing that the hook sets off can run it a second time.
    component->started = true;
    Run(component, &Component::FirstFrame);
  }
  static void List(Component* component) {
    for (HookList& list : hookLists) {
      // The hook's place in the enum is its bit: FixedStep is 3, so its bit is 8.
      const uint8_t bit = 1 << static_cast<int>(list.hook);
      // The bit stays set after a component stops running, until Walk takes it out. Switched off
      // and on again between two walks, it is thus not entered twice.
      if (!component->kin->Has(list.hook) || component->listed & bit) continue;
      component->listed |= bit;
      list.fresh.push_back(component);
    }
  }
  static void Walk(HookList& list) {
    const auto unlist = [&](Component* component) {
      if (component->running) return false;
      component->listed &= ~(1 << static_cast<int>(list.hook));
      return true;
    };
    std::erase_if(list.all, unlist);
    std::erase_if(list.fresh, unlist);
    if (!list.fresh.empty()) {
      // `all` is sorted already, so sorting the newcomers and merging is enough.
      std::sort(list.fresh.begin(), list.fresh.end(), Before);
      std::vector<Component*> merged;
      merged.reserve(list.all.size() + list.fresh.size());
      std::merge(list.all.begin(), list.all.end(), list.fresh.begin(), list.fresh.end(), std::back_inserter(merged),
                 Before);
      list.all.swap(merged);
      list.fresh.clear();
    }
    // Hooks that activate others add to `fresh`, not to `all`, so the list holds still here and
    // newcomers wait for the next Walk. Running is asked again for each, since an earlier hook may
    // have switched a later component off; one whose FirstFrame is still due is passed over.
    for (size_t i = 0; i < list.all.size(); ++i)
      if (Component* component = list.all[i]; component->running && component->started) Run(component, list.method);
  }

  // Parents come before their children. The result is a snapshot that hooks can't disturb.
  static void Collect(Object* object, std::vector<Object*>& tree) {
    tree.push_back(object);
    for (auto& child : object->children) Collect(child.Get(), tree);
  }

  static void UpdateActive(Object* object) {
    const bool now =
        object->active && !object->ending && !object->pattern && (!object->parent || object->parent->activeInTree);
    // Below here the state depends on this flag and on the children's own, so if it hasn't
    // changed, nothing further down needs a look.
    if (now == object->activeInTree) return;
    object->activeInTree = now;
    for (auto& child : object->children) UpdateActive(child.Get());
  }

  // Brings a component to the state that its flags ask for. Hooks may change any flag meanwhile.
  static void Settle(Component* component) {
    Object* object = component->object.Get();
    // `created` keeps a half-made copy quiet: a Created hook may switch its tree on or off before
    // the other components have been created.
    const bool should = component->created && component->enabled && object && object->activeInTree;
    if (should == component->running) return;
    // Set before any hook runs, so a hook that leads back here compares with the new state and
    // doesn't repeat the call.
    component->running = should;
    const Kin& kin = *component->kin;
    if (!should) {
      if (kin.Has(Hook::Deactivated)) Run(component, &Component::Deactivated);
      return;
    }
    // Without a FirstFrame hook there is nothing to wait for, and Walk may call the component
    // right away. With one, `waits` keeps it from standing in starters twice.
    if (!component->started) {
      if (!kin.Has(Hook::FirstFrame))
        component->started = true;
      else if (!component->waits) {
        component->waits = true;
        starters.push_back(component);
      }
    }
    List(component);
    if (kin.Has(Hook::Activated)) Run(component, &Component::Activated);
  }
  static void Settle(const std::vector<Object*>& tree) {
    // By index, because a hook may add a component and so move the vector. The objects stay in
    // memory even if a hook destroys them, as freeing is left to FreeDestroyed.
    for (Object* object : tree)
      for (size_t i = 0; i < object->components.size(); ++i) Settle(object->components[i]);
  }
  static void UpdateTree(Object* object) {
    const bool before = object->activeInTree;
    // The flags of the whole tree are brought up to date before the first hook runs, so hooks see
    // a finished state.
    UpdateActive(object);
    if (before == object->activeInTree) return;
    std::vector<Object*> tree;
    Collect(object, tree);
    Settle(tree);
  }

  static void Create(Component* component) {
    // The object can be gone already if the Created hook of another component in the same copy
    // destroyed it.
    if (component->created || !component->object) return;
    component->created = true;
    component->age = ++lastAge;
    Kin& kin = *component->kin;
    // If the youngest is A with age 4 and this one gets age 9, A's `younger` becomes this one, and
    // so does the class's youngest.
    component->older = kin.youngest;
    (kin.youngest ? kin.youngest->younger : kin.oldest) = component;
    kin.youngest = component;
    if (kin.Has(Hook::Created)) Run(component, &Component::Created);
  }
  static void Forget(Component* component) {
    // Components in templates were never created and so stand in no chain.
    if (!component->created) return;
    Kin& kin = *component->kin;
    (component->older ? component->older->younger : kin.oldest) = component->younger;
    (component->younger ? component->younger->older : kin.youngest) = component->older;
  }

  static Component* Attach(Object* object, Kin& kin) {
    Component* component = kin.facts->make();
    if (!component) throw Error(std::string(kin.type->name) + " can't be made: it is abstract or needs arguments");
    // The cast to void gives the start of the whole instance. It must be the component's own
    // address, because member offsets and the twins in RelinkOne are counted from there.
    if (dynamic_cast<void*>(component) != static_cast<void*>(component)) {
      delete component;
      throw Error(std::string(kin.type->name) + ": a component's first base must be a component");
    }
    // Must come before As, which finds its table entry by the class's number.
    component->kin = &kin;
    component->object = object;
    object->components.push_back(component);
    if (auto* placing = component->As<Placing>()) {
      object->placing = placing;
      MarkPlaced(object);
      object->Moved();
    }
    return component;
  }
  static void MarkPlaced(Object* object) {
    const bool placed = object->placing || (object->parent && object->parent->placed);
    // What lies below takes `placed` from its parent, so an unchanged value ends the descent.
    if (placed == object->placed) return;
    object->placed = placed;
    for (auto& child : object->children) MarkPlaced(child.Get());
  }

  static void Detach(Object* object) {
    auto& siblings = object->parent ? object->parent->children : roots;
    // Searched from the end. A template's root isn't in roots, so for it nothing is found or
    // removed.
    for (size_t i = siblings.size(); i-- > 0;)
      if (siblings[i].Get() == object) {
        siblings.erase(siblings.begin() + i);
        break;
      }
    object->parent = nullptr;
  }
  static void Append(Object* object, Object* parent) {
    // The root of a template gets no place in roots, which keeps it out of Roots and Named.
    // Callers see to the active state and, where it matters, to Moved.
    object->parent = parent;
    if (parent)
      parent->children.push_back(object);
    else if (!object->pattern)
      roots.push_back(object);
    MarkPlaced(object);
  }

  static Object* Make(std::string name, Object* parent, bool pattern) {
    auto* object = new Object;
    object->name = std::move(name);
    object->number = ++lastNumber;
    object->life = NewLife(object);
    object->pattern = pattern;
    // The parent's layer is a starting value; CopyTree replaces it with that of the original.
    if (parent) object->layer = parent->layer;
    Append(object, parent);
    return object;
  }

  static Object* CopyTree(Object* from, Object* parent, bool pattern) {
    Object* object = Make(from->name, parent, pattern);
    // Marks the original as part of this copy; CopyMembers and RelinkOne find the counterpart
    // through it until ForgetCopies.
    from->copy = object;
    object->tag = from->tag;
    object->layer = from->layer;
    object->survives = from->survives;
    object->active = from->active;
    object->localPos = from->localPos;
    object->localTurn = from->localTurn;
    object->scale = from->scale;
    // Attached in the same order, so a component and its twin share an index. `enabled` is set
    // directly, as Enable would settle a component that isn't ready.
    for (Component* component : from->components) Attach(object, *component->kin)->enabled = component->enabled;
    for (auto& child : from->children) CopyTree(child.Get(), object, pattern);
    return object;
  }
  // Runs when the whole tree has been made, so that a reference to something further down already
  // has a twin to point to.
  static void CopyMembers(Object* from) {
    for (size_t i = 0; i < from->components.size(); ++i) {
      Component *source = from->components[i], *target = from->copy->components[i];
      for (const Member& member : MembersOf(*source->kin, source)) {
        void* to = reinterpret_cast<char*>(target) + member.at;
        const void* value = reinterpret_cast<char*>(source) + member.at;
        // Events aren't assigned: Relink gives the copy its own set of calls instead.
        if (member.type->assign && member.type->kind != Type::Event) member.type->assign(to, value);
        if (member.links) Relink(*member.type, to, value);
      }
    }
    for (auto& child : from->children) CopyMembers(child.Get());
  }
  static void ForgetCopies(Object* from) {
    from->copy = nullptr;
    for (auto& child : from->children) ForgetCopies(child.Get());
  }

  static const std::vector<Member>& MembersOf(Kin& kin, Component* example) {
    // Measured on one instance and kept for the class.
    if (!kin.members) AddMembers(*kin.type, example, example, kin.members.emplace());
    return *kin.members;
  }
  static void AddMembers(const Type& type, void* self, void* start, std::vector<Member>& members) {
    for (const Field& field : type.fields) {
      void* at = field.of(self);
      const Type& its = field.type();
      // A field without a name is replaced by its own fields, still counted from the start of the
      // component: one at 8 inside a nameless field at 40 is entered as 48.
      if (field.name.empty())
        AddMembers(its, at, start, members);
      else
        members.push_back({static_cast<char*>(at) - static_cast<char*>(start), &its, HasLinks(its)});
    }
  }
  static bool HasLinks(const Type& type) {
    static auto& known = *new std::unordered_map<const Type*, bool>;
    auto [found, first] = known.emplace(&type, false);  // a class that contains itself adds nothing by that
    if (!first) return found->second;
    bool links = type.kind == Type::Link || type.kind == Type::Event;
    if (type.item) links |= HasLinks(type.item());
    for (const Field& field : type.fields) links |= HasLinks(field.type());
    // Looked up anew, because the calls above may have added types and made `found` invalid.
    return known[&type] = links;
  }

  // References inside the copied tree are pointed to the copy. What a counted holder shares stays as it is.
  static void Relink(const Type& type, void* value, const void* from) {
    if (type.kind == Type::Link) return RelinkOne(type, value);
    if (type.kind == Type::Event) {
      auto& calls = type.calls(const_cast<void*>(from));
      if (calls) type.calls(value) = static_cast<CallsFromTemplate&>(*calls).CopyFor(&Scenery::RelinkOne);
      return;
    }
    if (type.kind == Type::Record) {
      for (const Field& field : type.fields) Relink(field.type(), field.of(value), field.of(const_cast<void*>(from)));
    } else if (type.items && HasLinks(type.item())) {
      for (size_t i = 0; i < type.items->count(value); ++i) {
        void* item = type.items->at(value, i);
        const void* source = type.items->at(const_cast<void*>(from), i);
        // The same address on both sides means that copy and original share the item. Relinking it
        // would turn the original's references towards the copy.
        if (item != source) Relink(type.item(), item, source);
      }
    }
  }
  static void RelinkOne(const Type& type, void* link) {
    void* thing = nullptr;
    const Life* life = type.linked(link, &thing);
    if (!life) return;
    Object* object = static_cast<const ObjectLife*>(life)->object;
    // The target lies outside the copied tree, so the copy goes on referring to the same thing as
    // the original.
    if (!object->copy) return;
    void* twin = thing == object ? object->copy : nullptr;
    for (size_t i = 0; !twin && i < object->components.size(); ++i) {
      auto* component = reinterpret_cast<char*>(object->components[i]);
      // A reference may point into a component, not just at its start. With a component of 96
      // bytes at 1000 and a target at 1040, the twin is 40 bytes into the component of the same
      // index in the copy.
      const std::ptrdiff_t at = static_cast<char*>(thing) - component;
      if (at >= 0 && at < static_cast<std::ptrdiff_t>(object->components[i]->kin->type->size))
        twin = reinterpret_cast<char*>(object->copy->components[i]) + at;
    }
    // If the target is neither the object nor inside one of its components, the link is emptied.
    type.bind(link, twin, twin ? object->copy->life : nullptr);
  }

  static void EndTree(Object* root) {
    // Makes UpdateActive switch the tree off, so Deactivated runs before Destroyed, and makes a
    // further DestroyNow on this object do nothing.
    root->ending = true;
    UpdateTree(root);
    for (bool more = true; more;) {  // a hook may still hang something into the tree, or take something out
      more = false;
      std::vector<Object*> tree;
      Collect(root, tree);
      for (Object* object : tree) {
        // Passes over what an earlier pass or a nested DestroyNow has dealt with, and what a hook
        // has moved out of the tree, which lives on.
        if (object->ended || !IsBelow(object, root)) continue;
        // Set before the hooks, after which SetParent refuses to move the object. Another pass
        // follows until one finds nobody new.
        object->ended = more = true;
        for (size_t i = 0; i < object->components.size(); ++i) {
          Component* component = object->components[i];
          if (component->created && component->kin->Has(Hook::Destroyed)) Run(component, &Component::Destroyed);
        }
      }
    }
    // Must precede Bury: Detach finds the object through its siblings' references, which Bury
    // makes empty.
    Detach(root);
    Bury(root);
  }
  // The root counts as below itself.
  static bool IsBelow(const Object* object, const Object* root) {
    while (object && object != root) object = object->parent;
    return object;
  }
  static void Bury(Object* object) {
    for (auto& child : object->children) Bury(child.Get());
    for (Component* component : object->components) Forget(component);
    // `born` ends the references to the object, `used` the leases on it. Recycled raises `used`
    // alone.
    ++object->life->born;
    ++object->life->used;
    graveyard.push_back(object);
  }
  static void Free(Object* object) {
    for (Component* component : object->components) delete component;
    auto* life = static_cast<ObjectLife*>(object->life);
    life->object = nullptr;
    freeLives.push_back(life);
    delete object;
  }
};

// ---------------------------------------------------------------- the steps of a frame

void CallFirstFrames() {
  // Whoever is queued by these hooks goes into a new round, sorted by itself. The loop ends with
  // the first round that queues nobody.
  while (!starters.empty()) {  // what they make is drawn in this frame too
    auto present = std::exchange(starters, {});
    std::sort(present.begin(), present.end(), Scenery::Before);
    for (Component* component : present) Scenery::FirstFrame(component);
  }
}
void CallFixedSteps() { Scenery::Walk(hookLists[0]); }
void CallEachFrames() { Scenery::Walk(hookLists[1]); }
void CallLateFrames() {
  Scenery::Walk(hookLists[2]);
  // For components that a LateFrame hook has brought in.
  CallFirstFrames();
}

void FreeDestroyed() {
  // By index and with a copy of the reference, since Destroyed hooks may mark more objects and
  // move the vector. Those are destroyed in the same loop; references to objects already gone are
  // empty.
  for (size_t i = 0; i < marked.size(); ++i)
    if (auto object = marked[i]) object->DestroyNow();
  marked.clear();
  if (graveyard.empty()) return;
  // The lists hold plain pointers, so the dead must leave them before Free deletes the components.
  std::erase_if(starters, Scenery::IsGone);
  for (HookList& list : hookLists) {
    std::erase_if(list.all, Scenery::IsGone);
    std::erase_if(list.fresh, Scenery::IsGone);
  }
  for (Object* object : std::exchange(graveyard, {})) Scenery::Free(object);
}

// ---------------------------------------------------------------- objects

namespace {

Object* Living(const Ref<Object>& parent) {  // none for a root; a parent that is gone is a mistake
  // An empty reference that still has a life once had an object; one without a life was never set
  // and means a root.
  if (!parent && parent.GetLife()) throw Error("the parent is destroyed");
  return parent.Get();
}

}

Ref<Object> Object::New(std::string name, Ref<Object> parent) {
  Object* under = Living(parent);
  // What is made below a template becomes part of it.
  Object* object = Scenery::Make(std::move(name), under, under && under->pattern);
  Scenery::UpdateActive(object);
  return object;
}

Ref<Object> Object::NewPattern(std::string name) { return Scenery::Make(std::move(name), nullptr, true); }

Ref<Object> Object::Copy(Ref<Object> pattern, Ref<Object> parent) {
  Object *from = &*pattern, *under = Living(parent);
  Object* object = Scenery::CopyTree(from, under, under && under->pattern);
  Scenery::CopyMembers(from);
  // Before any hook: a hook may copy something itself, and RelinkOne would take marks left here
  // for part of that copy.
  Scenery::ForgetCopies(from);
  Scenery::UpdateActive(object);
  if (object->pattern) return object;
  // Taken before the hooks, so the caller gets an empty reference if one of them destroys the
  // copy.
  const Ref<Object> made = object;
  std::vector<Object*> tree;
  Scenery::Collect(object, tree);
  // Created runs on the whole tree before Activated runs on any of it, so an Activated hook finds
  // its neighbours created.
  for (Object* each : tree)
    for (size_t i = 0; i < each->components.size(); ++i) Scenery::Create(each->components[i]);
  Scenery::Settle(tree);
  return made;
}

Ref<Object> Object::Named(std::string_view name) {
  const auto find = [&](auto& find, const List<Ref<Object>>& among) -> Object* {
    for (auto& object : among) {
      // An inactive object hides everything below it. The search goes to the bottom of one root
      // before it looks at the next, so a deep match there wins over the next root itself.
      if (!object->activeInTree) continue;
      if (object->name == name) return object.Get();
      if (Object* below = find(find, object->children)) return below;
    }
    return nullptr;
  };
  return find(find, roots);
}

const List<Ref<Object>>& Object::Roots() { return roots; }

Component* Object::Oldest(Is is) {
  Component* oldest = nullptr;
  for (auto& kin : Kins()) {
    // The question depends on the class alone, so one instance answers for all of its kind,
    // running or not.
    Component* one = kin->oldest;
    if (!one || !is(one)) continue;
    while (one && !one->running) one = one->younger;
    if (one && (!oldest || one->age < oldest->age)) oldest = one;
  }
  return oldest;
}
std::vector<Component*> Object::Actives(Is is) {
  std::vector<Component*> all;
  for (auto& kin : Kins())
    if (kin->oldest && is(kin->oldest))
      for (Component* one = kin->oldest; one; one = one->younger)
        if (one->running) all.push_back(one);
  // Each class's chain is in order of age, but chains of several classes follow one another here.
  // The order that a class declares plays no part.
  std::sort(all.begin(), all.end(), [](Component* one, Component* other) { return one->age < other->age; });
  return all;
}

void Object::Destroy() {
  // Marked once, however often it is called. The object keeps running until FreeDestroyed.
  if (!std::exchange(isMarked, true)) marked.push_back(this);
}
void Object::DestroyNow() {
  if (!ending) Scenery::EndTree(this);
}
void Object::Recycled() {
  ++life->used;
  for (auto& child : children) child->Recycled();
}

void Object::SetActive(bool now) {
  // Hooks run inside this call, but not when the flag already had this value.
  if (std::exchange(active, now) != now) Scenery::UpdateTree(this);
}
std::string Object::Id() const { return std::to_string(number); }

// ---------------------------------------------------------------- the tree

Ref<Object> Object::Parent() const { return parent; }

Ref<Object> Object::Child(std::string_view name) const {
  for (auto& child : children)
    if (child->name == name) return child;
  return {};
}

void Object::SetParent(Ref<Object> to, bool keepWorld) {
  Object* under = Living(to);
  if (under == parent) return;
  // This and the two checks below come before any change, so a refused move leaves the tree as it
  // was.
  if (ended) throw Error(name + " is being destroyed");
  if (under && Scenery::IsBelow(under, this)) throw Error(name + " can't hang below itself");
  if ((under && under->pattern) != pattern) throw Error(name + ": what is in a template stays there");
  // Read while the old parent still counts; after Detach these would give other values.
  const Vec3 worldPos = Pos(), worldScale = WorldScale();
  const Quat worldTurn = Turn();
  Scenery::Detach(this);
  Scenery::Append(this, under);
  Moved();
  if (keepWorld) {
    SetTurn(worldTurn);
    const Vec3 above = under ? under->WorldScale() : Vec3(1);
    // A world scale of 6 below a parent's 2 becomes 3. Where the parent's scale is 0 no value
    // could restore it, and 0 avoids the division.
    for (int i = 0; i < 3; ++i) scale[i] = above[i] == 0 ? 0 : worldScale[i] / above[i];
    SetPos(worldPos);
  }
  // Last, so hooks that run because of the new parent find the object in its final place.
  Scenery::UpdateTree(this);
}

int Object::Index() const {
  auto& siblings = parent ? parent->children : roots;
  for (size_t i = 0; i < siblings.size(); ++i)
    if (siblings[i].Get() == this) return static_cast<int>(i);
  return 0;
}

void Object::SetIndex(int index) {
  auto& siblings = parent ? parent->children : roots;
  // Without siblings `last` would be −1, a range that std::clamp doesn't allow.
  if (siblings.empty()) return;
  const int last = static_cast<int>(siblings.size()) - 1, from = Index(), to = std::clamp(index, 0, last);
  const auto at = siblings.begin();
  // In A B C D, moving A from 0 to 2 gives B C A D; the line below moves D from 3 to 1 and gives A
  // D B C.
  if (to > from) std::rotate(at + from, at + from + 1, at + to + 1);
  if (to < from) std::rotate(at + to, at + from, at + from + 1);
}

void Object::LayerTree(int to) {
  layer = to;
  for (auto& child : children) child->LayerTree(to);
}

// ---------------------------------------------------------------- components

Ref<Component> Object::Add(const Type& type) {
  Component* component = Scenery::Attach(this, KinOf(type));
  // The hooks below may destroy this object. Its memory stays until FreeDestroyed, so `life` can
  // still be read, and a changed `born` tells that there is nothing left to return.
  const Life before = *life;
  if (!pattern) {
    Scenery::Create(component);
    Scenery::Settle(component);
  }
  return life->born == before.born ? Ref<Component>::Raw(component, life) : Ref<Component>();
}

Component::~Component() = default;
void Component::Enable(bool now) {
  // Without a kin the component isn't attached yet, as in its constructor; then the flag alone is
  // kept for a later Settle.
  if (std::exchange(enabled, now) != now && kin) Scenery::Settle(this);
}
const Type& Component::GetType() const { return *kin->type; }
std::ptrdiff_t& Component::OffsetIn(std::vector<std::ptrdiff_t>& byClass) const {
  // Grows with room to spare, so that not each new class costs a resize: number 20 makes 36
  // entries. PTRDIFF_MIN marks those that As has yet to work out.
  if (kin->number >= byClass.size()) byClass.resize(kin->number + 16, PTRDIFF_MIN);
  return byClass[kin->number];
}

}
