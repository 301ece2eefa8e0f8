// Numbers that count up on screen.
#pragma once
#include "engine/app/tween.h"

namespace M {

struct Text;

struct MUtilNumber {
  // One at a time for a text: a new one stops the one before it where it is.
  static Ptr<Tween> SetNumberAnimation(Ref<Text>, const std::string& suffix, int startValue, int endValue,
                                       float duration, Ease = {});
  static bool FloatsEqual(float a, float b, float epsilon = 0.001f) { return std::abs(a - b) < epsilon; }
  // So many numbers between the two that add up to the sum. Error: there are none.
  static List<int> GenerateRandomNumbers(int values, int minimum, int maximum, int sum);
};

}
