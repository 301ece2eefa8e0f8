/*
 * Holds the player's quest set for the whole game, keeps the red dots in step with it, answers
 * questions about states and texts, and sends quest requests. Init subscribes to the loaded data
 * and builds the chapter list. From then on RefreshDataHandler turns each data change into alarm
 * updates and events for the screens. Requests don't change the quest set here; the screens follow
 * the data events instead. Init therefore needs loaded data, and Dispose undoes its subscriptions.
 */
#include "game/progress/quest/quest_control.h"

#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/condition_asset.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/quest/quest_popup_ui.h"
#include "game/progress/reward/reward_ui.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/game_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/net/request.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/alarm_control.h"

constinit Ptr<QuestSetData> QuestControl::questSetData;
constinit SortedDict<int, Ptr<QuestAssetData>> QuestControl::mainQuestList;
constinit Event<> QuestControl::OnChangeMainQuest, QuestControl::OnSetQuestSetData;

namespace {

constexpr int lastGuidedStep = 199;  // so long a scene shows where the first rewards wait
constexpr const char* FIRST_REWARD = "FIRST_MAIN_QUEST";

constinit Lease<QuestPopupUI> questPopup;

// Says nothing about payment: a paid quest is still reached, so callers test the reward flag
// themselves.
bool IsReached(const QuestData& quest) { return quest.value >= quest.target; }

void SetAlarm(const std::string& path, bool isOn) {
  if (isOn)
    AlarmControl::AddAlarm(path);
  else
    AlarmControl::RemoveAlarm(path);
}

}

void QuestControl::Init() {
  questSetData = DataControl::MyLoadData->questSetData;
  questSetData->SubscribeOnlyOne(&QuestControl::RefreshDataHandler);
  mainQuestList.clear();
  // Keeps the first row met for each tier, so a tier with three main quests is one chapter. A tier
  // that isn't a number counts as 0.
  for (auto [key, row] : QuestAssetData::dataDic)
    if (const int tier = TryNumber<int>(row->tier).value_or(0); row->type == MAIN && !mainQuestList.Has(tier))
      mainQuestList[tier] = row;
  TargetControl::OnTargetGone.Add(&QuestControl::OnTargetGone);
  PlaceControl::Type.AddStateChangeHandler(&QuestControl::OnPlaceType);
}
void QuestControl::Dispose() {
  foesLand.clear();
  TargetControl::OnTargetGone.Remove(&QuestControl::OnTargetGone);
  PlaceControl::Type.RemoveStateChangeHandler(&QuestControl::OnPlaceType);
  // Init may never have run, so the pointer is tested before unsubscribing.
  if (questSetData) questSetData->Unsubscribe(&QuestControl::RefreshDataHandler);
  OnChangeMainQuest.Clear();
  OnSetQuestSetData.Clear();
}

void QuestControl::RefreshDataHandler(QuestSetData&, const Events& events) {
  for (auto& event : events) {
    // An empty field stands for the whole set. Everything is brought up to date at once, so the
    // remaining events are skipped.
    if (event.field.empty()) {
      OnSetQuestSetData();
      UpdateAllQuestAlarm();
      return (void)TutorialControl::CheckAndPlayTutorial();
    }
    // ALL means the whole list changed and its dots are rebuilt; otherwise the event names the one
    // entry to update.
    const bool isWhole = event.type == REFRESH_TYPE::ALL;
    if (event.field == "mainList") {
      if (isWhole)
        UpdateMainQuestAlarms();
      else
        UpdateMainQuestAlarm(event.index);
      OnChangeMainQuest();
    }
    if (event.field == "step") UpdateMainQuestAlarms();  // which have it in their paths
    if (event.field == "sub") {
      if (isWhole)
        UpdateSubQuestAlarms();
      else
        UpdateSubQuestAlarm(event.key);
    }
    if (event.field == "side") UpdateSideQuestAlarm();
  }
}

// ---------------------------------------------------------------- red dots

void QuestControl::UpdateAllQuestAlarm() {
  UpdateMainQuestAlarms();
  UpdateSubQuestAlarms();
  UpdateSideQuestAlarm();
}

