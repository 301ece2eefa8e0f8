/*
 * Handles a player's death and return. Fall stops the player, marks them dead, takes experience
 * and ends the run, unless a duel is on, which is merely decided. Wake makes a dead player alive
 * again where they are, and Rise does so and moves them to a free start of the same place. States
 * that death ends are carried until Wake removes them.
 */
#include "server/fights/death.h"

#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/place_type.h"
#include "server/fights/alone.h"
#include "server/fights/duel.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/run.h"
#include "server/world.h"

namespace server {

namespace {

int64_t Lost(const World& world, const Player& player) {  // a share of the level, but never the level itself
  const PLACE_TYPE type = player.place->map->type;
  if (type == PLACE_TYPE::GUILD_WAR || type == PLACE_TYPE::GUILD_PVP) return 0;
  const int64_t exp = player.Get(&MinoData::exp);
  const auto level = world.sheets.Find<MinoAssetData>(std::to_string(player.Level())),
             next = world.sheets.Find<MinoAssetData>(std::to_string(player.Level() + 1));
  if (!level || !next) return 0;
  // Without a level after the next one, the loss is a share of what was gathered within this level
  // and not of the level's whole span.
  const bool isLast =
      !world.sheets.Find<MinoAssetData>(std::to_string(player.Level() + 2));  // the next is out of reach
  const int64_t whole = (isLast ? exp : next->exp) - level->exp;
  const double share = world.sheets.Share<double>("DEAD_PENALTY");
  // If the level runs from 1000 to 3000 and the share is 0.05, the loss is 100. With exp at 1050
  // it is cut to 50, which leaves the player at the start of the level.
  return std::min(static_cast<int64_t>(static_cast<double>(whole) * share), exp - level->exp);
}

// What can be won back.
void Record(const World& world, Changes& changes, const std::string& from, int64_t lost) {
  changes.Set(&MinoData::exp, changes.player.Get(&MinoData::exp) - lost);
  changes.Set(&LoadData::dead, std::to_string(world.clock.Now()), {from, lost});
  const auto most = world.sheets.Share<size_t>("DEAD_RECORD");
  const auto deaths = changes.player.Get(&LoadData::dead);  // the oldest first
  // With most at 3 and five deaths on record, i runs over 0 and 1, so the two oldest go.
  for (size_t i = 0; i + most < deaths.size(); ++i) changes.Remove(&LoadData::dead, deaths.Nth(i).first);
}

void EndStates(const World& world, Player& player) {  // those that death ends
  json::object& states = player.Character()["stateMap"].as_object();
  // The names are gathered first, since erasing from the states while the loop walks over them
  // would break its iterators.
  M::List<std::string> ended;
  for (auto& state : states) {
    const auto row = world.sheets.Find<StateAssetData>(std::string(state.key()));
    if (row && std::ranges::count(row->removeTypeList, "DEAD")) ended.emplace_back(state.key());
  }
  for (auto& state : ended) states.erase(state);
  if (!ended.empty()) Compose(player, world.sheets, world.clock.Now());
}

}

void Fall(World& world, Player& player, const Fighter& striker) {
  const int64_t now = world.clock.Now(), lost = std::max<int64_t>(Lost(world, player), 0);
  // Stand needs the point from At before the path is cleared; it keeps the body where the walk had
  // come to.
  player.Stand(player.At(now));
  player.Character()["state"] = Fighter::dead;
  player.aim = player.next = {};
  player.fell = now;
  // A duel ends here, before anything is recorded, so it costs no experience and ends no run.
  if (player.place->duel) return Decide(world, *player.place, player);
  if (player.autoRange > 0) FallAlone(world, player, striker);
  std::string from(striker.Character().at("key").as_string());
  if (from.empty()) from = striker.id;
  Changes changes(world, player);
  if (lost) Record(world, changes, from, lost);
  EndRun(world, changes, false);
}

void Wake(Player& player, const World& world, Answer* toldIn) {
  if (!player.IsDead()) return;
  constexpr int grown = 5;  // whoever is new rises well, or would fall to the next foe at once
  const double share = player.Level() < grown ? 1 : world.sheets.Share<double>("REVIVAL_HP");
  json::object& character = player.Character();
  character["state"] = Fighter::idle;
  EndStates(world, player);
  // Health is set after EndStates, which may compose the player anew, so the share is taken of the
  // maximum that holds from now on. At least 1 is left, however small the share.
  character["hp"] = std::max(1, static_cast<int>(player.MostHealth() * share));
  if (!toldIn) return;
  toldIn->Record({{"type", "FHP"}, {"sender", player.id}, {"data", {{"value", player.Health()}}}});
  toldIn->Record({{"type", "RIVIVAL"}, {"sender", player.id}});
}

void Rise(World& world, Player& player) {
  // In a duel the dead stay down; CloseArena sets them on their feet if the duel had begun.
  if (!player.IsDead() || player.place->duel) return;
  Wake(player, world);
  player.arrived = world.clock.Now();
  const M::Vec2 start = player.place->FreeStart(player, player.Side(), player.arrived);
  player.Stand(start);
  const json::array there{json::array{start.x, start.y}, json::array{start.x, start.y}};
  world.Tell(*player.place,
             {json::object{{"type", "MF"}, {"sender", player.id}, {"data", {{"value", ListOf(there[0])}}}},
              json::object{{"type", "FHP"}, {"sender", player.id}, {"data", {{"value", player.Health()}}}},
              json::object{{"type", "REVIVAL_DIRECT"}, {"sender", player.id}}});
}

}
