/*
 * Starts and ends a player's runs, which are visits to a map with a goal and a record of how they
 * stand. StartRun checks that the step is open, writes the record as PLAY and moves the player
 * there. EndRun turns it to DONE or FAIL and, when cleared, lets Win save progress and pay;
 * LeaveRun empties the record. EndRun acts only on PLAY, so a run can't end twice.
 */
#include "server/run.h"

#include "game/data/records/load_data.h"
#include "game/data/sheets/key_value_asset.h"
#include "game/data/sheets/place_type.h"
#include "server/economy/goods.h"
#include "server/fights/monsters.h"
#include "server/happened.h"

namespace server {

namespace {

// The answer gets a copy first; then the record is moved into the model, which leaves run
// unusable.
void TellRun(Player& player, Answer& answer, json::object run) {
  answer.Record(Update("IMODEL", {"ExplorationData", run}));
  player.Model("LoadData")["explorationData"] = std::move(run);
}

M::Ptr<MapAssetData> MapOf(Request& request, PLACE_TYPE type, const std::string& target, int step) {
  const Sheets& sheets = request.world.sheets;
  const auto won = request.player.Get(&LoadData::clear);
  const auto isWon = [&](const MapAssetData& map) { return std::ranges::count(won, map.key) > 0; };
  switch (type) {
    case PLACE_TYPE::STORY:
      return sheets.Find<MapAssetData>("STORY_" + target + "_" + std::to_string(step));
    case PLACE_TYPE::GUILD_STORY:  // the map is named, too
      // The name must agree with the step, because StartRun checks only the step: a low step can't
      // open a later map.
      return target == "GUILD_STORY_" + std::to_string(step) ? sheets.Find<MapAssetData>(target) : nullptr;
    case PLACE_TYPE::INSTANT:
      return sheets.Find<MapAssetData>("INSTANT_" + target);
    case PLACE_TYPE::PUBLIC:
      return sheets.Find<MapAssetData>(target);
    case PLACE_TYPE::LOCK:
      // Without a target the first map not yet won is taken, and none when all are won; a named
      // one can be played again.
      for (auto& map : sheets.All<MapAssetData>())
        if (map->type == type && (target.empty() ? !isWon(*map) : map->key == target)) return map;
      return nullptr;
    default:
      throw Refusal{"NOT_SUPPORTED"};
  }
}

bool IsUsedUp(const Request& request, std::string_view word) {  // an event that counts it, for today
  const auto isFull = [&](const M::Ptr<MissionAssetData>& row) {
    // A limit of 0 means no limit.
    return row->mission == word && row->limit > 0 && MissionOf(request.world, request.player, *row).value >= row->limit;
  };
  return std::ranges::any_of(request.world.sheets.All<MissionAssetData>(), isFull);
}

void PayRaid(World& world, Changes& changes, const MissionAssetData& raid) {  // no screen asks for it
  CountMission(world, changes, raid.key, 1);
  // Read after CountMission, so that writing the record back below keeps the new count.
  MissionValueData record = MissionOf(world, changes.player, raid);
  // The number of rewards already paid is also the index of the next: each win pays one, until the
  // list is through.
  const size_t step = record.reward;
  if (step >= raid.rewards.size()) return;
  ++record.reward;
  SetMission(changes, raid.key, record);
  Present(world, changes, raid.rewards[step]);
}

// What the end of each kind means, and the record that shows it.
void Win(World& world, Changes& changes, json::object& run) {
  Player& player = changes.player;
  const MapAssetData& map = *player.place->map;
  const std::string region(run.at("region").as_string());
  if (map.type == PLACE_TYPE::LOCK) {
    auto won = player.Get(&LoadData::clear);
    if (std::ranges::count(won, map.key) == 0) won.push_back(map.key);
    player.Set(&LoadData::clear, won);  // the client adds it by itself
    return changes.answer.Record({{"type", "LOCK_CLEAR"}, {"sub", map.key}});
  }
  if (map.type == PLACE_TYPE::INSTANT) {
    for (auto& mission : world.sheets.All<MissionAssetData>())
      if (mission->mission == "INSTANT" && mission->category == region) PayRaid(world, changes, *mission);
    // Measured from the time that StartRun put into the record.
    const int64_t took = world.clock.Now() - run.at("time").to_number<int64_t>();
    return changes.answer.Record({{"type", "TOTEM_CLEAR"}, {"data", {{"value", took}}}});
  }
  const int step = run.at("step").to_number<int>();
  if (map.type == PLACE_TYPE::GUILD_STORY) {
    // The guild's story only moves forward: at 4, a win of step 5 raises it, and a win of step 3
    // changes nothing. A player without a guild gets just the record.
    if (Guild* guild = player.guild; guild && step > guild->Story()) {
      guild->Set(world, "gs", step);
      TellMembers(world, *guild);
    }
    return changes.answer.Record({{"type", "GUILD_STORY_CLEAR"}, {"sub", map.key}});
  }
  // With the region's story at 3, step 3 is a repeat and step 4 is new. Only a new step pays the
  // map's rewards, but the event below counts both.
  const bool isAgain = step <= player.Get(&LoadData::story, region);
  if (!isAgain) {
    player.Set(&LoadData::story, region, step);
    Give(world, changes, map.rewards);
  }
  Happened(world, changes, "STORY", {{"KEY", map.key}, {"REGION", region}}, 1);
  json::object told{{"value", player.Get(&LoadData::story, region)}};
  if (isAgain) told["again"] = true;  // nothing was paid
  changes.answer.Record({{"type", "STORY_CLEAR"}, {"sub", region}, {"data", std::move(told)}});
}

}

// The :: reaches the function for map types, which this one's name would otherwise hide.
bool IsRun(const Place& place) { return ::IsRun(place.map->type); }
bool HasFoes(const Place& place) {
  return std::ranges::any_of(place.monsters, [](auto& monster) { return !monster->isGone && !monster->IsDead(); });
}

void StartRun(Request& request, PLACE_TYPE type, const std::string& target, int step, Place* there) {
  const Guild* guild = request.player.guild;
  if (type == PLACE_TYPE::GUILD_STORY && !guild) throw Refusal{"NOT_EXIST_GUILD"};
  // One step past the guild's story is open: at 4, steps up to 5 may start. The player's own story
  // below follows the same rule.
  if (type == PLACE_TYPE::GUILD_STORY && step > guild->Story() + 1) throw Refusal{"NOT_ENOUGH_STEP"};
  if (type == PLACE_TYPE::STORY && step > request.player.Get(&LoadData::story, target) + 1)
    throw Refusal{"NOT_ENOUGH_STEP"};
  // The day's limit holds only for a run that names no map.
  if (type == PLACE_TYPE::LOCK && target.empty() && IsUsedUp(request, "PRIVATE")) throw Refusal{"OUT_OF_LIMIT"};
  const auto map = MapOf(request, type, target, step);
  // The type is compared as well, since some lookups take whatever key the client names.
  if (!map || map->type != type) throw Refusal{"NOT_FOUND_MAP"};
  // A place handed in is joined; otherwise the world supplies one for this player.
  Place& place = there ? *there : request.world.Run(map->key, request.player);
  if (request.player.place == &place) throw Refusal{"ALREADY_IN_MAP"};
  // The region comes from the map for LOCK and PUBLIC, where the target is a map's key or empty.
  // Win later reads region, step and time from here.
  TellRun(request.player, request.answer,
          {{"type", M::NameOf(type)},
           {"state", "PLAY"},
           {"region", type == PLACE_TYPE::LOCK || type == PLACE_TYPE::PUBLIC ? map->region : target},
           {"step", step},
           {"time", request.world.clock.Now()},
           {"map", place.map->key},
           {"bag", json::object()},
           {"battle", json::object()},
           {"spotMap", json::object()}});
  request.world.Move(request.player, place, request.answer);
  // Counted at the start, so a failed run uses up one of the day's tries too.
  if (type == PLACE_TYPE::LOCK) Happened(request.world, request.changes, "PRIVATE", {{"KEY", map->key}}, 1);
}

void EndRun(World& world, Changes& changes, bool isCleared) {
  json::object& run = changes.player.Model("ExplorationData");
  if (!changes.player.place || !IsRun(*changes.player.place) || run.at("state") != "PLAY") return;
  // Set before Win is called, so the record already says DONE while the rewards are given.
  run["state"] = isCleared ? "DONE" : "FAIL";
  changes.answer.Record(Update("IFIELD", {"ExplorationData", "state", run.at("state")}));
  if (isCleared)
    Win(world, changes, run);
  else
    changes.answer.Record({{"type", "FAIL"}, {"data", json::object()}});
}

void EndRunWithLastFoe(World& world, Changes& changes) {
  const Place* place = changes.player.place;
  if (!place || !IsRun(*place) || HasFoes(*place)) return;
  if (place->map->type == PLACE_TYPE::PUBLIC) return;  // whoever has seen enough goes
  // If a choice in one of the map's events leads to CLEAR, beating the foes isn't enough: the run
  // goes on until that choice ends it.
  for (auto& [id, spot] : place->map->mapData.spotDataMap)
    for (auto& choice : world.sheets.Find<EventAssetData>(spot.fix)->resultList)
      if (choice.Leads("CLEAR")) return;
  EndRun(world, changes, true);
}

void LeaveRun(Player& player, Answer& answer) {
  // Works only while the player is still on the run's map, so it has to be called before they are
  // moved away.
  if (player.place && IsRun(*player.place)) TellRun(player, answer, {});
}

}
