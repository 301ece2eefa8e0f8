/*
 * Keeps a slider's value, fill and handle in step, and spawns a burst where a finger comes down.
 * Drags and code both go through SetValue, which clamps, draws and then tells listeners.
 */
#include "lib/ui/widgets/inputs.h"

#include <cmath>

#include "lib/core/object_pool.h"
#include "lib/ui/mui_manager.h"

namespace M {

void MSlider::SetValue(float value) {
  currentValue = std::max(minValue, std::min(value, maxValue));
  const float share = (currentValue - minValue) / (maxValue - minValue);
  // Equal ends divide 0 by 0; the slider then shows 0.
  SetNormalizedValue(std::isfinite(share) ? share : 0);
  OnValueChange(currentValue);
}
void MSlider::SetNormalizedValue(float share) {
  if (fill) fill->at.max.x = share;
  if (handle && handleArea) handle->pos.x = handleArea->Size().x * share;
}
void MSlider::On(Act, const Pointer& pointer) {
  if (!handleArea || pointer.cancelled) return;
  const Area inner = handleArea->Inner();
  // 50 into an inner width of 200 gives 0.25. A width of 0 gives no finite share, and the value
  // stays.
  const float share = (Ui::ToLocal(*handleArea, pointer.pos).x - inner.min.x) / inner.size.x;
  if (std::isfinite(share)) SetValue(minValue + (maxValue - minValue) * std::clamp(share, 0.f, 1.f));
}

void ClickEffecter::FirstFrame() {
  if (auto layer = MUIManager::StandardLayer) layer->onBegan.Add({this, &ClickEffecter::OnBegan});
}
void ClickEffecter::OnBegan(const Pointer& pointer) {
  auto burst = MObjectPool::Spawn("Prefab/Particle/CLICK", MUIManager::Instance()->SystemCanvasTrans->object);
  if (burst) burst->SetPos(Ui::ToWorld(pointer.pos));
}

}
