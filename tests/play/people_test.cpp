// An evening with others: friends, boards, and whom one watches.
#include <gtest/gtest.h>

#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/display/main_menu_control.h"
#include "game/hero/character_popups.h"
#include "game/social/chat/chat_control.h"
#include "game/social/chat/setting_control.h"
#include "game/social/people/friends_control.h"
#include "game/social/people/my_board_popup.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "server/requests/people.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// The server belongs to the evening, so the evening has to be declared first: members are made in
// this order and go in the reverse one.
struct People : testing::Test {
  Evening evening;
  server::GameServer& game = evening.Server();

  // Returns a signed-in player who already has a place and the given name. The caller must keep
  // the result for as long as the guest should stay. The callback holds a reference to the visitor
  // itself, which remains valid when the pointer is handed on. A failed wait is merely noted,
  // because ASSERT can't be used in a function that returns something.
  std::unique_ptr<server::Visitor> Guest(const std::string& id, const std::string& name) {
    auto guest = std::make_unique<server::Visitor>(game.Loop(), game.SocketPort(), id);
    game.TheWorld().cloud.SignInAs(id, [&guest = *guest](const std::string& token) { guest.LogIn(token); });
    EXPECT_TRUE(Driver::Until([&] { return game.PlayerOf(id) && game.PlayerOf(id)->place; }));
    guest->Ask("User.ChangeName", {name});
    Driver::Frames(10);
    return guest;
  }
  // Waits for the screen, lets it come to rest for 60 frames and takes the picture. It opens
  // nothing itself; the tap or call before it does.
  void Open(const char* picture, const char* screen) {
    ASSERT_TRUE(UntilShown(screen)) << screen;
    Driver::Frames(60);
    evening.Picture(picture);
  }
};

}

