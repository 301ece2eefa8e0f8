/*
 * Holds named values in one JSON object per category and type, and converts them when they are
 * read. Get creates a store on first use and Load fills it from the shipped resources or a file.
 * The typed setters go through Put, which changes the table in memory and, unless told otherwise,
 * calls Flush to write the whole table. Resource stores are never written, and neither is a store
 * whose file could not be read. Values that do not fit the wanted type throw through Unfit.
 */
#include "lib/app/property.h"

#include <boost/json.hpp>
#include <charconv>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/app/resources.h"

namespace M {

namespace json = boost::json;

namespace {

// Keyed by category and type name together, such as "GameManagerPERSISTANT", so one category can
// have a store of each type.
constinit Dict<std::string, std::shared_ptr<MProperty>> stores;

[[noreturn]] void Unfit(std::string_view key, std::string_view wanted) {
  throw Error("property " + std::string(key) + " is no " + std::string(wanted));
}

// Flags count as 1 or 0. Text has to be a number to its last character: "12" gives 12, but "12a"
// throws, and so does "2.5" when a whole number is wanted.
template <class T> T Number(std::string_view key, const json::value& value) {
  if (value.is_bool()) return value.get_bool();
  if (auto* text = value.if_string()) {
    T number{};
    auto [end, fault] = std::from_chars(text->data(), text->data() + text->size(), number);
    if (fault != std::errc() || end != text->data() + text->size()) Unfit(key, "number");
    return number;
  }
  if (!value.is_number()) Unfit(key, "number");
  if constexpr (std::is_floating_point_v<T>) {
    return value.to_number<T>();
  } else {  // 5 may be written as 5.0, and halves go to the even neighbour
    double real = value.is_double() ? std::nearbyint(value.get_double()) : 0;
    boost::system::error_code fault;
    // The rounded value goes back through a JSON integer so that to_number checks the range:
    // 3000000000.0 read as int sets fault instead of being cut. For halves, 2.5 gives 2 and 3.5
    // gives 4.
    T number =
        value.is_double() ? json::value(static_cast<int64_t>(real)).to_number<T>(fault) : value.to_number<T>(fault);
    if (fault) Unfit(key, "whole number of this size");
    return number;
  }
}

// Strings come without quotes, arrays and objects as JSON. Doubles get their shortest digits, so
// 0.85 stays "0.85" and 5.0 becomes "5"; these fit well within 32 characters.
std::string TextOf(const json::value& value) {
  if (auto* text = value.if_string()) return std::string(*text);
  if (value.is_bool()) return value.get_bool() ? "True" : "False";
  if (value.is_double()) {
    char digits[32];
    return {digits, std::to_chars(digits, digits + sizeof digits, value.get_double()).ptr};
  }
  return json::serialize(value);
}

// Only keys already in the table are looked up, so a setting cannot add one. A shipped string
// stays a string: the setting 123 becomes "123" there, but the number 123 where a number was
// shipped. A setting that does not parse as JSON is taken as text.
void TakeSettings(json::object& values) {  // a command line's settings win over what was shipped
  for (auto& member : values) {
    auto setting = App::Setting(member.key());
    if (!setting) continue;
    boost::system::error_code fault;
    json::value value = json::parse(*setting, fault);
    member.value() = fault || member.value().is_string() ? json::value(*setting) : value;
  }
}

float Member(const json::object& object, std::string_view name, float without) {
  auto* value = object.if_contains(name);
  return value && value->is_number() ? value->to_number<float>() : without;
}

}

MProperty& MProperty::Get(std::string_view category, TYPE type) {
  // The types start at 1, hence the empty name in front.
  static constexpr const char* names[] = {"", "RESOURCES", "PERSISTANT", "EDITOR", "TEMP"};
  auto& store = stores[std::string(category) + names[type]];
  if (!store) {
    store.reset(new MProperty(category, type));
    store->Load();
  }
  return *store;
}

// Drops the map's hold on the stores, so references from earlier Get calls must not be used
// afterwards.
void MProperty::Forget() { stores.clear(); }

MProperty::MProperty(std::string_view category, TYPE type)
    : category(category), type(type), values(std::make_shared<json::object>()) {}

// PERSISTANT and EDITOR stores of one category share this path and are kept apart by their folder,
// Kept or Data.
std::string MProperty::Path() const { return (type == TEMP ? "Temp/" : "M/MProperty/") + category + ".json"; }

void MProperty::Load() {
  const Folder folder = type == PERSISTANT ? Folder::Kept : Folder::Data;
  std::optional<std::string> text;
  // Tells a failed read from an absent file. After a failure the store works in memory only,
  // because Flush would otherwise replace contents nobody has seen.
  isUnreadable = !Quietly("MProperty.Load", [&] {
    text = type == RESOURCES ? Resources::Text("MProperty/" + category) : Files::Read(folder, Path());
  });
  if (text) {
    boost::system::error_code fault;
    json::value read = json::parse(*text, fault);
    if (!fault && read.is_object()) {
      *values = std::move(read.get_object());
      if (type == RESOURCES) TakeSettings(*values);
      return;
    }
    if (type != RESOURCES) {  // kept aside: somebody may want to mend it
      Log(Level::Warning, "[MProperty] " + Path() + " holds no table; it goes on as " + category + ".json.bad");
      Quietly("MProperty.Load", [&] { Files::Write(folder, Path() + ".bad", *text); });
    }
  }
  // Reached without a usable table. An absent or malformed file is replaced by an empty table,
  // which is why the malformed text was copied to .bad first.
  Flush();
}

const json::value* MProperty::Find(std::string_view key) const { return values->if_contains(key); }

List<std::string> MProperty::GetKeys() const {
  List<std::string> keys;
  for (auto& member : *values) keys.emplace_back(member.key());
  return keys;
}

bool MProperty::Has(std::string_view key) const { return Find(key); }

// A JSON null reads as missing here, whereas the number and flag getters throw on it.
std::optional<std::string> MProperty::GetString(std::string_view key) const {
  auto* value = Find(key);
  return value && !value->is_null() ? std::optional(TextOf(*value)) : std::nullopt;
}
int MProperty::GetInt(std::string_view key) const { return Has(key) ? Number<int>(key, *Find(key)) : 0; }
int64_t MProperty::GetLong(std::string_view key) const { return Has(key) ? Number<int64_t>(key, *Find(key)) : 0; }
float MProperty::GetFloat(std::string_view key) const { return Has(key) ? Number<float>(key, *Find(key)) : 0; }
// Text must be "true" or "false" in any case; b | 32 turns an ASCII capital into its small letter,
// as 'T' (84) into 't' (116). Other text throws, even "1".
bool MProperty::GetBool(std::string_view key) const {
  auto* value = Find(key);
  if (!value) return false;
  if (auto* text = value->if_string()) {
    auto is = [&](std::string_view word) {
      return text->size() == word.size() &&
             std::equal(word.begin(), word.end(), text->begin(), [](char a, char b) { return a == (b | 32); });
    };
    return is("true") ? true : is("false") ? false : (Unfit(key, "flag"), false);
  }
  // Read as double, not int, so that 0.4 counts as true instead of rounding to 0.
  return Number<double>(key, *value) != 0;
}

std::string MProperty::GetString(std::string_view key, std::string_view defaultStr) {
  if (!Has(key)) SetProperty(key, defaultStr);
  // The default is still needed here: a stored null passes Has but reads as nothing, and an empty
  // key is refused by SetProperty.
  return GetString(key).value_or(std::string(defaultStr));
}
int MProperty::GetInt(std::string_view key, int defaultValue) {
  return Has(key) ? GetInt(key) : (SetProperty(key, defaultValue), defaultValue);
}
int64_t MProperty::GetLong(std::string_view key, int defaultValue) {
  return Has(key) ? GetLong(key) : (SetProperty(key, defaultValue), defaultValue);
}
bool MProperty::GetBool(std::string_view key, bool defaultValue) {
  return Has(key) ? GetBool(key) : (SetProperty(key, defaultValue), defaultValue);
}
float MProperty::GetFloat(std::string_view key, float defaultValue) {
  return Has(key) ? GetFloat(key) : (SetProperty(key, defaultValue), defaultValue);
}

// A missing key gives zeros, and so does a missing or non-numeric member: {"x": 1} reads as (1, 0,
// 0). A value that is no object throws.
Vec3 MProperty::GetVector3(std::string_view key) const {
  auto* value = Find(key);
  if (!value) return Vec3(0);
  auto* object = value->if_object();
  if (!object) Unfit(key, "vector");
  return {Member(*object, "x", 0), Member(*object, "y", 0), Member(*object, "z", 0)};
}
Color MProperty::GetColor(std::string_view key) const {
  auto* value = Find(key);
  if (!value) return {};
  auto* object = value->if_object();
  if (!object) Unfit(key, "colour");
  // Members left out count as 0, alpha included, unlike a key that is missing altogether.
  return {Member(*object, "r", 0), Member(*object, "g", 0), Member(*object, "b", 0), Member(*object, "a", 0)};
}
// A stored null gives the text "null"; only a missing key gives nothing.
std::optional<std::string> MProperty::GetJson(std::string_view key) const {
  auto* value = Find(key);
  return value ? std::optional(json::serialize(*value)) : std::nullopt;
}

// With flush false the change stays in memory until a later Flush. Several values can thus be set
// and written once, by the last call, since each write holds the whole table.
void MProperty::Put(std::string_view key, const json::value& value, bool flush) {
  if (key.empty()) return Log(Level::Error, "[MProperty] setProperty() key is null");
  (*values)[key] = value;
  if (flush) Flush();
}
void MProperty::SetProperty(std::string_view key, std::nullptr_t, bool flush) {
  // Checked here because Remove ignores unknown keys without a word.
  if (key.empty()) return Log(Level::Error, "[MProperty] setProperty() key is null");
  Remove(key, flush);
}
void MProperty::SetProperty(std::string_view key, std::string_view value, bool flush) {
  Put(key, json::value(value), flush);
}
void MProperty::SetProperty(std::string_view key, bool value, bool flush) { Put(key, value, flush); }
void MProperty::SetProperty(std::string_view key, int value, bool flush) { Put(key, value, flush); }
void MProperty::SetProperty(std::string_view key, int64_t value, bool flush) { Put(key, value, flush); }
void MProperty::SetProperty(std::string_view key, float value, bool flush) {
  char digits[32];  // 0.85 and not 0.8500000238
  auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
  double shortest = 0;
  std::from_chars(digits, end, shortest);
  Put(key, shortest, flush);
}

void MProperty::Remove(std::string_view key, bool flush) {
  auto found = values->find(key);
  if (found == values->end()) return;
  // Keeps the order of the remaining keys, where a plain erase would move the last one into the
  // gap. An absent key returned earlier and causes no write.
  values->stable_erase(found);
  if (flush) Flush();
}

void MProperty::Flush() {
  if (type == RESOURCES || isUnreadable) return;  // a default lives in memory
  // The lambda owns copies of the path and the serialized table, so whenever it runs it writes the
  // state of this moment and needs nothing from the store.
  const auto write = [folder = type == PERSISTANT ? Folder::Kept : Folder::Data, path = Path(),
                      text = json::serialize(*values)] { Files::Write(folder, path, text); };
  if (type == PERSISTANT)
    DurableWriter::Write(Path(), write);
  else
    Quietly("MProperty.Flush", write);
}

}
