#include "server/fights/step.h"

#include "engine/base/hold.h"
#include "server/fights/assist.h"
#include "server/fights/blow.h"
#include "server/fights/death.h"
#include "server/fights/ground.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/world.h"

namespace server {

namespace {

constexpr int64_t risesAfter = 5000, second = 1000, calm = 10'000, grace = 5000;  // ms
constexpr double recovers = 0.03;                                                 // of the most health, each second

const Fighter* NearestFoe(const Player& player, int64_t now) {  // nullptr: none within range
  const M::Vec2 here = player.At(now);
  float nearest = player.autoRange;
  const Fighter* foe = nullptr;
  const auto look = [&](const Fighter& other) {
    const float far = glm::distance(other.At(now), here);
    if (far <= nearest && MayStrike(player, other)) nearest = far, foe = &other;
  };
  for (auto& monster : player.place->monsters)
    if (!monster->isGone) look(*monster);
  for (auto& [id, other] : player.place->people)  // who has just come or risen is left alone, as by monsters
    if (player.place->duel || now - other->arrived >= grace) look(*other);
  return foe;
}

bool HealsInVain(const Player& player, const SkillAssetData& skill) {
  return player.Health() >= player.MostHealth() &&
         std::ranges::all_of(skill.skillEffectDataList, [](auto& effect) { return effect.action == "HP"; });
}

// Who was chosen, else the nearest, with a skill that is left to this fight if one is ready.
void FightAlone(World& world, Player& player) {
  const int64_t now = world.clock.Now();
  const Fighter* foe = player.aim.again ? FighterIn(*player.place, player.aim.target) : nullptr;
  const bool isChosen = foe && MayStrike(player, *foe);
  if (!isChosen) foe = NearestFoe(player, now);
  if (!foe) return;
  player.aim = {.target = foe->id, .skill = "ATTACK", .again = isChosen};
  const M::Vec2 way = foe->At(now) - player.At(now);
  static constexpr const char* sets[] = {"skill", "skill1", "skill2"};
  const json::object& preset = player.Model("Preset");
  for (auto& [slot, button] : preset.at(sets[preset.at("si").to_number<size_t>() % 3]).as_object()) {
    const std::string key(button.at("id").as_string());
    const auto skill = world.sheets.Find<SkillAssetData>(key);
    const int level = player.LevelOf(key);
    if (!skill || level < 0 || !button.at("on").as_bool() ||
        ReadinessOf(world, player, *skill, level) != Readiness::READY)
      continue;
    if (skill->targetType == TARGET_TYPE::TARGET) return void(player.aim.skill = key);
    if (!Reaches(*skill, way) || HealsInVain(player, *skill)) continue;
    player.next = isChosen ? player.aim : Fighter::Aim{};
    return void(player.aim = {.skill = key, .angle = std::atan2(way.y, way.x)});
  }
}

void Recover(World& world, Player& player) {
  const int64_t now = world.clock.Now();
  if (now - player.recovered < second) return;
  player.recovered = now;
  json::object& character = player.Character();
  Answer push;
  if (player.Mana() < player.mostMana) {
    character["mp"] = player.Mana() + 1;
    push.Record({{"type", "FMP"}, {"sender", player.id}, {"data", {{"value", player.Mana()}}}});
  }
  if (player.Health() < player.MostHealth() && now - player.harmed >= calm) {
    const int more = std::max(1, static_cast<int>(player.MostHealth() * recovers));
    character["hp"] = std::min(player.Health() + more, player.MostHealth());
    World::Tell(*player.place,  // companions look after each other
                {json::object{{"type", "FHP"}, {"sender", player.id}, {"data", {{"value", player.Health()}}}}});
  }
  if (!push.IsEmpty()) player.Push(push);
}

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
  if (!player.place) return;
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
      if (!monster->isGone) ForgetStates(world, *monster, world.clock.Now());
      monster->Live(world);
    });
}

}
