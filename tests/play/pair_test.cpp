// Two players on one evening, each with the game as it is shipped. One of them is cut off in the middle of everything:
// nobody waits for ever, nothing is lost or doubled, and each reads what happened.
#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "engine/picture/camera.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/social/chat/chat_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/net/request.h"
#include "lib/presentation/camera/camera_control.h"
#include "server/economy/goods.h"
#include "server/fights/blow.h"
#include "server/fights/duel.h"
#include "server/fights/monsters.h"
#include "tests/play/partner.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

// My game is driven by Driver, ben's by a Partner of his own, and both talk to the server of one
// evening, which the tests also read and change directly. SetUp signs both in as guests and takes
// them to the same village, so each test begins with ben in sight.
struct Pair : testing::Test {
  Evening evening;
  std::unique_ptr<Partner> ben;
  std::string me, his;  // ids

  void SetUp() override {
    evening.Play();
    ben = std::make_unique<Partner>(evening, "ben");
    for (const char* button : {"bt_login", "bt_guest", "bt_start", "ConfirmConditionPopup/bt_ok"}) {
      TapOn(button);
      ben->TapOn(button);
    }
    ASSERT_TRUE(Driver::Until([&] { return HasArrived() && IsBack(); }));
    me = UserControl::userID();
    // Nobody tells the test ben's id, so it is found by leaving out mine and "mia". That holds as
    // long as the world knows no further player.
    for (auto& [id, player] : evening.Server().TheWorld().players)
      if (id != me && id != "mia") his = id;
    for (const char* step : {"GameMenuUI/bt_map", "WorldMap/VILLIGE", "WorldMapUI/bt_move"}) {
      TapOn(step);
      ben->TapOn(step);
    }
    ASSERT_TRUE(Driver::Until([&] { return HasArrived() && PlaceControl::GetMino(his) && IsBack(); }));
    Driver::Frames(60);
  }
  void TearDown() override {
    // This runs while the evening and ben still exist, so both screens can be kept as they were
    // when a test failed.
    if (HasFailure()) Picture("stuck");
  }

  void Picture(const std::string& name) {
    Driver::Frames(40);
    evening.Picture(name + ".me");
    ben->Picture(name);
  }
  // Looked up by id at each call. These are the server's own players, not copies, so what a test
  // changes through them changes the world.
  server::Player& Me() { return *evening.Server().TheWorld().players.At(me); }
  server::Player& Ben() { return *evening.Server().TheWorld().players.At(his); }

  static int64_t Experience(const server::Player& player) { return player.Mino().at("exp").to_number<int64_t>(); }
  int64_t Now() { return evening.Server().TheWorld().clock.Now(); }
  void BenTouches(Vec2 there) {    // his camera looks at him as mine does at me
    TargetControl::SetTarget({});  // else at the foe, too, whom I aim at
    Driver::Frames(60);
    // Taken after the 60 frames, so that it starts from where ben is now and not from where he was
    // before the camera settled.
    const Vec2 way = there - Ben().At(Now());
    const Vec3 pixel =
        CameraControl::MainCamera()->ToPixel(MinoControl::MyMino()->moveTrans->Pos() + Vec3(way.x, 1.2f, way.y));
    EXPECT_EQ(ben->Do("tap " + std::to_string(int(pixel.x)) + "," + std::to_string(int(pixel.y))), "");
  }

  float Apart() {  // of all here, whoever is seen furthest from where the server has them
    float most = 0;
    const auto look = [&](const server::Fighter& one) {
      // The dead and those without a figure in my game are passed over. A low result therefore
      // doesn't prove that somebody is in sight, and the tests ask GetMino for that.
      const auto actor = PlaceControl::GetCharacter(one.id);
      if (!actor || one.IsDead()) return;
      const Vec3 seen = actor->moveTrans->Pos();
      // The server counts in two dimensions: its second coordinate is z here, and height is left
      // out.
      most = std::max(most, glm::distance(one.At(Now()), Vec2(seen.x, seen.z)));
    };
    for (auto& [id, player] : Me().place->people) look(*player);
    for (auto& monster : Me().place->monsters)
      if (!monster->isGone) look(*monster);
    return most;
  }

