// Writes to the current server's database that belong to no class of ours.
#pragma once
#include "engine/cloud/cloud.h"

namespace M {

struct RTDBControl {  // paths below the root
  static Task<> SetRawJsonValueAsync(const std::string& path, std::string json);
  static Task<> RemoveValueAsync(const std::string& path);
};

// Places that change together, all or none:
//   RTDBChildrenTable::Create()->AddData("a/x", 1)->AddData("b/y", text)->UpdateAsync();
struct RTDBChildrenTable : Counted {
  static Ptr<RTDBChildrenTable> Create(std::optional<Branch> database = {});  // none: that of the current server
  template <class T> Ptr<RTDBChildrenTable> AddData(const std::string& path, const T& data) {
    _data[path] = ToText(data);
    return this;
  }
  Task<> UpdateAsync() const { return database.value().Update(_data); }

 private:
  std::optional<Branch> database;
  Dict<std::string, std::string> _data;  // JSON by path
};

}
