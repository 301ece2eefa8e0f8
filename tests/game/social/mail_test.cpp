#include <gmock/gmock.h>

#include "game/data/sheets/sheets.h"
#include "game/social/mail/mail_control.h"
#include "lib/assets/sheet.h"
#include "lib/core/time_control.h"
#include "lib/ui/alarm_control.h"
#include "tests/lib/account/device.h"

using namespace M;

namespace {

constexpr int64_t now = 1767225600000;  // 2026

struct Letters : DeviceTest {
  ~Letters() override { MailControl::Dispose(), TimeControl::Dispose(); }
  static List<std::string> Keys(const List<Ptr<MailAssetData>>& rows) {
    List<std::string> keys;
    for (auto& row : rows) keys.push_back(row->key);
    return keys;
  }
  void Begin(const std::string& rows) {
    Sheets::Named("MailAssetData")->SetDataFromText(rows, 1);
    TimeControl::AskServer = []() -> Task<std::optional<int64_t>> { co_return now; };
    TimeControl::GetTimestamp();
    MailControl::Init();
    ASSERT_TRUE(WaitFor([] { return MailControl::IsInitedAssetMail; }));
  }
};

}

TEST_F(Letters, ToEverybodyOpenInTheirTimeAndABadOneCostsOnlyItself) {
  const std::string me = RegistGuest();
  Fail(R"({"path":"/)" + me + R"(/log/REFUSED","method":"GET","status":500})");
  Put("mail", me + "/log/TAKEN", R"({"k":"TAKEN"})");
  Begin(R"([{"key":"REFUSED","end":"2099-01-01T00:00:00Z"},
    {"key":"TAKEN","end":"2099-01-01T00:00:00Z"},
    {"key":"FOO","end":"2099-01-01T00:00:00Z","conditionList":[{"key":"FOO","condition":{"sign":"=","value":"1"}}]},
    {"key":"OVER","end":"2025-01-01T00:00:00Z"},
    {"key":"ENDLESS"},
    {"key":"NOW","end":"2099-01-01T00:00:00Z"},
    {"key":"SOON","start":"2026-01-01T00:00:30Z","end":"2099-01-01T00:00:00Z"}])");
  EXPECT_THAT(Keys(MailControl::EnableAssetMailList), testing::ElementsAre("NOW"));
  EXPECT_THAT(Keys(MailControl::CheckAssetMailList), testing::ElementsAre("SOON"));
  AlarmControl::ReadAlarm(MailControl::COMMON_ALARM_PATH);
  EXPECT_TRUE(WaitFor([] { return MailControl::EnableAssetMailList.size() == 2; }, 60));
  EXPECT_EQ(AlarmControl::Count(MailControl::COMMON_ALARM_PATH), 1);
}

TEST_F(Letters, ThatArriveLightTheDotOfTheirPage) {
  const std::string me = RegistGuest();
  Begin("[]");
  const auto arrives = [&](const char* box, int64_t end) {
    Put("mail", me + "/" + box, R"({"m1":{"k":"GIFT","c":1,"e":)" + std::to_string(end) + "}}");
    auto& letters =
        std::string(box) == "mail" ? MailControl::mailListData->mailDic : MailControl::mailListData->shopDic;
    EXPECT_TRUE(WaitFor([&] { return letters.Has("m1"); }));
  };
  arrives("mail", now - 1);
  EXPECT_EQ(AlarmControl::Count("MENU/MAIL"), 0) << "it has expired";
  arrives("shop", 0);
  EXPECT_EQ(AlarmControl::Count(MailControl::SHOP_ALARM_PATH), 1);
  EXPECT_EQ(AlarmControl::Count(MailControl::COMMON_ALARM_PATH), 0);
}
