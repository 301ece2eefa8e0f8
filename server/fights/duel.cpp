/*
 * Runs a duel between a challenger and a copy of another player that lives inside the arena's
 * Duel. OpenArena makes the copy and puts it in the place, Begin follows a second later, and
 * Decide ends the duel once, after a fall or when time is up. CloseArena gives the challenger back
 * what they came with and removes the copy. The timers go through Later, which checks that the
 * duel is still the same one.
 */
#include "server/fights/duel.h"

#include "server/fights/alone.h"
#include "server/fights/stats.h"
#include "server/world.h"

namespace server {

namespace {

constexpr int64_t begins = 1000, loads = 5000, lasts = 60'000;  // ms; the challenger's client may still load
constexpr int64_t waits = 180'000;                              // whatever place they come from

json::object Points(const Fighter& fighter, const char* type, int value) {
  return {{"type", type}, {"sender", fighter.id}, {"data", {{"value", value}}}};
}
double HealthLeft(const Fighter& fighter) { return static_cast<double>(fighter.Health()) / fighter.MostHealth(); }

// The duel of that place, as long as it is the same.
template <class F> void Later(World& world, const Place& place, int64_t ms, F action) {
  world.clock.After(ms, [&world, id = place.id, opened = place.opened, action] {
    auto* there = world.places.Find(id);
    if (!there || (*there)->opened != opened || !(*there)->duel || (*there)->duel->isOver) return;
    auto* challenger = (*there)->people.Find((*there)->duel->challenger);
    if (challenger) action(**there, **challenger);
  });
}

void Begin(World& world, Place& place, Player& challenger) {
  Duel& duel = *place.duel;
  const int64_t now = world.clock.Now();
  duel.start = now;
  // Health and mana must be kept before Refill raises them, as CloseArena restores them from here.
  duel.health = challenger.Health();
  duel.mana = challenger.Mana();
  Refill(challenger, world.sheets, now);
  Player& copy = duel.copy;
  copy.autoRange = Player::everywhere;
  // Pursue does nothing while a fighter is busy, so the copy doesn't strike until 5 seconds after
  // the challenger's arrival.
  copy.busy = challenger.arrived + loads;
  const json::object most{{"type", "AE"}, {"sender", copy.id}, {"sub", "MAX_MP"}, {"data", {{"v", copy.mostMana}}}};
  world.Tell(place,
             {Points(challenger, "FHP", challenger.Health()), Points(challenger, "FMP", challenger.Mana()), most,
              Points(copy, "FMP", copy.Mana()), json::object{{"type", "PVP_TIME"}, {"data", {{"end", now + lasts}}}}});
  Later(world, place, lasts, [&world](Place& arena, Player& player) {  // who is worse off has lost
    const Player& other = arena.duel->copy;
    // Shares are compared, not points: 300 of 1000 loses against 200 of 500, as 0.3 is less than
    // 0.4. If both are equal the challenger loses.
    Decide(world, arena, HealthLeft(player) > HealthLeft(other) ? other : player);
  });
}

}

Place& OpenArena(World& world, const Player& challenger, const std::string& opponent) {
  const auto* other = world.players.Find(opponent);
  if (!other || opponent == challenger.id) throw Refusal{"NOT_FOUND_DATA"};
  Place& arena = world.Run("ARENA", challenger);
  if (arena.duel) return arena;
  arena.duel = std::make_unique<Duel>(Duel{**other, challenger.id});
  if (Place* from = challenger.place) {
    arena.duel->from = from->id;
    // The place they came from is kept for at least 3 more minutes; max makes sure that a longer
    // stay isn't shortened.
    from->keptUntil = std::max(from->keptUntil, world.clock.Now() + waits);
  }
  Player& copy = arena.duel->copy;
  copy.connection.reset();
  copy.place = nullptr;  // where the other stands, nobody is to take the copy's health for theirs
  copy.assist = {};
  copy.Character()["state"] = Fighter::idle;
  copy.Character()["stateMap"] = json::object();
  Refill(copy, world.sheets, world.clock.Now());
  world.Put(copy, arena, -arena.Start());
  world.ShowPresence(copy, &arena, nullptr);
  Later(world, arena, begins, [&world](Place& place, Player& player) { Begin(world, place, player); });
  return arena;
}

void Decide(World& world, Place& arena, const Fighter& loser) {
  Duel& duel = *arena.duel;
  // A fall and the end of the time may both lead here, and the first one counts.
  if (std::exchange(duel.isOver, true)) return;
  EndFights(world, arena);
  const bool isWon = loser.id != duel.challenger;
  if (auto* challenger = world.players.Find(duel.challenger); challenger && isWon) {
    ++(*challenger)->duelsWon;
    world.Settle(**challenger);
  }
  world.Tell(arena, {json::object{{"type", isWon ? "PVP_W" : "PVP_L"}}});
  const int64_t now = world.clock.Now();
  world.cloud.Put("log", "log/" + duel.challenger + "/battle/" + std::to_string(now),
                  json::object{{"r", isWon ? "w" : "l"}, {"id", duel.copy.id}, {"t", now}});
}

void CloseArena(World& world, Player& challenger, Place& left, Answer* toldIn) {
  if (!left.duel) return;
  // While start is 0, Begin hasn't run and nothing was kept, so the challenger's health and mana
  // are left alone.
  if (left.duel->start) {
    challenger.Character()["state"] = Fighter::idle;
    challenger.Character()["hp"] = left.duel->health;
    challenger.Character()["mp"] = left.duel->mana;
    if (toldIn)
      for (const char* type : {"FHP", "FMP"})
        toldIn->Record(Points(challenger, type, type[1] == 'H' ? challenger.Health() : challenger.Mana()));
  }
  // The copy belongs to the duel, so it has to leave the place's people before the reset destroys
  // it.
  left.people.Remove(left.duel->copy.id);
  world.ShowPresence(left.duel->copy, nullptr, &left);
  left.duel.reset();
}

}
