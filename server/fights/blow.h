// Blows: who may strike whom, from where, and what it does to them.
#pragma once
#include <boost/json/array.hpp>
#include <functional>

#include "game/data/sheets/asset_skills.h"
#include "server/fights/fighter.h"

namespace server {

struct Player;
struct World;

Fighter* FighterIn(const Place&, const std::string& id);  // nullptr: gone
bool MayStrike(const Fighter& striker, const Fighter& struck);

// Carries the aim on: walks into reach, strikes when ready, ends when there is nobody to strike.
void Pursue(World&, Fighter&);
void Face(const World&, Player&, const Fighter& foe);  // and strike until one of them is dead
void StepAside(World&, Player&, const Fighter& foe);   // out of the friend in whom they would strike
// One use of a skill, as soon as the blow under way is over. Then the fight goes on.
void Use(World&, Player&, const std::string& skill, const std::string& target, float angle = 0);

// A skill that can't be used yet says so to its player alone.
enum class Readiness { READY, WAITS, POOR };
Readiness ReadinessOf(const World&, const Fighter&, const SkillAssetData&, int level);
void Hurt(World&, Fighter& striker, Fighter& struck, const SkillAssetData&, int level);  // wherever they stand

// What Hurt is made of.
void Spend(World&, Fighter&, const SkillAssetData&, int level);  // mana, and time until it is ready again
struct Blow {
  json::array records;           // the first: its hits, if there are any
  std::function<void()> follow;  // what comes of it, at once after everybody was told
};
Blow Strike(World&, Fighter& striker, Fighter& struck, const SkillAssetData&, int level, int64_t lands);
// Tells clients of it.
json::object UseRecord(const World&, const Fighter& striker, const SkillAssetData&, const Fighter* struck = nullptr);
void AddStates(World&, Fighter& struck, const SkillAssetData&, int level, json::array& records);

}
