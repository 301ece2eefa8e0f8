/*
 * Counts a number up or down in a text through a tween, and draws random numbers with a fixed sum.
 * The running tweens are kept in one list shared by all calls.
 */
#include "lib/core/util/number.h"

#include "engine/ui/draw.h"

namespace M {

namespace {
struct Running {
  Ref<Text> text;
  Ptr<Tween> tween;
};
constinit List<Running> numberAnimations;
}

Ptr<Tween> MUtilNumber::SetNumberAnimation(Ref<Text> text, const std::string& suffix, int startValue, int endValue,
                                           float duration, Ease ease) {
  // Each new animation also sweeps out entries whose text is gone or whose tween has ended, so the
  // list does not grow.
  std::erase_if(numberAnimations, [&](Running& running) {
    if (running.text == text) running.tween->Kill();
    return !running.text || !running.tween->Playing();
  });
  const auto write = [=](float share) {
    // In double, because the distance between two ints may not fit an int.
    const double way = static_cast<double>(endValue) - startValue;
    text->text = std::to_string(static_cast<int64_t>(startValue + way * share)) + suffix;
  };
  numberAnimations.push_back({text, Play(text->object, write, {.seconds = duration, .ease = std::move(ease)})});
  return numberAnimations.back().tween;
}

List<int> MUtilNumber::GenerateRandomNumbers(int values, int minimum, int maximum, int sum) {
  if (values <= 0) throw Error("Cannot create list of zero numbers.");
  if (sum < int64_t{values} * minimum) throw Error("The minimum value ({minimum}) is too high.");
  if (int64_t{values} * maximum < sum) throw Error("The maximum value ({maximum}) is too low.");
  if (maximum < minimum) throw Error("The maximum value ({maximum}) is lower than the minimum value ({minimum}).");
  List<int> numbers;
  for (int64_t after = values - 1, low = minimum, high = maximum; after > 0; --after) {
    // Each number must leave the others a reachable rest. Three numbers from 1 to 6 with sum 15:
    // the first lies in 3 to 6; after a 4, the second lies in 5 to 6.
    const int64_t least = std::max(low, sum - after * high), most = std::min(high, sum - after * low);
    low = least;
    high = most;
    numbers.push_back(low == high ? static_cast<int>(low)
                                  : Random::Whole(static_cast<int>(low), static_cast<int>(high)));
    sum -= numbers.back();
  }
  numbers.push_back(sum);
  return numbers;
}

}
