/*
 * Takes a fight from the wish to strike to what comes of it. Use and Face set a player's aim, and
 * Pursue turns an aim into the next step: drop it, wait, walk closer, or strike through Hurt. Hurt
 * pays for the skill, has Strike draw the harm and change the health, tells the place, and then
 * runs the blow's follow, in which players fall or strike back and monsters react. Between calls
 * the state lies in the fighters: aim and next say what they are at, busy and readyAt when they
 * may strike again.
 */
#include "server/fights/blow.h"

#include <cmath>

#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/place_type.h"
#include "server/fights/death.h"
#include "server/fights/duel.h"
#include "server/fights/ground.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/world.h"

namespace server {

namespace {

// With radii of 0.5 each a blow reaches 2 + 0.5 + 0.5 = 3 and a walk leads to 2.7, so a small move
// of the foe doesn't put who has arrived out of reach again.
constexpr float reach = 2, margin = 0.3f;  // beside both radii; how much nearer a walk leads
constexpr int64_t betweenHits = 200;       // ms, as they are seen
constexpr int64_t betweenWalks = 500;      // ms in which a monster doesn't change its mind
constexpr float apart = 2;                 // those who fight the same foe

float RadiusOf(const Fighter& fighter) { return fighter.Character().at("rad").to_number<float>(); }

// By a friend who stands there or will.
bool IsTaken(const Fighter& fighter, M::Vec2 point, int64_t now, float room = apart) {
  // Who walks counts at the end of the path and not where they are now, so two friends don't
  // choose the same goal. The fighter and its target are left out, or they would block places
  // themselves.
  const auto stands = [&](const Fighter& other) {
    if (other.id == fighter.id || other.id == fighter.aim.target) return false;
    return glm::distance(other.Walks(now) ? other.path.back() : other.At(now), point) < room;
  };
  if (fighter.IsPlayer())
    return std::ranges::any_of(fighter.place->people, [&](auto& entry) { return stands(*entry.second); });
  return std::ranges::any_of(fighter.place->monsters,
                             [&](auto& other) { return !other->isGone && !other->IsDead() && stands(*other); });
}
// Keeps the signs of both coordinates, but limits the slope to 0.5 radians for players and 0.9 for
// monsters. A player at way (0, 3) has a slope of 1.57, which is cut to 0.5, and so is led to the
// side of positive x.
float AngleOf(M::Vec2 way, bool isPlayer) {  // all are seen from before: who came straight would hide the other
  const float steepest = isPlayer ? 0.5f : 0.9f;
  const float steep = std::min(std::atan2(std::abs(way.y), std::abs(way.x)), steepest);
  return std::atan2(std::copysign(std::sin(steep), way.y), std::copysign(std::cos(steep), way.x));
}
// Tries the straight angle, then steps to either side in turn. With near 2.7 a step is 2.2 / 2.7 =
// 0.81 radians, which puts neighbours 2.1 apart, just over the 2 that IsTaken asks for. If none of
// the seven places will do, the last one tried is the goal all the same.
M::Vec2 PlaceBeside(const Fighter& fighter, M::Vec2 foe, float near, int64_t now) {  // the nearest that is free
  const float straight = AngleOf(fighter.At(now) - foe, fighter.IsPlayer());
  M::Vec2 goal;
  for (const int side : {0, 1, -1, 2, -2, 3, -3}) {
    const float angle = straight + 1.1f * apart / near * static_cast<float>(side);
    goal = fighter.place->Clamp(foe + near * M::Vec2(std::cos(angle), std::sin(angle)));
    const bool hidesHero = !fighter.IsPlayer() && std::sin(angle) < -0.8f;  // who looks from the south sees a back
    if (!hidesHero && !IsTaken(fighter, goal, now)) break;
  }
  return goal;
}

void WalkTowards(World& world, Fighter& fighter, M::Vec2 there, float near) {
  const int64_t now = world.clock.Now();
  const M::Vec2 here = fighter.At(now), goal = PlaceBeside(fighter, there, near, now);
  // Pursue comes here again as long as the foe is out of reach. A walk that already ends within 1
  // of the goal goes on, or clients would be told of a new path for small shifts.
  if (fighter.Speed() <= 0 || (fighter.Walks(now) && glm::distance(fighter.path.back(), goal) < 1)) return;
  if (!fighter.IsPlayer() && now - fighter.walkStart < betweenWalks) return;
  fighter.Walk(here, {goal}, now);
  world.Tell(*fighter.place, {fighter.WalkRecord()}, &fighter);
  if (!fighter.IsPlayer()) return;
  Answer push;
  push.Record(fighter.LeadRecord());
  static_cast<Player&>(fighter).Push(push);
}

// ---------------------------------------------------------------- what a blow does

// Who is hit strikes back, if they want that and do nothing else.
void StrikeBack(const World& world, Player& player, const Fighter& striker) {
  const bool isIdle = player.aim.skill.empty() && !player.Walks(world.clock.Now());
  if (isIdle && player.Model("LoadData").at("CA").as_bool() && MayStrike(player, striker)) Face(world, player, striker);
}

struct Harm {
  M::List<std::string> hits;
  int sum = 0;
};

void Add(Harm& harm, const std::string& hit) {  // "-18", "-30:C", "0", "7"
  harm.hits.push_back(hit);
  // atoi stops at the colon, so "-30:C" adds 30 to the sum, while "7" heals and takes 7 off it.
  harm.sum -= std::atoi(hit.c_str());
}

std::string DrawHit(World& world, const Stats& striker, const Stats& struck, const SkillEffectAssetData* effect,
                    int level) {
  // In percent: evasion 20 against accuracy 10 gives 5 + 20 - 10 = 15, and no evasion lifts it
  // above 75.
  const float miss = std::clamp(5 + struck["EVASION"] - striker["ACCURACY"], 0.0f, 75.0f);
  if (world.luck.Share() * 100 < miss) return "0";
  const float* highest = world.sheets.Share<M::Dict<std::string, float>>("EFFECT_VALUE_MAX").Find("CRIT");
  const float luck = highest ? std::min(striker["CRIT"], *highest) : striker["CRIT"];  // as players read it
  const bool isCritical = world.luck.Share() * 100 < luck - struck["CRIT_RES"];
  const int most = striker.Whole("ATTACK"), least = std::min(striker.Whole("ATTACK_MIN"), most);
  const auto strength = static_cast<float>(least + world.luck.Whole(most - least + 1));
  float damage = strength;
  // An effect with shares replaces the plain strength by a sum over stats, in which ATTACK stands
  // for the strength just drawn and other names for the striker's own value.
  if (effect && !effect->effect.empty()) {
    damage = 0;
    for (auto& [stat, shares] : effect->effect)
      damage += (stat == "ATTACK" ? strength : striker[stat]) * AtLevel(shares, level);
  }
  // Armour of 50 halves the damage, 150 leaves a quarter, and below zero it counts as none.
  // Strength 100 against armour 50 gives "-50", or "-75:C" if critical. What isn't a miss takes at
  // least 1.
  const float armour = struck["ARMOR"] + struck[effect && effect->action == "HIT_M" ? "ARMOR_M" : "ARMOR_P"];
  damage *= 50 / (50 + std::max(armour, 0.0f)) * (isCritical ? 1.5f : 1);
  return std::to_string(-std::max(1, static_cast<int>(std::lround(damage)))) + (isCritical ? ":C" : "");
}

int StepsIn(const json::value& abilities, const std::string& skill) {
  int steps = 0;
  for (auto& one : abilities.as_array())
    if (one.at("type") == "SET_SKILL" && one.at("sub") == json::value(skill)) steps += one.at("value").to_number<int>();
  return steps;
}

// What is worn knows some skills better, and whatever grows out of them. It costs no more mana.
int StepsOfGear(const Sheets& sheets, Player& player, const std::string& skill) {
  int steps = 0;
  const json::object& things = player.Things();
  for (auto& [slot, id] : player.Model("Preset").at("equip").as_object()) {
    const json::value* thing = things.if_contains(id.as_string());
    const auto row = thing ? sheets.Find<ItemAssetData>(std::string(thing->at("key").as_string())) : nullptr;
    if (!row) continue;
    for (auto& ability : row->ability)
      if (ability.type == "SET_SKILL" && ability.sub == skill) steps += ability.value;
    for (auto& [group, added] : thing->at("addition").as_object()) steps += StepsIn(added, skill);
  }
  const auto learned = sheets.Find<MinoSkillAssetData>(skill);
  // Steps for an earlier skill count for the later one too: if B has prev A, 1 on A and 2 on B
  // make 3 for B but 1 for A. The chain of prev has to come to an end, as the recursion follows it
  // all the way.
  return learned && !learned->prev.empty() ? steps + StepsOfGear(sheets, player, learned->prev) : steps;
}

Harm HarmOf(World& world, const Fighter& striker, const Fighter& struck, const SkillAssetData& skill, int level) {
  Harm harm;
  if (const auto named = world.luck.TakeHit(striker.id); !named.empty()) {
    Add(harm, named);
    return harm;
  }
  const int64_t now = world.clock.Now();
  const Stats from = striker.StatsAt(world.sheets, now), to = struck.StatsAt(world.sheets, now);
  bool strikes = false;
  for (auto& effect : skill.skillEffectDataList) {
    if (!effect.action.starts_with("HIT_")) continue;
    strikes = true;
    const int count = effect.count.empty() ? 1 : AtLevel(effect.count, level);
    for (int i = 0; i < count; ++i) Add(harm, DrawHit(world, from, to, &effect, level));
  }
  // A skill without any effects deals one plain hit. One that has effects but no HIT_ among them
  // deals none, so hits may stay empty.
  if (!strikes && skill.skillEffectDataList.empty()) Add(harm, DrawHit(world, from, to, nullptr, level));
  return harm;
}

}

void AddStates(World& world, Fighter& struck, const SkillAssetData& skill, int level, json::array& records) {
  const size_t before = records.size();
  for (auto& effect : skill.skillEffectDataList) {
    if (effect.action != "STATE") continue;
    if (world.luck.Share() >= (effect.rate.empty() ? 1 : AtLevel(effect.rate, level))) continue;
    const int64_t end = world.clock.Now() + static_cast<int64_t>(AtLevel(effect.time, level) * 1000);
    struck.Character()["stateMap"].as_object()[effect.sub] = {{"end", end}, {"value", 0}, {"tick", 0}};
    records.push_back({{"type", "STATE"}, {"sender", struck.id}, {"sub", effect.sub}, {"data", {{"end", end}}}});
  }
  // At counts on along the path whatever the states are, so a stun has to end the walk here. Stand
  // comes first, since StopRecord tells the point in from.
  if (const int64_t now = world.clock.Now(); struck.IsStunned(now) && struck.Walks(now)) {
    struck.Stand(struck.At(now));
    records.push_back(struck.StopRecord());
  }
  if (struck.IsPlayer() && records.size() > before)
    Compose(static_cast<Player&>(struck), world.sheets, world.clock.Now());
}

void Spend(World& world, Fighter& striker, const SkillAssetData& skill, int level) {
  const int64_t now = world.clock.Now();
  // A share of the time is saved: with 0.25 a cool of 3000 ms becomes 2250. Above 1 it is cut, or
  // the time would turn negative.
  const float quicker = std::clamp(striker.StatsAt(world.sheets, now)["COOL_SPEED"], 0.0f, 1.0f);
  const int64_t least = striker.IsPlayer() ? 0 : 1000;  // a monster strikes once a second
  striker.readyAt[skill.key] =
      now + std::max(least, static_cast<int64_t>(static_cast<float>(skill.cool) * (1 - quicker)));
  striker.busy = now + skill.actionTime;
  if (const int cost = AtLevel(skill.mp, level); cost > 0 && striker.IsPlayer())
    striker.Character()["mp"] = striker.Mana() - cost;
}

Fighter* FighterIn(const Place& place, const std::string& id) {
  if (auto* player = place.people.Find(id)) return *player;
  for (auto& monster : place.monsters)
    if (monster->id == id && !monster->isGone) return monster.get();
  return nullptr;
}

bool MayStrike(const Fighter& striker, const Fighter& struck) {
  if (&striker == &struck || struck.IsDead() || striker.Side() == struck.Side()) return false;
  if (!striker.IsPlayer() || !struck.IsPlayer()) return true;
  const auto& duel = striker.place->duel;
  return PlayersFightIn(striker.place->map->type) && (!duel || !duel->isOver);
}

// Time is checked before mana, so a skill that is both cooling and too dear WAITS. Monsters are
// never POOR, just as Spend takes no mana from them.
Readiness ReadinessOf(const World& world, const Fighter& fighter, const SkillAssetData& skill, int level) {
  const int64_t* ready = fighter.readyAt.Find(skill.key);
  if (ready && *ready > world.clock.Now()) return Readiness::WAITS;
  return fighter.IsPlayer() && fighter.Mana() < AtLevel(skill.mp, level) ? Readiness::POOR : Readiness::READY;
}

Blow Strike(World& world, Fighter& striker, Fighter& struck, const SkillAssetData& skill, int level, int64_t lands) {
  if (striker.IsPlayer()) level += StepsOfGear(world.sheets, static_cast<Player&>(striker), skill.key);
  const Harm harm = HarmOf(world, striker, struck, skill, level);
  struck.harmed = world.clock.Now();
  // Healing stops at the maximum, but health that is already above it isn't cut: at 120 of 100 a
  // hit of "7" leaves 120. A loss of 80 from 50 leaves 0.
  const int left = std::clamp(struck.Health() - harm.sum, 0, std::max(struck.MostHealth(), struck.Health()));
  struck.Character()["hp"] = left;

  json::array hits;
  for (auto& hit : harm.hits) hits.emplace_back(hit);
  json::array records;
  if (!hits.empty()) records.push_back({{"type", "HP"}, {"data", {{"value", hits}}}});
  if (left > 0) AddStates(world, struck, skill, level, records);
  const json::array death{json::object{{"type", "DEAD"}, {"sender", struck.id}}};
  const int64_t later = static_cast<int64_t>(harm.hits.size() - 1) * betweenHits;
  // One deadly hit is told together with the death. After several, DEAD waits until the last is
  // seen: three hits that land at 400 ms are over at 400 + 2 * 200 = 800.
  if (left == 0 && harm.hits.size() == 1) records.push_back(death[0]);

  // Striker and struck are held by reference, so follow must run while both exist; Hurt calls it
  // right away. The later message keeps the place's id instead, as the place may be closed by
  // then.
  const auto follow = [&world, &striker, &struck, death, harm = harm.sum, left, lands, later] {
    if (left == 0 && later > 0)
      world.clock.After(lands + later, [&world, place = striker.place->id, death] {
        if (auto* there = world.places.Find(place)) world.Tell(**there, death);
      });
    if (struck.IsPlayer()) {
      auto& player = static_cast<Player&>(struck);
      if (left == 0)
        Fall(world, player, striker);
      else
        StrikeBack(world, player, striker);
    } else {
      static_cast<Monster&>(struck).Feel(world, striker, harm, lands, left == 0 ? later : 0);
    }
  };
  return {std::move(records), follow};
}

json::object UseRecord(const World& world, const Fighter& striker, const SkillAssetData& skill, const Fighter* struck) {
  json::object record{{"type", "US"}, {"sender", striker.id}};
  if (struck) record["target"] = struck->id;
  record["sub"] = skill.key;
  record["data"] = {{"at", Pair(striker.At(world.clock.Now()))}};  // clients may have lost sight of them
  return record;
}

void Hurt(World& world, Fighter& striker, Fighter& struck, const SkillAssetData& skill, int level) {
  Spend(world, striker, skill, level);
  json::array records{UseRecord(world, striker, skill, &struck)};
  const Blow blow = Strike(world, striker, struck, skill, level, static_cast<int64_t>(skill.wait * 1000));
  for (auto& record : blow.records) records.push_back(record);
  world.Tell(*striker.place, records, &striker);
  if (striker.IsPlayer()) {
    Answer push;
    if (AtLevel(skill.mp, level) > 0)
      push.Record({{"type", "FMP"}, {"sender", striker.id}, {"data", {{"value", striker.Mana()}}}});
    for (auto& record : records) push.records.push_back(record);
    static_cast<Player&>(striker).Push(push);
  }
  // This comes last because it may tell of a turn to strike back or of a lost duel, which clients
  // should hear after the blow itself.
  blow.follow();
}

void Face(const World& world, Player& player, const Fighter& foe) {
  world.Tell(*player.place, {json::object{{"type", "LOOK"}, {"sender", player.id}, {"target", foe.id}}});
  player.next = {};
  player.aim = {.target = foe.id, .skill = "ATTACK", .again = true};
}

void StepAside(World& world, Player& player, const Fighter& foe) {
  constexpr float shoulders = 1.5f;
  const int64_t now = world.clock.Now();
  const M::Vec2 here = player.At(now), there = foe.At(now);
  const float near = reach + RadiusOf(player) + RadiusOf(foe);
  // Friends are too close here below 1.5, while PlaceBeside looks for 2, so a free place found
  // there doesn't set this off again at once.
  if (glm::distance(here, there) <= near && !player.Walks(now) && IsTaken(player, here, now, shoulders))
    WalkTowards(world, player, there, near - margin);
}

void Use(World& world, Player& player, const std::string& skill, const std::string& target, float angle) {
  // The repeated attack is either the aim itself or, if an earlier use pushed it aside, already in
  // next. ATTACK on A and then a skill on A leaves ATTACK in next, where Pursue finds it after the
  // skill. A skill on another foe gives up that fight.
  const Fighter::Aim fight = player.aim.again ? player.aim : player.next;
  player.next = target.empty() || target == fight.target ? fight : Fighter::Aim{};
  player.aim = {.target = target, .skill = skill, .isAsked = true, .angle = angle};
  Pursue(world, player);
}

void Pursue(World& world, Fighter& fighter) {
  const int64_t now = world.clock.Now();
  if (fighter.aim.skill.empty() || fighter.IsDead() || fighter.busy > now || fighter.IsStunned(now)) return;
  const auto skill = world.sheets.Find<SkillAssetData>(fighter.aim.skill);
  if (!skill) return void(fighter.aim = {});
  const int level = std::max(fighter.LevelOf(skill->key), 0);
  const bool isReady = ReadinessOf(world, fighter, *skill, level) == Readiness::READY;
  // A skill that was asked for and isn't ready gives way to the fight in next. A repeated attack
  // keeps its aim and waits further down, still following the foe.
  if (fighter.aim.isAsked && !isReady) return void(fighter.aim = std::exchange(fighter.next, {}));  // asked for twice
  if (fighter.aim.target.empty()) {
    const float angle = fighter.aim.angle;
    fighter.aim = std::exchange(fighter.next, {});
    return UseOnGround(world, static_cast<Player&>(fighter), skill, level, angle);
  }
  Fighter* target = FighterIn(*fighter.place, fighter.aim.target);
  if (!target || !MayStrike(fighter, *target)) return void(fighter.aim = {});
  const M::Vec2 here = fighter.At(now), there = target->At(now);
  const float near = reach + RadiusOf(fighter) + RadiusOf(*target);
  if (glm::distance(here, there) > near) return WalkTowards(world, fighter, there, near - margin);
  // A walker may be in reach before the path ends. If a friend has this very spot and the path
  // still ends in reach, the blow waits and the walk goes on, so they don't stop inside each
  // other.
  const bool isComing = fighter.Walks(now) && glm::distance(fighter.path.back(), there) <= near;  // else they ran on
  const bool isCrowded = isComing && IsTaken(fighter, here, now);
  if (!isReady || isCrowded) return;
  fighter.Stand(here);
  // The aim moves on before Hurt, so whatever the blow sets off finds the aim that comes next and
  // not the one used up.
  if (!fighter.aim.again) fighter.aim = std::exchange(fighter.next, {});
  Hurt(world, fighter, *target, *skill, level);
}

}