  // ---- how one is cut off
  bool IsBack() { return ben->Shown("GameMenuUI/bt_menu") && !ben->Shown("LoadingSceneUI"); }
  // The line is closed from the server's side and ben's game runs on, unlike KillBen, which ends
  // the game itself.
  void CutBen() { evening.Server().Of(his)->Close("cut"); }
  void BenComesBack() {  // reads that the line was lost
    ben->TapOn("MAlert/bt_ok");
    ben->TapOn("bt_start");
    ASSERT_TRUE(Driver::Until([&] { return IsBack(); }));
  }
  // The server hears his tap; its answer never arrives.
  void TapInVain(const std::string& address, const std::string& button) {
    // Counted before the tap, since a request that had already come in would leave the wait below
    // without an end. When it returns, the deed has reached the server and ben knows nothing of
    // it: the moment to cut or kill him.
    const int before = evening.Server().Count(address);
    evening.Server().Next(address).Silent();
    ben->TapOn(button);
    ASSERT_TRUE(Driver::Until([&] { return evening.Server().Count(address) > before; })) << address;
  }
  // On the way back bt_start is enough: ben isn't signed in again, so his device must have kept
  // who he is.
  void KillBen() {
    ben->Kill();
    Driver::Frames(60);
    ben->Start();
    ben->TapOn("bt_start");
    ASSERT_TRUE(Driver::Until([&] { return IsBack(); }));
  }

  // ---- a guild of two
  void FoundGuild() {
    TapOn("GameMenuUI/bt_menu");
    TapOn("MenuPopup/guild");
    TapOn("\"Start one\"");
    ASSERT_TRUE(UntilShown("GuildMakeUI/if_name"));
    Driver::Frames(40);
    Driver::Write("GuildMakeUI/if_name", "Tidewardens");
    TapOn("GuildMakeUI/bt_auto");
    TapOn("GuildMakeUI/bf_costGold");
    TapOn("GuildMakeUI/found");
    ASSERT_TRUE(UntilShown("GuildMainUI"));
  }
  // Stops before bt_ok, so that the caller decides how the request is sent: plainly, or by
  // TapInVain.
  void AskToJoin() {
    ben->TapOn("GameMenuUI/bt_menu");
    ben->TapOn("MenuPopup/guild");
    ben->TapOn("GuildListUI/if_search");
    ben->Write("GuildListUI/if_search", "Tide");
    ben->TapOn("GuildListUI/find");
    Driver::Frames(60);
    ben->TapOn("GuildListCell/bt_join");
    ben->Write("GuildJoinMessage/if_message", "I bring honey");
  }
  // Needs my guild page open, as FoundGuild leaves it, and a request that has reached the server.
  void LetBenIn() {
    TapOn("\"Requests\"");
    TapOn("GuildUserCell/touch");
    TapOn("GuildUserCell/bt_accept");
    // Two players without a guild would be equal, too, so the first half makes sure that there is
    // one.
    ASSERT_TRUE(Driver::Until([&] { return Ben().guild && Ben().guild == Me().guild; }));
  }

  static std::string LastLine() {
    // This is the log of my own game: a line of ben's counts once it has come all the way to me.
    const auto& log = ChatControl::ChatLogger->GetLog(~0, 1);
    return log.empty() ? "" : log[0]->msg;
  }
};

}

