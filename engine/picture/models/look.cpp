#include "engine/picture/models/look.h"

#include <boost/json.hpp>

#include "engine/app/resources.h"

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
json::object Inside(json::object table, std::string_view member) {
  auto* found = table.if_contains(member);
  if (!found || !found->is_object()) throw Error("the look has no " + std::string(member));
  return std::move(found->get_object());
}

// A row may better one of the look, or begin as a copy of another: {"like": "hero", "tint": …, "parts": [a hat]}.
// `less` leaves out the last parts of what it is like, `only` all that hang on another joint.
void Join(json::object& rows, std::string_view name, const json::value& written) {
  const json::object& row = written.as_object();
  const auto* like = row.if_contains("like");
  json::object joined;
  if (auto* base = rows.if_contains(like ? std::string_view(like->as_string()) : name)) joined = base->as_object();
  if (auto* less = row.if_contains("less")) {
    auto& parts = joined["parts"].as_array();
    parts.resize(parts.size() - std::min(parts.size(), less->to_number<size_t>()));
  }
  if (auto* only = row.if_contains("only")) {
    auto& parts = joined["parts"].as_array();
    const auto isElsewhere = [&](const json::value& part) { return part.at("on") != *only; };
    parts.erase(std::remove_if(parts.begin(), parts.end(), isElsewhere), parts.end());
  }
  for (auto& member : row) {
    auto* parts = member.key() == "parts" ? joined.if_contains("parts") : nullptr;
    if (parts)
      for (auto& part : member.value().as_array()) parts->as_array().push_back(part);
    else
      joined[member.key()] = member.value();
  }
  rows[name] = std::move(joined);
}

}

json::object WorldRows(const std::string& kind) {
  json::object rows;
  Quietly("Look", [&] {  // the tokens hold the small tables
    const bool isFile = kind == "models" || kind == "stages";
    rows = isFile ? ReadTable("look/" + kind) : Inside(ReadTable("look/tokens"), kind);
  });
  json::object ours;
  Quietly("Look", [&] { ours = ReadTable("World/" + kind); });
  for (auto& row : ours) Quietly("Look", [&] { Join(rows, row.key(), row.value()); });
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
