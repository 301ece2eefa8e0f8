/*
 * Gives each player three wishes for material goods, drawn at random, and pays experience for
 * meeting them. FillWishes tops the list up to three; GiveUpWish and MeetWish check a place
 * through WishOf, then overwrite it with a wish that opens ten minutes later. Places are replaced
 * and not removed, so their numbers stay valid.
 */
#include "server/requests/wishes.h"

#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_items.h"
#include "server/economy/goods.h"

namespace server {

namespace {

constexpr auto wishes = &QuestSetData::ruin;
constexpr size_t atOnce = 3;
constexpr int64_t pause = 10 * 60'000;
constexpr int fewest = 5, more = 8, leastValue = 10, valueOfALevel = 3;  // nobody is asked for what they can't reach

M::Ptr<QuestData> NewWish(const World& world, const Player& player, size_t place, int64_t from) {
  // Seeded by player, time and place: places filled at the same moment get different seeds.
  std::mt19937 luck(static_cast<uint32_t>(std::hash<std::string>()(player.id + std::to_string(from)) + place));
  const auto wished = player.Get(wishes);
  const auto isWished = [&](const std::string& key) {
    return std::ranges::any_of(wished, [&](auto& wish) { return wish->ext.Has(key); });
  };
  // Level 2 allows goods worth up to 10, level 20 up to 60.
  const int dearest = std::max(leastValue, valueOfALevel * player.Level());
  M::List<std::string> goods;
  for (auto& item : world.sheets.All<ItemAssetData>())
    if (item->type == "MATERIAL" && item->trade && item->value <= dearest && !isWished(item->key))
      goods.push_back(item->key);
  const auto wish = M::Make<QuestData>();
  wish->index = static_cast<int>(place);
  // Asks for 5 to 12 pieces; if no item qualifies, the wish stays empty.
  if (!goods.empty()) wish->ext[goods[luck() % goods.size()]] = fewest + static_cast<int>(luck() % more);
  wish->active = true;
  wish->time = from;
  return wish;
}

M::Ptr<QuestData> WishOf(const Request& request) {
  const auto all = request.player.Get(wishes);
  const size_t place = request.Whole(0);
  if (place >= all.size()) throw Refusal{"NOT_FOUND_DATA"};
  if (all[place]->time > request.world.clock.Now()) throw Refusal{"NOT_READY"};
  return all[place];
}
void WishAnew(Request& request) {
  const size_t place = request.Whole(0);
  const int64_t next = request.world.clock.Now() + pause;
  request.changes.SetAt(wishes, place, *NewWish(request.world, request.player, place, next));
}

}

void FillWishes(const World& world, Player& player) {
  // Stored after each round, because NewWish reads the stored wishes to avoid repeating an item.
  for (auto all = player.Get(wishes); all.size() < atOnce; player.Set(wishes, all))
    all.push_back(NewWish(world, player, all.size(), world.clock.Now()));
}

void GiveUpWish(Request& request) {
  // Called only for its refusals.
  WishOf(request);
  WishAnew(request);
}
void MeetWish(Request& request) {
  int64_t worth = 0;
  Goods brought;
  const auto wish = WishOf(request);
  for (auto& [key, count] : wish->ext) {
    const auto item = request.world.sheets.Find<ItemAssetData>(key);
    brought.push_back({key, count});
    // Goods missing from the sheet are still demanded but add no experience.
    if (item) worth += int64_t{item->value} * count;
  }
  Pay(request.world, request.changes, brought);
  Give(request.world, request.changes, {{"ADD_EXP", worth}});
  WishAnew(request);
}

}
