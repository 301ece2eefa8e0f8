/*
 * Sorts what the player owns into lists of rows by category and type, and answers questions about
 * it. Init empties the index and subscribes InventoryHandler, which turns each change into adding,
 * removing or rebuilding; these also keep the red dots and announce new single items. Rows that
 * leave the lists stay in savedInvenItemDataDic, so an item that returns gets its old row back.
 * Plain counts are read from the inventory itself, rows from the index. The deco functions do the
 * same listing on an index that the caller owns.
 */
#include "game/items/inventory/inventory_control.h"

#include <cstring>

#include "game/character/stats/effect_value_build_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/goods.h"
#include "game/data/data_control.h"
#include "game/data/effects/effect_value.h"
#include "game/data/item_index.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/grade.h"
#include "game/economy/shop/property_control.h"
#include "lib/ui/alarm_control.h"

using Control = InventoryControl;

constinit Control::Index Control::invenItemDataDic;
constinit Dict<std::string, Ptr<InvenItemData>> Control::savedInvenItemDataDic;
constinit Event<> Control::OnEquipedChanged;
constinit Event<const InvenItemData&> Control::OnNewThing;

namespace {

constexpr const char* RESTORE_ALARM = "INVENTORY/RESTORE";
bool isReset = false;  // everything is listed anew: nothing of it is news

// Until data is loaded an empty inventory takes its place, so look-ups find nothing instead of
// failing. It is never destroyed, so the reference holds to the end of the program.
const InventoryData& Mine() {
  static const InventoryData& none = *new InventoryData;
  return DataControl::MyLoadData ? *DataControl::MyLoadData->inventoryData : none;
}

// A stack has the empty id. Find relies on this: an empty id matches stacks, any other just the
// one single item.
std::string IdOf(const InvenItemData& row) { return row.changeableItemData ? row.changeableItemData->id : ""; }

Ptr<InvenItemData> Find(const Control::Index& index, const std::string& list, const std::string& key,
                        const std::string& id) {
  if (const auto* rows = index.Find(list))
    for (auto& row : *rows)
      if (row->key == key && IdOf(*row) == id) return row;
  return nullptr;
}
void AddTo(Control::Rows& rows, const Ptr<InvenItemData>& row) {
  if (std::find(rows.begin(), rows.end(), row) == rows.end()) rows.push_back(row);
}
// An item of category EQUIP and type WEAPON stands in both lists; if the two names are equal it
// goes in once. Whoever walks the whole index may therefore meet a row twice.
void Enlist(Control::Index& index, const ItemAssetData& item, const Ptr<InvenItemData>& row) {
  AddTo(index[item.category], row);
  if (item.type != item.category) AddTo(index[item.type], row);
}
void Delist(Control::Index& index, const ItemAssetData& item, const Ptr<InvenItemData>& row) {
  for (auto& list : {item.category, item.type})
    if (auto* rows = index.Find(list)) std::erase(*rows, row);
}

bool IsShared(const Control::Tags& one, const Control::Tags& other) {
  return std::any_of(one.begin(), one.end(),
                     [&](auto& tag) { return std::find(other.begin(), other.end(), tag) != other.end(); });
}

}

// ---------------------------------------------------------------- the index

void Control::Init() {
  // MyLoadData has to be there already, as it is used unchecked below.
  invenItemDataDic.clear();
  savedInvenItemDataDic.clear();
  DataControl::MyLoadData->inventoryData->SubscribeFirstOnlyOne(&InventoryHandler);
}

