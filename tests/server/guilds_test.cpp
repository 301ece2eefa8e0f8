// Guilds: who may do what to whom, and what is left of it after a restart.
#include <gtest/gtest.h>

#include <filesystem>

#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/fights/death.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "server/social/guilds.h"
#include "server/social/war.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

// Lets three visitors, Ann, Ben and Cat, found guilds, join, give, vote and fight, and checks who
// may do what. Tests ask by message, compare the answer or refusal, and then look into the guild's
// record, the players' data and the heard records. Found and Befriend build the starting position;
// Restart closes the sessions and starts the servers again to show what was kept. Where something
// is to be heard after a jump in time, the servers have to run first.
struct Guilds : testing::Test {
  static std::string NoSaves() {
    // The process number keeps test programs that run side by side out of each other's file.
    // Whatever an earlier test left under this name is removed, so the servers begin without saved
    // guilds.
    const auto file =
        std::filesystem::temp_directory_path() / ("honeytide-guilds-" + std::to_string(getpid()) + ".json");
    std::filesystem::remove(file);
    return file.string();
  }
  Guilds() { Join(); }
  void Restart() {
    // The sessions are closed before the servers start again, and everybody joins afterwards. Look
    // players and guilds up anew after this instead of using references from before.
    ann.reset();
    ben.reset();
    cat.reset();
    servers.Start();
    Join();
  }
  void Join() {
    // Also serves to join again: the new session is made before the assignment drops the old one.
    ann = servers.Join("ann");
    ben = servers.Join("ben");
    cat = servers.Join("cat");
  }
  World& TheWorld() { return servers.game->TheWorld(); }
  std::string Found(Visitor& visitor, std::string_view name, bool isAuto = false) {
    return servers.Ask(visitor, "Guild.Create", {name, "0", "Come in", isAuto, "GOLD"});
  }
  Guild& Of(const Visitor& visitor) {
    Guild* guild = servers.Of(visitor.id).guild;
    // The exception names the visitor and ends this test, where following a null pointer could
    // bring down the whole program.
    return guild ? *guild : throw M::Error(visitor.id + " has no guild");
  }
  void Befriend(Visitor& visitor) {  // into Ann's guild
    EXPECT_EQ(servers.Ask(visitor, "Guild.Request", {Of(*ann).key, "Me, please"}), "OK");
    EXPECT_EQ(servers.Ask(*ann, "Guild.Accept", {visitor.id}), "OK");
  }
  // Declared before the visitors, so it is built before they join and destroyed after their
  // sessions have gone.
  Servers servers{NoSaves()};
  std::unique_ptr<Visitor> ann, ben, cat;
};

}

TEST_F(Guilds, AreFoundedOnceForAPrice) {
  // One short of the price of 1000. After the founding exactly 0 is left, so the refusals in
  // between have cost nothing.
  servers.Of("ann").Model("PropertyData")["gold"] = 999;
  const json::array wish{"Lions", "0", "Come in\nand roar", false, "GOLD"};
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", wish), "NOT_ENOUGH_PROPERTY");
  servers.Of("ann").Model("PropertyData")["gold"] = 1000;
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", {"Lions", "F1", "", false, "GOLD"}), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", {"Lions", "F2", "", false, "GOLD"}), "PERMISSION_DENIED");
  // A forbidden word is found even with spaces between its letters and, in the message, across a
  // line break. A name may hold no line break at all.
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", {"A f o o l", "0", "", false, "GOLD"}), "CAN_NOT_USE_BAN_WORD");
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", {"Li\nons", "0", "", false, "GOLD"}), "WRONG_ARGUMENT");
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", {"Lions", "0", "f\nool", false, "GOLD"}), "CAN_NOT_USE_BAN_WORD");
  // One character but three bytes in UTF-8, so the least length is not measured in bytes.
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", {"별", "0", "", false, "GOLD"}), "INPUT_NICKNAME_MIN");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Create", wish), "OK");
  EXPECT_EQ(CountOf(servers.Of("ann"), "GOLD"), 0);
  EXPECT_EQ(Of(*ann).record.at("msg"), "Come in\nand roar");
  // The first two line breaks stay and the third becomes a space, so the text is held to three
  // lines without losing a word.
  EXPECT_EQ(servers.Ask(*ann, "Guild.ChangeNotice", {"a\nb\nc\nd"}), "OK");
  EXPECT_EQ(Of(*ann).record.at("noti"), "a\nb\nc d") << "three lines";
  EXPECT_EQ(servers.Refused(*ann, "Guild.Create", wish), "ALREADY_DONE");
  EXPECT_EQ(servers.Refused(*ben, "Guild.Create", wish), "USED_NAME");
  EXPECT_EQ(Of(*ann).RankOf("ann"), Guild::master);
  EXPECT_EQ(Found(*ben, "Lanterns"), "OK") << "others have other names";
}

