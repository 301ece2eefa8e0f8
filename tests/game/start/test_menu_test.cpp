/*
 * Drives the test menu without a window: entries filed by path, the log of a routine, watched
 * numbers, and requests to a platform server that a local peer plays. Rows reads what the open
 * menu shows, and the tests compare it after opening a folder. The menu's entries are static, so
 * the fixture clears them before each test and closes the menu before the app ends.
 */
#include "lib/ui/test_menu.h"

#include <gmock/gmock.h>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "game/start/prepare.h"
#include "lib/net/platform/tarn_crypt.h"
#include "lib/net/platform/tarn_util_sample.h"
#include "tests/peer.h"

namespace {

struct Purse : Counted {
  int gold = 5;
  // Lists gold so that it can be looked up by name, as the watcher does; silver is not there.
  FIELDS(Purse, gold)
};

struct Menu : testing::Test {
  Menu() {
    PrepareGame();
    App::Begin({.window = false, .frame = .05f});
    MTest::Clear();
  }
  ~Menu() override {
    MTest::Exit();
    App::End();
    LogTo({});
  }
  static List<std::string> Rows() {
    List<std::string> rows;
    // Rows that are switched off remain in the container and are passed over.
    for (auto& row : Object::Any<MTest>()->_containerTrans->Children())
      if (row->Active()) rows.push_back(row->Get<MTestItem>()->text->text);
    return rows;
  }
};

TEST_F(Menu, FilesItsEntriesByPath) {
  std::string told;
  MTest::AddButton("Tools/Reset", [&] { told += "reset"; });
  MTest::AddButtonWithText("Tools/World/Go", [&](const std::string& text) { told += text; });
  MTest::Open();
  Driver::Frames(2);
  EXPECT_THAT(Rows(), testing::ElementsAre("CLOSE", "[Tools]"));
  MTest::Into("Tools");
  Driver::Frames(2);
  EXPECT_THAT(Rows(), testing::ElementsAre("< BACK", "Reset", "[World]"));
  MTest::Into("World");
  EXPECT_EQ(MTest::navigateString, "Tools/World/");
  // Goes from Tools/World/ up to Tools/ and then to the top, where a further step back changes
  // nothing.
  for (const char* above : {"Tools/", "", ""}) {
    MTest::Back();
    EXPECT_EQ(MTest::navigateString, above);
  }
}

TEST_F(Menu, RunsRoutinesInsideTheirStart) {
  List<std::string> lines;
  Scene::Load("TestScene");
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("_bt_openTrans"); }));
  Driver::Tap("_bt_openTrans");
  Driver::Frames(10);
  MTest::Into("Routines");
  Driver::Frames(2);
  // Keeps the last word of each line. Without a blank, rfind gives npos, and adding 1 wraps to 0,
  // so the whole line is kept.
  LogTo([&](Level, std::string_view line) { lines.push_back(std::string(line.substr(line.rfind(' ') + 1))); });
  // Row 0 leads back, so 1 is the first routine. No frame runs between the click and the check:
  // the lines must have been written before OnClick returns.
  Object::Any<MTest>()->_containerTrans->Children()[1]->Get<MTestItem>()->OnClick();
  EXPECT_THAT(lines, testing::ElementsAre("start", "test()", "test()2", "test()3", "started"));
}

TEST_F(Menu, ShowsWatchedNumbers) {
  auto purse = Make<Purse>();
  MWatcher::AddWatch("Gold", purse, "gold");
  // An unknown field does no harm: its name is shown without a number.
  MWatcher::AddWatch("Nothing", purse, "silver");
  MTest::Open();
  // Changed after the menu was opened, so the 7 shows that the number is read again while it is on
  // the screen.
  purse->gold = 7;
  Driver::Frames(2);
  EXPECT_EQ(Driver::Text("displayText"), "Gold: 7\nNothing\n");
}

TEST_F(Menu, AsksThePlatformServer) {
  Scene::Load("TestScene");
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("_bt_openTrans"); }));
  Driver::Tap("_bt_openTrans");
  Driver::Frames(2);
  EXPECT_THAT(Rows(), testing::ElementsAre("CLOSE", "[Routines]", "Platform"));
  Object::Any<MTest>()->_containerTrans->Children()[2]->Get<MTestItem>()->OnClick();
  MTest::Close();
  Driver::Frames(2);

  // The button to press, what the server says, and the text that must appear. No two neighbours
  // expect the same text, so a result left from the case before can't pass for the new one.
  const struct {
    void (TarnUtilSample::*button)();
    std::string reply, shown;
  } cases[] = {
      {&TarnUtilSample::BtnCryptTest, R"({"success":true,"detail":{"testStr":"Test","testInt":1,"testDouble":1.5}})",
       "응답 성공\ncryptTest (TarnHttpsObject):Test\ntestInt:1\ntestDouble:1.5"},
      {&TarnUtilSample::BtnServerTime, R"({"currentTime":"noon"})", "noon"},
      {&TarnUtilSample::BtnMailList, R"({"result":[]})", "메시지가 없습니다. 메일 보내기로 보낸 후 확인 바람!"},
      {&TarnUtilSample::BtnSendMail, R"({"success":true})", "성공"},
      {&TarnUtilSample::BtnMailConfirm, R"({"success":false})", "실패"},
      {&TarnUtilSample::BtnServerTime, "", "응답 실패"},
  };
  std::string reply;
  Peer peer([&](Peer::Line& line) {
    const std::string head = line.ReadTo("\r\n\r\n");
    // "Content-Length: " has 16 characters, and stoul stops at the end of the number. The body is
    // read to its end before the answer goes out.
    line.Read(std::stoul(head.substr(head.find("Content-Length: ") + 16)));
    // Encrypted with the key that the client is given below, or it could not read the answer. An
    // empty reply goes out as an empty body and stands for failure.
    const std::string answer = reply.empty() ? "" : TarnCrypt::AESEncrypt256(reply, "12345");
    line.Write("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(answer.size()) + "\r\n\r\n" +
               answer);
  });
  TarnHttpsObject::setHollinService(peer.Url(), "island", "12345");
  for (auto& [button, said, shown] : cases) {
    reply = said;
    (Object::Any<TarnUtilSample>().Get()->*button)();
    Driver::Frames(1);
    EXPECT_TRUE(Driver::Until([&] { return Driver::Text("txtResult") == shown; })) << shown;
  }
}

}
