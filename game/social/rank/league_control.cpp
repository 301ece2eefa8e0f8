/*
 * Follows the player's leagues and, in the database, the group matched to each. Init subscribes to
 * the record of each traced league, and a change there makes ResetLeagueMatchDBData open, keep or
 * drop the group according to GetLeagueState. The group's end time flows back into the player's
 * record, whose Refresh runs that check again. Groups() holds the followed places, those of open
 * leagues included, until they are forgotten or Dispose closes them. Joining and rewards are
 * requests to the server.
 */
#include "game/social/rank/league_control.h"

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/progress/reward/reward_control.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/answer.h"

namespace {

// The synced place and the record it fills; both are replaced together in Follow.
struct Group {
  Ptr<DBStruct<LeagueMatchData>> place;
  Ptr<LeagueMatchData> data;
};
Dict<std::string, Group>& Groups() {  // by league; the open ones by their path
  static auto& groups = *new Dict<std::string, Group>;
  return groups;
}
void Forget(const std::string& key) {
  // The place is disposed while the entry still holds it, then the entry goes.
  if (const Group* group = Groups().Find(key)) group->place->Dispose();
  Groups().Remove(key);
}
Group& Follow(const std::string& key, const std::string& path, RTDB_SYNC_TYPE how) {
  Group& group = Groups()[key];
  group = {Make<DBStruct<LeagueMatchData>>(path, FirebaseControl::league), Make<LeagueMatchData>()};
  group.place->SetRefreshableData(group.data, how);
  return group;
}

}

void LeagueControl::Init() {
  for (auto [key, row] : LeagueAssetData::dataDic) {
    if (!row->trace) continue;
    const auto mine = GetLeagueData(key);
    // Set before the reset below, which looks up the state and builds the path by this key.
    mine->key = key;
    mine->SubscribeFirstOnlyOne(&LeagueControl::LeagueDataChangeHandler);
    // Run once by hand, for a record that already has its values and may not change soon.
    ResetLeagueMatchDBData(*mine);
  }
}
void LeagueControl::Dispose() {
  // Handlers come off first, so clearing the records can't open groups again.
  for (auto& [key, mine] : DataControl::MyLoadData->league) mine->UnsubscribeFirstAll();
  DataControl::MyLoadData->league.clear();
  for (auto& [key, group] : Groups()) group.place->Dispose();
  Groups().clear();
}

// ---------------------------------------------------------------- my leagues

LeagueControl::STATE LeagueControl::GetLeagueState(const std::string& leagueKey) {
  const auto row = LeagueAssetData::GetDataWithoutError(leagueKey);
  if (!row) return STATE::NONE;
  const auto mine = GetLeagueData(leagueKey);
  const int64_t now = TimeControl::ServerUTCTime();
  // The order of the tests matters. With end 1000 and rest 200, 1000 is still START, 1001 to 1200
  // are END, and from 1201 on it is JOIN if create is later than 1000, else READY.
  if (now <= mine->end) return STATE::START;
  if (now - mine->end <= row->rest) return STATE::END;
  return mine->create > mine->end ? STATE::JOIN : STATE::READY;
}
std::string LeagueControl::GetDailyKey() {
  const std::string& today = DataControl::MyLoadData->dailyLeague;
  return today.empty() ? START_DAILY_LEAGUE : DAILY_LEAGUE + today;
}
Ptr<LeagueData> LeagueControl::GetLeagueData(const std::string& leagueKey) {
  // Looking up adds a missing entry, and the reference lets the next line fill it, so callers
  // never get null.
  auto& mine = DataControl::MyLoadData->league[leagueKey];
  if (!mine) mine = Make<LeagueData>();
  return mine;
}
Ptr<LeagueData> LeagueControl::GetOpenLeagueData(const std::string& leagueKey) {
  auto& mine = DataControl::MyLoadData->ol[leagueKey];
  if (!mine) mine = Make<LeagueData>();
  const int today = ParseNumber<int>(TimeControl::GetDailyID());
  // The exchange stores today's number and returns the former one. With id 5 on day 6, the id
  // becomes 6 and the rewards taken are cleared; a second call that day leaves them.
  if (std::exchange(mine->id, today) != today) mine->reward.clear();
  return mine;
}
List<Ptr<LeagueMissionAssetData>> LeagueControl::GetMissionList(const std::string& type) {
  List<Ptr<LeagueMissionAssetData>> missions;
  for (auto [key, row] : LeagueMissionAssetData::dataDic)
    if (row->type == type) missions.push_back(row);
  return missions;
}

// ---------------------------------------------------------------- their groups

