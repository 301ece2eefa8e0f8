// Plays the program without a window; names are paths such as "ConfirmUsePopup/tf_ok", what a
// text says, in quotes of its own, or places such as "375,600".
#pragma once
#include "engine/base/value.h"

namespace M {

struct Driver {
  static std::function<bool()> between;  // after each frame: a test's own server polls here; true: it did something
  static void Listen();  // peers in other processes may pass something on: the next frames give them time
  static void Frames(int count);
  static bool Until(std::function<bool()> holds, float seconds = 60);
  static bool Shown(std::string_view name);
  static std::string Text(std::string_view name);
  static Area Where(std::string_view name);  // in pixels; only what is not cut off
  // As a thumb taps: for a tenth of a second, beside the middle, and lifted a little further on.
  // Error: the node is missing, hidden, off the screen or covered.
  static void Tap(std::string_view name), Tap(Vec2 place), Write(std::string_view name, std::string_view text), Back();
  static void Press(int pointer, Vec2), Move(int pointer, Vec2), Release(int pointer);  // seen by the next frame
  static void Picture(std::string_view file);
  static void Do(std::string_view command);  // `tap bt_start`, `until GameMenuUI`, `picture hud.png`
  // A command a line. 0: all went well.
  static int Play(std::string_view script);
};

}
