// The frame, the clocks, scenes, the device.
#pragma once
#include "engine/base/task.h"

namespace M {

struct Options {
  int width = 750, height = 1334;
  bool window = true;
  float frame = 0;                     // seconds of a manual frame; 0: the real clock
  Dict<std::string, std::string> set;  // --set name=value
};
struct App {
  static int Run(const Options&, std::string_view firstScene);  // until Quit
  static void Begin(const Options&), Step(), End();             // the same, frame by frame
  static void Quit();
  static bool Quitting(), Paused();  // from any thread
  static Event<> onPause, onResume, onQuit;
  static std::optional<std::string> Setting(std::string_view name);  // --set, else the environment
};
struct Time {                                    // seconds since start
  static double Now(), Real(), RealWithSleep();  // scaled, constant within a frame; monotonic, fresh at each call
  static float Frame(), RealFrame();             // length of this frame
  static float scale;                            // from the next frame on; 0 is legal
  static constexpr float step = 0.02f;
  static int64_t Utc();                 // 100 ns since 1970, may jump
  static void SetUtc(int64_t);          // for tests; from there it runs with the frames
  static int ZoneMinutes(int64_t utc);  // the device's offset at that moment
};
struct Scene {  // done after all Created hooks
  static Task<> Load(std::string_view name), Add(std::string_view name);
};
struct Device {
  static Vec2 Screen();  // pixels of the chosen resolution, y up
  static Area SafeArea();
  static void SetResolution(Vec2), SetFrameRate(int), KeepAwake();
  static std::string Language(), Region(), Platform(), Version(), AppId(), Clipboard();
  static void SetClipboard(std::string_view), OpenUrl(std::string_view httpOrHttps);
  static float KeyboardHeight();
};

}
