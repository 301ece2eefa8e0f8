/*
 * Moves a rig from one named mode to the next and keeps it in motion there. Switch is the centre:
 * it finds the row, stops what ran before, saves the placement if asked, starts the tweens through
 * Glide and then the timers. MoveEnded reopens gestures and reports the arrival; StartTracking
 * lets FixedStep follow or orbit. Goals come from the recorded target, so Record has to run before
 * Switch. Sequences go through Switch as well, while sway and shake work on nodes below the pivot
 * and leave its path alone.
 */
#include "lib/presentation/camera/camera_set.h"

#include "engine/app/app.h"
#include "lib/core/util/transform.h"
#include "lib/presentation/camera/camera_control.h"

namespace M {

using enum CAMERA_STATE;

namespace {

const CameraMovingSettings& Settings() { return *CameraControl::cameraMovingSettings(); }

template <class T> Ptr<T> Row(const Dict<std::string, Ptr<T>>& rows, const std::string& name) {
  auto* found = rows.Find(name);
  return found ? *found : nullptr;
}
void Kill(Ptr<Tween>& tween) {
  // The field is emptied before the kill, so code that the kill sets off finds no tween here to
  // kill again.
  if (auto running = std::exchange(tween, nullptr)) running->Kill();
}
void End(Ptr<MCoroutine>& routine) {
  if (auto running = std::exchange(routine, nullptr)) running->Dispose();
}

}

void CameraSet::SetCameraMoving(Ref<ICameraMoving> moving) {
  _cameraMoving = moving;
  CameraPivotTrans = moving->PivotTrans();
  NoiseTrans = moving->NoiseTrans();
  CameraPitchTrans = moving->PitchTrans();
  CameraTrans = moving->CameraTrans();
  camera = moving->Camera();
  target = nullptr;
  // Saved placements belong to the rig before and would send the new one to places it never held.
  savedCameraMovingDataDic.clear();
  state.SetState(NONE);
}

Ptr<CameraMovingSetData> CameraSet::SetCameraMovingSet(const std::string& id) {
  auto found = Row(Settings().cameraMovingSetDataDic, id);
  // An unknown id leaves the present limits in force.
  if (found) _cameraMovingSetData = found;
  return found;
}

// ---------------------------------------------------------------- modes

void CameraSet::Record(Vec3 position, Vec3 rotation) {
  _targetPosition = position;
  _targetRotation = rotation;
}
void CameraSet::Record(Ref<Object> targetTrans) {
  target = targetTrans;
  // Without a target the place and rotation recorded last stay valid. A sequence that was started
  // with a bare position relies on this, as its steps record an empty target.
  if (target) Record(target->Pos(), Angles(target->Turn()));
}

void CameraSet::SetCameraMovingMode(const std::string& mode, Vec3 targetPos, Vec3 targetRot, Callback<> OnComplete,
                                    bool isSaveCurrentMode) {
  // Cleared so that a following mode does not run after the object of an earlier switch.
  target = nullptr;
  Record(targetPos, targetRot);
  Switch(mode, std::move(OnComplete), isSaveCurrentMode);
}
void CameraSet::SetCameraMovingMode(const std::string& mode, Ref<Object> targetTrans, Callback<> OnComplete,
                                    bool isSaveCurrentMode) {
  Record(targetTrans);
  Switch(mode, std::move(OnComplete), isSaveCurrentMode);
}
void CameraSet::SetCameraMovingMode(const Ptr<CameraModeSaveData>& saved) {
  if (saved->target)
    SetCameraMovingMode(saved->mode, saved->target, {}, true);
  else
    SetCameraMovingMode(saved->mode, saved->targetPosition, saved->targetRotation, {}, true);
}

void CameraSet::Switch(const std::string& mode, Callback<> OnComplete, bool isSaveCurrentMode, bool isSequenceStep) {
  const auto row = Row(Settings().cameraMovingDataDic, mode);
  // An unknown mode counts as finished at once and leaves the present one running. A caller that
  // waits for the end is therefore not left hanging.
  if (!row || !_cameraMoving) return OnComplete();
  if (!isSequenceStep) End(_sequence);  // somebody else has taken the camera over
  // Before the save, so that the placement is measured at rest and without the offset of a shake.
  ClearAllTween();
  // Has to come before the name changes: going from "A" to "B", the placement is filed under "A".
  if (isSaveCurrentMode) SaveCameraModeAndSetting();
  _curretnCameraMovingSetting = mode;
  _currentCameraMovingData = row;
  _cameraMoving->GestureEnable = false;
  // Looked up after the save, so a switch from a mode to itself can find the placement taken just
  // now.
  const auto saved = Row(savedCameraMovingDataDic, mode);
  state.SetState(row->state);
  Glide(*row, saved ? *saved : *row);

  // Set after ClearAllTween, which drops the callback of the mode before.
  _onComplete = std::move(OnComplete);
  _moveTimer = Make<MCoroutineTime>(row->duration)->OnComplete({this, &CameraSet::MoveEnded});
  // Both timers run side by side. With a duration of 2 and a tracking delay of 0.5, the pivot's
  // glide gives way to tracking at 0.5, while completion is still reported at 2.
  if (row->IsTRACKING() || row->state == ORBIT_TARGET)
    _trackingTimer = Make<MCoroutineTime>(row->trackingDelay)->OnComplete({this, &CameraSet::StartTracking});
  // The local copy holds the timer while Start runs, even if the field is emptied meanwhile.
  if (auto timer = _trackingTimer) timer->Start();
  if (auto timer = _moveTimer) timer->Start();  // last: its end may switch again
}

Vec3 CameraSet::PivotPlace(const CameraMovingData& row, const CameraMovingData& placement) const {
  switch (row.state) {
    case LOAD_AND_GESTURE:
      return placement.cameraPos;
    case NONE:
    case MOVE:
    case MOVE_AND_GESTURE:
    case FOLLOW_TARGET_WITH_MAP:
      // Here the row names the place itself and the target does not count. FOLLOW_TARGET_WITH_MAP
      // glides there first and asks the rig for a place once it tracks.
      return row.cameraPos;
    case MOVE_TO_TARGET_FRONT:
    case ORBIT_TARGET:
      // The offset turns with the target: a target at (10,0,0) turned by 90 degrees about y and an
      // offset of (0,0,5) give (15,0,0), where the default case gives (10,0,5).
      return MUtil3D::RotatePointAroundPivot(_targetPosition + row.cameraPos, _targetPosition, _targetRotation);
    default:
      return _targetPosition + row.cameraPos;
  }
}

Vec3 CameraSet::PivotRotation(const CameraMovingData& row, const CameraMovingData& placement) const {
  switch (row.state) {
    case LOAD_AND_GESTURE:
      return placement.cameraRotation;
    case MOVE_AND_ROTATE_TO_TARGET:
      return _targetRotation + row.cameraRotation;
    case MOVE_TO_TARGET_FRONT:
    case ORBIT_TARGET: {
      const Vec3 toTarget = _targetPosition - row.cameraPos;  // a place among angles: a degree at most, and meant so
      const float length = glm::length(toTarget);
      return _targetRotation + row.cameraRotation + (length < 0.00001f ? Vec3(0) : toTarget / length);
    }
    default:
      return row.cameraRotation;
  }
}

void CameraSet::Glide(const CameraMovingData& row, const CameraMovingData& placement) {
  const Motion motion{.seconds = row.duration, .ease = Ease::inOutQuad};
  // LOAD_AND_GESTURE alone returns to the saved placement. The property bits are still read from
  // the row, because a saved placement leaves its own at 0.
  const auto& from = row.state == LOAD_AND_GESTURE ? placement : row;
  if (row.property & CAMERA_TRANS) {
    const Vec3 place = PivotPlace(row, placement);
    const bool isLocal = row.state == MOVE_TO_TARGET_LOCAL;
    _cameraMoveTween = isLocal ? LocalMoveTo(CameraPivotTrans, place, motion) : MoveTo(CameraPivotTrans, place, motion);
    // Panning counts from this value, so it gets the end of the glide; otherwise the first gesture
    // would start from the place before the switch.
    if (row.IsOneOf({MOVE_TO_TARGET_AND_GESTURE, MOVE_AND_GESTURE, LOAD_AND_GESTURE}))
      _cameraMoving->PivotPositionTarget = place;
  }
  if (row.IsROTATION())
    _cameraRotateTween = TurnTo(CameraPivotTrans, PivotRotation(row, placement), Spin(row.rotateMode), motion);
  if (row.IsPITCH()) _cameraPitchTween = LocalTurnTo(CameraPitchTrans, {from.pitch, 0, 0}, Spin::Shortest, motion);
  if (row.IsZOOM())
    _cameraZoomTween = Play(
        CameraTrans,
        [trans = CameraTrans, zoom = from.zoom, start = std::optional<float>()](float share) mutable {
          // Read afresh at each step and written back with a new z, so a shake can move x and y at
          // the same time.
          Vec3 place = trans->LocalPos();
          // The start is taken when the tween first runs. From -100 to -50, a share of 0.5 gives
          // -75.
          if (!start) start = place.z;
          place.z = Between(*start, zoom, share);
          trans->SetLocalPos(place);
        },
        motion);
}

void CameraSet::MoveEnded() {
  // The rig may have been destroyed while the timer ran.
  if (!_cameraMoving) return;
  if (_currentCameraMovingData->IsOneOf(
          {MOVE_TO_TARGET_AND_GESTURE, FOLLOW_TARGET_WITH_GESTURE, MOVE_AND_GESTURE, LOAD_AND_GESTURE}))
    _cameraMoving->GestureEnable = true;
  // Emptied before the call, since the callback may switch again and store the next one.
  std::exchange(_onComplete, {})();
}
void CameraSet::StartTracking() {
  // The glide and the following would both pull at the pivot. Rotation, pitch and zoom still run
  // to their ends.
  Kill(_cameraMoveTween);
  _isTracking = true;
}

// ---------------------------------------------------------------- placements to return to

Ptr<CameraModeSaveData> CameraSet::SaveCameraModeAndSetting() {
  // Before the first mode there is no name to save under.
  if (!_currentCameraMovingData || !CameraPivotTrans) return nullptr;
  auto placement = Make<CameraMovingData>();
  // Measured on the rig rather than copied from the row, so what gestures changed is kept. There
  // is one placement per mode, and a later save replaces it.
  placement->zoom = CameraTrans->LocalPos().z;
  placement->cameraPos = CameraPivotTrans->Pos();
  placement->cameraRotation = Angles(CameraPivotTrans->Turn());
  placement->pitch = Angles(CameraPitchTrans->LocalTurn()).x;
  savedCameraMovingDataDic[_curretnCameraMovingSetting] = placement;
  return Make<CameraModeSaveData>(_curretnCameraMovingSetting, target, _targetPosition, _targetRotation);
}

void CameraSet::ResetSavedCameraMovingData(const std::string& mode) {
  const auto row = Row(Settings().cameraMovingDataDic, mode);
  if (!row) return;
  // Parts without their bit stay at 0, which does no harm: Glide tests the same bits before it
  // reads them.
  auto placement = Make<CameraMovingData>();
  if (row->property & CAMERA_TRANS) placement->cameraPos = row->cameraPos;
  if (row->IsROTATION()) placement->cameraRotation = row->cameraRotation;
  if (row->IsPITCH()) placement->pitch = row->pitch;
  if (row->IsZOOM()) placement->zoom = row->zoom;
  if (row->IsDOF()) {
    placement->focusDistance = row->focusDistance;
    placement->focalLength = row->focalLength;
  }
  savedCameraMovingDataDic[mode] = placement;
}
void CameraSet::ResetSavedCameraPositionData(const std::string& mode, Vec3 cameraPos) {
  // Fills in rotation, pitch and zoom from the row first; a placement with nothing but a position
  // would send these to 0. An unknown mode gets no placement, and the call does nothing.
  if (!savedCameraMovingDataDic.Has(mode)) ResetSavedCameraMovingData(mode);
  if (auto placement = Row(savedCameraMovingDataDic, mode)) placement->cameraPos = cameraPos;
}

// ---------------------------------------------------------------- following

void CameraSet::FixedStep() {
  if (!_currentCameraMovingData || !IsTracking() || !CameraPivotTrans) return;
  const CameraMovingData& row = *_currentCameraMovingData;
  if (row.state == ORBIT_TARGET) {
    // The angle of one step: a speed of 30 and a step of 0.02 seconds give 0.6 degrees. Multiplied
    // on the right, it turns about the pivot's own y axis.
    const Quat turn = FromAngles({0, row.trackingSpeed * Time::step, 0});
    CameraPivotTrans->SetLocalTurn(CameraPivotTrans->LocalTurn() * turn);
  } else if (row.IsTRACKING() && target) {
    // The map variant leaves the place to the rig, the others keep the row's offset from the
    // target.
    const Vec3 place = row.state == FOLLOW_TARGET_WITH_MAP ? _cameraMoving->GetTargetCameraPosition(target->Pos())
                                                           : target->Pos() + row.cameraPos;
    // One more each step: the older ones run on below it, which is what makes the camera glide.
    _followMoveTween =
        MoveTo(CameraPivotTrans, place, {.seconds = row.trackingSpeed, .ease = Ease::outQuad, .pace = Pace::Fixed});
  }
}

// ---------------------------------------------------------------- sequences

Ptr<MCoroutine> CameraSet::PlaySequence(const std::string& sequenceID) {
  const auto sequence = Row(Settings().cameraMovingSequenceDic, sequenceID);
  // An unknown sequence leaves the one that is playing alone.
  if (!sequence) return nullptr;
  End(_sequence);
  auto routine = MCoroutiner::CreateCoroutine(Walk(sequence));
  // Stored before Start, because the first step may run inside it and its callbacks may take the
  // camera over. The local copy keeps the routine for the caller.
  _sequence = routine;
  routine->Start();
  return routine;
}
Ptr<MCoroutine> CameraSet::PlaySequence(const std::string& sequenceID, Vec3 targetPos, Vec3 targetRot) {
  Record(targetPos, targetRot);
  return PlaySequence(sequenceID);
}
Ptr<MCoroutine> CameraSet::PlaySequence(const std::string& sequenceID, Ref<Object> targetTrans) {
  target = targetTrans;
  return PlaySequence(sequenceID);
}

// Taken as a counted pointer by value: the list has to outlive the caller, since the walk rests
// between its steps.
Steps CameraSet::Walk(Ptr<CameraSequenceData> sequence) {
  for (const std::string& mode : sequence->cameraDataList) {
    auto arrived = Make<MCoroutineBool>();
    // Recorded anew for each step, so a target that moved meanwhile is met where it is now.
    Record(target);
    // The last argument marks a step of the sequence; without it Switch would end the very routine
    // that is calling.
    Switch(mode, {arrived.Get(), &MCoroutineBool::SetTrue}, true, true);
    // A mode that finished inside Switch, such as an unknown one, needs no wait.
    if (!arrived->value) co_yield arrived;
  }
}

// ---------------------------------------------------------------- sway, shake, zoom

void CameraSet::NoiseStart(Ptr<CameraMovingData> data, Ptr<NoiseData> noiseData) {
  End(_noise);
  _noise = MCoroutiner::StartCoroutine(Sway(data, noiseData));
}

Steps CameraSet::Sway(Ptr<CameraMovingData> data, Ptr<NoiseData> noise) {
  const auto wait = Make<MCoroutineTime>(noise->frequncy);
  // In these states gestures move the pivot, so the centre of the sway is worked out from it in
  // every round instead of taken from the row.
  const bool isFree = data->IsOneOf({MOVE_TO_TARGET_AND_GESTURE, MOVE_AND_GESTURE, LOAD_AND_GESTURE});
  while (NoiseTrans && _cameraMoving) {
    Vec3 angles;
    for (int i = 0; i < 3; ++i) angles[i] = Random::Real(-noise->rotate[i], noise->rotate[i]);
    const Vec3 point = isFree ? _cameraMoving->PivotPositionTarget - CameraTrans->Pos() : data->cameraPos;
    const Motion motion{.seconds = noise->frequncy, .ease = Ease::inOutQuad};
    // The shift undoes what the turn does to the point: the turn takes p to Rp, and adding p - Rp
    // brings it back to p. The view thus sways about that point instead of about the noise node.
    _noiseMoveTween = LocalMoveTo(NoiseTrans, point - FromAngles(angles) * point, motion);
    _noiseRotateTween = LocalTurnTo(NoiseTrans, angles, Spin::Shortest, motion);
    co_yield wait;
  }
}

void CameraSet::CenterCamera() {  // a shake that went on would leave its last swing behind
  Kill(_shakeTween);
  // The zoom lives in z and has to survive; x and y belong to the shake.
  if (CameraTrans) CameraTrans->SetLocalPos({0, 0, CameraTrans->LocalPos().z});
}
void CameraSet::Shake(float duration, float power, int vibrato) {
  CenterCamera();
  // No power along z, so a shake does not disturb the zoom.
  if (CameraTrans)
    _shakeTween = ShakePos(CameraTrans, {.power = {power, power, 0}, .vibrato = vibrato}, {.seconds = duration});
}
void CameraSet::SetZoom(float zoom) {
  CenterCamera();
  if (CameraTrans) CameraTrans->SetLocalPos({0, 0, zoom});
}

void CameraSet::ClearAllTween() {
  // The shake is missing here because CenterCamera ends it below. _sequence is left out on
  // purpose, since each of its steps passes through here.
  for (auto* tween : {&_cameraZoomTween, &_cameraMoveTween, &_cameraRotateTween, &_cameraPitchTween, &_noiseMoveTween,
                      &_noiseRotateTween, &_followMoveTween})
    Kill(*tween);
  End(_moveTimer);
  End(_trackingTimer);
  End(_noise);
  // A move that is cut short does not report its completion.
  _onComplete = {};
  _isTracking = false;
  // _followMoveTween knows just the newest follow tween; the older ones that still run on the
  // pivot are caught here. Left alive, they would pull against the next mode's glide.
  if (CameraPivotTrans) KillTweens(CameraPivotTrans);
  CenterCamera();
}

void CameraSet::Dispose() {
  ClearAllTween();
  // Ended separately, or the walk would switch to its next mode on a rig that has been given up.
  End(_sequence);
  target = nullptr;
  savedCameraMovingDataDic.clear();
  state.SetState(NONE);
}

}
