// The one table behind JSON, sheets, patches, templates, database and calls by name.
#pragma once
#include <array>
#include <optional>
#include <span>
#include <tuple>

#include "engine/base/each.h"
#include "engine/base/hold.h"

namespace boost::json {
class value;
}

namespace M {

struct Type;
using TypeFunction = const Type& (*)();  // asked for when needed: classes may contain each other
template <class T> const Type& TypeOf();
template <> const Type& TypeOf<boost::json::value>();  // known where JSON is only declared
template <> const Type& TypeOf<Dict<std::string, boost::json::value>>();

struct Field {  // no name: a base class
  std::string_view name;
  void* (*of)(void* owner);
  TypeFunction type;
};
struct Method {
  std::string_view name;
  std::span<const TypeFunction> takes;
  void (*call)(void* self, void* const* values);  // values[i] points to a value of the type takes[i]
  bool alone = false;                             // a static method: self is ignored
};
struct Items {  // lists, maps, holders, without naming their type
  size_t (*count)(const void*);
  void* (*at)(void*, size_t);
  const void* (*key)(const void*, size_t);  // none in lists and holders
  void* (*add)(void*, const void* key);     // the new item; that of an equal key; none: it can't be made
  void (*remove)(void*, size_t);
};
struct Choices {  // the names of an enumeration and their values, in the order of declaration
  List<std::pair<std::string_view, int64_t>> all;
  std::string_view Name(int64_t value) const;                 // empty: no such value
  std::optional<int64_t> Value(std::string_view name) const;  // exact, then ignoring case
};

struct Type {
  enum Kind : uint8_t {
    Flag,
    Whole,
    Real,
    Text,
    Choice,
    Record,
    List,
    Map,
    Holder,
    Link,
    Event,
    Special
  } kind = Record;
  bool isSigned = false;
  size_t size = 0;
  std::string_view name, space;  // bare class name; its namespace
  const void* id = nullptr;      // the same for the same class; that of the class a Link refers to
  std::span<const Field> fields;
  std::span<const Method> methods;
  TypeFunction key = nullptr, item = nullptr;
  const Items* items = nullptr;
  const Choices* choices = nullptr;
  std::span<const TypeFunction> takes;  // of an event

  void* (*make)() = nullptr;  // none: it needs arguments
  void (*drop)(void*) = nullptr;
  void (*assign)(void* to, const void* from) = nullptr;
  void (*read)(void*, const boost::json::value&) = nullptr;  // Special only
  void (*write)(const void*, boost::json::value&) = nullptr;
  void (*bind)(void* link, void* thing, const Life*) = nullptr;  // Link only
  const Life* (*linked)(const void* link, void** thing) = nullptr;
  Ptr<Counted>& (*calls)(void* event) = nullptr;  // Event only
  const void* more = nullptr;                     // what the scene knows about a component's class
  Counted* (*counted)(void*) = nullptr;           // none: not a Counted

