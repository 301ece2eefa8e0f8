// The progress of the start.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct ApplicationInitUI : MUIItem {
  static constexpr int DATABASE_PERCENT = 60;  // the sheets' share of the bar
  Ref<M::Text> tf_info, tf_percent, tf_version;
  Ref<Slider> slider;
  Ref<Image> title, titleSmall;
  float percent = 0;
  void Created() override, FixedStep() override, RefreshLocale() override;
  FIELDS(ApplicationInitUI, MUIItem, tf_info, tf_percent, tf_version, slider, title, titleSmall)
};
