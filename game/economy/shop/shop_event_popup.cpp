/*
 * Builds tabbed offer popups and the selling components that their pages can carry. A popup
 * collects shop rows and hands them to SetPages, which spawns a tab for each row and clicks one;
 * OnClickTab then replaces the page below with a copy of that product's template. The components
 * know their product by a key, draw price, text and goods from its row, and buy through
 * ShopControl, drawing themselves again when the answer comes. The static OPEN_TAB of each popup
 * carries the wanted tab in from outside and must be set before the tabs are built.
 */
#include "game/economy/shop/shop_event_popup.h"

#include "engine/app/phone.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/shop_control.h"
#include "game/economy/shop/time_package_control.h"
#include "game/items/cells/item_material_ui.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

namespace {

constexpr const char* ALWAYS = "EVENT";  // the place of what everybody may buy at any time

std::string PageOf(const ShopAssetData& row) {  // the common ones are made for a product
  const std::string& image = row.image;
  const size_t slash = image.rfind('/');
  // The image counts only if a resource exists under it: "A/B" is looked up as "B" in folder "A".
  // Otherwise the path is built from the key, so a row "X" whose place is EVENT gives
  // "Prefab/Shop/Always/X".
  const bool isDrawn = slash != image.npos && Resources::Find(image.substr(0, slash), image.substr(slash + 1));
  return isDrawn ? image : (row.place == ALWAYS ? "Prefab/Shop/Always/" : "Prefab/Shop/") + row.key;
}

}

std::string ShopEventPopup::OPEN_TAB, ShopTimeSalePopup::OPEN_TAB;

// ---------------------------------------------------------------- tabs

void SideTabCell::SetData(const Ptr<ShopAssetData>& product, Handler onClick) {
  row = product;
  clicked = std::move(onClick);
  RefreshLocale();
}
// Both labels get the text, because SetSelect merely switches which of the two is visible.
void SideTabCell::RefreshLocale() { tf_selected->text = tf_deselected->text = MLocaleManager::Get(row->key); }
void SideTabCell::SetSelect(bool isSelected) {
  selectGO->SetActive(isSelected);
  deselectGO->SetActive(!isSelected);
}
void SideTabCell::OnClick() { clicked(Lease<SideTabCell>(this)); }

void OfferPages::SetPages(const List<Ptr<ShopAssetData>>& rows, const std::string& opened) {
  // SetPages may run again on a popup that is already filled, so the old tabs and page go first.
  Empty();
  Lease<SideTabCell> first;
  for (auto& row : rows) {
    auto tab = MUIManager::Spawn<SideTabCell>(tabContainer);
    if (!tab) return;
    tab->SetData(row, {Lease<OfferPages>(this), &OfferPages::OnClickTab});
    tab->SetSelect(false);
    // The first match wins. If opened names a product that is not among the rows, no tab is chosen
    // and the content stays empty.
    if (!first && (opened.empty() || opened == row->key)) first = tab;
  }
  if (first) OnClickTab(first);
}
void OfferPages::OnClickTab(Lease<SideTabCell> tab) {
  // The old tab is switched off before the new one is switched on; in the other order, a click on
  // the tab already open would leave it looking unselected.
  if (auto before = std::exchange(selected, tab)) before->SetSelect(false);
  tab->SetSelect(true);
  MUtilTransform::DestroyAllChildTransform(contentContainer);
  // A product without a template leaves the page area blank.
  if (const auto page = Resources::Template(PageOf(*tab->row))) Object::Copy(page, contentContainer);
}
void OfferPages::OnBack() { SubSceneControl::Back(); }
void OfferPages::OnRecycle() {
  MUIItem::OnRecycle();
  Empty();
}
void OfferPages::Empty() {
  // Let go of the tab before it is recycled, so that the next OnClickTab has no former tab to
  // switch off. Tabs are recycled, while pages are copies of differing templates and are
  // destroyed.
  selected = {};
  MUtilTransform::RecycleAllChildTransform(tabContainer);
  MUtilTransform::DestroyAllChildTransform(contentContainer);
}

void ShopEventPopup::SetData() {
  List<Ptr<ShopAssetData>> rows;
  for (auto [key, row] : ShopAssetData::dataDic)
    if (row->place == ALWAYS) rows.push_back(row);
  SetPages(rows, OPEN_TAB);
}
void ShopTimeSalePopup::SetData(const std::string& openTab) {
  // Kept in the static as well, so the last tab asked for can still be read there.
  OPEN_TAB = openTab;
  List<Ptr<ShopAssetData>> rows;
  // timePack can still hold offers whose time is over; those get no tab.
  for (auto& [package, end] : DataControl::shopData->timePack)
    if (const auto row = TimePackageControl::IsRunning(package) ? ShopAssetData::GetData(package) : nullptr)
      rows.push_back(row);
  SetPages(rows, OPEN_TAB);
}

