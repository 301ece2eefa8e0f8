/*
 * Keeps the choices for assist, works out how much time is left and sends the request. The choices
 * go through the remembered properties at each call, while AssistOn and ReturnHP live in memory
 * and must be set before SetAssist, which reads them as it builds the request. A result from the
 * server replaces one that still waits and opens its popup after a delay.
 */
#include "game/world/assist/assist_control.h"

#include "game/data/config/general.h"
#include "game/economy/shop/shop_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/world/assist/assist_popups.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"

constinit bool AssistControl::AssistOn = false;
constinit float AssistControl::ReturnHP = 0;

namespace {

constexpr float resultDelay = 3;
constexpr const char *alarmDead = "assistA1", *alarmEnd = "assistA2", *counterAttack = "counterAttack",
                     *returnHP = "assistHP";

int64_t Budget(const char* name) {
  const int64_t* time = ConfigManager::LONG_MAP.Find(name);
  // A budget that the configuration lacks counts as no time at all.
  return time ? *time : 0;
}
Cancel& TheResult() {
  // Made at the first use and never deleted, so it stays valid while the program shuts down.
  static Cancel& waiting = *new Cancel;
  return waiting;
}

}

void AssistControl::Init() { AssistOn = false; }
void AssistControl::Dispose() {
  TheResult()();
  // The old handle is spent once called; the next result needs a fresh one to wait on.
  TheResult() = Cancel();
}

bool AssistControl::AlarmDead() { return Remembered().GetBool(alarmDead, true); }
bool AssistControl::AlarmEnd() { return Remembered().GetBool(alarmEnd, true); }
bool AssistControl::CounterAttack() { return Remembered().GetBool(counterAttack, true); }
int AssistControl::ReturnHPIndex() { return Remembered().GetInt(returnHP, 1); }
void AssistControl::SetAlarmDead(bool on) { Remembered().SetProperty(alarmDead, on); }
void AssistControl::SetAlarmEnd(bool on) { Remembered().SetProperty(alarmEnd, on); }
void AssistControl::SetCounterAttack(bool on) { Remembered().SetProperty(counterAttack, on); }
void AssistControl::SetReturnHPIndex(int index) { Remembered().SetProperty(returnHP, index); }

bool AssistControl::IsExtended() { return ShopControl::GetBuyCount(ASSIST_EXT_KEY) > 0; }
int64_t AssistControl::GetMaxAssistTime() { return Budget(IsExtended() ? "ASSIST_EXT_TIME" : "ASSIST_FREE_TIME"); }
int64_t AssistControl::GetRemainAssistTime() {
  // Use beyond the budget gives 0: 3,600,000 ms less 4,000,000 does not turn negative.
  return std::max<int64_t>(GetMaxAssistTime() - MissionControl::GetMissionValue(ASSIST_TIME_MISSION_KEY), 0);
}

void AssistControl::SetAssist(Callback<JSONResponse&> callback) {
  Ask("Game.SetAssist", AssistOn, AlarmDead(), AlarmEnd(), ReturnHP)->Send(std::move(callback));
}

void AssistControl::Result(const AssistData& data) {
  Dispose();
  ShowResult(TheResult(), data);
}
// Takes the data by value, because the caller's reference may be gone when the delay ends.
Task<> AssistControl::ShowResult(Cancel, AssistData data) {
  co_await Delay(resultDelay, Pace::Real);
  if (auto popup = MUIManager::ShowPopup<AssistResultPopup>()) popup->SetData(std::move(data));
}