// Their first: a wolf for both, a guild of their own, and its boss, whom nobody beats alone.
TEST_F(Pair, SpendAnEvening) {
  server::World& world = evening.Server().TheWorld();
  // The experience brings a new level, and its popup is the first thing to be tapped away below.
  for (auto* one : {&Me(), &Ben()}) evening.Give({{"ADD_EXP", 400}}, *one);
  for (const char* step :
       {"CharacterLvupPopup/\"OK\"", "GameMenuUI/bt_map", "WorldMapUI/bt_regions", "MapUI/\"Forest\""}) {
    TapOn(step);
    ben->TapOn(step);
  }
  // HasArrived may still be true of the village just after the tap, so the type of the place is
  // asked as well.
  ASSERT_TRUE(Driver::Until([&] { return PlaceControl::Type.Current() == PLACE_TYPE::PUBLIC && HasArrived(); }));
  ASSERT_TRUE(Driver::Until([&] { return PlaceControl::GetMino(his) && IsBack(); }));
  ASSERT_TRUE(UntilShown("UserProfileItemUI/filledGO")) << "whoever comes along is in sight";
  Picture("forest");
  const auto wolf = [&] { return SpotControl::GetNearestMonster(MinoControl::MyMino()->moveTrans->Pos(), "WOLF"); };
  ASSERT_TRUE(Driver::Until([&] { return bool(wolf()); }));
  const Vec3 there = wolf()->object->Pos();
  Me().Stand({there.x - 2, there.z});
  Ben().Stand({there.x + 2, there.z});
  // Stand has moved the fighter on the server. My own figure is put on the same spot, so that game
  // and server agree before the hunt begins.
  MinoControl::MyMino()->Warp({there.x - 2, 0, there.z});
  const auto hasBeatenIt = [](const server::Player& one) {
    return one.Model("LoadData").at("kill").as_object().contains("C_WOLF");
  };
  TapOn("GameMenuUI/bt_auto");
  ben->TapOn("GameMenuUI/bt_auto");
  ASSERT_TRUE(Driver::Until([&] { return hasBeatenIt(Me()) || hasBeatenIt(Ben()); }, 60));
  // The wait ends as soon as one of them has the kill, and at that same moment the other must have
  // it, too.
  EXPECT_TRUE(hasBeatenIt(Me()) && hasBeatenIt(Ben())) << "whoever helps is rewarded";
  Picture("side_by_side");
  TapOn("GameMenuUI/bt_auto");
  ben->TapOn("GameMenuUI/bt_auto");

  for (auto* one : {&Me(), &Ben()}) Grow(world, *one, 7, 4);
  for (const char* step : {"CharacterLvupPopup/\"OK\"", "GameMenuUI/bt_bag", "\"Best\""}) {
    TapOn(step);
    ben->TapOn(step);
  }
  Picture("grown");
  Driver::Back();
  ben->Back();
  FoundGuild();
  AskToJoin();
  ben->TapOn("GuildJoinMessage/bt_ok");
  LetBenIn();
  Picture("guild");
  EXPECT_FALSE(Driver::Shown("UserProfileItemUI") || ben->Shown("UserProfileItemUI")) << "no page is covered";
  // Ben still has the list open on which he asked to join. He leaves it and opens the guild again
  // as a member.
  ben->Back();
  ben->TapOn("GameMenuUI/bt_menu");
  ben->TapOn("MenuPopup/guild");
  for (const char* step : {"\"Fights\"", "GuildDungeonUI/boss"}) {
    TapOn(step);
    ben->TapOn(step);
  }
  ASSERT_TRUE(Driver::Until([&] { return HasArrived() && PlaceControl::GetMino(his) && IsBack(); }));
  Picture("boss");

  const server::Monster& king = *Me().place->monsters.front();
  const auto isBeaten = [&] { return king.isGone || king.IsDead(); };
  const int64_t begin = Now();
  TapOn("GameMenuUI/bt_auto");
  ben->TapOn("GameMenuUI/bt_auto");
  ASSERT_TRUE(Driver::Until([&] { return Me().place->harm.size() == 2; }, 60));
  Picture("fight");
  EXPECT_GT(glm::distance(Me().At(Now()), Ben().At(Now())), 1) << "side by side";
  // The fight may take ten minutes of the game's time. At sixteen times the speed that is 37.5
  // seconds, so this limit is reached before the 60 seconds of Until are over.
  evening.Hurry(16);
  Driver::Until(
      [&] {
        for (auto* one : {&Me(), &Ben()})
          if (!one->IsDead()) one->autoRange = 100;  // whoever fell rises by the fire and goes on
        return isBeaten() || Now() - begin > 10 * 60'000;
      },
      60);
  evening.Hurry(1);
  // The wait also ends when the time is up, so its result says nothing about the boss, and he is
  // asked himself.
  ASSERT_TRUE(isBeaten()) << king.Health();
  ASSERT_TRUE(Driver::Until([&] { return Driver::Shown("BossRewardUI") && ben->Shown("BossRewardUI"); }));
  Picture("reward");
  for (auto* one : {&Me(), &Ben()}) EXPECT_GE(Experience(*one), 9100 + king.row->exp) << one->name;
  Driver::Back();
  ben->Back();
  EXPECT_TRUE(Driver::Until([&] { return !Driver::Shown("BossRewardUI") && !ben->Shown("BossRewardUI"); }));
  Driver::Frames(60);
  Picture("after");
}

