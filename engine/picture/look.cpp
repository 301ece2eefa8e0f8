/*
 * Reads the look's tables, first the look's own rows, then those under World/, which win where a
 * key is the same. The world look and the models are read at their first use and kept, so a later
 * change to a file doesn't show in them.
 */
#include "engine/picture/look.h"

#include <boost/json.hpp>

#include "engine/app/files.h"

namespace M {

namespace {

namespace json = boost::json;

json::object ReadTable(const std::string& path) {
  auto text = Resources::Text(path);
  if (!text) throw Error("no table " + path);
  json::value table;
  FromText(table, *text);
  if (!table.is_object()) throw Error(path + " is no table");
  return std::move(table.get_object());
}
// Takes the table by value, since the wanted member is moved out of it and the rest dropped.
json::object Inside(json::object table, std::string_view member) {
  auto* found = table.if_contains(member);
  if (!found || !found->is_object()) throw Error("the look has no " + std::string(member));
  return std::move(found->get_object());
}

}

json::object WorldRows(const std::string& kind) {
  json::object rows;
  Quietly("Look", [&] {  // the tokens hold the small tables
    const bool isFile = kind == "models" || kind == "stages";
    rows = isFile ? ReadTable("look/" + kind) : Inside(ReadTable("look/tokens"), kind);
  });
  Quietly("Look", [&] {
    for (auto& row : ReadTable("World/" + kind)) rows[row.key()] = row.value();
  });
  return rows;
}

const WorldLook& TheWorldLook() {
  static const auto& world = *[] {
    auto* look = new WorldLook;
    Quietly("Look", [&] { FromJson(*look, Inside(ReadTable("look/tokens"), "world")); });
    return look;
  }();
  return world;
}
const Dict<std::string, ModelRow>& TheModels() {
  static const auto& models = *new auto(ReadRows<ModelRow>("models"));
  return models;
}

}
