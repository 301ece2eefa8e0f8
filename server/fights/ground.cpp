/*
 * Carries out skills cast along an angle rather than at a foe. UseOnGround releases such a skill
 * at once or starts a cast and looks again when the delay is over. Release pays for it; then
 * WorkOnUser applies it to the player, or Lay puts a spot into the place and sets two timers: Live
 * strikes who stands there, repeatedly if the skill moves, and Remove takes the spot away. The
 * timers hold ids of player and place instead of pointers, and look them up anew when they fire.
 */
#include "server/fights/ground.h"

#include "server/fights/blow.h"
#include "server/fights/monsters.h"
#include "server/world.h"

namespace server {

namespace {

constexpr int64_t eachStep = 100;              // ms between two looks at who is passed
constexpr float aStep = 0.1f;                  // so far a player has walked who no longer casts
constexpr int skillKind = 6, skillObject = 1;  // as the client knows them

Player* UserIn(const World& world, const std::string& place, const std::string& id) {  // nullptr: no longer there
  const auto* there = world.places.Find(place);  // an arena has a copy of somebody who is elsewhere
  auto* player = there ? (*there)->people.Find(id) : nullptr;
  return player ? *player : nullptr;
}
M::Vec2 Towards(float angle) { return {std::cos(angle), std::sin(angle)}; }

// The player gets a push of their own: first what only they are told, then the shared records.
void TellAll(const World& world, Player& player, const json::array& records, const json::array& toHimselfFirst = {}) {
  world.Tell(*player.place, records, &player);
  Answer push;
  for (auto& record : toHimselfFirst) push.Record(record.as_object());
  for (auto& record : records) push.Record(record.as_object());
  player.Push(push);
}

// ---------------------------------------------------------------- what lies there

struct Lying {
  std::string id, player, place;  // ids: any of them may be gone by then
  M::Ptr<SkillAssetData> skill;
  int level;
  M::Vec2 from;
  float angle;
  int64_t start;  // from then on it strikes, and moves
  M::List<std::string> struck;
};

// Gathers everyone under the skill at its present position, then strikes them, tells of all blows
// in one batch and only after that runs what follows from each.
void StrikeAround(World& world, Player& player, Lying& lying) {
  const int64_t now = world.clock.Now();
  // Speed is in units a second, the clock in ms: at speed 5, 300 ms after the start, it has flown
  // 1.5 units.
  const auto flown = lying.skill->speed * static_cast<float>(now - lying.start) / 1000;
  const M::Vec2 here = lying.from + Towards(lying.angle) * flown;
  M::List<Fighter*> near;
  const auto look = [&](Fighter& other) {
    const bool isKnown = std::find(lying.struck.begin(), lying.struck.end(), other.id) != lying.struck.end();
    if (!isKnown && MayStrike(player, other) && IsStruck(lying.skill->shape, here, lying.angle, other.At(now)))
      near.push_back(&other);
  };
  for (auto& monster : player.place->monsters)
    if (!monster->isGone) look(*monster);
  for (auto& [id, other] : player.place->people) look(*other);
  if (near.empty()) return;
  json::array records{json::object{{"type", "AS"}, {"sender", lying.id}, {"sub", lying.skill->key}}};
  M::List<Blow> blows;
  for (Fighter* other : near) {
    // Noted even when the blow yields no records, so one laid skill strikes the same fighter once
    // at most, however often it looks.
    lying.struck.push_back(other->id);
    Blow& blow = blows.emplace_back(Strike(world, player, *other, *lying.skill, lying.level, 0));
    if (blow.records.empty()) continue;
    json::object& hits = blow.records.front().as_object();  // the record before it speaks of the skill
    hits["sender"] = player.id;
    hits["target"] = other->id;
    for (auto& record : blow.records) records.push_back(record);
  }
  TellAll(world, player, records);
  for (Blow& blow : blows) blow.follow();
}

// If the player is no longer in that place, the looks end here, while the spot stays until Remove.
// All looks share one Lying, so the list of who was struck carries over.
void Live(World& world, const std::shared_ptr<Lying>& lying, int64_t end) {
  Player* player = UserIn(world, lying->place, lying->player);
  if (!player) return;
  StrikeAround(world, *player, *lying);
  // A skill that stands still looks once. A moving one looks again only if that would be before
  // `end`.
  if (lying->skill->speed > 0 && world.clock.Now() + eachStep < end)
    world.clock.After(eachStep, [&world, lying, end] { Live(world, lying, end); });
}

void Remove(World& world, const std::string& place, const std::string& id) {
  auto* there = world.places.Find(place);
  if (!there) return;
  (*there)->spots.erase(id);
  world.Tell(**there, {(*there)->SpotRecord(id)});
}

void Lay(World& world, Player& player, const M::Ptr<SkillAssetData>& skill, int level, float angle,
         json::array& records) {
  // Shared by all places, so laid skills get different ids while the server runs: k1, k2 and so
  // on.
  static int64_t last = 0;
  const M::Vec2 at = player.At(world.clock.Now()) + Towards(angle) * skill->range;
  const std::string id = "k" + std::to_string(++last);
  json::object lies{{"id", id},
                    {"type", skillObject},
                    {"layer", "SKILL"},
                    {"pos", {{"x", at.x}, {"y", at.y}}},
                    {"rad", -angle},  // clients turn clockwise
                    {"skillData", {{"key", skill->key}, {"level", level}}}};
  if (skill->speed > 0) {
    const M::Vec2 speed = Towards(angle) * skill->speed;
    lies["speed"] = {speed.x, speed.y};
  }
  json::object spot{{"spot", id}, {"type", skillKind},       {"key", skill->key},    {"time", 0},
                    {"area", 0},  {"state", json::object()}, {"ev", json::object()}, {"skill", std::move(lies)}};
  // Stored before SpotRecord is called, which is given nothing but the id.
  player.place->spots[id] = std::move(spot);  // for who comes meanwhile
  records.push_back(player.place->SpotRecord(id));
  records.push_back({{"type", "SKILL_S"}, {"sender", player.id}, {"target", id}});

  // With wait 0.5 (seconds), ready 200 and duration 1000 (both ms), seen is 500, ready 700 and end
  // 1500. If timers are punctual, a moving skill looks at 700, 800 and so on up to 1400, and the
  // spot goes at 1600.
  const auto seen = static_cast<int64_t>(skill->wait * 1000), ready = seen + skill->ready, end = seen + skill->duration;
  const int64_t now = world.clock.Now();
  // Its start is the moment of the first look, so by then it has flown nothing and strikes where
  // it was laid.
  const auto lying =
      std::make_shared<Lying>(Lying{id, player.id, player.place->id, skill, level, at, angle, now + ready, {}});
  world.clock.After(ready, [&world, lying, end = now + end] { Live(world, lying, end); });
  // The larger of the two, so that a duration shorter than `ready` does not remove the spot before
  // its strike.
  world.clock.After(std::max(end, ready) + eachStep,
                    [&world, place = player.place->id, id] { Remove(world, place, id); });
}

// ---------------------------------------------------------------- what works on its user

void WorkOnUser(World& world, Player& player, const SkillAssetData& skill, int level, json::array& records) {
  for (auto& effect : skill.skillEffectDataList) {
    if (effect.action != "HP") continue;
    const int more = static_cast<int>(AtLevel(effect.value, level));
    // The lower bound of 1 keeps a harmful effect from killing its user. The upper one is at least
    // 1 too, because std::clamp needs its bounds in order. The record tells the whole effect: at
    // 95 of 100 health, an effect of 20 gives 100 but tells 20.
    player.Character()["hp"] = std::clamp(player.Health() + more, 1, std::max(player.MostHealth(), 1));
    records.push_back({{"type", "HP"},
                       {"sender", player.id},
                       {"target", player.id},
                       {"data", {{"value", json::array{json::string(std::to_string(more))}}}}});
  }
  AddStates(world, player, skill, level, records);
}

void Release(World& world, Player& player, const M::Ptr<SkillAssetData>& skill, int level, float angle) {
  // Comes first, so that the mana told at the end is what is left after paying.
  Spend(world, player, *skill, level);
  json::array records{UseRecord(world, player, *skill)};
  if (skill->shape.size.empty())
    WorkOnUser(world, player, *skill, level, records);
  else
    Lay(world, player, skill, level, angle, records);
  TellAll(world, player, records,
          {json::object{{"type", "FMP"}, {"sender", player.id}, {"data", {{"value", player.Mana()}}}}});
}

bool CanAct(const World& world, const Player& player) {
  return player.place && !player.IsDead() && !player.IsStunned(world.clock.Now());
}

}

// Splits the way into a part along the angle and a part beside it. At angle 0 with size 3,
// somebody 2 ahead and 0.4 aside is struck, while 0.6 aside is missed, and so is anyone behind.
bool IsStruck(const ShapeData& shape, M::Vec2 place, float angle, M::Vec2 there) {
  const M::Vec2 way = there - place, ahead = Towards(angle);
  const float size = AtLevel(shape.size, 0);
  if (shape.type == ShapeData::CIRCLE) return glm::length(way) <= size;
  const float along = glm::dot(way, ahead), beside = std::abs(way.x * ahead.y - way.y * ahead.x);
  return along >= 0 && along <= size && beside <= 0.5f;
}

bool Reaches(const SkillAssetData& skill, M::Vec2 way) {
  constexpr float near = 3;
  if (skill.shape.size.empty()) return glm::length(way) <= near;
  const float angle = std::atan2(way.y, way.x);
  // Tries the skill as if it were laid in the direction of `way`. With range 2 and a circle of
  // 1.5, a distance of 3 is reached; 4 is too far, and 0.4 is too near.
  return IsStruck(skill.shape, Towards(angle) * skill.range, angle, way);
}

void UseOnGround(World& world, Player& player, const M::Ptr<SkillAssetData>& skill, int level, float angle) {
  const int64_t now = world.clock.Now();
  if (!CanAct(world, player)) return;
  const M::Vec2 here = player.At(now);
  // Asked before Stand, which ends the walk.
  const bool walks = player.Walks(now);
  if (skill->delay > 0 || skill->actionTime > 0) player.Stand(here);  // others are used on the way
  if (skill->delay <= 0) return Release(world, player, skill, level, angle);
  player.busy = now + skill->delay;
  json::array records;
  if (walks) records.push_back(player.StopRecord());
  records.push_back(
      {{"type", "CAST_SKILL"}, {"sender", player.id}, {"sub", skill->key}, {"data", {{"value", skill->delay}}}});
  TellAll(world, player, records);
  // Spend comes only with Release, so a cast that breaks off here has cost nothing. Readiness is
  // asked again because mana or the skill's state may have changed during the delay.
  world.clock.After(skill->delay, [=, &world, id = player.id, place = player.place->id] {
    Player* caster = UserIn(world, place, id);
    if (!caster || !CanAct(world, *caster)) return;
    const bool hasMoved = glm::distance(caster->At(world.clock.Now()), here) > aStep;
    if (!hasMoved && ReadinessOf(world, *caster, *skill, level) == Readiness::READY)
      Release(world, *caster, skill, level, angle);
  });
}

}
