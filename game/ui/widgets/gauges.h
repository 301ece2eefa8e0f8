// Bars and rings with their numbers, and plain headers.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct GaugeUI : Component {  // 3/10
  Ref<M::Slider> slider;
  Ref<M::Text> tf_value;  // a template may lack it
  void SetData(int min, int max, int value);
  FIELDS(GaugeUI, Component, slider, tf_value)
};

void ShowWhetherFull(const M::Slider&, bool isFull);  // green: something can be taken

struct ValueGage : Component {  // a bar of any colour with its value
  Ref<M::Slider> slider;
  Ref<Image> sliderImage;
  Ref<M::Text> tf_value;
  void SetData(float min, float max, Color), SetValue(float value);
  FIELDS(ValueGage, Component, slider, sliderImage, tf_value)
};

struct CircleGauge : Component {  // an arc that is open below
  Ref<Image> fillImage;
  float duration = 0.3f;
  Ease ease = Ease::outQuart;
  int minValue = 0, deltaValue = 0;
  void SetData(int minValue, int maxValue, int value, bool isStartMinvalue, float delay);
  void SetValue(int value, bool isStartMinvalue, float delay);
  FIELDS(CircleGauge, Component, fillImage, duration, ease)

 private:
  Ptr<Tween> filling;
};

struct HeaderWhiteUI : MUIItem {
  Ref<M::Text> tf_title;
  void SetData(const std::string& title) { tf_title->text = title; }
  FIELDS(HeaderWhiteUI, MUIItem, tf_title)
};
struct ContainerHeaderUI : Component {
  FIELDS(ContainerHeaderUI, Component)
};
