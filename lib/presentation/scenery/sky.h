// Colours the sky and the sun by the time of day, and lets lamps flicker.
#pragma once
#include "engine/picture/draw.h"

namespace M {

struct SkyColor : Component {
  List<Color> skyColorList, sunColorList;  // from the day's beginning to its end
  Ref<Camera> skyCamera;
  Ref<Light> sunLight;
  FIELDS(SkyColor, Component, skyColorList, sunColorList, skyCamera, sunLight)
  float dayProgress() const { return _dayProgress; }
  void SetDayProgress(float);  // 0 to 1

 private:
  float _dayProgress = 0;
};

struct Blinker {                                              // when to flicker, and how strongly
  float intensityMin = 0, intensityMax = 1, frequncy = 0.1f;  // frequncy: seconds between two changes
  FIELDS(Blinker, intensityMin, intensityMax, frequncy)
  std::optional<float> Step();  // of each fixed step; none: it stays as it is

 private:
  float _delta = 0;
};
struct LightBlinker : Component, Blinker {
  Ref<Light> blinkLight;
  void FixedStep() override;
  FIELDS(LightBlinker, Component, Blinker, blinkLight)
};

}
