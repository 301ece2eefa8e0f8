/*
 * Follows a run from its title to its end screen and out of the place again. Init registers
 * players for the server's records; they store the result in the load data and the static fields,
 * then start EndScreen, which clears what is open and shows the end. Leaving goes through
 * Comeback, which asks the server, while ClearExploration empties the run's record, destroys its
 * scene and exits the place. The run's own data lives in DataControl::MyLoadData, so that must
 * exist before most of these methods are called.
 */
#include "game/world/exploration/exploration_control.h"

#include <fmt/format.h>

#include "engine/movement/physics.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/parse_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/mission/mission_control.h"
#include "game/social/chat/chat_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/exploration/exploration_scene.h"
#include "game/world/exploration/run_screens.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/net/records/record_player.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

constinit MState<ExplorationControl::STATE> ExplorationControl::state;
constinit Ref<ExplorationScene> ExplorationControl::explorationScene;
int64_t ExplorationControl::ExplorationDuration = 0;
bool ExplorationControl::IsPaid = false;
std::string ExplorationControl::UnlockMap;
constinit Ptr<ExplorationAssetData> ExplorationControl::selectedExplorationAssetData;

namespace {

constexpr float clearSeconds = 0.8f;  // the last blow is seen before the end is told
constexpr float curtainSeconds = 0.2f, titleSeconds = 1.4f, restSeconds = 2;
constexpr float exitWay = 20, exitSeconds = 2, exitCurtainSeconds = 0.5f;
constexpr Vec3 probe{0, 100, 0};
constexpr float probeLength = 200;

Ptr<MCoroutine> Seconds(float seconds) { return Make<MCoroutineTime>(seconds); }

void ShowHead() {
  // Kept between calls, so that the next run's call can find and close the head of the one before.
  static constinit Lease<ExplorationUI> head;
  if (head) head->Close();  // one run may lead straight into the next
  head = MUIManager::AddUnderUI<ExplorationUI>();
  if (head) head->SetData(ExplorationControl::explorationData());
}

// A routine, since the wait may last many frames. Whatever can change meanwhile is checked after
// it, not before.
Steps EndScreen() {
  while (SubSceneControl::state.Current() == SCENE_MODE::ANIMATION) co_yield nullptr;  // it would be dropped
  if (!PlaceControl::IsInRun()) co_return;                                             // the player has gone meanwhile
  MUIManager::CloseAllPopup<MConfirm>();                                               // whether to leave, for one
  SubSceneControl::PopAllScene(false);  // whatever is open: the map of the world would hide it
  SubSceneControl::ShowScene(SCENE_MODE::EXPLORATION_END);
}

}

const Ptr<ExplorationData>& ExplorationControl::explorationData() { return DataControl::MyLoadData->explorationData; }

// ---------------------------------------------------------------- what the server tells

void ExplorationControl::Init() {
  state.SetState(NONE);
  UnlockMap.clear();  // another player may begin now
  PlaceControl::Type.AddStateChangeHandler(&ExplorationControl::OnPlaceType);
  PlaceControl::OnPlaceOut.Add([] { MUIManager::CloseAllCurrentAbsoluteUI<ExplorationEndUI>(); });
  ParseControl::GetCurrentEventTagList = &ExplorationControl::GetCurrentEventTagList;
  using Player = CommandRecordPlayer;
  // The story value and IsPaid are written before End, so that the end screen finds them set.
  Player::Register(
      "STORY_CLEAR",
      [](Player&, const RecordItemData& item) {
        DataControl::MyLoadData->story[item.sub] = item.GetValue();
        IsPaid = !item.GetValue<bool>("again");
        End();
      },
      clearSeconds);
  Player::Register(
      "LOCK_CLEAR",
      [](Player&, const RecordItemData& item) {
        DataControl::MyLoadData->clear.push_back(item.sub);
        // Kept until ShowUnlockedMap takes it, since the end screen comes first.
        UnlockMap = item.sub;
        End();
      },
      clearSeconds);
  // The server sends the duration itself here, so this calls ShowEnd. End would overwrite it with
  // the difference of the clocks.
  Player::Register("TOTEM_CLEAR", [](Player&, const RecordItemData& item) {
    ExplorationDuration = item.GetValue<int64_t>();
    ShowEnd();
  });
  Player::Register("FAIL", [](Player&, const RecordItemData&) { End(); });
}

void ExplorationControl::Dispose() { PlaceControl::Type.RemoveStateChangeHandler(&ExplorationControl::OnPlaceType); }

void ExplorationControl::OnPlaceType(const PLACE_TYPE& type) {
  // Covers a run whose record already says FAIL when its STORY place is entered.
  // ExplorationDuration is left as it was, because no moment of failure is known here.
  if (type == PLACE_TYPE::STORY && explorationData()->state == ExplorationData::FAIL) ShowEnd();
}
void ExplorationControl::ShowEnd() { MCoroutiner::StartCoroutine(EndScreen()); }
void ExplorationControl::End() {
  // Both times are in milliseconds: a run begun at 1,000,000 and ended at 1,090,000 took 90,000,
  // which is 90 seconds. It must be taken before ClearExploration replaces the record that holds
  // the start.
  ExplorationDuration = TimeControl::ServerUTCTime() - explorationData()->time;
  ShowEnd();
}

void ExplorationControl::ShowUnlockedMap() {
  // The exchange empties the key while reading it, so one unlocked map is told once, however often
  // this is called.
  if (!std::exchange(UnlockMap, {}).empty()) Toast("UNLOCK_MAP_NOTI");
}

