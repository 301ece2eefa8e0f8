/*
 * Shows the operators' line while its time lasts and the world is in view. SetData subscribes to
 * the data and to changes of the scene mode, Refresh sets the text and starts the clock, and Tick
 * decides each second whether the line is seen. Once the time is over, Tick ends its own calls,
 * and only a new Refresh starts them again.
 */
#include "game/ui/notices/noti_alert_ui.h"

#include "engine/ui/draw.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/ui/mui_manager.h"

Lease<NotiAlertUI> NotiAlertUI::Create() {
  auto banner = MUIManager::AddAbsoluteUI<NotiAlertUI>();
  if (banner) banner->SetData(NotificationControl::notiTimeData);
  return banner;
}
void NotiAlertUI::SetData(const Ptr<NotificationTimeData>& shown) {
  data = shown;
  if (data) RegistRefreshableData(data);
  SubSceneControl::state.AddStateChangeHandler({Lease<NotiAlertUI>(this), &NotiAlertUI::OnMode});
  Refresh();
}
void NotiAlertUI::Refresh() {
  if (data) tf_noti->text = MLocaleManager::GetOrNull(data->noti).value_or(data->noti);  // a key, or plain words
  // Added before Tick, which takes it away at once if the time is already over.
  TimeControl::AddSecondChangeAction(this, {Lease<NotiAlertUI>(this), &NotiAlertUI::Tick});
  Tick();
}
void NotiAlertUI::Tick() {
  // No data counts as over. The end itself still belongs to the showing: only a later server time
  // hides it.
  const bool isOver = !data || data->time < TimeControl::ServerUTCTime();
  contents->SetActive(!isOver && !SubSceneControl::IsWorldCovered());  // pages have their buttons there
  if (isOver) TimeControl::RemoveSecondChangeAction(this);
}
