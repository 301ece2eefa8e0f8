// Leagues: joining one, and what it pays by step and by place.
#include "game/data/league_places.h"
#include "game/data/records/load_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/requests/request.h"

namespace server {

namespace {

// Row finds the league's row for a request, Running adds the league under way, and the handlers
// measure points or places against it. PayStep and GetRewardRank then hand the chosen rewards to
// Pay, which writes a token into the player's entry, so that the same reward isn't given twice.
// Row also parts two kinds: without isTask a row must have trace set, with isTask it must not, or
// it is refused.
M::Ptr<LeagueAssetData> Row(const Request& request, bool isTask = false) {
  const auto row = request.RowOf<LeagueAssetData>(0);
  if (row->trace == isTask) throw Refusal{"NOT_FOUND_DATA"};
  return row;
}
// A league without an end is refused like one that isn't there. An end already past is no
// hindrance: GetRewardRank needs exactly that.
const League& Running(const Request& request, const LeagueAssetData& row) {
  const League* league = LeagueOf(request.world, request.player, row);
  if (!league || !league->end) throw Refusal{"NOT_READY"};
  return *league;
}

struct Entry {
  decltype(&LoadData::league) list;  // of leagues joined, of the guild's tasks
  M::Ptr<LeagueData> data;
};
Entry Joined(const Request& request) {
  return {&LoadData::league, request.player.Get(&LoadData::league, request.Text(0))};
}

void Pay(Request& request, const Entry& entry, const std::string& token, const M::List<M::KeyValueData>& rewards) {
  if (std::ranges::count(entry.data->reward, token) > 0) throw Refusal{"ALREADY_DONE"};
  entry.data->reward.push_back(token);
  request.player.Set(entry.list, request.Text(0), *entry.data);  // the client marks it by itself
  Give(request.world, request.changes, rewards);
  TellGain(request.answer, rewards);
}
// Steps can be taken in any order, as each has its own token: step 2 is marked I2 for my own
// points, C2 for everybody's. With steps of 10 and 30 and 25 points, step 0 is paid and step 1
// refused.
void PayStep(Request& request, const Entry& entry, char letter, int points, const M::List<int>& steps,
             const M::List<M::List<M::KeyValueData>>& rewards) {
  const auto step = static_cast<size_t>(request.Whole(1));
  // Both tables are indexed by it, so the shorter one sets the bound.
  if (step >= std::min(steps.size(), rewards.size())) throw Refusal{"NOT_FOUND_DATA"};
  if (points < steps[step]) throw Refusal{"NOT_READY"};
  Pay(request, entry, letter + std::to_string(step), rewards[step]);
}

void Join(Request& request) { JoinLeague(request.world, request.changes, *Row(request)); }

void GetRewardIP(Request& request) {  // my own points; league, step
  const auto row = Row(request);
  const int mine = Running(request, *row).points.At(request.player.id);
  PayStep(request, Joined(request), 'I', mine, row->IP, row->rewardIP);
}
void GetRewardCP(Request& request) {  // everybody's; league, step
  const auto row = Row(request);
  int all = 0;
  for (auto& [id, points] : Running(request, *row).points) all += points;
  PayStep(request, Joined(request), 'C', all, row->CP, row->rewardCP);
}
void GetRewardRank(Request& request) {
  const auto row = Row(request);
  const League& league = Running(request, *row);
  // At the very moment of the end it is still too early.
  if (request.world.clock.Now() <= league.end) throw Refusal{"NOT_READY"};
  const auto* won = LeaguePlaces::RewardsOf(LeaguePlaces::GetKeyRank(request.player.id, league.points) + 1, *row);
  if (!won) throw Refusal{"NOT_FOUND_DATA"};
  Pay(request, Joined(request), "R", *won);
}

void GetOpenRewardIP(Request& request) {  // of the guild's task today; league, step
  const auto row = Row(request, true);
  const int mine = Running(request, *row).points.At(request.player.id);
  const int today = M::ParseNumber<int>(M::Calendar::DailyID(request.world.clock.Now()));
  const auto before = request.player.Get(&LoadData::ol, row->key);
  // An entry of another day gives way to a new one and its tokens go with it, so the steps can be
  // taken anew each day.
  const auto entry = before && before->id == today ? before : M::Make<LeagueData>();
  // Set before PayStep, because Pay stores the entry as it stands; without today's number its
  // tokens would be dropped at the next request.
  entry->id = today;
  PayStep(request, {&LoadData::ol, entry}, 'I', mine, row->IP, row->rewardIP);
}

}

std::span<const Address> LeagueRequests() {
  // Static, because the span handed out points into it.
  static constexpr Address all[] = {{"League.Join", Join, {aRow<LeagueAssetData>}},
                                    {"League.GetRewardIP", GetRewardIP, {aRow<LeagueAssetData>, aWhole}},
                                    {"League.GetRewardCP", GetRewardCP, {aRow<LeagueAssetData>, aWhole}},
                                    {"League.GetRewardRank", GetRewardRank, {aRow<LeagueAssetData>}},
                                    {"League.GetOpenRewardIP", GetOpenRewardIP, {aRow<LeagueAssetData>, aWhole}}};
  return all;
}

}
