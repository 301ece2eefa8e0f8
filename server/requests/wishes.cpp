#include "server/requests/wishes.h"

#include "game/data/sheets/asset_items.h"
#include "server/economy/goods.h"

namespace server {

namespace {

constexpr const char *questSet = "QuestSetData", *wishes = "ruin";
constexpr size_t atOnce = 3;
constexpr int64_t pause = 10 * 60'000;
constexpr int fewest = 5, more = 8, leastValue = 10, valueOfALevel = 3;  // nobody is asked for what they can't reach

json::object NewWish(const World& world, const Player& player, size_t place, int64_t from) {
  std::mt19937 luck(static_cast<uint32_t>(std::hash<std::string>()(player.id + std::to_string(from)) + place));
  const auto isWished = [&](const std::string& key) {
    return std::ranges::any_of(player.Model(questSet).at(wishes).as_array(),
                               [&](auto& wish) { return wish.at("ext").as_object().contains(key); });
  };
  const int dearest = std::max(leastValue, valueOfALevel * player.Level());
  M::List<std::string> goods;
  for (auto& item : world.sheets.All<ItemAssetData>())
    if (item->type == "MATERIAL" && item->trade && item->value <= dearest && !isWished(item->key))
      goods.push_back(item->key);
  json::object things;
  if (!goods.empty()) things[goods[luck() % goods.size()]] = fewest + static_cast<int>(luck() % more);
  return {{"index", place}, {"key", ""},       {"target", 0},    {"value", 0},
          {"ext", things},  {"reward", false}, {"active", true}, {"time", from}};
}

const json::object& WishOf(const Request& request) {
  const json::array& all = request.changes.Of(questSet).at(wishes).as_array();
  const size_t place = request.Whole(0);
  if (place >= all.size()) throw Refusal{"NOT_FOUND_DATA"};
  const json::object& wish = all[place].as_object();
  if (wish.at("time").to_number<int64_t>() > request.world.clock.Now()) throw Refusal{"NOT_READY"};
  return wish;
}
void WishAnew(Request& request) {
  const size_t place = request.Whole(0);
  const int64_t next = request.world.clock.Now() + pause;
  request.changes.At(questSet, wishes, place, NewWish(request.world, request.player, place, next));
}

}

void FillWishes(const World& world, Player& player) {
  json::array& all = player.Model(questSet).at(wishes).as_array();
  while (all.size() < atOnce) all.push_back(NewWish(world, player, all.size(), world.clock.Now()));
}

void GiveUpWish(Request& request) {
  WishOf(request);
  WishAnew(request);
}
void MeetWish(Request& request) {
  int64_t worth = 0;
  Goods brought;
  for (auto& thing : WishOf(request).at("ext").as_object()) {
    const auto item = request.world.sheets.Find<ItemAssetData>(std::string(thing.key()));
    brought.push_back({std::string(thing.key()), thing.value().to_number<int64_t>()});
    if (item) worth += item->value * brought.back().count;
  }
  Pay(request.world, request.changes, brought);
  Give(request.world, request.changes, {{"ADD_EXP", worth}});
  WishAnew(request);
}

}
