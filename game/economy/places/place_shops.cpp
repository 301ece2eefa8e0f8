/*
 * Lists the products of a place and rebuilds the list when the followed data changes. Build
 * gathers the rows that match Place and the player's level, then hands them to the virtual Fill,
 * so a subclass can change the place, the kind of cell or both. Each SetData registers its data
 * before the first Build.
 */
#include "game/economy/places/place_shops.h"

#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/info_data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/cells/key_value_cells.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/widgets/cells.h"

// ---------------------------------------------------------------- lists

void PlaceShop::Build() {
  // Both tests must hold: the row's place equals Place() and IsForLevel accepts the current level.
  // StampShopUI and StructureRuinsShopUI keep the base's place, RUINS.
  List<Ptr<ShopAssetData>> rows;
  for (auto [key, row] : ShopAssetData::dataDic)
    if (row->place == Place() && ProductRules::IsForLevel(*row, MinoControl::GetLevel())) rows.push_back(row);
  Fill(rows);
}
void PlaceShop::Fill(const List<Ptr<ShopAssetData>>& rows) { FillList<ShopProductNormalCell>(container, rows); }
void PlaceShop::OnRecycle() {
  MUIItem::OnRecycle();
  MUtilTransform::RecycleAllChildTransform(container);
}

void CooperationShopUI::SetData() {
  RegistRefreshableData(DataControl::shopData);
  Build();
}
void StampShopUI::SetData() {
  RegistRefreshableData(DataControl::shopData);
  Build();
}
void StructureRuinsShopUI::SetData(const Ptr<MinoData>& character) {
  // Remember the level before the first list, as the handler compares against it.
  level = MinoControl::GetLevel();
  RegistRefreshableData(character);
  RegistRefreshableData(DataControl::shopData, true);
  Build();
}
void StructureRuinsShopUI::Fill(const List<Ptr<ShopAssetData>>& rows) {
  FillList<StructureRuinsShopItemUI>(container, rows);
}
void StructureRuinsShopUI::RefreshableDataHandler(RefreshableData<>& data, const Events&) {
  // The character's record changes far more often than its level, so a change there rebuilds only
  // when the level differs: a change within level 7 leaves the cells alone, 7 to 8 rebuilds. A
  // change of the shop data always does.
  const int before = std::exchange(level, MinoControl::GetLevel());
  if (level != before || &data == DataControl::shopData.Get()) Build();
}

// ---------------------------------------------------------------- a product of the ruins

void StructureRuinsShopItemUI::SetData(const Ptr<ShopAssetData>& product) {
  image->sprite = "Image/RuinsShop/" + product->image;
  tf_buy->text = MLocaleManager::Get("BUY");
  // Cleared first, so a product without rewards doesn't keep the text of the one shown before.
  tf_reward->text.clear();
  if (!product->rewards.empty()) {
    const KeyValueData& first = product->rewards[0];
    rewardItem->SetData(first);
    // Reads as title and amount, such as "Title +5" for a value of 5.
    tf_reward->text = MLocaleManager::Get(InfoDataControl::GetTitle(first)) + " +" + std::to_string(first.value);
  }
  ProductCell::SetData(product);
}
// Goes straight to Buy, which still checks the cost and asks before it spends CASH, DCASH or MILE.
void StructureRuinsShopItemUI::OnClickBuy() { ShopControl::Buy(row->key, false); }

// ---------------------------------------------------------------- labels

void StampCounterUI::SetData(const Ptr<PropertyData>& mine) {
  property = mine;
  RegistRefreshableData(mine);
  tf_label->text = MLocaleManager::Get("EARN_COUNT");
  Refresh();
}
// Reads the record that SetData stored, so SetData must come first.
void StampCounterUI::Refresh() { tf_count->text = std::to_string(property->dcash); }

void ProductEventUI::SetData(const KeyValueData* entry) {
  image->object->SetActive(false);
  // An entry with `sub` "A" and value 3 gives "A x 3". The picture stays hidden either way.
  tf_product->text = entry ? entry->sub + " x " + std::to_string(entry->value) : "?";
}
