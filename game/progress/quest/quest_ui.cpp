/*
 * Drives the panel that shows either the first unpaid main quest or the side quest. SetData picks
 * the quest for the current mode, registers for its changes and calls Refresh, which sets tabs,
 * texts and buttons by the quest's state. A new quest set, a new hour or another mode goes through
 * SetData, while a change of the shown quest needs only Refresh. The buttons leave the work to
 * QuestControl, and once a reward is taken SetData runs again to pick the next quest. A static
 * reference to the panel created last lets static calls reach it.
 */
#include "game/progress/quest/quest_ui.h"

#include "engine/app/app.h"
#include "game/character/control/target_control.h"
#include "game/data/config/names.h"
#include "game/data/config/quests.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/reward/reward_popups.h"
#include "game/progress/reward/reward_ui.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/popups/confirm_popups.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/utils.h"
#include "lib/net/answer.h"

constinit Ref<QuestUI> QuestUI::current;

// ---------------------------------------------------------------- which quest

void QuestUI::Created() {
  MUIItem::Created();
  current = this;
  MUtils::AddOnlyOne(QuestControl::OnSetQuestSetData, {this, &QuestUI::SetData});
  MUtils::AddOnlyOne(QuestControl::OnChangeMainQuest, {this, &QuestUI::OnChangeMainQuest});
  MUtils::AddOnlyOne(TargetControl::OnSelectedSpotChange, {this, &QuestUI::OnSpot});
  TimeControl::AddHourChangeAction(this, {this, &QuestUI::SetData});  // each day has side quests of its own
}
void QuestUI::OnSpot(Lease<SpotObject> spot) {  // a fight, or work: nothing shall lie in front of it
  if (spot) object->SetActive(false);
}
// SetData passes over a panel that isn't running, so what changed in the meantime is caught up
// here. The flag on the item above holds just while this panel is shown; Deactivated has to take
// it back.
void QuestUI::Activated() {
  MUIItem::Activated();
  SetData();
  if (auto display = object->Parent()->Above<MUIItem>()) display->takesBack = true;
}
void QuestUI::Deactivated() {
  MUIItem::Deactivated();
  if (auto display = object->Parent()->Above<MUIItem>()) display->takesBack = false;
}

void QuestUI::SetQuestMode(const std::string& mode) {
  if (current) current->SetMode(mode);
}
void QuestUI::SetMode(const std::string& mode) {
  // A name that is no mode leaves the present one as it is.
  _mode = ValueNamed<MODE>(mode).value_or(_mode);
  SetData();
}

void QuestUI::SetData() {  // hidden it asks for no state: a locked one tells so each time
  if (!Running() || !QuestControl::questSetData) return;
  const auto& set = *QuestControl::questSetData;
  _index = QuestControl::FirstUnpaid();
  // The list is tested for being empty before the index is used. With no quest to show the old
  // registrations must go, or a former quest would still redraw the panel.
  _questData = _mode == SIDE ? set.side : set.mainList.empty() ? nullptr : set.mainList[static_cast<size_t>(_index)];
  if (_questData)
    RegistRefreshableData(_questData);
  else
    ClearAllRefreshableData();
  Refresh();
}
void QuestUI::OnChangeMainQuest() {
  if (_mode == MAIN && !QuestControl::questSetData->mainList.empty()) SetData();
}

// ---------------------------------------------------------------- what it shows

