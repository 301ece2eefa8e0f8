#include "game/ui/notices/noti_alert_ui.h"

#include "engine/ui/draw.h"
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
  Refresh();
}
void NotiAlertUI::Refresh() {
  if (data) tf_noti->text = MLocaleManager::Get(data->noti);
  TimeControl::AddSecondChangeAction(this, {Lease<NotiAlertUI>(this), &NotiAlertUI::Tick});
  Tick();
}
void NotiAlertUI::Tick() {
  const bool isShown = data && data->time >= TimeControl::ServerUTCTime();
  contents->SetActive(isShown);
  if (!isShown) TimeControl::RemoveSecondChangeAction(this);
}
