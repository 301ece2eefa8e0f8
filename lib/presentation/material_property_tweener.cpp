/*
 * Dissolves an object in or out by moving one number on its materials while a keyword turns the
 * effect on. Showing and hiding first stop what is under way, then start a routine that waits for
 * the delay, starts the fade and waits until it is over.
 */
#include "lib/presentation/material_property_tweener.h"

#include "engine/app/tween.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/transform.h"

namespace M {

const uint32_t MaterialPropertyTweener::DISSOLVE_ID = Id("_FullGlowDissolveFade");

void MaterialPropertyTweener::ReloadAllMaterials() { MUtilEngine::LoadAllMaterials(*object, materialList); }

void MaterialPropertyTweener::Switch(bool on) {
  static const uint32_t keyword = Id(DISSOLVE_EFFECT_KEYWORD);
  for (auto& material : materialList) material->Switch(keyword, on);
}
void MaterialPropertyTweener::SetFade(float fade) {
  for (auto& material : materialList) material->Set(DISSOLVE_ID, fade);
}
void MaterialPropertyTweener::Fade(float from, float to, float duration) {
  _fade = Play(object, [this, from, to](float share) { SetFade(Between(from, to, share)); },
               {.seconds = duration, .ease = Ease::linear});
}

void MaterialPropertyTweener::Stop() {
  if (auto routine = std::exchange(_routine, nullptr)) routine->Dispose();
  if (auto fade = std::exchange(_fade, nullptr)) fade->Kill();  // or it would undo what comes next
}
void MaterialPropertyTweener::Reset() {
  Stop();
  Switch(false);
}

Ptr<MCoroutine> MaterialPropertyTweener::ShowWithDissolve(float delay, float duration) {
  // With no materials the caller gets none, and the active state stays as it is.
  if (materialList.empty()) return nullptr;
  Stop();
  Switch(true);
  // Set before the wait, so that the figure isn't seen whole during the delay.
  SetFade(0);
  return _routine = MCoroutiner::StartCoroutine(Show(delay, duration));
}
Steps MaterialPropertyTweener::Show(float delay, float duration) {
  if (delay != 0) co_yield Make<MCoroutineTime>(delay);
  object->SetActive(true);
  Switch(true);
  Fade(0, 1, duration);
  co_yield Make<MCoroutineTime>(duration);
  // At 1 the whole figure shows, so the effect can go.
  Switch(false);
}

Ptr<MCoroutine> MaterialPropertyTweener::HideWithDissolve(float delay, float duration, bool changeActive) {
  if (materialList.empty()) return nullptr;
  Stop();
  return _routine = MCoroutiner::StartCoroutine(Hide(delay, duration, changeActive));
}
Steps MaterialPropertyTweener::Hide(float delay, float duration, bool changeActive) {
  if (delay != 0) co_yield Make<MCoroutineTime>(delay);
  Switch(true);
  SetFade(1);
  Fade(1, 0, duration);
  co_yield Make<MCoroutineTime>(duration);
  // The keyword stays on with the value at 0, so the figure remains unseen even when it stays
  // active; Reset turns it off.
  if (changeActive) object->SetActive(false);
}

}
