// Values of any type from and to JSON, by their types' tables.
#include <unicode/unistr.h>
#include <unicode/utf16.h>

#include <boost/json.hpp>
#include <charconv>
#include <cmath>
#include <cstring>
#include <mutex>
#include <set>

#include "engine/base/text.h"
#include "engine/base/type.h"

namespace M {

namespace json = boost::json;

// ---------------------------------------------------------------- texts from others

namespace {

// All four digits must be read: a bad one stops from_chars early, the ends differ and the answer
// is 0.
int UnitAt(std::string_view text, size_t at) {  // of UTF-16, written as "\ud83d"; 0: there is none
  if (text.substr(at, 2) != "\\u" || text.size() < at + 6) return 0;
  int unit = 0;
  const char* end = text.data() + at + 6;
  return std::from_chars(end - 4, end, unit, 16).ptr == end ? unit : 0;
}

// Makes a text parseable by replacing broken letters, both raw bytes that are not UTF-8 and
// escaped halves of a surrogate pair that stand alone.
std::string WithWholeLetters(std::string_view text) {
  std::string whole;
  icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())}).toUTF8String(whole);
  for (size_t at = whole.find('\\'); at != whole.npos; at = whole.find('\\', at)) {
    const int unit = UnitAt(whole, at);
    // The order matters: a lead unit proves that six characters exist at `at`, so `at + 6` is at
    // most the size and substr can't throw.
    const bool isPair = U16_IS_LEAD(unit) && U16_IS_TRAIL(UnitAt(whole, at + 6));
    if (U16_IS_SURROGATE(unit) && !isPair) whole.replace(at, 6, "\\ufffd");
    at += isPair ? 12 : 2;
  }
  return whole;
}

}

// The text is parsed as it came first, and only a failure pays for the repair and a second parse.
// Throws Error when that fails too.
json::value ReadJson(std::string_view text, size_t depth) {
  const json::parse_options options{.max_depth = depth};
  boost::system::error_code fault;
  json::value value = json::parse(text, fault, {}, options);
  if (fault) value = json::parse(WithWholeLetters(text), fault, {}, options);
  if (fault) throw Error("no JSON: " + fault.message());
  return value;
}

// ---------------------------------------------------------------- plain values

