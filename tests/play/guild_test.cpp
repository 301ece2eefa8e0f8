/*
 * Plays the life of a guild from several sides: joining and leaving one, founding and leading one,
 * fighting for it, and being let in and expelled by somebody else. The player acts through taps
 * and client calls, while a server::Visitor called ben sends his own requests over the socket. The
 * tests wait for the result in GuildControl's data, on the screens or in the server's world before
 * they go on. The last test does without all that: it writes ranks into guild data made by hand
 * and reads which buttons a row offers.
 */
#include <gtest/gtest.h>

#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/place_type.h"
#include "game/social/chat/chat_control.h"
#include "game/social/guild/guild_control.h"
#include "game/social/guild/guild_info_ui.h"
#include "game/social/guild/guild_make_ui.h"
#include "game/social/guild/guild_people_ui.h"
#include "game/social/guild/guild_quest_ui.h"
#include "game/social/guild/guild_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/net/request.h"
#include "lib/ui/alarm_control.h"
#include "server/fights/monsters.h"
#include "server/social/guilds.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Members are built before the constructor's body runs, so evening is ready for ComeHome()
// although it is declared last. The helpers lead between the HUD and the guild's screens, so that
// each test only names the page it expects.
struct Guilds : testing::Test {
  Guilds() { evening.ComeHome(); }
  void Show(const std::string& name) {
    // The pause lets a screen settle before its picture, and the taps that follow a Show profit
    // from it, too.
    Driver::Frames(40);
    evening.Picture(name);
  }
  // Starts from the HUD, where bt_menu can be tapped. It doesn't wait for the guild's screen,
  // since that differs: GuildListUI for a player without a guild, GuildMainUI for a member.
  void OpenGuild() {
    TapOn("GameMenuUI/bt_menu");
    TapOn("MenuPopup/guild");
  }
  void BackToHud() {
    // One Back has to be enough, so only a single page may lie above the HUD when this is called.
    // The loading picture has to be gone as well before anything else is tapped.
    Driver::Back();
    EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
    EXPECT_TRUE(UntilGone("LoadingSceneUI"));
    Driver::Frames(30);
  }
  // Static, as is Guild(), so that lambdas which capture nothing can call them inside a wait.
  static int Attack() { return EffectValueControl::GetAppliedValueToInt("ATTACK"); }
  static const std::string& Guild() { return GuildControl::MyGuildID(); }
  Evening evening;
};

