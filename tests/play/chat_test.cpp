/*
 * Lets a player talk in a village through the real chat window, with Mia as the other voice, and
 * checks the log as well as the lines on the screen. Talk travels there before the test begins.
 * The test then goes through the channels, the flood limit, private lines, finds that share a
 * line, blocking, and limits and notices from the server. The window is closed and opened several
 * times on the way, as lines that arrive meanwhile must be there afterwards, and none twice.
 */
#include <gtest/gtest.h>

#include "game/character/control/mino_control.h"
#include "game/display/main_menu_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/social/chat/chat_cell.h"
#include "game/social/chat/chat_main_ui.h"
#include "game/social/chat/chat_scene_ui.h"
#include "game/social/chat/setting_control.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// The evening is a member, so it exists before the constructor's body runs, although it is
// declared last. ASSERT can't be used in a constructor: a journey that fails is noted and the test
// still starts.
struct Talk : testing::Test {
  Talk() {
    evening.ComeHome();
    PlaceControl::Move("VILLIGE");
    EXPECT_TRUE(Driver::Until([] { return MinoControl::minoDic.Has("mia") && Driver::Shown("GameMenuUI/bt_menu"); }));
    Driver::Frames(120);
  }
  // Asks for a single line; an empty log gives an empty string, so nothing is read from an empty
  // list.
  static std::string LastLine() {
    const auto& log = ChatControl::ChatLogger->GetLog(~0, 1);
    return log.empty() ? "" : log[0]->msg;
  }
  // Also when a name came late, a menu opened or the field for a name took its place.
  static bool LastLineIsSeen() {
    // Compares the lower edges in world coordinates, where y grows upwards: with the view's edge
    // at 100, a line that ends at 120 is seen and one that ends at 90 is cut off. The window must
    // be open, or at(0) throws, and it must hold at least one line.
    Driver::Frames(10);
    const auto bottom = [](const Object& of) { return of.ToWorld(Vec3(of.Get<Rect>()->Inner().min, 0)).y; };
    const auto window = Object::All<ChatSceneUI>().at(0);
    return bottom(*window->chatMessageItemContainer->Children().back()) >= bottom(*window->chatScroll->object);
  }
  Evening evening;
};