namespace {

[[noreturn]] void Unfit(const Type& type, const json::value& from) {
  throw Error("no " + std::string(type.name) + ": " + json::serialize(from).substr(0, 60));
}

// Takes whole numbers, doubles without a fraction and texts that are a number from end to end. The
// range of smaller types is left to StoreWhole.
int64_t WholeOf(const Type& type, const json::value& from) {
  if (from.is_int64()) return from.get_int64();
  if (from.is_uint64()) {
    const auto number = static_cast<int64_t>(from.get_uint64());
    // A number above the int64 range turns negative here. An unsigned type of 8 bytes takes the
    // same bits back, so 2^64 - 1 travels as -1. For other types it must stop now, because -1
    // would pass the range check of a signed byte.
    if (number < 0 && (type.size < 8 || type.isSigned)) Unfit(type, from);
    return number;
  }
  if (from.is_double()) {
    double real = from.get_double();
    // Up to 2^53 a double holds every whole number exactly, beyond it neighbours merge. 3.0 passes
    // and 3.5 does not. NaN fails the first test, infinity the second.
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
  // One signed byte gives bits = 8 and the range -128 to 127, an unsigned one 0 to 255. Eight
  // bytes stay out, as a shift by 64 is undefined.
  if (type.size < 8) {
    const int bits = static_cast<int>(type.size) * 8;
    int64_t least = type.isSigned ? -(int64_t{1} << (bits - 1)) : 0;
    int64_t most = (int64_t{1} << (type.isSigned ? bits - 1 : bits)) - 1;
    if (number < least || number > most) Unfit(type, from);
  }
  // Copies the low bytes, which come first on a little-endian machine.
  std::memcpy(value, &number, type.size);
}

int64_t LoadWhole(const void* value, const Type& type) {
  int64_t number = 0;
  std::memcpy(&number, value, type.size);
  const int spare = 64 - static_cast<int>(type.size) * 8;
  // Brings back the sign of a short number: a signed byte 0xFF loads as 255, goes up by 56 bits
  // and comes down as -1. Unsigned types keep 255.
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
  // Checked after narrowing, because 1e300 is finite as a double but not as a float. This also
  // stops texts such as "inf" and "nan", which from_chars accepts.
  if (!std::isfinite(isFloat ? static_cast<float>(number) : number)) Unfit(type, from);
  if (isFloat)
    *static_cast<float*>(value) = static_cast<float>(number);
  else
    *static_cast<double*>(value) = number;
}

// Numbers and flags are welcome as text, so 5 becomes "5" and true becomes "True". Arrays and
// objects are refused.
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

// A known name wins. Any other text falls through to WholeOf, so "2" works like 2, and a number
// only has to fit the type's size.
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
      read();
      return true;
    } catch (const std::exception& error) {
      // Nested readers each put their own place in front, so a bad `b` inside `a` reads "a: b:
      // ..." at the top.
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
  // Both are made once and never destroyed, so a call during the program's exit still finds them.
  static auto& named = *new std::set<std::string>;
  static auto& lock = *new std::mutex;
  const std::string name = std::string(type.name) + " has no field " + std::string(member);
  const std::lock_guard guard(lock);
  if (named.insert(name).second) Log(Level::Warning, "[FIELDS] " + name);
#endif
}

// Members that the JSON leaves out keep their present values, unlike the items of lists and maps,
// which are cleared first.
void ReadRecord(void* value, const Type& type, const json::value& from) {
  if (!from.is_object()) Unfit(type, from);
  FirstError errors;
  for (auto& member : from.get_object()) {
    void* owner = value;
    // FindField may change `owner`, so `of` below must get that and not `value`.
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

// Pairs `make` with `drop`, also when reading throws. It can't be copied, since two of them would
// drop one value. The type is held by reference and must outlive it.
struct Temporary {  // a value of a type known at run time only
  const Type& type;
  void* value;
  explicit Temporary(const Type& type) : type(type), value(type.make()) {}
  ~Temporary() { type.drop(value); }
  Temporary(const Temporary&) = delete;
};

// Removes from the end and asks for the count anew each time, until nothing is left.
void Clear(void* value, const Type& type) {
  while (size_t count = type.items->count(value)) type.items->remove(value, count - 1);
}

bool HasShapeOf(const Type& type, const json::value& from) {  // then a part of it can be read in any case
  if (type.kind == Type::Holder) return HasShapeOf(type.item(), from);
  if (type.kind == Type::List) return from.is_array();
  return from.is_object() && (type.kind == Type::Record || type.kind == Type::Map);
}

// Adds an empty item and reads into it where it lies. After an error, a record of which one member
// was bad stays with its other members, while an item of the wrong shape, such as a text among
// numbers, is taken out again.
void ReadNewItem(void* collection, const Type& type, const void* key, const json::value& from) {
  void* item = type.items->add(collection, key);
  if (!item) Unfit(type, from);
  try {
    FromJson(item, type.item(), from);
  } catch (...) {
    if (!HasShapeOf(type.item(), from)) {
      // The item need not be the last one, as a collection may order its entries by key. So it is
      // looked for by address, from the end.
      size_t place = type.items->count(collection) - 1;
      while (place && type.items->at(collection, place) != item) --place;
      type.items->remove(collection, place);
    }
    // The caller's FirstError notes it and goes on with the next item.
    throw;
  }
}

// The cloud database knows no lists: what has whole numbers for keys may arrive either way. With more gaps than entries
// it's no list: a few letters could ask for any amount of memory.
json::array AsList(const Type& type, const json::object& from) {
  // Three entries allow places below 14: key "13" is taken, and "14" makes the whole object unfit.
  const size_t most = 2 * from.size() + 8;
  json::array list;
  for (auto& member : from) {
    const std::string_view key = member.key();
    size_t place = 0;
    auto [end, fault] = std::from_chars(key.data(), key.data() + key.size(), place);
    if (fault != std::errc() || end != key.data() + key.size() || place >= most) Unfit(type, from);
    // Keys may come in any order. Gaps stay null, so a lone key "2" gives two nulls before its
    // value, and ReadNewItem turns these into empty items.
    if (place >= list.size()) list.resize(place + 1);
    list[place] = member.value();
  }
  return list;
}
// The reverse of AsList: places become keys and nulls are taken for gaps, so [null, "a"] becomes
// {"1": "a"}.
json::object AsMap(const json::array& from) {
  json::object map;
  for (size_t i = 0; i < from.size(); ++i)
    if (!from[i].is_null()) map[std::to_string(i)] = from[i];
  return map;
}

// An object is turned into an array and read by a second call. The old items go only once the
// shape is known to be right, so unfit JSON leaves the list untouched.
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
      // JSON keys are texts, so each is read like any other value: "7" becomes 7 where the keys
      // are whole numbers. A bad key costs only its own entry.
      Temporary key(type.key());
      FromJson(key.value, type.key(), json::value(member.key()));
      ReadNewItem(value, type, key.value, member.value());
    });
  errors.Throw();
}

