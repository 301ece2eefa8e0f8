#include "engine/base/type.h"

#include <algorithm>
#include <boost/json.hpp>
#include <charconv>
#include <chrono>
#include <cmath>
#include <cstring>
#include <mutex>
#include <set>

namespace M {

namespace json = boost::json;

namespace {

char Small(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
bool SameButForCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Small(x) == Small(y); });
}

[[noreturn]] void Unfit(const Type& type, const json::value& from) {
  throw Error("no " + std::string(type.name) + ": " + json::serialize(from).substr(0, 60));
}

// Exact names win over those that differ in letter case, wherever they stand.
const Field* Search(const Type& type, std::string_view name, void** self, bool anyCase) {
  for (const Field& field : type.fields)
    if (!field.name.empty() && (anyCase ? SameButForCase(field.name, name) : field.name == name)) return &field;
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

void RegisterType(const Type& type) { Known()[type.name] = &type; }
const Type* TypeNamed(std::string_view bareName) {
  auto* type = Known().Find(bareName);
  return type ? *type : nullptr;
}

std::string_view Choices::Name(int64_t value) const {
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
  Choices& choices = *new Choices;
  for (auto [value] : values) {
    declaration.remove_prefix(std::min(declaration.size(), declaration.find_first_not_of(" ,\n")));
    std::string_view name = declaration.substr(0, declaration.find_first_of(" ,=\n"));
    choices.all.push_back({name, value});
    int depth = 0;  // the value may hold commas of its own
    size_t end = 0;
    for (; end < declaration.size() && (declaration[end] != ',' || depth); ++end)
      depth += (declaration[end] == '(') - (declaration[end] == ')');
    declaration.remove_prefix(end);
  }
  return choices;
}

// ---------------------------------------------------------------- plain values

namespace {

int64_t WholeOf(const Type& type, const json::value& from) {
  if (from.is_int64()) return from.get_int64();
  if (from.is_uint64() && (type.size < 8 || type.isSigned)) Unfit(type, from);
  if (from.is_uint64()) return static_cast<int64_t>(from.get_uint64());
  if (from.is_double()) {
    double real = from.get_double();
    if (real != std::floor(real) || std::abs(real) > 9007199254740992.0) Unfit(type, from);
    return static_cast<int64_t>(real);
  }
  if (from.is_string()) {
    std::string_view text = from.get_string();
    int64_t number = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (fault == std::errc() && end == text.data() + text.size()) return number;
  }
  Unfit(type, from);
}

void StoreWhole(void* value, const Type& type, int64_t number, const json::value& from) {
  if (type.size < 8) {
    const int bits = static_cast<int>(type.size) * 8;
    int64_t least = type.isSigned ? -(int64_t{1} << (bits - 1)) : 0;
    int64_t most = (int64_t{1} << (type.isSigned ? bits - 1 : bits)) - 1;
    if (number < least || number > most) Unfit(type, from);
  }
  std::memcpy(value, &number, type.size);
}

int64_t LoadWhole(const void* value, const Type& type) {
  int64_t number = 0;
  std::memcpy(&number, value, type.size);
  const int spare = 64 - static_cast<int>(type.size) * 8;
  return type.isSigned && spare ? static_cast<int64_t>(static_cast<uint64_t>(number) << spare) >> spare : number;
}

void StoreReal(void* value, const Type& type, const json::value& from) {
  double number = 0;
  if (from.is_number()) {
    number = from.to_number<double>();
  } else if (from.is_string()) {
    std::string_view text = from.get_string();
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (fault != std::errc() || end != text.data() + text.size()) Unfit(type, from);
  } else {
    Unfit(type, from);
  }
  const bool isFloat = type.size == sizeof(float);
  if (!std::isfinite(isFloat ? static_cast<float>(number) : number)) Unfit(type, from);
  if (isFloat)
    *static_cast<float*>(value) = static_cast<float>(number);
  else
    *static_cast<double*>(value) = number;
}

std::string TextOf(const Type& type, const json::value& from) {
  if (from.is_structured()) Unfit(type, from);
  return PlainText(from);
}

void ReadFlag(void* value, const Type& type, const json::value& from) {
  bool& flag = *static_cast<bool*>(value);
  if (from.is_bool())
    flag = from.get_bool();
  else if (from.is_string() && SameButForCase(from.get_string(), "true"))
    flag = true;
  else if (from.is_string() && SameButForCase(from.get_string(), "false"))
    flag = false;
  else if (from.is_number())
    flag = from.to_number<double>() != 0;
  else
    Unfit(type, from);
}

void ReadChoice(void* value, const Type& type, const json::value& from) {
  if (from.is_string() && type.choices)
    if (auto number = type.choices->Value(from.get_string())) return StoreWhole(value, type, *number, from);
  StoreWhole(value, type, WholeOf(type, from), from);
}

// A bad member or item costs only itself: the others are read, then the first error is thrown.
class FirstError {
 public:
  template <class F> bool Survive(std::string_view where, F&& read) {
    try {
      return read(), true;
    } catch (const std::exception& error) {
      if (!text) text = std::string(where) + ": " + error.what();
      return false;
    }
  }
  void Throw() const {
    if (text) throw Error(*text);
  }

 private:
  std::optional<std::string> text;
};

// A member that nobody entered in FIELDS is never read: whoever forgot it learns so here, once.
void NameUnread([[maybe_unused]] const Type& type, [[maybe_unused]] std::string_view member) {
#ifndef NDEBUG
  static auto& named = *new std::set<std::string>;
  static auto& lock = *new std::mutex;
  const std::string name = std::string(type.name) + " has no field " + std::string(member);
  const std::lock_guard guard(lock);
  if (named.insert(name).second) Log(Level::Info, "[FIELDS] " + name);
#endif
}

void ReadRecord(void* value, const Type& type, const json::value& from) {
  if (!from.is_object()) Unfit(type, from);
  FirstError errors;
  for (auto& member : from.get_object()) {
    void* owner = value;
    const Field* field = type.FindField(member.key(), &owner);
    if (!field) {
      NameUnread(type, member.key());
      continue;
    }
    // An exact name wins over one that differs in case, whichever comes first.
    if (field->name != member.key() && from.get_object().contains(field->name)) continue;
    errors.Survive(field->name, [&] { FromJson(field->of(owner), field->type(), member.value()); });
  }
  errors.Throw();
}

struct Temporary {  // a value of a type known at run time only
  const Type& type;
  void* value;
  explicit Temporary(const Type& type) : type(type), value(type.make()) {}
  ~Temporary() { type.drop(value); }
  Temporary(const Temporary&) = delete;
};

void Clear(void* value, const Type& type) {
  while (size_t count = type.items->count(value)) type.items->remove(value, count - 1);
}

bool HasShapeOf(const Type& type, const json::value& from) {  // then a part of it can be read in any case
  if (type.kind == Type::Holder) return HasShapeOf(type.item(), from);
  if (type.kind == Type::List) return from.is_array();
  return from.is_object() && (type.kind == Type::Record || type.kind == Type::Map);
}

void ReadNewItem(void* collection, const Type& type, const void* key, const json::value& from) {
  void* item = type.items->add(collection, key);
  if (!item) Unfit(type, from);
  try {
    FromJson(item, type.item(), from);
  } catch (...) {
    if (!HasShapeOf(type.item(), from)) {
      size_t place = type.items->count(collection) - 1;
      while (place && type.items->at(collection, place) != item) --place;
      type.items->remove(collection, place);
    }
    throw;
  }
}

// The cloud database knows no lists: what has whole numbers for keys may arrive either way. With more gaps than entries
// it's no list: a few letters could ask for any amount of memory.
json::array AsList(const Type& type, const json::object& from) {
  const size_t most = 2 * from.size() + 8;
  json::array list;
  for (auto& member : from) {
    const std::string_view key = member.key();
    size_t place = 0;
    auto [end, fault] = std::from_chars(key.data(), key.data() + key.size(), place);
    if (fault != std::errc() || end != key.data() + key.size() || place >= most) Unfit(type, from);
    if (place >= list.size()) list.resize(place + 1);
    list[place] = member.value();
  }
  return list;
}
json::object AsMap(const json::array& from) {
  json::object map;
  for (size_t i = 0; i < from.size(); ++i)
    if (!from[i].is_null()) map[std::to_string(i)] = from[i];
  return map;
}

void ReadList(void* value, const Type& type, const json::value& from) {
  if (from.is_object()) return ReadList(value, type, AsList(type, from.get_object()));
  if (!from.is_array()) Unfit(type, from);
  Clear(value, type);
  FirstError errors;
  for (auto& item : from.get_array())
    errors.Survive(type.item().name, [&] { ReadNewItem(value, type, nullptr, item); });
  errors.Throw();
}

void ReadMap(void* value, const Type& type, const json::value& from) {
  if (from.is_array()) return ReadMap(value, type, AsMap(from.get_array()));
  if (!from.is_object()) Unfit(type, from);
  Clear(value, type);
  FirstError errors;
  for (auto& member : from.get_object())
    errors.Survive(member.key(), [&] {
      Temporary key(type.key());
      FromJson(key.value, type.key(), json::value(member.key()));
      ReadNewItem(value, type, key.value, member.value());
    });
  errors.Throw();
}

void ReadHolder(void* value, const Type& type, const json::value& from) {
  if (from.is_null()) return Clear(value, type);
  if (type.items->count(value) == 0) return ReadNewItem(value, type, nullptr, from);
  FromJson(type.items->at(value, 0), type.item(), from);
}

void MakeEmpty(void* value, const Type& type) {
  switch (type.kind) {
    case Type::Text:
      static_cast<std::string*>(value)->clear();
      return;
    case Type::List:
    case Type::Map:
    case Type::Holder:
      return Clear(value, type);
    default:
      if (!type.make || !type.assign) return;
      Temporary empty(type);
      type.assign(value, empty.value);
  }
}

}

// ---------------------------------------------------------------- the walker

void FromJson(void* value, const Type& type, const json::value& from) {
  if (from.is_null() && type.kind != Type::Special) return MakeEmpty(value, type);
  switch (type.kind) {
    case Type::Flag:
      return ReadFlag(value, type, from);
    case Type::Whole:
      return StoreWhole(value, type, WholeOf(type, from), from);
    case Type::Real:
      return StoreReal(value, type, from);
    case Type::Text:
      *static_cast<std::string*>(value) = TextOf(type, from);
      return;
    case Type::Choice:
      return ReadChoice(value, type, from);
    case Type::Record:
      return ReadRecord(value, type, from);
    case Type::List:
      return ReadList(value, type, from);
    case Type::Map:
      return ReadMap(value, type, from);
    case Type::Holder:
      return ReadHolder(value, type, from);
    case Type::Special:
      return type.read(value, from);
    case Type::Link:
    case Type::Event:
      return;  // belong to templates
  }
}

namespace {

void WriteFields(void* owner, const Type& type, json::object& to) {
  for (const Field& field : type.fields) {
    if (field.name.empty()) {
      WriteFields(field.of(owner), field.type(), to);
      continue;
    }
    const Type& member = field.type();
    if (member.kind == Type::Link || member.kind == Type::Event) continue;
    json::value written;
    ToJson(field.of(owner), member, written);
    if (!written.is_null()) to[field.name] = std::move(written);
  }
}

}

void ToJson(const void* value, const Type& type, json::value& to) {
  void* writable = const_cast<void*>(value);  // the tables know one way to reach a member; nothing is written here
  switch (type.kind) {
    case Type::Flag:
      to = *static_cast<const bool*>(value);
      return;
    case Type::Whole:
      to = LoadWhole(value, type);
      return;
    case Type::Real:
      if (type.size == sizeof(float)) {  // 0.1 and not 0.10000000149
        std::string digits = NumberText(*static_cast<const float*>(value));
        double number = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), number);
        to = number;
      } else {
        to = *static_cast<const double*>(value);
      }
      return;
    case Type::Text:
      to = *static_cast<const std::string*>(value);
      return;
    case Type::Choice:  // as its number: peers may not know our names
      to = LoadWhole(value, type);
      return;
    case Type::Record: {
      json::object object;
      WriteFields(writable, type, object);
      to = std::move(object);
      return;
    }
    case Type::List: {
      json::array list;
      for (size_t i = 0, count = type.items->count(value); i < count; ++i)
        ToJson(type.items->at(writable, i), type.item(), list.emplace_back(nullptr));
      to = std::move(list);
      return;
    }
    case Type::Map: {
      json::object map;
      for (size_t i = 0, count = type.items->count(value); i < count; ++i)
        ToJson(type.items->at(writable, i), type.item(), map[PlainText(type.items->key(value, i), type.key())]);
      to = std::move(map);
      return;
    }
    case Type::Holder:
      to = nullptr;
      if (type.items->count(value)) ToJson(type.items->at(writable, 0), type.item(), to);
      return;
    case Type::Special:
      return type.write(value, to);
    case Type::Link:
    case Type::Event:
      to = nullptr;
  }
}

