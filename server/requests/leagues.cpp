// Leagues: joining one, and what it pays by step and by place.
#include "game/data/league_places.h"
#include "game/data/sheets/asset_progress.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/requests/request.h"

namespace server {

namespace {

M::Ptr<LeagueAssetData> Row(const Request& request, bool isTask = false) {
  const auto row = request.RowOf<LeagueAssetData>(0);
  if (row->trace == isTask) throw Refusal{"NOT_FOUND_DATA"};
  return row;
}
const League& Running(const Request& request, const LeagueAssetData& row) {
  const League* league = LeagueOf(request.world, request.player, row);
  if (!league || !league->end) throw Refusal{"NOT_READY"};
  return *league;
}

// The client marks what it has taken by itself.
void Pay(Request& request, json::object& entry, const std::string& token, const M::List<M::KeyValueData>& rewards) {
  json::array& taken = entry.at("reward").as_array();
  if (std::ranges::count(taken, json::value(token)) > 0) throw Refusal{"ALREADY_DONE"};
  taken.emplace_back(token);
  Give(request.world, request.changes, rewards);
  TellGain(request.answer, rewards);
}
void PayStep(Request& request, json::object& entry, char letter, int points, const M::List<int>& steps,
             const M::List<M::List<M::KeyValueData>>& rewards) {
  const auto step = static_cast<size_t>(request.Whole(1));
  if (step >= std::min(steps.size(), rewards.size())) throw Refusal{"NOT_FOUND_DATA"};
  if (points < steps[step]) throw Refusal{"NOT_READY"};
  Pay(request, entry, letter + std::to_string(step), rewards[step]);
}

json::object& Entry(Request& request, const std::string& league) {
  return request.player.Model("LoadData").at("league").at(league).as_object();
}

void Join(Request& request) { JoinLeague(request.world, request.changes, *Row(request)); }

void GetRewardIP(Request& request) {  // my own points; league, step
  const auto row = Row(request);
  const int mine = Running(request, *row).points.At(request.player.id);
  PayStep(request, Entry(request, row->key), 'I', mine, row->IP, row->rewardIP);
}
void GetRewardCP(Request& request) {  // everybody's; league, step
  const auto row = Row(request);
  int all = 0;
  for (auto& [id, points] : Running(request, *row).points) all += points;
  PayStep(request, Entry(request, row->key), 'C', all, row->CP, row->rewardCP);
}
void GetRewardRank(Request& request) {
  const auto row = Row(request);
  const League& league = Running(request, *row);
  if (request.world.clock.Now() <= league.end) throw Refusal{"NOT_READY"};
  const auto* won = LeaguePlaces::RewardsOf(LeaguePlaces::GetKeyRank(request.player.id, league.points) + 1, *row);
  if (!won) throw Refusal{"NOT_FOUND_DATA"};
  Pay(request, Entry(request, row->key), "R", *won);
}

void GetOpenRewardIP(Request& request) {  // of the guild's task today; league, step
  const auto row = Row(request, true);
  const int mine = Running(request, *row).points.At(request.player.id);
  const int today = M::ParseNumber<int>(M::Calendar::DailyID(request.world.clock.Now()));
  json::value& entry = request.player.Model("LoadData").at("ol").as_object()[row->key];
  if (!entry.is_object() || entry.at("id") != json::value(today))
    entry = {{"id", today}, {"create", 0}, {"end", 0}, {"join", 0}, {"s", 0}, {"reward", json::array()}};
  PayStep(request, entry.as_object(), 'I', mine, row->IP, row->rewardIP);
}

}

std::span<const Address> LeagueRequests() {
  static constexpr Address all[] = {{"League.Join", Join, {aRow<LeagueAssetData>}},
                                    {"League.GetRewardIP", GetRewardIP, {aRow<LeagueAssetData>, aWhole}},
                                    {"League.GetRewardCP", GetRewardCP, {aRow<LeagueAssetData>, aWhole}},
                                    {"League.GetRewardRank", GetRewardRank, {aRow<LeagueAssetData>}},
                                    {"League.GetOpenRewardIP", GetOpenRewardIP, {aRow<LeagueAssetData>, aWhole}}};
  return all;
}

}
