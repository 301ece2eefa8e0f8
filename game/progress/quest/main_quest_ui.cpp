/*
 * Draws the main quest screen: one quest in full, and a row of tabs to choose another. SetData
 * takes the shared quest set, registers for its changes and picks the first unpaid quest. Refresh
 * then looks up the record at _index and its row before the Show methods run, since they read only
 * these fields. Tab clicks, locale changes and new data all lead back to Refresh. Rewards are
 * claimed through QuestControl, which reports back to OnRewardSeen.
 */
#include "game/progress/quest/main_quest_ui.h"

#include "engine/ui/input.h"
#include "game/data/sheets/asset_progress.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/reward/reward_ui.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/net/answer.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"
#include "lib/ui/widgets/scrolling.h"

void MainQuestUI::SetData() {
  _questSetData = QuestControl::questSetData;
  RegistRefreshableData(_questSetData);
  _index = QuestControl::FirstUnpaid();
  Refresh();
}

void MainQuestUI::RefreshableDataHandler(RefreshableData<>&, const Events&) {
  // The list can shrink under the chosen tab: with _index 3 and a new list of two quests, Refresh
  // would find no quest, so the choice starts over.
  const bool isGone = static_cast<size_t>(_index) >= _questSetData->mainList.size();  // the new list comes first
  // _step is the step drawn last. Another one means a new chapter, which begins at its first
  // unpaid quest; within the same step the player's chosen tab is kept.
  if (isGone || _questSetData->step != _step)
    SetData();
  else
    Refresh();
}

// ---------------------------------------------------------------- what it shows

void MainQuestUI::Refresh() {
  _step = _questSetData->step;
  const auto& all = _questSetData->mainList;
  // An empty list leaves _index at 0, which is not below size 0, so both pointers become null and
  // the Show methods draw an empty screen.
  _questData = static_cast<size_t>(_index) < all.size() ? all[static_cast<size_t>(_index)] : nullptr;
  _selectedQuest = _questData ? _questData->GetQuestAssetData() : nullptr;
  tf_chapter->text = MLocaleManager::Get("CHAPTER") + " " + NumberText(QuestControl::GetMainQuestChapter(_step));
  // Has to match the path QuestControl::UpdateMainQuestAlarm sets, or the dot stays dark: step 12
  // and index 0 end in "/12_0".
  alarmUI->SetData(QuestControl::MAIN_QUEST_ALARM + ("/" + std::to_string(_step) + "_" + std::to_string(_index)));
  ShowTexts();
  ShowMarks();
  ShowRewards();
  ShowTabs();
}

void MainQuestUI::ShowTexts() {
  const auto& row = _selectedQuest;
  tf_questTitle->text = row ? MLocaleManager::Get(row->key) : "";
  tf_questDescription->text = row ? MLocaleManager::Get(row->key + "_D") : "";
  // A STEP task is described without its count.
  tf_value->text = row ? QuestControl::GetMissionDescription(_questData, row->mission != "STEP") : "";
  const std::string guide = row ? GUIDE_IMAGE_PATH + row->key : "";
  const bool isDrawn = Sprites::Size(guide).has_value();
  image->object->SetActive(isDrawn);
  if (isDrawn) image->sprite = guide;
}

void MainQuestUI::ShowMarks() {
  const bool isReached = _questData && _questData->value >= _questData->target;
  // The paid flag wins over the count: 5 of 5 is COMPLETE while unpaid and DONE once paid. Without
  // a quest the state is PROGRESS too, which is why isRunning also asks for a quest.
  _state = _questData && _questData->reward ? DONE : isReached ? COMPLETE : PROGRESS;
  const bool isRunning = _questData && _state == PROGRESS;
  const bool isMoveable = isRunning && _selectedQuest && QuestControl::IsMoveable(*_selectedQuest);
  clearGO->SetActive(_state != PROGRESS);
  bt_reward->SetActive(_state == COMPLETE);
  completeGO->SetActive(_state == DONE);
  progressGO->SetActive(isRunning && !isMoveable);
  bt_move->SetActive(isMoveable);
}

void MainQuestUI::ShowRewards() {
  const auto rewards = _selectedQuest ? _selectedQuest->rewards : List<KeyValueData>();
  rewardGO->SetActive(!rewards.empty());
  FillList<SmallRewardItemUI>(rewardContainer, rewards);
  ShowFrom(rewardContainer);
}

void MainQuestUI::ShowTabs() {
  const auto& all = _questSetData->mainList;
  int index = 0;
  FillList<QuestTabItemUI>(tabContainer, all, [&](QuestTabItemUI& tab, const Ptr<QuestData>& quest) {
    // index is captured by reference and counts along, so the tabs have to be filled in list
    // order. A waiting reward is passed as PROGRESS, because a tab only tells DONE from the rest.
    tab.SetData(_step, index, index == _index ? QuestTabItemUI::ENABLE : QuestTabItemUI::DISABLE,
                quest->reward ? DONE : PROGRESS, {this, &MainQuestUI::OnClickTab});
    ++index;
  });
  // all_of is true for an empty list, hence the extra test below.
  const bool isReached = std::ranges::all_of(all, [](auto& quest) { return quest->value >= quest->target; });
  bt_next->SetActive(isReached && !all.empty());
  tabContainer->Above<Scroll>()->object->SetActive(all.size() > 1);
  // Scroll position from 0 to 1: of five quests the third has index 2, and 2 / 4 gives 0.5. The
  // minimum of 2 keeps a single quest from dividing by zero.
  const float last = static_cast<float>(std::max<size_t>(all.size(), 2) - 1);
  ShowFrom(tabContainer, {static_cast<float>(_index) / last, 1});  // the chosen one is seen
}

void QuestTabItemUI::SetData(int ofStep, int place, STATE state, MainQuestUI::STATE questState,
                             Callback<Lease<QuestTabItemUI>> onClick) {
  step = ofStep;
  index = place;
  OnClick = onClick;
  enableGO->SetActive(state == ENABLE);
  disableGO->SetActive(state == DISABLE);
  const bool isDone = questState == MainQuestUI::DONE;
  doneGO->SetActive(isDone);
  tf_enableIndex->text = tf_disableIndex->text = isDone ? "" : NumberText(index + 1);
}

// ---------------------------------------------------------------- its buttons

void MainQuestUI::OnClickTab(Lease<QuestTabItemUI> tab) {
  if (tab->index != _index) OnClickIndex(tab->index);
}
void MainQuestUI::OnClickIndex(int index) {
  if (index < 0 || static_cast<size_t>(index) >= _questSetData->mainList.size()) return;
  _index = index;
  Refresh();
}

void MainQuestUI::OnClickMove() {
  // Stays open if the move is refused, so the player doesn't lose the screen for nothing.
  if (_selectedQuest && QuestControl::MoveToQuest(*_selectedQuest)) OnBack();
}
void MainQuestUI::OnBack() { SubSceneControl::PopSceneData(SCENE_MODE::MAIN_QUEST); }  // wherever it lies by now

void MainQuestUI::OnClickReward() {
  QuestControl::TakeMainReward(_index, {Lease<MainQuestUI>(this), &MainQuestUI::OnRewardSeen});
}
void MainQuestUI::OnClickNext() { Toast("REMAIN_QUEST_REWARD"); }  // the next chapter begins by itself
void MainQuestUI::OnRewardSeen() {
  // The tutorial check runs just before this and may have started a presentation. With none
  // running the screen moves on to the next unpaid quest; otherwise it makes way.
  if (TimelineControl::IsEmpty())
    SetData();
  else
    OnBack();
}
