/*
 * Answers what a character wears, ranks the gear in the bag and sends the requests that change it.
 * The look-ups go through the preset, which maps slots to item ids, and the ranking reads the rows
 * that InventoryControl lists under EQUIP. The requests leave local data alone except for Lock,
 * which updates its item once the response is a success. Callers get the response whether it
 * succeeded or not.
 */
#include "game/items/inventory/equip_control.h"

#include "engine/sound/sound.h"
#include "game/data/data_control.h"
#include "game/data/effects/effect_value.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/grade.h"
#include "lib/net/request.h"

std::string EquipControl::SelectedItemType;
constinit Ptr<InvenItemData> EquipControl::SelectedItemData;

void EquipControl::Dispose() { SelectedItemData = nullptr; }

bool EquipControl::IsEquippedItem(const MinoData& mino, const std::string& itemID) {
  for (auto& [slot, id] : mino.preset->equip)
    if (id == itemID) return true;
  return false;
}
bool EquipControl::IsEquippedItem(const std::string& itemID) { return !GetEquipedType(itemID).empty(); }
std::string EquipControl::GetEquipedType(const std::string& itemID) {
  // Before my character is loaded nothing counts as worn, so callers get the same empty slot as
  // for an item in the bag.
  if (!DataControl::MyMinoData) return {};
  for (auto& [slot, id] : DataControl::MyMinoData->preset->equip)
    if (id == itemID) return slot;
  return {};
}
Ptr<InvenItemData> EquipControl::GetEquipedItemData(const std::string& itemType) {
  return DataControl::MyMinoData ? GetEquipedItemData(*DataControl::MyMinoData, itemType) : nullptr;
}
Ptr<InvenItemData> EquipControl::GetEquipedItemData(const MinoData& mino, const std::string& itemType) {
  // The preset holds only ids, so the row has to come from my own bag, even when the character is
  // someone else's.
  const std::string* id = mino.preset->equip.Find(itemType);
  return id ? InventoryControl::GetInvenItemDataWithID(*id) : nullptr;
}

namespace {

// One piece of gear, made ready for ranking. The tuple compares from left to right: grade beats
// level, and being worn only settles a tie in both, so an equal piece doesn't push out the one in
// use.
struct Piece {
  Ptr<InvenItemData> row;
  std::tuple<GRADE, int, bool> worth;  // grade, level, whether it is worn
  Dict<std::string, float> gives;      // of each stat and skill

  // The row needs both a sheet entry and a single item's record, as they are read unchecked.
  explicit Piece(const Ptr<InvenItemData>& row)
      : row(row), worth(GradeNamed(row->itemAssetData()->grade), row->changeableItemData->lv, row->IsEquip()) {
    // The method is part of the name, so an added and a multiplied bonus to one stat stay apart.
    // Effects with the same stat and method add up: 5 and 3 give 8.
    for (auto& [stat, effects] : row->changeableItemData->GetEffectDataMap())
      for (auto& effect : effects) gives[stat + std::string(NameOf(effect.method))] += effect.value;
    for (auto& [skill, level] : row->changeableItemData->GetSkillMap()) gives[skill] += level;
  }
  // Subtracts the other's gifts from its own. Attack 10 and defence 5 against attack 8 leaves 2
  // and 5, which outdoes it; if the other also had 1 health, that would leave -1 and fail. Two
  // equal pieces leave only zeros, so neither outdoes the other.
  bool Outdoes(const Piece& other) const {  // also a rarer one: more of something, less of nothing
    Dict<std::string, float> more = gives;
    for (auto& [what, value] : other.gives) more[what] -= value;
    return std::ranges::any_of(more, [](auto& one) { return one.second > 0; }) &&
           std::ranges::none_of(more, [](auto& one) { return one.second < 0; });
  }
};

}

