// What a fallen monster brings to each who had a part in it.
#pragma once
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"

namespace server {

struct World;

struct Kill {
  M::List<std::string> players;
  std::string monster;  // its id
  M::Ptr<MonsterAssetData> row;
  M::Ptr<MapAssetData> map;
};
void Reward(World&, const Kill&);

}