TEST_F(Guilds, LetPeopleInAndOut) {
  EXPECT_EQ(Found(*ann, "Lions"), "OK");
  const std::string lions = Of(*ann).key;
  EXPECT_EQ(servers.Refused(*ben, "Guild.Request", {"nowhere", ""}), "NOT_FOUND_GUILD");
  EXPECT_EQ(servers.Ask(*ben, "Guild.Request", {lions, "Me, please"}), "OK");
  EXPECT_EQ(servers.Of("ben").Model("GuildUserData").at("request"), json::value(lions));
  EXPECT_EQ(servers.Refused(*ben, "Guild.Request", {lions, ""}), "ALREADY_DONE");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Refuse", {"ben"}), "OK");
  EXPECT_TRUE(Heard(*ben, "GUILD_REFUSE"));
  EXPECT_EQ(servers.Refused(*ann, "Guild.Accept", {"ben"}), "NOT_FOUND_DATA") << "he asks no more";
  // Opens the step of the story that waits for a guild; its value must be 1 once Ben is accepted.
  OpenStep(TheWorld().sheets, servers.Of("ben"), 1700);
  // Ben and Cat stand in the same place, so that Cat can hear of his new side, too.
  for (auto* who : {&ben, &cat}) EXPECT_EQ(servers.Ask(**who, "Place.Move", {"REEF"}), "OK");
  Befriend(*ben);
  EXPECT_TRUE(Heard(*ben, "SET_LAYER ben") && Heard(*cat, "SET_LAYER ben")) << "he takes their side at once";
  EXPECT_EQ(servers.Of("ben").Side(), lions);
  EXPECT_TRUE(Heard(*ben, "GUILD_ACCEPT"));
  EXPECT_EQ(servers.Of("ben").Model("QuestSetData").at("mainList").at(0).at("value"), 1) << "the story wants it";
  EXPECT_EQ(servers.Of("ben").Mino().at("guild"), json::value(lions));

  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"GUILD", lions, 0}), "OK");
  EXPECT_EQ(servers.Refused(*cat, "Place.Move", {"GUILD", lions, 0}), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Ban", {"ben"}), "OK");
  EXPECT_TRUE(Heard(*ben, "GUILD_BAN"));
  EXPECT_EQ(servers.Of("ben").place->map->key, "VILLIGE") << "led out of the hall";
  EXPECT_EQ(servers.Refused(*ben, "Guild.Attend", {}), "NOT_EXIST_GUILD");

  // With Cat in the guild Ann may not quit as its master. Once she is alone she may, and the guild
  // ends with her.
  Befriend(*cat);
  EXPECT_EQ(servers.Refused(*ann, "Guild.Quit", {}), "GUILD_MASTER_STAYS");
  EXPECT_EQ(servers.Ask(*cat, "Guild.Quit", {}), "OK");
  EXPECT_EQ(servers.Refused(*cat, "Guild.Request", {lions, ""}), "GUILD_TIME_LIMIT");
  // Ben was banned and may ask again at once, while Cat, who quit, has to wait. His open request
  // must then vanish together with the guild.
  EXPECT_EQ(servers.Ask(*ben, "Guild.Request", {lions, ""}), "OK");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Quit", {}), "OK");
  EXPECT_TRUE(TheWorld().guilds.empty()) << "the last one dissolves it";
  EXPECT_TRUE(servers.Of("ben").Model("GuildUserData").at("request").is_null());
}