void Control::InventoryHandler(RefreshableData<>&, const Events& events) {
  const InventoryData& mine = Mine();
  for (auto& event : events) {
    const bool isStack = event.field == "data", isSingle = event.field == "changeableItemDic";
    Quietly("InventoryControl", [&] {  // one that can't be listed costs only itself
      if (event.field == "broken") AlarmControl::AddAlarm(RESTORE_ALARM, true);
      // A wholesale change with no field named, or of either dictionary, rebuilds the lists of
      // both, since they share one index. Other fields don't touch it.
      if (event.type == REFRESH_TYPE::ALL) {
        if (event.field.empty() || isStack || isSingle) ResetClassificationStackAndChangeableItem(mine);
      } else if (isStack) {
        // The count comes from the inventory, not from the event, so several events for one key in
        // a batch all lead to the final count.
        const int count = mine.GetValue(event.key);
        if (count > 0)
          AddClassification(event.key, count);
        else
          RemoveClassification(event.key);
      } else if (isSingle) {
        // Once a single item is gone the inventory can't tell its key any more, and the lists are
        // found by key. The record carried by the event supplies it; without that, nothing is
        // delisted.
        const auto item = mine.GetChangeableItemData(event.key);
        const auto* gone = event.As<ChangeableItemData>();
        if (item)
          AddClassification(item);
        else if (gone)
          RemoveClassification(gone->key, event.key);
      }
    });
  }
}

void Control::AddClassification(const std::string& key, int value) {
  const auto item = ItemAssetData::GetData(key);
  if (!item) return;
  auto row = Find(invenItemDataDic, item->category, key, {});
  // New means not listed at the moment: a stack that was used up and is gained again gets its red
  // dot again.
  const bool isNew = !row;
  if (isNew) {
    // The saved row is used again, so a cell that kept showing it at 0 comes back to life. Stacks
    // are saved by key, single items by id.
    auto& saved = savedInvenItemDataDic[key];
    if (!saved) saved = Make<InvenItemData>(key, value);
    row = saved;
  }
  Enlist(invenItemDataDic, *item, row);
  if (isNew && !isReset) AlarmControl::AddAlarm(row->AlarmKey(), true);
  // Set after listing and before Refresh, so listeners find both the row in its lists and the new
  // count.
  row->value = value;
  row->Refresh();
}

void Control::AddClassification(const Ptr<ChangeableItemData>& record) {
  const auto item = ItemAssetData::GetData(record->key);
  if (!item) return;
  auto row = Find(invenItemDataDic, item->category, record->key, record->id);
  const bool isNew = !row;
  // Unlike a stack, the row is given its record even if it is already listed: an update may bring
  // another object, and the ability lines must follow it.
  auto& saved = savedInvenItemDataDic[record->id];
  if (!saved) saved = Make<InvenItemData>(record);
  (row = saved)->SetChangeableItemData(record);
  Enlist(invenItemDataDic, *item, row);
  if (isNew && !isReset) AlarmControl::AddAlarm(row->AlarmKey(), true);
  // Runs before Refresh and OnNewThing, so their listeners come after the effects are built.
  // MyMinoData has to be loaded by then.
  EffectValueBuildControl::BuildChangeableItemEffect(*DataControl::MyMinoData, *record);
  row->value = 1;
  row->Refresh();
  if (isNew && !isReset) OnNewThing(*row);
}

// Takes the row off the lists but not out of savedInvenItemDataDic. Its value of 0 makes IsRemoved
// true for cells that still hold it. An item that isn't listed is passed over, alarm included.
void Control::RemoveClassification(const std::string& key, const std::string& id) {
  const auto item = ItemAssetData::GetData(key);
  const auto row = item ? Find(invenItemDataDic, item->category, key, id) : nullptr;
  if (!row) return;
  row->value = 0;
  if (id.empty()) row->Refresh();  // a stack is still listed, a single thing isn't
  Delist(invenItemDataDic, *item, row);
  AlarmControl::RemoveAlarm(row->AlarmKey(), true);
  if (!id.empty()) row->Refresh();
}