Dict<std::string, InventoryControl::Rows> EquipControl::GetTopEquipItemList() {
  Dict<std::string, List<Piece>> all;
  if (const auto* rows = InventoryControl::invenItemDataDic.Find("EQUIP"))
    for (auto& row : *rows) all[row->itemAssetData()->type].emplace_back(row);
  Dict<std::string, InventoryControl::Rows> byType;
  for (auto& [type, pieces] : all) {
    // Each round moves one piece from the pile to the list, so the list ends up with all pieces of
    // the type in order of rank, not just the top one.
    while (!pieces.empty()) {
      auto best = std::ranges::max_element(pieces, {}, &Piece::worth);
      // Starts from the highest worth, but a lower grade takes the lead if it outdoes the leader.
      // One pass is enough: whatever outdoes the new leader would have outdone the old one too.
      for (auto other = pieces.begin(); other != pieces.end(); ++other)
        if (other->Outdoes(*best)) best = other;
      // The row is copied out first, because erasing ends the life of the piece that best points
      // to.
      byType[type].push_back(best->row);
      pieces.erase(best);
    }
  }
  return byType;
}
Dict<std::string, std::string> EquipControl::GetBestEquipByCategory() {
  Dict<std::string, std::string> best;
  for (auto& [type, rows] : GetTopEquipItemList()) {
    // Gear knows one type of ring but there are two slots. With three rings the best two go to
    // RING1 and RING2; with one, RING2 gets no entry. A type is listed only if it has a piece, so
    // rows[0] exists.
    const bool isRing = type == "RING";
    best[isRing ? "RING1" : type] = rows[0]->changeableItemData->id;
    if (isRing && rows.size() > 1) best["RING2"] = rows[1]->changeableItemData->id;
  }
  return best;
}

namespace {

// Wraps a reply so that success is heard before the caller's own handling runs; a failure is
// passed on in silence.
EquipControl::Reply WithSound(EquipControl::Reply reply) {
  return [reply](JSONResponse& response) {
    if (response.IsSuccess()) Sound::Play("UI_EQUIP");
    reply(response);
  };
}

}

void EquipControl::Equips(const Dict<std::string, std::string>& equips, Reply reply) {
  Ask("Item.Equips", equips)->Send(WithSound(std::move(reply)));
}
void EquipControl::Equip(const std::string& itemID, Reply reply) {
  Ask("Item.Equip", itemID)->Send(WithSound(std::move(reply)));
}
void EquipControl::UnEquip(const std::string& itemType, Reply reply) {
  Ask("Item.UnEquip", itemType)->Send(WithSound(std::move(reply)));
}
// From here on replies are sent unwrapped: the equip sound belongs to putting on and taking off.
void EquipControl::Use(const std::string& itemID, int count, Reply reply) {
  Ask("Item.Use", itemID, count)->Send(std::move(reply));
}
void EquipControl::Dismantle(const IDs& itemIDs, Reply reply) {
  Ask("Item.Dismantle", itemIDs)->Send(std::move(reply));
}
void EquipControl::Reinforce(const std::string& equipID, const std::string& key, Reply reply) {
  Ask("Item.Reinforce", equipID, key)->Send(std::move(reply));
}
void EquipControl::ReinforceMulti(const IDs& equipIDs, const std::string& key, Reply reply) {
  Ask("Item.ReinforceMulti", equipIDs, key)->Send(std::move(reply));
}
void EquipControl::Restore(const std::string& equipID, const std::string& key, Reply reply) {
  Ask("Item.Restore", equipID, key)->Send(std::move(reply));
}
void EquipControl::Enchant(const std::string& equipID, const std::string& key, Reply reply) {
  Ask("Item.Enchant", equipID, key)->Send(std::move(reply));
}
// The row must not be null. For a row without a single item, nothing is sent and the reply isn't
// called.
void EquipControl::Lock(Ptr<InvenItemData> row, bool isLock, Reply reply) {
  const Ptr<ChangeableItemData> item = row->changeableItemData;
  if (!item) return;
  // The callback holds the row and the record it was sent for, so the flag lands on that very item
  // even if the row has been given another record meanwhile.
  Ask("Item.Lock", item->id, isLock)->Send([row, item, isLock, reply](JSONResponse& response) {
    if (response.IsSuccess()) {
      item->l = isLock;
      row->Refresh();
    }
    reply(response);
  });
}
