// What a piece of gear would change beside what I wear in its place: "Attack 5 → 8".
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"

struct InvenItemData;

struct GearChange : Component {
  Ref<Text> text;
  Color betterColor, worseColor;                   // otherwise its own
  bool SetData(const InvenItemData&);              // false: it is no gear
  static void TellOfBetter(const InvenItemData&);  // that I have got just now
  void Created() override;
  FIELDS(GearChange, Component, text, betterColor, worseColor)

 private:
  Color mixedColor;
};
