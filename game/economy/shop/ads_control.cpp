/*
 * Plays one rewarded video at a time and tells the caller whether it was watched.
 * ShowRewardedVideo stores the callback in `waiting`, and Play empties it when the video ends or
 * fails.
 */
#include "game/economy/shop/ads_control.h"

#include "engine/app/phone.h"
#include "game/economy/shop/shop_control.h"
#include "lib/app/application_manager.h"
#include "lib/ui/popups.h"

bool AdsControl::_isAdsProcessing = false;
constinit Callback<bool> AdsControl::waiting;

bool AdsControl::ArePaidOff() { return ShopControl::GetBuyCount(ADS_EXT_KEY) != 0; }

void AdsControl::ShowRewardedVideo(Callback<bool> callback) {
  // A call during a running video is dropped, and its callback is never told.
  if (_isAdsProcessing) return;
  if (ArePaidOff()) return callback(true);
  if (!Phone::It()->VideoReady()) return Toast("NOT_AVAILABLE_ADS");
  _isAdsProcessing = true;
  waiting = std::move(callback);
  Play();
}

Task<> AdsControl::Play() {
  bool watched = false;
  ApplicationManager::PauseMode = "ADS";  // the connection lives on while the video fills the screen
  try {
    watched = co_await Phone::It()->ShowVideo();
  } catch (...) { LogCaught("AdsControl"); }
  // Reached after an exception too, with `watched` still false. The flag falls before the callback
  // runs, so that callback may ask for another video.
  _isAdsProcessing = false;
  ApplicationManager::PauseMode.clear();
  std::exchange(waiting, {})(watched);
}

void AdsControl::Dispose() { waiting = {}; }  // whoever comes next has watched nothing
