// The one way to count, price, name and show an item. Currencies are items.
#pragma once
#include "game/items/info/ability_text.h"
#include "game/items/info/item_popup_mode.h"
#include "lib/assets/key_value_data.h"

namespace M {
struct Text;
struct Image;
class MUIItem;
}

class ItemPopup;

ENUM(ITEM_SELECT_TYPE, OFFER, EXPLORATION_USE, EVENT_CHOICE, GIFT)

class ItemInfoControl : public AbilityText {
 public:
  using Sources = Dict<std::string, List<std::string>>;  // by item
  using Row = Ptr<InvenItemData>;
  enum INFORMATION_TYPE { TAG = 1, DESCRIPTION = 2, EFFECT = 4, SOURCE = 8, REGION = 16 };  // may be added up
  static constexpr const char *PROPERTY = "PROPERTY", *EQUIP = "EQUIP", *DECO = "DECO", *NORMAL = "NORMAL",
                              *ITEM_MODEL_PATH = "Prefab/Item/", *TH_REWARD_BOX = "TH_REWARD_BOX";
  static Sources ItemMapSourceDic, ItemDungeonSourceDic, ItemBoxSourceDic, ItemShopSourceDic;
  static Event<> OnItemPopupOpen, OnItemPopupClose;
  static Event<Row> OnItemSelect;
  static Row SelectedInvenItemData;
  static ITEM_SELECT_TYPE CurrentItemSelectPopupType;

  static void Init(), Dispose();

  static int64_t GetItemCountWithLong(const std::string& key);  // how many I own, of whatever
  static int GetItemCount(const std::string& key);              // cut to 32 bits: never compare prices with it
  // Enough? If not, it has said so: by default that a currency or an item is short.
  static bool CheckItem(const std::string& key, int64_t need, const std::string& refusal = {});

  static std::string GetItemName(const InvenItemData&);    // +3 Sword
  static std::string GetIconSprite(const ItemAssetData&);  // a sprite's name
  static void SetIconSprite(const std::string& key, const Ref<Image>&);
  static void SetItemGradeText(const ItemAssetData&, const Ref<Text>&);
  static void SetItemGradeText(const std::string& key, const Ref<Text>&);
  static bool IsChangeableItem(const ItemAssetData&);      // single things with an id of their own
  static const std::string& LookOf(const InvenItemData&);  // its own key, or that of the thing whose look it wears
  static std::string GetModelPath(const InvenItemData&);

  static Lease<ItemPopup> ShowItemPopup(const Row&, ItemPopupMode::MODE);  // there is one at most
  static Lease<MUIItem> ShowItemInfoUI(const Row&, Callback<Row> onClose, ItemPopupMode::MODE);
  static void CloseItemPopup(), CloseItemInfoUI();
  static bool LeaveItemInfoUI();     // as its own way back does; false: none is open
  static void LeavePopups();         // before a full screen opens: also those in which the thing was tapped
  static void ViewItem(const Row&);  // only to look at, over whatever popup is open
  static void OnClickItem(const Row& row) { ShowItemPopup(row, ItemPopupMode::INFO); }

  // In place of what lies in `container`.
  static void SetItemUI(const KeyValueData&, const Ref<Object>& container);
  static void SetInfoContents(const ItemAssetData&, const Ref<Object>& container, int informationTypes);
  static void SetSourceUI(const ItemAssetData&, const Ref<Object>& container);

  static List<std::string> GetUseButtonList(const ItemAssetData&);  // of the scene that is shown
  static std::string GetUseButtonWithNormal(const ItemAssetData&);
  static void Use(const InvenItemData&, std::string_view useType);
  // Hands in what was chosen, stacks and single things by id: the server counts it for the quest that asks for it.
  static void Select(const Dict<std::string, int>& stacks, const List<std::string>& singles);
};
