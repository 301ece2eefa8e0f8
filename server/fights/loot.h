// What a fallen monster brings to whoever did the most to it.
#pragma once
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"

namespace server {

struct World;

struct Kill {
  std::string player, monster;  // ids
  M::Ptr<MonsterAssetData> row;
  M::Ptr<MapAssetData> map;
};
void Reward(World&, const Kill&);

}
