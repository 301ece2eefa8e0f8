/*
 * Fills a sheet's table from a JSON array, using the type description to make each row, read its
 * members and find its key. Lookups then go by key, or by key and member name. The registry holds
 * copies of the sheet entries, which point to tables kept elsewhere.
 */
#include "lib/assets/sheet.h"

#include <boost/json.hpp>

namespace M {

namespace json = boost::json;

namespace {

constinit List<Sheet> registry;

// In models nothing empties a number; in a row it is a slip of whoever wrote the sheet.
void RefuseEmptyNumbers(const Type& type, const json::value& from) {
  const bool isNumber =
      type.kind == Type::Flag || type.kind == Type::Whole || type.kind == Type::Real || type.kind == Type::Choice;
  if (isNumber && from.is_null()) throw Error("null in a number");
  if (type.kind == Type::List && from.is_array())
    for (auto& item : from.get_array()) RefuseEmptyNumbers(type.item(), item);
  if (type.kind == Type::Map && from.is_object())
    for (auto& member : from.get_object()) RefuseEmptyNumbers(type.item(), member.value());
  if (type.kind == Type::Record && from.is_object())
    for (auto& member : from.get_object()) {
      // Only a null or something nested can matter, so plain values skip the search by name.
      if (!member.value().is_null() && !member.value().is_structured()) continue;
      if (const Field* field = type.FindField(member.key())) RefuseEmptyNumbers(field->type(), member.value());
    }
}

std::string KeyOf(const Type& type, void* row) {
  // FindField can move owner to the base that declares the member, and the offset counts from
  // there. The row type must have a text member called key.
  void* owner = row;
  const Field* key = type.FindField("key", &owner);
  return *static_cast<std::string*>(key->of(owner));
}

}

Ptr<Counted> SheetRows::GetData(const std::string& key, std::string_view sheet) const {
  if (auto* row = rows.Find(key)) return *row;
  Log(Level::Error, "[" + std::string(sheet) + "] not found key : " + key);
  return nullptr;
}

void Sheet::SetData(const json::array& from, int version) const {
  // Rows still held by others outlive this; the table just lets go of them.
  table->rows.clear();
  table->version = version;
  for (const json::value& element : from) {
    try {
      if (!element.is_object()) throw Error("no object");
      RefuseEmptyNumbers(*type, element);
      void* made = type->make();
      // Adopted before anything is read into it, so a row that fails below is freed. As finds the
      // Counted part, since a void pointer can't be cast to a base directly.
      Ptr<Counted> row = Ptr<Counted>::Adopt(static_cast<Counted*>(type->As(made, &identity<Counted>)));
      FromJson(made, *type, element);
      std::string key = KeyOf(*type, made);
      if (key.empty()) throw Error("no key");
      // Of two rows with the same key the first stays and the second is logged.
      if (table->rows.Has(key)) throw Error("a row with this key is there already");
      table->rows[key] = row;
    } catch (const std::exception& error) {
      Log(Level::Error, "[" + std::string(name) + "] error : " + error.what() + ",  key : " + json::serialize(element));
    }
  }
  // Runs before the listeners are told, so they find what it prepares.
  if (afterLoad) afterLoad();
  table->SetDataComplete();
}

void Sheet::SetDataFromText(std::string_view text, int version) const {
  // Declared before the parsed value, which lives in it and must be destroyed first.
  json::monotonic_resource memory;  // given back at once, not row by row
  const json::value rows = json::parse(text, &memory);
  // Text that doesn't parse or isn't a list throws before SetData clears the table, so the old
  // rows stay.
  if (!rows.is_array()) throw Error(std::string(name) + " is no list of rows");
  SetData(rows.get_array(), version);
}

Ptr<Counted> Sheet::GetDataWithoutError(const std::string& key) const {
  auto* row = table->rows.Find(key);
  return row ? *row : nullptr;
}

const void* Sheet::FieldOf(const std::string& key, std::string_view field, bool log) const {
  auto row = log ? GetData(key) : GetDataWithoutError(key);
  if (!row) return nullptr;
  // Gives the start of the whole object, which the type describes, and not of its Counted part.
  // The result points into the row and lasts only as long as the row is held.
  void* owner = dynamic_cast<void*>(row.Get());
  const Field* found = type->FindField(field, &owner);
  return found ? found->of(owner) : nullptr;
}

void Sheets::Fill(std::span<const Sheet> sheets) { registry.assign(sheets.begin(), sheets.end()); }
const List<Sheet>& Sheets::All() { return registry; }
const Sheet* Sheets::Named(std::string_view name) {
  for (const Sheet& sheet : registry)
    if (sheet.name == name) return &sheet;
  return nullptr;
}

}
