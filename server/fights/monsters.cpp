/*
 * Runs a monster's life as a chain of states that Live looks through on each step: gone, dead,
 * stunned, going home, idle or fighting. Feel takes in a blow and, when health has run out, sets
 * the times at which Vanish and Return come due. harmBy remembers who did how much harm, and
 * serves both to choose the next foe and to share out the reward. Rest brings a monster up to date
 * in one go after its place was empty.
 */
#include "server/fights/monsters.h"

#include "game/data/sheets/place_type.h"
#include "server/fights/blow.h"
#include "server/fights/bosses.h"
#include "server/fights/loot.h"
#include "server/fights/stats.h"
#include "server/social/war.h"

namespace server {

namespace {

constexpr int64_t dissolves = 2000, grace = 5000;  // ms; nobody notices who has just come: their client still loads
constexpr int64_t keepsWounds = 300'000;           // ms in which a boss can be tried again
constexpr int helpers = 5;                         // so many may have the whole reward: who did that part of the harm

}

Monster::Monster(Place& place, std::string spot, const SpotInfoData& info, M::Ptr<MonsterAssetData> row)
    : row(std::move(row)), spot(std::move(spot)), info(info) {
  // Through `this`, since the parameter of the same name has been moved from.
  id = this->spot + ".1";
  this->place = &place;
  Stand(Home());
}

json::object& Monster::Character() { return place->spots.at(id).at("character").as_object(); }
Stats Monster::StatsAt(const Sheets& sheets, int64_t) const { return StatsOf(*row, sheets); }
int Monster::LevelOf(const std::string& skill) const {
  const int* level = row->skillMap.Find(skill);
  return level ? *level : -1;
}

// Leaves the aim as it was if the monster's strategy isn't to fight or it has no skill. Callers
// therefore look at aim.target to learn whether it took.
void Monster::AimAt(const std::string& foe) {
  const bool fights =
      row->strategy == STRATEGY::AGGRESSIVE || row->strategy == STRATEGY::PASSIVE || row->strategy == STRATEGY::FIX;
  if (fights && !row->skillMap.empty()) aim = {foe, row->skillMap.begin()->first, true};
}

bool Monster::Notice(World& world) {
  if (row->strategy != STRATEGY::AGGRESSIVE) return false;
  const int64_t now = world.clock.Now();
  // Shrinks to the distance of each better candidate, so the last one aimed at is the nearest.
  float nearest = row->detect;
  for (auto& [name, player] : place->people) {
    const float far = glm::distance(player->At(now), At(now));
    if (now - player->arrived >= grace && far <= nearest && MayStrike(*this, *player)) {
      nearest = far;
      AimAt(name);
    }
  }
  return !aim.target.empty();
}

void Monster::TurnToAnother(World& world) {  // of those who did it harm, when its victim has fallen or gone
  const int64_t now = world.clock.Now();
  float nearest = 2 * row->detect;
  for (auto& [name, harm] : harmBy) {
    auto* player = place->people.Find(name);
    if (!player || now - (*player)->arrived < grace || !MayStrike(*this, **player)) continue;
    // Measured from home, with the same bound at which Live gives up the chase.
    if (const float far = glm::distance((*player)->At(now), Home()); far <= nearest) {
      nearest = far;
      AimAt(name);
    }
  }
}

bool Monster::KeepsWounds(int64_t now) const {
  return row->type == "BOSS" && !place->IsOfGuild() && harmed > 0 && now - harmed < keepsWounds;
}

void Monster::Live(World& world) {
  const int64_t now = world.clock.Now();
  // Asked before IsDead, because Vanish has erased the spot that Character() reads. A backAt of 0
  // means it does not come back.
  if (isGone) return backAt && now >= backAt ? Return(world) : void();
  if (IsDead()) return now >= goneAt ? Vanish(world) : void();
  if (IsStunned(now)) return;
  if (goesHome) {
    if (Walks(now)) return;
    if (At(now) != Home()) return GoHome(world);  // a stun had stopped it
    goesHome = false;
    return Heal(world);
  }
  const float away = glm::distance(At(now), Home());
  if (row->move > 0 && away > 2 * row->detect) return GoHome(world);
  if (aim.target.empty() && !Notice(world)) {
    // Wounds alone are reason enough, even at home, since Live heals only at the end of a way
    // home.
    if (row->move > 0 && (away > 0.1f || (Health() < MostHealth() && !KeepsWounds(now)))) GoHome(world);
    return;
  }
  Pursue(world, *this);
  if (aim.target.empty()) TurnToAnother(world);
}

void Monster::GoHome(World& world) {
  const int64_t now = world.clock.Now();
  // With no aim and goesHome set, blows on the way don't turn it round: Feel aims only when it
  // isn't going home.
  aim = {};
  goesHome = true;
  if (!KeepsWounds(now)) harmBy.clear();
  Walk(At(now), {Home()}, now);
  world.Tell(*place, {WalkRecord()});
}
void Monster::Heal(World& world) {
  Stand(Home());
  if (Health() == MostHealth() || KeepsWounds(world.clock.Now())) return;
  Character()["hp"] = MostHealth();
  world.Tell(*place, {json::object{{"type", "FHP"}, {"sender", id}, {"data", {{"value", MostHealth()}}}}});
}

void Monster::Feel(World& world, const Fighter& striker, int harm, int64_t lands, int64_t later) {
  // Added before health is looked at, so the fatal blow counts for the reward.
  harmBy[striker.id] += harm;
  CountHarm(world, *place, striker, harm);
  if (Health() > 0) {
    if (aim.target.empty() && !goesHome) AimAt(striker.id);
    return;
  }
  const int64_t now = world.clock.Now();
  Stand(At(now));
  Character()["state"] = dead;
  aim = {};
  // The body stays until the last hit has been seen: with lands 300 and later 400 it goes 2700 ms
  // from now. The return is counted from death itself.
  goneAt = now + lands + later + dissolves;
  backAt = info.respawn ? now + info.respawn * 1000 : 0;
  if (place->map->type == PLACE_TYPE::GUILD_WAR) EndWar(world, *place, Side());
  if (HasRankedBoss(place->map->type)) RewardForBoss(world, *place, striker.id, backAt);
  Reward(world, lands);
  harmBy.clear();
}

void Monster::Reward(World& world, int64_t lands) {
  int sum = 0, most = 0;
  for (auto& [name, done] : harmBy) {
    sum += done;
    most = std::max(most, done);
  }
  Kill kill{{}, id, row, place->map};
  // Harm of 50, 30, 15 and 5 makes 100, so 20 is needed and the first two are rewarded. Whoever
  // did the most gets it in any case, which matters when many did equally little.
  for (auto& [name, done] : harmBy)
    if (done > 0 && (done == most || done >= sum / helpers)) kill.players.push_back(name);
  // The Kill is captured by value, because harmBy is cleared right after this and the id changes
  // with the next life.
  world.clock.After(lands, [&world, kill] { server::Reward(world, kill); });
}

void Monster::Vanish(World& world) {
  isGone = true;
  place->spots.erase(id);
  world.Tell(*place, {place->SpotRecord(id)});
}
void Monster::Return(World& world) {
  isGone = goesHome = false;
  // A new life has a new id, so s1.1 comes back as s1.2, and what was kept under the old id
  // doesn't apply to it.
  id = spot + "." + std::to_string(++life);
  readyAt.clear();
  busy = harmed = 0;
  Stand(Home());
  place->spots[id] = place->MakeSpot(id, info, world.sheets);
  world.Tell(*place, {place->SpotRecord(id)});
}

void Monster::Rest(World& world) {
  const int64_t now = world.clock.Now();
  // Both times may have passed while nobody was there, so one call can let it vanish and return.
  if (!isGone && IsDead() && now >= goneAt) Vanish(world);
  if (isGone && backAt && now >= backAt) Return(world);
  if (isGone || IsDead()) return;
  aim = {};
  goesHome = false;
  if (!KeepsWounds(now)) harmBy.clear();
  Heal(world);
}

}