void Control::ResetClassificationStackAndChangeableItem(const InventoryData& mine) {
  // The destructor lowers the flag however the function is left; if it stayed up, later items
  // would get no red dot and no OnNewThing.
  struct Resetting {
    Resetting() { isReset = true; }
    ~Resetting() { isReset = false; }
  } resetting;
  for (auto& [key, row] : savedInvenItemDataDic) row->value = 0;  // those that are held get theirs below
  invenItemDataDic.clear();
  // Each entry is guarded on its own, so one that throws doesn't keep the rest from being listed.
  for (auto& [key, count] : mine.data) Quietly("InventoryControl", [&] { AddClassification(key, count); });
  for (auto& [id, item] : mine.changeableItemDic)
    if (item) Quietly("InventoryControl", [&] { AddClassification(item); });
  // Checks the red dots against what is owned now. What follows the prefix is what AlarmKey put
  // there: an id for a single item, a key for a stack. The first letter tells them apart, so ids
  // have to start with "i" and the keys of stacks must not.
  AlarmControl::CheckAndRemoveAlarm({ITEM_ALARM_PATH, [](const std::string& path) {
                                       const std::string item = path.substr(std::strlen(ITEM_ALARM_PATH));
                                       return item.starts_with('i') ? bool(GetChangeableItem(item))
                                                                    : GetItemCount(item) > 0;
                                     }});
}

void Control::ResetClassificationDecoItem(Index& index, const List<Ptr<DecoItemData>>& all) {
  index.clear();
  for (auto& deco : all) AddClassificationDecoItem(index, deco);
}
void Control::AddClassificationDecoItem(Index& index, const Ptr<DecoItemData>& deco) {
  const auto item = ItemAssetData::GetData(deco->key);
  if (!item) return;
  // A deco already listed keeps its row, so cells that hold it stay attached. Nothing is saved
  // here as it is for the bag: one that is removed and comes back gets a new row. There is no
  // alarm and no OnNewThing either.
  auto row = Find(index, item->category, deco->key, deco->id);
  if (row)
    row->changeableItemData = deco;
  else
    row = Make<InvenItemData>(deco);
  Enlist(index, *item, row);
  row->value = 1;
  row->Refresh();
}
void Control::RemoveClassificationDecoItem(Index& index, const Ptr<DecoItemData>& deco) {
  const auto item = deco ? ItemAssetData::GetData(deco->key) : nullptr;
  const auto row = item ? Find(index, item->category, deco->key, deco->id) : nullptr;
  if (!row) return;
  // Listeners hear of it while the row is still listed, but its value is already 0.
  row->value = 0;
  row->Refresh();
  Delist(index, *item, row);
}

// ---------------------------------------------------------------- look-ups

int Control::GetItemCount(const std::string& key) { return Mine().GetValue(key); }
Ptr<ChangeableItemData> Control::GetChangeableItem(const std::string& id) { return Mine().GetChangeableItemData(id); }

// Gives a row even for what isn't owned: one with count 0 is made and saved under the key.
// AddClassification later fills that same row for a stack, so a cell bound early sees the first
// one arrive. For single items of one key, whichever is met first is returned.
Ptr<InvenItemData> Control::GetInvenItemData(const std::string& key) {
  for (auto& [list, rows] : invenItemDataDic)
    for (auto& row : rows)
      if (row->key == key) return row;
  auto& saved = savedInvenItemDataDic[key];
  if (!saved) saved = Make<InvenItemData>(key, 0);
  return saved;
}
Ptr<InvenItemData> Control::GetInvenItemDataWithID(const std::string& id) {
  for (auto& [list, rows] : invenItemDataDic)
    for (auto& row : rows)
      if (row->changeableItemData && row->changeableItemData->id == id) return row;
  return nullptr;
}

