/*
 * Shows products with price, limits and time left, and starts their purchase. ProductCell::SetData
 * stores the row, calls the virtual Refresh and, for products with a time, has Tick run each
 * second; Tick disposes of a cell whose window has closed. Subclasses fill their own parts first,
 * then call the base, and their Refresh corrects what the base has switched on. The gacha cell
 * stands apart with a pair of rows, but uses the same timer and window helpers.
 */
#include "game/economy/shop/product_cell.h"

#include "engine/app/phone.h"
#include "game/character/control/mino_control.h"
#include "game/companions/companion_popups.h"
#include "game/data/config/goods.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/shop_control.h"
#include "game/progress/reward/reward_item_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

namespace {

// A product has a time if it renews or if its window has a start or an end.
bool HasTime(const ShopAssetData& row) { return row.refresh != SHOP_REFRESH::NEVER || row.start || row.end; }

bool IsInWindow(const ShopAssetData& row) {
  const int64_t now = TimeControl::ServerUTCTime();
  return !ProductRules::IsBefore(row, now) && !ProductRules::IsAfter(row, now);
}

std::string TimeLeft(const ShopAssetData& row) {
  const auto left = [](int64_t time) { return MUtilTime::ToShortTimeString(time); };
  // A fixed end outweighs the renewal: a daily product that ends for good shows the time to that
  // end. With only a start there is nothing to count down, and the text is empty.
  if (row.end) return left(TimeControl::ToTimestamp(*row.end) - TimeControl::ServerUTCTime());
  switch (row.refresh) {
    case SHOP_REFRESH::DAILY:
      return left(TimeControl::GetDailyLeftTime());
    case SHOP_REFRESH::WEEKLY:
      return left(TimeControl::GetWeeklyLeftTime());
    case SHOP_REFRESH::MONTHLY:
      return left(TimeControl::GetMonthlyLeftTime());
    case SHOP_REFRESH::NEVER:
      return "";
  }
  return "";
}

}

// ---------------------------------------------------------------- whatever is sold

void ProductCell::SetData(const Ptr<ShopAssetData>& product) {
  const Lease<ProductCell> use(this);
  row = product;
  const bool givesMileage = row->cost.sub == "CASH";
  MileGO->SetActive(givesMileage);
  // The mileage grows with the price: at a rate of 0.05 a price of 200 shows "+ 10".
  if (givesMileage) tf_mile->text = "+ " + ShortText(ConfigManager::MILEAGE_RATE * static_cast<float>(row->cost.value));
  Refresh();
  // Taken off before the early return, or a cell reused for a product without a time would keep
  // the former one's timer.
  TimeControl::RemoveSecondChangeAction(this);
  if (!HasTime(*row)) return;
  TimeControl::AddSecondChangeAction(this, {use, &ProductCell::Tick});
  Tick();
}

// A level that is empty or no number counts as 0.
bool ProductCell::IsLevelTooLow() const { return MinoControl::GetLevel() < TryNumber<int>(row->level).value_or(0); }

void ProductCell::Refresh() {
  // Kept so that Tick can notice when the count on screen is out of date.
  bought = ShopControl::GetBuyCount(row->key);
  // A `count` of 0 means no limit. With a count of 3 the third purchase sells it out, and the buy
  // button gives way to the sold-out mark.
  const bool isLimited = row->count != 0, isSoldOut = isLimited && bought >= row->count;
  tf_title->text = MLocaleManager::Get(ProductRules::HistoryKey(*row));
  CountLimitGO->SetActive(isLimited);
  TimeLimitGO->SetActive(HasTime(*row));
  soldOutGO->SetActive(isSoldOut);
  buyGO->SetActive(!isSoldOut);
  tf_countLimit->text = Format(MLocaleManager::Get("PURCHASE_COUNT"), bought, row->count);
  ShowPrice();
}

void ProductCell::ShowPrice() {
  // Asked of ShopControl and not read from the row, because the cost can change from one purchase
  // to the next.
  const KeyValueData cost = ShopControl::GetCost(row->key);
  const bool isMoney = cost.type == ShopControl::PURCHASE, isSpecial = isMoney || cost.type == ShopControl::ADS;
  price->object->SetActive(!isSpecial);
  if (filmGO) filmGO->SetActive(cost.type == ShopControl::ADS);
  // Money shows the price text of the phone's shop, a video shows a label, and everything else
  // leaves this empty and uses `price`.
  tf_special->text = isMoney ? Phone::It()->Price(row->key) : isSpecial ? MLocaleManager::Get("ADS") : "";
  if (isSpecial)
    price->button->sprite = "key";
  else
    price->SetData(cost.sub, cost.value);
}

void ProductCell::Tick() {
  // Comes first, so that no time is written for a window that has closed.
  if (!IsInWindow(*row)) return Dispose();
  tf_timeLimit->text = TimeLeft(*row);
  // Refresh stores the new count, so this runs once for each change and not every second.
  if (ShopControl::GetBuyCount(row->key) != bought) Refresh();  // a new day
}

void ProductCell::OnClickBuy() { ShopControl::CheckCostAndBuy(*row, false); }

// ---------------------------------------------------------------- one thing

