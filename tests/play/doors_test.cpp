/*
 * Drives the game from its title into the world and back with taps, and checks what is shown when
 * entry succeeds, is refused, has to wait or ends early. Every test begins with a guest already
 * logged in and the start button on the screen. From there a test changes the server's database,
 * prepares an unusual answer or lets other visitors in, then taps and runs frames until the
 * expected screen, text or state is there. The game hears of such changes only after a while, so
 * the helpers wait for them before the next tap depends on them.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "engine/app/frame.h"
#include "engine/app/phone.h"
#include "engine/net/net.h"
#include "game/data/config/general.h"
#include "game/start/account_popups.h"
#include "game/start/game_start_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/account/auth_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/game_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
namespace json = boost::json;

struct Doors : testing::Test {  // between the title and the world
  Doors() {
    evening.Play();
    Tap("bt_login");
    Tap("bt_guest");
    // GoogleTest's ASSERT macros return from the function and cannot stand in a constructor, so a
    // failed login is only recorded here and the test body still runs.
    EXPECT_TRUE(Until("bt_start"));
    EXPECT_TRUE(Driver::Until([&] { return evening.Server().Of("mia"); }));  // the next to log in is the player
  }
  // Without a text it is enough that the thing is shown. With one, both must hold at the same
  // moment, and the text is read only once the thing is there.
  static bool Until(const std::string& shown, const std::string& text = {}) {
    return Driver::Until([&] { return Driver::Shown(shown) && (text.empty() || Driver::Text(shown) == text); });
  }
  // A failed ASSERT leaves only this helper, not the test that called it, so the test goes on
  // without the tap.
  static void Tap(const std::string& name) {
    ASSERT_TRUE(Until(name)) << name;
    Driver::Frames(20);  // it has come to rest
    Driver::Tap(name);
  }
  // Going too far counts as failure too: the screen must be gone, and no MConfirm may have come up
  // in its place.
  static bool GoesBackFrom(std::string_view screen) {  // and no further: the game asks nothing
    Driver::Frames(20);
    Driver::Back();
    Driver::Frames(40);
    return !Driver::Shown(screen) && !Driver::Shown("MConfirm");
  }
  void Look(std::string_view picture) {
    Driver::Frames(40);
    evening.Picture(picture);
  }
  // Returns once the cloud has nothing left to do and 20 more frames have given the game time to
  // hear of it. A wait that runs out is not reported here but shows in whatever the test expects
  // next.
  void Put(std::string_view database, const std::string& path, const json::value& value) {
    server::Cloud& cloud = evening.Server().TheWorld().cloud;
    cloud.Put(database, path, value);
    Driver::Until([&] { return cloud.Idle(); });
    Driver::Frames(20);
  }
  // The caller names the colour as a member of GameStartUI, and the icon taking that colour is the
  // sign that the state has arrived. The title must be on the screen, since it is looked up and
  // used at once.
  void SetState(ServerInfoData::STATE state, Color GameStartUI::* shown) {  // until the title knows it
    Put("config", "info/ASIA1/state", state);
    const GameStartUI& title = *Object::Any<GameStartUI>();
    ASSERT_TRUE(Driver::Until([&] { return title.stateIcon->color == title.*shown; }));
  }
  // The token comes through a callback that holds the visitor by reference, so the visitor must
  // stay where it is until then.
  void LetIn(server::Visitor& visitor) {
    evening.Server().TheWorld().cloud.SignInAs(visitor.id, [&](const std::string& token) { visitor.LogIn(token); });
  }
  Evening evening;
};

TEST_F(Doors, OpenForAThumbThatIsQuickerThanTheDirectory) {
  // The failure is ordered before the restart, so that the new title already meets it when it asks
  // for /info.
  auto failing = Send({.url = "http://" + App::Setting("databaseEmulator").value() + "/.peer/fail",
                       .method = "POST",
                       .body = R"({"method":"GET","path":"/info","status":503})",
                       .headers = {{"Authorization", AsOwner()}}});
  ASSERT_TRUE(Driver::Until([&] { return failing.Done(); }));
  ApplicationManager::Restart();
  ASSERT_TRUE(Until("bt_start"));
  // Driver::Tap instead of the fixture's Tap, whose 20 frames of rest would give the directory
  // time to arrive.
  Driver::Tap("bt_start");
  EXPECT_TRUE(Until("ConfirmConditionPopup/bt_ok"));
}

TEST_F(Doors, SayWhyTheyAreClosed) {
  Put("config", "info/ASIA1/open", 1893456000000);
  SetState(ServerInfoData::READY, &GameStartUI::gray);
  Tap("bt_start");
  ASSERT_TRUE(Until("MaintainingPopup"));
  Look("maintenance");
  Tap("MaintainingPopup/bt_notice");
  ASSERT_TRUE(Until("NoticePopup"));
  Look("notices");
  MUIManager::CloseAllPopup();
  Driver::Frames(60);
  EXPECT_TRUE(GoesBackFrom("MaintainingPopup"));
  // The detour over ON gives the next wait for gray a meaning. Were the state still READY, the
  // icon would be gray already and the wait would end at once, whether or not the new opening time
  // had arrived.
  SetState(ServerInfoData::ON, &GameStartUI::green);
  Put("config", "info/ASIA1/open", 0);
  SetState(ServerInfoData::READY, &GameStartUI::gray);  // the title hears both in this order
  Tap("bt_start");
  EXPECT_EQ(Driver::Text("MaintainingPopup/tf_description"), "Come back soon.");
  EXPECT_TRUE(GoesBackFrom("MaintainingPopup"));
  SetState(ServerInfoData::ON, &GameStartUI::green);

  evening.Server().Next("POST /Game/GetTimestamp").Status(200);  // with an empty answer
  Tap("bt_start");
  Tap("ConfirmConditionPopup/bt_ok");
  EXPECT_TRUE(Until("MAlert")) << "a tap on a button shows something";
  MUIManager::CloseAllPopup();
  Driver::Frames(60);

  // Time::Utc() / 10000 gives milliseconds. The ban ends in 5'400'000 + 30'000 of them, 90 minutes
  // and a half: the spare 30 seconds are used up by the steps up to the popup, so that it still
  // says 1h 30m and not 1h 29m.
  Put("data", "account/" + UserControl::userID(),
      {{"ban", Time::Utc() / 10000 + 90 * 60'000 + 30'000}, {"state", "TRADE"}});
  ASSERT_TRUE(Driver::Until([] { return AuthControl::accountData->ban != 0; }));
  // Both buttons are pressed at their centres without the rest that Tap allows, so the second tap
  // follows close on the first. Only the first may open something.
  for (const char* quick : {"bt_start", "bt_account"}) {
    const Area button = Driver::Where(quick);
    Driver::Press(0, button.min + button.size / 2.f);
    Driver::Release(0);
  }
  ASSERT_TRUE(Until("BanPopup"));
  EXPECT_FALSE(Driver::Shown("AccountPopup")) << "who is on the way in stays who they are";
  EXPECT_EQ(Driver::Text("BanPopup/tf_description"), "This account is locked for 1h 30m.");
  Look("ban");
  EXPECT_TRUE(GoesBackFrom("BanPopup"));
  Tap("bt_account");
  ASSERT_TRUE(Until("AccountPopup"));
  EXPECT_TRUE(GoesBackFrom("AccountPopup"));

  Put("config", "ASIA1/clientVer", nullptr);
  Driver::Frames(600);  // the last answer has grown old
  Tap("bt_start");
  EXPECT_TRUE(Until("MAlert")) << "a tap on a button shows something";
}

TEST_F(Doors, OpenToWhoComesBackHoursLater) {
  // Firebase ID tokens last an hour. Spoiling the stored one takes the place of that wait, and the
  // login must succeed all the same.
  AuthControl::FirebaseToken = "ended";
  Tap("bt_start");
  Tap("ConfirmConditionPopup/bt_ok");
  EXPECT_TRUE(Driver::Until([] { return AuthControl::IsLogin(); }));
}

TEST_F(Doors, CanBeTriedAgain) {
  Tap("bt_account");
  Tap("bt_logout");
  Tap("MConfirm/tf_ok");
  TapOn("bt_login");
  // The next two requests for /account fail, whatever their method. This has to be in place before
  // the guest logs in: that attempt ends in an alert, and the one after it must reach the title
  // without bt_guest being tapped again.
  const auto told = Send({.url = "http://" + App::Setting("databaseEmulator").value() + "/.peer/fail",
                          .method = "POST",
                          .body = R"({"path":"/account","status":500,"count":2})",
                          .headers = {{"Authorization", AsOwner()}}});
  ASSERT_TRUE(Driver::Until([&] { return told.Done(); }));
  Tap("bt_guest");
  Tap("MAlert/bt_ok");
  TapOn("bt_login");
  EXPECT_TRUE(Until("bt_start"));
}

TEST_F(Doors, LeadToAnotherServer) {
  // AMER1 spreads its ccu over two entries, 6 + 3 = 9 with a max of 10, and DEV1 differs from the
  // others by its mode. The picture shows what becomes of them; the checks below concern only the
  // size of the list and the choice.
  Put("config", "info/AMER1", {{"max", 10}, {"mode", 1}, {"state", 2}});
  Put("config", "AMER1/server", {{"a", {{"ccu", 6}}}, {"b", {{"ccu", 3}}}});
  Put("config", "info/ASIA2", {{"max", 10}, {"mode", 1}, {"state", 2}});
  Put("config", "ASIA2/server", {{"a", {{"ccu", 7}}}});
  Put("config", "info/DEV1", {{"max", 10}, {"mode", 0}, {"state", 2}});
  Tap("bt_server");
  ASSERT_TRUE(Until("ServerInfoPopup/americaContainer/ServerInfoCell"));
  Look("servers");
  const float before = Driver::Where("ServerInfoPopup").size.y;
  json::object many;
  // Nine more, ASIA3 to ASIA11, as ASIA2 is there already. The popup must grow by more than 300
  // and yet stay lower than the screen.
  for (int i = 3; i < 12; ++i) many["ASIA" + std::to_string(i)] = {{"max", 10}, {"mode", 1}, {"state", 2}};
  for (auto& [id, server] : many) Put("config", "info/" + std::string(id), server);
  EXPECT_TRUE(Driver::Until([&] { return Driver::Where("ServerInfoPopup").size.y > before + 300; }));
  Look("many_servers");
  EXPECT_LT(Driver::Where("ServerInfoPopup").size.y, Device::Screen().y);
  Tap("ServerInfoPopup/europeContainer/ServerInfoCell");
  ASSERT_TRUE(Until("tf_server", "Pine Sound"));
  EXPECT_EQ(GameControl::ServerID(), "EU1");

  Put("config", "info/EU1", nullptr);  // no longer listed
  // The choice of EU1 outlives the restart but its entry does not, so the start button must lead
  // to the list of servers instead of into the game.
  ApplicationManager::Restart();
  Tap("bt_start");
  EXPECT_TRUE(Until("ServerInfoPopup/americaContainer/ServerInfoCell"));
}

TEST_F(Doors, OpenOneAfterTheOther) {
  // Returns only when the visitor has heard something from the server, which fixes the order in
  // which they stand in the queue. Destroying the visitor takes it out again.
  const auto come = [&](const char* id) {
    auto visitor = std::make_unique<server::Visitor>(evening.Server().Loop(), evening.Server().SocketPort(), id);
    LetIn(*visitor);
    Driver::Until([&] { return !visitor->heard.empty(); });
    return visitor;
  };
  const auto tomo = come("tomo");
  // The three are ann, ben and the player, who is therefore third. tomo came before this and has a
  // place inside.
  evening.Server().Next("auth").Queue().Times(3);
  auto ann = come("ann"), ben = come("ben");
  Tap("bt_start");
  Tap("ConfirmConditionPopup/bt_ok");
  ASSERT_TRUE(Until("QueuePopup/tf_count", "3"));
  ann.reset();
  ASSERT_TRUE(Until("QueuePopup/tf_count", "2"));
  Look("queue");
  Tap("QueuePopup/bt_leave");
  ASSERT_TRUE(Until("bt_start"));

  ben.reset();
  // The queue is empty now, so the player is first in it, and the place that tomo gives up lets
  // them in.
  evening.Server().Next("auth").Queue();
  Tap("bt_start");
  ASSERT_TRUE(Until("QueuePopup/tf_count", "1"));
  tomo->Leave();
  ASSERT_TRUE(Driver::Until([] { return AuthControl::IsLogin() && !Driver::Shown("QueuePopup"); }));

  json::value call{{"key", "NotificationControl.Show"}, {"args", {"The lantern feast begins."}}};
  Put("log", "notification/feast", {{"time", Time::Utc() / 10000 + 60'000}, {"invoke", call}});
  ASSERT_TRUE(Until("MAlert/tf_description", "The lantern feast begins."));
  Look("notification");
  Tap("MAlert/bt_ok");
  // Long enough to show that a notification once read does not come up again.
  Driver::Frames(120);
  EXPECT_FALSE(Driver::Shown("MAlert"));

  ApplicationManager::Restart();
  Tap("bt_server");
  const std::string name = evening.Server().PlayerOf(UserControl::userID())->name;
  ASSERT_TRUE(Until("ServerInfoPopup/tf_characterName", name));
  // In LeadToAnotherServer the same tap changed the server, but there the player had not yet
  // entered. With a character on ASIA1 the choice must stay as it was.
  Tap("ServerInfoPopup/europeContainer/ServerInfoCell");
  ASSERT_TRUE(Until("DisappearAlertUI"));
  Look("character");
  EXPECT_EQ(GameControl::ServerID(), "ASIA1");
}

TEST_F(Doors, SayWhyTheyCloseInTheMidstOfAGame) {
  // The alert and the reason are looked for before OK is tapped, because afterwards the reason
  // must be gone and the title back.
  const auto isToldWhy = [&](const std::string& why, std::string_view picture) {
    const bool isTold = Until("MAlert/tf_description", "The game starts again.") && Driver::Shown(why);
    Look(picture);
    Tap("MAlert/bt_ok");
    return isTold && Until("bt_start") && !Driver::Shown(why);
  };
  const auto enter = [&] {
    Tap("bt_start");
    // The conditions may have been accepted on an earlier entry, so the popup is given a short
    // time to appear and its absence is no failure.
    if (Driver::Until([] { return Driver::Shown("ConfirmConditionPopup/bt_ok"); }, 2))
      Tap("ConfirmConditionPopup/bt_ok");
    EXPECT_TRUE(Driver::Until([] { return SubSceneControl::CurrentMode() != SCENE_MODE::NONE; }));
    Driver::Frames(120);
  };
  enter();
  const std::string me = UserControl::userID();
  server::Visitor other(evening.Server().Loop(), evening.Server().SocketPort(), me);
  LetIn(other);
  EXPECT_TRUE(isToldWhy("\"You play on another device now.\"", "elsewhere"));
  enter();
  // Counted from the world's own clock, not from Time::Utc, and far enough ahead to hold still
  // after the 60'000 that follow.
  Put("data", "account/" + me + "/ban", evening.Server().TheWorld().clock.Now() + 3'600'000);
  evening.Server().Advance(60'000);
  EXPECT_TRUE(isToldWhy("\"This account is locked.\"", "locked"));
}

TEST_F(Doors, AskForAName) {
  Tap("bt_start");
  Tap("ConfirmConditionPopup/bt_ok");
  const std::string me = UserControl::userID();
  ASSERT_TRUE(Driver::Until([] { return SubSceneControl::CurrentMode() != SCENE_MODE::NONE; }));
  Driver::Frames(120);
  SubSceneControl::ShowScene(SCENE_MODE::NICKNAME);
  ASSERT_TRUE(Until("NickNameUI"));
  Look("nickname");
  const struct {
    const char *name, *refusal;
  } refused[] = {{"", "Write something first."},
                 {"Miя", "This letter is not allowed: [я]"},
                 {"Mia", "This name, or one like it, is taken."}};
  for (auto& [name, refusal] : refused) {
    Driver::Write("NickNameUI/if_nickname", name);
    Tap("NickNameUI/bt_ok");
    EXPECT_TRUE(Until("DisappearAlertUI", refusal));
    Look("refused");
    // Each alert must vanish before the next try, or the wait for any alert further down could be
    // met by an old one.
    ASSERT_TRUE(Driver::Until([] { return !Driver::Shown("DisappearAlertUI"); }));
  }
  // The field still holds the refused Mia. Enter sends it once more, and the letters typed next
  // must be added to it: Mia + randa = Miaranda.
  TheDeviceInput().typed = {{.key = "enter"}, {.text = "randa"}};
  ASSERT_TRUE(Until("DisappearAlertUI"));
  ASSERT_TRUE(UntilGone("DisappearAlertUI"));
  EXPECT_EQ(Driver::Text("NickNameUI/if_nickname"), "Miaranda") << "who is refused after the enter key writes on";
  // The two spaces must become one on the way, both in the server's record and in what the game
  // knows of its player.
  Driver::Write("NickNameUI/if_nickname", "Zoë  Wave");
  Tap("NickNameUI/bt_ok");
  ASSERT_TRUE(Driver::Until([] { return !Driver::Shown("NickNameUI"); }));
  EXPECT_EQ(evening.Server().PlayerOf(me)->name, "Zoë Wave");
  EXPECT_TRUE(Driver::Until([] { return UserControl::MyUserInfoData()->name == "Zoë Wave"; }));
  Look("named");

  // The wait below only looks and never taps, so the idle time runs out and the game goes back to
  // its title.
  ConfigManager::DISCONNECT_IDLE_TIME = 3;  // nobody touches the screen any more
  EXPECT_TRUE(Until("bt_start"));
}

TEST_F(Doors, GiveAGuestAnAccount) {
  // Answers at once with a fixed credential, where a real phone would let the player choose an
  // account. Its idToken is plain JSON, not a signed token.
  struct GooglePhone : Phone {
    bool HasAccounts() const override { return true; }
    Task<Credential> Google(std::string, std::string) override {
      co_return Credential{.provider = "google.com", .idToken = R"({"sub":"g1","email":"g1@example.com"})"};
    }
  };
  // The phone is shared by the whole program, so it is exchanged before the popup opens and the
  // former one is kept for the last line to put back.
  const auto before = std::exchange(Phone::It(), Make<GooglePhone>());
  MUIManager::ShowPopup<AccountLinkPopup>()->SetData({});
  Look("link");
  Tap("AccountLinkPopup/google");
  ASSERT_TRUE(Until("MAlert/tf_description", "Your island is safe now."));
  Tap("MAlert/bt_ok");
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("AccountLinkPopup"); }));
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::GOOGLE);
  Phone::It() = before;
}

}