Control::Rows Control::GetItemWithKey(const std::string& key) {
  Rows found;
  const auto item = key.empty() ? nullptr : ItemAssetData::GetData(key);
  // The category's list holds every row of the key just once, so there is no need to search the
  // others.
  const Rows* rows = item ? invenItemDataDic.Find(item->category) : nullptr;
  if (rows)
    std::copy_if(rows->begin(), rows->end(), std::back_inserter(found), [&](auto& row) { return row->key == key; });
  return found;
}
// The whole index is walked, where a row may stand under category and type; AddTo drops the second
// sighting.
Control::Rows Control::GetItemWithTag(const Tags& tags) {
  Rows found;
  for (auto& [list, rows] : invenItemDataDic)
    for (auto& row : rows)
      if (HasTag(row->key, tags)) AddTo(found, row);
  return found;
}
// These need not be owned, so they come from the sheet. The rows are made anew with count 1 on
// each call and enter neither the index nor the saved ones.
Control::Rows Control::GetUnlimitItemWithTag(const Tags& tags) {
  Rows found;
  for (const auto& [key, item] : ItemAssetData::dataDic)
    if (item->category == UNLIMIT && HasTag(key, tags)) found.push_back(Make<InvenItemData>(key, 1));
  return found;
}
// One tag in common is enough. An item without tags, or an empty request, matches nothing.
bool Control::HasTag(const std::string& key, const Tags& tags) {
  const Tags* own = ItemIndex::ItemTagDic.Find(key);
  return own && IsShared(*own, tags);
}
bool Control::HasUseableItemWithTag(const Tags& tags) { return !GetItemWithTag(tags).empty(); }

// The order matters: GetItemType calls a property STACKABLE, so properties must be caught before
// it. Single items are counted by rows, so three swords of one key make 3. An unknown key falls
// through to the plain count.
bool Control::HasItem(const std::string& key, int count) {
  const auto item = ItemAssetData::GetData(key);
  if (item && item->category == UNLIMIT) return true;
  if (item && item->type == PROPERTY) return PropertyControl::GetProperty(key) >= count;
  if (item && GetItemType(*item) != ITEM_SAVE_TYPE::STACKABLE)
    return static_cast<int>(GetItemWithKey(key).size()) >= count;
  return GetItemCount(key) >= count;
}
// An empty list of demands is met.
bool Control::HasItems(const Dict<std::string, int>& items) {
  return std::all_of(items.begin(), items.end(), [](auto& item) { return HasItem(item.first, item.second); });
}

// The first item met that adds health sets the kind, and only others of its type follow. If that
// one is of type POTION, a healing item of type FOOD is left out.
List<std::string> Control::Potions() {
  List<std::string> keys;
  std::string kind;
  for (auto [key, item] : ItemAssetData::dataDic) {
    if (GetItemAbilityValueFromAssetData(key, "ADD_HP") <= 0) continue;
    if (keys.empty()) kind = item->type;
    if (item->type == kind) keys.push_back(key);
  }
  return keys;
}
// The first ability of the type counts. 0 may mean an unknown key, no such ability or a value of
// 0.
int Control::GetItemAbilityValueFromAssetData(const std::string& key, std::string_view abilityType) {
  if (const auto item = ItemAssetData::GetData(key))
    for (auto& ability : item->ability)
      if (ability.type == abilityType) return ability.value;
  return 0;
}
// A stack has only what its sheet says; a single item is read from its lines, which include the
// additions.
float Control::GetItemAbilityValue(const InvenItemData& row, std::string_view abilityType) {
  if (row.itemType == ITEM_SAVE_TYPE::STACKABLE)
    return static_cast<float>(GetItemAbilityValueFromAssetData(row.key, abilityType));
  for (auto& ability : row.abilityDataList)
    if (ability.key == abilityType) return ability.value;
  return 0;
}

// Goes by category alone and never answers PROPERTY, so callers have to test for that themselves.
ITEM_SAVE_TYPE Control::GetItemType(const ItemAssetData& item) {
  return item.category == "EQUIP"  ? ITEM_SAVE_TYPE::EQUIP
         : item.category == "DECO" ? ITEM_SAVE_TYPE::CHANGEABLE
                                   : ITEM_SAVE_TYPE::STACKABLE;
}

int Control::GetMaxSlot() {
  // Without shop data or a purchase only the base size remains; 2 purchases add INVEN_SLOT_PLUS
  // twice.
  const KeyValueData* bought = DataControl::shopData ? DataControl::shopData->history.Find("INVEN_SLOT") : nullptr;
  return ConfigManager::INVEN_SLOT_MAX + (bought ? bought->value : 0) * ConfigManager::INVEN_SLOT_PLUS;
}
int Control::GetUseSlot() { return Mine().GetTotalItemCount(); }

