// A model that hovers: it bobs and turns, changes its looks now and then, and shows what it is told to be.
#pragma once
#include "engine/app/tween.h"
#include "engine/picture/models/figure.h"
#include "game/game.h"
#include "lib/core/routines/routine.h"
#include "lib/core/state.h"

class VantorManager : public Component {
 public:
  enum STATE { RUIN, IDLE, ACTIVE, SPECIAL };
  static constexpr const char* MODEL_NAME = "VANTOR";  // presentations find it by this name
  Ref<Figure> meshRenderer;
  Ref<Object> hoverTransform;
  float hoverDeltaY = 0.5f, hoverPosDuration = 2, hoverRorateDuration = 8;  // height to hover to; one way; one turn
  List<Color> idleMaterialList, activeMaterialList, specialMaterialList;    // of its shine: a look is a colour
  bool isMotion = true;
  float motionDurationMin = 3, motionDurationMax = 6;  // between two looks
  bool isPresentation = false;                         // a copy inside a presentation: not to be found
  MState<STATE> State{IDLE};

  void SetState(STATE, float duration = 0);  // then IDLE again; 0: it stays
  Steps MotionStart();
  void Created() override, Activated() override, Deactivated() override;
  FIELDS(VantorManager, Component, meshRenderer, hoverTransform, hoverDeltaY, hoverPosDuration, hoverRorateDuration,
         idleMaterialList, activeMaterialList, specialMaterialList, isMotion, motionDurationMin, motionDurationMax,
         isPresentation)

 private:
  void OnState(const STATE&), Look(const List<Color>&);
  Ptr<MCoroutine> stateWait, motion;
  Ptr<Tween> rising, turning;
};
