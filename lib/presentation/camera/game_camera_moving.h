// The component at the head of a scene's camera, and what fingers do with it.
#pragma once
#include "engine/sound/sound.h"
#include "engine/ui/input.h"
#include "lib/presentation/camera/camera_set.h"

namespace M {

class GameCameraMoving : public Component, public ICameraMoving {
 public:
  std::string cameraName;
  Ref<Object> noiseTrans, pivotTrans, pitchTrans, camTrans, postProcessVolume;
  Ref<M::Camera> camera;
  Ref<Listener> audioListener;
  std::string CurrentMode;  // of the gesture limits
  FIELDS(GameCameraMoving, Component, cameraName, noiseTrans, pivotTrans, pitchTrans, camTrans, postProcessVolume,
         camera, audioListener)

  void SetData(const std::string& id);
  void SetMode(const std::string& cameraMovingMode, Ref<Object> target, Callback<> onComplete = {});
  void SetGesture(Ref<Pinch>);  // whose changes move this camera
  Ref<Object> PanLimitOverrideAnchor() const { return _panLimitOverrideAnchor; }
  void SetPanLimitOverrideAnchor(Ref<Object>);
  void FreeMove(const Pinch::Step&);  // pan, pitch, turn and zoom: no mode of the game uses it

  std::string Name() const override { return cameraName; }
  Ref<Object> PivotTrans() const override { return pivotTrans; }
  Ref<Object> NoiseTrans() const override { return noiseTrans; }
  Ref<Object> PitchTrans() const override { return pitchTrans; }
  Ref<Object> CameraTrans() const override { return camTrans; }
  Ref<Object> PostProcessVolume() const override { return postProcessVolume; }
  Ref<M::Camera> Camera() const override { return camera; }
  Ref<Component> AudioListener() const override { return audioListener; }
  float ZoomValue() const override { return camTrans->LocalPos().z; }
  void SetPresetCamera(Ref<M::Camera>) override;
  Vec3 GetTargetCameraPosition(Vec3 position) const override;
  void Move(Vec3 target, Vec3 offset, float duration) override;

  void Created() override;
  void FixedStep() override;
  void Destroyed() override;

 private:
  void ScreenModeChanged(), SetPanLimits();
  void OnGesture(const Pinch::Step&), Zoom(const Pinch::Step&), Pan(const Pinch::Step&);
  Ptr<CameraMovingSetData> _cameraMovingSetData;
  Ptr<CameraSet> _cameraSet;  // none: another camera has this name
  Ref<Object> _panLimitOverrideAnchor;
  PanRect _panLimitBounceRect, _panLimitRect;
  Ref<Pinch> _gesture;
};

struct ExplorationCamera : Component {  // warns of a second copy
  bool isOriginal = false;
  FIELDS(ExplorationCamera, Component, isOriginal)
  void Created() override;
};
struct EditorCamera : Component {  // is for tools only
  void FirstFrame() override { object->SetActive(false); }
};

}
