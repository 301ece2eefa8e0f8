/*
 * Lists the shop's products page by page, choosing rows whose place equals the page's prefix plus
 * the chosen sub menu entry. ShopPage does the common work: SetData registers for changes of the
 * purchase record and opens the first entry, and Build collects the rows and hands them to the
 * page's own AddCells. A change in shopData runs Build again with the entry still chosen.
 */
#include "game/economy/shop/shop_ui.h"

#include "game/data/data_control.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/product_cell.h"
#include "game/economy/shop/shop_control.h"
#include "lib/ui/widgets/cells.h"
#include "lib/ui/widgets/scrolling.h"

std::span<const ShopUI::Page> ShopUI::Pages() {
  // Static, because the span that is returned only points at this array.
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
  // Set before the marks and Build, as both read it. On the PRODUCT page entry "0" gives
  // "PRODUCT_0", which is the key of the mark and also the place of the rows.
  sub = chosen;
  for (auto& [name, mark] : subMarks) mark->SetActive(name == Place() + sub);
  Build();
  // Done for a chosen entry only; a rebuild after a purchase goes through Build alone and doesn't
  // ask for this.
  ShowFrom(container);
}
void ShopPage::OnRecycle() {
  MUIItem::OnRecycle();
  MUtilTransform::RecycleAllChildTransform(container);
}
void ShopPage::Build() {
  List<Ptr<ShopAssetData>> rows;
  for (auto [key, row] : ShopAssetData::dataDic)
    if (row->place == Place() + sub) rows.push_back(row);
  AddCells(rows);
}

namespace {

// Takes the list by value, so the filter works on a copy and the caller's rows stay whole.
List<Ptr<ShopAssetData>> Displayed(List<Ptr<ShopAssetData>> rows) {
  std::erase_if(rows, [](auto& row) { return !ShopControl::IsDisplay(*row); });
  return rows;
}

}

void ShopGachaUI::AddCells(const List<Ptr<ShopAssetData>>& rows) {
  List<std::string> draws;
  for (auto& row : rows) {
    // The rows of a draw share ext, and its single and tenfold products are found by suffix: ext
    // "X" needs both "X_1" and "X_10".
    const auto one = ShopAssetData::GetData(row->ext + "_1"), ten = ShopAssetData::GetData(row->ext + "_10");
    const bool isNew = std::ranges::find(draws, row->ext) == draws.end();
    // A draw gets one cell however many rows name it, and the single draw alone decides whether it
    // is on display.
    if (isNew && one && ten && ShopControl::IsDisplay(*one)) draws.push_back(row->ext);
  }
  FillList<ShopProductGachaCell>(container, draws);
}
void ShopPremiumUI::AddCells(const List<Ptr<ShopAssetData>>& rows) {
  FillList<ShopProductPackLongCell>(container, Displayed(rows));
}
void ShopProductUI::AddCells(const List<Ptr<ShopAssetData>>& rows) {
  FillList<ShopProductNormalCell>(container, Displayed(rows));
}
// Not filtered, so a row outside its window or sold out is listed here too.
void ShopCashUI::AddCells(const List<Ptr<ShopAssetData>>& rows) { FillList<ShopProductNormalCell>(container, rows); }
