// Numbers that count up on screen.
#pragma once
#include "engine/app/tween.h"

namespace M {

struct Text;

struct MUtilNumber {
  // One at a time for a text: a new one stops the one before it where it is.
  static Ptr<Tween> SetNumberAnimation(Ref<Text>, const std::string& suffix, int startValue, int endValue,
                                       float duration, Ease = {});
};

}
