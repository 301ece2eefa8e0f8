/*
 * Builds the live state of one map and works out where people stand in it. The constructor turns
 * each spot of the map's row into a JSON record, with a Monster beside it where the sheets know
 * one, and each quest condition into a quest. Data gives clients the whole, SpotRecord a patch for
 * one spot. FreeStart tries the points that Start lays out around the entrance until one is free.
 */
#include "server/place.h"

#include <boost/json/value_from.hpp>

#include "engine/base/hold.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/place_type.h"
#include "server/answer.h"
#include "server/fights/duel.h"
#include "server/fights/monsters.h"
#include "server/sheets.h"

namespace server {

namespace {

constexpr int monsterKind = 6, bossKind = 7;
constexpr float bodyRadius = 0.5f;

}

Place::Place(std::string id, M::Ptr<MapAssetData> map, int channel, const Sheets& sheets)
    : id(std::move(id)), map(std::move(map)), channel(channel) {
  // this->map, since the parameter of that name has been moved from. Monsters get *this while
  // later spots and the quests are still to come, so their constructor must not count on those.
  for (auto& [key, info] : this->map->mapData.spotDataMap) {
    auto monster = sheets.Find<MonsterAssetData>(info.fix);
    if (monster) monsters.push_back(std::make_unique<Monster>(*this, key, info, monster));
    // A monster's record goes under the monster's own id, any other under the map's key;
    // SpotRecord must be asked by the same name.
    const std::string& spot = monster ? monsters.back()->id : key;
    spots[spot] = MakeSpot(spot, info, sheets);
  }
  for (auto& logic : this->map->mapData.questLogic)
    quests.push_back({{"index", quests.size()},
                      {"key", ""},
                      {"target", logic.condition.value},
                      {"value", 0},
                      {"ext", json::object()},
                      {"reward", false},
                      {"active", logic.active},
                      {"time", 0}});
}
Place::~Place() = default;

json::object Place::SpotRecord(const std::string& spot) const {
  const json::value* now = spots.if_contains(spot);
  const json::object patch{{spot, now ? *now : json::object{{"@N", ""}}}};
  return Update("IDIC", {"PlaceData", "spotMap", patch});
}

// info.fix is looked up in the monster, event and loot sheets, and what is found decides which
// parts the record has. A monster is a CHARACTER; an unknown type name, or no event row, makes an
// EVENT.
json::object Place::MakeSpot(const std::string& spot, const SpotInfoData& info, const Sheets& sheets) const {
  auto monster = sheets.Find<MonsterAssetData>(info.fix);
  const auto row = sheets.Find<EventAssetData>(info.fix);
  const auto type =
      monster ? SPOT_TYPE::CHARACTER : M::ValueNamed<SPOT_TYPE>(row ? row->type : "").value_or(SPOT_TYPE::EVENT);
  json::object event{{"count", 0}};
  if (!monster) event["limit"] = json::object();
  json::object record{{"spot", spot},
                      {"type", static_cast<int>(type)},
                      {"key", info.fix},
                      {"time", 0},
                      {"delay", 0},
                      {"area", info.area},
                      {"pos", json::array{info.pos.x, info.pos.y}},
                      {"state", json::object()},
                      {"ev", {{info.fix, event}}}};
  if (type == SPOT_TYPE::STRUCTURE) record["structure"] = {{"id", info.fix}, {"lv", 1}, {"active", true}};
  if (row && row->action == "BOARD") record["ext"] = id;  // whose it is: each island has its player's name
  if (sheets.Find<LootAssetData>(info.fix)) record["loot"] = info.fix;
  if (monster) {
    json::object states;  // for ever
    for (auto& state : monster->stateList) states[state] = {{"end", 0}, {"value", 0}, {"tick", 0}};
    record["character"] = {{"type", monster->type == "BOSS" ? bossKind : monsterKind},
                           {"id", spot},
                           {"key", info.fix},
                           {"layer", "MONSTER"},
                           {"state", Fighter::idle},
                           {"rad", monster->radius > 0 ? monster->radius : bodyRadius},
                           {"posTime", 0},
                           {"pos", {{"x", info.pos.x}, {"y", info.pos.y}}},
                           {"hp", monster->hp},
                           {"mHP", monster->hp},
                           {"mp", 0},
                           {"move", monster->move},
                           {"stateMap", std::move(states)}};
  }
  return record;
}

// Whoever is already in people has room even in a full place: with maxUser 2 and two inside,
// either may enter again, but no third.
bool Place::HasRoomFor(const Player& player) const {
  return people.empty() || std::ssize(people) < map->maxUser || people.Has(player.id);
}
// Relies on the order of PLACE_TYPE: whatever stands between GUILD and GUILD_WAR counts as a
// guild's.
bool Place::IsOfGuild() const { return map->type >= PLACE_TYPE::GUILD && map->type <= PLACE_TYPE::GUILD_WAR; }
json::object Place::Data() const {
  return {{"mapKey", map->key},   {"lastEventTime", 0}, {"endTime", 0},
          {"mapState", mapState}, {"quest", quests},    {"spotMap", spots}};
}

M::Vec2 Place::Start() const {
  auto& start = map->mapData.start;
  return start.size() == 2 ? M::Vec2(start[0], start[1]) : M::Vec2(0);
}
// The first monster of that side that is not gone decides; without one it is the map's own start.
M::Vec2 Place::Start(const std::string& side) const {
  constexpr M::Vec2 beside{0, -2.5f};
  for (auto& monster : monsters)
    if (!monster->isGone && monster->Side() == side) return M::Vec2(monster->info.pos) + beside;
  return Start();
}
// A spiral: each further point turns by 2.4 radians, so that successive ones lie apart, while the
// radius grows with the root. Point 1 lies 2.6 from the start, point 13 lies 2.6 * sqrt(2), about
// 3.7; 0 is the start itself.
M::Vec2 Place::Start(const std::string& side, size_t others) const {
  constexpr float goldenAngle = 2.4f, apart = 2.6f, inFront = -2.2f;  // the ways there come from the south
  constexpr float most = 12;                                          // in a ring; it widens with them
  const M::Vec2 start = Start(side);
  if (!others) return start;
  const auto before = static_cast<float>(others - 1);
  const float angle = inFront + goldenAngle * before, radius = apart * std::sqrt(1 + before / most);
  return Clamp(start + radius * M::Vec2(std::cos(angle), std::sin(angle)));
}
M::Vec2 Place::FreeStart(const Player& player, const std::string& side, int64_t now, size_t others) const {
  constexpr float room = 1;
  auto& things = map->mapData.spotDataMap;
  // last ends the search: with 2 people and 3 things, from others 0, points 0 to 4 are tested and
  // 5 is taken even if occupied. Things count where the map's row puts them, even once they are
  // gone.
  for (const size_t last = others + people.size() + things.size();; ++others) {
    const M::Vec2 start = Start(side, others);
    const auto isThere = [&](auto& other) {
      return other.second != &player && glm::distance(other.second->At(now), start) < room;
    };
    const auto isIn = [&](auto& thing) { return glm::distance(M::Vec2(thing.second.pos), start) < room; };
    if (others == last || (std::ranges::none_of(people, isThere) && std::ranges::none_of(things, isIn))) return start;
  }
}
M::Vec2 Place::Beside(M::Vec2 point) const { return Clamp(point + M::Vec2(1.4f, -0.2f)); }
// The origin is the middle: a map of 40 by 20 allows x from -20 to 20 and y from -10 to 10.
M::Vec2 Place::Clamp(M::Vec2 point) const {
  M::Vec2 half = M::Vec2(map->mapData.size) / 2.0f;
  return glm::clamp(point, -half, half);
}

}