void ReadHolder(void* value, const Type& type, const json::value& from) {
  if (from.is_null()) return Clear(value, type);
  // An empty holder gets a new item. A full one keeps the thing it has and reads into it, so what
  // the JSON doesn't mention survives.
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
      // Other kinds take over the value of a fresh one. A type that can't be made or assigned
      // returned above and stays as it is.
      Temporary empty(type);
      type.assign(value, empty.value);
  }
}

}

// ---------------------------------------------------------------- the walker

void FromJson(void* value, const Type& type, const json::value& from) {
  // Null empties a value of any other kind, but a special type's own reader gets to see it.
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

// The members of a nameless field go straight into the same object, without a level of their own.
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
    // Null members are left out, so an empty holder leaves no trace. Since ReadRecord skips what
    // is missing, reading this into a holder that is full does not empty it.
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
      // Each item is written into its slot in the array. Here nulls stay, unlike in a record,
      // because dropping one would shift the places of those after it.
      json::array list;
      for (size_t i = 0, count = type.items->count(value); i < count; ++i)
        ToJson(type.items->at(writable, i), type.item(), list.emplace_back(nullptr));
      to = std::move(list);
      return;
    }
    case Type::Map: {
      // Keys become plain text, a choice by its name and a number by its digits, which ReadMap
      // turns back through the key's type.
      json::object map;
      for (size_t i = 0, count = type.items->count(value); i < count; ++i)
        ToJson(type.items->at(writable, i), type.item(), map[PlainText(type.items->key(value, i), type.key())]);
      to = std::move(map);
      return;
    }
    case Type::Holder:
      // What is held is written directly, with nothing around it to show that there was a holder.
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

// FromJson calls itself for each level, so the limit of 200 also bounds how deep that goes.
void FromText(void* value, const Type& type, std::string_view text) { FromJson(value, type, ReadJson(text, 200)); }
std::string ToText(const void* value, const Type& type) {
  json::value to;
  ToJson(value, type, to);
  return json::serialize(to);
}

// Text for people and for keys, without the quotes that serialize would add. "True" and "False"
// are read back by ReadFlag, which ignores case.
std::string PlainText(const json::value& value) {
  if (value.is_string()) return std::string(value.get_string());
  if (value.is_null()) return {};
  if (value.is_bool()) return value.get_bool() ? "True" : "False";
  if (value.is_double()) return NumberText(value.get_double());
  return json::serialize(value);
}
std::string PlainText(const void* value, const Type& type) {
  if (type.kind == Type::Text) return *static_cast<const std::string*>(value);
  // A number that has no name among the choices goes on and comes out as its digits.
  if (type.choices)
    if (auto name = type.choices->Name(LoadWhole(value, type)); !name.empty()) return std::string(name);
  json::value written;
  ToJson(value, type, written);
  return PlainText(written);
}

}
