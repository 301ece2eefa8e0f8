#include "game/social/guild/guild_spin_ui.h"

#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/shop_control.h"
#include "game/economy/summon/odds_control.h"
#include "game/progress/reward/step_reward_ui.h"

void GuildSpinUI::Activated() {
  MUIItem::Activated();
  wheel->wheel->onSpinComplete.Remove({this, &GuildSpinUI::OnSpinComplete});
  wheel->wheel->onSpinComplete.Add({this, &GuildSpinUI::OnSpinComplete});
}
void GuildSpinUI::Deactivated() {
  wheel->wheel->onSpinComplete.Remove({this, &GuildSpinUI::OnSpinComplete});
  isReady = true;
  MUIItem::Deactivated();
}

void GuildSpinUI::SetData() {
  isReady = true;
  List<WheelSlice> slices;
  for (auto& row : OddsControl::GetOddsAssetList(oddKey)) {
    slices.push_back({.key = row->result,
                      .text = "x" + std::to_string(row->count),
                      .icon = StepRewardItemUI::IconOf(row->result),
                      .chance = row->frequency,
                      .color = slices.size() % 2 ? color2 : color1});
  }
  wheel->SetData(slices);
}
void GuildSpinUI::OnClickSpin() {
  if (isReady) ShopControl::Buy(GUILD_SPIN, false);
}
void GuildSpinUI::Spin(const std::string& result) {
  if (wheel->wheel->IndexOf(result) < 0) return;  // it wouldn't turn, and never be ready again
  isReady = false;
  wheel->Spin(result);
}
void GuildSpinUI::OnSpinComplete() { Rest(); }
Task<> GuildSpinUI::Rest() {
  co_await Delay(1);
  isReady = true;
}