void QuestUI::Refresh() {
  const auto [done, limit] = MissionControl::GetMissionValueAndLimit(QuestControl::SIDE);
  tf_main->text = "MAIN - " + std::to_string(QuestControl::GetMainQuestChapter(TutorialControl::Step()));
  // Shows what is left, not what is done: 3 done of 10 gives 7 of 10.
  tf_side->text = "SIDE (" + CountText(limit - done, limit) + ")";
  for (auto& [tab, text, mode] : {std::tuple(mainTab, tf_main, MAIN), {sideTab, tf_side, SIDE}}) {
    tab->sprite = mode == _mode ? "key" : "night";
    text->color = Color::Named(mode == _mode ? "ink" : "cream");
  }

  const QUEST_STATE state = _mode == SIDE ? QuestControl::GetSideQuestState() : QuestControl::GetQuestState(_questData);
  // _questData may be null, and is read here only once the state is DONE. A quest whose reward
  // flag is set offers no reward again.
  const bool isRunning = state == QUEST_STATE::PROCEED, isDone = state == QUEST_STATE::DONE && !_questData->reward;
  const auto row = Row();
  if (row && row->mission == QuestControl::QUEST_OFFER)  // counts what the bag holds
    RegistRefreshableData(DataControl::MyLoadData->inventoryData, true);
  getGO->SetActive(state == QUEST_STATE::NONE && _mode == SIDE);
  // A side quest under way can be moved to in any case, a main quest only if IsMoveable knows a
  // way for its row.
  moveGO->SetActive(isRunning && (_mode == SIDE || (row && QuestControl::IsMoveable(*row))));
  doneGO->SetActive(isDone);
  resetGO->SetActive(isRunning && _mode == SIDE);
  rewardGO->SetActive(isRunning || isDone);
  ShowTexts(state);
}
void QuestUI::ShowTexts(QUEST_STATE state) {
  // All three are cleared first, since the early returns below would otherwise leave words of the
  // former quest.
  tf_name->text = tf_task->text = tf_count->text = "";
  if (state == QUEST_STATE::NONE && _mode == SIDE) tf_task->text = MLocaleManager::Get("FAVOUR_WAITS");
  // These states may come without a quest, so this return has to stand before the first use of
  // _questData.
  if (state == QUEST_STATE::NONE || state == QUEST_STATE::LOCK) return;
  const std::string mode = ConfigManager::QUEST + std::string(NameOf(_mode));
  const bool isOver = state == QUEST_STATE::LAST_DONE;
  tf_name->text = MLocaleManager::Get(isOver          ? mode + "_LAST"
                                      : _mode == MAIN ? _questData->key
                                                      : ConfigManager::QUEST + _questData->key);
  if (isOver) return void(tf_count->text = MLocaleManager::Get(mode + "_READY"));
  tf_task->text = QuestControl::GetMissionDescription(_questData, false);
  const auto row = Row();
  // A STEP mission shows no count; a quest without a row does.
  if (!row || row->mission != "STEP") tf_count->text = CountText(QuestControl::CountOf(_questData), _questData->target);
}

// ---------------------------------------------------------------- its buttons

void QuestUI::Toggle() {
  constexpr double quick = 0.5;  // seconds
  const double last = std::exchange(_toggled, Time::Real());
  // An ignored tap also restarts the wait, so a burst counts as one. Taps at 10.0, 10.3 and 10.6
  // toggle once, at 10.0, as each later one follows the last by only 0.3.
  if (_toggled >= last + quick) object->SetActive(!object->Active());
}
void QuestUI::OnClickGet() { QuestControl::SideQuestGet(); }
void QuestUI::OnClickReset() {
  if (_questData) AskForAnother(*_questData);
}
void QuestUI::AskForAnother(const QuestData& quest) {
  const int* cost = quest.ext.Find("cost");
  ConfirmUsePopup::CreateWithFree(MLocaleManager::Get("SIDE_QUEST_RESET"), "SIDE_FREE", "GOLD", cost ? *cost : 0,
                                  [] { QuestControl::SideQuestReset(); }, {});
}
void QuestUI::OnClickDone() {
  // The reply may come when the panel is gone, so it holds a lease and tests it before use.
  const Lease<QuestUI> use(this);
  if (_mode == MAIN) return QuestControl::TakeMainReward(_index, {use, &QuestUI::SetData});
  QuestControl::SideQuestReward([use](JSONResponse&) {  // the server itself shows what it brings
    if (use) use->SetData();
  });
}
void QuestUI::OnClickMove() {
  const auto row = Row();
  // The panel stays open when MoveToQuest answers false, which it also does after opening a mere
  // popup.
  if (row && QuestControl::MoveToQuest(*row)) object->SetActive(false);
}
void QuestUI::OnClickRewardInfo() {
  if (!_questData) return;
  if (_mode == MAIN) {
    const auto row = Row();
    return RewardInfoPopup::Create(row ? row->rewards : List<KeyValueData>());
  }
  const int* place = _questData->ext.Find("reward");
  const auto& table = ConfigManager::SIDE_QUEST_REWARD;
  // A side quest without a valid index opens nothing, whereas a main quest without a row opens the
  // popup with an empty list.
  if (place && *place >= 0 && static_cast<size_t>(*place) < table.size())
    RewardInfoPopup::Create(table[static_cast<size_t>(*place)]);
}
