// Videos that pay for something. Who has bought "ads" never sees one.
#pragma once
#include "engine/base/task.h"
#include "game/game.h"

class AdsControl {
 public:
  static constexpr const char* ADS_EXT_KEY = "ads";
  static void Init() {}
  static void Dispose();
  static bool ArePaidOff();
  // Told whether it was watched; not at all when none can be shown now.
  static void ShowRewardedVideo(Callback<bool> callback);

 private:
  static Task<> Play();
  static bool _isAdsProcessing;
  static Callback<bool> waiting;
};
