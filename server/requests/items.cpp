// The bag and the forge.
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/grade.h"
#include "game/data/sheets/place_type.h"
#include "lib/core/util/number_text.h"
#include "server/economy/odds.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "server/requests/request.h"
#include "server/social/chat.h"

namespace server {

namespace {

// Equips, forges, spends and destroys what a player carries. ThingWith pairs the player's record
// of a single thing with its row in the sheets and throws when either is missing; a handler then
// alters the record and writes it back with Keep. Worn things stay in the bag, as slots hold just
// ids, so whatever removes a thing must see to it that no slot still names it: CheckSpare refuses
// a worn one, Forge takes it off. Checks come before Pay, draws of luck after it. A broken thing
// moves to a list of its own, from which Restore may bring it back.
constexpr auto things = &InventoryData::changeableItemDic, broken = &InventoryData::broken;
constexpr const char* ring = "RING";

// ---------------------------------------------------------------- what is there

struct Thing {  // a single one
  // The player's own one: level, lock, skin and additions.
  M::Ptr<ChangeableItemData> record;
  // What holds for the kind, found by the record's key: type, category, grade and abilities.
  M::Ptr<ItemAssetData> row;
};
Thing ThingWith(const Request& request, const std::string& id, decltype(things) where = things) {
  const auto record = request.player.Get(where, id);
  if (!record) throw Refusal{"NOT_ENOUGH_ITEM"};
  const auto row = request.world.sheets.Find<ItemAssetData>(record->key);
  if (!row) throw Refusal{"NOT_FOUND_DATA"};
  record->id = id;  // a damaged one would be kept as another thing
  return {record, row};
}
// Saves under the id ThingWith wrote into the record; for a thing from the broken list that makes
// a new entry in the bag.
void Keep(Request& request, const Thing& thing) { request.changes.Set(things, thing.record->id, *thing.record); }

// Ties a material to its use: one meant for Restore is refused at the forge. Whether the player
// has it isn't looked at here.
M::Ptr<ItemAssetData> Material(const Request& request, const std::string& key, std::string_view type) {
  const auto row = request.world.sheets.Find<ItemAssetData>(key);
  if (!row || row->type != type) throw Refusal{"REQUIRE_MATERIAL_ITEM"};
  return row;
}
M::List<std::string> Different(M::List<std::string> ids) {
  // Sorts a copy, so the ids go back in the order asked for. {a, b, a} becomes {a, a, b}, unique
  // finds the pair, and the request is refused.
  M::List<std::string> sorted = ids;
  std::sort(sorted.begin(), sorted.end());
  if (ids.empty() || std::unique(sorted.begin(), sorted.end()) != sorted.end()) throw Refusal{"WRONG_ARGUMENT"};
  return ids;
}
int GoldFor(const Request& request, const char* prices, const Thing& thing) {
  return request.world.sheets.Share<M::Dict<std::string, int>>(prices).At(thing.row->grade);
}

// ---------------------------------------------------------------- what is worn

constexpr auto slots = &PresetData::equip;

}

std::string SlotOf(const Request& request, const std::string& id) {
  for (auto& [slot, worn] : request.player.Get(slots))
    if (worn == id) return slot;
  return {};
}

namespace {

void CheckSpare(const Request& request, const Thing& thing) {  // before it goes for good
  if (thing.record->l || !SlotOf(request, thing.record->id).empty()) throw Refusal{"LOCKED_ITEM"};
}

}

void UseUp(Request& request, const std::string& id, const std::string& key) {
  const Thing thing = ThingWith(request, id);
  // The caller names the kind it expects; without this check, the id of another thing would be
  // spent in its place.
  if (thing.record->key != key) throw Refusal{"WRONG_ARGUMENT"};
  CheckSpare(request, thing);
  request.changes.Remove(things, id);
}

namespace {

void TakeOff(Request& request, const std::string& id) {
  if (const std::string slot = SlotOf(request, id); !slot.empty()) request.changes.Remove(slots, slot);
}
bool HasSlot(const Request& request, const std::string& slot) {
  return std::ranges::count(request.world.sheets.Share<M::List<std::string>>("EQUIP_TYPE"), slot) > 0;
}
bool Fits(const Thing& thing, std::string_view slot) {
  if (thing.row->category != "EQUIP") return false;
  // Rings are the one type with two slots; any other type fits just the slot of its own name.
  return thing.row->type == ring ? slot == "RING1" || slot == "RING2" : slot == thing.row->type;
}
void PutOn(Request& request, const std::string& slot, const std::string& id) {
  if (SlotOf(request, id) == slot) return;
  // A ring that moves from RING1 to RING2 must leave RING1 first, or it would be worn twice. The
  // thing that was in the new slot stays in the bag.
  TakeOff(request, id);
  request.changes.Set(slots, slot, id);
}

std::string SlotForRing(const Request& request) {  // an empty one; else the weaker ring makes room
  const auto worth = [&](const char* slot) {
    const Thing worn = ThingWith(request, request.player.Get(slots, slot));
    // Tuples compare from the left: grade first, then level, then the number of additions. With
    // equal grades, level 2 in RING2 makes room before level 3 in RING1; a full tie gives RING1.
    return std::tuple(GradeNamed(worn.row->grade), worn.record->lv, worn.record->addition.size());
  };
  for (const char* slot : {"RING1", "RING2"})
    if (!request.player.Holds(slots, slot)) return slot;
  return worth("RING2") < worth("RING1") ? "RING2" : "RING1";
}
void Equip(Request& request) {  // an item's id
  const Thing thing = ThingWith(request, request.Text(0));
  const std::string slot = thing.row->type == ring ? SlotForRing(request) : thing.row->type;
  if (!Fits(thing, slot) || !HasSlot(request, slot)) throw Refusal{"WRONG_ARGUMENT"};
  // Something already worn stays where it is; otherwise a ring in RING1 would move to an empty
  // RING2.
  if (SlotOf(request, thing.record->id).empty()) PutOn(request, slot, thing.record->id);
}
void Equips(Request& request) {  // ids by slot; slots that nobody has are skipped
  for (auto& [slot, id] : request.Named(0)) {
    if (!HasSlot(request, slot)) continue;
    if (!Fits(ThingWith(request, id), slot)) throw Refusal{"WRONG_ARGUMENT"};
    PutOn(request, slot, id);
  }
}
void UnEquip(Request& request) {  // a slot
  const std::string slot = request.Text(0);
  if (!request.player.Holds(slots, slot)) throw Refusal{"NOT_ENOUGH_ITEM"};
  request.changes.Remove(slots, slot);
}
void Lock(Request& request) {  // id, on; the client sets it by itself
  const Thing thing = ThingWith(request, request.Text(0));
  thing.record->l = request.On(1);
  request.player.Set(things, thing.record->id, *thing.record);
}
void SetSkin(Request& request) {  // id, whose look; null: its own
  const Thing thing = ThingWith(request, request.Text(0));
  const std::string skin = request.Text(1);
  const auto hasIt = [&](auto& one) { return TextIn(one.value().as_object(), "key") == skin; };
  if (!skin.empty() && !CountOf(request.player, skin) && std::ranges::none_of(request.player.Things(), hasIt))
    throw Refusal{"NOT_ENOUGH_ITEM"};
  thing.record->skin = skin;
  Keep(request, thing);
}

// ---------------------------------------------------------------- what is used up

void Use(Request& request) {  // key, how many
  UseThings(request, request.Text(0), request.Whole(1));
}
void AddTime(Request& request, const std::string& region, int64_t ms) {  // for whoever is there at once
  Place* here = request.player.place;
  const bool isThere = here && here->map->type == PLACE_TYPE::TIME && here->map->region == region;
  // Time already used is settled first, then the new time is added to what is left, then the stay
  // is limited anew. The sum is built on the stored balance, so SpendTime can't come after it.
  if (isThere) request.world.SpendTime(request.player, *here);
  request.changes.Set(&LoadData::time, region, request.player.Get(&LoadData::time, region) + ms);
  if (isThere) request.world.LimitStay(request.player);
}

int HealthIn(const Request& request, const ItemAssetData& row, const M::KeyValueData& ability) {
  if (row.type != "POTION") return ability.value;  // a potion gives what this player has raised it to
  return StatsOf(request.player, request.world.sheets, request.world.clock.Now()).Whole("P_HP");
}

// What only heals isn't taken in vain: no more than the wound needs.
int PiecesNeeded(const Request& request, const ItemAssetData& row, int count) {
  // Adds up what one piece heals. An item that does anything besides healing leaves the loop with
  // the full count, and the checks below for death and wounds don't apply to it.
  int heals = 0;
  for (auto& ability : row.ability) {
    if (ability.type != "ADD_HP") return count;
    heals += HealthIn(request, row, ability);
  }
  if (request.player.IsDead()) throw Refusal{"FALL_DOWN"};
  const int missing = request.player.MostHealth() - request.player.Health();
  if (missing <= 0) throw Refusal{"NOT_HURT"};
  // Rounds up: with 250 missing and 100 a piece, (250 + 99) / 100 gives 3, so 3 of 5 are used. The
  // max keeps the division from dividing by 0.
  return std::min(count, (missing + heals - 1) / std::max(heals, 1));
}

}

void UseThings(Request& request, const std::string& key, int count) {
  const auto row = request.world.sheets.Find<ItemAssetData>(key);
  if (!row || IsSingle(request.world, key) || row->ability.empty() || row->category != "ITEM")
    throw Refusal{"WRONG_ARGUMENT"};
  // Lowered before Pay, so pieces that the wound doesn't need stay in the bag.
  count = PiecesNeeded(request, *row, count);
  Pay(request.world, request.changes, {{key, count}});
  Goods gifts;
  for (auto& ability : row->ability) {
    const int64_t amount = int64_t{ability.value} * count;
    if (ability.type == "ADD_HP") Heal(request.world, request.changes, HealthIn(request, *row, ability) * count);
    if (ability.type == "ADD_ITEM") gifts.push_back({ability.sub, amount});
    if (ability.type == "GACHA" || ability.type == "GACHA_NONSALE")
      for (auto& good : DrawGacha(request.world, ability.sub, count)) gifts.push_back(good);
    if (ability.type == "ADD_TIME") AddTime(request, ability.sub, amount);
  }
  Present(request.world, request.changes, gifts);
}

namespace {

void Dismantle(Request& request) {  // ids
  int wood = 0;
  const auto ids = Different(request.Texts(0));
  for (auto& id : ids) {
    const Thing thing = ThingWith(request, id);
    CheckSpare(request, thing);
    request.changes.Remove(things, id);
    // A thing of level 0 gives 1 wood, one of level 3 gives 4.
    wood += thing.record->lv + 1;
  }
  Present(request.world, request.changes, {{"WOOD", wood}});
  Happened(request.world, request.changes, "DISMANTLE", {}, static_cast<int>(ids.size()));
}

void Offer(Request& request) {  // {thing: n} of stacks, ids of single ones: for a quest that asks for them
  const auto stacks = request.Counts(0);
  // The count to check holds stacks and single things together, while stacks alone are paid:
  // singles go by id further down. {A: 2} and two single Bs make {A: 2, B: 2}.
  M::Dict<std::string, int> offered = stacks;
  // Different refuses an empty list, which is allowed here; a repeated id would be counted twice.
  const auto ids = request.Texts(1).empty() ? M::List<std::string>() : Different(request.Texts(1));
  for (auto& id : ids) {
    const Thing thing = ThingWith(request, id);
    CheckSpare(request, thing);
    ++offered[thing.record->key];
  }
  if (offered.empty()) throw Refusal{"ITEM_SELECT_EMPTY"};
  for (auto& [key, count] : offered)
    if (count < 1 || count > StillCounted(request.world, request.player, "QUEST_OFFER", {{"ITEM_KEY", key}}))
      throw Refusal{"ITEM_SELECT_OVER"};
  Pay(request.world, request.changes, stacks);
  for (auto& id : ids) request.changes.Remove(things, id);
  for (auto& [key, count] : offered)
    Happened(request.world, request.changes, "QUEST_OFFER", {{"ITEM_KEY", key}}, count);
}

// ---------------------------------------------------------------- the forge

constexpr int newsworthyLevel = 7;  // everybody hears of it

std::string Forge(Request& request, const Thing& thing, const std::string& material) {
  ChangeableItemData& record = *thing.record;
  // Rows are named by material, present level and outcome, as in X_3_UP for a material X at level
  // 3; a missing row means no chance.
  const auto chance = [&](const char* outcome) {
    const auto row = request.world.sheets.Find<OddsAssetData>(material + "_" + std::to_string(record.lv) + outcome);
    return row ? row->frequency : 0;
  };
  const double draw = request.world.luck.Share() * 100;
  // Both are read before the level rises, since the name of the row depends on it.
  const int up = chance("_UP"), breaks = chance("_BREAK");
  // One draw decides among three: with up 30 and breaks 10, 25 is UP, 35 is BREAK and 40 or more
  // is KEEP.
  if (draw < up) {
    ++record.lv;
    Keep(request, thing);
    Happened(request.world, request.changes, "REINFORCE", {{"KEY", record.key}}, 1);
    // Equality, so it is told on reaching 7 and not again at 8.
    if (record.lv == newsworthyLevel)
      Announce(request.world, request.player, {{"TYPE", "REINFORCE"}, {"KEY", record.key}, {"LV", record.lv}});
    return "UP";
  }
  if (draw >= up + breaks) return "KEEP";
  // Otherwise the slot would go on naming a thing that is no longer in the bag.
  TakeOff(request, record.id);
  request.changes.Remove(things, record.id);
  request.changes.Set(broken, record.id, record);
  return "BREAK";
}
json::object ForgeAll(Request& request, const M::List<std::string>& ids, const std::string& material) {
  Material(request, material, "REINFORCE");
  const int highest = request.Limit("REINFORCE_MAX");
  M::List<Thing> all;
  Goods costs{{material, static_cast<int64_t>(ids.size())}};
  for (auto& id : ids) {
    all.push_back(ThingWith(request, id));
    if (all.back().row->category != "EQUIP") throw Refusal{"REQUIRE_EQUIP_ITEM"};
    if (all.back().record->lv >= highest) throw Refusal{"REINFORCE_MAX"};
    costs.push_back({"GOLD", GoldFor(request, "REINFORCE_GOLD", all.back())});
  }
  // Paid once, after the loop has passed the whole list: one unfit thing refuses the batch before
  // any is forged.
  Pay(request.world, request.changes, costs);
  json::object results;
  for (auto& thing : all) results[thing.record->id] = Forge(request, thing, material);
  return results;
}
void Reinforce(Request& request) {  // id, material
  const std::string id = request.Text(0);
  request.answer.data = ForgeAll(request, {id}, request.Text(1)).at(id);
}
void ReinforceMulti(Request& request) {  // ids, material
  const auto ids = Different(request.Texts(0));
  if (ids.size() > static_cast<size_t>(request.Limit("REINFORCE_MULTI_MAX"))) throw Refusal{"WRONG_ARGUMENT"};
  request.answer.data = ForgeAll(request, ids, request.Text(1));
}

void Restore(Request& request) {  // id, material
  const Thing thing = ThingWith(request, request.Text(0), broken);
  const std::string material = Material(request, request.Text(1), "RESTORE")->key;
  // Paid before the draw, so a failure costs the material too; the thing stays among the broken
  // and can be tried again.
  Pay(request.world, request.changes, {{material, 1}});
  const std::string result = DrawResult(request.world, material);
  request.answer.data = json::string(result);
  if (result != "SUCCESS") return;
  Keep(request, thing);
  request.changes.Remove(broken, thing.record->id);
}

void Enchant(Request& request) {  // id, material
  const Thing thing = ThingWith(request, request.Text(0));
  const std::string material = Material(request, request.Text(1), "ENCHANT")->key;
  const auto kinds = request.world.sheets.Share<M::Dict<std::string, std::string>>("ENCHANT_TYPE");
  const std::string* kind = kinds.Find(thing.row->type);
  if (!kind) throw Refusal{"REQUIRE_EQUIP_ITEM"};
  Pay(request.world, request.changes, {{material, 1}, {"GOLD", GoldFor(request, "ENCHANT_GOLD", thing)}});
  // The material isn't part of the table's name: kind and grade alone choose it.
  const std::string effect = DrawResult(request.world, "ENCHANT_" + *kind + "_" + thing.row->grade);
  // Replaces the whole entry: a thing carries one enchantment, and a new one wipes out the old.
  thing.record->addition["ENCHANT"] = {{std::string(M::KeyValueData::SET_EFFECT), effect}};
  Keep(request, thing);
  Happened(request.world, request.changes, "ENCHANT", {{"KEY", thing.record->key}}, 1);
}

void Merge(Request& request) {  // the first one's slot, if it is worn; the one that stays, the one that goes
  const Thing main = ThingWith(request, request.Text(1));
  const Thing sub = ThingWith(request, request.Text(2));
  if (main.record->id == sub.record->id || main.record->key != sub.record->key) throw Refusal{"WRONG_ARGUMENT"};
  // Just the one that goes must be unlocked and unworn; the one that stays may be worn.
  CheckSpare(request, sub);
  auto& skills = main.record->addition["MERGE"];
  M::Dict<std::string, int> merged;
  // Empties the stored list while reading it into a lookup by skill; the loop below builds it
  // anew.
  for (auto& skill : std::exchange(skills, {})) merged[skill.sub] = skill.value;
  bool hasGrown = false;
  for (auto& ability : main.row->ability) {
    if (ability.type != "SET_SKILL") continue;
    const auto skill = request.world.sheets.Find<SkillAssetData>(ability.sub);
    int& more = merged[ability.sub];
    // The kind's own value plus the bonus may reach the size of frequency: with 1 + 3 and a size
    // of 5 the bonus becomes 4, and 1 + 4 stops.
    if (skill && ability.value + more < static_cast<int>(skill->frequency.size())) {
      ++more;
      hasGrown = true;
    }
    // A skill at its limit keeps the bonus it had; one without a bonus isn't stored.
    if (more) skills.push_back({ability.type, ability.sub, more});
  }
  if (!hasGrown) throw Refusal{"MAX_LEVEL"};
  Keep(request, main);
  request.changes.Remove(things, sub.record->id);
  request.answer.data = main.record->key;
}

void Nothing(Request&) {}  // no screen asks for it

}

std::span<const Address> ItemRequests() {
  // Merge is declared with a first key that its handler doesn't read, which is why its ids sit at
  // 1 and 2.
  static constexpr Address all[] = {{"Item.Equip", Equip, {aThing}},
                                    {"Item.Equips", Equips, {ByName(aKey)}},
                                    {"Item.UnEquip", UnEquip, {aKey}},
                                    {"Item.Use", Use, {aKey, UpTo("ITEM_USE_MAX")}},
                                    {"Item.UseWithTarget", Nothing, {aKey, aWhole, aKey}},
                                    {"Item.Dismantle", Dismantle, {Some(aThing)}},
                                    {"Item.Lock", Lock, {aThing, aFlag}},
                                    {"Item.Offer", Offer, {ByName(aWhole), Some(aThing)}},
                                    {"Item.SetSkin", SetSkin, {aThing, Maybe(aKey)}},
                                    {"Item.Reinforce", Reinforce, {aThing, aKey}},
                                    {"Item.ReinforceMulti", ReinforceMulti, {Some(aThing), aKey}},
                                    {"Item.Restore", Restore, {aKey, aKey}},
                                    {"Item.Enchant", Enchant, {aThing, aKey}},
                                    {"Item.Merge", Merge, {aKey, aThing, aThing}},
                                    {"Island.Process", Nothing, {aKey, aNumber, ByName(aWhole)}},
                                    {"Exploration.Process", Nothing, {aKey, aNumber, ByName(aWhole)}}};
  return all;
}

}
