/*
 * Runs what frames a run: the title at its start, the head shown while it lasts and the result at
 * its end. While the head is active, it checks once a second whether the hero comes nearer to the
 * next spot, and points at the spot if he does not. It closes itself once the run's map key is
 * empty. The result screen fills in its texts and rewards at once, then a routine shows the parts
 * one after another; going back from it clears the exploration.
 */
#include "game/world/exploration/run_screens.h"

#include "game/battle/combat/battle_control.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

constexpr float partSeconds = 0.3f;

}

void ExplorationStartTitleUI::SetData(const MapAssetData& map) {
  tf_title->text = MLocaleManager::Get(map.key);
  tf_areaEffect->text = MLocaleManager::Get("AREA_EFFECT");
  areaEffectGO->SetActive(false);
}

void ExplorationUI::SetData(const Ptr<ExplorationData>& newRun) {
  run = newRun;
  RegistRefreshableData(run);
  // The handler hears of changes from here on, so the mode that already holds is applied by the
  // direct call at the end.
  SubSceneControl::state.AddStateChangeHandler({Lease<ExplorationUI>(this), &ExplorationUI::OnMode});
  Refresh();
  secondsAlone = 0;
  // From 0, the first distance measured counts as a second without approach, however far the spot
  // is.
  way = 0;
  OnMode(SubSceneControl::state.Current());
}
void ExplorationUI::Activated() {
  MUIItem::Activated();
  // Taken off again in Deactivated, so that no seconds are counted while the head is hidden.
  TimeControl::AddSecondChangeAction(this, {this, &ExplorationUI::ShowEnd});
}
void ExplorationUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}
// Counts the seconds in which the hero comes no nearer; they need not follow each other. Distances
// of 10, 8, 8 and 9 after SetData count as one, none, one and one, so the fourth second points at
// the spot. The count then stays at the limit, and the hint is not repeated until SetData starts
// it over.
void ExplorationUI::ShowEnd() {
  constexpr int pause = 3;  // the last blow is seen, and a level that it has brought comes first
  if (secondsAlone == pause || MUIManager::PopupCount() > 0) return;
  if (!SubSceneControl::IsBaseMode(SubSceneControl::CurrentMode())) return;
  const auto next = ExplorationControl::NextSpot();
  if (!next || next->data->character) return;
  const Vec3 me = MinoControl::MyMinoData()->characterData->Pos();
  // Seconds that returned above leave way untouched, so the comparison is with the last distance
  // measured, which may be older than a second.
  const float before = std::exchange(way, SimulateControl::DistanceXZ(me, next->object->Pos()));
  const bool isThere = next == TargetControl::FocusedSpotObject();  // the finger would take the tap on its keys
  // The increment stands last, so that a second is counted only if both other conditions hold.
  if (!isThere && way >= before && ++secondsAlone == pause) NavControl::PointAt(next, false);
}
void ExplorationUI::OnMode(const SCENE_MODE& mode) { object->SetActive(mode != SCENE_MODE::GACHA); }
void ExplorationUI::Refresh() {
  if (run->map.empty()) return Close();  // the run is over
  tf_title->text = MLocaleManager::Get(run->map);
}
void ExplorationUI::OnClickUseSkill() { SkillControl::ShowUserSkillPopup(); }

void ExplorationEndUI::SetData(const Ptr<ExplorationData>& run) {
  const auto map = MapAssetData::GetData(run->map);
  const bool isFailed = run->state == ExplorationData::FAIL;
  failGO->SetActive(isFailed);
  completeGO->SetActive(!isFailed);
  hero->object->SetActive(!isFailed);
  if (!isFailed) hero->Cheer();
  const std::string name = map ? MLocaleManager::Get(map->key) : "";
  const bool isStory = map && map->type == PLACE_TYPE::STORY;
  // A story is headed by the digits at the end of its key: STAGE_12 gives "STORY 12", as the last
  // other character is at 5 and the number begins at 6. Its real name then goes to tf_name, which
  // is hidden for other maps.
  tf_map->text = isStory ? "STORY " + map->key.substr(map->key.find_last_not_of("0123456789") + 1) : name;
  tf_name->text = name;
  tf_name->object->SetActive(isStory);
  // A power of 80 against a recommended 100 gets the weak advice, 100 against 100 the close one.
  // Without a map the recommended value is 0.
  const int power = BattleControl::TotalPower, wise = map ? map->recommend : 0;
  tf_advice->text = Format(MLocaleManager::Get(power < wise ? "EXPLORATION_WEAK" : "EXPLORATION_CLOSE"), power, wise);
  tf_record->text = MUtilTime::ToShortTimeString(ExplorationControl::ExplorationDuration);
  if (battleContainer) MUtilTransform::RecycleAllChildTransform(battleContainer);
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  // A story lists its rewards only if IsPaid is set, a LOCK place whenever its map is found.
  const bool isPaidStory = run->type == PLACE_TYPE::STORY && ExplorationControl::IsPaid;
  if (map && (isPaidStory || run->type == PLACE_TYPE::LOCK))
    for (auto& reward : map->rewards)
      if (auto cell = MUIManager::Spawn<RewardItemUI>(rewardContainer)) cell->SetData(reward.sub, reward.value);
  // Otherwise a second SetData would leave two routines hiding and showing the same parts.
  if (auto before = std::exchange(revealing, nullptr)) before->Dispose();
  revealing = MCoroutiner::StartCoroutine(Reveal(isFailed));
}

void ExplorationEndUI::Add(const Ref<MUIItem>& part) {
  // Shown first, so that the bottom scrolled to is below the new part.
  part->Show();
  scroll->ScrollToBottom();
}

// Four pauses of 0.3 seconds make 1.2 in all; without rewards, or after a failure, the reward part
// and its pause drop out and 0.9 remain.
Steps ExplorationEndUI::Reveal(bool isFailed) {
  for (auto& part : {recordUI, rewardUI, buttonUI}) part->HideImmediate();
  const auto wait = Make<MCoroutineTime>(partSeconds);
  co_yield wait;
  Add(recordUI);
  co_yield wait;
  if (!isFailed && !rewardContainer->Children().empty()) {
    Add(rewardUI);
    co_yield wait;
  }
  Add(buttonUI);
  co_yield wait;
  scroll->StopScroll();
}

void ExplorationEndUI::OnBack() {
  MUIItem::OnBack();
  // OnClickOK comes here as well. Recycling the screen by itself does not clear the run.
  ExplorationControl::ClearExploration();
}
void ExplorationEndUI::OnRecycle() {
  MUIItem::OnRecycle();
  // The routine works on this screen's parts and must not go on once the screen has been given
  // back.
  if (auto routine = std::exchange(revealing, nullptr)) routine->Dispose();
}
