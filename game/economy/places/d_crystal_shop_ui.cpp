/*
 * Shows the day's wares and one bundle, counts down to the next day and sends purchases. SetData
 * binds the screen to the shop data and to both product sets; a change in a set redraws the
 * screen, while a push of the whole shop data binds it anew. Tick compares the wares' day with the
 * server's and asks for new ones when they differ. A reward is shown only after the server has
 * answered with success.
 */
#include "game/economy/places/d_crystal_shop_ui.h"

#include "game/data/config/colors.h"
#include "game/data/data_control.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/economy/places/market_control.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/reward/reward_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

namespace {

constexpr const char* pearls = "DCASH";
// A price that is missing or not a number counts as 0, which ShowPrice takes as unknown and
// replaces with the word for buying.
int PriceOf(const KeyValueData& product) { return TryNumber<int>(product.sub).value_or(0); }
void ShowPrice(ItemMaterialUI& button, int price) {  // a server may keep it to itself
  if (price > 0)
    button.SetData(pearls, price);
  else
    button.SetWord(MLocaleManager::Get("BUY"));
}

}

// ---------------------------------------------------------------- one thing

void DCrystalShopItemUI::SetData(const KeyValueData& data, int place, Handler onTrade) {
  product = data;
  index = place;
  clicked = std::move(onTrade);
  // A place marked EMPTY and a key that the item sheet does not know both end as null, and both
  // are shown as an empty place.
  const auto item = data.type == MarketControl::EMPTY ? nullptr : ItemAssetData::GetData(data.type);
  infoGO->SetActive(bool(item));
  emptyGO->SetActive(!item);
  if (!item) return model->Clear();
  ItemInfoControl::SetItemGradeText(*item, tf_grade);
  // The count is written only above one: 3 pieces add " x 3", a single piece adds nothing.
  tf_name->text = MLocaleManager::Get(item->key) + (data.value > 1 ? " x " + std::to_string(data.value) : "");
  model->SetData(*item);
  ShowPrice(*price, PriceOf(data));
}
void DCrystalShopItemUI::OnClickBuy() {
  // SetData shows infoGO only when there is an item, so its state also tells whether there is
  // something to buy.
  if (infoGO->Active()) clicked(Lease<DCrystalShopItemUI>(this));
}

// ---------------------------------------------------------------- all of today's

void DCrystalShopUI::SetData() {
  const auto setOf = [](const char* type) {
    auto& set = DataControl::shopData->product[type];
    // The new set is put into the shop data too, not just returned. So products and bundle are
    // never null, and Refresh can read their items before any have arrived.
    if (!set) set = Make<ProductSetData>();
    return set;
  };
  bundle = setOf(MarketControl::DIMENSION_SET);
  products = setOf(MarketControl::DIMENSION);
  RegistRefreshableData(DataControl::shopData);
  RegistRefreshableData(bundle, true);
  RegistRefreshableData(products, true);
  TimeControl::AddSecondChangeAction(this, {Lease<DCrystalShopUI>(this), &DCrystalShopUI::Tick});
  // Called once by hand, so the countdown does not wait for the next second.
  Tick();
  Refresh();
}
void DCrystalShopUI::OnBack() { SubSceneControl::Back(); }  // it belongs to the merchant's stall
void DCrystalShopUI::OnRecycle() {
  MUIItem::OnRecycle();
  TimeControl::RemoveSecondChangeAction(this);
  MUtilTransform::RecycleAllChildTransform(container);
  // Forgets the day already asked for, so the screen can ask again when it is next opened.
  askedFor.clear();
}
void DCrystalShopUI::RefreshableDataHandler(RefreshableData<>& data, const Events& events) {
  // Anything other than the shop data is one of the two sets, and a redraw is enough for those.
  if (&data != DataControl::shopData.Get()) return Refresh();
  for (auto& event : events)  // a whole push brings sets of its own
    if (event.type == REFRESH_TYPE::ALL && event.field.empty()) return SetData();
}

