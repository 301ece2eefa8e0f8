/*
 * Picks the two neighbouring colours of a list that enclose the day's progress and blends them,
 * for the camera's background and for the sun, which also turns full circle in a day. Apart from
 * that, a step counter shared by the blinkers yields a random strength now and then, and nothing
 * in between.
 */
#include "lib/presentation/scenery/sky.h"

#include "engine/app/app.h"
#include "engine/app/tween.h"

namespace M {

namespace {

// Five colours make four equal spans: progress 0.6 gives place 2.4, so the result lies 0.4 of the
// way from colour 2 to colour 3. With fewer than two colours, or from progress 1 on, there is no
// pair and nothing comes back.
std::optional<Color> At(const List<Color>& colors, float progress) {
  if (colors.size() < 2) return {};
  const float place = progress * static_cast<float>(colors.size() - 1);
  const size_t before = static_cast<size_t>(std::max(place, 0.0f));
  if (before + 1 >= colors.size()) return {};
  return Between(colors[before], colors[before + 1], place - static_cast<float>(before));
}

}

void SkyColor::SetDayProgress(float progress) {
  _dayProgress = progress == 1 ? 0.00009f : progress;  // a day's end is the next one's beginning
  const auto sky = At(skyColorList, _dayProgress);
  if (!sky) return;
  if (skyCamera) skyCamera->background = *sky;
  const auto sun = At(sunColorList, _dayProgress);
  if (!sun || !sunLight) return;
  sunLight->color = *sun;
  sunLight->object->SetLocalTurn(FromAngles({_dayProgress * 360 - 90, 0, 0}));
}

std::optional<float> Blinker::Step() {
  _delta += Time::step;
  if (_delta <= frequncy) return {};
  _delta = 0;
  return Random::Real(intensityMin, intensityMax);
}
void LightBlinker::FixedStep() {
  if (auto power = Step(); power && blinkLight) blinkLight->power = *power;
}

}
