/*
 * Turns cost and reward rows from the sheets into one list of keys and counts, and moves such
 * lists in and out of a player's records. Costs are summed and checked before the first is taken;
 * rewards go one by one to the branch that fits their way or key. Currencies lie in PropertyData,
 * stacks in InventoryData under "data", single things in a dictionary of their own. Room is
 * checked apart from giving, so a caller who wants a full bag to refuse must ask before Give.
 */
#include "server/economy/goods.h"

#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/key_value_asset.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/economy/draws.h"
#include "server/fights/stats.h"
#include "server/social/chat.h"
#include "server/world.h"

namespace server {

namespace {

const std::string experience = "ADD_EXP";
constexpr std::string_view offers = "TIME_PACK";

const char* CurrencyField(const std::string& key) {
  static const M::Dict<std::string, const char*> fields{
      {"GOLD", "gold"}, {"CASH", "cash"}, {"DCASH", "dcash"}, {"MILE", "mile"}};
  const char* const* field = fields.Find(key);
  // nullptr tells callers that the key is no currency, which decides both where a count is kept
  // and which refusal Pay throws.
  return field ? *field : nullptr;
}

void Stack(Changes& changes, const std::string& key, int64_t by) {  // by names: the client's classes count less far
  const int64_t count = CountOf(changes.player, key) + by;
  if (const char* field = CurrencyField(key)) return changes.Field("PropertyData", field, count);
  // A count that falls to zero or below is written as null, so an emptied stack doesn't stay as a
  // number.
  changes.Entry("InventoryData", "data", key, count > 0 ? json::value(count) : nullptr);
}

void Carry(const World& world, Changes& changes, const std::string& key) {  // a charm works from now on
  const auto row = world.sheets.Find<ItemAssetData>(key);
  if (!row || row->category != "CHARM") return;
  auto charms = changes.player.Get(&LoadData::charm);
  // The list names a charm once, however many pieces are in the stack.
  if (std::ranges::count(charms, key) > 0) return;
  charms.push_back(key);
  changes.Set(&LoadData::charm, charms);
}

void Gain(const World& world, Changes& changes, int64_t by) {
  Player& player = changes.player;
  changes.Set(&MinoData::exp, player.Get(&MinoData::exp) + by);
  // Rise works on the experience set just before. Without a new level nothing more is told; after
  // one, hp and mp are read from the character as they now stand.
  if (!Rise(player, world.sheets, world.clock.Now())) return;
  changes.Set(&MinoData::level, player.Level());
  const json::object& character = player.Character();
  changes.answer.Record({{"type", "LEVEL_UP"}, {"sender", player.id}});
  changes.answer.Record({{"type", "FHP"}, {"sender", player.id}, {"data", {{"value", character.at("hp")}}}});
  changes.answer.Record({{"type", "FMP"}, {"sender", player.id}, {"data", {{"value", character.at("mp")}}}});
}

}

Goods::Goods(const M::Dict<std::string, int>& counts) {
  for (auto& [key, count] : counts) push_back({key, count});
}
Goods::Goods(const M::List<M::KeyValueData>& rows) {
  for (auto& row : rows) Add(row.type, row.sub, row.value);
}
Goods::Goods(const M::List<KeyValueAssetData>& rows) {
  // The value is text here. What isn't a number counts as 0, which Pay and Give both pass over.
  for (auto& row : rows) Add(row.type, row.sub, M::TryNumber<int64_t>(row.value).value_or(0));
}
// For experience the type itself becomes the key and `sub` is dropped. The third group keeps its
// type as the way, since its `sub` names odds, a pet or an offer and nothing that goes into the
// bag.
void Goods::Add(std::string_view type, const std::string& sub, int64_t count) {
  if (type == experience)
    push_back({experience, count});
  else if (type == "ADD_ITEM" || type == "REMOVE_ITEM" || type == "PROPERTY" || type == "ITEM")
    push_back({sub, count});
  else if (type == drawsAvatars || type == drawsPets || type == bringsPet || type == offers)
    push_back({sub, count, std::string(type)});
}
Goods Goods::operator*(int64_t times) const {
  Goods all = *this;
  for (Good& good : all) good.count *= times;
  return all;
}

int64_t CountOf(const Player& player, const std::string& key) {
  const char* field = CurrencyField(key);
  const json::object& held =
      field ? player.Model("PropertyData") : player.Model("InventoryData").at("data").as_object();
  return NumberIn<int64_t>(held, field ? std::string_view(field) : std::string_view(key));
}

// A key without a row isn't single, so Give stacks it.
bool IsSingle(const World& world, const std::string& key) {
  const auto row = world.sheets.Find<ItemAssetData>(key);
  return row && (row->category == "EQUIP" || row->category == "DECO");
}

void Pay(const World&, Changes& changes, const Goods& costs) {
  M::Dict<std::string, int64_t> sums;  // a thing may stand in several places
  // With 5 WOOD held, costs of 3 and 4 WOOD would each pass alone; their sum of 7 is refused.
  for (const Good& cost : costs) sums[cost.key] += cost.count;
  for (auto& [key, count] : sums)
    if (CountOf(changes.player, key) < count)
      throw Refusal{CurrencyField(key) ? "NOT_ENOUGH_PROPERTY" : "NOT_ENOUGH_ITEM"};
  for (auto& [key, count] : sums)
    if (count > 0) Stack(changes, key, -count);
}

std::string AddThing(Changes& changes, ChangeableItemData thing) {
  // Counts up before use: after 41 comes "i42". An id that the thing brought along is overwritten.
  thing.id = "i" + std::to_string(++changes.player.lastThing);
  changes.Set(&InventoryData::changeableItemDic, thing.id, thing);
  return thing.id;
}
ChangeableItemData NewThing(const std::string& key, int level) {
  ChangeableItemData thing;
  thing.key = key;
  thing.lv = level;
  thing.s = true;
  return thing;
}

void TellGain(Answer& answer, const Goods& goods) {
  // Experience and whatever has a way are left out, for they aren't handed over as things.
  for (auto& [key, count, way] : goods)
    if (key != experience && way.empty())
      answer.Record({{"type", "ADD_ITEM"}, {"sub", key}, {"data", {{"value", count}}}});
}

void Give(World& world, Changes& changes, const Goods& rewards) {
  // The way is asked before the key, because with a way the key isn't a thing to store.
  for (auto& [key, count, way] : rewards) {
    if (count <= 0) continue;
    if (way == offers) {
      // The count is in hours: 3 sets the end three hours from now, in place of any earlier end
      // for this key.
      changes.Set(&ShopData::timePack, key, world.clock.Now() + count * M::Calendar::HOUR);
    } else if (way == bringsPet) {
      Adopt(changes, key);
    } else if (!way.empty()) {
      Draw(world, changes, way, key, count);
    } else if (key == experience) {
      Gain(world, changes, count);
    } else if (IsSingle(world, key)) {
      if (world.sheets.Find<ItemAssetData>(key)->grade == "LEGEND")
        Announce(world, changes.player, {{"TYPE", "ITEM"}, {"KEY", key}});
      // One thing for each piece, so that 3 swords get three ids.
      for (int64_t i = 0; i < count; ++i) AddThing(changes, NewThing(key));
    } else {
      Stack(changes, key, count);
      Carry(world, changes, key);
    }
  }
}

void Present(World& world, Changes& changes, const Goods& gifts) {
  if (gifts.empty()) return;
  // Giving comes first, so records that it makes itself, such as a new level, stand before the
  // window opens.
  Give(world, changes, gifts);
  changes.answer.Record({{"type", "REWARD_START"}});
  TellGain(changes.answer, gifts);
  changes.answer.Record({{"type", "REWARD_END"}});
}

void CheckRoom(const World& world, const Player& player, const Goods& goods) {
  const json::object& bag = player.Model("InventoryData");
  const json::object& stacks = bag.at("data").as_object();
  // Counts new slots: each single piece needs one, a stack only if its key isn't in the bag yet, a
  // currency none. Two swords, some GOLD and a first WOOD need 3.
  int64_t more = 0;
  for (auto& [key, count, way] : goods)
    if (IsSingle(world, key))
      more += count;
    else if (world.sheets.Find<ItemAssetData>(key) && !CurrencyField(key) && !stacks.contains(key))
      ++more;
  const int64_t plus = player.Get(&ShopData::history, "INVEN_SLOT").value;
  const int64_t most = world.sheets.Share<int>("INVEN_SLOT_MAX") + plus * world.sheets.Share<int>("INVEN_SLOT_PLUS");
  const auto used = static_cast<int64_t>(stacks.size() + player.Things().size());
  // The bag may already be too full, since Give doesn't look at room. Goods that need no new slot
  // are still let in then.
  if (more > 0 && used + more > most) throw Refusal{"BAG_FULL"};
}

void Heal(const World& world, Changes& changes, int by) {
  Player& player = changes.player;
  json::object& character = player.Character();
  const int hp = character.at("hp").to_number<int>();
  // Never beyond the top: with 80 of 100, a potion of 50 heals 20, and that is the number told. At
  // full health nothing is recorded.
  const int healed = std::min(by, character.at("mHP").to_number<int>() - hp);
  if (healed <= 0) return;
  character["hp"] = hp + healed;
  const json::object record{{"type", "ADD_HP"}, {"sender", player.id}, {"data", {{"value", healed}}}};
  changes.answer.Record(record);
  if (player.place) world.Tell(*player.place, {record}, &player);
}

}
