/*
 * Keeps the screen mode of a place and the full screens that lie over its world. ShowScene checks
 * a request and passes it to Open, which either returns to the bare world through GotoMain or
 * makes new screens the CurrentSceneData and pushes the scene before them on _sceneDataStack.
 * PopSceneData goes the other way, to the newest covered scene or else to baseMode. Each change of
 * state reaches OnState, which sets the billboards and the side menu, so Init has to hook it
 * before modes are shown.
 */
#include "game/ui/scenes/sub_scene_control.h"

#include <ranges>

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/items/info/item_info_control.h"
#include "game/ui/scenes/side_menu_control.h"
#include "game/world/needs.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/needs.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/billboards.h"

constinit MState<SCENE_MODE> SubSceneControl::state, SubSceneControl::targetState;
constinit Ptr<SceneData> SubSceneControl::CurrentSceneData;
constinit SCENE_MODE SubSceneControl::baseMode = SCENE_MODE::NONE, SubSceneControl::_mode = SCENE_MODE::NONE;
constinit bool SubSceneControl::_hidePrevUI = true;
constinit List<Ptr<SceneData>> SubSceneControl::_sceneDataStack;
constinit Ptr<MCoroutine> SubSceneControl::_goto;

namespace {

constinit Dict<SCENE_MODE, SubSceneControl::Screens (*)()> builders;

Ref<MUIItem> PageThatTakesBack() {  // somebody has gone further into it
  if (const auto& scene = SubSceneControl::CurrentSceneData)
    for (auto& screen : std::views::reverse(scene->uiItemList))
      if (screen)
        for (auto& page : screen->object->Below<MUIItem>(false))
          if (page->takesBack) return page;
  return {};
}

void OnBackKey() {  // what lies on top goes first; on a journey there is nothing to leave
  if (PlaceControl::State == PLACE_STATE::OUT || ItemInfoControl::LeaveItemInfoUI()) return;
  if (const auto page = PageThatTakesBack()) return page->OnBack();
  SubSceneControl::Back();
}

CameraGesture GestureOfMode() {
  const SCENE_MODE mode = SubSceneControl::state.Current();
  if (mode == SCENE_MODE::MAP) return CameraGesture::MAP_PAN;
  const bool zooms = SubSceneControl::IsBaseMode(mode) && mode != SCENE_MODE::PVP;
  return zooms ? CameraGesture::ZOOM : CameraGesture::NONE;
}

void FollowMyCharacter() {
  const auto& rig = CameraControl::MainCameraSet;
  if (!rig || !rig->camera || PlaceControl::State == PLACE_STATE::OUT) return;  // who has left stands elsewhere
  const Lease<Mino> me = MinoControl::MyMino();
  const Ref<Object> target = me->CameraTarget;
  if (!rig->CurrentCameraMovingData()) {  // he has just landed, and the fight he left is out of sight
    target->SetPos(me->moveTrans->Pos());
    rig->CameraPivotTrans->SetPos(target->Pos() + rig->MapCameraPosition());
  }
  // A running sequence keeps hold of the camera and only learns its new target; otherwise the
  // BASIC mode starts on it at once.
  if (rig->IsSequncing())
    rig->target = target;
  else
    rig->SetCameraMovingMode("BASIC", target);
}

}

void SceneData::Show() {
  for (auto& item : Screens(uiItemList))
    if (item) item->Show();
}
void SceneData::Hide() {
  for (auto& item : Screens(uiItemList))
    if (item) item->Hide();
}
void SceneData::Clear() {
  // The list is emptied before the first Close, so code that runs on closing finds no screens
  // here, and a second Clear does nothing.
  for (auto& item : std::exchange(uiItemList, {}))
    if (item) item->Close();
}

