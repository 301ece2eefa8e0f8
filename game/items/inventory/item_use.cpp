// Things are used up, restyled and gained.
#include "game/battle/combat/battle_control.h"
#include "game/data/config/colors.h"
#include "game/data/data_control.h"
#include "game/data/records/chat_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/inventory/inventory_control.h"
#include "game/social/chat/chat_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/net/request.h"
#include "lib/ui/popups.h"

using Control = InventoryControl;

// In battle nothing is sent and the callback isn't called. Otherwise it hears of failure as well
// as success, unlike the callbacks of SetSkin and Enchant, which run on success alone.
void Control::UseItem(const std::string& key, int count, Callback<JSONResponse&> callback) {
  if (BattleControl::State.Current() == BattleControl::STATE::BATTLE) return Toast("CANNOT_USE_IN_BATTLE");
  Ask("Item.Use", key, count)->Send([=](JSONResponse& answer) {
    if (answer.IsSuccess()) ShowUseItemAbility(key, count);
    callback(answer);
  });
}
void Control::UseItemWithTarget(const std::string& key, int count, int64_t targetID) {
  Ask("Item.UseWithTarget", key, count, targetID)->Send();
}
void Control::SetSkin(const std::string& sourceID, const std::string& skinID, Callback<> callback) {
  // An empty id goes out as no value at all, not as an empty text.
  const auto skin = skinID.empty() ? std::nullopt : std::optional(skinID);
  Ask("Item.SetSkin", sourceID, skin)->Send([=](JSONResponse& answer) {
    if (answer.IsSuccess()) callback();
  });
}
void Control::Enchant(const std::string& itemID, Callback<> callback) {
  Ask("Item.Enchant", itemID)->Send([=](JSONResponse& answer) {
    if (answer.IsSuccess()) callback();
  });
}

void Control::ShowUseItemAbility(const std::string& key, int count) {
  const auto item = ItemAssetData::GetData(key);
  if (!item) return;
  for (auto& ability : item->ability)
    if (ability.type == "ADD_TIME")
      DisappearAlertUI::Create(Format(MLocaleManager::Get("ADD_TIME"), count * (ability.value / Calendar::MINUTE)));
}

// Writes a line into the system channel and leaves the inventory record alone. Currencies and
// unknown keys get no line, nor does anything while there is no such channel.
void Control::AddedItem(const std::string& key, int count) {
  const auto item = ItemAssetData::GetData(key);
  if (!item || item->type == PROPERTY) return;
  const auto line = Make<ChatData>();
  line->type = ChannelData::SYSTEM;
  line->t = TimeControl::ServerUTCTime();
  line->data = {{"TYPE", "MY_ITEM"}, {"KEY", boost::json::string(key)}, {"COUNT", count}};
  if (const auto& channel = ChatControl::SystemChannel()) channel->ReciveChatData("", line);
}
void Control::AddedItems(const Dict<std::string, int>& items) {
  for (auto& [key, count] : items) AddedItem(key, count);
}

// ---------------------------------------------------------------- at once, before the server's patch

namespace {

InventoryData& Mine() { return *DataControl::MyLoadData->inventoryData; }
// Without a flush the record has already changed, but its listeners haven't been told.
void Flush(bool flush) {
  if (flush) Mine().Refresh();
}

}

// Takes only a changeable row that carries its data; others are ignored without a message. Record
// and index are both updated before the flush, so listeners find them in agreement.
void Control::AddItem(const InvenItemData& row, bool flush) {
  const auto item = row.itemAssetData();
  if (!item || GetItemType(*item) != ITEM_SAVE_TYPE::CHANGEABLE || !row.changeableItemData) return;
  Mine().changeableItemDic[row.changeableItemData->id] = row.changeableItemData;
  AddClassification(row.changeableItemData);
  const std::string* colour = ConfigManager::COLOR_HEX_DIC.Find("T_" + item->grade);
  ChatControl::SendSystemChat("<color=#" + (colour ? *colour : "") + ">" + MLocaleManager::Get(row.key) + "</color> " +
                              MLocaleManager::Get("GAIN"));
  Flush(flush);
}
// Holding 5 and removing 3 leaves 2 in record and index. Removing 3 of 3 deletes the key from
// both. Removing 3 of 2 is logged and then also deletes it, so no negative amount is stored.
void Control::RemoveItem(const std::string& key, int count, bool flush) {
  const int held = GetItemCount(key);
  if (held < count) Log(Level::Error, "NOT_ENOUGH_ITEM : " + key);
  if (held > count) {
    Mine().data[key] = held - count;
    AddClassification(key, held - count);
  } else {
    Mine().data.Remove(key);
    RemoveClassification(key);
  }
  Flush(flush);
}
void Control::RemoveItems(const Dict<std::string, int>& items) {
  for (auto& [key, count] : items) RemoveItem(key, count, false);
  // One refresh after the last key, so screens redraw once and don't see a half-paid price.
  Flush(true);
}
void Control::RemovItem(const InvenItemData& row, bool flush) {
  // A stack loses one piece, not the whole row. The flush is held back for the end.
  if (row.itemType == ITEM_SAVE_TYPE::STACKABLE) RemoveItem(row.key, 1, false);
  if (row.itemType == ITEM_SAVE_TYPE::CHANGEABLE && row.changeableItemData) {
    // Copied, because removing the entry may free the record that holds the id.
    const std::string id = row.changeableItemData->id;
    Mine().changeableItemDic.Remove(id);
    RemoveClassification(row.key, id);
  }
  Flush(flush);
}