// A phone is locked for a minute while all hunt, and one comes while others are on their way: within a second everybody
// stands where they are.
TEST_F(Pair, StandWhereTheyAre) {
  constexpr float late = 2.2f;  // m in half a second: my own hero doesn't jump for less
  server::World& world = evening.Server().TheWorld();
  // One frame lets the game notice that it is away. Then meanwhile changes the world unseen, a
  // minute passes, and the 60 frames after waking are the second in which everything has to be in
  // its place.
  const auto sleep = [&](const std::function<void()>& meanwhile) {
    TheDeviceInput().away = true;
    Driver::Frames(1);
    meanwhile();
    evening.Pass(60'000);
    TheDeviceInput().away = false;
    Driver::Frames(60);
  };
  for (auto* one : {&Me(), &Ben()}) Grow(world, *one, 9, 4);
  TapOn("CharacterLvupPopup/\"OK\"");
  ben->TapOn("CharacterLvupPopup/\"OK\"");
  for (const char* step : {"GameMenuUI/bt_map", "WorldMapUI/bt_regions", "MapUI/\"Forest\""}) {
    TapOn(step);
    ben->TapOn(step);
  }
  ASSERT_TRUE(Driver::Until([&] { return PlaceControl::GetMino(his) && HasArrived() && IsBack(); }));
  sleep([&] {  // he strikes, then goes elsewhere: all is heard at once
    server::Monster& foe = *Me().place->monsters[0];
    server::Hurt(world, Ben(), foe, *world.sheets.Find<SkillAssetData>("ATTACK"), 0);
    // With an aim left, either of them would go on fighting and spoil the walk that follows.
    foe.aim = Ben().aim = {};
    // Eight metres are long done when the minute is over. A game that began the walk only at
    // waking would show ben metres away from where the server has him, far more than the half
    // metre allowed.
    Ben().Walk(Ben().from, {Ben().from + Vec2(0, 8)}, Now());
    world.Tell(*Ben().place, {Ben().WalkRecord()});
  });
  EXPECT_LT(Apart(), 0.5f);
  TapOn("GameMenuUI/bt_auto");
  ben->TapOn("GameMenuUI/bt_auto");
  // Five times 200 frames of hunting and a minute of sleep. Everybody is on the move here, so the
  // wider limit applies.
  for (int minutes = 0; minutes < 5; ++minutes) {
    Driver::Frames(200);
    sleep([] {});
    EXPECT_LT(Apart(), late);
  }

  TapOn("GameMenuUI/bt_map");
  TapOn("WorldMap/VILLIGE");
  TapOn("WorldMapUI/bt_move");
  ASSERT_TRUE(Driver::Until([&] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN && HasArrived(); }));
  TapOn("GameMenuUI/bt_map");
  TapOn("WorldMapUI/bt_regions");
  // The map is opened up to the last tap before ben sets out, so that little of his walk is used
  // up on my way.
  ASSERT_TRUE(UntilShown("MapUI/\"Forest\""));
  Driver::Frames(40);
  // Without range and aim he hunts nothing that could break off the walk.
  Ben().autoRange = 0;
  Ben().aim = {};
  Ben().Walk({-16, -6}, {{16, -6}}, Now());
  for (auto& monster : Ben().place->monsters)
    if (!monster->isGone) {  // it goes home
      monster->aim = {};
      monster->Stand(monster->At(Now()) + Vec2(0, 12));
    }
  Driver::Tap("MapUI/\"Forest\"");
  ASSERT_TRUE(Driver::Until([&] { return PlaceControl::GetMino(his) && HasArrived(); }));
  Driver::Frames(60);
  // If he had arrived already, the distance below would prove nothing about somebody met in the
  // middle of a walk.
  EXPECT_TRUE(Ben().Walks(Now()));
  EXPECT_LT(Apart(), 0.5f);
}