void SubSceneControl::Init() {
  _mode = SCENE_MODE::NONE;
  _sceneDataStack.clear();
  ApplicationManager::EscapeEvent.Remove(&OnBackKey);
  ApplicationManager::EscapeEvent.Add(&OnBackKey);
  state.AddStateChangeHandler(&SubSceneControl::OnState);
  PresentationNeeds::cameraGesture = &GestureOfMode;
  DisappearAlertUI::IsWorldCovered = &SubSceneControl::IsWorldCovered;
  PresentationNeeds::isBaseMode = [] {
    const bool isInDuel = state.Current() == SCENE_MODE::PVP;     // it lasts a minute, and nobody waits
    const bool isThere = PlaceControl::State == PLACE_STATE::IN;  // a journey closes all that is open
    return IsBaseMode(state.Current()) && isThere && !isInDuel;
  };
}
void SubSceneControl::Dispose() {
  ApplicationManager::EscapeEvent.Remove(&OnBackKey);
  // Taken off before ClearStackAndMode, whose change to NONE would otherwise run OnState for a
  // place that is going away.
  state.RemoveStateChangeHandler(&SubSceneControl::OnState);
  ClearStackAndMode();
  targetState.SetState(SCENE_MODE::NONE);
  CurrentSceneData = nullptr;
  if (auto under = std::exchange(_goto, nullptr)) under->Dispose();
}
void SubSceneControl::Register(SCENE_MODE mode, Screens (*build)()) { builders[mode] = build; }

bool SubSceneControl::IsBaseMode(SCENE_MODE mode) {
  // The range test leans on the order of SCENE_MODE: a mode put between ISLAND and PVP becomes a
  // base mode.
  return (mode >= SCENE_MODE::ISLAND && mode <= SCENE_MODE::PVP) || mode == SCENE_MODE::GUILD ||
         mode == SCENE_MODE::EXPLORATION;
}
bool SubSceneControl::IsWorldCovered() {
  if (_mode == SCENE_MODE::GUILD) return bool(CurrentSceneData);  // else it is the hall
  // ShowScene moves _mode even to a mode that has no builder. Nothing opens then, so IsBuilt keeps
  // such a mode from counting as a cover.
  return IsBuilt(_mode) && !IsBaseMode(_mode) && _mode != SCENE_MODE::SPOT_EVENT;
}

// ---------------------------------------------------------------- modes

void SubSceneControl::ShowScene(SCENE_MODE mode, const std::string& sideMenu, bool hidePrevUI) {
  // The guild's hall and its screen share one mode, so a request for the screen looks like one for
  // what is already shown. With state at GUILD and no CurrentSceneData, _mode and state drop to
  // NONE, both equality tests below let GUILD through, and Open can build the screen.
  const bool isBareHall = mode == SCENE_MODE::GUILD && state.Current() == mode && !CurrentSceneData;
  if (isBareHall) {  // its screen may open
    _mode = SCENE_MODE::NONE;
    targetState.SetState(_mode);
    state.SetState(_mode);
  }
  if (mode == _mode) return SideMenuControl::ChangeSideMenu(mode, sideMenu);
  if (mode == SCENE_MODE::NONE) {
    _mode = mode;
    return state.SetState(mode);
  }
  // While GotoMainStart waits in ANIMATION, a request is dropped, not queued.
  if (state.Current() == SCENE_MODE::ANIMATION || mode == state.Current()) return;
  _mode = mode;
  targetState.SetState(mode);
  _hidePrevUI = hidePrevUI;
  if (IsBuilt(mode)) Open(mode, sideMenu);
}

bool SubSceneControl::IsBuilt(SCENE_MODE mode) {
  return builders.Has(mode) || IsBaseMode(mode) || mode == SCENE_MODE::RECORD_PLAY || mode == SCENE_MODE::HIDE_ALL;
}

