// The stick that shows up wherever the thumb lands on the map.
#pragma once
#include "engine/ui/input.h"
#include "game/game.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/ui/mui_item.h"

class JoystickUI : public MUIItem {
 public:
  float radius = 100;
  Ref<Object> backgroundGO;
  Ref<Rect> backgroundTrans, handle;

  void Clear(bool clearWithGesture);
  void Activated() override, Deactivated() override;
  FIELDS(JoystickUI, MUIItem, radius, backgroundGO, backgroundTrans, handle)

 private:
  void SubSceneStateChangeHandler(const SCENE_MODE&);
  void OnMapContainer(), FollowGesture();
  void DragStarted(const Pinch::Step&), Dragged(const Pinch::Step&), DragCompleted(const Pinch::Step&);
  Ref<Pinch> gesture;      // whose drags are heard
  bool isActive = false;   // the stick is held
  bool isDragged = false;  // a thumb is on the map, perhaps with another finger, which ends the stick
};
