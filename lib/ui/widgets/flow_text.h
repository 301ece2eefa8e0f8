// A line that scrolls through its frame when it is too long for it.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"

namespace M {

struct MFlowText : Component {
  Ref<Text> tf_text;
  float speed = 50, delay = 1, padding = 0;  // units a second; seconds at rest; units past its end
  void SetData(const std::string& text);
  void Refresh(), Clear();
  void Activated() override;
  void Deactivated() override { Clear(); }
  FIELDS(MFlowText, Component, tf_text, speed, delay, padding)

 private:
  bool _isScroll = false;
  Ptr<Tween> _sequence;
};

}