TEST_F(Pair, Talk) {
  Picture("village");
  TapOn("GameMenuUI/chatMainUI");
  ben->TapOn("GameMenuUI/chatMainUI");
  // Nothing is written yet: sending must be refused with a hint, and within a second.
  ben->TapOn("chatSceneUI/bt_send");
  EXPECT_TRUE(Driver::Until([&] { return ben->Shown("\"Write something first.\""); }, 1));
  ben->Write("chatSceneUI/chatInputField", "Are you the one with the apricots?");
  ben->TapOn("chatSceneUI/bt_send");
  EXPECT_TRUE(Driver::Until([] { return LastLine() == "Are you the one with the apricots?"; }));
  Driver::Write("chatSceneUI/chatInputField", "I am");
  TapOn("chatSceneUI/bt_send");
  Picture("talk");
  ben->Write("chatSceneUI/chatInputField", "Half a word");
  CutBen();
  // As long as the server still counts him as present, the whisper below would not be refused.
  ASSERT_TRUE(Driver::Until([&] { return !PlaceControl::GetMino(his); }));
  for (int channels = 3; channels > 0; --channels) TapOn("chatSceneUI/bt_channel");  // to one alone
  Driver::Write("chatSceneUI/if_secretName", Ben().name);
  Driver::Write("chatSceneUI/chatInputField", "Are you there?");
  TapOn("chatSceneUI/bt_send");
  EXPECT_TRUE(UntilShown("\"They are not here right now.\""));
  Picture("cut");
  BenComesBack();
  // Nothing is written again: name and words must still be in their fields after the refusal, and
  // this second tap sends them.
  TapOn("chatSceneUI/bt_send");
  EXPECT_TRUE(Driver::Until([&] { return ben->Shown("GameMenuUI/ChatShortCell"); })) << "it was kept";
  Picture("whisper");
  EXPECT_TRUE(Driver::Until([&] { return bool(PlaceControl::GetMino(his)); }));
  ben->TapOn("GameMenuUI/chatMainUI");
  ben->Write("chatSceneUI/chatInputField", "Here I am again");
  ben->TapOn("chatSceneUI/bt_send");
  EXPECT_TRUE(Driver::Until([] { return LastLine() == "Here I am again"; }));
  Picture("again");
}

TEST_F(Pair, BecomeFriends) {
  // Each player keeps a list of their own, so the tests ask it in both directions. An open request
  // left on either side counts as not yet friends.
  const auto isFriend = [](const server::Player& one, const server::Player& other) {
    const auto& known = one.Model("FriendsData");
    return known.at("friends").as_object().contains(other.id) && known.at("request").as_object().empty();
  };
  // Cut off first, so that my request goes to somebody who isn't there. The red dot after his
  // return shows that it waited for him.
  CutBen();
  TapOn("GameMenuUI/bt_friends");
  TapOn("FriendListPopupUI/tabItemList[2]");
  Driver::Write("FriendListPopupUI/if_search", Ben().name);
  TapOn("FriendListPopupUI/tf_search");
  TapOn("FriendListItemUI/addGO");
  EXPECT_TRUE(UntilGone("FriendListItemUI/addGO"));
  Picture("asked");
  BenComesBack();
  EXPECT_TRUE(ben->Shown("GameMenuUI/bt_friends/RedDot"));
  ben->TapOn("GameMenuUI/bt_friends");
  ben->TapOn("FriendListPopupUI/tabItemList[1]");
  Picture("asking");
  // The server makes them friends, and ben is cut off before he hears of it. After his return both
  // lists must hold the other, though he accepted just once.
  TapInVain("Friends.Accept", "FriendListItemUI/addGO");
  CutBen();
  BenComesBack();
  EXPECT_TRUE(isFriend(Me(), Ben()) && isFriend(Ben(), Me()));
  ben->TapOn("GameMenuUI/bt_friends");
  TapOn("FriendListPopupUI/tabItemList[0]");
  EXPECT_TRUE(
      Driver::Until([&] { return ben->Shown('"' + Me().name + '"') && Driver::Shown('"' + Ben().name + '"'); }));
  Picture("friends");
}