void QuestControl::UpdateMainQuestAlarms() {
  // Clears by prefix first, because paths of an earlier step or a longer list would not be reached
  // by the loop and would stay lit.
  AlarmControl::RemoveAllAlarmStartWith(MAIN_QUEST_ALARM);
  for (size_t i = 0; i < questSetData->mainList.size(); ++i) UpdateMainQuestAlarm(static_cast<int>(i));
}
void QuestControl::UpdateMainQuestAlarm(int index) {
  // The index may come from an event, so it is checked; a negative one must not reach the cast
  // that follows it.
  if (!questSetData || index < 0 || static_cast<size_t>(index) >= questSetData->mainList.size()) return;
  const QuestData& quest = *questSetData->mainList[index];
  const bool isWaiting = !quest.reward && IsReached(quest);
  SetAlarm(MAIN_QUEST_ALARM + ("/" + std::to_string(questSetData->step) + "_" + std::to_string(index)), isWaiting);
  // Looks at all quests, not just this one: this entry may be paid while another still waits, and
  // then the scene goes on.
  if (std::ranges::none_of(questSetData->mainList, [](auto& one) { return !one->reward && IsReached(*one); }))
    TimelineControl::Stop(FIRST_REWARD);  // it would point at what is only to be done
  // Past the last guided step the dot is set but no scene starts.
  if (!isWaiting || questSetData->step > lastGuidedStep) return;
  TimelineControl::Start(FIRST_REWARD, true);
  GameControl::SetState("FIRST_QUEST", "DONE");
}

void QuestControl::UpdateSubQuestAlarms() {
  AlarmControl::RemoveAllAlarmStartWith(SUB_QUEST_ALARM);
  for (auto& [type, quest] : questSetData->sub) UpdateSubQuestAlarm(type);
}
void QuestControl::UpdateSubQuestAlarm(const std::string& subKey) {
  const auto quest = GetSubQuest(subKey);
  // An inactive quest gives no dot even if its count is reached, and a missing one clears its
  // path.
  SetAlarm(SUB_QUEST_ALARM + ("/" + subKey), quest && quest->active && IsReached(*quest));
}
void QuestControl::UpdateSideQuestAlarm() {
  if (!questSetData) return;
  const auto& side = questSetData->side;
  // A target of 0 means no side quest is running. The dot then tells that one may still be taken
  // under the limit, and during a quest that its reward can be fetched.
  const bool isRunning = side && side->target != 0;
  SetAlarm(SIDE_QUEST_ALARM, isRunning ? IsReached(*side) : MissionControl::CheckLimit(SIDE, 1));
}

// ---------------------------------------------------------------- states and texts

QUEST_STATE QuestControl::GetQuestState(const Ptr<QuestData>& quest) {
  // The lock comes first: before that tutorial step even a finished quest is reported as LOCK.
  if (!TutorialControl::CheckStep(TutorialControl::STEP_SIDE_QUEST)) return QUEST_STATE::LOCK;
  if (!quest || quest->target == 0) return QUEST_STATE::NONE;
  return IsReached(*quest) ? QUEST_STATE::DONE : QUEST_STATE::PROCEED;
}
QUEST_STATE QuestControl::GetSideQuestState() {
  // Tested before the state, so once the limit is used up the answer is LAST_DONE, whatever quest
  // is on record.
  if (!MissionControl::CheckLimit(SIDE, 1)) return QUEST_STATE::LAST_DONE;
  return GetQuestState(questSetData ? questSetData->side : nullptr);
}
QUEST_STATE QuestControl::GetSubQuestState(const std::string& subQuestType) {
  if (!TutorialControl::CheckStep(TutorialControl::STEP_SIDE_QUEST)) return QUEST_STATE::LOCK;
  const auto quest = GetSubQuest(subQuestType);
  if (!quest) return QUEST_STATE::NONE;
  // A time other than 0 marks a pause, not a running quest. Until that moment the state is WAIT,
  // afterwards NONE, and the count is not looked at in either case.
  if (quest->time != 0) return TimeControl::ServerUTCTime() < quest->time ? QUEST_STATE::WAIT : QUEST_STATE::NONE;
  return IsReached(*quest) ? QUEST_STATE::DONE : QUEST_STATE::PROCEED;
}
Ptr<QuestData> QuestControl::GetSubQuest(const std::string& subQuestType) {
  const auto* quest = questSetData ? questSetData->sub.Find(subQuestType) : nullptr;
  return quest ? *quest : nullptr;
}

