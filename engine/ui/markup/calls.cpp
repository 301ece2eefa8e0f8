/*
 * Carries out calls that are written as text, with semicolons between them. Spoken takes a call
 * apart, Find looks for its method on nodes, their components or a class, and CallOne makes the
 * values for the parameters and calls through an array of pointers. Calls::Run does this for real;
 * Calls::Faults goes the same way but stops short of the call, to gather the errors.
 */
#include "engine/ui/markup/values.h"

namespace M::Markup {

namespace {

// Direct children come before anything deeper. `except` is a child whose tree has been searched
// already; it can occur at the top level only, so the recursion passes null.
Object* NodeBelow(const Object& top, std::string_view name, const Object* except) {
  for (auto& child : top.Children())
    if (child.Get() != except && child->name == name) return child.Get();
  for (auto& child : top.Children())
    if (child.Get() != except)
      if (Object* found = NodeBelow(*child, name, nullptr)) return found;
  return nullptr;
}

}

// The nearest wins: first what is below here, then here itself, then the same one parent higher.
// So equal names in distant parts of a tree don't clash.
Ref<Object> NodeNear(const Ref<Object>& here, std::string_view name) {
  const Object* searched = nullptr;
  for (Ref<Object> top = here; top; top = top->Parent()) {
    if (Object* found = NodeBelow(*top, name, searched)) return found;
    if (top->name == name) return top;
    searched = top.Get();
  }
  return {};
}

// What comes back is the address of the asked type within the component, which with several bases
// can differ from the component's own.
void* FaceOf(const Ref<Object>& node, const Type& link, const Component* except) {
  if (link.id == &identity<Object>) return node.Get();
  for (Component* component : node->Components())
    if (component != except)
      if (void* face = component->GetType().As(component, link.id)) return face;
  return nullptr;
}

// ---------------------------------------------------------------- calls

namespace {

struct Found {
  const Method* method = nullptr;
  void* self = nullptr;
  Ref<Object> on;
};

Found MethodOn(const Ref<Object>& node, std::string_view name) {
  for (Component* component : node->Components()) {
    void* self = component;
    if (const Method* method = component->GetType().FindMethod(name, &self)) return {method, self, node};
  }
  return {};
}
Found MethodOfNode(const Ref<Object>& node, std::string_view name) {
  return {TypeOf<Object>().FindMethod(name), node.Get(), node};
}

struct Spoken {  // one call, as it is written
  std::string_view target, method;
  std::optional<List<std::string_view>> values;
  // The bracket comes off first, so that a dot in a value such as 0.5 doesn't count. In
  // list.row.Open(1) the last dot splits, and the target is list.row.
  explicit Spoken(std::string_view text) {
    const size_t bracket = text.find('(');
    if (bracket != text.npos) {
      if (!text.ends_with(')')) throw Error("\"" + std::string(text) + "\" lacks its )");
      values = Split(text.substr(bracket + 1, text.size() - bracket - 2), ',');
      text = text.substr(0, bracket);
    }
    const size_t dot = text.rfind('.');
    if (dot != text.npos) target = text.substr(0, dot);
    method = dot == text.npos ? text : text.substr(dot + 1);
  }
};

// Without a target, the components from here upwards are asked, then the node's own methods, but
// those of `here` alone. A node with the target's name hides a class of that name, even if it
// lacks the method.
Found Find(const Ref<Object>& here, const Spoken& call) {
  Found found;
  if (call.target.empty()) {
    for (Ref<Object> node = here; node; node = node->Parent())
      if ((found = MethodOn(node, call.method)).method) return found;
    if ((found = MethodOfNode(here, call.method)).method) return found;
    throw Error("no class from here upwards has a method " + std::string(call.method));
  }
  if (auto node = NodeNear(here, call.target)) {
    if ((found = MethodOn(node, call.method)).method) return found;
    if ((found = MethodOfNode(node, call.method)).method) return found;
    throw Error(std::string(call.target) + " has no method " + std::string(call.method));
  }
  const Type* type = TypeNamed(call.target);
  if (!type) throw Error("there is neither a node nor a class " + std::string(call.target));
  found.method = type->FindMethod(call.method);
  // There is no object at this point and self stays null, so just a method that needs none will
  // do.
  if (!found.method || !found.method->alone)
    throw Error(std::string(call.target) + " has no static method " + std::string(call.method));
  return found;
}

struct Value {  // made for one call
  const Type* type;
  void* made;
  explicit Value(const Type& type) : type(&type), made(type.make ? type.make() : nullptr) {
    if (!made) throw Error("a template can't pass a " + std::string(type.name));
  }
  // The source gives up its pointer, or the value would be dropped twice.
  Value(Value&& other) noexcept : type(other.type), made(std::exchange(other.made, nullptr)) {}
  ~Value() {
    if (made) type->drop(made);
  }
};

void CallOne(const Ref<Object>& here, std::string_view text, std::span<const TypeFunction> brings, void* const* values,
             bool really) {
  const Spoken call(text);
  const Found found = Find(here, call);
  const auto takes = found.method->takes;
  if (call.values && call.values->size() > takes.size())
    throw Error(std::string(call.method) + " takes " + std::to_string(takes.size()) + " values");
  std::vector<Value> made;
  std::vector<void*> passed;
  made.reserve(takes.size());
  for (size_t i = 0; i < takes.size(); ++i) {
    const Type& type = takes[i]();
    // Brought values go to a call without brackets, position by position, where the type is the
    // very same; otherwise the parameter gets a newly made value. If a method takes an int and a
    // float, Open(3) passes 3 and a new float.
    if (!call.values && i < brings.size() && &brings[i]() == &type) {
      passed.push_back(values ? values[i] : nullptr);
      continue;
    }
    made.emplace_back(type);
    passed.push_back(made.back().made);
    // This happens in a dry run too, so that Faults also reports values that can't be read.
    if (call.values && i < call.values->size()) ReadValue(made.back().made, type, (*call.values)[i], here);
  }
  passed.push_back(nullptr);
  if (really) found.method->call(found.self, passed.data());
}

}

// A call is looked up when its turn comes, so it sees what the ones before it have changed.
void Calls::Run(const Ref<Object>& here, void* const* values) const {
  const Lease<Object> use = here;  // a call may close the screen, or give it back
  for (std::string_view call : Split(text, ';')) {
    if (!use) return;
    Quietly(where, [&] { CallOne(here, call, brings, values, true); });
  }
}

List<std::string> Calls::Faults(const Ref<Object>& here) const {
  List<std::string> faults;
  for (std::string_view call : Split(text, ';')) {
    try {
      CallOne(here, call, brings, nullptr, false);
    } catch (const Error& error) { faults.push_back(error.what()); }
  }
  return faults;
}

}