void LeagueControl::LeagueDataChangeHandler(RefreshableData<>& mine, const Events&) {
  // Init subscribes this to LeagueData records, which is what the cast relies on.
  ResetLeagueMatchDBData(static_cast<LeagueData&>(mine));
}
void LeagueControl::ResetLeagueMatchDBData(LeagueData& mine) {
  const STATE state = GetLeagueState(mine.key);
  if (state == STATE::NONE || state == STATE::READY) return Forget(mine.key);
  const std::string path = mine.key + "/" + std::to_string(mine.id);
  // This runs at each change of the record, so a group already followed under the same path is
  // kept rather than loaded anew. Key "cup" with id 12 gives "cup/12".
  if (const Group* group = Groups().Find(mine.key); group && group->place->dbPathName == path) return;
  Forget(mine.key);
  const Group group = Follow(mine.key, path, RTDB_SYNC_TYPE::RTDB_FIELD);
  // Has to be set before subscribing, as the handler reads it.
  group.data->leagueData = &mine;
  group.data->Subscribe(&LeagueControl::LeagueMatchDataChangeHandler);
}
void LeagueControl::LeagueMatchDataChangeHandler(LeagueMatchData& group, const Events&) {
  // Held in a pointer of its own, because the Refresh below can lead to Forget, which drops the
  // group it is read from.
  const Ptr<LeagueData> mine = group.leagueData;
  if (!group.end || mine->end == group.end) return;  // it still gathers, or is forgotten already
  // Stored before Refresh, so when the handler runs again it finds both ends equal and stops.
  mine->end = group.end;
  mine->Refresh();
}

Ptr<LeagueMatchData> LeagueControl::GetLeagueMatchData(const std::string& leagueKey) {
  const Group* group = Groups().Find(leagueKey);
  return group ? group->data : nullptr;
}
Ptr<LeagueMatchData> LeagueControl::GetOpenLeagueMatchData(const std::string& leaguePath) {
  // Open leagues use their path as the key too, so asking again returns the same record and opens
  // no second listener.
  if (const Group* known = Groups().Find(leaguePath)) return known->data;
  return Follow(leaguePath, leaguePath, RTDB_SYNC_TYPE::SUBSCRIBE_ONLY).data;
}

// ---------------------------------------------------------------- places and rewards

List<int> LeagueControl::ConvertRewardStringToIntList(const List<std::string>& rewardList, char rewardType) {
  List<int> steps;
  for (auto& token : rewardList)
    if (token.size() > 1 && token[0] == rewardType) steps.push_back(token[1] - '0');
  return steps;
}
const KeyValueData* LeagueControl::GetRewardRankInfo(int rank, const LeagueAssetData& league) {
  const auto* rewards = RewardsOf(rank, league);
  // Null stands both for a rank without rewards and for an empty list; otherwise it is the first
  // reward alone.
  return rewards && !rewards->empty() ? &rewards->front() : nullptr;
}

// ---------------------------------------------------------------- requests

namespace {

// RewardStart comes before sending and RewardEnd after the caller's reply, so what the reply does
// falls between them. RewardEnd is reached for a failed answer too.
void SendForReward(const Ptr<JSOCRequest>& request, LeagueControl::Reply reply) {
  RewardControl::RewardStart();
  request->Send([reply](JSONResponse& response) {
    reply(response);
    RewardControl::RewardEnd();
  });
}

}

void LeagueControl::Join(const std::string& leagueKey) { Ask("League.Join", leagueKey)->Send(); }
void LeagueControl::GetRewardIP(const std::string& leagueKey, int step, Reply reply) {
  SendForReward(Ask("League.GetRewardIP", leagueKey, step), std::move(reply));
}
void LeagueControl::GetRewardCP(const std::string& leagueKey, int step, Reply reply) {
  SendForReward(Ask("League.GetRewardCP", leagueKey, step), std::move(reply));
}
void LeagueControl::GetRewardRank(const std::string& leagueKey, Reply reply) {
  SendForReward(Ask("League.GetRewardRank", leagueKey), std::move(reply));
}
void LeagueControl::GetOpenRewardIP(const std::string& leagueKey, int step, Reply reply) {
  SendForReward(Ask("League.GetOpenRewardIP", leagueKey, step), std::move(reply));
}
// Makes a reply for a reward request: on success it notes the token as taken and refreshes the
// record, and a failure leaves the record unchanged. The callback holds the league, so the record
// lives until the answer comes.
LeagueControl::Reply LeagueControl::MarkTaken(const Ptr<LeagueData>& league, const std::string& token) {
  return [league, token](JSONResponse& response) {
    if (!response.IsSuccess()) return;
    league->reward.push_back(token);
    league->Refresh();
  };
}
