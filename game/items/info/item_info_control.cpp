#include "game/items/info/item_info_control.h"

#include "engine/ui/draw.h"
#include "game/economy/shop/property_control.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/popups.h"

constinit ItemInfoControl::Sources ItemInfoControl::ItemMapSourceDic, ItemInfoControl::ItemDungeonSourceDic,
    ItemInfoControl::ItemBoxSourceDic, ItemInfoControl::ItemShopSourceDic;
constinit Event<> ItemInfoControl::OnItemPopupOpen, ItemInfoControl::OnItemPopupClose;
constinit Event<ItemInfoControl::Row> ItemInfoControl::OnItemSelect;
constinit ItemInfoControl::Row ItemInfoControl::SelectedInvenItemData;
constinit ITEM_SELECT_TYPE ItemInfoControl::CurrentItemSelectPopupType = ITEM_SELECT_TYPE::OFFER;

namespace {

bool IsCurrency(const std::string& key) {
  const auto row = ItemAssetData::GetData(key);
  return row && row->type == ItemInfoControl::PROPERTY;
}

}

void ItemInfoControl::Init() {}
void ItemInfoControl::Dispose() {}

int64_t ItemInfoControl::GetItemCountWithLong(const std::string& key) {
  return IsCurrency(key) ? PropertyControl::GetProperty(key) : InventoryControl::GetItemCount(key);
}
int ItemInfoControl::GetItemCount(const std::string& key) { return static_cast<int>(GetItemCountWithLong(key)); }

bool ItemInfoControl::CheckItem(const std::string& key, int64_t need, const std::string& refusal) {
  if (GetItemCountWithLong(key) >= need) return true;
  const std::string usual = IsCurrency(key) ? "NOT_ENOUGH_PROPERTY" : "NOT_ENOUGH_ITEM";
  DisappearAlertUI::Create(MLocaleManager::Get(refusal.empty() ? usual : refusal));
  return false;
}

std::string ItemInfoControl::GetItemName(const InvenItemData& row) { return MLocaleManager::Get(row.key); }
std::string ItemInfoControl::GetIconSprite(const ItemAssetData& row) { return "TH_" + row.key; }
void ItemInfoControl::SetIconSprite(const std::string& key, const Ref<Image>& image) { image->sprite = "TH_" + key; }
void ItemInfoControl::SetItemGradeText(const ItemAssetData& row, const Ref<Text>& text) { text->text = row.grade; }
void ItemInfoControl::SetItemGradeText(const std::string&, const Ref<Text>&) {}
bool ItemInfoControl::IsChangeableItem(const ItemAssetData& row) {
  return row.category == EQUIP || row.category == DECO;
}
std::string ItemInfoControl::GetModelPath(const InvenItemData& row) { return ITEM_MODEL_PATH + row.key; }

Lease<ItemPopup> ItemInfoControl::ShowItemPopup(const Row& row, ItemPopup::MODE mode) {
  return ItemPopup::Create(row, mode);
}
Lease<MUIItem> ItemInfoControl::ShowItemInfoUI(const Row&, Callback<Row>, ItemPopup::MODE) { return {}; }
void ItemInfoControl::CloseItemPopup() {}
void ItemInfoControl::CloseItemInfoUI() {}

void ItemInfoControl::SetItemUI(const KeyValueData&, const Ref<Object>&) {}
void ItemInfoControl::SetInfoContents(const ItemAssetData&, const Ref<Object>&, int) {}
void ItemInfoControl::SetSourceUI(const ItemAssetData&, const Ref<Object>&) {}

List<std::string> ItemInfoControl::GetUseButtonList(const ItemAssetData&) { return {}; }
std::string ItemInfoControl::GetUseButtonWithNormal(const ItemAssetData&) { return "USE"; }
void ItemInfoControl::Use(const InvenItemData&, std::string_view) {}
