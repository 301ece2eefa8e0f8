#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "game/social/chat/chat_control.h"
#include "game/start/prepare.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/ui/widgets/tabs.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/mui_manager.h"

namespace {

struct GameScreensTest : testing::Test {
  GameScreensTest() {
    PrepareGame();
    App::Begin({.window = false, .frame = .05f});
  }
  ~GameScreensTest() override { App::End(); }
  static void Pass(float seconds) {
    for (float time = 0; time < seconds; time += .05f) App::Step();
  }
};

TEST_F(GameScreensTest, LinesOfTheFeedComeOneByOneAndPushTheOthersUp) {
  auto feed = LogMessageUI::Create();
  feed->delay = 0;
  feed->duration = 1e6f;
  LogMessageUI::Show("GOLD", 50);
  LogMessageUI::Show("Not ready yet.");
  LogMessageUI::Show("EXP", 1200);
  Pass(1);
  const auto lines = Object::All<LogMessageItemUI>();
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(lines[0]->icon->sprite + lines[0]->tf_message->text, "LOG_GOLD+50");
  EXPECT_EQ(lines[1]->tf_message->text, "Not ready yet.");
  EXPECT_FALSE(lines[1]->icon->object->Active());
  const float step = lines[0]->Height() + feed->space;
  for (int i : {0, 1, 2}) EXPECT_FLOAT_EQ(lines[i]->RectTrans()->pos.y, step * static_cast<float>(2 - i));
  for (auto& line : lines) line->hideTime = 0;
  Pass(.1f);
  EXPECT_TRUE(Object::All<LogMessageItemUI>().empty());

  for (int i = 0; i < 300; ++i) {  // a phone wakes
    LogMessageUI::Show("GOLD", 5);
    LogMessageUI::Show("Not ready yet.");
  }
  Pass(1);
  int64_t gold = 0;
  for (auto& line : Object::All<LogMessageItemUI>())
    gold += TryNumber<int>(line->tf_message->text.substr(1)).value_or(0);
  EXPECT_EQ(Object::All<LogMessageItemUI>().size(), 4u);
  EXPECT_EQ(gold, 1500);

  LogMessageUI::Show("GOLD", 355);
  feed->Close();
  Pass(.5f);
  LogMessageUI::Create();
  Pass(.5f);
  EXPECT_TRUE(Object::All<LogMessageItemUI>().empty()) << "somebody else's, who played before the restart";
}

TEST_F(GameScreensTest, TheFeedHearsOnlyWhatIsMeantForItAlone) {
  LogMessageUI::Create();
  ChatControl::ChatReceiver.Add(&LogMessageUI::ReciveChatMessage);
  const auto say = [](int type, const char* message, Dict<std::string, boost::json::value> data) {
    auto line = Make<ChatData>();
    line->type = type;
    line->msg = message;
    line->data = std::move(data);
    ChatControl::ChatReceiver(line);
  };
  LogMessageUI::IsEnable = false;
  say(ChannelData::LOG, "never seen", {});
  LogMessageUI::IsEnable = true;
  say(ChannelData::LOG | ChannelData::SYSTEM, "never seen", {});
  say(ChannelData::LOG, "not read", {{"WOOD", 3}, {"GOLD", 5}});
  say(ChannelData::LOG, "Hello", {});
  Pass(1);
  const auto lines = Object::All<LogMessageItemUI>();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0]->icon->sprite + lines[0]->tf_message->text, "LOG_WOOD+3");
  EXPECT_EQ(lines[1]->tf_message->text, "Hello");
  Pass(1.5f);
  EXPECT_TRUE(Object::All<LogMessageItemUI>().empty()) << "two seconds each";

  MUIManager::ShowConfirm("Sure?", {}, {});
  say(ChannelData::LOG, "", {{"WOOD", 4}});
  LogMessageUI::Show("GOLD", 5);
  Pass(1);
  ASSERT_EQ(Object::All<LogMessageItemUI>().size(), 1u) << "the fight behind the window tells nothing, the server does";
  EXPECT_EQ(Object::All<LogMessageItemUI>()[0]->tf_message->text, "+4");
  MUIManager::TakesBack()->Close();
  Pass(2);

  for (int power : {61, 62, 78}) LogMessageUI::ShowLatest("ICON_POWER", "P ", power);  // three things put on at once
  Pass(1);
  ASSERT_EQ(Object::All<LogMessageItemUI>().size(), 1u);
  LogMessageUI::ShowLatest("ICON_POWER", "P ", 86);
  Pass(.5f);
  ASSERT_EQ(Object::All<LogMessageItemUI>().size(), 1u) << "the older one isn't true any more";
  EXPECT_EQ(Object::All<LogMessageItemUI>()[0]->tf_message->text, "P 86");
  Pass(2);

  for (int i = 0; i < 8; ++i) {
    LogMessageUI::Show("No foe is near.");
    Pass(.4f);
    ASSERT_EQ(Object::All<LogMessageItemUI>().size(), 1u) << "however often one strikes";
  }
  Pass(2);
  EXPECT_TRUE(Object::All<LogMessageItemUI>().empty());
}

TEST_F(GameScreensTest, TabsTellWhenAnotherIsChosen) {
  auto made = Object::New("bar");
  made->Add<Rect>()->size = {400, 84};
  auto bar = made->Add<TabUI>();
  bar->isDynamic = true;
  bar->selectedTab = "GOLD";
  bar->tabContainer = Object::New("tabs", made);
  bar->tabContainer->Add<Rect>();
  auto mark = Object::New("mark", made)->Add<Rect>();
  bar->tapTrans = mark;
  std::string told;
  bar->TabChange.Add([&](const std::string& tab) { told += tab + " "; });
  bar->SetData({"GOLD", "WOOD", "CASH", "EXIT"});
  EXPECT_EQ(mark->Size().x, 100);
  EXPECT_EQ(mark->object->LocalPos().x, -150);
  bar->SetSelectedTab("GOLD");
  bar->tabItemList[2]->OnClickTab();
  EXPECT_EQ(told, "CASH ");
  made->SetLocalPos({0, -60, 0});  // its screen is still gliding in
  Pass(.4f);
  EXPECT_EQ(mark->object->LocalPos().y, 0);
  bar->SetData({});
  EXPECT_TRUE(bar->tabItemList.empty());
}

}