TEST_F(Guilds, TellTheirAnswerOnceWhoeverCameBackHasLoaded) {
  EXPECT_EQ(Found(*ann, "Lions"), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Guild.Request", {Of(*ann).key, ""}), "OK");
  ben.reset();
  // The server has yet to notice that Ben has gone, so the test waits for it. Otherwise the answer
  // could still go to the old session.
  servers.RunUntil([&] { return !servers.Of("ben").connection; });
  EXPECT_EQ(servers.Ask(*ann, "Guild.Accept", {"ben"}), "OK");
  servers.game->Advance(4000);
  ben = servers.Join("ben");
  // By now 8 s have passed since the acceptance but 4 since he joined, and nothing is told. The
  // next second brings it, so the wait counts from the return.
  servers.game->Advance(4000);
  servers.Run();
  EXPECT_FALSE(Heard(*ben, "GUILD_ACCEPT")) << "nothing is on their screen yet";
  servers.game->Advance(1000);
  servers.Run();
  EXPECT_TRUE(Heard(*ben, "GUILD_ACCEPT"));
}

TEST_F(Guilds, EverybodyLeadsWhoStandsBelow) {
  Found(*ann, "Lions");
  Befriend(*ben);
  Befriend(*cat);
  EXPECT_EQ(servers.Refused(*ben, "Guild.Rank", {"cat", 4}), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Refused(*ben, "Guild.ChangeMessage", {"Mine"}), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Rank", {"ben", 4}), "OK");
  // Rank gives places up to 4; the master's own is handed on with Trans, which makes the old
  // master a deputy.
  EXPECT_EQ(servers.Refused(*ann, "Guild.Rank", {"ben", 5}), "WRONG_ARGUMENT");
  EXPECT_EQ(servers.Ask(*ben, "Guild.ChangeMessage", {"We roar"}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Guild.Ban", {"ann"}), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Rank", {"cat", 4}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Guild.Ban", {"cat"}), "PERMISSION_DENIED") << "his equal";
  EXPECT_EQ(servers.Refused(*ben, "Guild.Trans", {"cat"}), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Refused(*ben, "Guild.Reelection", {}), "NOT_YET_REELECTION");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Trans", {"ben"}), "OK");
  EXPECT_EQ(Of(*ann).RankOf("ben"), Guild::master);
  EXPECT_EQ(Of(*ann).RankOf("ann"), Guild::deputy);
  EXPECT_EQ(Of(*ann).record.at("leader"), "ben");

  // The master's account goes while Ann and Cat remain. Three members become two, and one of them
  // has to take over the lead.
  EXPECT_EQ(servers.Ask(*ben, "User.Delete", {}), "OK");
  servers.Run();
  EXPECT_EQ(Of(*ann).Members().size(), 2u);
  EXPECT_NE(Of(*ann).record.at("leader"), "ben") << "somebody else leads on";
}

TEST_F(Guilds, GrowByWhatIsGivenAndForgetNothing) {
  Found(*ann, "Lions");
  Befriend(*ben);
  Player& donor = servers.Of("ben");
  const int before = StatsOf(donor, TheWorld().sheets, TheWorld().clock.Now()).Whole("ATTACK");
  donor.Model("PropertyData")["cash"] = 100;
  // Three gifts are the limit and bring 5 coins each, 15 together. They also lift the guild to
  // level 2, which adds 1 to the donor's attack.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(servers.Ask(*ben, "Guild.Donate", {"D3"}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Guild.Donate", {"D3"}), "DONATE_MAX");
  EXPECT_EQ(CountOf(donor, "GUILDWAR_COIN"), 15);
  EXPECT_EQ(Of(*ben).Level(TheWorld().sheets), 2);
  EXPECT_EQ(StatsOf(donor, TheWorld().sheets, TheWorld().clock.Now()).Whole("ATTACK"), before + 1);
  EXPECT_EQ(servers.Ask(*ben, "Guild.Attend", {}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Guild.Attend", {}), "ALREADY_DONE");

  TheWorld().clock.Advance(M::Calendar::MINUTE);  // its power is measured by then
  // A copy, to be compared after the restart. It is taken once power has been measured, since a
  // later measurement could change the record and spoil the comparison.
  const json::object record = Of(*ben).record;
  Restart();
  EXPECT_EQ(Of(*ben).record, record);
  TheWorld().clock.Advance(M::Calendar::DAY);
  // What dc counts belongs to the day and falls back to 0, while tp keeps its 15.
  EXPECT_EQ(Of(*ben).Members().at("ben").at("dc"), 0) << "a new day";
  EXPECT_EQ(Of(*ben).Members().at("ben").at("tp"), 15);
}

TEST_F(Guilds, MarkOthersAndChangeTheirName) {
  Found(*ann, "Lions");
  Found(*ben, "Bears");
  servers.Of("ben").power = 9000;
  TheWorld().clock.Advance(M::Calendar::MINUTE);
  EXPECT_EQ(Of(*ben).record.at("rank"), 1) << "the strongest";
  EXPECT_EQ(servers.Refused(*ann, "Guild.AddEnemy", {Of(*ann).key}), "CANNOT_BE_REGISTERED");
  EXPECT_EQ(servers.Ask(*ann, "Guild.AddEnemy", {Of(*ben).key}), "OK");
  EXPECT_EQ(Of(*ann).record.at("enemy"), json::array{Of(*ben).key});
  EXPECT_EQ(servers.Ask(*ann, "Guild.RemoveEnemy", {Of(*ben).key}), "OK");
  EXPECT_TRUE(Of(*ann).record.at("enemy").as_array().empty());
  EXPECT_EQ(servers.Refused(*ann, "Guild.ChangeName", {"Tigers"}), "NOT_ENOUGH_ITEM");
  servers.Of("ann").Model("InventoryData").at("data").as_object()["GUILD_TAG"] = 1;
  // The refusal must not use up the single GUILD_TAG, or the change to Tigers would fail for want
  // of one.
  EXPECT_EQ(servers.Refused(*ann, "Guild.ChangeName", {"Bears"}), "USED_NAME");
  EXPECT_EQ(servers.Ask(*ann, "Guild.ChangeName", {"Tigers"}), "OK");
  EXPECT_EQ(Of(*ann).Name(), "Tigers");
  EXPECT_EQ(servers.Ask(*ann, "Guild.AddEnemy", {Of(*ben).key}), "OK");
  // Ben is alone in his guild, so quitting dissolves it, and its key has to leave Ann's list of
  // enemies.
  EXPECT_EQ(servers.Ask(*ben, "Guild.Quit", {}), "OK");
  EXPECT_TRUE(Of(*ann).record.at("enemy").as_array().empty()) << "the last of them has gone";
}

TEST_F(Guilds, BidAndFightForTheirStatues) {
  using M::Calendar;
  Found(*ann, "Lions");
  Found(*ben, "Bears");
  Found(*cat, "Cats");
  const std::string battle = "GUILD_WAR_1", lions = Of(*ann).key;
  const auto week = [&] { return Calendar::WeekID(TheWorld().clock.Now()); };
  // Two coins are enough for a bid. Ann bids twice with the same two, because Bid.Cancel gives
  // them back in between; Cat gets none and is refused.
  for (auto* who : {"ann", "ben"}) servers.Of(who).Model("InventoryData").at("data").as_object()["GUILDWAR_COIN"] = 2;
  EXPECT_EQ(servers.Refused(*cat, "Bid.Regist", {week(), battle}), "NOT_ENOUGH_ITEM");
  EXPECT_EQ(servers.Refused(*ann, "Bid.Regist", {"20251", battle}), "NOT_READY");
  EXPECT_EQ(servers.Refused(*ann, "Bid.Regist", {week(), "NOWHERE"}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Ask(*ann, "Bid.Regist", {week(), battle}), "OK");
  EXPECT_EQ(servers.Refused(*ann, "Bid.Regist", {week(), battle}), "ALREADY_BID_REGISTED");
  EXPECT_EQ(servers.Ask(*ann, "Bid.Cancel", {week(), battle}), "OK");
  EXPECT_EQ(CountOf(servers.Of("ann"), "GUILDWAR_COIN"), 2) << "the price comes back";
  EXPECT_EQ(servers.Ask(*ann, "Bid.Regist", {week(), battle}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Bid.Regist", {week(), battle}), "OK");
  EXPECT_EQ(servers.Refused(*ann, "Place.Move", {"GUILD_WAR", battle, 0}), "NOT_READY");

  const auto untilBattle = [&] {  // Friday evening in Seoul; nobody stays silent so long
    TheWorld().clock.Advance(Calendar::DAY + 11 * Calendar::HOUR + Calendar::MINUTE);
    Join();
  };
  untilBattle();
  EXPECT_EQ(servers.Refused(*cat, "Place.Move", {"GUILD_WAR", battle, 0}), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Refused(*ann, "Bid.Cancel", {week(), battle}), "NOT_READY");
  for (auto* who : {&ann, &ben}) EXPECT_EQ(servers.Ask(**who, "Place.Move", {"GUILD_WAR", battle, 0}), "OK");
  Place& place = *servers.Of("ann").place;
  EXPECT_EQ(&place, servers.Of("ben").place);
  // Comparing two truth values checks both directions: a fighter stands nearer than 6 to the own
  // statue and not so near to the other side's.
  for (auto* who : {"ann", "ben"})
    for (auto& statue : place.monsters)
      EXPECT_EQ(glm::distance(servers.Of(who).from, M::Vec2(statue->info.pos)) < 6,
                statue->Side() == servers.Of(who).guild->key)
          << who << " arrives beside the own";
  Player& fallen = servers.Of("ann");
  Changes(TheWorld(), fallen).Field("MinoData", "exp", 60);
  fallen.Character()["hp"] = 0;
  Fall(TheWorld(), fallen, servers.Of("ben"));
  EXPECT_EQ(fallen.Mino().at("exp"), 60) << "no war costs experience";
  Rise(TheWorld(), fallen);
  for (auto& statue : place.monsters)
    EXPECT_EQ(glm::distance(fallen.from, M::Vec2(statue->info.pos)) < 3, statue->Side() == lions) << "beside the own";
  Player& enemy = servers.Of("ben");
  enemy.Character()["hp"] = enemy.MostHealth();
  enemy.autoRange = 1;
  const auto foeAfter = [&](int64_t ms) {
    servers.game->Advance(ms);
    servers.Run();
    return enemy.aim.target;
  };
  EXPECT_NE(foeAfter(1000), "ann") << "who has just risen is left alone";
  EXPECT_NE(enemy.aim.target, "") << "the statue is far away, but there";
  enemy.Stand(fallen.from + M::Vec2(0, -1));
  EXPECT_EQ(foeAfter(5000), "ann");
  fallen.autoRange = 1;
  // With this set, Ben's player stays in the war after his visitor has gone. Once the war is over
  // he has to be taken out of the place within a second.
  enemy.assist.isWanted = true;
  ben.reset();
  servers.Run();
  ASSERT_EQ(enemy.place, &place) << "away, and still there";
  // EndWar is given the side that loses: here it is the one that isn't Ann's, and her guild holds
  // the win afterwards.
  for (auto& statue : place.monsters)
    if (statue->Side() != lions) EndWar(TheWorld(), place, statue->Side());
  servers.Run();
  EXPECT_TRUE(Heard(*ann, "GUILD_WAR_END"));
  EXPECT_EQ(fallen.autoRange, 0) << "nobody strikes on";
  servers.game->Advance(1000);
  EXPECT_FALSE(enemy.place) << "home again";
  EXPECT_EQ(Of(*ann).won, week() + "/" + battle);
  EXPECT_EQ(servers.Of("ann").mail.At("mail").size(), 2u) << "for fighting, and for winning";
  EXPECT_EQ(servers.Of("ben").mail.At("mail").size(), 1u);
  EXPECT_EQ(servers.Ask(*ann, "Place.Exit", {}), "OK");
  EXPECT_EQ(servers.Refused(*ann, "Place.Move", {"GUILD_WAR", battle, 0}), "NOT_READY") << "it is over";
  Restart();
  untilBattle();
  EXPECT_EQ(servers.Refused(*ann, "Place.Move", {"GUILD_WAR", battle, 0}), "NOT_READY") << "and nobody wins it again";
}

TEST_F(Guilds, TellTheirOwnStoryAndShareABoss) {
  Found(*ann, "Lions");
  Befriend(*ben);
  EXPECT_EQ(servers.Refused(*ann, "Place.Move", {"GUILD_STORY", "GUILD_STORY_1", 2}), "NOT_ENOUGH_STEP");
  EXPECT_EQ(servers.Refused(*cat, "Place.Move", {"GUILD_STORY", "GUILD_STORY_1", 1}), "NOT_EXIST_GUILD");
  EXPECT_EQ(servers.Ask(*ann, "Place.Move", {"GUILD_STORY", "GUILD_STORY_1", 1}), "OK");
  // Harms the foe without a fight. Health is lowered first, though not below 0, and Feel is then
  // told who struck and how hard, so it finds the health that is left.
  const auto strike = [&](Visitor& visitor, int harm) {
    Player& striker = servers.Of(visitor.id);
    Monster& foe = *striker.place->monsters.front();
    foe.Character()["hp"] = std::max(0, foe.Health() - harm);
    foe.Feel(TheWorld(), striker, harm, 0, 0);
    servers.Run();
  };
  const int attack = StatsOf(servers.Of("ben"), TheWorld().sheets, 0).Whole("ATTACK");
  strike(*ann, 9999);
  TheWorld().clock.Advance(1);
  servers.Run();
  EXPECT_TRUE(Heard(*ann, "GUILD_STORY_CLEAR"));
  EXPECT_EQ(Of(*ann).Story(), 1);
  // Before the first step the refusal was NOT_ENOUGH_STEP. Now the order of steps no longer stands
  // in the way, but there is no map to enter.
  EXPECT_EQ(servers.Refused(*ann, "Place.Move", {"GUILD_STORY", "GUILD_STORY_1", 2}), "NOT_FOUND_MAP")
      << "the second step is not as easy as the first";
  EXPECT_EQ(StatsOf(servers.Of("ben"), TheWorld().sheets, 0).Whole("ATTACK"), attack + 1) << "all of them gain by it";

  EXPECT_EQ(servers.Refused(*ann, "Place.Move", {"GUILD_BOSS_2"}), "GUILD_LEVEL_LOCK");
  EXPECT_EQ(servers.Ask(*ann, "Place.Move", {"GUILD_BOSS_1"}), "OK");
  EXPECT_EQ(servers.Refused(*cat, "Place.Follow", {"ann"}), "NOT_FOUND_MAP");
  EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"ann"}), "OK");
  EXPECT_EQ(servers.Of("ben").place, servers.Of("ann").place);
  const int64_t gold = CountOf(servers.Of("ann"), "GOLD"), cash = CountOf(servers.Of("ben"), "CASH");
  // The boss outlives these 8000 and falls to the 5000 that follow. So Ann is rewarded for her
  // share and Ben for the last blow.
  strike(*ann, 8000);
  TheWorld().clock.Advance(1000);
  servers.Run();
  EXPECT_TRUE(Heard(*ben, "BOSS_RANK"));
  strike(*ben, 5000);
  EXPECT_TRUE(Heard(*ann, "BOSS_REWARD"));
  EXPECT_GE(CountOf(servers.Of("ann"), "GOLD"), gold + 500);
  EXPECT_EQ(CountOf(servers.Of("ben"), "CASH"), cash + 1) << "the last blow";
}

TEST_F(Guilds, VoteOutAMasterWhoStaysAway) {
  Found(*ann, "Lions");
  Befriend(*ben);
  Befriend(*cat);
  // This gift decides the vote: Ben asks for it, but Cat becomes master.
  EXPECT_EQ(servers.Ask(*cat, "Guild.Donate", {"D1"}), "OK");
  const int64_t most = TheWorld().sheets.Share<int64_t>("GUILD_REELECTION_TIME");
  // One millisecond over the limit and still refused, since Ann is connected. How long ago she was
  // seen counts once she has left.
  servers.Of("ann").seen = TheWorld().clock.Now() - most - 1;
  EXPECT_EQ(servers.Refused(*ben, "Guild.Reelection", {}), "NOT_YET_REELECTION") << "she is here";
  ann.reset();
  servers.Run();
  // An absence of exactly the limit is too short. The decrement below adds the one millisecond
  // that makes it longer, and the vote goes through.
  servers.Of("ann").seen = TheWorld().clock.Now() - most;
  EXPECT_EQ(servers.Refused(*ben, "Guild.Reelection", {}), "NOT_YET_REELECTION");
  --servers.Of("ann").seen;
  EXPECT_EQ(servers.Ask(*ben, "Guild.Reelection", {}), "OK");
  EXPECT_EQ(Of(*ben).RankOf("cat"), Guild::master) << "who gave most";
}
