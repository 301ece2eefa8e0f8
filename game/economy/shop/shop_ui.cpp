#include "game/economy/shop/shop_ui.h"

#include "game/data/data_control.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/product_cell.h"
#include "game/economy/shop/shop_control.h"
#include "lib/core/util/transform.h"
#include "lib/ui/widgets/scrolling.h"

std::span<const ShopUI::Page> ShopUI::Pages() {
  static constexpr Page all[] = {{"GACHA", &Open<ShopGachaUI>},
                                 {"PREMIUM", &Open<ShopPremiumUI>},
                                 {"PRODUCT", &Open<ShopProductUI>},
                                 {"RECHARGE", &Open<ShopCashUI>}};
  return all;
}

void ShopPage::SetData() {
  RegistRefreshableData(DataControl::shopData);
  OnClickSubMenu(FirstSub());
}
void ShopPage::OnClickSubMenu(const std::string& chosen) {
  sub = chosen;
  for (auto& [name, mark] : subMarks) mark->SetActive(name == Place() + sub);
  Build();
  ShowFrom(container);
}
void ShopPage::OnRecycle() {
  MUIItem::OnRecycle();
  MUtilTransform::RecycleAllChildTransform(container);
}
void ShopPage::Build() {
  MUtilTransform::RecycleAllChildTransform(container);
  List<Ptr<ShopAssetData>> rows;
  for (auto [key, row] : ShopAssetData::dataDic)
    if (row->place == Place() + sub) rows.push_back(row);
  AddCells(rows);
}

namespace {

template <class Cell> void AddCell(const Ref<Object>& container, const Ptr<ShopAssetData>& row) {
  if (auto cell = MUIManager::Spawn<Cell>(container)) cell->SetData(row);
}

}

void ShopGachaUI::AddCells(const List<Ptr<ShopAssetData>>& rows) {
  Dict<std::string, bool> seen;
  for (auto& row : rows) {
    if (std::exchange(seen[row->ext], true)) continue;
    const auto one = ShopAssetData::GetData(row->ext + "_1"), ten = ShopAssetData::GetData(row->ext + "_10");
    if (!one || !ten || !ShopControl::IsDisplay(*one)) continue;
    const bool isWide = one->image.starts_with("wide");
    const char* pattern = isWide ? "ShopProductGachaWideCell" : "ShopProductGachaCell";
    if (auto cell = MUIManager::Spawn<ShopProductGachaCell>(pattern, container)) cell->SetData(row->ext);
  }
}
void ShopPremiumUI::AddCells(const List<Ptr<ShopAssetData>>& rows) {
  for (auto& row : rows)
    if (ShopControl::IsDisplay(*row)) AddCell<ShopProductPackLongCell>(container, row);
}
void ShopProductUI::AddCells(const List<Ptr<ShopAssetData>>& rows) {
  for (auto& row : rows)
    if (ShopControl::IsDisplay(*row)) AddCell<ShopProductNormalCell>(container, row);
}
void ShopCashUI::AddCells(const List<Ptr<ShopAssetData>>& rows) {
  for (auto& row : rows) AddCell<ShopProductNormalCell>(container, row);
}