void DCrystalShopUI::Tick() {
  if (!object->ActiveInTree()) return;  // nobody looks
  tf_refreshTime->text = MUtilTime::ToTimeString(TimeControl::GetDailyLeftTime());
  const std::string today = Calendar::DailyID(TimeControl::ServerUTCTime());
  // The exchange notes today and gives back what was noted before. On the first tick of a new day
  // that is another value, so the request goes out; on the next tick it is today, so nothing is
  // sent twice. If the wares are already today's, askedFor is left alone.
  if (products->timeID == today || std::exchange(askedFor, today) == today) return;
  MarketControl::RefreshProduct(MarketControl::DIMENSION, {Lease<DCrystalShopUI>(this), &DCrystalShopUI::OnRefreshed});
}

void DCrystalShopUI::OnRefreshed(JSONResponse& answer) {
  if (!answer.IsSuccess()) askedFor.clear();  // once more at the next tick
}

void DCrystalShopUI::Refresh() {
  ShowSet();
  // Numbers the cells from 0 in the order of the items. OnClickTrade sends this number to say
  // which product is bought.
  int place = 0;
  FillList<DCrystalShopItemUI>(container, products->items, [&](DCrystalShopItemUI& cell, auto& product) {
    cell.SetData(product, place++, {Lease<DCrystalShopUI>(this), &DCrystalShopUI::OnClickTrade});
  });
}
void DCrystalShopUI::ShowSet() {
  const bool isThere = !bundle->items.empty();
  setInfoGO->SetActive(isThere);
  setEmptyGO->SetActive(!isThere);
  FillList<SmallItemUI>(setItemContainer, bundle->items, [](SmallItemUI& cell, auto& product) {
    cell.SetData(MarketControl::ProductToRewardData(product));
  });
  // Without a bundle the texts and price below are not touched; only the model is cleared.
  if (!isThere) return setModel->Clear();
  tf_setGrade->text = MLocaleManager::Get("LEGEND");
  tf_setGrade->color = ColorNamed("LEGEND", tf_setGrade->color);
  tf_setName->text = MLocaleManager::Get(bundle->suffix);
  setModel->SetData("P_" + bundle->suffix);
  int price = 0;
  // The bundle costs the sum of its parts: 100 and 200 make 300. If no part has a price, the sum
  // stays 0 and the button shows the word instead.
  for (auto& product : bundle->items) price += PriceOf(product);
  ShowPrice(*setPrice, price);
}

// ---------------------------------------------------------------- buying

void DCrystalShopUI::OnClickTrade(Lease<DCrystalShopItemUI> cell) {
  // Copied before the request goes out, because the cell may be showing another product, or none,
  // by the time OnBought needs it.
  bought = cell->product;
  MarketControl::BuyProduct(MarketControl::DIMENSION, cell->index,
                            {Lease<DCrystalShopUI>(this), &DCrystalShopUI::OnBought});
}
void DCrystalShopUI::OnBought(JSONResponse& answer) {
  if (answer.IsSuccess()) RewardUI::Create(List<KeyValueData>{MarketControl::ProductToRewardData(bought)});
}
void DCrystalShopUI::OnClickBuySet() {
  if (!bundle->items.empty())
    MarketControl::BuyProductSet(MarketControl::DIMENSION_SET,
                                 {Lease<DCrystalShopUI>(this), &DCrystalShopUI::OnSetBought});
}
void DCrystalShopUI::OnSetBought(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  List<KeyValueData> got;
  // What was gained is taken from the answer, a count for each item key, and not from the bundle
  // on screen. Each pair becomes one ADD_ITEM entry for the reward window.
  for (auto& [key, count] : answer.DataAs<Dict<std::string, int>>())
    got.push_back({MarketControl::ADD_ITEM, key, count});
  RewardUI::Create(got);
}
