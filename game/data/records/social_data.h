// The player among others: guild, leagues, friends, mail, ranks, shop record.
#pragma once
#include "game/game.h"
#include "lib/account/db_marks.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"

struct GuildMemberData {
  int rank = 0;     // 0 member, 4 sub-master, 5 master
  std::string msg;  // how they introduce themselves
  std::string pID;
  int wp = 0, tp = 0;  // points when the week began, and in all
  std::string aID;     // the day they last attended
  int dc = 0;          // today's donations
  FIELDS(GuildMemberData, rank, msg, pID, wp, tp, aID, dc)
};
struct GuildRequestData {
  int64_t t = 0;
  std::string msg;
  FIELDS(GuildRequestData, t, msg)
};
struct GuildData : RefreshableData<GuildData> {  // my own follows the database field by field
  std::string name, flag, leader;
  std::string msg, noti;  // for everybody; for members
  bool auto_ = false;     // whoever asks is in
  int power = 0, rank = 0;
  int p = 0, exp = 0;  // points; experience, which gives the level
  int gs = 0;          // the highest step of the guild's story
  Dict<std::string, GuildMemberData> member;
  Dict<std::string, GuildRequestData> request;
  List<std::string> enemy;  // guilds; a deleted one leaves an empty entry
  FIELDS(GuildData, name, flag, leader, msg, noti, auto_, power, rank, p, exp, gs, member, request, enemy)
  RTDB_FIELDS({"name", "name"}, {"flag", "flag"}, {"leader", "leader"}, {"msg", "msg"}, {"noti", "noti"},
              {"auto", "auto"}, {"power", "power"}, {"rank", "rank"}, {"p", "p"}, {"exp", "exp"}, {"gs", "gs"},
              {"member", "member"}, {"request", "request"}, {"enemy", "enemy"})
};
struct GuildBattleBidData : Counted {  // who wants to fight for one battle this week
  std::string weeklyID;                // not stored
  std::string win;
  Dict<std::string, int> list;  // power by guild
  FIELDS(GuildBattleBidData, win, list)
};

struct GuildUserData : RefreshableData<GuildUserData> {
  std::string request;  // the guild asked for admission; empty: none
  int64_t next = 0;     // before then neither a request nor a guild of one's own
  int lv = 0;
  int64_t farmMax = 0;  // when the farm's points are full again
  int farmBonus = 0;
  FIELDS(GuildUserData, request, next, lv, farmMax, farmBonus)
  void SetData(Ptr<const GuildUserData>) override;  // without a value nothing happens
};

struct LeagueData : RefreshableData<LeagueData> {
  std::string key;  // of its row, where it is followed; not stored
  int id = 0;       // of the current run
  int64_t create = 0, end = 0, join = 0;
  int s = 0;
  List<std::string> reward;  // what was taken: "I0", "C2", "R"
  FIELDS(LeagueData, id, create, end, join, s, reward)
};

struct LeagueMatchData : RefreshableData<LeagueMatchData> {  // one group
  int64_t end = 0;
  Dict<std::string, int> user;  // points
  Ptr<LeagueData> leagueData;   // my entry; not stored
  FIELDS(LeagueMatchData, end, user)
  RTDB_FIELDS({"end", "end"}, {"user", "user"})
};

struct RelationData {
  std::string s;  // "f": a friend; "r" and a time: asks to be one
  int p = 0;      // the server's own
  FIELDS(RelationData, s, p)
};
struct FriendsData : RefreshableData<FriendsData> {
  Dict<std::string, RelationData> friends, request;  // by user
  FIELDS(FriendsData, friends, request)
};

struct WatchData : RefreshableData<WatchData> {  // whose presence I want to see
  Dict<std::string, bool> watch;
  FIELDS(WatchData, watch)
  RTDB_FIELDS({"watch", "watch"})
};

struct MailData : Counted {
  std::string s, k;  // who sends it, or a league; which kind
  int64_t c = 0;     // when
  std::string m;     // what it says
  List<KeyValueData> r;
  int64_t e = 0, t = 0;  // 0: it never expires; it is still open
  FIELDS(MailData, s, k, c, m, r, e, t)
};
struct MailListData : RefreshableData<MailListData> {
  Dict<std::string, Ptr<MailData>> mailDic, shopDic;
  FIELDS(MailListData, mailDic, shopDic)
  RTDB_FIELDS({"mailDic", "mail", RTDBField::AUTO, {}, RTDBField::NONE, {{RTDBQuery::LIMIT_TO_LAST, "20"}}},
              {"shopDic", "shop", RTDBField::AUTO, {}, RTDBField::NONE, {{RTDBQuery::LIMIT_TO_LAST, "20"}}})
};

struct RTDBRankData : RefreshableData<RTDBRankData> {  // places by power, level and duels; 0: none
  int p = 0, lv = 0, pvp = 0;
  FIELDS(RTDBRankData, p, lv, pvp)
};
struct RankingData {  // a row of a ranking
  std::string userID;
  int rank = 0;
  bool operator==(const RankingData&) const = default;
  FIELDS(RankingData, userID, rank)
};

struct ProductSetData : RefreshableData<ProductSetData> {  // products drawn for a period
  std::string timeID, suffix;
  List<KeyValueData> items;
  FIELDS(ProductSetData, timeID, suffix, items)
};
struct ShopData : RefreshableData<ShopData> {
  Dict<std::string, KeyValueData> history;  // how much was bought, and in which period
  Dict<std::string, int64_t> timePack;      // until when
  Dict<std::string, Ptr<ProductSetData>> product;
  FIELDS(ShopData, history, timePack, product)
};

// Made and described in one file, not in each that includes this.
MODEL(GuildUserData)
MODEL(LeagueData)
MODEL(FriendsData)
MODEL(ProductSetData)
MODEL(ShopData)
