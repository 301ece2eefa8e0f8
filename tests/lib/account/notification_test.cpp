/*
 * Checks that entries in the log database run the function they name, once each and only if they
 * are recent enough, and that the current notice reaches its listeners. An entry posted by a test
 * goes through the database to the notification control, which invokes Board.Write, and that
 * appends to a shared string the tests wait on.
 */
#include "lib/account/notification_control.h"

#include "lib/core/time_control.h"
#include "tests/lib/account/device.h"

namespace M {

namespace {

std::string heard;

struct Board {
  static void Write(const std::string& text) { heard += text; }
  METHODS(Board, Write)
};

struct Notifications : DeviceTest {
  Notifications() {
    InvokeControl::Collections = {[] { InvokeControl::Regist<Board>(); }};
    InvokeControl::Init();
    heard.clear();
    RegistGuest();
    NotificationControl::Init();
  }
  // Runs before the base destructor, so the notifications end while the account controls still
  // stand.
  ~Notifications() override {
    NotificationControl::Dispose();
    TimeControl::Dispose();
  }
  // Post("a", 6000, "one ") stores time 6000 and the call Board.Write("one ") under
  // notification/a. The text goes in unescaped, so it must not contain quotes or backslashes.
  void Post(const std::string& entry, int64_t time, const std::string& text) {
    Put("log", "notification/" + entry,
        R"({"time":)" + std::to_string(time) + R"(,"invoke":{"key":"Board.Write","args":[")" + text + "\"]}}");
  }
  // Compares the whole of what was heard, so an entry run twice or wrongly makes the wait fail.
  static bool UntilHeard(const std::string& text) {
    return WaitFor([&] { return heard == text; });
  }
};

}

TEST_F(Notifications, RunOnceFromTheLogInOn) {
  Post("old", 1000, "old ");
  AuthControl::state.SetState(STATE::LOGED_IN);
  // Gives the old entry time to arrive before the clock is set.
  for (int i = 0; i < 10; ++i) Await(NextFrame());
  TimeControl::SetTimestamp(5000);  // the first ping
  // 4999 lies just before the 5000 of the clock and must stay unheard, while 6000 is run.
  Post("late", 4999, "late ");
  Post("a", 6000, "one ");
  EXPECT_TRUE(UntilHeard("one "));

  AuthControl::state.SetState(STATE::LOG_OUT);
  AuthControl::state.SetState(STATE::LOGED_IN);
  Ask("POST", database.address + "/.peer/drop");  // the stream comes back with all it has told already
  // Same key and time with a new text: this must run, though the repeated "one " must not.
  Post("a", 6000, "two ");
  EXPECT_TRUE(UntilHeard("one two "));
}

TEST_F(Notifications, TellTheCurrentNotice) {
  std::string notice;
  NotificationControl::OnNotiTime.Add([&](NotificationTimeData& data) { notice = data.noti; });
  AuthControl::state.SetState(STATE::LOGED_IN);
  Put("log", "notiTime", R"({"noti":"NOTI_MAINTENANCE","time":9000})");
  EXPECT_TRUE(WaitFor([&] { return notice == "NOTI_MAINTENANCE"; }));
  EXPECT_EQ(NotificationControl::notiTimeData->time, 9000);
}

}
