/*
 * Draws a stall as a list of cells and sends the trade that a player taps. MarketEventUI reads the
 * goods from the spot's record and gives each cell its position in that list; a tap hands the
 * position back through the cell's callback, and it goes to the server as text. OnAnswer then
 * plays the handing over or shows the rewards. Cells follow gold or an item's count, while the
 * panel follows the spot's record and refills the list when that changes.
 */
#include "game/economy/places/market_event_ui.h"

#include "game/data/config/colors.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_world.h"
#include "game/economy/places/market_control.h"
#include "game/economy/shop/product_rules.h"
#include "game/economy/shop/property_control.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/inventory/inventory_control.h"
#include "game/items/motion/rigid_item_control.h"
#include "game/progress/reward/reward_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

void MarketItemUI::SetData(MARKET_TYPE market, const KeyValueData& row, int place, Handler onTrade) {
  // A cell can be filled again with other goods; records followed for the former ones must go
  // first, or they would still refresh it.
  ClearAllRefreshableData();
  type = market;
  goods = row;
  index = place;
  clicked = std::move(onTrade);
  // An EMPTY place and a type without an item row both end as an empty cell.
  const auto item = goods.type == MarketControl::EMPTY ? nullptr : ItemAssetData::GetData(goods.type);
  infoGO->SetActive(bool(item));
  emptyGO->SetActive(!item);
  if (!item) return;
  itemCell->SetData(goods.type, goods.value);
  tf_title->text = MLocaleManager::Get(goods.type);
  // The sign decides prefix and colour: "12" shows as "+12%" in PLUS, "-5" as "-5%" in MINUS. Zero
  // or text that is no number counts as not more.
  const bool isMore = TryNumber<float>(goods.sub).value_or(0) > 0;
  tf_percent->text = (isMore ? "+" : "") + goods.sub + "%";
  tf_percent->color = ColorNamed(isMore ? "PLUS" : "MINUS", tf_percent->color);
  // Must be set before Refresh, which compares the player's gold with it.
  price = ProductRules::StallPrice(goods, item->value);
  tf_price->text = std::to_string(price);
  const bool isHandedOver = type == MARKET_TYPE::MARKET_BUY;
  needGO->SetActive(isHandedOver);
  // Follow whatever the trade uses up: the item when handing over, the property record with the
  // gold when paying.
  if (isHandedOver)
    RegistRefreshableData(InventoryControl::GetInvenItemData(goods.type));
  else
    RegistRefreshableData(DataControl::MyLoadData->propertyData);
  Refresh();
}
void MarketItemUI::Refresh() {
  if (goods.type.empty() || goods.type == MarketControl::EMPTY) return;
  const int held = type == MARKET_TYPE::MARKET_BUY ? InventoryControl::GetItemCount(goods.type) : 0;
  tf_need->text = CountText(held, goods.value);
  // Handing over needs the full amount: with 3 held of 5 the state is LESS, with 5 it is ENOUGH.
  // When paying, `held` stays 0 and gold against `price` decides.
  const bool isEnough = type == MARKET_TYPE::MARKET_BUY ? held >= goods.value : PropertyControl::Gold() >= price;
  state = isEnough ? ENOUGH : LESS;
  button->sprite = isEnough ? "key" : "soft";
}
void MarketItemUI::OnClickTrade() {
  // Relies on the state of the last Refresh, and a shortage never reaches the callback.
  if (state == LESS) return Toast(type == MARKET_TYPE::MARKET_SELL ? "NOT_ENOUGH_GOLD" : "NOT_ENOUGH_ITEM");
  clicked(index);
}

void MarketEventUI::SetData(SpotObject& shown) {
  spot = &shown;
  const auto row = EventAssetData::GetData(shown.data->key);
  // A missing row, or any action but MARKET_BUY, makes this a stall that sells.
  type = row && row->action == "MARKET_BUY" ? MARKET_TYPE::MARKET_BUY : MARKET_TYPE::MARKET_SELL;
  buyGO->SetActive(type == MARKET_TYPE::MARKET_SELL);
  sellGO->SetActive(type == MARKET_TYPE::MARKET_BUY);
  RegistRefreshableData(shown.data);
  Refresh();
}
void MarketEventUI::Refresh() {
  // The spot is only leased, so it may be gone when a change of data arrives.
  if (!spot || !spot->data) return;
  int index = 0;
  // `index` counts along with the list, so each cell's number is the place of its goods in `ext`;
  // the server gets that same number.
  FillList<MarketItemUI>(container, spot->data->ext.As<List<KeyValueData>>(), [&](MarketItemUI& cell, auto& goods) {
    cell.SetData(type, goods, index++, {Lease<MarketEventUI>(this), &MarketEventUI::OnClickTrade});
  });
}
void MarketEventUI::OnClickTrade(int index) {
  const auto offers = spot->data->ext.As<List<KeyValueData>>();
  // Copied before the request, since the list may have changed by the time OnAnswer needs type and
  // amount. An index past the end leaves empty goods.
  traded = index < static_cast<int>(offers.size()) ? offers[index] : KeyValueData();
  SpotEventControl::Process(0, std::to_string(index), {Lease<MarketEventUI>(this), &MarketEventUI::OnAnswer}, true,
                            false);
}
void MarketEventUI::OnAnswer(JSONResponse& answer) {
  if (answer.IsSuccess() && type == MARKET_TYPE::MARKET_BUY)
    RigidItemControl::UseItemMotion({{traded.type, traded.value}}, {}, 6);  // above the panel
  // A success without rewards opens no window.
  if (const auto got = SpotEventControl::RewardsIn(answer); answer.IsSuccess() && !got.empty()) RewardUI::Create(got);
}
void MarketEventUI::OnClickClose() { SubSceneControl::Back(); }
void MarketEventUI::OnRecycle() {
  MUIItem::OnRecycle();
  MUtilTransform::RecycleAllChildTransform(container);
}
