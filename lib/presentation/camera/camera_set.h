// Drives one camera rig: modes, following, sequences, shakes.
#pragma once
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/state.h"
#include "lib/presentation/camera/camera_moving.h"

namespace M {

// Holds what one camera rig keeps between calls: the ICameraMoving it is bound to, the objects it
// works on, the current mode's data, and handles to tweens and coroutines. Modes and sequences can
// be asked for with a fixed position and rotation or with an object as target. GameCameraMoving
// forwards its own FixedStep here, and its SetPresetCamera fills MapCameraZoom and the map
// position. Several fields are public, so their values can change without a method of this class
// being called.
class CameraSet : public Counted {
 public:
  MState<CAMERA_STATE> state;
  Ref<Camera> camera;
  Ref<Object> CameraPivotTrans, NoiseTrans, CameraPitchTrans, CameraTrans;
  Ref<Object> target;  // of the modes that have one; others set it too
  float MapCameraZoom = 0;
  bool Tracking = false;  // while a place is joined
  Dict<std::string, Ptr<CameraMovingData>> savedCameraMovingDataDic;

  void SetCameraMoving(Ref<ICameraMoving>);
  Ref<ICameraMoving> CameraMoving() const { return _cameraMoving; }
  Ptr<CameraMovingSetData> SetCameraMovingSet(const std::string& id);

  // OnComplete comes after the mode's duration; at once when there is no such mode; never when another switch is
  // sooner.
  void SetCameraMovingMode(const std::string& mode, Vec3 targetPos, Vec3 targetRot, Callback<> OnComplete = {},
                           bool isSaveCurrentMode = false);
  void SetCameraMovingMode(const std::string& mode, Ref<Object> targetTrans, Callback<> OnComplete = {},
                           bool isSaveCurrentMode = false);
  void SetCameraMovingMode(const Ptr<CameraModeSaveData>&);
  Ptr<CameraModeSaveData> SaveCameraModeAndSetting();  // none: there is no mode yet
  void ResetSavedCameraMovingData(const std::string& mode);
  void ResetSavedCameraPositionData(const std::string& mode, Vec3 cameraPos);

  Ptr<MCoroutine> PlaySequence(const std::string& sequenceID);  // none: there is no such sequence
  Ptr<MCoroutine> PlaySequence(const std::string& sequenceID, Vec3 targetPos, Vec3 targetRot);
  Ptr<MCoroutine> PlaySequence(const std::string& sequenceID, Ref<Object> targetTrans);
  // The handle is tested first because the state is read through it. A handle whose coroutine is
  // in a state other than PROCESSING counts as no sequence.
  bool IsSequncing() const { return _sequence && _sequence->state() == COROUTINE_STATE::PROCESSING; }

  void FixedStep();
  void SetZoom(float zoom), Shake(float duration, float power, int vibrato);
  void NoiseStart(Ptr<CameraMovingData> data, Ptr<NoiseData> noiseData);
  void ClearAllTween(), Dispose();

  // Needs both flags: the private one and the public Tracking, which any holder of the set can
  // clear. While Tracking is false the answer is false, whatever _isTracking says.
  bool IsTracking() const { return _isTracking && Tracking; }
  Vec3 MapCameraPosition() const { return _mapCameraPosition; }
  // Stores the place as given, without limits. GameCameraMoving takes its y as the height of the
  // positions it clamps; a preset's z goes to MapCameraZoom instead and arrives here as 0.
  void SetMapCameraPosition(Vec3 position) { _mapCameraPosition = position; }
  const std::string& CurretnCameraMovingSetting() const { return _curretnCameraMovingSetting; }
  Ptr<CameraMovingData> CurrentCameraMovingData() const { return _currentCameraMovingData; }

 private:
  void Record(Ref<Object> targetTrans), Record(Vec3 position, Vec3 rotation);
  void Switch(const std::string& mode, Callback<> OnComplete, bool isSaveCurrentMode, bool isSequenceStep = false);
  Vec3 PivotPlace(const CameraMovingData& row, const CameraMovingData& placement) const;
  Vec3 PivotRotation(const CameraMovingData& row, const CameraMovingData& placement) const;
  void Glide(const CameraMovingData& row, const CameraMovingData& placement);
  void MoveEnded(), StartTracking();
  void CenterCamera();
  Steps Walk(Ptr<CameraSequenceData>), Sway(Ptr<CameraMovingData>, Ptr<NoiseData>);

  Ref<ICameraMoving> _cameraMoving;
  Vec3 _targetPosition{0}, _targetRotation{0}, _mapCameraPosition{0};
  Ptr<CameraMovingSetData> _cameraMovingSetData;
  std::string _curretnCameraMovingSetting;
  Ptr<CameraMovingData> _currentCameraMovingData;
  Ptr<Tween> _cameraZoomTween, _cameraMoveTween, _cameraRotateTween, _cameraPitchTween, _noiseMoveTween,
      _noiseRotateTween, _followMoveTween, _shakeTween;
  Ptr<MCoroutine> _moveTimer, _trackingTimer, _noise, _sequence;
  Callback<> _onComplete;
  bool _isTracking = false;
};

}
