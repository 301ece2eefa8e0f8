/*
 * Loads a table of letters to everybody, lets the mail control sort them into open and waiting
 * ones, then moves the clock until a waiting one opens. What a player has taken stands in a stored
 * log, and a letter whose log or condition fails is left out without stopping the others.
 */
#include <gmock/gmock.h>

#include "engine/app/app.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/sheets.h"
#include "game/social/mail/mail_control.h"
#include "lib/assets/sheet.h"
#include "lib/core/time_control.h"
#include "tests/lib/account/device.h"

using namespace M;

namespace {

constexpr int64_t now = 1767225600000;  // 2026

struct Letters : DeviceTest {
  Letters() {
    RegisterSheets();
    App::Begin({.window = false, .frame = 0.25f});
  }
  ~Letters() override {
    MailControl::Dispose();
    TimeControl::Dispose();
    App::End();
  }
  static List<std::string> Keys(const List<Ptr<MailAssetData>>& rows) {
    List<std::string> keys;
    for (auto& row : rows) keys.push_back(row->key);
    return keys;
  }
  void Begin(const std::string& rows) {
    Sheets::Named("MailAssetData")->SetDataFromText(rows, 1);
    // The time comes from here, not from a server, and is asked for before Init, since the letters
    // are sorted by it.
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
  // REFUSED has a log that can't be read, TAKEN has one already, and FOO has a condition on an
  // unknown key. OVER has ended and ENDLESS names no end. SOON begins 30 seconds after now, so it
  // waits.
  Begin(R"([{"key":"REFUSED","end":"2099-01-01T00:00:00Z"},
    {"key":"TAKEN","end":"2099-01-01T00:00:00Z"},
    {"key":"FOO","end":"2099-01-01T00:00:00Z","conditionList":[{"key":"FOO","condition":{"sign":"=","value":"1"}}]},
    {"key":"OVER","end":"2025-01-01T00:00:00Z"},
    {"key":"ENDLESS"},
    {"key":"NOW","end":"2099-01-01T00:00:00Z"},
    {"key":"SOON","start":"2026-01-01T00:00:30Z","end":"2099-01-01T00:00:00Z"}])");
  EXPECT_THAT(Keys(MailControl::EnableAssetMailList), testing::ElementsAre("NOW"));
  EXPECT_THAT(Keys(MailControl::CheckAssetMailList), testing::ElementsAre("SOON"));

  const auto shown = MailControl::mailListData->Refreshes();
  TimeControl::SetTimestamp(now + Calendar::MINUTE);
  MailControl::CHECK_SECOND_LEFT = 1;
  // Eight frames of 0.25 make two seconds, longer than the one second left until the next look.
  for (int frame = 0; frame < 8; ++frame) App::Step();
  EXPECT_THAT(Keys(MailControl::EnableAssetMailList), testing::ElementsAre("NOW", "SOON"));
  EXPECT_GT(MailControl::mailListData->Refreshes(), shown) << "an open list must show it";
}
