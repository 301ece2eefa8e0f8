#include "lib/core/util_number.h"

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
  std::erase_if(numberAnimations, [&](Running& running) {
    if (running.text == text) running.tween->Kill();
    return !running.text || !running.tween->Playing();
  });
  const auto write = [=](float share) {
    const double way = static_cast<double>(endValue) - startValue;
    text->text = std::to_string(static_cast<int64_t>(startValue + way * share)) + suffix;
  };
  numberAnimations.push_back({text, Play(text->object, write, {.seconds = duration, .ease = std::move(ease)})});
  return numberAnimations.back().tween;
}

}
