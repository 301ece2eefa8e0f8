// A wheel that comes to rest on the prize that the server has drawn.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"

namespace M {

struct WheelSlice {
  std::string key, text, icon;  // icon: a sprite
  int chance = 0;               // told, not drawn: all slices are equally wide
  Color color;
};
struct WheelLabel : Component {  // lies over a slice, turned with it
  Ref<Image> icon;
  Ref<Text> tf_text;
  FIELDS(WheelLabel, Component, icon, tf_text)
};
struct WheelView : Graphic {
  List<WheelSlice> slices;  // clockwise, the first one at the top
  Ref<Object> label;        // a template with a WheelLabel
  float seconds = 4;
  int rounds = 5;
  Event<> onSpinComplete;
  void Rebuild(), Spin(int index);
  int IndexOf(std::string_view key) const;  // −1: there is none
  void Draw(Painter&) override;
  FIELDS(WheelView, Graphic, label, seconds, rounds, onSpinComplete)

 private:
  float SliceAngle() const { return 360 / static_cast<float>(slices.size()); }
  void TurnTo(float degrees);
  float turned = 0;  // clockwise
  Ptr<Tween> spinning;
};

struct DeterministicWheel : Component {
  Ref<WheelView> wheel;
  int targetIndex = 0;
  void SetData(const List<WheelSlice>& slices) {
    wheel->slices = slices;
    AutoGenerate();
  }
  void AutoGenerate() { wheel->Rebuild(); }
  void Spin(std::string_view targetKey) {
    targetIndex = wheel->IndexOf(targetKey);
    Spin();
  }
  void Spin() { wheel->Spin(targetIndex); }
  FIELDS(DeterministicWheel, Component, wheel, targetIndex)
};

}
