// The client's view of the server's clock. Every countdown, reset and time window follows it, never the device's.
#pragma once
#include "engine/app/object.h"
#include "engine/base/task.h"
#include "lib/core/util/calendar.h"

namespace M {

struct MNotification;

class TimeControl {
 public:
  static constexpr int64_t DAY_TIMESTAMP = Calendar::DAY, HOUR_TIMESTAMP = Calendar::HOUR, HOUR_6 = Calendar::HOUR_6,
                           SEC_TIMESTAMP = Calendar::SECOND, TOLERANCE_MILLISECONDS = 3000;

  static Task<std::optional<int64_t>> (*AskServer)();  // the server's time in ms; none: it refused. Set by the network

  static void Init(), Dispose();
  static void Update();  // once per frame, before all else

  static Task<> GetTimestampStart();                   // look at IsSync afterwards
  static void GetTimestamp(Callback<> callback = {});  // called only when in sync
  static void SetTimestamp(int64_t timestamp);         // a ping tells the time

  static bool IsSync() { return isSync; }
  static int64_t ServerUTCTime() { return serverUTCTime; }  // ms since 1970
  static int64_t LocalTime();                               // ms since the year 1 on the device's clock
  static DateTime ServerDateTime(), LocalDateTime();        // the second as the device's clock reads
  static bool IsPause();
  static void SetIsPause(bool);
  static bool IsBetweenNow(DateTime start, DateTime end), IsBeforeNow(DateTime), IsAfterNow(DateTime);

  static int64_t ToTimestamp(DateTime time) { return time.utc / 10000; }
  static int64_t GetMillisecondsByDateTime(DateTime date) { return ToTimestamp(date); }
  static DateTime GetDateTimeByMillseconds(int64_t ms) { return {ms * 10000}; }
  static DateTime ToLocalDatetime(int64_t ms);
  static std::string ToLocalDateFormat(int64_t ms, std::string_view format);

  static std::string GetDailyID() { return Calendar::DailyID(serverUTCTime); }
  static std::string GetDailyID(int64_t ms) { return Calendar::DailyID(ms); }
  static std::string GetYesterdayID() { return Calendar::DailyID(serverUTCTime - DAY_TIMESTAMP); }
  static std::string GetDaily6ID() { return Calendar::Daily6ID(serverUTCTime); }
  static std::string GetWeeklyID() { return Calendar::WeeklyID(serverUTCTime); }
  static std::string GetWeeklyID(int64_t ms) { return Calendar::WeeklyID(ms); }
  static std::string GetMonthlyID() { return Calendar::MonthlyID(serverUTCTime); }
  static std::string GetServerAllDateID() { return Calendar::Format(serverUTCTime, "yyyyMMddHHmmss"); }
  static std::string GetLocalDailyID() { return ToLocalDateFormat(serverUTCTime, "yyyyMMdd"); }
  static std::string GetLocalAllDateID() { return ToLocalDateFormat(serverUTCTime, "yyyyMMddHHmmss"); }
  static int64_t GetDailyLeftTime() { return Calendar::NextDay(serverUTCTime) - serverUTCTime; }
  static int64_t GetDaily6LeftTime() { return Calendar::NextQuarter(serverUTCTime) - serverUTCTime; }
  static int64_t GetWeeklyLeftTime() { return Calendar::NextSunday(serverUTCTime) - serverUTCTime; }
  static int64_t GetMonthlyLeftTime() { return Calendar::NextMonth(serverUTCTime) - serverUTCTime; }
  static int GetServerDayOfWeek();  // Monday is 1, Sunday 7
  static int GetServerYesterdayDayOfWeek();

  // Each second and each new hour of the server while in sync. One action under a key; that of a component ends with
  // it.
  struct Key {
    Key(std::string_view name) : name(name) {}
    Key(const std::string& name) : name(name) {}
    Key(const char* name) : name(name) {}
    Key(Component* owner);
    template <std::derived_from<Component> T> Key(const Ref<T>& owner) : Key(owner.Get()) {}
    std::string name;
    Ref<Component> owner;
    bool isOwned = false;
  };
  static void AddSecondChangeAction(const Key&, Callback<>), RemoveSecondChangeAction(const Key&);
  static void AddHourChangeAction(const Key&, Callback<>), RemoveHourChangeAction(const Key&);

  static void SetDeltaTime(const std::string& name), ClearDeltaTime(const std::string& name);  // named stopwatches
  static int64_t GetDeltaTime(const std::string& name);  // ms; 0 out of sync or without a start

 private:
  static Task<> Synchronise(Cancel);
  static void ApplicationOnHandler(const MNotification&);
  static void Tick();
  static bool isSync;
  static int64_t serverUTCTime;
};

}
