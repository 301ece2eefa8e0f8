/*
 * Turns drags on the map into MinoControl::stick, a direction no longer than 1. It listens to the
 * gesture of the current map container, and only in modes where one walks. FollowGesture takes
 * hold of that gesture and Clear(true) lets go of it, so the two must stay in pairs. A lost page,
 * map or display stops my character, too.
 */
#include "game/display/joystick_ui.h"

#include <glm/geometric.hpp>

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/maps/map_container.h"
#include "game/world/maps/map_control.h"

namespace {

bool IsWalkingMode(SCENE_MODE mode) { return SubSceneControl::IsBaseMode(mode) && mode != SCENE_MODE::PVP; }

}

void JoystickUI::OnMapContainer() {
  // The old map's gesture has to go first, as FollowGesture does nothing while it still holds one.
  Clear(true);
  FollowGesture();
}

void JoystickUI::Activated() {
  MUIItem::Activated();
  backgroundGO->SetActive(false);
  SubSceneControl::state.AddStateChangeHandler({this, &JoystickUI::SubSceneStateChangeHandler});
  MapControl::OnMapContainerChange.Add({this, &JoystickUI::OnMapContainer});
  FollowGesture();
}
void JoystickUI::Deactivated() {
  SubSceneControl::state.RemoveStateChangeHandler({this, &JoystickUI::SubSceneStateChangeHandler});
  MapControl::OnMapContainerChange.Remove({this, &JoystickUI::OnMapContainer});
  MUIItem::Deactivated();
  Clear(true);
}

void JoystickUI::SubSceneStateChangeHandler(const SCENE_MODE& mode) {
  if (IsWalkingMode(mode))
    FollowGesture();
  else
    Clear(true);
}

void JoystickUI::FollowGesture() {
  const auto map = MapControl::CurrentMapContainer();
  // Holding a gesture already ends it here, so the handlers aren't added twice when several events
  // call this.
  if (gesture || !map || !map->screenTransformGesture || !IsWalkingMode(SubSceneControl::state.Current())) return;
  gesture = map->screenTransformGesture;
  gesture->onStart.Add({this, &JoystickUI::DragStarted});
  gesture->onChange.Add({this, &JoystickUI::Dragged});
  gesture->onEnd.Add({this, &JoystickUI::DragCompleted});
}

// With false only the stick is put away and the gesture is still heard, as at the end of a drag.
void JoystickUI::Clear(bool clearWithGesture) {
  // Worked out before the flags are reset below. It also needs my data, because this can run when
  // there is no character.
  const bool stops = clearWithGesture && isDragged && MinoControl::MyMinoData();
  if (auto heard = clearWithGesture ? std::exchange(gesture, {}) : nullptr) {
    heard->onStart.Remove({this, &JoystickUI::DragStarted});
    heard->onChange.Remove({this, &JoystickUI::Dragged});
    heard->onEnd.Remove({this, &JoystickUI::DragCompleted});
  }
  if (isActive) MinoControl::stick = {};
  isActive = isDragged = false;
  backgroundGO->SetActive(false);
  handle->pos = Vec2(0);
  if (stops) MinoControl::MyMino()->StopWithSync();  // nobody will hear the thumb leave the stick
}

void JoystickUI::DragStarted(const Pinch::Step& step) {  // a quick thumb is far from where it came down by now
  backgroundTrans->pos = Ui::ToLocal(*RectTrans(), step.before[0]);
  isActive = isDragged = true;
  backgroundGO->SetActive(true);
  Dragged(step);
}
void JoystickUI::Dragged(const Pinch::Step& step) {
  if (step.count > 1) {  // two fingers are for the camera, until the next drag
    // isDragged stays true, so when one finger is left the drag goes on without a stick and
    // doesn't start anew.
    isActive = false;
    MinoControl::stick = {};
    return backgroundGO->SetActive(false);
  }
  if (!isDragged) return DragStarted(step);  // a page has come and gone beneath the thumb
  if (!isActive) return;
  // With a radius of 100, a thumb 50 to the right gives .5. At 150 it would be 1.5 and is cut to
  // 1, so the handle stays on the rim.
  Vec2 input = (Ui::ToLocal(*RectTrans(), step.pos) - backgroundTrans->pos) / radius;
  if (glm::length(input) > 1) input = glm::normalize(input);
  MinoControl::stick = input;
  handle->pos = input * radius;
}
void JoystickUI::DragCompleted(const Pinch::Step&) {
  Clear(false);
  MinoControl::MyMino()->StopWithSync();
}