// Mia greets whoever comes near; then two players talk.
TEST_F(Talk, NearbyToAllAndInPrivate) {
  ASSERT_TRUE(MeetMia([] { return !Object::All<ChatBoxUI>().empty(); })) << "a bubble over her";
  Driver::Frames(30);
  evening.Picture("greeting");
  // Sent while the window is still closed, so it has to open at the end of a log that is already
  // long.
  for (int i = 1; i <= 15; ++i) ChatControl::SendSystemChat("Tide " + std::to_string(i));
  TapOn("GameMenuUI/chatMainUI");
  ASSERT_TRUE(UntilShown("chatSceneUI/bt_send"));
  Driver::Frames(30);
  EXPECT_TRUE(LastLineIsSeen());
  // Waits until the newest line in the log equals the words exactly, so a line from somebody else
  // that comes right after would hide it. The field must keep the focus, or a player would have to
  // tap it before each line.
  const auto say = [&](const std::string& words) {
    Driver::Write("chatSceneUI/chatInputField", words);
    TapOn("chatSceneUI/bt_send");
    EXPECT_TRUE(Driver::Until([&] { return LastLine() == words; }, 3)) << words;
    EXPECT_TRUE(Object::All<ChatSceneUI>().at(0)->chatInputField->Focused()) << "the next words follow";
  };
  // Seven lines in a row still pass; the eighth, sent straight after them, brings the alert.
  for (int i = 1; i <= 7; ++i) say("Who sails with me? " + std::to_string(i));
  Driver::Write("chatSceneUI/chatInputField", "Once more");
  TapOn("chatSceneUI/bt_send");
  EXPECT_TRUE(UntilShown("DisappearAlertUI")) << "too often";
  Driver::Frames(20);
  evening.Picture("window");
  EXPECT_TRUE(LastLineIsSeen());
  EXPECT_FALSE(Driver::Shown("chatSceneUI/bt_down"));
  // Scrolls away from the newest line. The button down is hidden at the end of the log, appears
  // here, and must vanish again once it has led back.
  Object::All<ChatSceneUI>().at(0)->chatScroll->SetShare({0, 1});
  ASSERT_TRUE(UntilShown("chatSceneUI/bt_down"));
  evening.Picture("earlier");
  TapOn("chatSceneUI/bt_down");
  EXPECT_TRUE(LastLineIsSeen());
  EXPECT_FALSE(Driver::Shown("chatSceneUI/bt_down"));

  TapOn("chatSceneUI/bt_channel");  // to whoever is near
  say("Hello Mia, is the boat here?");
  TapOn("chatSceneUI/bt_channel");
  TapOn("chatSceneUI/bt_channel");  // past the guild, to one alone
  EXPECT_TRUE(LastLineIsSeen());
  Driver::Write("chatSceneUI/if_secretName", UserControl::MyUserInfoData()->name);
  Driver::Write("chatSceneUI/chatInputField", "Dear me");
  TapOn("chatSceneUI/bt_send");
  // Too many lines raised the same alert window before, so its being shown proves nothing; the
  // title tells which message it is.
  EXPECT_TRUE(Driver::Until([] {
    return Driver::Shown("DisappearAlertUI") &&
           Driver::Text("DisappearAlertUI/tf_title") == MLocaleManager::Get("NOT_FOUND_USER");
  })) << "one doesn't talk to oneself";
  EXPECT_NE(LastLine(), "Dear me");
  Driver::Write("chatSceneUI/if_secretName", "Mia");
  // The tag must reach the log as it was typed, as say compares the whole text.
  say("Between us: <size=90>tags");
  Driver::Frames(30);
  evening.Picture("private");
  // Looks at the cells in the window rather than at the log, since a tab that is switched off
  // hides lines that the log still has. Part of a line is enough.
  const auto isRead = [](std::string_view words) {
    const auto cells = Object::All<ChatSceneUI>().at(0)->chatMessageItemContainer->Below<ChatCell>();
    return std::ranges::any_of(cells,
                               [=](auto& cell) { return cell->tf_message->text.find(words) != std::string::npos; });
  };
  const char* tab = "chatTabGO/\"Private\"";
  Driver::Tap(tab);
  EXPECT_TRUE(Driver::Until([&] { return !isRead("Between us"); }, 1));
  say("Are you there?");
  EXPECT_TRUE(isRead("Between us")) << "whoever writes there reads it again";
  // The same tap that hid the private lines before. Mia's whisper then arrives while the window is
  // closed, and opening it must show her words all the same.
  Driver::Tap(tab);
  Driver::Back();
  ASSERT_TRUE(UntilGone("chatSceneUI"));
  const auto whisper = Make<ChatData>();
  whisper->id = "mia";
  whisper->msg = "I am.";
  whisper->t = TimeControl::ServerUTCTime();
  ChatControl::PrivateChannel()->ReciveChatData("", whisper);
  TapOn("GameMenuUI/chatMainUI");
  ASSERT_TRUE(UntilShown("chatSceneUI/bt_send"));
  EXPECT_TRUE(Driver::Until([&] { return isRead("I am."); }, 3)) << "its dot led here";
  Driver::Frames(20);
  evening.Picture("private_again");

  const auto lines = [] { return Object::All<ChatSceneUI>().at(0)->chatMessageItemContainer->Children().size(); };
  size_t before = lines();
  // Three finds of one piece each must end as one line that says 3, so the count of lines grows by
  // 1 and not by 3.
  for (int found = 0; found < 3; ++found) {
    InventoryControl::AddedItem("WOOD", 1);
    LogMessageUI::Show("WOOD", 1);
  }
  Driver::Frames(30);
  EXPECT_EQ(lines(), before + 1);
  EXPECT_TRUE(Driver::Shown("chatSceneUI/\"Wood × 3\"")) << "a hunt goes on, and drowns nobody's words";
  EXPECT_FALSE(Driver::Shown("LogMessageItemUI")) << "nor covers them";
  // Opening the window again builds on the same log: were lines added a second time, the count
  // would rise by far more than the one that Mia may add.
  before = lines();
  Driver::Back();
  ASSERT_TRUE(UntilGone("chatSceneUI"));
  TapOn("GameMenuUI/chatMainUI");
  ASSERT_TRUE(UntilShown("chatSceneUI/bt_send"));
  EXPECT_LE(lines(), before + 1) << "each line once; Mia may have answered";
  EXPECT_TRUE(LastLineIsSeen());
  const auto fromMia = Make<ChatData>();
  fromMia->id = "mia";
  fromMia->msg = "The lanterns are lit.";
  // Handed straight to the channel, as if it had come from the server. The frames after it let its
  // cell appear, so that the last child is Mia's line and its menu can be opened.
  ChatControl::RegionChannel()->ReciveChatData("", fromMia);
  Driver::Frames(30);
  const auto last = Object::All<ChatSceneUI>().at(0)->chatMessageItemContainer->Children().back()->Get<ChatCell>();
  last->OnClick();
  EXPECT_TRUE(last->menuGO->Active());
  EXPECT_TRUE(LastLineIsSeen());
  evening.Picture("line_menu");

  SettingControl::AddBan("mia");
  Driver::Frames(30);
  EXPECT_TRUE(SettingControl::BanData.BanSet().count("mia"));
  TapOn("chatSceneUI/bt_ban");
  Driver::Frames(30);
  evening.Picture("blocked");
  Driver::Back();
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("chatSceneUI"); })) << "the key closes the window alone";
  EXPECT_TRUE(Driver::Shown("GameMenuUI/bt_menu"));
  TapOn("GameMenuUI/chatMainUI");
  EXPECT_TRUE(UntilShown("chatSceneUI/chatMessageItemContainer")) << "it opens on what is said";
  Driver::Back();
  ASSERT_TRUE(UntilGone("chatSceneUI"));
  server::Cloud& cloud = evening.Server().TheWorld().cloud;
  const std::string limit = "setting/" + UserControl::userID() + "/chatLimit";
  // Lies ahead of the server's time, so that both the limit and the notice are still in force when
  // the client hears of them.
  const int64_t later = TimeControl::ServerUTCTime() + 600'000;
  cloud.Put("log", limit, later);
  cloud.Put("log", "notiTime", {{"noti", "We close at ten. Please find a safe place for the night."}, {"time", later}});
  EXPECT_TRUE(Driver::Until([&] { return ChatControl::ServerChatLimitTime == later; }));
  // Writing null takes the entry away, and the client must go back to 0, which stands for no
  // limit.
  cloud.Put("log", limit, nullptr);
  EXPECT_TRUE(Driver::Until([] { return ChatControl::ServerChatLimitTime == 0; })) << "whoever is pardoned may speak";
  EXPECT_TRUE(UntilShown("NotiAlertUI/tf_noti"));
  Driver::Frames(60);
  evening.Picture("hud");
  // The notice is only hidden while the bag is open: closing the bag must bring it back without a
  // new message.
  TapOn("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryUI"));
  EXPECT_FALSE(Driver::Shown("NotiAlertUI/tf_noti")) << "a page has its buttons there";
  Driver::Back();
  EXPECT_TRUE(UntilShown("NotiAlertUI/tf_noti"));
}

}
