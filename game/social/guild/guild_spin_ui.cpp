/*
 * Sells turns of a prize wheel and shows what was won. The shop's answer settles the prize before
 * the wheel moves, and the wheel is merely told on which slice to stop. The prize is held until
 * the spin ends or the player goes back, whichever comes first. isReady bars another purchase from
 * the start of a spin until shortly after its end.
 */
#include "game/social/guild/guild_spin_ui.h"

#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/shop_control.h"
#include "game/economy/summon/odds_control.h"
#include "game/items/cells/item_material_ui.h"
#include "game/progress/reward/reward_ui.h"
#include "game/progress/reward/step_reward_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/utils.h"
#include "lib/net/answer.h"

void GuildSpinUI::Activated() {
  MUIItem::Activated();
  MUtils::AddOnlyOne(wheel->wheel->onSpinComplete, {this, &GuildSpinUI::OnSpinComplete});
  TimeControl::AddHourChangeAction(this, {this, &GuildSpinUI::Refresh});  // a new day has turns of its own
  Refresh();
}
void GuildSpinUI::Deactivated() {
  wheel->wheel->onSpinComplete.Remove({this, &GuildSpinUI::OnSpinComplete});
  TimeControl::RemoveHourChangeAction(this);
  // A wheel put away in mid-spin no longer reports its end here, so Rest can't be counted on to do
  // this.
  isReady = true;
  MUIItem::Deactivated();
}

void GuildSpinUI::SetData() {
  isReady = true;
  prize.clear();
  List<WheelSlice> slices;
  for (auto& row : OddsControl::GetOddsAssetList(oddKey)) {
    // size() is still the index of the slice being added: 0, 2 and 4 take color1, 1 and 3 take
    // color2.
    slices.push_back({.key = row->result,
                      .text = "x" + std::to_string(row->count),
                      .icon = StepRewardItemUI::IconOf(row->result),
                      .chance = row->frequency,
                      .color = slices.size() % 2 ? color2 : color1});
  }
  wheel->SetData(slices);
}
void GuildSpinUI::Refresh() {
  const KeyValueData cost = ShopControl::GetCost(GUILD_SPIN);
  price->SetData(cost.sub, cost.value);
  tf_turns->text = Format(MLocaleManager::Get("GUILD_SPIN_TODAY"), ShopControl::GetBuyCount(GUILD_SPIN),
                          ShopControl::GetLimitCount(GUILD_SPIN));
}
void GuildSpinUI::OnClickSpin() {
  if (isReady) ShopControl::Buy(GUILD_SPIN, false, {Lease<GuildSpinUI>(this), &GuildSpinUI::OnBought});
}
void GuildSpinUI::OnBought(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  const std::string result = answer.DataAs<std::string>();
  // The answer names only the item; how many there are comes from the odds table.
  for (auto& row : OddsControl::GetOddsAssetList(oddKey))
    if (row->result == result) prize = {{.type = RewardUI::ADD_ITEM, .sub = result, .value = row->count}};
  Refresh();
  Spin(result);
}
void GuildSpinUI::Spin(const std::string& result) {
  // The prize stays held in that case, and OnBack shows it.
  if (wheel->wheel->IndexOf(result) < 0) return;  // it wouldn't turn, and never be ready again
  isReady = false;
  wheel->Spin(result);
}
void GuildSpinUI::OnSpinComplete() {
  ShowPrize();
  Rest();
}
void GuildSpinUI::ShowPrize() {
  // Emptied before it is shown, so the end of the spin and OnBack can't both show the same prize.
  if (const auto won = std::exchange(prize, {}); !won.empty()) RewardUI::Create(won);
}
void GuildSpinUI::OnBack() {
  MUIItem::OnBack();
  ShowPrize();  // also to who doesn't wait for it
}
Task<> GuildSpinUI::Rest() {
  // Not awaited by OnSpinComplete: the prize is up while the wheel still refuses a new turn.
  co_await Delay(1);
  isReady = true;
}