namespace {

json::value Parse(std::string_view text) {
  json::error_code fault;
  json::value value = json::parse(text, fault, {}, {.max_depth = 200});
  if (fault) throw Error("no JSON: " + fault.message());
  return value;
}

}

void FromText(void* value, const Type& type, std::string_view text) { FromJson(value, type, Parse(text)); }
std::string ToText(const void* value, const Type& type) {
  json::value to;
  ToJson(value, type, to);
  return json::serialize(to);
}

std::string PlainText(const json::value& value) {
  if (value.is_string()) return std::string(value.get_string());
  if (value.is_null()) return {};
  if (value.is_bool()) return value.get_bool() ? "True" : "False";
  if (value.is_double()) return NumberText(value.get_double());
  return json::serialize(value);
}
std::string PlainText(const void* value, const Type& type) {
  if (type.kind == Type::Text) return *static_cast<const std::string*>(value);
  if (type.choices)
    if (auto name = type.choices->Name(LoadWhole(value, type)); !name.empty()) return std::string(name);
  json::value written;
  ToJson(value, type, written);
  return PlainText(written);
}

// ---------------------------------------------------------------- values with a form of their own

template <> const Type& TypeOf<json::value>() {
  static const Type& type = *new Type(Describe<json::value>());
  return type;
}
template <> const Type& TypeOf<Dict<std::string, json::value>>() {
  static const Type& type = *new Type(Describe<Dict<std::string, json::value>>());
  return type;
}

