/*
 * Shows the product whose key is MAP_ plus the region's name and sells it on a tap. SetData looks
 * up the row and starts a timer that calls Tick each second to rewrite the price and the time
 * left. OnClickBuy and the timer share `settled`'s owner, but only the buying path moves that
 * time: it holds taps back until the answer has come and its new price has stood for a second.
 */
#include "game/economy/places/map_shop_event_ui.h"

#include "engine/ui/input.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/text.h"
#include "lib/net/server_control.h"

void MapShopEventUI::SetData(const std::string& region) {
  row = ShopAssetData::GetData(MAP + region);
  settled = 0;
  // Without a row the panel hides and no timer starts, which is why Tick can read `row` unchecked.
  infoGO->SetActive(bool(row));
  if (!row) return;
  tf_title->text = MLocaleManager::Get(row->key);
  if (!row->rewards.empty()) rewardCell->SetData(row->rewards[0]);
  TimeControl::AddSecondChangeAction(this, {Lease<MapShopEventUI>(this), &MapShopEventUI::Tick});
  Tick();
}
void MapShopEventUI::Tick() {
  const int price = ShopControl::GetCost(row->key).value;
  coinGO->SetActive(price != 0);
  tf_cost->text = price ? std::to_string(price) : MLocaleManager::Get("FREE");
  const auto show = [this](int64_t left) { tf_leftTime->text = MUtilTime::ToTimeString(left); };
  if (row->refresh == SHOP_REFRESH::DAILY) show(TimeControl::GetDailyLeftTime());
  if (row->refresh == SHOP_REFRESH::WEEKLY) show(TimeControl::GetWeeklyLeftTime());
  if (row->refresh == SHOP_REFRESH::MONTHLY) show(TimeControl::GetMonthlyLeftTime());
}
void MapShopEventUI::OnClickBuy() {  // a second tap still means the old price
  constexpr double toSee = 1;
  if (!row || Input::Since() < settled) return;
  // The answer may come after the panel is gone, so the callback holds a lease and tests it.
  const bool isAsked = ShopControl::Buy(row->key, false, [use = Lease<MapShopEventUI>(this)](JSONResponse&) {
    if (use) {  // the next one may cost something
      use->Tick();
      use->settled = Time::Real() + toSee;
    }
  });
  // Holds taps back for as long as an answer may take; the reply replaces this with one second
  // from its arrival. When Buy returns false nothing was sent, and the next tap counts at once.
  if (isAsked) settled = Time::Real() + ServerControl::TIME_OUT();
}
void MapShopEventUI::OnClickClose() { SubSceneControl::Back(); }
