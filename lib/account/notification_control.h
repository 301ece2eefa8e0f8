// Calls and notices that the server sends through the database rather than the socket: they reach everybody at once.
#pragma once
#include "lib/account/auth_control.h"
#include "lib/account/db_struct.h"
#include "lib/core/invoke_control.h"

namespace M {

struct NotificationData {  // the call alone: the time beside it only orders the list
  InvokeData invoke;
};
M_SPECIAL(NotificationData)

struct NotificationTimeData : RefreshableData<NotificationTimeData> {
  std::string noti;  // a text's key
  int64_t time = 0;  // shown until then, ms since 1970
  void SetData(Ptr<const NotificationTimeData> data) override {
    if (data) RefreshableData::SetData(data);  // taken away: the last one ends by its time
  }
  FIELDS(NotificationTimeData, RefreshableData, noti, time)
};

class NotificationControl {
 public:
  static constexpr const char* NOTIFICATION_TITLE = "Notification";
  static Ptr<NotificationTimeData> notiTimeData;  // from the first log-in on
  static Event<NotificationTimeData&> OnNotiTime;

  static void Init(), Dispose();
  static void Show(const std::string& message);  // called by the server
  static void ShowUnread();                      // after a journey, which closes what is open
  METHODS(NotificationControl, Show)

 private:
  static void HandleAction(const AuthControl::STATE&), NotiTimeHandler(NotificationTimeData&, const Events&);
  static void Run(const std::string& key, const NotificationData&);
  static Task<> Listen(Cancel);
};

}
