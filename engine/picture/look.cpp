#include "engine/picture/look.h"

#include <boost/json.hpp>

#include "engine/app/files.h"

namespace M {

namespace {

template <class T> const T& Once(std::string_view file, std::string_view member) {  // a broken table costs only itself
  T& table = *new T;
  Quietly("Look", [&] { FromJson(table, LookTable(file, member)); });
  return table;
}

}

boost::json::value LookTable(std::string_view file, std::string_view member) {
  auto text = Resources::Text("look/" + std::string(file));
  if (!text) throw Error("no table look/" + std::string(file));
  boost::json::value table;
  FromText(table, *text);
  if (member.empty()) return table;
  auto* found = table.is_object() ? table.get_object().if_contains(member) : nullptr;
  if (!found) throw Error("look/" + std::string(file) + " has no " + std::string(member));
  return *found;
}

const WorldLook& TheWorldLook() {
  static const auto& world = Once<WorldLook>("tokens", "world");
  return world;
}
const Dict<std::string, ModelRow>& TheModels() {
  static const auto& models = Once<Dict<std::string, ModelRow>>("models", "");
  return models;
}

}