namespace {

// {"x":1,"y":2} or [1,2]; members that are missing read as 0.
template <size_t n>
void ReadNumbers(float (&numbers)[n], const char* names, const json::value& from, const char* what) {
  auto number = [&](const json::value& value) {
    if (!value.is_number()) throw Error(std::string("no ") + what + ": " + json::serialize(from).substr(0, 60));
    return value.to_number<float>();
  };
  if (from.is_array() && from.get_array().size() <= n) {
    for (size_t i = 0; i < from.get_array().size(); ++i) numbers[i] = number(from.get_array()[i]);
  } else if (from.is_object()) {
    for (size_t i = 0; i < n; ++i)
      if (auto* member = from.get_object().if_contains({names + i, 1})) numbers[i] = number(*member);
  } else if (!from.is_null()) {
    throw Error(std::string("no ") + what + ": " + json::serialize(from).substr(0, 60));
  }
}
template <size_t n> void WriteNumbers(const float (&numbers)[n], const char* names, json::value& to) {
  json::object object;
  for (size_t i = 0; i < n; ++i) ToJson(numbers[i], object[{names + i, 1}]);
  to = std::move(object);
}

}

#define M_NUMBERS(T, n, names, ...)                               \
  void SpecialOf<T>::Read(void* value, const json::value& from) { \
    float f[n] = {};                                              \
    ReadNumbers(f, names, from, #T);                              \
    *static_cast<T*>(value) = __VA_ARGS__;                        \
  }                                                               \
  void SpecialOf<T>::Write(const void* value, json::value& to) {  \
    const T& from = *static_cast<const T*>(value);                \
    float f[n];                                                   \
    for (int i = 0; i < n; ++i) f[i] = from[i];                   \
    WriteNumbers(f, names, to);                                   \
  }
M_NUMBERS(Vec2, 2, "xy", Vec2(f[0], f[1]))
M_NUMBERS(Vec3, 3, "xyz", Vec3(f[0], f[1], f[2]))
M_NUMBERS(Vec4, 4, "xyzw", Vec4(f[0], f[1], f[2], f[3]))

void SpecialOf<Quat>::Read(void* value, const json::value& from) {
  float f[4] = {};
  ReadNumbers(f, "xyzw", from, "Quat");
  *static_cast<Quat*>(value) = Quat(f[3], f[0], f[1], f[2]);
}
void SpecialOf<Quat>::Write(const void* value, json::value& to) {
  const Quat& q = *static_cast<const Quat*>(value);
  WriteNumbers({q.x, q.y, q.z, q.w}, "xyzw", to);
}

void SpecialOf<Color>::Read(void* value, const json::value& from) {
  Color& color = *static_cast<Color*>(value);
  if (from.is_string()) {
    color = Color::Named(from.get_string());
    return;
  }
  float f[4] = {0, 0, 0, 1};
  ReadNumbers(f, "rgba", from, "Color");
  color = {f[0], f[1], f[2], f[3]};
}
void SpecialOf<Color>::Write(const void* value, json::value& to) {
  const Color& color = *static_cast<const Color*>(value);
  WriteNumbers({color.r, color.g, color.b, color.a}, "rgba", to);
}

void SpecialOf<AnyJson>::Read(void* value, const json::value& from) {
  static_cast<AnyJson*>(value)->text = from.is_null() ? "" : json::serialize(from);
}
void SpecialOf<AnyJson>::Write(const void* value, json::value& to) {
  const std::string& text = static_cast<const AnyJson*>(value)->text;
  to = text.empty() ? json::value() : Parse(text);
}
void SpecialOf<json::value>::Read(void* value, const json::value& from) { *static_cast<json::value*>(value) = from; }
void SpecialOf<json::value>::Write(const void* value, json::value& to) { to = *static_cast<const json::value*>(value); }

namespace {

using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
constexpr int64_t second = Ticks::period::den;

struct Scanner {  // of a date's text
  std::string_view text;
  int Number(size_t digits) {
    int number = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + std::min(digits, text.size()), number);
    if (fault != std::errc() || end != text.data() + digits) throw Error("no date: " + std::string(text));
    text.remove_prefix(digits);
    return number;
  }
  bool Take(char c) {
    if (!text.starts_with(c)) return false;
    text.remove_prefix(1);
    return true;
  }
};

int64_t ReadDate(std::string_view text) {  // 2024-01-01T00:00:00.5Z, +09:00 or no zone
  Scanner scan{text};
  const std::chrono::year year(scan.Number(4));
  scan.Take('-');
  const std::chrono::month month(scan.Number(2));
  scan.Take('-');
  const std::chrono::year_month_day date(year, month, std::chrono::day(scan.Number(2)));
  if (!date.ok()) throw Error("no date: " + std::string(text));
  int64_t seconds = std::chrono::sys_days(date).time_since_epoch().count() * int64_t{86400}, fraction = 0;
  if (scan.Take('T') || scan.Take(' ')) {
    seconds += scan.Number(2) * 3600;
    if (scan.Take(':')) seconds += scan.Number(2) * 60;
    if (scan.Take(':')) seconds += scan.Number(2);
    if (scan.Take('.'))
      for (int64_t unit = second / 10; !scan.text.empty() && scan.text[0] >= '0' && scan.text[0] <= '9'; unit /= 10)
        fraction += scan.Number(1) * unit;
  }
  const int east = scan.text.starts_with('+') ? 1 : scan.text.starts_with('-') ? -1 : 0;
  if (east) {
    scan.text.remove_prefix(1);
    seconds -= east * scan.Number(2) * 3600;
    scan.Take(':');
    if (!scan.text.empty()) seconds -= east * scan.Number(2) * 60;
  } else {
    scan.Take('Z');
  }
  if (!scan.text.empty()) throw Error("no date: " + std::string(text));
  return seconds * second + fraction;
}

std::string WriteDate(int64_t utc) {
  const std::chrono::sys_time<Ticks> moment{Ticks(utc)};
  const auto day = std::chrono::floor<std::chrono::days>(moment);
  const std::chrono::year_month_day date(day);
  const int64_t ofDay = (moment - day).count(), fraction = ofDay % second;
  const int seconds = static_cast<int>(ofDay / second);
  char text[40], part[16] = "";
  if (fraction) std::snprintf(part, sizeof part, ".%07d", static_cast<int>(fraction));
  std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d%sZ", int(date.year()), unsigned(date.month()),
                unsigned(date.day()), seconds / 3600, seconds / 60 % 60, seconds % 60, part);
  return text;
}

}

void SpecialOf<DateTime>::Read(void* value, const json::value& from) {
  int64_t& utc = static_cast<DateTime*>(value)->utc;
  if (from.is_null())
    utc = 0;
  else if (from.is_string())
    utc = ReadDate(from.get_string());
  else
    throw Error("no date: " + json::serialize(from).substr(0, 60));
}
void SpecialOf<DateTime>::Write(const void* value, json::value& to) {
  to = WriteDate(static_cast<const DateTime*>(value)->utc);
}

}
