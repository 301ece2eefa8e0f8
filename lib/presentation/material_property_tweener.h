// Makes an object appear or vanish with a glowing edge.
#pragma once
#include "engine/picture/draw.h"
#include "lib/core/routines/routine.h"

namespace M {

struct MaterialPropertyTweener : Component {
  static constexpr std::string_view DISSOLVE_EFFECT_KEYWORD = "_ENABLEFULLGLOWDISSOLVE_ON";
  static const uint32_t DISSOLVE_ID;  // 0: nothing is seen, 1: all of it
  List<Ptr<Material>> materialList;

  void Created() override { ReloadAllMaterials(); }
  void ReloadAllMaterials();  // after the figure was changed
  void Reset();               // as if nothing had begun
  // None: there is nothing to see. Showing hides it at once. `changeActive`: it is inactive in the end.
  Ptr<MCoroutine> ShowWithDissolve(float delay, float duration = 2);
  Ptr<MCoroutine> HideWithDissolve(float delay, float duration = 2, bool changeActive = false);

 private:
  Steps Show(float delay, float duration), Hide(float delay, float duration, bool changeActive);
  void Stop(), Switch(bool on), SetFade(float), Fade(float from, float to, float duration);
  Ptr<MCoroutine> _routine;
  Ptr<Tween> _fade;
};

}