// Index of the first quest without its reward taken. For paid, open, paid it is 1; with all three
// paid, find ends at 3 and one is subtracted, giving the last, 2; for an empty list max lifts -1
// to 0. The result is a valid index only if the list isn't empty.
int QuestControl::FirstUnpaid() {
  const auto& all = questSetData->mainList;
  const auto open = std::ranges::find(all, false, [](auto& quest) { return quest->reward; });
  return std::max(0, static_cast<int>(open - all.begin()) - (open == all.end()));
}
// Counts the tiers up to the step, relying on the sorted order. With tiers 1, 5 and 9, step 5
// gives 2, and so does step 7, as 9 lies beyond it. A step before the first tier or after the last
// gives 0.
int QuestControl::GetMainQuestChapter(int step) {
  int chapter = 0;
  for (auto& [tier, row] : mainQuestList) {
    if (tier > step) return chapter;
    ++chapter;
    if (tier == step) return chapter;
  }
  return 0;
}

List<KeyValueData> QuestControl::GetMainQuestReward() {
  if (!questSetData || questSetData->mainList.empty()) return {};
  const auto row = questSetData->mainList[0]->GetQuestAssetData();
  return row ? row->rewards : List<KeyValueData>();
}

// For offers, held items count as progress: value 1, target 5 and 3 held give 3. Clamping to the
// target happens in 64 bits, before the cast, so a huge stock can't overflow, and max keeps the
// recorded value if the bag holds less.
int QuestControl::CountOf(const Ptr<QuestData>& quest) {
  const auto row = quest->GetQuestAssetData();
  if (!row || row->mission != QUEST_OFFER || row->condition.empty()) return quest->value;
  const int64_t held = ItemInfoControl::GetItemCountWithLong(row->condition[0].condition.value);
  return std::max(quest->value, static_cast<int>(std::min<int64_t>(held, quest->target)));
}
std::string QuestControl::GetMissionDescription(const Ptr<QuestData>& quest, bool withCount) {
  const auto row = quest ? quest->GetQuestAssetData() : nullptr;
  // Gives an empty text while no map is set, as well as for a quest without a row.
  if (!row || !PlaceControl::CurrentMapAssetData) return {};
  const std::string text = MissionControl::GetMissionDescription(row->mission, row->condition);
  return withCount ? text + Format(" ({0}/{1})", CountOf(quest), quest->target) : text;
}

int QuestControl::GetTotalOfferValue(const QuestData& quest) {
  int total = 0;
  for (auto& [item, count] : quest.ext)
    if (auto row = ItemAssetData::GetData(item)) total += row->value * count;
  return total;
}

// True as soon as one ruin quest is past its time and the bag holds every item it wishes for, in
// full number.
bool QuestControl::IsRuinQuestEnable() {
  if (!questSetData) return false;
  const auto isOwned = [](auto& wish) { return ItemInfoControl::GetItemCountWithLong(wish.first) >= wish.second; };
  return std::any_of(questSetData->ruin.begin(), questSetData->ruin.end(), [&](const Ptr<QuestData>& quest) {
    return quest->time <= TimeControl::ServerUTCTime() && std::all_of(quest->ext.begin(), quest->ext.end(), isOwned);
  });
}

void QuestControl::ShowQuestPopup(const Ptr<QuestData>& quest) {
  // The popup is reused while its lease holds and created anew once it is gone.
  if (!questPopup) questPopup = QuestPopupUI::Create();
  if (questPopup) questPopup->SetData(quest);
}
void QuestControl::HideQuestPopup() {
  // The lease is emptied before closing, so anything Close sets off already finds no popup on
  // record.
  if (auto open = std::exchange(questPopup, {})) open->Close();
}

