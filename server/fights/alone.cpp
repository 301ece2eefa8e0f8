#include "server/fights/alone.h"

#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/place_type.h"
#include "server/economy/goods.h"
#include "server/fights/blow.h"
#include "server/fights/ground.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "server/run.h"

namespace server {

namespace {

constexpr int64_t grace = 5000, betweenPotions = 10'000, fallsSoon = 120'000, avoidsFor = 1'800'000;  // ms
constexpr int drinksBelow = 35, restsBelow = 70, restsUntil = 95;                                     // % of life

constexpr const char* rests = "AUTO_REST";

bool HasLess(const Player& player, int percent) { return player.Health() * 100 < player.MostHealth() * percent; }

// ---------------------------------------------------------------- whom to fight

bool IsFightingAlready(const Player& player, const Fighter& foe) {
  return foe.id == player.alone.foe || foe.aim.target == player.id;
}
bool Avoids(const Player& player, const Monster& monster, int64_t now) {
  const auto* respect = player.alone.avoids.Find(monster.row->key);
  const bool isTooMuch = player.assist.until && monster.row->type == "BOSS";  // it would end the time away
  return isTooMuch || (respect && respect->until > now && player.power * 20 <= respect->power * 21);
}

float Range(const Player& player) {
  const bool isWar = player.place->map->type == PLACE_TYPE::GUILD_WAR;  // its statues stand far apart
  return isWar || player.alone.returns ? Player::everywhere : player.autoRange;
}
using Kinds = M::List<std::string>;

// Of these kinds, or of any when there are none; and whoever fights already. nullptr: nobody within range.
const Fighter* NearestFoe(const Player& player, const Kinds& kinds, bool isReady, int64_t now) {
  const M::Vec2 here = player.At(now);
  float nearest = Range(player);
  const Fighter* foe = nullptr;
  const auto look = [&](const Fighter& other, bool mayBegin) {
    const float far = glm::distance(other.At(now), here);
    if (far > nearest || !MayStrike(player, other)) return;
    if ((isReady && mayBegin) || IsFightingAlready(player, other)) {
      nearest = far;
      foe = &other;
    }
  };
  for (auto& monster : player.place->monsters)
    if (!monster->isGone) {
      const bool isMeant = kinds.empty() || std::ranges::count(kinds, monster->row->key) > 0;
      look(*monster, isMeant && !Avoids(player, *monster, now));
    }
  for (auto& [id, other] : player.place->people)  // who has just come or risen is left alone, as by monsters
    if (player.place->duel || now - other->arrived >= grace) look(*other, kinds.empty());
  return foe;
}
// Whom a quest asks for goes first, if the hero is strong enough for the way there. Bosses are for those who choose
// them.
const Fighter* NextFoe(const World& world, const Player& player, bool isReady, int64_t now) {
  const bool isStrong = player.power >= player.place->map->recommend;
  Kinds asked = isStrong ? FoesAskedFor(world, player) : Kinds();
  std::erase_if(asked, [&](auto& kind) {
    const auto row = world.sheets.Find<MonsterAssetData>(kind);
    const auto isHere = [&](auto& monster) { return monster->row == row; };
    return !row || row->type == "BOSS" || std::ranges::none_of(player.place->monsters, isHere);
  });
  const Fighter* foe = asked.empty() ? nullptr : NearestFoe(player, asked, isReady, now);
  return foe ? foe : NearestFoe(player, {}, isReady, now);
}

bool HealsInVain(const Player& player, const SkillAssetData& skill) {
  return player.Health() >= player.MostHealth() &&
         std::ranges::all_of(skill.skillEffectDataList, [](auto& effect) { return effect.action == "HP"; });
}

// With a skill that is left to this fight, if one is ready.
void AimAt(const World& world, Player& player, const Fighter& foe, bool isChosen) {
  player.aim = {.target = foe.id, .skill = "ATTACK", .again = isChosen};
  const M::Vec2 way = foe.At(world.clock.Now()) - player.At(world.clock.Now());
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

// ---------------------------------------------------------------- how to last

void Drink(World& world, Player& player) {
  constexpr const char* potion = "POTION";
  const int64_t now = world.clock.Now();
  if (!HasLess(player, drinksBelow) || now - player.alone.drank < betweenPotions || !CountOf(player, potion)) return;
  player.alone.drank = now;
  Changes changes(world, player);
  Pay(world, changes, {{potion, 1}});
  Heal(world, changes, player.StatsAt(world.sheets, now).Whole("P_HP"));
}

void Pause(Player& player, const char* why) {  // a text's key; empty: no longer
  if (std::exchange(player.alone.pause, why) == why) return;
  Answer push;
  push.Call("MainMenuControl.PauseAuto", ListOf(why));
  player.Push(push);
}

void End(Player& player, const char* word) {
  player.autoRange = 0;
  Answer push;
  push.Call("MainMenuControl.EndAuto", ListOf(word));
  player.Push(push);
}

// Not a boss who is half beaten, for he keeps his wounds, nor anybody where no others live.
void Avoid(Player& player, const Monster& striker, int64_t now) {
  const auto isFair = [&](const std::unique_ptr<Monster>& monster) {
    return monster->row->type != "BOSS" && !Avoids(player, *monster, now);
  };
  if (striker.row->type == "BOSS" && striker.Health() * 2 < striker.MostHealth()) return;
  player.alone.avoids[striker.row->key] = {now + avoidsFor, player.power};
  if (std::ranges::none_of(player.place->monsters, isFair)) return player.alone.avoids.clear();
  Answer push;
  push.Call("MainMenuControl.AvoidAuto", ListOf(json::value(striker.row->key)));
  player.Push(push);
}

}

void FightAlone(World& world, Player& player) {
  const int64_t now = world.clock.Now();
  const bool lasts = !player.place->duel;  // that is over in a minute
  if (lasts) Drink(world, player);
  const Fighter* foe = player.aim.again ? FighterIn(*player.place, player.aim.target) : nullptr;
  const bool isChosen = foe && MayStrike(player, *foe),
             isReady = !lasts || !HasLess(player, player.alone.pause == rests ? restsUntil : restsBelow);
  if (!isChosen) foe = NextFoe(world, player, isReady, now);
  Pause(player, foe ? "" : isReady ? "AUTO_WAITS" : rests);
  const std::string last = std::exchange(player.alone.foe, foe ? foe->id : "");
  if (!foe) return;
  if (foe->id != last) StepAside(world, player, *foe);
  if (glm::distance(foe->At(now), player.At(now)) <= player.autoRange) player.alone.returns = false;
  AimAt(world, player, *foe, isChosen);
}

void FallAlone(World& world, Player& player, const Fighter& striker) {
  const int64_t now = world.clock.Now();
  const bool isSoonAgain = now - std::exchange(player.alone.fell, now) < fallsSoon;
  player.alone.foe.clear();
  player.alone.returns = true;
  if (!striker.IsPlayer()) Avoid(player, static_cast<const Monster&>(striker), now);
  if (IsRun(*player.place)) return End(player, "");  // it is over, and says so itself
  if (isSoonAgain && player.place->map->type != PLACE_TYPE::GUILD_WAR) End(player, "AUTO_FELL");
}

}
