/*
 * Hands out what a fallen monster brings. Reward goes through the names in the Kill, and RewardOne
 * gives each their own draw of loot, gold and experience, then counts the kill for cards and for
 * whatever listens to F_KILL, and last looks whether a run is over.
 */
#include "server/fights/loot.h"

#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "server/economy/goods.h"
#include "server/economy/odds.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "server/run.h"
#include "server/world.h"

namespace server {

namespace {

constexpr double leftWhileAway = 1.0 / 8;  // nobody's night may be worth more than somebody's day

std::string DrawLoot(World& world, const LootAssetData& row) {  // one thing, by weight: players read them as shares
  M::List<int> weights;
  for (auto& [item, weight] : row.resultMap) weights.push_back(weight);
  // The weights were gathered in the map's order, so the place drawn among them is also the item's
  // place in the map.
  return weights.empty() ? "" : row.resultMap.Nth(DrawPlace(world.luck, weights)).first;
}

void CountForCard(const World& world, Player& player, const MonsterAssetData& row) {  // the card screens ask for it
  for (auto& card : world.sheets.All<IllustrationAssetData>()) {
    if (row.illustration.empty() || card->name != row.illustration) continue;
    player.Set(&LoadData::kill, card->key, player.Get(&LoadData::kill, card->key) + 1);
  }
}

void GiveLoot(World& world, Changes& changes, const Kill& kill) {
  Goods goods;
  if (const auto loot = world.sheets.Find<LootAssetData>(kill.row->key))
    if (const std::string item = DrawLoot(world, *loot); !item.empty()) goods.push_back({item, 1});
  if (kill.row->gold > 0) goods.push_back({"GOLD", kill.row->gold});
  for (const Good& good : goods)
    changes.answer.Record(
        {{"type", "DROP"}, {"sender", kill.monster}, {"sub", good.key}, {"data", {{"value", good.count}}}});
  for (const Good& good : goods)
    if (good.key != "GOLD")
      changes.answer.Record({{"type", "ADD_ITEM"}, {"sub", good.key}, {"data", {{"value", good.count}}}});
  // Experience joins the goods after the records above are made, so it isn't shown as a drop. With
  // an EXP stat of 0.25, a row worth 40 gives 50.
  const float more = changes.player.StatsAt(world.sheets, world.clock.Now())["EXP"];
  goods.push_back({"ADD_EXP", std::lround(static_cast<float>(kill.row->exp) * (1 + more))});
  Give(world, changes, goods);
}

void RewardOne(World& world, Player& player, const Kill& kill) {
  Changes changes(world, player);
  const bool isAway = player.assist.until > 0;
  // One draw decides over loot, gold and experience together. The kill still counts below when it
  // fails.
  if (!isAway || world.luck.Share() < leftWhileAway) GiveLoot(world, changes, kill);
  CountForCard(world, player, *kill.row);
  Happened(world, changes, "F_KILL", {{"KEY", kill.row->key}, {"MAP", kill.map->key}, {"REGION", kill.map->region}}, 1);
  EndRunWithLastFoe(world, changes);
}

}

void Reward(World& world, const Kill& kill) {
  // Blows land with a delay, so a player may have left by now; whoever isn't found gets nothing.
  for (auto& name : kill.players)
    if (auto* player = world.players.Find(name)) RewardOne(world, **player, kill);
}

}
