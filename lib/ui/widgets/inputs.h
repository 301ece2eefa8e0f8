// Values and words that the player sets, and what answers every touch.
#pragma once
#include "engine/ui/input.h"

namespace M {

struct MSlider : Component, PointerUser {
  Ref<Rect> fillArea, handleArea, fill, handle;
  float minValue = 0, maxValue = 1, currentValue = 0;
  Event<float> OnValueChange;  // also when it begins, and when the value is the same
  float Value() const { return currentValue; }
  void SetValue(float), SetNormalizedValue(float);
  void FirstFrame() override { SetValue(currentValue); }
  bool Takes(Act act) const override { return act == Act::Drag; }
  bool AtOnce() const override { return true; }
  void On(Act, const Pointer&) override;
  FIELDS(MSlider, Component, fillArea, handleArea, fill, handle, minValue, maxValue, currentValue, OnValueChange)
};

struct FocusInputField : TextField {  // goes on writing while fingers press other things, and after the enter key
  FocusInputField() { goesOn = true; }
  bool Stays() const override { return true; }
  FIELDS(FocusInputField, TextField)
};

struct ClickEffecter : Component {  // a small burst wherever a finger comes down
  void FirstFrame() override;
  void OnBegan(const Pointer&);
  FIELDS(ClickEffecter, Component)
};

}
