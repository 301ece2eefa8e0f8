// What scripted scenes are made of: camera moves, calls, and waits for the player. A line each:
//   0:   InvokePlayableAsset invokeDataList=PresentationControl.PlayWorldCameraTarget(teleport_down)
//   0.5: CameraPlayableAsset key=FOCUS length=1 targetType=MY_CHARACTER pauseWithPlay=true completeAction=RESUME
//   1.6: InteractionPlayableAsset type=TALK talkKey=WELCOME
#pragma once
#include "engine/movement/timeline.h"
#include "game/game.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/ui/guide_control.h"

constexpr const char* MY_CHARACTER_KEY = "MY_MINO";  // of the player's own character among the registered objects

ENUM(CAMERA_CLIP_MODE, SINGLE, SEQUENCE)
ENUM(COMPLETE_ACTION, NONE, PAUSE, RESUME)
ENUM(CLIP_TARGET, NAME, OBJECT, MY_CHARACTER)
ENUM(INVOKE_CONDITION, NONE, INCLUDE, EXCLUDE)
ENUM(INTERACTION_TYPE, NONE = 0, TALK = 10, STEP = 20, INFO = 30, GUIDE = 40, GUIDE_OBJECT = 41, GUIDE_DRAG = 42,
     SUB_SCENE = 50, MAP_STATE = 60, TIMELINE_EVENT = 70, ZERO_POPUP = 80, MAIN_ZERO_POPUP = 90)

struct CameraPlayableAsset : Cue {  // a camera mode, or a sequence of them
  std::string key;
  CAMERA_CLIP_MODE mode = CAMERA_CLIP_MODE::SINGLE;
  bool pauseWithPlay = false;  // the scene waits at the clip's end until the camera has arrived
  COMPLETE_ACTION completeAction = COMPLETE_ACTION::NONE;
  CLIP_TARGET targetType = CLIP_TARGET::NAME;
  std::string targetName;  // of an object of the scene, or a registered one's key
  FIELDS(CameraPlayableAsset, Cue, key, mode, pauseWithPlay, completeAction, targetType, targetName)
  void Begin(Timeline&) override;
  void Finish(Timeline&, bool reachedEnd) override;

 private:
  struct Journey;
  Ref<Object> Target() const;
  void Arrived(), Replaced();
  Ref<Timeline> timeline;
  bool moveCompleted = false, holds = false;
};

struct InvokePlayableAsset : Cue {  // calls methods by name, as the server does
  INVOKE_CONDITION condition = INVOKE_CONDITION::NONE;
  std::string gameState;             // that the server must have set, or must not
  List<std::string> invokeDataList;  // Class.Method(values), or key:Class.Method(values) of a registered object
  FIELDS(InvokePlayableAsset, Cue, condition, gameState, invokeDataList)
  void Begin(Timeline&) override;
};

struct InteractionPlayableAsset : Cue {  // the scene waits until the player has done something
  INTERACTION_TYPE type = INTERACTION_TYPE::NONE;
  std::string talkKey, infoKey, guideKey, tip, timelineEvent;
  List<std::string> mapStateCondition;  // MUST or ANY; with none the clip waits for nothing, else for any change
  float delay = 0, step = 0;
  GUIDE_DRAG drag = GUIDE_DRAG::UP;
  Event<> guideEvent;
  SCENE_MODE scene = SCENE_MODE::NONE;
  FIELDS(InteractionPlayableAsset, Cue, type, talkKey, infoKey, guideKey, tip, timelineEvent, mapStateCondition, delay,
         step, drag, guideEvent, scene)
  void Begin(Timeline&) override;
  void Finish(Timeline&, bool reachedEnd) override;

 private:
  Steps Wait(Ref<Timeline>);
  bool IsReleased(), ShowGuide();
  void Forget();
  void Done() { isDone = true; }
  void OnTimelineEvent(const std::string&);
  bool isShown = false, isDone = false;
  Ptr<MCoroutine> wait;
};

struct TimelineNeeds {  // what scenes ask of rooms that own it. Whoever does enters it when his control begins
  static bool (*showTalk)(const std::string& key, Callback<> onEnd);  // false: another talk is open
};