// ---------------------------------------------------------------- requests

namespace {

// An item without a row is not counted, which makes its reward a feast in IsFeast.
bool IsCounted(const KeyValueData& reward) {  // gold, experience, material: one has some of it already
  const auto item = reward.type == RewardUI::ADD_ITEM ? ItemAssetData::GetData(reward.sub) : nullptr;
  return reward.type == "ADD_EXP" || (item && (item->category == "PROPERTY" || item->category == "MATERIAL"));
}
bool IsFeast(const QuestAssetData& row) {  // the first reward of all, a story's end, a boss, something new
  const std::string wanted = row.condition.empty() ? "" : row.condition[0].condition.value;
  // The wanted value is often no monster at all, so the lookup must not report a miss.
  const auto foe = MonsterAssetData::GetDataWithoutError(wanted);
  // Reads the first chapter through begin(), so mainQuestList has to be filled by Init before.
  return row.key == QuestControl::mainQuestList.begin()->second->key || row.mission == "STORY" ||
         (foe && foe->type == "BOSS") || !std::ranges::all_of(row.rewards, IsCounted);
}

}

void QuestControl::MainQuestReward(int index, Reply callback) { Ask("Quest.GetMainReward", index)->Send(callback); }
void QuestControl::TakeMainReward(int index, Callback<> seen) {
  // Fetched before sending: by the time the answer arrives the list may belong to the next
  // chapter, and the index would point to another quest. The index isn't checked, so callers must
  // pass a valid one.
  const auto row = questSetData->mainList[static_cast<size_t>(index)]->GetQuestAssetData();
  MainQuestReward(index, [row, seen](JSONResponse& answer) {  // which may bring the next chapter
    // On failure no window opens and seen is not called, so the screen stays as it was.
    if (!answer.IsSuccess()) return;
    const auto close = [seen] {
      // Goes before seen, because MainQuestUI::OnRewardSeen asks whether the timeline is empty and
      // must see what the tutorial has started.
      TutorialControl::CheckAndPlayTutorial();
      seen();
    };
    RewardUI::Create(row ? row->rewards : List<KeyValueData>(), close, row && IsFeast(*row));
  });
}
void QuestControl::GetReward(int index, Reply callback) { Ask("Quest.GetReward", index)->Send(callback); }
void QuestControl::SideQuestGet(Reply callback) { Ask("Quest.AcceptSideQuest")->Send(callback); }
void QuestControl::SideQuestReward(Reply callback) { Ask("Quest.RewardSideQuest")->Send(callback); }
void QuestControl::SideQuestReset(Reply callback) { Ask("Quest.ResetSideQuest")->Send(callback); }
void QuestControl::AcceptSubQuest(const std::string& type, int tier, Reply callback) {
  Ask("Quest.AcceptSubQuest", type, tier)->Send(callback);
}
void QuestControl::RewardSubQuest(const Ptr<QuestAssetData>& row, Reply callback) {
  // The lambda copies row and callback, which therefore last until the answer. The reward window
  // opens only on success, while the callback gets the answer either way.
  Ask("Quest.RewardSubQuest", row->type)->Send([=](JSONResponse& response) {
    if (response.IsSuccess()) RewardUI::Create(row->rewards);
    callback(response);
  });
}
void QuestControl::CancelSubQuest(const std::string& type, Reply callback) {
  Ask("Quest.CancelSubQuest", type)->Send(callback);
}
void QuestControl::RuinOffer(const QuestData& quest, Reply callback) {
  // Sends the quest's own index, not its position in the ruin list; RuinCancel does the same, so
  // both name the same quest.
  Ask("Quest.RuinOffer", quest.index)->Send(callback);
}
void QuestControl::RuinCancel(const QuestData& quest, Reply callback) {
  Ask("Quest.RuinCancel", quest.index)->Send(callback);
}
