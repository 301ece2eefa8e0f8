// Missions, and quests beside the main ones.
#include "lib/assets/key_value_data.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

namespace {

using QuestRow = M::Ptr<QuestAssetData>;

constexpr int64_t giverRests = 10 * M::Calendar::MINUTE;
const std::string sideMission = "SIDE", freeReset = "SIDE_FREE", points = "ADD_POINT";

json::object QuestOf(const QuestAssetData& row) {
  return {{"index", 0},     {"key", row.key},  {"target", M::ParseNumber<int>(row.value)},
          {"value", 0},     {"reward", false}, {"ext", json::object()},
          {"active", true}, {"time", 0}};
}
bool IsReached(const json::object& quest) { return NumberIn(quest, "value") >= NumberIn(quest, "target"); }

template <class F> QuestRow DrawRow(Request& request, F fits) {  // none fits: refused
  M::List<QuestRow> rows;
  for (auto& row : request.world.sheets.All<QuestAssetData>())
    if (fits(*row)) rows.push_back(row);
  if (rows.empty()) throw Refusal{"NOT_FOUND_DATA"};
  return rows[static_cast<size_t>(request.world.luck.Whole(static_cast<int>(rows.size())))];
}

// ---------------------------------------------------------------- given by somebody

const json::object* SubQuest(const Request& request, const std::string& type) {
  const json::value* quest = request.changes.Of("QuestSetData").at("sub").as_object().if_contains(type);
  return quest ? &quest->as_object() : nullptr;
}
json::object RunningSubQuest(const Request& request, const std::string& type) {
  const json::object* quest = SubQuest(request, type);
  if (!quest || !quest->at("active").as_bool()) throw Refusal{"NOT_FOUND_DATA"};
  return *quest;
}

void AcceptSubQuest(Request& request) {  // its type, the region's tier
  const std::string type = request.Text(0), tier = std::to_string(request.Whole(1));
  const json::object* before = SubQuest(request, type);
  if (type == "MAIN" || type == sideMission) throw Refusal{"NOT_FOUND_DATA"};
  if (before && (before->at("active").as_bool() || before->at("time").to_number<int64_t>() > request.world.clock.Now()))
    throw Refusal{"NOT_READY"};
  const QuestRow row = DrawRow(request, [&](auto& row) { return row.type == type && row.tier == tier; });
  request.changes.Entry("QuestSetData", "sub", type, QuestOf(*row));
}
void RewardSubQuest(Request& request) {  // its type
  const std::string type = request.Text(0);
  json::object quest = RunningSubQuest(request, type);
  if (!IsReached(quest)) throw Refusal{"NOT_READY"};
  if (const auto row = request.world.sheets.Find<QuestAssetData>(std::string(quest.at("key").as_string()))) {
    Give(request.world, request.changes, row->rewards);
    TellGain(request.answer, row->rewards);
  }
  quest["reward"] = true;
  quest["active"] = false;
  quest["time"] = request.world.clock.Now() + giverRests;
  request.changes.Entry("QuestSetData", "sub", type, std::move(quest));
}
void CancelSubQuest(Request& request) {  // its type
  const std::string type = request.Text(0);
  RunningSubQuest(request, type);
  request.changes.Entry("QuestSetData", "sub", type, nullptr);
}

// ---------------------------------------------------------------- the side quest

json::object Counted(const Request& request, const std::string& mission) {
  return MissionOf(request.world, request.player, *request.world.sheets.Find<MissionAssetData>(mission));
}
bool HasRoom(const Request& request, const std::string& mission) {
  const int limit = request.world.sheets.Find<MissionAssetData>(mission)->limit;
  return limit == 0 || NumberIn(Counted(request, mission), "value") < limit;
}

using RewardTable = M::List<M::Dict<std::string, int>>;
RewardTable SideRewards(const Request& request) { return request.world.sheets.Share<RewardTable>("SIDE_QUEST_REWARD"); }

void DrawSideQuest(Request& request) {  // another one than before
  const std::string before = TextIn(request.changes.Of("QuestSetData").at("side").as_object(), "key");
  const QuestRow row = DrawRow(request, [&](auto& row) { return row.type == sideMission && row.key != before; });
  json::object quest = QuestOf(*row);
  const int reward = request.world.luck.Whole(static_cast<int>(SideRewards(request).size()));
  quest["ext"] = {{"cost", request.world.sheets.Share<int>("SIDE_QUEST_RESET_GOLD")}, {"reward", reward}};
  request.changes.Field("QuestSetData", "side", std::move(quest));
}
json::object RunningSideQuest(const Request& request) {
  const json::object& quest = request.changes.Of("QuestSetData").at("side").as_object();
  if (NumberIn(quest, "target") == 0) throw Refusal{"NOT_FOUND_DATA"};
  return quest;
}

void AcceptSideQuest(Request& request) {
  if (NumberIn(request.changes.Of("QuestSetData").at("side").as_object(), "target") != 0) throw Refusal{"NOT_READY"};
  if (!HasRoom(request, sideMission)) throw Refusal{"OUT_OF_LIMIT"};
  DrawSideQuest(request);
}
void ResetSideQuest(Request& request) {  // for gold, once it isn't free any more
  const int cost = NumberIn(RunningSideQuest(request).at("ext").as_object(), "cost");
  if (HasRoom(request, freeReset))
    CountMission(request.world, request.changes, freeReset, 1);
  else
    Pay(request.world, request.changes, {{"GOLD", cost}});
  DrawSideQuest(request);
}
void RewardSideQuest(Request& request) {
  const json::object quest = RunningSideQuest(request);
  if (!IsReached(quest)) throw Refusal{"NOT_READY"};
  const RewardTable table = SideRewards(request);
  const auto place = static_cast<size_t>(NumberIn(quest.at("ext").as_object(), "reward"));
  const Goods rewards = place < table.size() ? Goods(table[place]) : Goods();
  Present(request.world, request.changes, rewards);
  request.changes.Field("QuestSetData", "side", {{"target", 0}});
  CountMission(request.world, request.changes, sideMission, 1);
}

// ---------------------------------------------------------------- missions

bool IsBought(const Request& request, const MissionAssetData& row, int loop) {
  if (!row.pass) return true;
  const json::value* bought = request.changes.Of("ShopData").at("history").as_object().if_contains(row.key);
  return bought && NumberIn(bought->as_object(), "value") > loop;
}
// The client opens the window itself for these; for all others it gathers what the answer tells.
bool ShowsByItself(const MissionAssetData& row) { return row.type == "ACHIEVEMENT" || row.mission.empty(); }

void PayStep(Request& request, const MissionAssetData& row) {  // the next one; NOT_READY: it can't be taken
  json::object record = MissionOf(request.world, request.player, row);
  const int step = NumberIn(record, "reward"), loop = NumberIn(record, "loop");
  const auto place = static_cast<size_t>(step);
  const bool isReached = place < row.values.size() && NumberIn(record, "value") >= row.values[place];
  if (!isReached || !row.IsOpen(request.world.clock.Now()) || !IsBought(request, row, loop)) throw Refusal{"NOT_READY"};
  record["reward"] = step + 1;
  if (row.type == "LOOP" && place + 1 == row.values.size()) {
    record["reward"] = record["value"] = 0;
    record["loop"] = loop + 1;
  }
  SetMission(request.changes, row.key, std::move(record));

  const auto rewards = place < row.rewards.size() ? row.rewards[place] : M::List<M::KeyValueData>();
  Give(request.world, request.changes, rewards);
  if (!ShowsByItself(row)) TellGain(request.answer, rewards);
  for (auto& reward : rewards)
    if (reward.type == points) CountMission(request.world, request.changes, reward.sub, reward.value);
  Happened(request.world, request.changes, "MISSION", {{"KEY", row.key}}, 1);
}

void GetReward(Request& request) { PayStep(request, *request.RowOf<MissionAssetData>(0)); }
void GetRewardAllStep(Request& request) {  // as many as are reached, at least one
  const auto row = request.RowOf<MissionAssetData>(0);
  PayStep(request, *row);
  for (size_t i = 1; i < row->values.size(); ++i) {
    const json::object record = MissionOf(request.world, request.player, *row);
    const auto step = static_cast<size_t>(NumberIn(record, "reward"));
    if (step == 0 || step >= row->values.size() || NumberIn(record, "value") < row->values[step]) return;
    PayStep(request, *row);
  }
}
void GetRewards(Request& request) {  // a step of each
  for (auto& key : request.Texts(0)) PayStep(request, *request.world.sheets.Find<MissionAssetData>(key));
}

}

std::span<const Address> MissionRequests() {
  static constexpr Address all[] = {{"Quest.AcceptSubQuest", AcceptSubQuest, {aKey, aWhole}},
                                    {"Quest.RewardSubQuest", RewardSubQuest, {aKey}},
                                    {"Quest.CancelSubQuest", CancelSubQuest, {aKey}},
                                    {"Quest.AcceptSideQuest", AcceptSideQuest},
                                    {"Quest.ResetSideQuest", ResetSideQuest},
                                    {"Quest.RewardSideQuest", RewardSideQuest},
                                    {"Mission.GetReward", GetReward, {aRow<MissionAssetData>}},
                                    {"Mission.GetRewardAllStep", GetRewardAllStep, {aRow<MissionAssetData>}},
                                    {"Mission.GetRewards", GetRewards, {Some(aRow<MissionAssetData>)}}};
  return all;
}

}
