/*
 * Writes raw JSON, removals and grouped changes to a database; without an open one, value() throws
 * std::bad_optional_access.
 */
#include "lib/account/rtdb_control.h"

#include "lib/account/firebase_control.h"

namespace M {

Task<> RTDBControl::SetRawJsonValueAsync(const std::string& path, std::string json) {
  return FirebaseControl::database.value().Child(path).Set(std::move(json));
}
Task<> RTDBControl::RemoveValueAsync(const std::string& path) {
  return FirebaseControl::database.value().Child(path).Remove();
}

Ptr<RTDBChildrenTable> RTDBChildrenTable::Create(std::optional<Branch> database) {
  auto table = Make<RTDBChildrenTable>();
  // The branch is fixed now: changing server before UpdateAsync doesn't redirect the table.
  table->database = database ? database : FirebaseControl::database;
  return table;
}

}
