// What lives in a place: notices, follows, strikes, gives up, falls and comes back.
#pragma once
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "server/fights/fighter.h"

namespace server {

struct World;

struct Monster : Fighter {
  const M::Ptr<MonsterAssetData> row;
  const std::string spot;  // of the map; each life has an id of its own: s1.1, s1.2 …
  const SpotInfoData info;
  bool isGone = false;  // nobody sees it: it comes back later, or never

  Monster(Place&, std::string spot, const SpotInfoData&, M::Ptr<MonsterAssetData>);
  using Fighter::Character;
  json::object& Character() override;
  Stats StatsAt(const Sheets&, int64_t now) const override;
  int LevelOf(const std::string& skill) const override;

  void Live(World&);  // one step
  void Rest(World&);  // the place was empty: it stands at home, whole
  bool KeepsPlace(int64_t now) const { return backAt > now || KeepsWounds(now); }  // also while that is empty
  // A blow that is seen `lands` ms from now, its last hit `later` ms after the first.
  void Feel(World&, const Fighter& striker, int harm, int64_t lands, int64_t later);

 private:
  void Vanish(World&), Return(World&), GoHome(World&), Heal(World&), TurnToAnother(World&);
  void Reward(World&, int64_t lands);
  bool Notice(World&), KeepsWounds(int64_t now) const;
  void AimAt(const std::string& foe);
  M::Vec2 Home() const { return info.pos; }
  M::Dict<std::string, int> harmBy;  // players
  int life = 1;
  int64_t goneAt = 0, backAt = 0;
  bool goesHome = false;
};

}
