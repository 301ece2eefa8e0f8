// Data sheets: a class is both the table (its static part) and the row. Features keep rows across reloads.
#pragma once
#include "engine/base/call.h"

namespace boost::json {
class array;
}

namespace M {

struct SheetRows {  // what a load fills, whatever the class
  Dict<std::string, Ptr<Counted>> rows;
  int version = 0;
  Callback<> SetDataComplete;
  Ptr<Counted> GetData(const std::string& key, std::string_view sheet) const;  // logs a missing key
};
struct Sheet {  // one entry of the registry
  std::string_view name;
  const Type* type;
  SheetRows* table;
  void (*afterLoad)() = nullptr;

  void SetData(const boost::json::array& rows, int version) const;  // a bad row is logged and costs only itself
  void SetDataFromText(std::string_view json, int version) const;
  Ptr<Counted> GetData(const std::string& key) const { return table->GetData(key, name); }
  Ptr<Counted> GetDataWithoutError(const std::string& key) const;
  // A member of a row by its name: a text, or a list of texts for a language. None: no such row or member.
  const void* FieldOf(const std::string& key, std::string_view field, bool log) const;
};
struct Sheets {
  static void Fill(std::span<const Sheet>);  // by whoever knows the classes, once
  static const Sheet* Named(std::string_view name);
  static const List<Sheet>& All();
};

// struct ItemAssetData : AssetData<ItemAssetData> { std::string category; …  FIELDS(ItemAssetData, AssetData, category)
// };
template <class Row> struct AssetData : Counted {
  std::string key;

  struct Table {  // walks like a map from key to row, in the order of the sheet
    struct Entry {
      const std::string& first;
      Ptr<Row> second;
    };
    struct Walk {
      decltype(std::declval<const Dict<std::string, Ptr<Counted>>&>().begin()) at;
      Entry operator*() const { return {at->first, Cast(at->second)}; }
      Walk& operator++() {
        ++at;
        return *this;
      }
      bool operator==(const Walk&) const = default;
    };
    Walk begin() const { return {std::as_const(rows.rows).begin()}; }
    Walk end() const { return {std::as_const(rows.rows).end()}; }
    size_t size() const { return rows.rows.size(); }
    bool Has(const std::string& key) const { return rows.rows.Has(key); }
    Ptr<Row> Find(const std::string& key) const {
      auto* row = rows.rows.Find(key);
      return row ? Cast(*row) : nullptr;
    }
  };
  static constexpr Table dataDic{};
  static constinit inline SheetRows rows{};
  static Sheet TheSheet() {
    Sheet sheet{TypeName<Row>(), &TypeOf<Row>(), &rows};
    if constexpr (requires { Row::AfterLoad(); }) sheet.afterLoad = &Row::AfterLoad;
    return sheet;
  }

  static int Version() { return rows.version; }
  static void SetData(const boost::json::array& from, int version) { TheSheet().SetData(from, version); }
  static Ptr<Row> GetData(const std::string& key) { return Cast(rows.GetData(key, TypeName<Row>())); }
  static Ptr<Row> GetDataWithoutError(const std::string& key) { return dataDic.Find(key); }
  static List<std::string> GetKeyList() { return rows.rows.Keys(); }

  FIELDS(AssetData, Counted, key)

 private:
  static Ptr<Row> Cast(const Ptr<Counted>& row) { return static_cast<Row*>(row.Get()); }
};

}
