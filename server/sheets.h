// What the world knows: the rows of server/data, and the files that clients download.
#pragma once
#include <any>
#include <typeindex>

#include "engine/base/type.h"
#include "lib/core/formula.h"

namespace server {

class Sheets {
 public:
  // Error: sheet, key and field of the first wrong row. Feasts return each year: `now` tells in which.
  Sheets(const std::string& folder, std::string cipherKey, int64_t now);

  template <class Row> M::Ptr<Row> Find(const std::string& key) const {
    auto* table = rows.Find(std::string(M::TypeName<Row>()));
    auto* row = table ? table->Find(key) : nullptr;
    return row ? static_cast<Row*>(row->Get()) : nullptr;
  }
  template <class Row> M::List<M::Ptr<Row>> All() const {
    M::List<M::Ptr<Row>> all;
    if (auto* table = rows.Find(std::string(M::TypeName<Row>())))
      for (auto& [key, row] : *table) all.push_back(static_cast<Row*>(row.Get()));
    return all;
  }
  template <class T> const T& Share(const std::string& key) const {  // a value of share.txt, read once
    const std::string& text = Shared(key);
    if constexpr (std::is_same_v<T, std::string>) {
      return text;
    } else {
      std::any& known = shared[{key, typeid(T)}];
      if (!known.has_value()) {
        T value{};
        M::FromText(value, text);
        known = std::move(value);
      }
      return *std::any_cast<T>(&known);
    }
  }
  M::Formula& FormulaOf(const std::string& key) const;  // of share.txt, over the stats named in EFFECT_CONST
  const std::string* File(const std::string& path) const { return files.Find(path); }  // below /static/
  const M::Dict<std::string, std::string>& Files() const { return files; }
  int Version() const { return version; }  // of all of them: the same rows, the same number

 private:
  const std::string& Shared(const std::string& key) const;
  void Read(const std::string& folder, int64_t now), Check() const, CheckLengths() const;
  void MakeFiles(const std::string& server, const std::string& cipherKey);
  M::Dict<std::string, std::string> sources;  // sheet → its rows as JSON
  M::Dict<std::string, M::Dict<std::string, M::Ptr<M::Counted>>> rows;
  M::Dict<std::string, std::string> files;
  int version = 0;
  mutable std::map<std::pair<std::string, std::type_index>, std::any> shared;
  mutable std::map<std::string, M::Formula> formulas;
};

}
