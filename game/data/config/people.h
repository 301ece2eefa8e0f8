// Rules of names, friends, ranks and guilds.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"
#include "lib/assets/weekday_period_data.h"

// Declared only, which is enough for an extern. Whoever uses NAME_VALIDATOR must include the full
// class.
class UnicodeValidator;

struct FlagData {  // of a guild
  int level = 0;
  std::string shop;  // a product that must have been bought
  FIELDS(FlagData, level, shop)
};
struct DonateData {
  int point = 0, coin = 0;
  std::string cost;
  int val = 0;
  FIELDS(DonateData, point, coin, cost, val)
};
struct GuildBattleInfoData {
  int cost = 0;
  Dict<std::string, int> win, join;
  float pos1 = 0, pos2 = 0;
  WeekdayPeriodData time;
  FIELDS(GuildBattleInfoData, cost, win, join, pos1, pos2, time)
};

namespace ConfigManager {

extern int ASCII_NICK_MAX, UNICODE_NICK_MAX;
// Built from the client sheet's UNICODE_RANGE, not from a key of its own name.
extern UnicodeValidator NAME_VALIDATOR;
extern List<int> FRIENDS_MAX_COUNT_LIST;
extern int FRIENDS_MAX_REQUEST_COUNT;
// Sorted by their number, unlike the other tables here.
extern SortedDict<int, std::string> RANK_REWARD_P, RANK_REWARD_LV, RANK_REWARD_PVP;

extern Dict<std::string, FlagData> FLAG;
extern Dict<std::string, DonateData> DONATE;
extern int DONATE_MAX, GUILD_ATTEND;
extern int64_t GUILD_REELECTION_TIME;
extern Dict<std::string, GuildBattleInfoData> GUILD_BATTLE;
// Read by WeekdayPeriodData::Parse from a text of its own form, not as JSON like the tables above.
extern WeekdayPeriodData GUILD_BATTLE_BID_PERIOD;

}
