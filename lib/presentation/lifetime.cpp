/*
 * Ends, hides or closes objects at chosen moments, and swaps which listener hears. MDestroyer acts
 * by its type: each hook tests only for the types it serves, and delayed work goes through After.
 * AudioActivator switches the main camera's listener off while it is active and on again
 * afterwards.
 */
#include "lib/presentation/lifetime.h"

#include "lib/core/routines/routine_kinds.h"
#include "lib/presentation/camera/camera_control.h"

namespace M {

namespace {

// Its work is dropped when the object has ended or serves someone else by then.
void After(float seconds, Ref<Object> object, std::function<void(Object&)> work) {
  MCoroutineTime::StartCoroutine(seconds, [lease = Lease<Object>(object), work = std::move(work)] {
    if (lease) work(*lease);
  });
}

}

void MDestroyer::Created() {
  if (type == DONT_DESTROY) object->survives = true;
  if (type == TIME_DESTROY) After(value, object, [](Object& one) { one.Destroy(); });
}
void MDestroyer::Activated() {
  if (type == ON_ENABLE) object->Destroy();
  if (type == ON_ENABLE_TIME_DISABLE) After(value, object, [](Object& one) { one.SetActive(false); });
  if (type == ON_ENABLE_TIME_CLOSE)
    After(value, object, [this](Object& one) {
      CloseTransitionStart();
      if (auto item = one.Get<MUIItem>()) item->Close();
    });
}
void MDestroyer::Deactivated() {
  if (type == ON_DISABLE) object->Destroy();
}

// Does nothing unless the transition is ALPHA and the object has an MUIItem. Otherwise alpha is 1
// minus the share: 0.75 after a quarter.
void MDestroyer::CloseTransitionStart() {
  auto item = object->Get<MUIItem>();
  if (transition != ALPHA || !item) return;
  auto group = item->canvasGroup();
  Play(object,
       [group, lease = Lease<Object>(object)](float share) {
         if (group) group->alpha = lease ? 1 - share : 1;  // whoever gets it next sees it again
       },
       {.seconds = duration});
}

void AudioActivator::Created() {
  audioListener = object->Get<Listener>();
  if (!audioListener) audioListener = object->Add<Listener>();
}
void AudioActivator::Activated() { SetCameraHears(false); }
void AudioActivator::Deactivated() { SetCameraHears(true); }
// Looks up the main camera at each call, so the listener switched on again is that of whichever
// camera is main by then. No camera or listener means no change.
void AudioActivator::SetCameraHears(bool hears) {
  const auto& camera = CameraControl::MainCameraMoving;
  if (auto listener = camera ? camera->AudioListener() : nullptr) listener->Enable(hears);
}

}