// ---------------------------------------------------------------- order

int Control::SlotOrder(const std::string& type) {
  const auto& order = SORT_ORDER_FROM_TYPE;
  const auto place = std::find(std::begin(order), std::end(order), type);
  // A type missing from the order gets -1 and so comes before the known ones when sorted.
  return place == std::end(order) ? -1 : static_cast<int>(place - std::begin(order));
}

Control::Rows Control::GetSortedItemList(const std::string& category) {
  const Rows* rows = invenItemDataDic.Find(category);
  if (!rows) return {};
  using Place = std::tuple<bool, int, bool, int>;
  std::multimap<Place, Ptr<InvenItemData>> placed;  // equal ones stay as they lie
  for (auto& row : *rows) {
    // Can be read unchecked, because rows are only listed once their sheet entry was found.
    const ItemAssetData& item = *row->itemAssetData();
    const int grade = static_cast<int>(GradeNamed(item.grade));
    // Smaller places come first, and false is less than true. In EQUIP, worn gear of grade 1 is
    // (false, -1) and precedes unworn gear of grade 4 at (true, -4), which precedes grade 2 at
    // (true, -2). In ITEM, boxes lead within a grade; SlotOrder settles the rest.
    placed.emplace(Place(category == "EQUIP" && !row->IsEquip(), -grade, category == "ITEM" && item.type != "BOX",
                         SlotOrder(item.type)),
                   row);
  }
  Rows sorted;
  for (auto& [place, row] : placed) sorted.push_back(row);
  return sorted;
}

// ---------------------------------------------------------------- what a single thing can do

namespace {

using Ability = InvenItemData::AbilityData;

// A set effect carries its stat inside sub, which has to be parsed; for others sub is the finer
// name and type the fallback.
std::string KeyOf(const KeyValueData& ability) {
  if (ability.type == KeyValueData::SET_EFFECT) return EffectValueControl::GetEffectKey(ability.sub);
  return ability.sub.empty() ? ability.type : ability.sub;
}
Ability LineOf(const KeyValueData& ability) {
  return {KeyOf(ability), EffectValueControl::GetAbilityValue(ability), ability, {}};
}
// Set effects are compared by parsed stat and method, so their texts may differ. Factors stay on
// separate lines because adding 1.2 and 1.3 would give 2.5, not their joint effect. A set effect
// and any other kind differ in type and never match.
bool IsSummed(const KeyValueData& one, const KeyValueData& other) {  // two factors never are
  if (one.type != KeyValueData::SET_EFFECT || other.type != KeyValueData::SET_EFFECT)
    return one.type == other.type && KeyOf(one) == KeyOf(other);
  const auto first = EffectValueControl::Parse(one.sub, {}), second = EffectValueControl::Parse(other.sub, {});
  return first.type == second.type && first.method == second.method && first.method != EFFECT_METHOD::MUL;
}

}

// The sheet's lines come first so that additions can join them. With attack 10 in the sheet and
// additions of attack 5, defence 3 and defence 2, the lines are attack 15 and defence 5: the first
// defence opens its own line and the second joins it. The list of additions holds only those that
// joined, here 5 and 2. An ability that fails is skipped alone.
List<Ability> Control::GenerateAbilityData(const ChangeableItemData& record, const ItemAssetData& item) {
  List<Ability> lines;
  for (auto& ability : item.ability) Quietly(item.key, [&] { lines.push_back(LineOf(ability)); });
  for (auto& [group, added] : record.addition)
    for (auto& ability : added)
      Quietly(item.key, [&] {
        auto line =
            std::find_if(lines.begin(), lines.end(), [&](auto& line) { return IsSummed(line.keyValueData, ability); });
        if (line == lines.end()) return lines.push_back(LineOf(ability));
        line->value += EffectValueControl::GetAbilityValue(ability);
        line->additionKVDataList.push_back(ability);
      });
  return lines;
}
