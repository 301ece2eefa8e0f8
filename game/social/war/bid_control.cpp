/*
 * Passes my guild's bids to the server and remembers which battles it has bid for this week. The
 * memory is reached through OfNow, which empties it as soon as the week or the guild is another.
 * It is filled by successful answers in Tell and by lists read in GetBidDataAsync, and
 * HasUserBidOnOtherGuildWar judges by it alone. Init also starts a check each second that
 * announces battles as they begin; Dispose ends it under the same key.
 */
#include "game/social/war/bid_control.h"

#include "game/data/config/people.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/social/chat/chat_control.h"
#include "game/social/guild/guild_control.h"
#include "game/social/war/guild_war_ui.h"
#include "game/world/places/place_control.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/net/answer.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

constexpr const char* CHECK = "BidControl_GuildWarCheck";

std::string ThisWeek() { return BidControl::WeekOf(TimeControl::ServerUTCTime()); }

struct Bids {  // of one guild in one week: another one begins without any
  std::string week, guild;
  Dict<std::string, bool> byBattle;
};
Bids& OfNow() {
  // Never deleted, so it can still be used while other statics are being destroyed at exit.
  static Bids& bids = *new Bids;
  const std::string week = ThisWeek();
  if (bids.week != week || bids.guild != GuildControl::MyGuildID()) bids = {week, GuildControl::MyGuildID(), {}};
  return bids;
}

Task<Ptr<GuildBattleBidData>> BidsOf(std::string week, std::string bidKey) {  // none: nobody bid
  if (!FirebaseControl::run) co_return nullptr;
  const auto place =
      Make<DBStruct<GuildBattleBidData>>(BidControl::BID_PATH + week + "/" + bidKey, FirebaseControl::run);
  co_return co_await place->GetValueAsync();
}

void Tell(const char* address, const std::string& bidKey, bool isBid, BidControl::Reply reply) {
  Ask(address, ThisWeek(), bidKey)->Send([bidKey, isBid, reply](JSONResponse& answer) {
    // A refusal leaves the memory as it was; reply runs in both cases.
    if (answer.IsSuccess()) OfNow().byBattle[bidKey] = isBid;
    reply(answer);
  });
}

Task<> ShowResult(Ptr<CommandRecordPlayer>, RecordItemData item) {
  const auto map = PlaceControl::CurrentMapAssetData;  // the player may have left it by then
  co_await Delay(0.8f);
  if (auto screen = MUIManager::AddAbsoluteUI<GuildWarRewardUI>())
    screen->SetData(map ? map->key : "", item.GetValue<std::string>("win"), item.GetValue<std::string>("lose"),
                    item.GetValue<Dict<std::string, int>>("rank"));
}

}

void BidControl::RegisterRecords() { CommandRecordPlayer::Register("GUILD_WAR_END", &ShowResult); }
void BidControl::Init() {
  OfNow().byBattle.clear();
  TimeControl::AddSecondChangeAction(CHECK, &BidControl::CheckGuildWarStartTimes);
}
void BidControl::Dispose() {
  TimeControl::RemoveSecondChangeAction(CHECK);
  OfNow().byBattle.clear();
}

std::string BidControl::WeekOf(int64_t time) { return Calendar::WeekID(time); }

Task<Ptr<GuildBattleBidData>> BidControl::GetBidDataAsync(std::string bidKey) {
  // Read before the wait: if the week changes meanwhile, the bids still carry the week they were
  // asked for, and GuildWarCell::Tick can tell that they are old.
  const std::string week = ThisWeek();
  Ptr<GuildBattleBidData> bids = co_await BidsOf(week, bidKey);
  // Nobody having bid gives an empty record instead of null, so the caller can look into the list
  // at once.
  if (!bids) bids = Make<GuildBattleBidData>();
  bids->weeklyID = week;
  if (bids->list.Has(GuildControl::MyGuildID())) OfNow().byBattle[bidKey] = true;
  co_return bids;
}

Task<std::string> BidControl::LastWinner(std::string bidKey) {
  // Seven days back falls on the same weekday of the week before, whatever today is.
  const auto bids = co_await BidsOf(WeekOf(TimeControl::ServerUTCTime() - 7 * Calendar::DAY), bidKey);
  co_return bids ? bids->win : "";
}

void BidControl::Regist(const std::string& bidKey, Reply reply) { Tell("Bid.Regist", bidKey, true, std::move(reply)); }
void BidControl::Cancel(const std::string& bidKey, Reply reply) { Tell("Bid.Cancel", bidKey, false, std::move(reply)); }
bool BidControl::HasUserBidOnOtherGuildWar(const std::string& currentBidKey) {
  // A cancelled bid stays in the map as false, so the value counts and not the key alone. With A
  // true and B false, asking for B finds A, and asking for A finds nothing.
  return !GuildControl::MyGuildID().empty() &&
         std::ranges::any_of(OfNow().byBattle, [&](auto& bid) { return bid.second && bid.first != currentBidKey; });
}

void BidControl::CheckGuildWarStartTimes() {  // once, in a battle's first second
  if (GuildControl::MyGuildID().empty()) return;
  for (auto& [key, battle] : ConfigManager::GUILD_BATTLE) {
    const int64_t since = TimeControl::ServerUTCTime() - battle.time.GetStartTime();
    // The window is one second wide, to match a check that runs once a second; a battle already
    // under way at login is not announced.
    if (since < 0 || since >= TimeControl::SEC_TIMESTAMP) continue;
    const std::string notice = MLocaleManager::Get("GUILD_WAR_STARTED_" + key);
    ChatControl::SendSystemChat(notice);
    DisappearAlertUI::Create(notice);
  }
}
