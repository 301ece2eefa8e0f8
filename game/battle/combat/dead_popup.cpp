/*
 * Lists my last deaths with the experience that each can give back, and asks for its return at a
 * price. DeadPopup::Refresh fills one DeadCell per death and hands it a callback to itself, so a
 * restore confirmed in a cell leads back to a redrawn list. A change of the deaths, of the free
 * uses, of the hour or of the currency leads to the same method.
 */
#include "game/battle/combat/dead_popup.h"

#include "engine/ui/draw.h"
#include "game/character/control/mino_control.h"
#include "game/data/config/hero.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/progress/mission/mission_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/utils.h"
#include "lib/ui/widgets/scrolling.h"

void DeadCell::SetData(const std::string& currency, const std::string& death, const DeadData& data,
                       Callback<> refresh) {
  type = currency;
  key = death;
  onRefresh = refresh;
  tf_time->text = MUtilTime::ToElapseTime(ParseNumber<int64_t>(key));
  const List<float>& price = ConfigManager::DEAD_RESTORE.At(type);  // the cost, the share that it gives back
  // The share is applied to what this death took and the fraction is dropped: with a share of 0.5,
  // a loss of 1001 gives back 500.
  const auto back = static_cast<int64_t>(price[1] * static_cast<float>(data.exp));
  const float share = MinoControl::GetExpPercentFromCurrentLevel(back) * 100;
  tf_exp->text = MLocaleManager::Get("DEAD_LOST") + " " + std::to_string(back) + " (" + NumberText(share, "0.#") + "%)";
  const auto [used, most] = MissionControl::GetMissionValueAndLimit(DEAD_RESTORE_KEY);
  // Free uses exist for CASH alone and last until the limit: with 1 of 3 used, this one is free
  // and the text can tell of 2 left.
  isFree = type == "CASH" && used < most;
  iconGO->SetActive(!isFree);
  if (isFree) return void(tf_cost->text = Format(MLocaleManager::Get("DAILY_FREE"), used, most, most - used));
  icon->sprite = ConfigManager::ICON + type;
  tf_cost->text = NumberText(price[0]);
}

void DeadCell::OnClickCell() {
  const std::string question = std::string("RESTORE_DEAD_") + (isFree ? "FREE" : type);
  // The callback holds copies, because the cell may show another death by the time the player
  // answers.
  MUIManager::ShowConfirm(MLocaleManager::Get(question),
                          [currency = type, death = key, refresh = onRefresh] {
                            MinoControl::DeadRestore(currency, death, [refresh](JSONResponse&) { refresh(); });
                          },
                          {});
}

void DeadPopup::SetData() {
  MUtils::AddOnlyOne(DataControl::MyLoadData->DeadChangeEvent, {Lease<DeadPopup>(this), &DeadPopup::Refresh});
  RegistRefreshableData(MissionControl::GetMissionValueData(DeadCell::DEAD_RESTORE_KEY));  // how many are free
  ShowFrom(cellContainer, {0, 0});                                                         // the newest comes last
}
void DeadPopup::Activated() {
  MUIItem::Activated();
  TimeControl::AddHourChangeAction(this, {Lease<DeadPopup>(this), &DeadPopup::Refresh});  // a new day has free ones
  Refresh();
}
void DeadPopup::Deactivated() {
  // Taken back here, so that the hour's change doesn't refresh a popup that is put away.
  TimeControl::RemoveHourChangeAction(this);
  MUIItem::Deactivated();
}
void DeadPopup::Refresh() {
  const auto& prices = ConfigManager::DEAD_RESTORE;
  // Settled before the cells are filled, since each cell looks up its price under this currency.
  if (!prices.Has(std::string(NameOf(type)))) type = Other();
  const auto& deaths = DataControl::MyLoadData->dead;
  bt_type->SetActive(!deaths.empty() && prices.Has(std::string(NameOf(Other()))));
  bt_ok->SetActive(deaths.empty());  // all is won back
  const std::string currency(NameOf(type));
  const Lease<DeadPopup> use(this);
  cells.Fill(cellContainer, deaths, [&](DeadCell& cell, const auto& death) {
    cell.SetData(currency, death.first, death.second, {use, &DeadPopup::Refresh});
  });
  tf_count->text = std::to_string(deaths.size()) + "/" + std::to_string(ConfigManager::DEAD_RECORD);
}
DeadPopup::PROPERTY_TYPE DeadPopup::Other() const {
  return type == PROPERTY_TYPE::CASH ? PROPERTY_TYPE::GOLD : PROPERTY_TYPE::CASH;
}
void DeadPopup::OnClickType() {
  type = Other();
  Refresh();
}
