/*
 * Fills the windows that hold a player back at the title: the line, the ban and the maintenance.
 * The line is the only one that keeps working while open: it asks for its position at intervals
 * from Activated to Deactivated, and the answers change the count that SetData put there. The
 * other two are filled once by SetData and then react only to their buttons.
 */
#include "game/start/title_popups.h"

#include "engine/app/app.h"
#include "game/data/config/general.h"
#include "game/ui/notices/notice_popup.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/assets/weekday_period_data.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

// A missing key gives an empty text, so a caller needs no test of its own.
std::string Configured(const char* key) {
  const std::string* text = ConfigManager::STRING_DIC.Find(key);
  return text ? *text : "";
}
void OpenDiscord() { Device::OpenUrl(Configured("DISCORD")); }

}

// ---------------------------------------------------------------- the line before the server

void QueuePopup::Created() {
  MUIItem::Created();
  // Without an indicator: it would cover the way out whenever a crowded server answers late.
  position = M::Ask("Queue.Pos")->SetShowLoadingUI(false)->SetRequestType(BridgeEventType::QUEUE);
  position->SetResponse({this, &QueuePopup::OnPosition});
}
void QueuePopup::Activated() {
  MUIItem::Activated();
  // A new Cancel for each showing, since Deactivated uses up the old one.
  asking = Cancel();
  Ask(asking);
}
void QueuePopup::Deactivated() {
  asking();
  MUIItem::Deactivated();
}

// The loop has no end of its own: it runs until Deactivated calls the Cancel handed in here. The
// first question goes out at once, before any delay.
Task<> QueuePopup::Ask(Cancel) {
  for (;;) {
    position->Send();  // nothing while the last question waits for its answer
    co_await Delay(refreshTime);
  }
}

// The number stays as the starting point for later answers, and is shown until the first one
// comes.
void QueuePopup::SetData(int index) {
  _index = index;
  tf_count->text = std::to_string(index);
}
void QueuePopup::OnPosition(JSONResponse& answer) {
  // The answer is taken off the starting number, not off the one on display: with 120 at the
  // start, answers of 20 and then 45 show 100 and 75. A failed answer leaves the last count
  // standing.
  if (answer.IsSuccess()) tf_count->text = std::to_string(_index - answer.DataAs<int>());
}
void QueuePopup::OnClickExit() { ApplicationManager::Restart(); }

// ---------------------------------------------------------------- closed

void BanPopup::SetData(const std::string& type, int64_t end) {
  const std::string left = MUtilTime::ToShortTimeString(end - TimeControl::ServerUTCTime());
  const auto why = MLocaleManager::GetOrNull("BAN_" + type);  // a reason without words is left out
  // A type that has no text of its own gets that of BAN_CHEAT; the time left goes into either.
  tf_description->text = Format(why.value_or(MLocaleManager::Get("BAN_CHEAT")), left);
}
void BanPopup::OnClickDiscord() { OpenDiscord(); }

void MaintainingPopup::SetData(const ServerInfoData& server) {
  const std::string opens = TimeControl::ToLocalDateFormat(server.open, "yyyy-MM-dd HH:mm");
  // An opening time that has passed, or is 0, tells the player nothing, so the text then says
  // "soon" without a date.
  const bool isKnown = server.open > WeekdayPeriodData::Clock();
  tf_description->text =
      isKnown ? Format(MLocaleManager::Get("SERVER_MAINTAIN_D"), opens) : MLocaleManager::Get("SERVER_MAINTAIN_SOON");
  tf_mail->text = Configured("EMAIL");
}
void MaintainingPopup::OnClickMail() {
  // Copies what is on display, so SetData must have run before.
  Device::SetClipboard(tf_mail->text);
  Toast("COPIED");
}
void MaintainingPopup::OnClickNotice() { MUIManager::ShowPopup<NoticePopup>()->SetData(); }
void MaintainingPopup::OnClickDiscord() { OpenDiscord(); }
