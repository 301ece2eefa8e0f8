// Missions, and quests beside the main ones.
#include "game/data/records/social_data.h"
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

// A target of 0 counts as reached, so callers first make sure that a quest is running.
bool IsReached(const QuestData& quest) { return quest.value >= quest.target; }

template <class F> QuestRow DrawRow(Request& request, F fits) {  // none fits: refused
  M::List<QuestRow> rows;
  for (auto& row : request.world.sheets.All<QuestAssetData>())
    if (fits(*row)) rows.push_back(row);
  if (rows.empty()) throw Refusal{"NOT_FOUND_DATA"};
  // Luck gives a place below the count, 0 to 4 for five rows, so an empty list has to be refused
  // before.
  return rows[static_cast<size_t>(request.world.luck.Whole(static_cast<int>(rows.size())))];
}

// ---------------------------------------------------------------- given by somebody

M::Ptr<QuestData> RunningSubQuest(const Request& request, const std::string& type) {
  const auto quest = request.player.Get(&QuestSetData::sub, type);
  return quest && quest->active ? quest : throw Refusal{"NOT_FOUND_DATA"};
}

void AcceptSubQuest(Request& request) {  // its type, the region's tier
  const std::string type = request.Text(0), tier = std::to_string(request.Whole(1));
  const auto before = request.player.Get(&QuestSetData::sub, type);
  if (type == "MAIN" || type == sideMission) throw Refusal{"NOT_FOUND_DATA"};
  // The quest rewarded last stays on record for its time: done at 12:00, it bars the next of its
  // type until 12:10.
  if (before && (before->active || before->time > request.world.clock.Now())) throw Refusal{"NOT_READY"};
  const QuestRow row = DrawRow(request, [&](auto& row) { return row.type == type && row.tier == tier; });
  request.changes.Set(&QuestSetData::sub, type, *QuestOf(*row));
}
void RewardSubQuest(Request& request) {  // its type
  const std::string type = request.Text(0);
  const auto quest = RunningSubQuest(request, type);
  if (!IsReached(*quest)) throw Refusal{"NOT_READY"};
  // If the sheets have no such row, the quest still closes, without rewards.
  if (const auto row = request.world.sheets.Find<QuestAssetData>(quest->key)) {
    Give(request.world, request.changes, row->rewards);
    TellGain(request.answer, row->rewards);
  }
  quest->reward = true;
  // Kept, not removed, because AcceptSubQuest reads the time from it.
  quest->active = false;
  quest->time = request.world.clock.Now() + giverRests;
  request.changes.Set(&QuestSetData::sub, type, *quest);
}
void CancelSubQuest(Request& request) {  // its type
  const std::string type = request.Text(0);
  // Called for its refusal alone.
  RunningSubQuest(request, type);
  // The time goes with the record, so another quest can be accepted at once, without the giver's
  // rest.
  request.changes.Remove(&QuestSetData::sub, type);
}

// ---------------------------------------------------------------- the side quest

bool HasRoom(const Request& request, const std::string& mission) {
  const auto row = request.world.sheets.Find<MissionAssetData>(mission);
  // A limit of 0 means none. With a limit of 3, values of 0 to 2 leave room.
  return row->limit == 0 || MissionOf(request.world, request.player, *row).value < row->limit;
}

using RewardTable = M::List<M::Dict<std::string, int>>;
RewardTable SideRewards(const Request& request) { return request.world.sheets.Share<RewardTable>("SIDE_QUEST_REWARD"); }

void DrawSideQuest(Request& request) {  // another one than before
  const std::string before = request.player.Get(&QuestSetData::side)->key;
  // If the quest before was the sheets' one side quest, a reset is refused. After a payout the
  // record is blank, so the same quest may come again.
  const QuestRow row = DrawRow(request, [&](auto& row) { return row.type == sideMission && row.key != before; });
  const auto quest = QuestOf(*row);
  quest->ext["cost"] = request.world.sheets.Share<int>("SIDE_QUEST_RESET_GOLD");
  // Kept as a place in the table, not as the rewards themselves; RewardSideQuest looks them up
  // when it pays.
  quest->ext["reward"] = request.world.luck.Whole(static_cast<int>(SideRewards(request).size()));
  request.changes.Set(&QuestSetData::side, *quest);
}
M::Ptr<QuestData> RunningSideQuest(const Request& request) {
  const auto quest = request.player.Get(&QuestSetData::side);
  // A target of 0 stands for no side quest, as after RewardSideQuest has written a blank one.
  return quest->target ? quest : throw Refusal{"NOT_FOUND_DATA"};
}

