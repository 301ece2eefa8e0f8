/*
 * Moves one place on by a single step. Step lets the people act first and the monsters after them;
 * for each living player, Live ends old states, lets them fight, follows their aim and then heals
 * them. Times are the world clock's milliseconds, compared with marks kept on the player such as
 * harmed, fell and recovered, so a step may come late without harm to the sums.
 */
#include "server/fights/step.h"

#include "engine/base/hold.h"
#include "server/fights/alone.h"
#include "server/fights/assist.h"
#include "server/fights/blow.h"
#include "server/fights/death.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/world.h"

namespace server {

namespace {

constexpr int64_t risesAfter = 5000, second = 1000, calm = 10'000;  // ms
constexpr int64_t landed = 1500;                                    // by then everybody has seen the last blow
constexpr double share = 0.03;                                      // of the most health, each second

// Steps come more often than once a second, so all but the first in each second return at once.
// Mana grows by one and is told to the player alone; health is told to the whole place.
void Recover(World& world, Player& player) {
  const int64_t now = world.clock.Now();
  if (now - player.recovered < second) return;
  const int64_t last = std::max(std::exchange(player.recovered, now), player.seen);  // who logs in is told how they are
  // How long the last harm was ago, now and at the last recovery. Harmed at 10'000 with recoveries
  // at 11'000 and 12'000, before is 1000 and unharmed 2000: landed lies between them, so health is
  // told exactly then, even if nothing heals yet.
  const int64_t unharmed = now - player.harmed, before = last - player.harmed;
  json::object& character = player.Character();
  Answer push;
  if (player.Mana() < player.mostMana) {
    character["mp"] = player.Mana() + 1;
    push.Record({{"type", "FMP"}, {"sender", player.id}, {"data", {{"value", player.Mana()}}}});
  }
  const bool recovers = player.Health() < player.MostHealth() && unharmed >= calm;
  if (recovers) {
    // Of 250 health 3% is 7.5, cut to 7. Below 34 the share would be cut to 0, so at least 1 is
    // given.
    const int more = std::max(1, static_cast<int>(player.MostHealth() * share));
    character["hp"] = std::min(player.Health() + more, player.MostHealth());
  }
  // Healing is seen before the blow that it follows: whoever was full by then would seem hurt from now on.
  if (recovers || (unharmed >= landed && before < landed))
    World::Tell(*player.place,  // companions look after each other
                {json::object{{"type", "FHP"}, {"sender", player.id}, {"data", {{"value", player.Health()}}}}});
  if (!push.IsEmpty()) player.Push(push);
}

// An end of 0 means that the state stays. Erasing moves the last entry into the gap, so the
// iterator that comes back must be looked at before going on.
void ForgetStates(const World& world, Fighter& fighter, int64_t now) {
  json::value* states = fighter.Character().if_contains("stateMap");
  if (!states || !states->is_object()) return;
  json::object& all = states->get_object();
  const size_t before = all.size();
  for (auto state = all.begin(); state != all.end();) {
    const auto end = state->value().at("end").to_number<int64_t>();
    state = end && end <= now ? all.erase(state) : state + 1;
  }
  if (fighter.IsPlayer() && all.size() < before) Compose(static_cast<Player&>(fighter), world.sheets, now);
}

void Live(World& world, Player& player) {
  const int64_t now = world.clock.Now();
  WatchAssist(world, player);
  // WatchAssist may have taken the player out of the place; all that follows needs one.
  if (!player.place) return;
  // The dead do nothing else: their states, aim and recovery wait until they have risen.
  if (player.IsDead()) return now - player.fell >= risesAfter ? Rise(world, player) : void();
  ForgetStates(world, player, now);
  const bool walksAway = player.aim.skill.empty() && player.Walks(now);
  if (player.autoRange > 0 && player.busy <= now && !player.aim.isAsked && !walksAway) FightAlone(world, player);
  Pursue(world, player);
  Recover(world, player);
}

}

void Step(World& world, Place& place) {
  M::List<Player*> people;  // a blow may lead somebody elsewhere
  for (auto& [id, player] : place.people) people.push_back(player);
  for (Player* player : people)
    if (player->place == &place) M::Quietly("Step", [&] { Live(world, *player); });
  for (auto& monster : place.monsters)
    M::Quietly("Step", [&] {
      // A monster that is gone keeps its states untouched, but still gets its turn in Live.
      if (!monster->isGone) ForgetStates(world, *monster, world.clock.Now());
      monster->Live(world);
    });
}

}