TEST_F(Pair, Trade) {
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/trade");
  TapOn("\"Sell\"");
  ASSERT_TRUE(UntilShown("ExchangeSaleUI/InventoryItemCell"));
  // The cells share one name, so those that show wood get a name of their own for TapOn to find.
  for (auto& cell : Object::All<InventoryItemCell>())
    if (cell->object->ActiveInTree() && cell->invenItemData() && cell->invenItemData()->key == "WOOD")
      cell->object->name = "wood";
  TapOn("wood");
  TapOn("ExchangeSalePopup/padclear");
  // After padclear two sevens make the price 77.
  for (const char* digit : {"pad7", "pad7"}) Driver::Tap(digit);
  Picture("price");
  TapOn("ExchangeSalePopup/bt_sell");
  ASSERT_TRUE(UntilShown("ExchangeSaleCell/cancelGO"));
  ben->TapOn("GameMenuUI/bt_menu");
  ben->TapOn("MenuPopup/trade");
  ben->TapOn("\"Wood\"");
  ben->TapOn("ExchangeBuyCell/\"77\"");
  Picture("on_sale");
  // Ben is killed between paying and hearing of it. He must have paid exactly once: 1000 - 77 is
  // 923, while a purchase made twice would leave 846.
  TapInVain("Trade.Buy", "ExchangeBuyPopup/bt_buy");
  KillBen();
  EXPECT_EQ(CountOf(Ben(), "WOOD"), 6);
  EXPECT_EQ(CountOf(Ben(), "GOLD"), 1000 - 77);
  TapOn("ExchangeSaleCell/calculateGO");
  // Of the 77 that ben paid 69 come to me, and 8 stay with the exchange.
  EXPECT_TRUE(Driver::Until([&] { return CountOf(Me(), "GOLD") == 1000 + 69; })) << CountOf(Me(), "GOLD");
  Picture("sold");

  TapOn("wood");
  TapOn("ExchangeSalePopup/pad1");
  Driver::Tap("pad0");
  TapOn("ExchangeSalePopup/bt_sell");
  ben->TapOn("GameMenuUI/bt_menu");
  ben->TapOn("MenuPopup/trade");
  ben->TapOn("\"Wood\"");
  ben->TapOn("ExchangeBuyCell/\"10\"");
  TapOn("ExchangeSaleCell/cancelGO");
  ben->TapOn("ExchangeBuyPopup/bt_buy");
  EXPECT_TRUE(Driver::Until([&] { return ben->Shown("\"It isn't on sale any more.\""); }, 2));
  Picture("too_late");
  EXPECT_EQ(CountOf(Ben(), "GOLD"), 1000 - 77);
}

TEST_F(Pair, VisitWithAPresent) {
  evening.Give({{"POTION", 2}}, Ben());
  TapOn("GameMenuUI/bt_map");
  TapOn("WorldMap/ISLAND");
  TapOn("WorldMapUI/bt_move");
  // My island goes by my own id, which tells it from anybody else's.
  ASSERT_TRUE(Driver::Until([&] { return HasArrived() && PlaceControl::PlaceID() == me; }));
  // Sent straight to the server, since asking by way of the pages is what BecomeFriends goes
  // through.
  Ask("Friends.Request", his)->Send();
  ben->TapOn("GameMenuUI/bt_friends");
  ben->TapOn("FriendListPopupUI/tabItemList[1]");
  ben->TapOn("FriendListItemUI/addGO");
  ben->TapOn("FriendListPopupUI/tabItemList[0]");
  ben->TapOn("FriendListItemUI/tf_nick");
  ben->TapOn("FriendListItemUI/followGO");
  ASSERT_TRUE(Driver::Until([&] { return PlaceControl::GetMino(his) && IsBack(); }));
  Picture("visit");
  TargetControl::SetTarget({});  // whom I aim at my camera shows, too
  Driver::Frames(60);
  BenTouches(Ben().place->map->mapData.spotDataMap.At("n1").pos);
  Picture("board");
  ben->TapOn("MyBoardPopup/presentGO");
  // The present is under way when the line is cut. Of two potions one must be left: 2 would mean
  // that it never went, 0 that it went twice.
  TapInVain("Social.Present", "ItemSelectItemUI/button");
  CutBen();
  BenComesBack();
  EXPECT_EQ(CountOf(Ben(), "POTION"), 1);
  Picture("given");
  TapOn("GameMenuUI/bt_mail");
  TapOn("MailCommonUI/bt_all");
  // The present waits in the mail, and exactly one potion comes out of it, however ben's evening
  // went on.
  EXPECT_TRUE(Driver::Until([&] { return CountOf(Me(), "POTION") == 1; }));
  Picture("taken");
}

