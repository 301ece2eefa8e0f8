// A camera as scenes have it: pivot, noise, pitch and lens, each below the last.
#pragma once
#include "lib/presentation/camera/game_camera_moving.h"

namespace M {

inline Ref<GameCameraMoving> NewCamera(const char* name) {
  auto pattern = Object::NewPattern(name);
  auto pivot = Object::New("pivot", pattern), noise = Object::New("noise", pivot);
  auto pitch = Object::New("pitch", noise), cam = Object::New("cam", pitch);
  cam->SetLocalPos({0, 0, -100});
  auto made = pattern->Add<GameCameraMoving>();
  made->cameraName = name;
  made->pivotTrans = pivot;
  made->noiseTrans = noise;
  made->pitchTrans = pitch;
  made->camTrans = cam;
  made->camera = cam->Add<Camera>();
  auto camera = Object::Copy(pattern)->Get<GameCameraMoving>();
  pattern->DestroyNow();
  return camera;
}

}
