/*
 * Draws by weight, from plain lists of numbers up to whole boxes. The draws from lists end in
 * DrawPlace, which turns one number from the world's luck into a position. A box is opened in
 * layers: how many pulls, which option for each pull, which item within that option, and how many
 * pieces of it. Nothing is given here; the result is a Goods for the caller to hand out.
 */
#include "server/economy/odds.h"

#include <numeric>

#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/util/number_text.h"
#include "server/world.h"

namespace server {

// Walks through the weights until the drawn number falls inside one. With 5, 3, 2 and a draw of 6,
// the first takes 5 off, the 1 left is below 3, and place 1 is returned. A weight of 0 is always
// passed over. The total must be above zero, or the walk would run off the end.
size_t DrawPlace(Luck& luck, const M::List<int>& weights) {
  const int total = std::accumulate(weights.begin(), weights.end(), 0);
  if (total <= 0) throw M::Error("nothing to draw from");
  int left = luck.Whole(total);
  size_t place = 0;
  while (left >= weights[place]) left -= weights[place++];
  return place;
}

namespace {

// The reference points into `all`, so a caller with a temporary or local list must copy the result
// before that list ends.
template <class T, class F> const T& DrawOne(Luck& luck, const M::List<T>& all, F weight) {
  M::List<int> weights;
  for (auto& one : all) weights.push_back(weight(one));
  return all[DrawPlace(luck, weights)];
}
M::List<std::string> Listed(const std::string& text) {
  M::List<std::string> all;
  if (!text.empty())
    for (std::string_view one : M::Split(text, ',')) all.emplace_back(one);
  return all;
}
int DrawNumber(Luck& luck, const std::string& formula) {  // 1, 1~3, 1,5
  // No formula means one; a formula without values means none. Otherwise each listed value has the
  // same chance.
  if (formula.empty()) return 1;
  const M::List<int> all = M::MFormulaValue(formula).valueList;
  return all.empty() ? 0 : all[luck.Whole(static_cast<int>(all.size()))];
}

using Items = M::List<M::Ptr<ItemAssetData>>;
// An empty field of the option doesn't restrict anything. A tag must equal one whole entry of the
// item's comma list, and items without frequency never get in.
Items ItemsOf(const World& world, const GachaDataOption& option, const std::string& type) {
  Items items;
  for (auto& item : world.sheets.All<ItemAssetData>()) {
    const auto tags = Listed(item->tag);
    if (item->frequency > 0 && (type.empty() || item->type == type) && (!option.tier || item->tier == *option.tier) &&
        (option.grade.empty() || item->grade == option.grade) &&
        (option.tag.empty() || std::find(tags.begin(), tags.end(), option.tag) != tags.end()))
      items.push_back(item);
  }
  return items;
}

std::string DrawItem(World& world, const GachaDataOption& option) {
  // Named keys have equal chances; their own frequency doesn't count.
  if (!option.key.empty()) return DrawOne(world.luck, Listed(option.key), [](auto&) { return 1; });
  M::List<Items> groups;
  for (auto& type : option.type.empty() ? M::List<std::string>{""} : Listed(option.type))
    groups.push_back(ItemsOf(world, option, type));
  // The type is drawn by how many items fit it, and only then the item by frequency. With 3 items
  // in one type and 1 in another, the first type comes up three times in four. An empty group
  // weighs 0; if no group has items, DrawPlace throws.
  const Items& group = DrawOne(world.luck, groups, [](auto& items) { return static_cast<int>(items.size()); });
  return DrawOne(world.luck, group, [](auto& item) { return item->frequency; })->key;
}

}

M::Ptr<OddsAssetData> DrawOdds(World& world, const std::string& type) {
  M::List<M::Ptr<OddsAssetData>> rows;
  for (auto& row : world.sheets.All<OddsAssetData>())
    if (row->type == type) rows.push_back(row);
  if (rows.empty()) throw Refusal{"NOT_FOUND_DATA"};
  return DrawOne(world.luck, rows, [](auto& row) { return row->frequency; });
}
std::string DrawResult(World& world, const std::string& type) { return DrawOdds(world, type)->result; }

Goods DrawGacha(World& world, const std::string& key, int times) {
  const auto gacha = world.sheets.Find<GachaAssetData>(key);
  if (!gacha) throw Refusal{"NOT_FOUND_DATA"};
  M::Dict<std::string, int> drawn;
  while (times-- > 0)
    for (auto& entry : gacha->gachaList)
      for (int left = DrawNumber(world.luck, entry.count); left > 0; --left) {
        const auto& option = DrawOne(world.luck, entry.data,
                                     [](auto& option) { return option.rate ? option.rate : GachaData::DEFAULT_RATE; });
        // The right side runs first, so luck is asked for the amount before the item. Repeated
        // items add up under one key.
        drawn[DrawItem(world, option)] += DrawNumber(world.luck, option.count);
      }
  return drawn;
}

}
