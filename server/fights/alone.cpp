/*
 * Decides at each step what a hero does without a hand to guide him: drink, choose a foe, aim, or
 * pause. FightAlone only sets the aim; the blow itself isn't struck here. What must last from step
 * to step lies in `player.alone`: the last foe, why he pauses, whom he avoids, and whether he is
 * on his way back after a fall. FallAlone writes the lessons of a defeat there, and the next
 * choice of a foe reads them. A range of 0 is how the fight is switched off.
 */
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

constexpr int64_t grace = 5000, betweenPotions = 1000, fallsSoon = 120'000, avoidsFor = 1'800'000;  // ms
// Resting begins below 70 and ends at 95, so that a hero near one limit doesn't switch back and
// forth.
constexpr int drinksBelow = 50, restsBelow = 70, restsUntil = 95;                                   // % of life

constexpr const char* rests = "AUTO_REST";

// Multiplied out to stay in whole numbers: 49 of 100 is less than 50 per cent, exactly 50 isn't.
bool HasLess(const Player& player, int percent) { return player.Health() * 100 < player.MostHealth() * percent; }

// ---------------------------------------------------------------- whom to fight

bool IsBoss(const Fighter& foe) { return !foe.IsPlayer() && static_cast<const Monster&>(foe).row->type == "BOSS"; }
bool Avoids(const Player& player, const Monster& monster, int64_t now) {
  const auto* respect = player.alone.avoids.Find(monster.row->key);
  const bool isTooMuch = player.assist.until && IsBoss(monster);  // it would end the time away
  // A foe is avoided until the time is up or the hero has grown by more than a twentieth. Beaten
  // at a power of 1000, he still keeps away at 1050 and dares again at 1051.
  return isTooMuch || (respect && respect->until > now && player.power * 20 <= respect->power * 21);
}

// While he returns from a fall, or in a guild war, distance doesn't limit the choice.
float Range(const Player& player) {
  const bool isWar = player.place->map->type == PLACE_TYPE::GUILD_WAR;  // its statues stand far apart
  return isWar || player.alone.returns ? Player::everywhere : player.autoRange;
}

// The nearest of whom the hero means, within range; nullptr: nobody.
template <class F> const Fighter* NearestFoe(const Player& player, int64_t now, F isMeant) {
  const M::Vec2 here = player.At(now);
  float nearest = Range(player);
  const Fighter* foe = nullptr;
  const auto look = [&](const Fighter& other) {
    const float far = glm::distance(other.At(now), here);
    // `nearest` starts as the range, so one comparison drops both who is too far and who is
    // farther than the best so far.
    if (far > nearest || !MayStrike(player, other) || !isMeant(other)) return;
    nearest = far;
    foe = &other;
  };
  for (auto& monster : player.place->monsters)
    if (!monster->isGone) look(*monster);
  for (auto& [id, other] : player.place->people) look(*other);
  return foe;
}

// As the sword by hand: whoever bites, then whom a quest asks for, then anybody. A boss sleeps on, unless a quest asks
// for him.
const Fighter* NextFoe(const World& world, const Player& player, bool isReady, int64_t now) {
  // Biters are answered even when the hero isn't ready, and even if he would otherwise avoid them.
  const auto bites = [&](const Fighter& other) { return other.aim.target == player.id; };
  if (const Fighter* biter = NearestFoe(player, now, bites)) return biter;
  // Not ready means that no quest counts, which leaves only biters and the last foe.
  const M::List<std::string> asked = isReady ? FoesAskedFor(world, player) : M::List<std::string>();
  const bool bossesSleep = BossesSleepIn(player.place->map->type);
  const auto isAskedFor = [&](const Fighter& other) {
    const auto* monster = other.IsPlayer() ? nullptr : static_cast<const Monster*>(&other);
    return monster && std::ranges::count(asked, monster->row->key) > 0 && !Avoids(player, *monster, now);
  };
  const auto isForAnybody = [&](const Fighter& other) {
    if (other.IsPlayer())  // who has just come or risen is left alone, as by monsters
      return player.place->duel || now - static_cast<const Player&>(other).arrived >= grace;
    const auto& monster = static_cast<const Monster&>(other);
    return !Avoids(player, monster, now) && !(bossesSleep && IsBoss(monster));
  };
  // Quest foes go first, but without bosses; an asked-for boss competes below with everybody else
  // by distance.
  const Fighter* foe = NearestFoe(player, now, [&](auto& other) { return isAskedFor(other) && !IsBoss(other); });
  if (foe) return foe;
  return NearestFoe(player, now, [&](auto& other) {
    // The last foe stays allowed while the hero needs rest, so a fight once begun is finished.
    return other.id == player.alone.foe || (isReady && (isForAnybody(other) || isAskedFor(other)));
  });
}

// True only at full health and if every effect is "HP". A skill that also does something else is
// still worth using.
bool HealsInVain(const Player& player, const SkillAssetData& skill) {
  return player.Health() >= player.MostHealth() &&
         std::ranges::all_of(skill.skillEffectDataList, [](auto& effect) { return effect.action == "HP"; });
}