// A guild that takes everybody; then all of it is given up again.
TEST_F(Guilds, OneIsFoundJoinedAndLeft) {
  // The value without a guild. Membership at level 2 must add exactly 1 to it, and leaving must
  // bring it back.
  const int attack = Attack();
  OpenGuild();
  ASSERT_TRUE(UntilShown("GuildListUI/GuildListCell"));
  Show("join");
  TapOn("GuildListCell/bt_join");
  ASSERT_TRUE(UntilShown("GuildMainUI")) << "the lists make room for the guild itself";
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GuildMainUI/tf_name") == "Lanterns"; }));
  // The member record can still be missing right after joining, so it is tested before aID is
  // read. A filled aID is the mark of attendance, the same one that Guild.Attend sets for ben in
  // the next test.
  const auto hasCome = [] {
    const auto& me = GuildControl::GetMyMemberData();
    return me && !me->aID.empty();
  };
  EXPECT_TRUE(Driver::Until(hasCome, 5)) << "the first day counts, too";
  Show("home");

  TapOn("GuildMainUI/give");
  // One gift of this kind lifts the guild to level 2, and the attack has to follow without a new
  // log-in.
  TapOn("GuildDonationPopup/giveD3");
  ASSERT_TRUE(Driver::Until([] { return GuildControl::GetLevel() == 2; }));
  EXPECT_TRUE(Driver::Until([&] { return Attack() == attack + 1; }, 5)) << "a higher level gives more";
  Show("gift");
  Driver::Back();
  Driver::Frames(30);

  GuildUI::SetUI("GUILD_LIST");
  TapOn("GuildUserListUI/intro");
  Driver::Frames(30);
  Driver::Write("ConfirmTextPopup/tf_text", "Looking for honey");
  TapOn("ConfirmTextPopup/tf_ok");
  EXPECT_TRUE(Driver::Until([] { return GuildControl::GetMyIntro() == "Looking for honey"; }, 5));
  Driver::Frames(30);
  // A tap by coordinates hits whatever lies there, so it depends on the order and the height of
  // the rows. It has to open the leader's row, because the next tap needs that row's bt_chat.
  Driver::Tap("318,985");  // Mia, who leads it
  Show("members");
  TapOn("GuildUserCell/bt_chat");
  ASSERT_TRUE(UntilShown("chatSceneUI/if_secretName")) << "above the guild's screen";
  EXPECT_EQ(Driver::Text("chatSceneUI/if_secretName/text"), "Mia");
  Show("talk");
  Driver::Back();
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("GuildUserListUI/intro"));
  // These pages are opened for their pictures alone.
  for (auto page : {"GUILD_RANK", "GUILD_DUNGEON", "GUILD_REQUEST"}) {
    GuildUI::SetUI(page);
    Show(page);
  }

  GuildUI::SetUI("GUILD_MAIN");
  TapOn("GuildMainUI/toHall");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::GUILD; }));
  ASSERT_TRUE(UntilShown("GuildMainUI")) << "the guild's screen comes with its place";
  EXPECT_TRUE(SubSceneControl::IsWorldCovered()) << "by the page, though its mode is the hall's, too";
  Driver::Frames(60);
  // In the hall the guild's screen is opened in three ways: by arriving, by SetUI and through the
  // menu. After each of them one Back must lead to the HUD.
  BackToHud();
  Show("hall");
  GuildUI::SetUI("GUILD_DUNGEON");  // as where a thing is found
  ASSERT_TRUE(UntilShown("GuildDungeonUI"));
  Driver::Frames(30);
  EXPECT_FALSE(Driver::Shown("GameMenuUI/bt_menu"));
  BackToHud();
  OpenGuild();
  ASSERT_TRUE(UntilShown("GuildMainUI"));
  Driver::Frames(30);
  BackToHud();
  PlaceControl::Exit();
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Show("flag");

  ApplicationManager::Restart();
  TapOn("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  // The bonus is worked out anew after the log-in and may come a little after the HUD, hence a
  // wait of its own.
  EXPECT_TRUE(Driver::Until([&] { return Attack() == attack + 1; }, 10)) << "the next log-in";
  Driver::Frames(150);  // the journey's picture comes and goes

  OpenGuild();
  GuildUI::SetUI("GUILD_LIST");
  TapOn("GuildUserListUI/quit");
  TapOn("MConfirm/tf_ok");
  ASSERT_TRUE(Driver::Until([] { return Guild().empty(); }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  // Equal to the first value again, so the bonus was neither added twice nor left behind.
  EXPECT_EQ(Attack(), attack);
  EXPECT_FALSE(GuildControl::MyGuildData);
  EXPECT_EQ(AlarmControl::Count(GuildControl::DONATE_ALARM), 0);
  // The second start shows that the server has forgotten the membership, too, and not just the
  // client's data.
  ApplicationManager::Restart();
  TapOn("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_TRUE(Guild().empty());
  EXPECT_EQ(Attack(), attack);
}

// A guild of one's own, and a visitor who comes and goes by the player's word.
TEST_F(Guilds, ItsMasterLetsPeopleInAndOut) {
  server::World& world = evening.Server().TheWorld();
  OpenGuild();
  ASSERT_TRUE(UntilShown("GuildListUI"));
  GuildUI::SetUI("GUILD_MAKE");
  ASSERT_TRUE(UntilShown("GuildMakeUI/if_name"));
  Driver::Frames(40);
  Driver::Write("GuildMakeUI/if_name", "Tidewardens");
  // The line break is there on purpose: the message has to come back from the server with it
  // unchanged.
  Driver::Write("GuildMakeUI/if_message", "We keep the lamps lit.\nBring oil.");
  TapOn("GuildMakeUI/bt_auto");
  TapOn("GuildMakeUI/bf_costGold");
  Show("founding");
  TapOn("GuildMakeUI/found");
  // Rank 5 is the master's. Screen and rank are awaited together, as the steps below need both.
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("GuildMainUI") && GuildControl::GetMyRank() == 5; }));
  EXPECT_EQ(GuildControl::MyGuildData->msg, "We keep the lamps lit.\nBring oil.");
  TapOn("GuildMainUI/flag");
  // A tap finds its target by the names of objects, and these cells are told apart only by their
  // FlagKey(). Giving each object its key as a name makes paths such as F1/bt_select possible.
  for (auto& cell : Object::All<GuildMarkCell>()) cell->object->name = cell->FlagKey();
  TapOn("F1/bt_select");  // it waits for a higher level
  // The tap on F1 must have changed nothing: the cell with key 0 is selected and no other, F1
  // included.
  for (auto& cell : Object::All<GuildMarkCell>())
    EXPECT_EQ(cell->bt_select->IsSelected, cell->FlagKey() == "0") << cell->FlagKey();
  Show("flags");
  TapOn("F2/bt_select");  // for sale
  TapOn("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(Driver::Until([] { return GuildControl::GetFlagState("F2") == GuildControl::FLAG_STATE::OPEN; }));
  // The first tap on F2 led to the purchase, which only opens the flag. It takes this second one
  // to make it the guild's.
  TapOn("F2/bt_select");
  EXPECT_TRUE(Driver::Until([] { return GuildControl::MyGuildData->flag == "F2"; }));
  TapOn("GuildMainUI/rivals");
  Driver::Frames(20);
  Driver::Write("GuildMainUI/if_guild", "Lanterns");
  TapOn("GuildMainUI/search");
  ASSERT_TRUE(UntilShown("GuildListSlotCell"));
  Show("rivals");
  TapOn("GuildListSlotCell/remove");
  EXPECT_TRUE(UntilShown("GuildMainUI/emptyGO")) << "nobody is marked any more";

  // The callback below holds ben by reference, so he has to be there when the token comes. Waiting
  // for PlayerOf makes sure he is logged in before he asks for anything.
  server::Visitor ben(evening.Server().Loop(), evening.Server().SocketPort(), "ben");
  world.cloud.SignInAs("ben", [&](const std::string& token) { ben.LogIn(token); });
  ASSERT_TRUE(Driver::Until([&] { return evening.Server().PlayerOf("ben"); }));
  Driver::Frames(30);
  ben.Ask("Guild.Request", {Guild(), "I bring my own oil.\nAnd a wick."});
  ASSERT_TRUE(Driver::Until([] { return GuildControl::MyGuildData->request.Has("ben"); }));
  // One open request is one alarm, and the count has to fall to 0 once the request is answered.
  EXPECT_EQ(AlarmControl::Count(GuildControl::REQUEST_ALARM), 1);
  GuildUI::SetUI("GUILD_REQUEST");
  TapOn("GuildUserCell/touch");
  Show("request");
  TapOn("GuildUserCell/bt_accept");
  // Rank 0 is that of a new member, so absence needs a value of its own: Find gives null for
  // somebody who isn't there, and that becomes −1. The expulsion further down waits for just this
  // value.
  const auto rankOfBen = [] {
    const auto* member = GuildControl::MyGuildData->member.Find("ben");
    return member ? member->rank : -1;
  };
  ASSERT_TRUE(Driver::Until([&] { return rankOfBen() == 0; }));
  EXPECT_TRUE(evening.Server().PlayerOf("ben")->guild);
  EXPECT_EQ(AlarmControl::Count(GuildControl::REQUEST_ALARM), 0);
  // Sent as a raw message, without a chat screen on ben's side. The guild's channel is G_ followed
  // by its id, so the id 7 would give G_7.
  ben.Send({{"t", 7}, {"a", "CHAT_G"}, {"c", "G_" + Guild()}, {"b", {{"d", "Good evening, all"}}}});
  EXPECT_TRUE(Driver::Until(
      [] {
        const auto log = ChatControl::ChatLogger->GetLog(ChannelData::GUILD, 1);
        // The log is empty until the first message arrives, so that is asked before its first
        // entry is read.
        return !log.empty() && log[0]->msg == "Good evening, all";
      },
      5))
      << "what is said in the guild";
  GuildUI::SetUI("GUILD_LIST");
  TapOn("GuildUserCell/touch");
  // This changes ben's record while his row lies open. If the list closed the row on such news,
  // the tap on bt_rank below would find nothing.
  ben.Ask("Guild.Attend", {});
  ASSERT_TRUE(Driver::Until([] { return !GuildControl::MyGuildData->member["ben"].aID.empty(); }));
  Show("member");
  EXPECT_TRUE(Driver::Shown("GuildUserCell/bt_rank")) << "what others do closes no row";
  TapOn("GuildUserCell/bt_rank");
  // One tap takes him from 0 straight to 4.
  ASSERT_TRUE(Driver::Until([&] { return rankOfBen() == 4; }));
  // The master tries to quit twice, first from outside and then from the hall. The first round
  // leaves GUILD_MAIN open, and the second walks to the hall from there, so the order of the two
  // values matters.
  for (const bool isInHall : {false, true}) {
    if (isInHall) GuildInfoUI::OnClickMoveToGuild();
    ASSERT_TRUE(Driver::Until([=] { return (PlaceControl::Type.Current() == PLACE_TYPE::GUILD) == isInHall; }));
    ASSERT_TRUE(UntilShown(isInHall ? "GuildMainUI" : "GuildUserListUI"));
    GuildUI::SetUI("GUILD_LIST");
    TapOn("GuildUserListUI/quit");
    TapOn("MConfirm/tf_ok");
    EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu")) << "its master stays, and has the display back";
    Driver::Frames(60);
    GuildUI::SetUI("GUILD_MAIN");  // as where a mission leads
    EXPECT_TRUE(UntilShown("GuildMainUI")) << "and can look at the guild again";
  }
  const auto info = MUIManager::ShowPopup<GuildInfoPopup>();  // as from a ranking
  info->SetData(Guild());
  // With two members the last row is taken to be ben's. It gets his name so that the taps below
  // can't hit the master's row.
  info->object->Below<GuildMemberListItemUI>().back()->object->name = "ben";
  TapOn("ben/tf_name");
  TapOn("ben/bt_ban");
  TapOn("MConfirm/tf_ok");
  ASSERT_TRUE(Driver::Until([&] { return rankOfBen() == -1; }));
  // The popup has to drop the row by itself, without SetData being called again.
  EXPECT_EQ(info->object->Below<GuildMemberListItemUI>().size(), 1);
  Show("expelled");
  info->Close();
  EXPECT_FALSE(evening.Server().PlayerOf("ben")->guild);
  MLocaleManager::SetISOCode("ko");
  GuildUI::SetUI("GUILD_MAIN");
  Show("korean");
  // Set back right after the picture, or the texts of the following steps would stay Korean.
  MLocaleManager::SetISOCode("en");

  std::string known;
  // The callback may run later than the call and writes into known, which therefore stands outside
  // it.
  const auto learn = [&known](const std::string& name) { known = name; };
  GuildControl::GetNameWithCache(Guild(), learn);
  EXPECT_TRUE(Driver::Until([&] { return known == "Tidewardens"; }));
  // Bought by a direct request, not through the shop's screen. The tag has to be in the inventory
  // before the page for renaming is opened.
  Ask("Shop.Buy", std::string("GUILD_TAG"))->Send();
  ASSERT_TRUE(Driver::Until([] { return DataControl::MyLoadData->inventoryData->data.Has("GUILD_TAG"); }));
  SubSceneControl::ShowScene(SCENE_MODE::GUILD_NAME);
  ASSERT_TRUE(UntilShown("GuildNameUI/if_guildname"));
  Driver::Frames(40);
  Driver::Write("GuildNameUI/if_guildname", "Foxes");
  Show("name");
  TapOn("GuildNameUI/bt_ok");
  EXPECT_TRUE(Driver::Until([] { return GuildControl::MyGuildData->name == "Foxes"; }));
  // No wait this time: the answer must be there when the call returns, and it must be the new name
  // although Tidewardens was given out before.
  GuildControl::GetNameWithCache(Guild(), learn);
  EXPECT_EQ(known, "Foxes") << "rankings and the war know it at once";
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
}

// A step of its story alone, its boss, and what others can read of it.
TEST_F(Guilds, FightTogether) {
  server::World& world = evening.Server().TheWorld();
  // Joins the server's first guild directly. A level of 1 tells that its data has arrived.
  GuildControl::Request(world.guilds.Nth(0).first);
  ASSERT_TRUE(Driver::Until([] { return GuildControl::GetLevel() == 1; }));
  server::Player& me = evening.Me();
  // Goes from the HUD into one of the guild's fights and brings it to the point where a single
  // blow ends it. The caller then waits for the screen that follows the victory. me.place is read
  // only after the entry, when it is the place with the foe.
  const auto enter = [&](const std::string& cell, PLACE_TYPE type) {
    OpenGuild();
    ASSERT_TRUE(UntilShown("GuildMainUI"));
    GuildUI::SetUI("GUILD_DUNGEON");
    TapOn("GuildDungeonUI/" + cell);
    ASSERT_TRUE(Driver::Until([=] { return PlaceControl::Type.Current() == type; })) << cell;
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu")) << cell;
    Driver::Frames(200);
    Show(cell);
    EXPECT_EQ(bool(TargetControl::SelectedCharacter), type == PLACE_TYPE::GUILD_STORY) << "a boss is left alone";
    server::Monster& foe = *me.place->monsters.front();
    // The server puts the hero two units beside the foe, so he needn't walk: with the foe at (10,
    // 4) he stands at (8, 4).
    me.Stand(foe.At(0) - Vec2(2, 0));
    foe.Character()["hp"] = 1;
    // The client has to have arrived and to know the foe, or SetTarget would name something it
    // hasn't got yet.
    ASSERT_TRUE(Driver::Until([&] { return HasArrived() && SpotControl::GetSpotObjectInCurrentPlace(foe.id); }))
        << cell;
    evening.Server().Hits(me.id, {"-999"});  // before he strikes the hero down
    MinoControl::SetTarget(foe.id);
  };
  enter("story", PLACE_TYPE::GUILD_STORY);
  ASSERT_TRUE(UntilShown("ClearUI"));
  Driver::Frames(120);
  Driver::Back();  // the new level lies on top
  Show("clear");
  EXPECT_EQ(GuildControl::GetStory(), 1);
  // The first Back closed the popup of the new level, and this one leaves ClearUI and with it the
  // place.
  Driver::Back();
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  enter("boss", PLACE_TYPE::GUILD_BOSS);
  ASSERT_TRUE(UntilShown("BossRewardUI"));
  Show("reward");
  Driver::Back();
  EXPECT_TRUE(UntilShown("GameMenuUI/timeBoardUI")) << "until he is back";
  Driver::Frames(60);
  // How many popups have waited isn't fixed, so Back is pressed until none is left. The menu can't
  // be reached before that.
  while (MUIManager::PopupCount() > 0) {  // the new level has waited
    Driver::Back();
    Driver::Frames(60);
  }
  OpenGuild();
  GuildUI::SetUI("GUILD_DUNGEON");
  ASSERT_TRUE(UntilShown("GuildDungeonUI/boss/timeGO")) << "it comes back later";
  Show("fallen");
  // Moves the time on by the foe's own respawn value, times 1000: a respawn of 30 passes 30000.
  // me.place is still the boss's place here.
  evening.Pass(me.place->monsters.front()->info.respawn * 1000);
  EXPECT_TRUE(Driver::Until([] { return Driver::Text("GuildDungeonUI/boss/tf_state") == "It is there."; }));
  const auto info = MUIManager::ShowPopup<GuildInfoPopup>();
  info->SetData(Guild());
  ASSERT_TRUE(Driver::Until([&] { return info->tf_guildName->text == "Lanterns"; }));
  Show("info");
  const auto row = info->memberContainer->Below<GuildMemberListItemUI>()[0];
  EXPECT_NE(row->tf_name->text, "");
  // A row that already shows a name is given somebody whose record isn't there. The check above
  // makes sure there was a name to clear.
  row->SetData("stranger", {});
  EXPECT_EQ(row->tf_name->text, "") << "until their record comes";
}

// The other side: asking, being let in, and being shown the door while one looks at the guild or stands in its hall.
TEST_F(Guilds, SomebodyElseLetsThePlayerInAndOut) {
  server::World& world = evening.Server().TheWorld();
  const std::string me = UserControl::userID();
  server::Visitor ben(evening.Server().Loop(), evening.Server().SocketPort(), "ben");
  world.cloud.SignInAs("ben", [&](const std::string& token) { ben.LogIn(token); });
  ASSERT_TRUE(Driver::Until([&] { return evening.Server().PlayerOf("ben"); }));
  Driver::Frames(30);
  // Joining this guild takes a message and ben's Guild.Accept, whereas a single tap was enough for
  // the Lanterns in the first test.
  ben.Ask("Guild.Create", {"Bears", "0", "We knock first", false, "GOLD"});
  ASSERT_TRUE(Driver::Until([&] { return evening.Server().PlayerOf("ben")->guild; }));

  SubSceneControl::ShowSceneInvoke("GUILD_FIRST");
  ASSERT_TRUE(UntilShown("GuildListUI")) << "for whoever has none";
  BackToHud();
  OpenGuild();
  ASSERT_TRUE(UntilShown("GuildListUI"));
  Driver::Frames(40);
  Driver::Write("GuildListUI/if_search", "Bea");
  TapOn("GuildListUI/find");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GuildListCell/tf_name") == "Bears"; }));
  TapOn("GuildListCell/bt_join");
  Driver::Write("GuildJoinMessage/if_message", "I like honey");
  Show("asking");
  TapOn("GuildJoinMessage/bt_ok");
  // An open request is a string in the player's GuildUserData on the server. It has to be there
  // before ben can accept it.
  ASSERT_TRUE(Driver::Until([&] { return world.players.At(me)->Model("GuildUserData").at("request").is_string(); }));
  Show("asked");
  // The chat is opened before ben accepts, so the news comes while it is on top. GuildMainUI has
  // to appear beneath it without closing it.
  ChatControl::StartPrivateChat("ben");
  ASSERT_TRUE(UntilShown("chatSceneUI"));
  ben.Ask("Guild.Accept", {me});
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("GuildMainUI/tf_name") && GuildControl::GetMyMemberData(); }));
  Driver::Frames(90);
  EXPECT_TRUE(Driver::Shown("chatSceneUI")) << "one is in the middle of a word";
  Driver::Back();
  ASSERT_TRUE(UntilGone("chatSceneUI"));
  // The popup is opened so that the ban arrives with two layers on the display, and both have to
  // go.
  TapOn("GuildMainUI/give");
  ASSERT_TRUE(UntilShown("GuildDonationPopup"));
  ben.Ask("Guild.Ban", {me});
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu")) << "the guild's screen is gone";
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("GuildDonationPopup"); }, 2));
  EXPECT_TRUE(Guild().empty());

  // Opened without a guild, so the cell shows strangerGO. Joining must remove it while the page
  // stays open.
  OpenByName("GuildWarUI.SetUI(GUILD_WAR_MAIN)");
  ASSERT_TRUE(UntilShown("GuildWarCell/strangerGO"));
  GuildControl::Request(evening.Server().PlayerOf("ben")->guild->key);
  Driver::Frames(20);
  ben.Ask("Guild.Accept", {me});
  ASSERT_TRUE(Driver::Until([] { return GuildControl::GetMyMemberData(); }));
  EXPECT_TRUE(UntilGone("GuildWarCell/strangerGO")) << "while one looks at the war";
  GuildInfoUI::OnClickMoveToGuild();
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::GUILD; }));
  // Started again from within the hall: the place has to be restored along with the log-in, and
  // with it the page that belongs to it.
  ApplicationManager::Restart();
  TapOn("bt_start");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::GUILD; })) << "still in the hall";
  ASSERT_TRUE(UntilShown("GuildMainUI"));
  Driver::Frames(90);
  EXPECT_FALSE(Driver::Shown("GameMenuUI/bt_menu")) << "its page lies alone";
  BackToHud();
  // Needs the spot q1 in the hall, as the result is used without a check. The ban now hits
  // somebody with a quest page open, so that page, the place and the HUD all have to change, and a
  // notice has to tell why.
  GuildQuestUI::Create(*SpotControl::GetSpotObjectInCurrentPlace("q1")->data);
  ASSERT_TRUE(UntilShown("GuildQuestUI"));
  ben.Ask("Guild.Ban", {me});
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN; }));
  EXPECT_TRUE(Driver::Until([] {
    return Driver::Shown("DisappearAlertUI") &&
           Driver::Text("DisappearAlertUI/tf_title") == MLocaleManager::Get("GUILD_BAN");
  })) << "why one stands outside";
  EXPECT_FALSE(Driver::Shown("GuildQuestUI"));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Show("outside");
}

