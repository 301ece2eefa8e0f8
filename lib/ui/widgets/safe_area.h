// Keeps a rectangle off notches and rounded corners, also when the device is folded or turned.
#pragma once
#include "engine/ui/rect.h"

namespace M {

class SafeArea : public Component {
 public:
  Ref<Rect> rectTrans;
  bool ConformX = true, ConformY = true;
  float top = 0, bottom = 0, unSafeHeight = 0;  // canvas units above and below it
  void Created() override;
  void Activated() override { Refresh(); }
  void EachFrame() override { Refresh(); }
  FIELDS(SafeArea, Component, ConformX, ConformY)

 private:
  void Refresh(), Apply(Area);
  Area LastSafeArea;
  Vec2 LastScreenSize{0};
};

}
