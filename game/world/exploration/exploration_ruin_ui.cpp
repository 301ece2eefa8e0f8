/*
 * Shows a wheel whose slices come from the odds list, and turns it to the result that the server
 * gives. A click sends choice 0; OnAnswer stores the rewards and starts the spin, and the wheel's
 * completion brings SpinCompleteHandler, which takes them out and shows them. SetData must come
 * first, as it fills the wheel and sets isReady.
 */
#include "game/world/exploration/exploration_ruin_ui.h"

#include <boost/json/value.hpp>

#include "game/economy/summon/odds_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/reward/reward_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/exploration/exploration_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/net/answer.h"

namespace {

constexpr float restSeconds = 1;  // the result is seen before the screen goes

}

void ExplorationRuinUI::Created() {
  MUIItem::Created();
  wheel->wheel->onSpinComplete.Add({this, &ExplorationRuinUI::SpinCompleteHandler});
}
void ExplorationRuinUI::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {this, &ExplorationRuinUI::SecondChangeHandler});
}
void ExplorationRuinUI::Deactivated() {
  MUIItem::Deactivated();
  TimeControl::RemoveSecondChangeAction(this);
}

void ExplorationRuinUI::SetData() {
  isReady = true;
  List<WheelSlice> slices;
  for (auto& result : OddsControl::GetOddsResultList(ExplorationControl::EXPLORATION_RUIN))
    slices.push_back({.key = PREFIX + result,
                      .text = PREFIX + result,
                      .icon = "ICON_RANDOMBOX",
                      .color = slices.size() % 2 == 0 ? color1 : color2});
  wheel->SetData(slices);
  // Called at once, so the texts needn't wait for the next second.
  SecondChangeHandler();
}

void ExplorationRuinUI::SecondChangeHandler() {
  const auto [used, limit] = MissionControl::GetMissionValueAndLimit(ExplorationControl::EXPLORATION_RUIN_MISSION_KEY);
  tf_limit->text = Format(MLocaleManager::Get("LIMIT_DAILY"), used, limit);
  tf_refreshTime->text = MUtilTime::ToTimeString(TimeControl::GetDailyLeftTime());
}

void ExplorationRuinUI::OnClickSpin() {
  if (isReady) SpotEventControl::Process(0, "", {this, &ExplorationRuinUI::OnAnswer}, true, false);
}
void ExplorationRuinUI::OnAnswer(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  rewards = SpotEventControl::RewardsIn(answer);
  // An answer that isn't a number becomes -1, looked up as "X-1". If no slice has the key, the
  // wheel stays still and the completion is called directly, so the rewards are still told.
  const auto result = answer.Data().is_number() ? answer.DataAs<int>() : -1;
  if (wheel->wheel->IndexOf(PREFIX + std::to_string(result)) >= 0) return Spin(result);
  isReady = false;
  SpinCompleteHandler();
}
void ExplorationRuinUI::Spin(int result) {
  wheel->Spin(PREFIX + std::to_string(result));
  isReady = false;
}

void ExplorationRuinUI::SpinCompleteHandler() {
  MCoroutineTime::StartCoroutine(restSeconds,
                                 [self = Lease<ExplorationRuinUI>(this), won = std::exchange(rewards, {})] {
                                   // Back is called only while this screen is shown, or it would
                                   // leave another. The rewards appear in either case.
                                   if (self && self->UIState() == UI_STATE::SHOW)
                                     SubSceneControl::Back();  // with all popups
                                   if (!won.empty()) RewardUI::Create(won);
                                 });
}
