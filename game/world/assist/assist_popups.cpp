/*
 * Runs the popup that starts assist and the one that lists its gains. Starting checks the place
 * and the time left, then swaps the settings for a countdown, at whose end the request is sent.
 * Success quits the application, and a refusal brings the settings back. Cancelling, closing and
 * disposing go through StopCount, so that no count runs on behind them. The result popup compares
 * the state in AssistData with the present one.
 */
#include "game/world/assist/assist_popups.h"

#include <limits>

#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/economy/shop/shop_event_popup.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/assist/assist_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

constexpr int countFrom = 5, leastTime = 1000;

// The cell takes an int for gold: a gain of 3,000,000,000 is held at 2,147,483,647 instead of
// wrapping round.
int Saturated(int64_t count) {
  using Int = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<int64_t>(count, Int::min(), Int::max()));
}

}

// ---------------------------------------------------------------- the settings

void AssistPopup::SetData() {
  infoGO->SetActive(true);
  countGO->SetActive(false);
  bt_alarmDead->SetSelect(AssistControl::AlarmDead());
  bt_alarmEnd->SetSelect(AssistControl::AlarmEnd());
  Refresh();
}
void AssistPopup::Refresh() {
  plusGO->SetActive(!AssistControl::IsExtended());
  ShowHP();
  tf_time->text = tf_countTime->text = MUtilTime::ToShortTimeString(AssistControl::GetRemainAssistTime()) + "/" +
                                       MUtilTime::ToShortTimeString(AssistControl::GetMaxAssistTime());
}
int AssistPopup::HP() const {
  const auto index = static_cast<size_t>(std::max(AssistControl::ReturnHPIndex(), 0));
  // The saved index may not fit the list: -1 gives the first share, and 7 in a list of four gives
  // the last. The list must have an entry, since size() - 1 would wrap on an empty one.
  return HPList[std::min(index, HPList.size() - 1)];
}
void AssistPopup::ShowHP() { tf_hp->text = Format(MLocaleManager::Get("ASSIST_RETURN_HP"), HP()); }

void AssistPopup::OnClickAlarmDead() {
  AssistControl::SetAlarmDead(!AssistControl::AlarmDead());
  bt_alarmDead->SetSelect(AssistControl::AlarmDead());
}
void AssistPopup::OnClickAlarmEnd() {
  AssistControl::SetAlarmEnd(!AssistControl::AlarmEnd());
  bt_alarmEnd->SetSelect(AssistControl::AlarmEnd());
}
void AssistPopup::OnClickHPList() {
  const int next = AssistControl::ReturnHPIndex() + 1;
  // After the last share comes the first again: with three of them, 2 leads to 0.
  AssistControl::SetReturnHPIndex(next < static_cast<int>(HPList.size()) ? next : 0);
  ShowHP();
}
void AssistPopup::OnClickShopEvent() {
  OnBack();
  ShopEventPopup::OPEN_TAB = AssistControl::ASSIST_EXT_KEY;
  SubSceneControl::ShowScene(SCENE_MODE::EVENT);
}

void AssistPopup::OnClickSetAssist() {
  if (PlaceControl::CurrentMapAssetData->key == PlaceControl::HOME) return Toast("CAN_NOT_IN_VILLAGE");
  if (AssistControl::GetRemainAssistTime() < leastTime) return Toast("NOT_ENOUGH_TIME");
  infoGO->SetActive(false);
  countGO->SetActive(true);
  AssistControl::AssistOn = true;
  // Ends a count that may still run and supplies a fresh handle, so that two never count at once.
  StopCount();
  Count(counting);
}

Task<> AssistPopup::Count(Cancel) {
  // Shows 5 down to 1 with a delay after each; a cancel in between keeps the request from being
  // sent.
  for (int left = countFrom; left > 0; --left) {
    tf_count->text = std::to_string(left);
    co_await Delay(1);
  }
  tf_count->text.clear();
  // A share of 30 becomes 0.3. This has to come before SetAssist, which puts ReturnHP into the
  // request.
  AssistControl::ReturnHP = static_cast<float>(HP()) / 100;
  // The answer may come after the popup has gone, so the callback holds a lease and tests it
  // before use.
  const Lease<AssistPopup> use(this);
  AssistControl::SetAssist([use](JSONResponse& response) {
    if (response.IsSuccess()) return ApplicationManager::Quit();
    if (use) use->OnClickCountCancel();  // back to the settings: the refusal has been told
  });
}
void AssistPopup::StopCount() {
  counting();
  counting = Cancel();
}
void AssistPopup::OnClickCountCancel() {
  StopCount();
  infoGO->SetActive(true);
  countGO->SetActive(false);
}
void AssistPopup::Close() {  // by whichever way: the player has changed his mind
  StopCount();
  MUIItem::Close();
}
void AssistPopup::Dispose() {
  StopCount();
  MUIItem::Dispose();
}

// ---------------------------------------------------------------- what it brought

void AssistResultPopup::SetData(AssistData before) {
  // Clears the cells of an earlier showing, which would otherwise mix with the new ones.
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  const LoadData& now = *DataControl::MyLoadData;
  const auto add = [&](const auto&... gain) {
    if (auto cell = MUIManager::Spawn<RewardItemUI>(rewardContainer)) cell->SetData(gain...);
  };
  // Gold has a cell even when nothing was gained, unlike the items below.
  add("GOLD", Saturated(now.propertyData->gold - before.gold));
  for (auto& [id, item] : now.inventoryData->changeableItemDic)
    if (std::find(before.equip.begin(), before.equip.end(), id) == before.equip.end()) add(item);
  for (auto& [item, count] : now.inventoryData->data) {
    // An item missing from the start counts as 0. With 3 before and 5 now the cell shows 2; what
    // was used up gives no cell.
    const int* had = before.inven.Find(item);
    if (const int gain = count - (had ? *had : 0); gain > 0) add(item, gain);
  }
  // Filled in before the subtraction, as an end of 0 would give a negative time.
  if (before.end == 0) before.end = TimeControl::ServerUTCTime();
  tf_assistTime->text = MUtilTime::ToShortTimeString(before.end - before.start);
  tf_exp->text = "EXP +" + std::to_string(DataControl::MyMinoData->exp - before.exp);
  tf_remainTime->text =
      MUtilTime::ToShortTimeString(AssistControl::GetRemainAssistTime()) + " " + MLocaleManager::Get("TIME_REMAIN");
}