TEST_F(People, BecomeFriendsAndLeaveSomethingOnEachOthersBoards) {
  evening.ComeHome();
  const std::string me = UserControl::userID();
  const auto ann = Guest("ann", "Ann"), tomo = Guest("tomo", "Tomo");
  // The client goes back to its start screen, so the request and the message below arrive while
  // its player is away. The alarm has to tell of them after the start.
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("bt_start"));
  ann->Ask("Friends.Request", {me});
  ann->Ask("Social.PostToBoard", {me, "Your apricots look ripe!"});
  Driver::Frames(30);
  TapOn("bt_start");
  ASSERT_TRUE(UntilShown("chatMainUI/alarmGO")) << "somebody has asked meanwhile";
  Driver::Frames(60);
  evening.Picture("hud");
  // The chat asks for a name and an alert comes up in the same moment. Neither may push the other
  // away: the alert is closed first, and the chat is still there to be left.
  ChatControl::StartPrivateChat("tomo");
  MUIManager::ShowAlert("Meanwhile", "");
  ASSERT_TRUE(UntilShown("chatSceneUI/if_secretName"));
  EXPECT_TRUE(Driver::Shown("MAlert")) << "it came while his name was asked for";
  TapOn("MAlert/tf_ok");
  ASSERT_TRUE(UntilGone("MAlert"));
  Driver::Back();
  ASSERT_TRUE(UntilGone("chatSceneUI"));

  TargetControl::SetCurrentSpotAndEvent("n1", "BOARD");
  ASSERT_TRUE(UntilShown("MyBoardItemUI"));
  Driver::Frames(60);
  Driver::Write("MyBoardPopup/if_message", "Take an apricot, leave a word!");
  TapOn("MyBoardPopup/tf_edit");
  Open("my_board", "DisappearAlertUI");
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  // Opened a second time, since the text on the first popup would prove just what was typed, not
  // what was stored.
  TargetControl::SetCurrentSpotAndEvent("n1", "BOARD");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("if_message/text").starts_with("Take"); })) << "it was kept";
  // The second round begins on the board that the first one left behind, which shows that it still
  // takes taps after a chat has lain over it.
  for (int time = 0; time < 2; ++time) {
    TapOn("MyBoardItemUI/\"Ann\"");
    TapOn("CharacterPopupUI/bt_chat");
    Open("chat_over_board", "chatSceneUI/if_secretName");
    EXPECT_TRUE(Driver::Shown("chatSceneUI/chatPanelGO"));
    TapOn("chatSceneUI/bt_ban");
    Driver::Back();
    ASSERT_TRUE(UntilGone("chatSceneUI")) << "the key closes what lies on top";
    EXPECT_TRUE(Driver::Shown("MyBoardPopup"));
  }
  Driver::Back();

  TapOn("GameMenuUI/bt_friends");
  Open("nobody", "FriendListPopupUI");
  // The tabs are used by number: 1 holds those who have asked, 2 the search and 0 the friends.
  TapOn("FriendListPopupUI/tabItemList[1]");
  Open("asked", "FriendListItemUI/addGO");
  TapOn("FriendListItemUI/addGO");
  ASSERT_TRUE(Driver::Until([] { return FriendsControl::GetState("ann") == FRIEND_STATE::FRIEND; }));
  EXPECT_TRUE(Driver::Until([] { return Driver::Text("DisappearAlertUI/tf_title") == "You have a new friend."; }, 2));
  TapOn("FriendListPopupUI/tabItemList[2]");
  // The beginning of a name must be enough: "To" has to find Tomo, who is no friend yet and so can
  // be added.
  Driver::Write("FriendListPopupUI/if_search", "To");
  TapOn("FriendListPopupUI/tf_search");
  Open("found", "FriendListItemUI/addGO");
  TapOn("FriendListPopupUI/tabItemList[0]");
  TapOn("FriendListItemUI/tf_nick");
  Open("friend", "FriendListItemUI/followGO");
  TapOn("FriendListItemUI/bt_look");
  Open("who", "CharacterPopupUI");
  // Remembered before Ann grows stronger at the server. The popup stays open meanwhile, so it must
  // renew the number by itself.
  const std::string power = Driver::Text("CharacterPopupUI/tf_power");
  server::Changes(game.TheWorld(), *game.TheWorld().players.At("ann")).Set(&MinoData::STR, 40);
  EXPECT_TRUE(Driver::Until([&] { return Driver::Text("CharacterPopupUI/tf_power") != power; }, 5)) << "today's";
  Driver::Back();
  Driver::Frames(40);
  TapOn("FriendListItemUI/chatGO");
  ASSERT_TRUE(UntilShown("chatSceneUI/if_secretName"));
  EXPECT_EQ(Driver::Text("chatSceneUI/if_secretName/text"), "Ann");
  Driver::Frames(40);
  evening.Picture("to_her_alone");
  Driver::Back();
  Driver::Frames(40);
  // Sent as a raw chat frame to our player alone.
  const auto whisper = [&](server::Visitor& guest) {
    guest.Send({{"t", 9}, {"a", "CHAT_P"}, {"r", me}, {"b", {{"d", "Shall we sail?"}}}});
  };
  // Tomo is blocked and whispers first; after him Ann sends the very same words. Her alarm proves
  // that whispers do raise one, so the silence after his was due to the block.
  SettingControl::AddBan("tomo");
  whisper(*tomo);
  Driver::Frames(60);
  EXPECT_FALSE(Driver::Shown("chatMainUI/unread/alarmGO")) << "from somebody blocked";
  whisper(*ann);
  ASSERT_TRUE(UntilShown("chatMainUI/unread/alarmGO"));
  Driver::Frames(30);
  evening.Picture("unread");
  TapOn("GameMenuUI/chatMainUI");
  EXPECT_TRUE(UntilGone("chatMainUI/unread/alarmGO"));
  Driver::Back();
  Driver::Frames(40);
  TapOn("GameMenuUI/bt_friends");
  TapOn("FriendListItemUI/tf_nick");

  TapOn("FriendListItemUI/followGO");
  // An island has the id of its owner, so the place "ann" is her home.
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::PlaceID() == "ann"; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(120);
  evening.Picture("island");
  TargetControl::SetCurrentSpotAndEvent("n1", "BOARD");
  Open("board", "MyBoardPopup");
  Driver::Write("MyBoardPopup/if_guest", "What a lovely house");
  TapOn("MyBoardPopup/bt_post");
  ASSERT_TRUE(Driver::Until([] { return Object::All<MyBoardItemUI>().size() == 2; })) << "below it the welcome";
  game.Advance(60'000);
  server::Player& mine = *game.TheWorld().players.At(me);
  // Two are given and one is left behind as a present, so the server must count exactly one
  // afterwards. The wait makes sure that the client knows of them before it offers things to
  // choose from.
  evening.Give({{"POTION", 2}});
  ASSERT_TRUE(Driver::Until([] { return DataControl::MyLoadData->inventoryData->data.Has("POTION"); }));
  TapOn("MyBoardPopup/presentGO");
  Open("presents", "ItemSelectItemUI");
  TapOn("ItemSelectItemUI/button");
  ASSERT_TRUE(Driver::Until([&] { return CountOf(mine, "POTION") == 1; }));
  Driver::Frames(90);
  evening.Picture("her_board");
  TapOn("MyBoardItemUI/\"" + mine.name + "\"");
  Open("guest", "CharacterPopupUI");
  Driver::Back();
  Driver::Frames(40);
  // Nobody has this id. The popup has to open nevertheless, say that the player has left, and
  // offer neither a chat nor a friendship.
  CharacterPopupUI::Create("gone");  // who wrote here and has deleted the account since
  Open("gone", "CharacterPopupUI");
  EXPECT_EQ(Driver::Text("CharacterPopupUI/tf_userName"), MLocaleManager::Get("PLAYER_LEFT"));
  EXPECT_FALSE(Driver::Shown("CharacterPopupUI/bt_chat") || Driver::Shown("CharacterPopupUI/bt_addFriends"));
  Driver::Back();
  Driver::Frames(40);
  EXPECT_TRUE(Driver::Shown("MyBoardPopup"));
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));

  for (const char* watched : {"ann", "tomo"}) SettingControl::AddWatch(watched);
  ASSERT_TRUE(Driver::Until([] { return SettingControl::WatchData->watch.size() == 2; }));
  MainMenuControl::gameMenuUI->OnClickWatch();
  Open("watched", "WatchCell");
  Driver::Back();
  PlaceControl::Follow("tomo");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::PlaceID() == "tomo"; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  TargetControl::SetCurrentSpotAndEvent("n1", "BOARD");
  Open("empty_board", "MyBoardPopup");
  // Tomo has written nothing for his guests: the field stays empty, while the list still holds the
  // welcome.
  EXPECT_EQ(Driver::Text("if_message/text"), "");
  EXPECT_EQ(Driver::Text("MyBoardItemUI/tf_msg"), MLocaleManager::Get("NOTICE_WELCOME"));
  // The language changes before the journey, so the friends' list is opened anew in Korean for its
  // picture. English returns before the question about the friendship is asked.
  MLocaleManager::SetISOCode("ko");
  PlaceControl::Follow("mia");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::PlaceID() != "tomo"; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  TapOn("GameMenuUI/bt_friends");
  TapOn("FriendListItemUI/tf_nick");
  Open("friend_ko", "FriendListItemUI/followGO");
  MLocaleManager::SetISOCode("en");
  TapOn("FriendListItemUI/removeGO");
  Open("unfriend", "MConfirm");
  // The tap on its own must change nothing; the friendship ends when the question has been
  // confirmed.
  EXPECT_EQ(FriendsControl::GetState("ann"), FRIEND_STATE::FRIEND) << "it asks first";
  TapOn("MConfirm/tf_ok");
  EXPECT_TRUE(Driver::Until([] { return FriendsControl::GetState("ann") == FRIEND_STATE::NONE; }));
  // Covers the whole evening above, so a complaint at any step fails the test here.
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(People, ReadOlderWordsFurtherDown) {
  evening.ComeHome();
  server::Player& mine = evening.Me();
  // Takes the words off the board but keeps them, so that the same ones can be put back after the
  // look at an empty board.
  const auto board = std::exchange(mine.board, {});
  PublishBoards(game.TheWorld());
  // The client reads boards from the cloud, so opening one before the cloud is idle could still
  // show the old words.
  ASSERT_TRUE(Driver::Until([&] { return game.TheWorld().cloud.Idle(); }));
  TargetControl::SetCurrentSpotAndEvent("n1", "BOARD");
  EXPECT_TRUE(UntilShown("MyBoardPopup/emptyGO"));
  Driver::Frames(40);
  Driver::Back();
  ASSERT_TRUE(UntilGone("MyBoardPopup"));
  mine.board = board;
  // 81 to 105 are 25 words, which together with the welcome make the 26 expected below. They all
  // bear the same time, so their order rests on their numbers. The range crosses 100 on purpose:
  // compared as text, "100" comes before "81", and the last word would then be another.
  for (int i = 81; i < 106; ++i)  // older than the welcome
    mine.board[std::to_string(i)] = {
        {"s", "mia"}, {"k", 1}, {"t", 1700000000000}, {"p", 0}, {"m", "Word " + std::to_string(i)}};
  PublishBoards(game.TheWorld());
  ASSERT_TRUE(Driver::Until([&] { return game.TheWorld().cloud.Idle(); }));  // the board reads them there
  TargetControl::SetCurrentSpotAndEvent("n1", "BOARD");
  const auto words = [] { return Object::All<MyBoardItemUI>().size(); };
  ASSERT_TRUE(UntilShown("MyBoardPopup"));
  // While the words are still being fetched, the board must not claim to be empty.
  EXPECT_FALSE(Driver::Shown("MyBoardPopup/emptyGO")) << "nobody knows yet";
  // The first ten come without scrolling; the others have to be asked for by moving down the list.
  ASSERT_TRUE(Driver::Until([&] { return words() == 10; }));
  Driver::Frames(60);
  const Area list = Driver::Where("MyBoardPopup/scrollRect");
  // Each round is one drag of the finger. It ends early once all 26 are there, and after 12 rounds
  // at the latest, so a list that stops loading fails the test instead of hanging it.
  for (int i = 0; i < 12 && words() < 26; ++i) {
    // The finger starts in the middle, a tenth of the height above the lower edge, and goes up by
    // 40 in each of ten frames, 400 in all. Moving it step by step makes it a drag rather than a
    // jump.
    const Vec2 low = list.min + list.size * Vec2(0.5f, 0.1f);
    Driver::Press(1, low);
    for (int step = 1; step <= 10; ++step) {
      Driver::Frames(1);
      Driver::Move(1, low + Vec2(0, 40.0f * step));
    }
    Driver::Frames(20);
    Driver::Release(1);
    Driver::Frames(60);
  }
  EXPECT_EQ(words(), 26u);
  evening.Picture("older");
  EXPECT_EQ(Object::All<MyBoardItemUI>().back()->tf_msg->text, "Word 81") << "the oldest comes last";
}
