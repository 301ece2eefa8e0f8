// Plays the program without a window; names are paths such as "ConfirmUsePopup/tf_ok".
#pragma once
#include "engine/base/value.h"

namespace M {

struct Driver {
  static std::function<bool()> between;  // after each frame: a test's own server polls here; true: it did something
  static void Frames(int count);
  static bool Until(std::function<bool()> holds, float seconds = 20);
  static bool Shown(std::string_view name);
  static std::string Text(std::string_view name);
  static Area Where(std::string_view name);
  static void Tap(std::string_view name), Write(std::string_view name, std::string_view text), Back();
  static void Press(int pointer, Vec2), Move(int pointer, Vec2), Release(int pointer);
  static void Picture(std::string_view file);
  static int Play(std::string_view script);  // a command a line: `tap bt_start`, `until GameMenuUI`, `picture hud.png`
};

}
