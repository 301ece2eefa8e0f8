// What the world knows: the rows of server/data, and the files that clients download.
#pragma once
#include "game/data/sheets/asset_common.h"

namespace server {

class Sheets {
 public:
  Sheets(const std::string& folder, std::string cipherKey);  // Error: sheet, key and field of the first wrong row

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
  const std::string* File(const std::string& path) const { return files.Find(path); }  // below /static/
  const M::Dict<std::string, std::string>& Files() const { return files; }

 private:
  void Read(const std::string&folder), Check() const;
  void MakeFiles(const std::string& server, const std::string& cipherKey);
  M::Dict<std::string, std::string> sources;  // sheet → its rows as JSON
  M::Dict<std::string, M::Dict<std::string, M::Ptr<M::Counted>>> rows;
  M::Dict<std::string, std::string> files;
};

}