// Goes through pairs of ranks without asking the server. The table shows the rule: ranks 4 and 5
// act only on somebody below them or on a request. A 4 facing another 4 gets no button, while a 5
// facing a 4 gets lower instead of raise.
TEST_F(Guilds, EachRankMayDoSoMuch) {
  GuildControl::MyGuildData = Make<GuildData>();
  struct Case {
    int mine, theirs;  // −1: asks to join
    std::string may;
  };
  const Case cases[] = {{5, 0, "raise hand expel "},
                        {5, 4, "lower hand expel "},
                        {4, 0, "raise hand expel "},
                        {4, 4, ""},
                        {4, 5, ""},
                        {0, 0, ""},
                        {0, -1, ""},
                        {4, -1, "accept refuse "},
                        {5, -1, "accept refuse "}};
  for (auto& [mine, theirs, may] : cases) {
    GuildControl::MyGuildData->member[UserControl::userID()].rank = mine;
    auto cell = MUIManager::ShowPopup<GuildUserCell>();
    ASSERT_TRUE(cell);
    if (theirs < 0)
      cell->SetData("other", GuildRequestData{});
    else
      cell->SetData("other", GuildMemberData{.rank = theirs});
    cell->OnClickCell();
    std::string shown;
    // The words of the visible buttons are joined in this order, each with its trailing space, so
    // the expected texts in the table have to be written likewise: raise, hand and expel give
    // "raise hand expel ".
    const std::pair<const char*, Ref<Object>> buttons[] = {{"raise ", cell->bt_rank},    {"lower ", cell->bt_rankDown},
                                                           {"hand ", cell->bt_trans},    {"expel ", cell->bt_ban},
                                                           {"accept ", cell->bt_accept}, {"refuse ", cell->bt_reject}};
    for (auto& [name, button] : buttons)
      if (button->Active()) shown += name;
    EXPECT_EQ(shown, may) << mine << " and " << theirs;
    cell->Close();
  }
}

}