// A foe takes precedence over the way out. Without one, the first spot in the dictionary's order
// with a choice that leads to "CLEAR" is returned, whatever its distance. Spots that are gone,
// have no data or have a key without an event row are passed over.
Lease<SpotObject> ExplorationControl::NextSpot() {
  if (!PlaceControl::IsInRun() || explorationData()->state != ExplorationData::PLAY) return {};
  const Vec3 me = MinoControl::MyMino()->object->Pos();
  if (const auto foe = SpotControl::GetNearestMonster(me)) return foe;
  for (auto& [id, spot] : SpotControl::SpotObjectDic) {
    const auto event = spot && spot->data ? EventAssetData::GetDataWithoutError(spot->data->key) : nullptr;
    if (event && std::ranges::any_of(event->resultList, [](auto& choice) { return choice.Leads("CLEAR"); }))
      return spot;
  }
  return {};
}

// ---------------------------------------------------------------- leaving

void ExplorationControl::QuitExploration() {
  MUIManager::ShowConfirm(MLocaleManager::Get("EXPLORATION_QUIT_TITLE"), MLocaleManager::Get("EXPLORATION_QUIT_D"),
                          &ExplorationControl::Comeback, {});
}

void ExplorationControl::Comeback() {
  // Auto-invoking is off so that the state can be set between the arrival of the answer and the
  // effects it carries. On failure the state stays as it was and the run goes on.
  Ask("Exploration.Comeback")->SetAutoInvoke(false)->Send([](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    state.SetState(COMEBACK);  // known before what came along leads out of the run
    answer.Invoke();
  });
}

void ExplorationControl::ClearExploration() {
  MUIManager::CloseUIContainer();
  explorationData()->SetData(Make<ExplorationData>());  // in place: the server patches this very record
  // The shared reference is emptied before the scene is destroyed, so nothing can reach a dying
  // scene through it.
  if (auto scene = std::exchange(explorationScene, nullptr)) scene->DestroyScene();
  state.SetState(NONE);
  PlaceControl::Exit([](JSONResponse& answer) {
    // If the server refuses the exit, the base scene is shown from here, as the run's own scene
    // and data are already gone.
    if (!answer.IsSuccess()) SubSceneControl::ShowBaseScene(true);
  });
}

// ---------------------------------------------------------------- sequences

Steps ExplorationControl::ExplorationStart() {
  // With the constants above the whole sequence takes about 3.8 seconds: 0.2 for the curtain, 1.4
  // for the title, 0.2 more and 2 of rest. For a dead character it ends after 1.8.
  MUIManager::CloseCurtain(curtainSeconds);
  co_yield Seconds(curtainSeconds);
  const auto title = MUIManager::AddUI<ExplorationStartTitleUI>("Prefab/Exploration/ExplorationStartTitleUI");
  if (title) title->SetData(*PlaceControl::CurrentMapAssetData);
  // Read anew at each use, because the player may leave the run during the waits. An empty result
  // then skips the chat line or the head.
  const auto region = [] { return PlaceControl::IsInRun() ? explorationData()->region : std::string(); };
  if (!region().empty())
    ChatControl::SendSystemChat(Format(MLocaleManager::Get("SYSTEM_EXPLORATION_START"), MLocaleManager::Get(region())));
  co_yield Seconds(titleSeconds);
  // Checked again, as the title may have been closed by someone else during the wait.
  if (title) title->Close();
  if (!region().empty()) ShowHead();
  co_yield Seconds(curtainSeconds);
  if (MinoControl::MyMino()->characterData->State().Current() == SIMULATE_STATE::DEAD) co_return;
  co_yield Seconds(restSeconds);
}

Steps ExplorationControl::ExitArea() {
  // The character walks 20 units along x for 2 seconds in view; then the black curtain takes half
  // a second. The last wait lets a caller go on behind a closed curtain.
  MinoControl::Move(MinoControl::MyMino()->moveTrans->Pos() + Vec3(exitWay, 0, 0), false, false);
  co_yield Seconds(exitSeconds);
  MUIManager::ShowCurtain({0, 0, 0, 1}, exitCurtainSeconds);
  co_yield Seconds(exitCurtainSeconds);
}

// ---------------------------------------------------------------- places on the map

ExplorationControl::EXPLORATION_RUIN_STATE ExplorationControl::GetExplorationRuinAndState(Lease<SpotObject>& ruin) {
  // The out parameter is written in every case, so the caller's old ruin is replaced even when the
  // answer is DISABLE.
  ruin = SpotControl::GetNearestSpotObjectWithEventKey(MinoControl::MyMino()->moveTrans->Pos(), EXPLORATION_RUIN);
  if (!ruin || !ruin->data) return DISABLE;
  if (ruin->data->ev[EXPLORATION_RUIN].limit.Has(DataControl::MyMinoData->characterData->id)) return COMPLETE;
  const auto [used, limit] = MissionControl::GetMissionValueAndLimit(EXPLORATION_RUIN_MISSION_KEY);
  // With a limit of 3, two uses give ENABLE and three give DONE. A limit of 0 counts as no limit.
  return limit > 0 && used >= limit ? DONE : ENABLE;
}

Vec3 ExplorationControl::GetGroundPosition(Vec3 above) {
  // The ray starts 100 above the point and is 200 long, so it also finds ground up to 100 below:
  // for a height of 5 it runs from 105 down to -95. When nothing is hit, the point comes back
  // unchanged with a warning, so callers get a usable position either way.
  const Hit hit = Physics::Cast({above + probe, {0, -1, 0}}, probeLength, MinoControl::groundLayer);
  if (hit) return hit.point;
  Log(Level::Warning,
      fmt::format("[ExplorationControl] GetGroundPosition() hitted nothing, check terrain : ({}, {}, {})", above.x,
                  above.y, above.z));
  return above;
}
