/*
 * Moves my character on this device first and reports the walk to the server afterwards. Each
 * Simulate drops a finished goal, then reads the stick if the character is free to act. The stick
 * sets a path a short way ahead and reports it at limited intervals, while MoveTo sets a path to a
 * point and reports it at once. The stick and the goal are shared with MinoControl.
 */
#include "game/character/control/ai_my.h"

#include <glm/geometric.hpp>

#include "engine/app/object.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/config/hero.h"
#include "game/world/maps/map_control.h"
#include "lib/core/time_control.h"
#include "lib/net/request.h"

namespace {

constexpr float near = 0.1f;  // a goal that has moved less is the same

void Tell(const char* address, const List<float>& points) {
  Ask(address, points)->SetShowLoadingUI(false)->SetRequestType(BridgeEventType::REC)->Send();
}

}

void AIMy::SetData(CharacterData& data) {
  AIBase::SetData(data);
  SetScale(data.scale);
}

void AIMy::Simulate() {
  AIBase::Simulate();
  if (!characterData || !characterData->trans) return;
  const SIMULATE_STATE state = characterData->State().Current();
  if (state == SIMULATE_STATE::DEAD) return void(MinoControl::goal = {});
  // Before the early exits below, so a goal also ends while he is stunned or busy.
  ForgetGoal();
  const bool isFree =
      state == SIMULATE_STATE::WAIT_FOR_ACTION || TimeControl::ServerUTCTime() >= characterData->actionTime;
  const bool isStunned = ExplorationStateControl::IsState(*characterData, ExplorationStateControl::STUN);
  if (isFree && !isStunned && !MinoControl::MyMino()->IsCorrected()) ApplyJoystic();
}

void AIMy::ForgetGoal() {  // he is there, or nothing takes him there any more
  constexpr int64_t patience = 1000;
  auto& goal = MinoControl::goal;
  // With actionTime 5000 and no path, the goal holds until 6000: a move that waits for the end of
  // a blow has time to begin.
  const bool isLost =
      characterData->paths.empty() && TimeControl::ServerUTCTime() > characterData->actionTime + patience;
  if (goal && (isLost || SimulateControl::DistanceXZ(characterData->Pos(), *goal) <= near)) goal = {};
}

void AIMy::ApplyJoystic() {
  const auto& stick = MinoControl::stick;
  const bool isPressed = stick && !_prevJoystickActive;
  // Noted before the return, or letting go would be missed and the next press not seen as new.
  _prevJoystickActive = bool(stick);
  if (!stick) return;
  MinoControl::goal = {};
  MoveDirection(*stick);
  if (characterData->State().Current() == SIMULATE_STATE::WAIT_FOR_ACTION) {  // a step breaks the cast, once
    MinoControl::MyMino()->CastStop();
    characterData->State().SetState(SIMULATE_STATE::NONE);
  }
  const int64_t now = TimeControl::ServerUTCTime();
  const int64_t left = _nextMoveSyncMinTime - now;  // more than there can be, when the clock was set back
  // A fresh press is reported at once; a held stick only when the interval has run out. A
  // remainder longer than the interval can't be real and is ignored.
  if (!isPressed && left > 0 && left <= ConfigManager::MOVE_SYNC_MIN_TIME) return;
  _nextMoveSyncMinTime = now + ConfigManager::MOVE_SYNC_MIN_TIME;  // first: nothing may go out
  MoveSync(false);
}

void AIMy::MoveDirection(Vec2 direction) {
  const float length = glm::length(direction);
  // Only the direction counts: a stick tilted halfway leads as far as a full one. Near zero there
  // is nothing to divide by.
  if (length > 1e-5f) direction /= length;
  const Vec3 here = characterData->trans->Pos();
  const Vec2 way = direction * (characterData->GetMove() * ConfigManager::MOVE_SYNC);
  Vec3 target = here + Vec3(way.x, 0, way.y);
  MapControl::ChangeMapInnerPosition(target);
  // A stop or a skill has emptied the path: the same direction walks again.
  const bool mustStart = characterData->paths.empty() && SimulateControl::DistanceXZ(here, target) > near;
  // The path is left alone while the target has hardly moved, unless he stands still and has
  // somewhere to go.
  if (!mustStart && SimulateControl::DistanceXZ(_lastMoveDirTarget, target) <= near) return;
  _lastMoveDirTarget = target;
  characterData->SetPath({target});
}

void AIMy::MoveTo(Vec3 target, bool isTargetClear) {
  characterData->SetPath({target});
  MoveSync(isTargetClear);
}

void AIMy::MoveSync(bool isTargetClear) {
  if (characterData->paths.empty()) return;
  const Vec3 here = characterData->Pos();
  // Flat pairs of x and z, his own place first: from (1, 2) to (5, 6) gives 1, 2, 5, 6.
  List<float> points{here.x, here.z};
  for (const Vec3& point : characterData->paths) points.insert(points.end(), {point.x, point.z});
  Tell(isTargetClear ? "Mino.MT" : "Mino.M", points);
}
void AIMy::MoveStopWithSync() {
  const Vec3 here = characterData->Pos();
  Tell("Mino.S", {here.x, here.z});
}