void SubSceneControl::Open(SCENE_MODE mode, const std::string& sideMenu) {
  if (mode == SCENE_MODE::RECORD_PLAY) return state.SetState(mode);
  const auto* build = builders.Find(mode);
  // A base mode without a builder is the bare world, so GotoMain closes the open scenes instead of
  // stacking a new one.
  if (!build && IsBaseMode(mode)) return GotoMain(mode);
  // The builder runs for EXPLORATION_END as well, but the screens it returns go into no SceneData,
  // so the current scene and the stack stay as they are.
  Screens screens = build ? (*build)() : Screens();
  if (mode == SCENE_MODE::EXPLORATION_END) return state.SetState(mode);  // over what is shown
  // A spot without a screen leaves the world as it is: an empty mode would only hide it.
  if (mode == SCENE_MODE::SPOT_EVENT && screens.empty()) {
    // ShowScene has already moved _mode to SPOT_EVENT. Left so, the next spot would count as the
    // mode in view and only change the side menu.
    _mode = state.Current();
    return targetState.SetState(_mode);
  }
  if (IsBaseMode(mode)) FollowMyCharacter();  // a guild's place opens with a screen of its own
  const bool hidePrevUI = _hidePrevUI || mode == SCENE_MODE::HIDE_ALL;
  PushCurrentSceneAndCreateNewScene(mode, sideMenu, hidePrevUI, std::move(screens));
}

void SubSceneControl::ShowSceneInvoke(const std::string& modeString) {
  auto mode = ValueNamed<SCENE_MODE>(modeString);
  if (!mode) throw Error("no screen mode " + modeString);
  ShowScene(*mode);
}

void SubSceneControl::ShowBaseScene(bool isClearStack) {
  MUIManager::CloseAllPopup();
  if (isClearStack) ClearStackAndMode();
  // The guild's own screen comes with the join alone.
  if (baseMode != SCENE_MODE::GUILD) return ShowScene(baseMode);
  // ShowScene would build the guild's screen if it has a builder, so the hall is reached through
  // GotoMain directly, with the tests for a repeat and a running change made here.
  if (_mode == baseMode || state.Current() == SCENE_MODE::ANIMATION) return;
  _mode = baseMode;
  targetState.SetState(baseMode);
  GotoMain(baseMode);
}

void SubSceneControl::SetBaseModeAndShow(SCENE_MODE mode) {
  baseMode = mode;
  ShowScene(mode);
}

void SubSceneControl::Leave() {
  // Stopped first, since a waiting GotoMainStart would still set its mode after the place is gone.
  if (auto under = std::exchange(_goto, nullptr)) under->Dispose();
  PopAllScene(false);
  _mode = SCENE_MODE::NONE;
  state.SetState(SCENE_MODE::NONE);
}

void SubSceneControl::OnState(const SCENE_MODE& mode) {
  PresentationNeeds::onScreenMode();
  // ANIMATION is only a step between two modes, so the billboards and the side menu keep their
  // last setting until the next mode comes.
  if (mode == SCENE_MODE::ANIMATION) return;
  const bool isRecord = mode == SCENE_MODE::RECORD_PLAY;
  MBillboardManager::ShowBillboard(isRecord ? "EXPLORATION" : std::string(NameOf(mode)));
  if (mode == SCENE_MODE::NONE) return;
  const bool isBareHall = mode == SCENE_MODE::GUILD && !CurrentSceneData;  // the entries are of the guild's screen
  SideMenuControl::ShowSideMenu(isBareHall ? SCENE_MODE::NONE : mode,
                                CurrentSceneData && !isRecord ? CurrentSceneData->sideMenu : "");
}

// ---------------------------------------------------------------- the stack

void SubSceneControl::PushCurrentScene(bool hideUI) {
  if (!CurrentSceneData) return;
  if (hideUI) CurrentSceneData->Hide();
  // Remembers the entry chosen in the side menu, so that OnState can select it again when this
  // scene is uncovered. An empty key leaves the old entry in place.
  if (auto selected = SideMenuControl::SelectedKey(); !selected.empty()) CurrentSceneData->sideMenu = selected;
  _sceneDataStack.push_back(std::exchange(CurrentSceneData, nullptr));
}

void SubSceneControl::PushCurrentSceneAndCreateNewScene(SCENE_MODE mode, const std::string& sideMenu, bool hidePrevUI,
                                                        Screens screens) {
  PushCurrentScene(hidePrevUI);
  // Has to be in place before SetState, because OnState takes the side menu's entry from
  // CurrentSceneData.
  CurrentSceneData = Make<SceneData>(mode, sideMenu, std::move(screens));
  state.SetState(mode);
}

