// Experience that counts up, through levels if need be.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class EXPGaugeUI : public MUIItem {
 public:
  Ref<M::Text> tf_stamp, tf_level, tf_percent;
  Ref<Image> slider;  // filled by its amount
  float duration = 1;
  Ease ease = Ease::outQuart;
  void SetData(int addedStamp, int64_t addedExp, float delay);  // from before the gain to what my character has now
  void SetData(int exp);
  void Refresh();
  FIELDS(EXPGaugeUI, MUIItem, tf_stamp, tf_level, tf_percent, slider, duration, ease)

 private:
  void Begin(int64_t exp);
  int64_t tweenExp = 0, startEXP = 0, deltaEXP = 0;
  int prevLevel = -1;
  Ptr<Tween> counting;
};
