/*
 * Reads the look's tables and lays the rows of the world over them. WorldRows() takes the look's
 * rows as a base, then Join() merges each of the world's rows into them, fetching a row it is like
 * first if need be. The general look and the models are read at their first use and kept for the
 * rest of the run.
 */
#include "engine/picture/models/look.h"

#include <boost/json.hpp>
#include <set>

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
void Join(json::object& rows, std::string_view name, const json::object& ours, std::set<std::string_view>& begun) {
  // Each row is joined once, whether its turn comes or another asks for it. This also ends a
  // circle of likes, which then fails with the error below. The names point into `ours`, which
  // must outlive the set.
  if (!begun.insert(name).second) return;
  const json::object& row = ours.at(name).as_object();
  const auto* like = row.if_contains("like");
  const std::string_view base = like ? std::string_view(like->as_string()) : name;
  // Only a base that is still lacking is fetched. If the look has one of that name, it is copied
  // as it stands now, without changes from further down.
  if (!rows.contains(base) && ours.contains(base)) Join(rows, base, ours, begun);  // it stands further down
  if (like && !rows.contains(base))
    throw Error(std::string(name) + " is like " + std::string(base) + ", which is none");
  json::object joined;
  if (rows.contains(base)) joined = rows.at(base).as_object();
  if (auto* less = row.if_contains("less")) {
    auto& parts = joined["parts"].as_array();
    // Without std::min the unsigned difference would wrap: 5 parts less 2 leave 3, less 9 leave
    // none.
    parts.resize(parts.size() - std::min(parts.size(), less->to_number<size_t>()));
  }
  if (auto* only = row.if_contains("only")) {
    auto& parts = joined["parts"].as_array();
    const auto isElsewhere = [&](const json::value& part) { return part.at("on") != *only; };
    parts.erase(std::remove_if(parts.begin(), parts.end(), isElsewhere), parts.end());
  }
  for (auto& member : row) {
    if (member.key() == "like" || member.key() == "less" || member.key() == "only") continue;
    // Parts are added to those copied, after `less` and `only` have thinned them out; any other
    // member replaces the copied one whole.
    auto* parts = member.key() == "parts" ? joined.if_contains("parts") : nullptr;
    if (parts)
      for (auto& part : member.value().as_array()) parts->as_array().push_back(part);
    else
      joined[member.key()] = member.value();
  }
  // Stored last, so a row that throws on the way leaves its old entry as it was.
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
  std::set<std::string_view> begun;
  for (auto& row : ours) Quietly("Look", [&] { Join(rows, row.key(), ours, begun); });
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
