// Hides the game while it goes on by itself, in silence, and counts what that brings.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/sub_scene_control.h"

struct SleepUI : MUIItem {
  Ref<M::Text> tf_inven, tf_time, tf_exp, tf_gold;
  int64_t startTime = 0, startExp = 0, startGold = 0;

  static SubSceneControl::Screens Open();
  void SetData(), TimeHandler();
  void StopSleep() { SubSceneControl::Back(); }
  void OnBack() override {}  // a pocket may press it
  void Activated() override, Deactivated() override;
  FIELDS(SleepUI, MUIItem, tf_inven, tf_time, tf_exp, tf_gold)
  METHODS(SleepUI, StopSleep)
};
