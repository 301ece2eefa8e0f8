/*
 * Runs calls that the server writes into the log database and shows its notices. The first log-in
 * starts two things: a subscription to the timed notice, passed on through OnNotiTime, and Listen,
 * which hands each new database entry to Run and so to InvokeControl. Show is one of the methods
 * registered for such calls; it remembers each message until its alert is answered, so that
 * ShowUnread can bring it up again.
 */
#include "lib/account/notification_control.h"

#include <boost/json.hpp>

#include "lib/account/firebase_control.h"
#include "lib/core/time_control.h"
#include "lib/net/server_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace M {

// An entry without "invoke" ends up with an empty call, not with the one that value held before.
void SpecialOf<NotificationData>::Read(void* value, const boost::json::value& from) {
  NotificationData& entry = *static_cast<NotificationData*>(value);
  entry = {};
  const boost::json::object* members = from.if_object();
  const boost::json::value* call = members ? members->if_contains("invoke") : nullptr;
  if (call) FromJson(entry.invoke, *call);
}
void SpecialOf<NotificationData>::Write(const void* value, boost::json::value& to) {
  boost::json::value call;
  ToJson(static_cast<const NotificationData*>(value)->invoke, call);
  to = {{"invoke", std::move(call)}};
}

constinit Ptr<NotificationTimeData> NotificationControl::notiTimeData;
constinit Event<NotificationTimeData&> NotificationControl::OnNotiTime;

namespace {

constinit Ptr<DBStruct<NotificationData>> notiListDBStruct;
constinit Ptr<DBStruct<NotificationTimeData>> notiTimeDBStruct;
std::optional<Cancel> listening;
List<std::string> unread;

void ShowOne(const std::string& message) {
  MUIManager::ShowAlert(NotificationControl::NOTIFICATION_TITLE, message, [=] { std::erase(unread, message); });
}

}

void NotificationControl::Init() { AuthControl::state.AddStateChangeHandler(&NotificationControl::HandleAction); }

void NotificationControl::Dispose() {
  AuthControl::state.RemoveStateChangeHandler(&NotificationControl::HandleAction);
  if (listening) (*listening)();
  listening.reset();
  notiListDBStruct = nullptr;
  notiTimeDBStruct = nullptr;
  OnNotiTime.Clear();
  unread.clear();
}

void NotificationControl::HandleAction(const AuthControl::STATE& state) {
  // Later log-ins change nothing until Dispose has reset listening; without this check each would
  // add another pair of listeners, and every call would run more than once.
  if (state != AuthControl::STATE::LOGED_IN || listening) return;
  notiTimeData = Make<NotificationTimeData>();
  notiTimeData->SubscribeOnlyOne(&NotificationControl::NotiTimeHandler);
  notiTimeDBStruct = Make<DBStruct<NotificationTimeData>>("notiTime", FirebaseControl::log);
  notiTimeDBStruct->SetRefreshableData(notiTimeData, RTDB_SYNC_TYPE::ALWAYS);
  Listen(listening.emplace());
}

Task<> NotificationControl::Listen(Cancel) {
  co_await Until([] { return TimeControl::ServerUTCTime() != 0; });  // else every call ever written would run again
  notiListDBStruct = Make<DBStruct<NotificationData>>("notification", FirebaseControl::log);
  // Only entries stamped from this moment on are delivered; older ones stay unread in the
  // database.
  notiListDBStruct->SetOrderByChild("time")->SetStartAt(static_cast<double>(TimeControl::ServerUTCTime()));
  notiListDBStruct->AddChildAddListener(&NotificationControl::Run);
  // An entry written again under the same key runs again, like a new one.
  notiListDBStruct->AddChildChangeListener(&NotificationControl::Run);
}

void NotificationControl::Run(const std::string&, const NotificationData& entry) {
  InvokeData call = entry.invoke;
  // Replaces whatever session the entry carries with that of this player, since one entry serves
  // many.
  call.s = ServerControl::UserSession();
  InvokeControl::Invoke(call);
}

void NotificationControl::NotiTimeHandler(NotificationTimeData& data, const Events&) { OnNotiTime(data); }
void NotificationControl::Show(const std::string& message) {
  // Remembered before the alert opens, as the alert's callback takes it out again. That callback
  // erases by text, so answering one alert also settles others with the same words.
  unread.push_back(message);
  ShowOne(message);
}
void NotificationControl::ShowUnread() {
  if (MUIManager::GetPopup<MAlert>()) return;  // it came on the way and is still open
  // Goes through a copy, because an alert's callback erases from unread.
  for (auto& message : List(unread)) ShowOne(message);
}

}