TEST_F(Pair, Duel) {
  TapOn("GameMenuUI/chatMainUI");
  ben->TapOn("GameMenuUI/chatMainUI");
  Driver::Write("chatSceneUI/chatInputField", "Who dares?");
  TapOn("chatSceneUI/bt_send");
  // Needs a line of mine in ben's open chat, because he challenges me by tapping it.
  const auto challenge = [&] {
    ben->TapOn("ChatCell");
    ben->TapOn("ChatCell/bt_duel");
    ASSERT_TRUE(Driver::Until([&] { return ben->Shown("GamePVPMenuUI/tf_time") && !ben->Shown("LoadingSceneUI"); }));
    Driver::Frames(120);
  };
  challenge();
  Picture("arena");
  CutBen();
  BenComesBack();
  Picture("cut");
  // A duel broken off by the cut leaves no wounds behind.
  EXPECT_EQ(Ben().Health(), Ben().MostHealth());
  Driver::Write("chatSceneUI/chatInputField", "Was that all?");
  ben->TapOn("GameMenuUI/chatMainUI");
  TapOn("chatSceneUI/bt_send");
  challenge();
  evening.Server().Hits(his, {"-999"});
  for (int taps = 0; taps < 2; ++taps) BenTouches(Ben().place->duel->copy.At(Now()));
  Driver::Frames(200);
  Picture("won");
}

TEST_F(Pair, FoundAGuild) {
  FoundGuild();
  AskToJoin();
  Picture("asking");
  // The request has arrived, but ben's game ends before the answer. LetBenIn below finds it among
  // the requests all the same.
  TapInVain("Guild.Request", "GuildJoinMessage/bt_ok");
  KillBen();
  Picture("asked");
  // He is let in while he is away, so the welcome has to wait for his return.
  CutBen();
  LetBenIn();
  BenComesBack();
  EXPECT_TRUE(Driver::Until([&] { return ben->Shown("\"You are in! Welcome to your guild.\""); }, 30));
  Picture("let_in");
  ben->TapOn("GameMenuUI/bt_menu");
  ben->TapOn("MenuPopup/guild");
  ben->TapOn("GuildMainUI/toHall");
  TapOn("\"Home\"");
  TapOn("GuildMainUI/toHall");
  ASSERT_TRUE(Driver::Until([&] { return PlaceControl::State == PLACE_STATE::OUT; }));
  Driver::Back();
  ASSERT_TRUE(Driver::Until([&] { return HasArrived() && PlaceControl::GetMino(his); }));
  EXPECT_FALSE(Driver::Shown("MConfirm")) << "nobody wants to leave the game on a journey";
  Driver::Back();
  ben->Back();
  Picture("hall");
}

TEST_F(Pair, FightTogether) {
  for (const char* step : {"GameMenuUI/bt_map", "WorldMap/FOREST_1", "WorldMapUI/bt_move"}) {
    TapOn(step);
    ben->TapOn(step);
  }
  ASSERT_TRUE(Driver::Until([&] { return HasArrived() && PlaceControl::GetMino(his) && IsBack(); }));
  TapOn("gameActionUI/bt_auto");
  ben->TapOn("gameActionUI/bt_auto");
  ASSERT_TRUE(Driver::Until([&] { return Experience(Me()) > 0 && Experience(Ben()) > 0; }));
  Picture("fight");
  // From here on this name means ben's experience and hides his id. CutBen and the other helpers
  // still use the id.
  const int64_t his = Experience(Ben());
  CutBen();
  BenComesBack();
  Picture("cut");
  // At least as much, not the same: he may have struck down another one between the count and the
  // cut.
  EXPECT_GE(Experience(Ben()), his);
  // His hunt ended with the cut and is switched on again, so that KillBen strikes in the middle of
  // a fight as well.
  ben->TapOn("gameActionUI/bt_auto");
  Picture("on");
  KillBen();
  Picture("killed");
}
