// The screen modes of a place: the world in its base mode, and full screens on a stack over it.
#pragma once
#include "game/ui/scenes/scene_mode.h"
#include "lib/core/routines/routine.h"
#include "lib/core/state.h"
#include "lib/ui/mui_item.h"

struct SceneData : Counted {  // one mode with its screens
  using Screens = List<Lease<MUIItem>>;
  SCENE_MODE mode = SCENE_MODE::NONE;
  std::string sideMenu;  // the entry to select; empty: none
  Screens uiItemList;
  SceneData(SCENE_MODE mode, std::string sideMenu, Screens screens)
      : mode(mode), sideMenu(std::move(sideMenu)), uiItemList(std::move(screens)) {}
  void Show(), Hide(), Clear();
};

class SubSceneControl {
 public:
  using Screens = SceneData::Screens;
  static MState<SCENE_MODE> state, targetState;  // the shown mode; the one being opened, which leads
  static Ptr<SceneData> CurrentSceneData;

  static void Init(), Dispose();

  // Who owns a mode's screens says how to build them, when his control begins. A mode without it opens nothing, and
  // leaves the world alone on the screen.
  static void Register(SCENE_MODE, Screens (*build)());

  static void ShowScene(SCENE_MODE mode, const std::string& sideMenu = {}, bool hidePrevUI = true);
  static void ShowSceneInvoke(const std::string& modeString);
  static void ShowBaseScene(bool isClearStack);
  static void SetBaseModeAndShow(SCENE_MODE);
  static void Back();
  static void PopSceneData(), PopSceneData(SCENE_MODE);
  static void PopAllScene(bool isSetBaseMode), ClearStackAndMode(), PushCurrentScene(bool hideUI);
  static void PushCurrentSceneAndCreateNewScene(SCENE_MODE mode, const std::string& sideMenu, bool hidePrevUI,
                                                Screens screens);
  static void AddUIItemToCurrentSceneData(const Screens&);
  static void Leave();  // the place's scene is gone: whatever mode comes next counts as new

  static bool IsBaseMode(SCENE_MODE), IsBuilt(SCENE_MODE);
  static bool IsWorldCovered();  // by a full screen: what happens behind it isn't seen
  static SCENE_MODE BaseMode() { return baseMode; }
  static SCENE_MODE CurrentMode() { return _mode; }
  METHODS(SubSceneControl, ShowBaseScene, ShowSceneInvoke, Back)

 private:
  static void Open(SCENE_MODE, const std::string& sideMenu), GotoMain(SCENE_MODE);
  static Steps GotoMainStart(SCENE_MODE);
  static void OnState(const SCENE_MODE&);
  static SCENE_MODE baseMode, _mode;
  static bool _hidePrevUI;
  static List<Ptr<SceneData>> _sceneDataStack;  // covered scenes, the newest last
  static Ptr<MCoroutine> _goto;
};
