/*
 * Searches the type tables at run time for fields, methods, bases and enumeration names. Base
 * classes stand among the fields without a name, so a search tries a class's own entries, then
 * descends into the nameless ones and moves the object pointer to the base part along the way. A
 * type is found by its bare name only after RegisterType has entered it.
 */
#include "engine/base/type.h"

#include "engine/base/text.h"

namespace M {

namespace {

// Exact names win over those that differ in letter case, wherever they stand.
const Field* Search(const Type& type, std::string_view name, void** self, bool anyCase) {
  for (const Field& field : type.fields)
    if (!field.name.empty() && (anyCase ? SameButForCase(field.name, name) : field.name == name)) return &field;
  // Bases come after the class's own fields, so a derived field hides one of the same name. self
  // is moved only on success.
  for (const Field& base : type.fields) {
    if (!base.name.empty()) continue;
    void* inside = self ? base.of(*self) : nullptr;
    if (const Field* found = Search(base.type(), name, self ? &inside : nullptr, anyCase)) {
      if (self) *self = inside;
      return found;
    }
  }
  return nullptr;
}

}

const Field* Type::FindField(std::string_view wanted, void** self) const {
  if (const Field* exact = Search(*this, wanted, self, false)) return exact;
  return Search(*this, wanted, self, true);
}

const Method* Type::FindMethod(std::string_view wanted, void** self) const {
  for (const Method& method : methods)
    if (method.name == wanted) return &method;
  for (const Field& base : fields) {
    if (!base.name.empty()) continue;
    void* inside = self ? base.of(*self) : nullptr;
    if (const Method* found = base.type().FindMethod(wanted, self ? &inside : nullptr)) {
      if (self) *self = inside;
      return found;
    }
  }
  return nullptr;
}

// A null result means no such base, so self must not be null.
void* Type::As(void* self, const void* baseId) const {
  if (id == baseId) return self;
  for (const Field& base : fields)
    if (base.name.empty())
      if (void* found = base.type().As(base.of(self), baseId)) return found;
  return nullptr;
}

// ---------------------------------------------------------------- names

namespace {

Dict<std::string_view, const Type*>& Known() {
  static auto& known = *new Dict<std::string_view, const Type*>;
  return known;
}

}

// A second type with the same bare name replaces the first.
void RegisterType(const Type& type) { Known()[type.name] = &type; }
const Type* TypeNamed(std::string_view bareName) {
  auto* type = Known().Find(bareName);
  return type ? *type : nullptr;
}

std::string_view Choices::Name(int64_t value) const {
  // When two enumerators share a value, the one declared first gives the name.
  for (auto& [name, its] : all)
    if (its == value) return name;
  return {};
}
std::optional<int64_t> Choices::Value(std::string_view wanted) const {
  for (auto& [name, value] : all)
    if (name == wanted) return value;
  for (auto& [name, value] : all)
    if (SameButForCase(name, wanted)) return value;
  return {};
}

const Choices& ReadChoices(std::string_view declaration, std::initializer_list<Enumerator> values) {
  // Never freed; the names are views into declaration, which must live as long.
  Choices& choices = *new Choices;
  for (auto [value] : values) {
    // After NONE in "NONE = 0, ISLAND" the rest is ", ISLAND", and this skips to the I. The min
    // covers find returning npos.
    declaration.remove_prefix(std::min(declaration.size(), declaration.find_first_not_of(" ,\n")));
    std::string_view name = declaration.substr(0, declaration.find_first_of(" ,=\n"));
    if (name.ends_with('_')) name.remove_suffix(1);  // a word that the language keeps for itself
    choices.all.push_back({name, value});
    // In "A = F(1, 2), B" the first comma stands at depth 1 and is passed over; the second ends
    // the value.
    int depth = 0;  // the value may hold commas of its own
    size_t end = 0;
    for (; end < declaration.size() && (declaration[end] != ',' || depth); ++end)
      depth += (declaration[end] == '(') - (declaration[end] == ')');
    declaration.remove_prefix(end);
  }
  return choices;
}

}
