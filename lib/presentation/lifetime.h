// Small components of templates: who ends when, who hears, who keeps its place at hand.
#pragma once
#include "engine/sound/sound.h"
#include "lib/ui/mui_item.h"

namespace M {

struct MDestroyer : Component {
  enum DestroyType : int {
    DONT_DESTROY = 0,
    TIME_DESTROY = 1,
    ON_ENABLE = 2,
    ON_DISABLE = 3,
    ON_ENABLE_TIME_CLOSE = 4,
    ON_ENABLE_TIME_DISABLE = 10
  } type = DONT_DESTROY;
  float value = 0;  // seconds
  enum TRANSITION : int { NONE, ALPHA, SCALE } transition = NONE;
  float duration = 0;
  NAMES(DestroyType, DONT_DESTROY, TIME_DESTROY, ON_ENABLE, ON_DISABLE, ON_ENABLE_TIME_CLOSE, ON_ENABLE_TIME_DISABLE)
  NAMES(TRANSITION, NONE, ALPHA, SCALE)
  FIELDS(MDestroyer, Component, type, value, transition, duration)

  void Created() override;
  void Activated() override;
  void Deactivated() override;

 private:
  void CloseTransitionStart();
};

struct AudioActivator : Component {  // while it is active, its object hears instead of the main camera
  Ref<Listener> audioListener;
  void Created() override;
  void Activated() override;
  void Deactivated() override;
  FIELDS(AudioActivator, Component)

 private:
  static void SetCameraHears(bool);
};

struct MCacheObject : Component {
  Ref<Object> trans, go;
  void Created() override { trans = go = object; }
  FIELDS(MCacheObject, Component)
};

}