// ---------------------------------------------------------------- a package on its page

static void ShowPrice(ItemMaterialUI& button, const std::string& product) {
  // A price in money comes from the phone's store by product key, and a video shows a word; only
  // the remaining kinds are an item with an amount.
  const KeyValueData cost = ShopControl::GetCost(product);
  if (cost.type == ShopControl::PURCHASE)
    button.SetWord(Phone::It()->Price(product));
  else if (cost.type == ShopControl::ADS)
    button.SetWord(MLocaleManager::Get("ADS"));
  else
    button.SetData(cost.sub, cost.value);
}

static void ShowProduct(const ShopAssetData& row, ItemMaterialUI& price, const Text& about, const Ref<Object>& goods) {
  ShowPrice(price, row.key);
  about.object->SetActive(bool(MLocaleManager::GetOrNull("SHOP_D_" + row.key)));  // not each server tells more
  FillList<RewardItemUI>(goods, row.rewards, false);
}

// Without a key it returns before the timer is set, so Tick never runs for an empty package. The
// component itself is the key under which Deactivated removes the action again.
void PackageTimer::Activated() {
  if (packageKey.empty()) return Log(Level::Warning, "PackageTimer packageKey is null or empty");
  TimeControl::AddSecondChangeAction(this, {this, &PackageTimer::Tick});
  Refresh();
}
void PackageTimer::Deactivated() { TimeControl::RemoveSecondChangeAction(this); }
void PackageTimer::Refresh() {
  // Looked up anew each time; for an unknown key row becomes null, and Buy then does nothing.
  row = ShopAssetData::GetDataWithoutError(packageKey);
  if (!row) return Log(Level::Warning, "not found shopAssetData : " + packageKey);
  Tick();
  ShowProduct(*row, *price, *tf_about, goods);
}
void PackageTimer::Tick() {
  const bool isRunning = TimePackageControl::IsRunning(packageKey);
  // Once the time is up the button and the goods vanish together, and the text says that the offer
  // has expired.
  btn_buy->SetActive(isRunning);
  goods->SetActive(isRunning);
  tf_time->text =
      isRunning ? MUtilTime::ToTimeString(DataControl::shopData->timePack.At(packageKey) - TimeControl::ServerUTCTime())
                : MLocaleManager::Get("PERIOD_EXPIRED");
}
void PackageTimer::Buy() {
  // The state is asked again at the click, since it may have changed after the page was drawn.
  if (!row || ShopControl::GetProductState(*row) != PRODUCT_STATE::AVAILABLE) return;
  ShopControl::Buy(packageKey, false, [self = Ref<PackageTimer>(this)](JSONResponse&) {
    // The answer can come after the page was destroyed, for instance by a click on another tab;
    // the Ref then tests false and nothing is drawn.
    if (self) self->Refresh();
  });
}

// ---------------------------------------------------------------- buttons for one product

void ShopConnect::Refresh() {
  row = shopKey.empty() ? nullptr : ShopAssetData::GetData(shopKey);
  if (!row) return;
  // The mark appears for each reason that StateOf can give, be it level, count or time.
  limitGO->SetActive(ShopControl::GetProductState(*row) != PRODUCT_STATE::AVAILABLE);
  ShowProduct(*row, *price, *tf_about, goods);
}
void ShopConnect::Buy() {
  if (!row || ShopControl::GetProductState(*row) != PRODUCT_STATE::AVAILABLE) return;
  // Drawing again after the answer updates the limit mark and a price that rises with the count.
  ShopControl::Buy(shopKey, false, [self = Ref<ShopConnect>(this)](JSONResponse&) {
    if (self) self->Refresh();
  });
}

void ShopItemCostLink::SetData(const std::string& product) {
  productKey = product;
  Refresh();
}
void ShopItemCostLink::Refresh() {
  if (productKey.empty()) return;
  const KeyValueData cost = ShopControl::GetCost(productKey);
  icon->sprite = ConfigManager::ICON + cost.sub;
  // A cost of 0 is shown as the word for FREE instead of a bare 0.
  tf_cost->text = cost.value ? std::to_string(cost.value) : MLocaleManager::Get(FREE);
}
void ShopItemCostLink::OnClickShopItem() {
  if (productKey.empty()) return;
  // withRewardUI is a field of the button, so each one can settle for itself what is passed on to
  // the purchase.
  ShopControl::Buy(productKey, withRewardUI, [self = Ref<ShopItemCostLink>(this)](JSONResponse&) {
    if (self) self->Refresh();
  });
}