void ShopProductNormalCell::SetData(const Ptr<ShopAssetData>& product) {
  if (product->rewards.empty())
    rewardCell->SetDataEmpty();
  else
    rewardCell->SetData(product->rewards[0]);
  // Last, because it calls this class's Refresh, which needs `row`, and may dispose of the cell if
  // the window is closed.
  ProductCell::SetData(product);
}
void ShopProductNormalCell::Refresh() {
  // The base switches its parts on anew each time, so the lock must hide them afterwards; once the
  // level is reached, the next Refresh leaves them as the base set them.
  ProductCell::Refresh();
  const bool isLocked = IsLevelTooLow();
  LevelLimitGO->SetActive(isLocked);
  if (!isLocked) return;
  tf_levelLimit->text = Format(MLocaleManager::Get("FROM_LEVEL"), row->level);
  for (auto& other : {CountLimitGO, TimeLimitGO, soldOutGO, buyGO}) other->SetActive(false);
}
void ShopProductNormalCell::OnClickBuy() {
  // The lock has its own mark, so a tap on a locked cell does nothing.
  if (!LevelLimitGO->Active()) ProductCell::OnClickBuy();
}

// ---------------------------------------------------------------- a pack

void ShopProductPackLongCell::SetData(const Ptr<ShopAssetData>& product) {
  // The art of the former product goes first, or pictures would pile up in a reused cell.
  MUtilTransform::RecycleAllChildTransform(artGO);
  if (!product->image.empty()) MObjectPool::Spawn(product->image, artGO);
  FillList<RewardItemUI>(rewardContainer, product->rewards, false);
  ProductCell::SetData(product);
}
void ShopProductPackLongCell::Refresh() {
  ProductCell::Refresh();
  // The base leaves the buy button on only for a pack that isn't sold out, so a sold-out pack
  // shows no demand for its predecessor.
  const bool isLocked = buyGO->Active() && !ShopControl::IsPrevComplete(*row);
  prevLimitGO->SetActive(isLocked);
  if (!isLocked) return;
  tf_prev->text = Format(MLocaleManager::Get("SHOP_PREV_PRODUCT_REQUIRED"), MLocaleManager::Get(row->prev));
  buyGO->SetActive(false);
}

// ---------------------------------------------------------------- draws

std::string ShopProductGachaCell::TemplateOf(const std::string& base) {
  // Static, as the template must be known before a cell exists. The picture's name of the single
  // draw decides, so the row base_1 must exist.
  const bool isWide = ShopAssetData::GetData(base + "_1")->image.starts_with("wide");
  return isWide ? "ShopProductGachaWideCell" : "ShopProductGachaCell";
}
void ShopProductGachaCell::SetData(const std::string& base) {
  const Lease<ShopProductGachaCell> use(this);
  GuideControl::SetGuide(guidePrefix + base, use);
  // A base X stands for the rows X_1 and X_10; both are used below without a test.
  one = ShopAssetData::GetData(base + "_1");
  ten = ShopAssetData::GetData(base + "_10");
  tf_title->text = MLocaleManager::Get("SHOP_" + base);
  price1->SetData(one->cost.sub, one->cost.value);
  price10->SetData(ten->cost.sub, ten->cost.value);
  MUtilTransform::RecycleAllChildTransform(artGO);
  MObjectPool::Spawn("Prefab/Gacha/" + one->image, artGO);
  Refresh();
  TimeLimitGO->SetActive(HasTime(*one));
  TimeControl::RemoveSecondChangeAction(this);
  if (HasTime(*one)) TimeControl::AddSecondChangeAction(this, {use, &ShopProductGachaCell::Tick});
  Tick();
}
void ShopProductGachaCell::Refresh() {
  // Activated can call this while no rows are set, before SetData or after OnRecycle.
  if (!one) return;
  const int* drawn = DataControl::MyLoadData->gacha.Find(one->ext);
  // Counts down to the top: at a top of 100 with 37 drawn it shows 63. Without an entry nothing
  // has been drawn yet. The count is filed under `ext` of the single draw.
  const int left = ConfigManager::SUMMON_TOP - (drawn ? *drawn : 0);
  tf_summonCount->text = NumberText(left);
  tf_summonLeft->text = Format(MLocaleManager::Get("SUMMON_TOP_LEFT"), left);
}
void ShopProductGachaCell::Activated() {
  MUIItem::Activated();
  // The cell registers no data of its own, so the count is brought up to date whenever it is shown
  // again.
  Refresh();
}
void ShopProductGachaCell::OnRecycle() {
  MUIItem::OnRecycle();
  one = ten = nullptr;
}
void ShopProductGachaCell::Tick() {
  // The single draw's window stands for the pair; when it closes, both buttons go with the cell.
  if (!IsInWindow(*one)) return Dispose();
  if (one->end) tf_timeLimit->text = TimeLeft(*one);
}

template <class Popup> static void ShowOdds(const std::string& odds) {
  if (auto popup = MUIManager::ShowPopup<Popup>()) popup->SetData(odds);
}
void ShopProductGachaCell::OnClickOdds() {
  if (one->rewards.empty()) return;
  // The first reward's `sub` names the table of odds. The place GACHA_P opens the pet popup, any
  // other the avatar one.
  const std::string& odds = one->rewards[0].sub;
  if (one->place == "GACHA_P")
    ShowOdds<PetGachaInfoPopup>(odds);
  else
    ShowOdds<AvatarGachaInfoPopup>(odds);
}
void ShopProductGachaCell::OnClickBuy() { ShopControl::CheckCostAndBuy(*one, false); }
// Ten draws are a product with a cost and state of their own, so this is one purchase and not ten.
void ShopProductGachaCell::OnClickBuyTen() { ShopControl::CheckCostAndBuy(*ten, false); }