void AcceptSideQuest(Request& request) {
  if (request.player.Get(&QuestSetData::side)->target) throw Refusal{"NOT_READY"};
  // Room is asked for here but used up in RewardSideQuest: a quest counts against the limit once
  // it is paid, not when it is drawn.
  if (!HasRoom(request, sideMission)) throw Refusal{"OUT_OF_LIMIT"};
  DrawSideQuest(request);
}
void ResetSideQuest(Request& request) {  // for gold, once it isn't free any more
  // Read before the draw, which replaces the quest and its cost. It also refuses when no quest is
  // running, even if the reset would be free.
  const int cost = RunningSideQuest(request)->ext.At("cost");
  if (HasRoom(request, freeReset))
    CountMission(request.world, request.changes, freeReset, 1);
  else
    Pay(request.world, request.changes, {{"GOLD", cost}});
  DrawSideQuest(request);
}
void RewardSideQuest(Request& request) {
  const auto quest = RunningSideQuest(request);
  if (!IsReached(*quest)) throw Refusal{"NOT_READY"};
  const RewardTable table = SideRewards(request);
  const size_t place = quest->ext.At("reward");
  // A place beyond the table's end pays nothing, but the quest still closes and is counted.
  const Goods rewards = place < table.size() ? Goods(table[place]) : Goods();
  Present(request.world, request.changes, rewards);
  request.changes.Set(&QuestSetData::side, {});
  CountMission(request.world, request.changes, sideMission, 1);
}

// ---------------------------------------------------------------- missions

bool IsBought(const Request& request, const MissionAssetData& row, int loop) {
  // A pass has to be bought anew for each loop: loop 0 needs one purchase on record, loop 1 needs
  // two.
  return !row.pass || request.player.Get(&ShopData::history, row.key).value > loop;
}
// The client opens the window itself for these; for all others it gathers what the answer tells.
bool ShowsByItself(const MissionAssetData& row) { return row.type == "ACHIEVEMENT" || row.mission.empty(); }

// The record's reward counts the steps taken and so is the place of the next. With values of 3, 5
// and 10, a value of 6 and one step taken, the step at 5 is paid; the one after needs 10 and is
// refused.
void PayStep(Request& request, const MissionAssetData& row) {  // the next one; NOT_READY: it can't be taken
  MissionValueData record = MissionOf(request.world, request.player, row);
  const size_t place = record.reward;
  const bool isReached = place < row.values.size() && record.value >= row.values[place];
  if (!isReached || !row.IsOpen(request.world.clock.Now()) || !IsBought(request, row, record.loop))
    throw Refusal{"NOT_READY"};
  ++record.reward;
  // The last step of a LOOP starts it over from nothing: whatever the value had beyond that step
  // is lost, and a mission with a pass then needs another purchase.
  if (row.type == "LOOP" && place + 1 == row.values.size()) {
    record.reward = 0;
    record.value = 0;
    ++record.loop;
  }
  // Stored before the rewards are counted: points among them may go to this same mission, and a
  // later write would undo them.
  SetMission(request.changes, row.key, record);

  // There may be fewer rewards than values; such a step pays nothing but still counts as taken.
  const auto rewards = place < row.rewards.size() ? row.rewards[place] : M::List<M::KeyValueData>();
  Give(request.world, request.changes, rewards);
  if (!ShowsByItself(row)) TellGain(request.answer, rewards);
  // Points also move a mission on, the one named in sub.
  for (auto& reward : rewards)
    if (reward.type == points) CountMission(request.world, request.changes, reward.sub, reward.value);
  Happened(request.world, request.changes, "MISSION", {{"KEY", row.key}}, 1);
}

void GetReward(Request& request) { PayStep(request, *request.RowOf<MissionAssetData>(0)); }
void GetRewardAllStep(Request& request) {  // as many as are reached, at least one
  const auto row = request.RowOf<MissionAssetData>(0);
  PayStep(request, *row);
  // One step is paid above, so at most the others remain. The record is read afresh each time,
  // since PayStep moves it on.
  for (size_t i = 1; i < row->values.size(); ++i) {
    const MissionValueData record = MissionOf(request.world, request.player, *row);
    const size_t step = record.reward;
    // Step 0 means that a LOOP has just begun again, and the request ends there instead of
    // entering the next round.
    if (step == 0 || step >= row->values.size() || record.value < row->values[step]) return;
    PayStep(request, *row);
  }
}
void GetRewards(Request& request) {  // a step of each
  // The first mission that can't be taken refuses the request. A key named twice asks for two
  // steps.
  for (auto& key : request.Texts(0)) PayStep(request, *request.world.sheets.Find<MissionAssetData>(key));
}

}

std::span<const Address> MissionRequests() {
  // The kinds declared here must fit what each handler reads: GetRewards uses its rows without a
  // check and counts on aRow.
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
