/*
 * Shows experience as a level, a percentage and a bar, at once or counted up by a tween. Both
 * SetData overloads start with Begin, and each step of a count sets `tweenExp` and calls Refresh.
 */
#include "game/display/exp_gauge_ui.h"

#include "game/character/control/mino_control.h"
#include "game/data/records/mino_data.h"

void EXPGaugeUI::Begin(int64_t exp) {
  // A running count is killed first, or it would go on overwriting the new value.
  if (auto running = std::exchange(counting, {})) running->Kill();
  tweenExp = exp;
  // No level is -1, so the next Refresh has to read the level's bounds.
  prevLevel = -1;
  Refresh();
}
void EXPGaugeUI::SetData(int exp) { Begin(exp); }
void EXPGaugeUI::SetData(int addedStamp, int64_t addedExp, float delay) {
  tf_stamp->text = std::to_string(addedStamp);
  // A gain larger than the total starts the count at 0, not below.
  const int64_t now = MinoControl::MyMinoData()->exp, before = std::max<int64_t>(0, now - addedExp);
  Begin(before);
  const auto count = [this, before, now](float share) {
    tweenExp = before + static_cast<int64_t>(static_cast<double>(now - before) * share);
    Refresh();
  };
  counting = Play(object, count, {.seconds = duration, .delay = delay, .ease = ease});
}

void EXPGaugeUI::Refresh() {
  const int level = MinoControl::GetLevel(tweenExp);
  if (level != std::exchange(prevLevel, level)) {
    tf_level->text = "LV." + std::to_string(level);
    startEXP = MinoControl::GetStartLevelExp(tweenExp);
    deltaEXP = MinoControl::GetNextLevelExp(tweenExp) - startEXP;
  }
  // From 1000 to 1500, an experience of 1200 gives 40%. A level without a span shows 0 instead of
  // dividing by it.
  const int64_t past = tweenExp - startEXP;
  tf_percent->text = std::to_string(deltaEXP > 0 ? past * 100 / deltaEXP : 0) + "%";
  slider->amount = deltaEXP > 0 ? static_cast<float>(past) / static_cast<float>(deltaEXP) : 0;
}
