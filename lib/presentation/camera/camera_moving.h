// Camera modes as data, and the rig that they move.
#pragma once
#include "engine/app/object.h"
#include "engine/picture/draw.h"

namespace M {

// Describes camera modes as data and declares the rig that carries them out. A mode's name leads
// to a CameraMovingData row in CameraMovingSettings: its state decides how the goal is worked out,
// its property bits which parts of the rig take part. A sequence is a list of such names, and
// CameraModeSaveData keeps one name with its target for a later return. The rig itself is reached
// through ICameraMoving, whose nodes are nested so that turn, sway, pitch and zoom add up.
ENUM(CAMERA_STATE, NONE = 0, MOVE = 1, MOVE_TO_TARGET = 10, MOVE_TO_TARGET_LOCAL = 11, MOVE_TO_TARGET_FRONT = 12,
     MOVE_TO_TARGET_AND_GESTURE = 13, MOVE_AND_ROTATE_TO_TARGET = 15, FOLLOW_TARGET = 20,
     FOLLOW_TARGET_WITH_GESTURE = 21, FOLLOW_TARGET_WITH_MAP = 22, MOVE_AND_GESTURE = 30, LOAD_AND_GESTURE = 31,
     ORBIT_TARGET = 41)

enum CAMERA_MOVING_PROPERTY { CAMERA_TRANS = 1, CAMERA_ROTATION = 2, CAMERA_PITCH = 4, CAMERA_ZOOM = 8, DOF = 16 };

// A row of the settings. Rigs, the map loader and the settings screen share it: who writes here changes the next
// switch.
struct CameraMovingData : Counted {
  CAMERA_STATE state = CAMERA_STATE::NONE;
  // Bits added together: 13 is 1 + 4 + 8, which moves the pivot, the pitch and the zoom. A part
  // without its bit stays where the mode before left it.
  int property = 0;  // CAMERA_MOVING_PROPERTY
  // Depending on the state, cameraPos is a place of its own or an offset from the target.
  Vec3 cameraPos{0}, cameraRotation{0};
  int rotateMode = 0;  // Spin
  // The pitch is the x angle of the pitch node, the zoom the local z of the camera node.
  float pitch = 0, zoom = 0, focusDistance = 0, focalLength = 0;
  bool autoWithZoom = false;
  // trackingSpeed has two meanings: for the following states it is the seconds that a follow tween
  // takes, so more is slower; for ORBIT_TARGET it is degrees per second. trackingDelay counts from
  // the switch, not from the end of duration.
  float focusDistanceOffset = 0, duration = 0, trackingDelay = 0, trackingSpeed = 0;
  FIELDS(CameraMovingData, state, property, cameraPos, cameraRotation, rotateMode, pitch, zoom, focusDistance,
         focalLength, autoWithZoom, focusDistanceOffset, duration, trackingDelay, trackingSpeed)

  bool IsOneOf(std::initializer_list<CAMERA_STATE> states) const {
    return std::find(states.begin(), states.end(), state) != states.end();
  }
  // ORBIT_TARGET is not among them, though it tracks as well: it needs no target object, and
  // callers ask for it separately.
  bool IsTRACKING() const {
    return IsOneOf(
        {CAMERA_STATE::FOLLOW_TARGET, CAMERA_STATE::FOLLOW_TARGET_WITH_GESTURE, CAMERA_STATE::FOLLOW_TARGET_WITH_MAP});
  }
  bool IsTARGET() const { return IsTRACKING() || state == CAMERA_STATE::MOVE_TO_TARGET; }
  bool IsROTATION() const { return property & CAMERA_ROTATION; }
  bool IsPITCH() const { return property & CAMERA_PITCH; }
  bool IsZOOM() const { return property & CAMERA_ZOOM; }
  bool IsDOF() const { return property & DOF; }
};

struct PanRect {  // over the world's x and z
  float x = 0, y = 0, width = 0, height = 0;
  FIELDS(PanRect, x, y, width, height)
};
struct CameraMovingSetData : Counted {  // how far gestures go
  float PanSpeed = 0.1f, panSliding = 0.8f;
  PanRect panLimitRect;
  // Zoom is a local z, so with these values the minimum of -200 is further from the pitch node
  // than the maximum of -50.
  float panLimitBounce = 0, ZoomLimitMin = -200, ZoomLimitMax = -50, ZoomSpeed = 50, FocalLengthMin = 200,
        FocalLengthMax = 300, FocusDistanceOffset = 17, RotationSpeed = 200, PitchLimitMin = 30, PitchLimitMax = 89;
  FIELDS(CameraMovingSetData, PanSpeed, panSliding, panLimitRect, panLimitBounce, ZoomLimitMin, ZoomLimitMax, ZoomSpeed,
         FocalLengthMin, FocalLengthMax, FocusDistanceOffset, RotationSpeed, PitchLimitMin, PitchLimitMax)
};
struct CameraSequenceData : Counted {
  // Names of modes in playing order. A name without a row is passed over.
  List<std::string> cameraDataList;
  FIELDS(CameraSequenceData, cameraDataList)
};
struct NoiseData : Counted {
  // The largest swing to either side about each axis: (2,1,0) gives x from -2 to 2, y from -1 to 1
  // and no z.
  Vec3 rotate{0};
  // frequncy is used as the seconds of one swing, so a higher value sways more slowly.
  float amplifier = 0, frequncy = 0;
  FIELDS(NoiseData, rotate, amplifier, frequncy)
};
struct CameraMovingSettings : Counted {
  struct ShakeData {
    float duration = 0, power = 0;
    int vivrato = 0;
    FIELDS(ShakeData, duration, power, vivrato)
  } normalShake, critShake;
  Dict<std::string, Ptr<CameraMovingSetData>> cameraMovingSetDataDic;
  Dict<std::string, Ptr<CameraMovingData>> cameraMovingDataDic;
  Dict<std::string, Ptr<CameraSequenceData>> cameraMovingSequenceDic;
  Dict<std::string, Ptr<NoiseData>> noiseDic;
  FIELDS(CameraMovingSettings, normalShake, critShake, cameraMovingSetDataDic, cameraMovingDataDic,
         cameraMovingSequenceDic, noiseDic)
};

struct CameraModeSaveData : Counted {  // the way back to a mode
  std::string mode;
  Ref<Object> target;
  // Kept beside the target, so that the way back works without one too.
  Vec3 targetPosition{0}, targetRotation{0};
  CameraModeSaveData(std::string mode, Ref<Object> target, Vec3 position, Vec3 rotation)
      : mode(std::move(mode)), target(target), targetPosition(position), targetRotation(rotation) {}
};

struct ICameraMoving {  // the component at the head of a rig: pivot, noise, pitch and camera, each below the last
  Vec3 PivotPositionTarget{0};  // where panning believes the pivot to be
  // Shut at the start of a switch; opened again at its end for the states that allow gestures.
  bool GestureEnable = true;
  virtual ~ICameraMoving() = default;
  virtual std::string Name() const = 0;
  virtual Ref<Object> PivotTrans() const = 0, NoiseTrans() const = 0, PitchTrans() const = 0, CameraTrans() const = 0,
                                   PostProcessVolume() const = 0;
  virtual Ref<M::Camera> Camera() const = 0;
  virtual Ref<Component> AudioListener() const = 0;
  virtual float ZoomValue() const = 0;
  virtual void SetPresetCamera(Ref<M::Camera>) = 0;
  virtual Vec3 GetTargetCameraPosition(Vec3 position) const = 0;
  virtual void Move(Vec3 target, Vec3 offset, float duration) = 0;
};

}
