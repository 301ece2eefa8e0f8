// What somebody is able to do: attack, armour, health … Added up from all that gives them something, whenever it is
// asked for, so that nothing can be out of date.
#pragma once
#include "game/data/effects/effect_value.h"

struct MonsterAssetData;

namespace server {

struct Player;
class Sheets;

class Stats {
 public:
  explicit Stats(int64_t now) : now(now) {}
  void Add(const M::Dict<std::string, M::List<EffectValueData>>& effects);
  float operator[](const std::string& stat) const;  // 0: nobody gives any
  int Whole(const std::string& stat) const;         // as the client shows it

 private:
  int64_t now;
  M::Dict<std::string, M::List<EffectValueData>> effects;
};

Stats StatsOf(const Player&, const Sheets&, int64_t now);
Stats StatsOf(const MonsterAssetData&, const Sheets&);
int PowerOf(const Stats&, const Sheets&);  // the one number for all of it

// Into the record that clients are shown: their most health, their speed, and no more health or mana than they can
// have. Everybody there hears what has changed.
void Compose(Player&, const Sheets&, int64_t now);
void Refill(Player&, const Sheets&, int64_t now);  // to the most
bool Rise(Player&, const Sheets&, int64_t now);    // to the level that their experience is worth. True: it is higher

}
