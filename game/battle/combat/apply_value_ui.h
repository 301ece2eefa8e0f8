// By how much something has changed, seen for a moment where it stands on the screen.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct ApplyValueUI : MUIItem {
  Ref<Image> valueBG;  // its colour tells a gain from a loss
  Ref<Text> tf_value;
  using MUIItem::Show;
  static Lease<ApplyValueUI> Show(float value, Vec3 position), ShowTime(int64_t value, Vec3 position);
  FIELDS(ApplyValueUI, MUIItem, valueBG, tf_value)

 private:
  static Lease<ApplyValueUI> Show(bool isGain, const std::string& text, Vec3 position);
};