void SubSceneControl::AddUIItemToCurrentSceneData(const Screens& screens) {
  for (auto& screen : screens) CurrentSceneData->uiItemList.push_back(screen);
}

// Closes the current scene and uncovers the one below. With CHARACTER_CUSTOM opened over SETTING,
// the stack holds SETTING, which is shown again and becomes current, with _mode, targetState and
// state following it. A second call finds the stack empty and goes to GotoMain with baseMode.
void SubSceneControl::PopSceneData() {
  if (auto closed = std::exchange(CurrentSceneData, nullptr)) closed->Clear();
  if (!_sceneDataStack.empty()) {
    Ptr<SceneData> below = _sceneDataStack.back();
    _sceneDataStack.pop_back();
    below->Show();
    if (below->mode != SCENE_MODE::NONE) {
      CurrentSceneData = below;
      _mode = below->mode;
      targetState.SetState(_mode);
      return state.SetState(_mode);
    }
  }
  _mode = baseMode;
  targetState.SetState(baseMode);
  GotoMain(baseMode);
}

// A current scene of this mode closes by the full pop. A covered one is cut out of the stack and
// closed without a change of mode. Only the oldest of that mode goes, and a mode that isn't found
// changes nothing.
void SubSceneControl::PopSceneData(SCENE_MODE mode) {
  if (CurrentSceneData && CurrentSceneData->mode == mode) return PopSceneData();
  for (size_t i = 0; i < _sceneDataStack.size(); ++i) {
    if (_sceneDataStack[i]->mode != mode) continue;
    Ptr<SceneData> closed = _sceneDataStack[i];
    _sceneDataStack.erase(_sceneDataStack.begin() + static_cast<int>(i));
    return closed->Clear();
  }
}

void SubSceneControl::PopAllScene(bool isSetBaseMode) {
  if (auto closed = std::exchange(CurrentSceneData, nullptr)) closed->Clear();
  for (auto& covered : std::exchange(_sceneDataStack, {})) covered->Clear();
  if (!isSetBaseMode) return;
  _mode = baseMode;
  targetState.SetState(baseMode);
  state.SetState(SCENE_MODE::ANIMATION);  // a guild's page has the mode of its hall, which would hear of no change
  state.SetState(baseMode);
}

void SubSceneControl::ClearStackAndMode() {
  for (auto& covered : std::exchange(_sceneDataStack, {})) covered->Clear();
  ShowScene(SCENE_MODE::NONE);
}

// ---------------------------------------------------------------- back to the world

void SubSceneControl::GotoMain(SCENE_MODE mode) {
  // A new return replaces a waiting one; otherwise both would set their mode at the end, and the
  // later would win.
  if (auto under = std::exchange(_goto, nullptr)) under->Dispose();
  _goto = MCoroutiner::StartCoroutine(GotoMainStart(mode));
}

Steps SubSceneControl::GotoMainStart(SCENE_MODE mode) {
  PopAllScene(false);
  FollowMyCharacter();
  // Passing through ANIMATION makes ShowScene refuse new screens until the routine goes on, and it
  // makes the last SetState a real change even if the same mode was shown before.
  state.SetState(SCENE_MODE::ANIMATION);
  co_yield nullptr;
  state.SetState(mode);
}

void SubSceneControl::Back() {
  switch (state.Current()) {
    case SCENE_MODE::NICKNAME:
      // Before tutorial step 1 the press is used up here and the screen stays open.
      if (WorldNeeds::tutorialStep() >= 1) PopSceneData();
      return;
    case SCENE_MODE::CHARACTER_CUSTOM:
      if (WorldNeeds::tutorialStep() > 2) PopSceneData();
      return;
    case SCENE_MODE::SPOT_EVENT:
      TargetControl::SetCurrentSpotAndEvent("", "");
      return ShowBaseScene(true);
    case SCENE_MODE::OPEN:
      return MUIManager::ShowConfirm(MLocaleManager::Get("QUIT"), MLocaleManager::Get("QUIT_D"),
                                     &ApplicationManager::Quit, {});
    default:
      return PopSceneData();
  }
}