// With a skill that is left to this fight, if one is ready.
void AimAt(const World& world, Player& player, const Fighter& foe, bool isChosen) {
  // The plain attack stands unless a skill below replaces it.
  player.aim = {.target = foe.id, .skill = "ATTACK", .again = isChosen};
  const M::Vec2 way = foe.At(world.clock.Now()) - player.At(world.clock.Now());
  static constexpr const char* sets[] = {"skill", "skill1", "skill2"};
  const json::object& preset = player.Model("Preset");
  // Takes the first button that is switched on, learned and ready. The set's number wraps round: 4
  // means "skill1".
  for (auto& [slot, button] : preset.at(sets[preset.at("si").to_number<size_t>() % 3]).as_object()) {
    const std::string key(button.at("id").as_string());
    const auto skill = world.sheets.Find<SkillAssetData>(key);
    const int level = player.LevelOf(key);
    if (!skill || level < 0 || !button.at("on").as_bool() ||
        ReadinessOf(world, player, *skill, level) != Readiness::READY)
      continue;
    // Such a skill keeps the foe as its target. The others below are cast in a direction, so the
    // foe must be within their reach.
    if (skill->targetType == TARGET_TYPE::TARGET) return void(player.aim.skill = key);
    if (!Reaches(*skill, way) || HealsInVain(player, *skill)) continue;
    // The cast replaces the aim, so the player's own choice waits in `next` and isn't lost.
    player.next = isChosen ? player.aim : Fighter::Aim{};
    return void(player.aim = {.skill = key, .angle = std::atan2(way.y, way.x)});
  }
}

// ---------------------------------------------------------------- how to last

void Drink(World& world, Player& player) {
  constexpr const char* potion = "POTION";
  const int64_t now = world.clock.Now();
  // The stock is checked here because Pay would throw without a potion, and this runs at each
  // step.
  if (!HasLess(player, drinksBelow) || now - player.alone.drank < betweenPotions || !CountOf(player, potion)) return;
  player.alone.drank = now;
  Changes changes(world, player);
  Pay(world, changes, {{potion, 1}});
  Heal(world, changes, player.StatsAt(world.sheets, now).Whole("P_HP"));
}

void Pause(Player& player, const char* why) {  // a text's key; empty: no longer
  // Pushes only when the reason changes, not at each step.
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
  // Below half of his life a boss is tried again.
  if (striker.row->type == "BOSS" && striker.Health() * 2 < striker.MostHealth()) return;
  // Entered before the check, since isFair asks Avoids. If no ordinary monster here would be left
  // to fight, the whole list is cleared, this entry too, and the client hears nothing.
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
  // Drinks before readiness is worked out, so the potion already counts.
  if (lasts) Drink(world, player);
  const Fighter* foe = player.aim.again ? FighterIn(*player.place, player.aim.target) : nullptr;
  // At 80 per cent he fights on if he was fighting, and rests on if he was resting. In a duel he
  // is always ready.
  const bool isChosen = foe && MayStrike(player, *foe),
             isReady = !lasts || !HasLess(player, player.alone.pause == rests ? restsUntil : restsBelow);
  if (!isChosen) foe = NextFoe(world, player, isReady, now);
  // Must follow the line that sets isReady, which still reads the old reason.
  Pause(player, foe ? "" : isReady ? "AUTO_WAITS" : rests);
  const std::string last = std::exchange(player.alone.foe, foe ? foe->id : "");
  if (!foe) return;
  // Only for a new foe, or he would step aside again each time.
  if (foe->id != last) StepAside(world, player, *foe);
  const bool isOnTheWay = foe->aim.target == player.id;  // whoever bites there doesn't end it
  // Back among foes within his usual range, he is limited to that range again.
  if (!isOnTheWay && glm::distance(foe->At(now), player.At(now)) <= player.autoRange) player.alone.returns = false;
  AimAt(world, player, *foe, isChosen);
}

void FallAlone(World& world, Player& player, const Fighter& striker) {
  const int64_t now = world.clock.Now();
  // Stores this fall while comparing with the last: two within 120 seconds end the fight, except
  // in a guild war.
  const bool isSoonAgain = now - std::exchange(player.alone.fell, now) < fallsSoon;
  player.alone.foe.clear();
  player.alone.returns = true;
  if (!striker.IsPlayer()) Avoid(player, static_cast<const Monster&>(striker), now);
  if (IsRun(*player.place)) return End(player, "");  // it is over, and says so itself
  if (isSoonAgain && player.place->map->type != PLACE_TYPE::GUILD_WAR) End(player, "AUTO_FELL");
}

void EndFights(const World& world, const Place& place) {
  for (auto& [id, fighter] : place.people) {
    fighter->aim = fighter->next = {};
    fighter->autoRange = 0;
    // WatchAssist finds the time used up and ends it in order, with the mission counted.
    if (fighter->assist.until) fighter->assist.until = world.clock.Now();  // comes home with the next step
  }
}

}
