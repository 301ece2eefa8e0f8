// The guilds' war: each week they bid for its battles, and the two strongest bidders of one meet in it.
#pragma once
#include "engine/base/task.h"
#include "game/game.h"
#include "lib/net/request.h"

struct GuildBattleBidData;

class BidControl {
 public:
  using Reply = Callback<JSONResponse&>;
  static constexpr const char *BID_PATH = "bid/", *COIN = "GUILDWAR_COIN";

  static void RegisterRecords(), Init(), Dispose();
  static std::string WeekOf(int64_t time);  // one id from Sunday to Saturday, also over New Year
  static Task<Ptr<GuildBattleBidData>> GetBidDataAsync(std::string bidKey);  // of this week
  static Task<std::string> LastWinner(std::string bidKey);                   // a guild's key; none: empty
  static void Regist(const std::string& bidKey, Reply = {}), Cancel(const std::string& bidKey, Reply = {});
  static bool HasUserBidOnOtherGuildWar(const std::string& currentBidKey);  // as far as I have seen
  static void CheckGuildWarStartTimes();
};
