// What I own, as lists of rows by category and by type. They follow the server's patches before any screen hears of
// them.
#pragma once
#include "game/items/inventory/inven_item_data.h"
#include "lib/net/event_bus.h"

struct ChangeableItemData;
struct DecoItemData;
struct InventoryData;

class InventoryControl {
 public:
  using Rows = List<Ptr<InvenItemData>>;
  using Index = Dict<std::string, Rows>;  // by category; by type where that is another
  using Tags = List<std::string>;
  static constexpr const char *UNLIMIT = "UNLIMIT", *PROPERTY = "PROPERTY", *ITEM_ALARM_PATH = "INVENTORY/EQUIP/";
  static constexpr std::string_view SORT_ORDER_FROM_TYPE[] = {"WEAPON",   "SHIELD", "GLOVE",    "ARMOR", "PANTS",
                                                              "HELMET",   "SHOES",  "SHOULDER", "BELT",  "EARRING",
                                                              "NECKLACE", "RING",   "RUNE"};
  static Index invenItemDataDic;
  static Dict<std::string, Ptr<InvenItemData>> savedInvenItemDataDic;  // rows that aren't listed, by key or id
  static Event<> OnEquipedChanged;
  static Event<const InvenItemData&> OnNewThing;  // a single one, which I didn't have before

  static void Init();
  static void Dispose() {}

  // Things that are placed as decoration, in an index of the caller's own.
  static void ResetClassificationDecoItem(Index&, const List<Ptr<DecoItemData>>&);
  static void AddClassificationDecoItem(Index&, const Ptr<DecoItemData>&);
  static void RemoveClassificationDecoItem(Index&, const Ptr<DecoItemData>&);

  // Amounts of currencies, too: ItemInfoControl::GetItemCountWithLong.
  static int GetItemCount(const std::string& key);
  static Ptr<ChangeableItemData> GetChangeableItem(const std::string& id);
  static Ptr<InvenItemData> GetInvenItemData(const std::string& key);  // the row that will fill when I have none yet
  static Ptr<InvenItemData> GetInvenItemDataWithID(const std::string& id);  // none: not mine
  static Rows GetSortedItemList(const std::string& category);               // worn ones first, then by grade and slot
  static int SlotOrder(const std::string& type);                            // what is worn nowhere comes first
  static Rows GetItemWithKey(const std::string& key), GetItemWithTag(const Tags&);  // with one of the tags
  static Rows GetUnlimitItemWithTag(const Tags&);                                   // what everybody always has
  static bool HasTag(const std::string& key, const Tags&), HasUseableItemWithTag(const Tags&);
  static bool HasItem(const std::string& key, int count), HasItems(const Dict<std::string, int>&);
  static List<std::string> Potions();  // what heals, of the kind that the sheet has first: the rest is for a feast
  static int GetItemAbilityValueFromAssetData(const std::string& key, std::string_view abilityType);
  static float GetItemAbilityValue(const InvenItemData&, std::string_view abilityType);
  static ITEM_SAVE_TYPE GetItemType(const ItemAssetData&);
  static int GetMaxSlot(), GetUseSlot();
  static List<InvenItemData::AbilityData> GenerateAbilityData(const ChangeableItemData&, const ItemAssetData&);

  // Requests. The server's patches bring what changes.
  static void UseItem(const std::string& key, int count, Callback<JSONResponse&> callback = {});
  static void UseItemWithTarget(const std::string& key, int count, int64_t targetID);
  static void Enchant(const std::string& itemID, Callback<> callback);  // without a material of my choice
  static void SetSkin(const std::string& sourceID, const std::string& skinID, Callback<> callback);  // empty: its own
  static void ShowUseItemAbility(const std::string& key, int count);
  static void AddedItem(const std::string& key, int count), AddedItems(const Dict<std::string, int>&);  // tells of it

  // My own record, changed before the server's patch. `flush`: screens hear of it at once.
  static void AddItem(const InvenItemData&, bool flush);  // furniture alone
  static void RemoveItem(const std::string& key, int count, bool flush), RemoveItems(const Dict<std::string, int>&);
  static void RemovItem(const InvenItemData&, bool flush);

 private:
  static void InventoryHandler(RefreshableData<>&, const Events&);
  static void AddClassification(const std::string& key, int value);
  static void AddClassification(const Ptr<ChangeableItemData>&);
  static void RemoveClassification(const std::string& key, const std::string& id = {});  // a stack has no id
  static void ResetClassificationStackAndChangeableItem(const InventoryData&);
};
