/*
 * Ranks all players by power, level and duels won every ten minutes, and turns their places into
 * states of their characters. MakeRankings stores the places with each player, next to those of
 * the round before, and PublishRankings sends both to the cloud. GiveStatesOfRank reads the stored
 * places, so its result doesn't move with the scores between two rounds.
 */
#include "server/social/rankings.h"

#include "engine/base/hold.h"
#include "game/data/records/mino_data.h"
#include "lib/core/util/number_text.h"
#include "server/world.h"

namespace server {

namespace {

constexpr int64_t pause = 600'000;

struct Kind {
  std::string_view field, rewards;  // of the record that clients read; where share.txt has its states
  int64_t (*score)(const Player&);  // 0: not ranked
};
// Level 12 with 345 exp scores 12,000,000,000,345. The order holds as long as exp stays below the
// factor.
int64_t LevelOf(const Player& player) {  // and who is nearer to the next one
  constexpr int64_t level = 1'000'000'000'000;
  return player.Level() * level + player.Get(&MinoData::exp);
}
constexpr Kind kinds[] = {
    {"p", "RANK_REWARD_P", [](const Player& player) { return int64_t{player.power}; }},
    {"lv", "RANK_REWARD_LV", &LevelOf},
    {"pvp", "RANK_REWARD_PVP", [](const Player& player) { return int64_t{player.duelsWon}; }},
};

}

void PublishRankings(World& world) {
  json::object now, before;
  for (auto& [id, player] : world.players) {
    if (!player->places.empty()) now[id] = player->places;
    if (!player->placesBefore.empty()) before[id] = player->placesBefore;
  }
  world.cloud.Put("ranking", "rank", now);
  world.cloud.Put("ranking", "prev", before);
  // Goes up by one every ten minutes and stays the same if published again in between.
  world.cloud.Put("ranking", "ver", world.clock.Now() / pause);
}

void MakeRankings(World& world) {
  M::List<Player*> all;
  for (auto& [id, player] : world.players) {
    all.push_back(player.get());
    player->placesBefore = std::exchange(player->places, {});
  }
  for (const Kind& kind : kinds) {
    // The id settles a tie, so equal scores come out in the same order each time.
    std::ranges::sort(all, [&](const Player* one, const Player* other) {
      const int64_t first = kind.score(*one), second = kind.score(*other);
      return first == second ? one->id < other->id : first > second;
    });
    // Scores of 0 come last and get place 0: 90, 40 and 0 give 1, 2 and 0.
    int place = 0;
    for (Player* player : all) player->places[kind.field] = kind.score(*player) > 0 ? ++place : 0;
  }
  for (Player* player : all) world.WriteUser(*player, player->connection != nullptr);  // scores stand beside the names
  PublishRankings(world);
  world.changed();
}

namespace {

// The sheet's keys are text. As numbers 3 comes before 10, which GiveStatesOfRank needs to meet
// the best state first.
M::SortedDict<int, std::string> StatesFor(const World& world, const Kind& kind) {  // by the last place that earns it
  M::SortedDict<int, std::string> states;
  for (auto& [last, state] : world.sheets.Share<M::Dict<std::string, std::string>>(std::string(kind.rewards)))
    states[M::ParseNumber<int>(last)] = state;
  return states;
}

}

void KeepRankings(World& world) {
  world.clock.Each(pause, [&world] { MakeRankings(world); });
}

void GiveStatesOfRank(World& world, Changes& changes) {
  Player& player = changes.player;
  M::Dict<std::string, bool> earned;  // every state that a place can bring
  for (const Kind& kind : kinds) {
    const json::value* place = player.places.if_contains(kind.field);
    int stands = place ? place->to_number<int>() : 0;
    // With states up to places 1, 3 and 10, place 2 misses the first and earns the second; stands
    // is then 0, so the third isn't given. The |= keeps what another ranking has earned.
    for (auto& [last, state] : StatesFor(world, kind)) {
      earned[state] |= stands > 0 && stands <= last;
      if (stands <= last) stands = 0;  // the best one alone
    }
  }
  json::array records;
  json::object& held = player.Character()["stateMap"].as_object();
  // Only the difference to what the character holds is changed and told. States that no ranking
  // brings aren't in earned and stay as they are.
  for (auto& [state, isEarned] : earned) {
    if (isEarned == held.contains(state)) continue;
    if (isEarned)
      held[state] = {{"end", 0}, {"value", 0}, {"tick", 0}};
    else
      held.erase(state);
    const char* type = isEarned ? "STATE" : "STATE_DEL";
    records.push_back({{"type", type}, {"sender", player.id}, {"sub", state}, {"data", json::object()}});
  }
  if (records.empty()) return;
  for (auto& record : records) changes.answer.Record(record.as_object());
  world.Tell(*player.place, records, &player);
}

}
