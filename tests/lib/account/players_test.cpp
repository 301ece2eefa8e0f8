/*
 * Checks how players' records under user_info are written, searched and shared. Application
 * messages and the login state drive the user's own record, which the tests read back from the
 * database as the server would. Other players' records are put there directly and then fetched
 * through UserControl, by name, once, or as a shared record with listeners.
 */
#include <gmock/gmock.h>

#include "lib/core/message_center.h"
#include "lib/core/time_control.h"
#include "tests/lib/account/device.h"

namespace M {

namespace {

struct Players : DeviceTest {
  void Post(MMessage message) { MNotificationManager::PostNotification(program, {}, message); }
  // Compares the JSON text as the database returns it, so the order of the keys counts as well as
  // their values.
  bool UntilStored(const std::string& path, const std::string& json) {
    return WaitFor([&] { return Get("data", "user_info/" + path) == json; });
  }
  // The clock is disposed of because the tests set it by hand, and a time left over would reach
  // the next test.
  ~Players() override {
    TimeControl::Dispose();
    program->Destroy();
  }
  const Ref<Object> program = Object::New("program");
};

}

TEST_F(Players, AreSeenOnLineAndAway) {
  Post(MMessage::M_APPLICATION_PAUSE);  // nobody yet
  const std::string me = RegistGuest();
  // The database answers null for a path without data: neither the pause without a user nor the
  // registration alone has written a record.
  EXPECT_EQ(Get("data", "user_info"), "null");
  TimeControl::SetTimestamp(5000);
  AuthControl::state.SetState(STATE::LOGED_IN);
  // The record appears with LOGED_IN, and its time is the 5000 set just before.
  EXPECT_TRUE(UntilStored(me, R"({"state":"ON","last":5000})"));
  Post(MMessage::M_APPLICATION_PAUSE);
  EXPECT_TRUE(UntilStored(me + "/state", "\"OFF\""));
  TimeControl::SetTimestamp(9000);
  Post(MMessage::M_APPLICATION_RESUME);
  EXPECT_TRUE(UntilStored(me, R"({"state":"ON","last":9000})"));
  Post(MMessage::M_APPLICATION_QUIT);
  EXPECT_TRUE(UntilStored(me + "/state", "\"OFF\""));
}

TEST_F(Players, AreFoundByName) {
  RegistGuest();
  Put("data", "user_info", R"({"a":{"name":"Mia"},"b":{"name":"Mira"},"c":{"name":"Tomo"}})");
  // The optional tells "no answer yet" from "answered with nobody". The exact search for "Mi" ends
  // with an empty list, which still counts as an answer.
  const auto find = [](auto search, const std::string& name) {
    std::optional<List<std::string>> found;
    search(name, [&](const auto& users) { found = users.Keys(); }, {});
    EXPECT_TRUE(WaitFor([&] { return found.has_value(); }));
    return found.value_or(List<std::string>{});
  };
  // This search goes by the beginning of the name, so "Mi" finds Mia and Mira. The other one wants
  // the whole name: "Mia" finds one player and "Mi" none.
  EXPECT_THAT(find(&UserControl::FindSimpleUserDataOnce, "Mi"), testing::ElementsAre("a", "b"));
  EXPECT_THAT(find(&UserControl::GetSimpleUserDataOnce, "Mia"), testing::ElementsAre("a"));
  EXPECT_THAT(find(&UserControl::GetSimpleUserDataOnce, "Mi"), testing::IsEmpty());
  EXPECT_EQ(Await(UserControl::LoadUserInfoDataOnce("c"))->id, "c");
  EXPECT_FALSE(Await(UserControl::LoadUserInfoDataOnce("nobody")));
}

TEST_F(Players, ShareOneRecordEach) {
  RegistGuest();
  Put("data", "user_info/a", R"({"name":"Mia","level":3})");
  int told = 0;
  // Adds up the levels, so the sum shows how often a listener was called: 3 after the first
  // answer, 6 once the second request is served from the record.
  const auto hear = [&](UserInfoData& data) { told += data.level; };
  const Ptr<UserInfoData> record = UserControl::GetUserInfoData("a", hear);
  EXPECT_TRUE(WaitFor([&] { return told == 3; }));
  EXPECT_EQ(UserControl::GetUserInfoData("a", hear), record);
  EXPECT_EQ(told, 6);  // at once
  // An empty ID gives no record at all.
  EXPECT_FALSE(UserControl::GetUserInfoData("", hear));

  Put("data", "user_info/a", R"({"name":"Mira","level":3})");
  // 61'000 milliseconds is just over the minute a record may be kept without asking again.
  TimeControl::SetTimestamp(TimeControl::ServerUTCTime() + 61'000);
  UserControl::GetUserInfoData("a");
  // The pointer from the first request sees the new name, so the record is refreshed in place and
  // not replaced.
  EXPECT_TRUE(WaitFor([&] { return record->name == "Mira"; })) << "what nobody follows is at most a minute old";
}

TEST_F(Players, MayBeUnknownForAWhile) {
  RegistGuest();
  int told = 0;
  const auto hear = [&](UserInfoData&) { ++told; };
  const Ptr<UserInfoData> record = UserControl::GetUserInfoData("new", hear);
  // Loading the same ID to its end, and ten frames more, give an answer time to arrive. Without
  // them the two checks below would pass before anything could happen.
  Await(UserControl::LoadUserInfoDataOnce("new"));
  for (int i = 0; i < 10; ++i) Await(NextFrame());
  // A player without data still gets a record, but it stays unset and its listener silent.
  EXPECT_FALSE(record->IsSet());
  EXPECT_EQ(told, 0);

  Put("data", "user_info/a", R"({"name":"Mia"})");
  Fail(R"({"path":"/user_info/a","method":"GET","status":500})");
  UserControl::GetUserInfoData("a", hear);
  EXPECT_TRUE(WaitFor([&] {  // the next who asks gets an answer, and with them whoever met the failure
    // Asks without a listener, so told can rise only through the one passed in before the failure.
    UserControl::GetUserInfoData("a");
    return told > 0;
  }));
}

}