  // Of this class or a base. `self`, when given, is moved to the class that has it.
  const Field* FindField(std::string_view, void** self = nullptr) const;
  const Method* FindMethod(std::string_view, void** self = nullptr) const;
  void* As(void* self, const void* baseId) const;  // none: no such base
};

template <class T> inline constexpr char identity = 0;  // its address serves as the class's identity

void RegisterType(const Type&);
template <class... T> void Register() {
  (RegisterType(TypeOf<T>()), ...);
}  // one list per room: classes that templates name
const Type* TypeNamed(std::string_view bareName);

// Half a letter, which some cut or write, shuts out nothing that stands around it: it is read as "�".
boost::json::value ReadJson(std::string_view, size_t depth = 64);  // Error: no JSON
// Reading: exact name, then ignoring case; unknown members are ignored, missing ones keep what the constructor made.
void FromJson(void* value, const Type&, const boost::json::value& from);
void ToJson(const void* value, const Type&, boost::json::value& to);
template <class T> void FromJson(T& value, const boost::json::value& from) { FromJson(&value, TypeOf<T>(), from); }
template <class T> void ToJson(const T& value, boost::json::value& to) { ToJson(&value, TypeOf<T>(), to); }
void FromText(void* value, const Type&, std::string_view json);  // Error: no JSON
std::string ToText(const void* value, const Type&);
template <class T> void FromText(T& value, std::string_view json) { FromText(&value, TypeOf<T>(), json); }
template <class T> std::string ToText(const T& value) { return ToText(&value, TypeOf<T>()); }
// A text as it stands, a number in its shortest form, True or False, an enumeration's name, anything else as JSON.
std::string PlainText(const void* value, const Type&), PlainText(const boost::json::value&);

struct AnyJson {     // a value whose class only its user knows
  std::string text;  // as JSON; empty: none
  template <class T> T As() const {
    T value{};
    if (!text.empty()) FromText(value, text);
    return value;
  }
  bool operator==(const AnyJson&) const = default;
};

template <class T>
constexpr std::string_view FullName() {  // with its namespace: "M.MCoroutineManager" is written by logs
  std::string_view text = __PRETTY_FUNCTION__;
  text.remove_prefix(text.find("T = ") + 4);
  return text.substr(0, text.size() - 1);
}
template <class T> constexpr std::string_view TypeName() {  // the bare name: bus keys, template keys, log lines
  std::string_view text = FullName<T>();
  text = text.substr(0, text.find('<'));
  size_t colon = text.rfind(':');
  return colon == text.npos ? text : text.substr(colon + 1);
}

template <class T> constexpr std::string_view SpaceName() {
  std::string_view text = FullName<T>();
  text = text.substr(0, text.find('<'));
  const size_t colon = text.rfind(':');
  return colon == text.npos ? std::string_view() : text.substr(0, colon - 1);
}

// ---------------------------------------------------------------- the macros

// Only the first two names may be base classes: to ask each of them would make every build a seventh longer.
#define M_FIELDS(...) __VA_OPT__(M_HEAD(M_BASE_OR_FIELD, __VA_ARGS__) M_TAIL(M_FIELD, __VA_ARGS__))
#define M_BASE_OR_FIELD(name)                     \
  []<class S>(S*) {                               \
    if constexpr (requires { typename S::name; }) \
      return ::M::BaseOf<S, typename S::name>();  \
    else                                          \
      return ::M::FieldOf<S, &S::name>(#name);    \
  }((Self*)nullptr),
#define M_FIELD(name) ::M::FieldOf<Self, &Self::name>(#name),
#define M_METHOD(name) ::M::MethodOf<Self, &Self::name>(#name),

// FIELDS(ConfirmUsePopup, MUIItem, itemIcon1, itemIcon2): base classes by their bare names, then members.
// One trailing underscore is not part of a field's name.
// FieldsClass and MethodsClass tell a class's own list from an inherited one.
#define FIELDS(Class, ...)                                                    \
  using FieldsClass = Class;                                                  \
  template <class Self = Class> static std::span<const ::M::Field> Fields() { \
    static constexpr ::M::Field all[] = {M_FIELDS(__VA_ARGS__)};              \
    return all;                                                               \
  }
#define METHODS(Class, ...)                                                     \
  using MethodsClass = Class;                                                   \
  template <class Self = Class> static std::span<const ::M::Method> Methods() { \
    static constexpr ::M::Method all[] = {M_EACH(M_METHOD, __VA_ARGS__)};       \
    return all;                                                                 \
  }

// ENUM(PLACE_TYPE, NONE = 0, ISLAND, OPEN = 5): an enum class with its names, at namespace scope.
// An enum inside a class: enum Fill : int { All, X } fill = All;  NAMES(Fill, All, X)
#define ENUM(Name, ...)                  \
  enum class Name : int { __VA_ARGS__ }; \
  inline ENUM_NAMES(Name, __VA_ARGS__)
#define NAMES(Name, ...) friend ENUM_NAMES(Name, __VA_ARGS__)
#define ENUM_NAMES(Name, ...)                                                                         \
  const ::M::Choices& ChoicesOf(Name) {                                                               \
    using E = Name;                                                                                   \
    static const ::M::Choices& all = ::M::ReadChoices(#__VA_ARGS__, {M_EACH(M_CHOICE, __VA_ARGS__)}); \
    return all;                                                                                       \
  }
#define M_CHOICE(enumerator) (::M::Enumerator)(int64_t) E::enumerator,

struct Enumerator {  // takes the place of `NAME` in `NAME = 5` and keeps its value
  int64_t value;
  constexpr explicit Enumerator(int64_t value) : value(value) {}
  constexpr const Enumerator& operator=(int64_t) const { return *this; }
};
const Choices& ReadChoices(std::string_view declaration, std::initializer_list<Enumerator>);  // "NONE = 0, ISLAND"

template <class E>
  requires std::is_enum_v<E>
std::string_view NameOf(E value) {
  return ChoicesOf(value).Name(static_cast<int64_t>(value));
}
template <class E>
  requires std::is_enum_v<E>
std::optional<E> ValueNamed(std::string_view name) {
  if (auto value = ChoicesOf(E{}).Value(name)) return static_cast<E>(*value);
  return {};
}

// ---------------------------------------------------------------- how the tables are made

template <class Owner, class Base> constexpr Field BaseOf() {
  return {{}, [](void* owner) -> void* { return static_cast<Base*>(static_cast<Owner*>(owner)); }, &TypeOf<Base>};
}
template <class Owner, auto member> constexpr Field FieldOf(std::string_view name) {
  using Value = std::remove_cvref_t<decltype(std::declval<Owner&>().*member)>;
  if (name.ends_with('_')) name.remove_suffix(1);
  return {name, [](void* owner) -> void* { return const_cast<Value*>(&(static_cast<Owner*>(owner)->*member)); },
          &TypeOf<Value>};
}

template <class F> struct Signature;
template <class R, class... A> struct Signature<R (*)(A...)> {
  static constexpr bool alone = true;
  static constexpr std::array<TypeFunction, sizeof...(A)> takes = {&TypeOf<std::remove_cvref_t<A>>...};
  template <auto function, class Self> static void Call(void*, void* const* values) {
    [&]<size_t... i>(std::index_sequence<i...>) {
      (void)function(static_cast<A>(*static_cast<std::remove_cvref_t<A>*>(values[i]))...);
    }(std::index_sequence_for<A...>());
  }
};
template <class R, class C, class... A> struct Signature<R (C::*)(A...)> {
  static constexpr bool alone = false;
  static constexpr std::array<TypeFunction, sizeof...(A)> takes = {&TypeOf<std::remove_cvref_t<A>>...};
  template <auto method, class Self> static void Call(void* self, void* const* values) {
    [&]<size_t... i>(std::index_sequence<i...>) {
      (void)(static_cast<Self*>(self)->*method)(static_cast<A>(*static_cast<std::remove_cvref_t<A>*>(values[i]))...);
    }(std::index_sequence_for<A...>());
  }
};
template <class R, class C, class... A> struct Signature<R (C::*)(A...) const> : Signature<R (C::*)(A...)> {};
template <class Self, auto method> constexpr Method MethodOf(std::string_view name) {
  using Called = Signature<decltype(method)>;
  return {name, Called::takes, &Called::template Call<method, Self>, Called::alone};
}

template <class T> struct ItemsOf;  // specialised for each kind of collection and holder
template <class T> struct ItemsOf<List<T>> {
  static constexpr Type::Kind kind = Type::List;
  using Item = T;
  static constexpr Items items = {
      [](const void* list) { return static_cast<const List<T>*>(list)->size(); },
      [](void* list, size_t i) -> void* { return &(*static_cast<List<T>*>(list))[i]; }, nullptr,
      [](void* list, const void*) -> void* { return &static_cast<List<T>*>(list)->emplace_back(); },
      [](void* list, size_t i) {
        auto& all = *static_cast<List<T>*>(list);
        all.erase(all.begin() + i);
      }};
};
template <class Map, class K, class V> struct ItemsOfMap {
  static constexpr Type::Kind kind = Type::Map;
  using Key = K;
  using Item = V;
  static constexpr Items items = {
      [](const void* map) { return static_cast<const Map*>(map)->size(); },
      [](void* map, size_t i) -> void* { return &static_cast<Map*>(map)->Nth(i).second; },
      [](const void* map, size_t i) -> const void* { return &static_cast<const Map*>(map)->Nth(i).first; },
      [](void* map, const void* key) -> void* { return &(*static_cast<Map*>(map))[*static_cast<const K*>(key)]; },
      [](void* map, size_t i) { static_cast<Map*>(map)->Remove(K(static_cast<Map*>(map)->Nth(i).first)); }};
};
template <class K, class V> struct ItemsOf<Dict<K, V>> : ItemsOfMap<Dict<K, V>, K, V> {};
template <class K, class V> struct ItemsOf<SortedDict<K, V>> : ItemsOfMap<SortedDict<K, V>, K, V> {};
template <class T> struct ItemsOf<std::optional<T>> {
  static constexpr Type::Kind kind = Type::Holder;
  using Item = T;
  using Holder = std::optional<T>;
  static constexpr Items items = {
      [](const void* holder) -> size_t { return static_cast<const Holder*>(holder)->has_value(); },
      [](void* holder, size_t) -> void* { return &**static_cast<Holder*>(holder); }, nullptr,
      [](void* holder, const void*) -> void* { return &static_cast<Holder*>(holder)->emplace(); },
      [](void* holder, size_t) { static_cast<Holder*>(holder)->reset(); }};
};
template <class T> struct ItemsOf<Ptr<T>> {
  static constexpr Type::Kind kind = Type::Holder;
  using Item = std::remove_const_t<T>;
  using Holder = Ptr<T>;
  static constexpr Items items = {
      [](const void* holder) -> size_t { return bool(*static_cast<const Holder*>(holder)); },
      [](void* holder, size_t) -> void* { return const_cast<Item*>(static_cast<Holder*>(holder)->Get()); }, nullptr,
      [](void* holder, const void*) -> void* {
        if constexpr (std::default_initializable<Item>) {
          auto made = Make<Item>();
          *static_cast<Holder*>(holder) = made;
          return made.Get();
        } else {
          return nullptr;
        }
      },
      [](void* holder, size_t) { *static_cast<Holder*>(holder) = nullptr; }};
};

template <class T> struct LinkOf;  // Ref and Lease: classes that may be declared only
template <class T> struct LinkOf<Ref<T>> {
  using Class = T;
  static void Bind(void* link, void* thing, const Life* life) {
    *static_cast<Ref<T>*>(link) = Ref<T>::Raw(thing, life);
  }
  static const Life* Linked(const void* link, void** thing) {
    auto& ref = *static_cast<const Ref<T>*>(link);
    *thing = ref.Get();
    return *thing ? ref.GetLife() : nullptr;
  }
};
template <class T> struct LinkOf<Lease<T>> {
  using Class = T;
  static void Bind(void* link, void* thing, const Life* life) {
    *static_cast<Lease<T>*>(link) = Lease<T>::Raw(thing, life);
  }
  static const Life* Linked(const void* link, void** thing) {
    auto& lease = *static_cast<const Lease<T>*>(link);
    *thing = lease.Get();
    return *thing ? lease.GetLife() : nullptr;
  }
};

// Values with a form of their own in JSON; Read and Write in special_values.cpp.
template <class T> struct SpecialOf {};
#define M_SPECIAL(T)                                           \
  template <> struct SpecialOf<T> {                            \
    static void Read(void* value, const boost::json::value&);  \
    static void Write(const void* value, boost::json::value&); \
  };
M_SPECIAL(Vec2)
M_SPECIAL(Vec3)
M_SPECIAL(Vec4)
M_SPECIAL(Quat)
M_SPECIAL(Color)
M_SPECIAL(DateTime)
M_SPECIAL(boost::json::value)
M_SPECIAL(AnyJson)

template <class T> std::span<const Field> FieldsFor() {
  if constexpr (requires { requires std::is_same_v<typename T::FieldsClass, T>; }) {
    return T::Fields();
  } else if constexpr (requires { typename T::FieldsClass; }) {  // nothing of its own: all it has is its base
    static constexpr Field base[] = {BaseOf<T, typename T::FieldsClass>()};
    return base;
  } else if constexpr (requires { requires !std::is_same_v<typename T::MethodsClass, T>; }) {
    static constexpr Field base[] = {BaseOf<T, typename T::MethodsClass>()};
    return base;
  } else {
    return {};
  }
}

template <class T> Type Describe() {
  static constexpr std::string_view name = TypeName<T>(), space = SpaceName<T>();  // worked out by the compiler
  Type type;
  type.name = name;
  type.space = space;
  type.id = &identity<T>;
  type.size = sizeof(T);
  if constexpr (std::default_initializable<T> && std::destructible<T>) {
    type.make = []() -> void* { return new T(); };
    type.drop = [](void* value) { delete static_cast<T*>(value); };
  }
  if constexpr (std::derived_from<T, Counted>)
    type.counted = [](void* value) -> Counted* { return static_cast<T*>(value); };
  if constexpr (std::is_copy_assignable_v<T>)
    type.assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };

  if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, FlagCell>)
    type.kind = Type::Flag;
  else if constexpr (std::is_integral_v<T>) {
    type.kind = Type::Whole;
    type.isSigned = std::is_signed_v<T>;
  } else if constexpr (std::is_floating_point_v<T>)
    type.kind = Type::Real;
  else if constexpr (std::is_same_v<T, std::string>)
    type.kind = Type::Text;
  else if constexpr (std::is_enum_v<T>) {
    type.kind = Type::Choice;
    type.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
    type.choices = &ChoicesOf(T{});  // an enumeration that is only declared here has none yet: include it
  } else if constexpr (requires { &SpecialOf<T>::Read; }) {
    type.kind = Type::Special;
    type.read = &SpecialOf<T>::Read;
    type.write = &SpecialOf<T>::Write;
  } else if constexpr (requires { ItemsOf<T>::kind; }) {
    type.kind = ItemsOf<T>::kind;
    type.items = &ItemsOf<T>::items;
    type.item = &TypeOf<typename ItemsOf<T>::Item>;
    if constexpr (requires { typename ItemsOf<T>::Key; }) type.key = &TypeOf<typename ItemsOf<T>::Key>;
  } else if constexpr (requires { typename LinkOf<T>::Class; }) {
    type.kind = Type::Link;
    type.id = &identity<typename LinkOf<T>::Class>;
    type.bind = &LinkOf<T>::Bind;
    type.linked = &LinkOf<T>::Linked;
  } else if constexpr (requires(T& event) { event.TemplateCalls(); }) {
    type.kind = Type::Event;
    type.takes = T::takes;
    type.calls = [](void* event) -> Ptr<Counted>& { return static_cast<T*>(event)->TemplateCalls(); };
  } else {
    type.fields = FieldsFor<T>();
    if constexpr (requires { requires std::is_same_v<typename T::MethodsClass, T>; }) type.methods = T::Methods();
    if constexpr (requires { T::template ClassFacts<T>(); }) type.more = T::template ClassFacts<T>();
  }
  return type;
}
template <class T> const Type& TypeOf() {
  static const Type& type = *new Type(Describe<T>());
  return type;
}

}
