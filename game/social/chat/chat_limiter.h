// Who talks to everybody too often is silent for a while.
#pragma once
#include <deque>

#include "engine/base/hold.h"
#include "game/game.h"

class ChatLimiter : public Counted {
 public:
  static constexpr int floodThreshold = 8;
  static constexpr int64_t floodCheckInterval = 60000, initialMuteDuration = 120000, repeatedMuteDuration = 240000,
                           resetInterval = 3600000;  // ms
  bool CheckLimit();  // once for each line; false: it may not go out, and the player was told
  void ResetMute();   // forgives everything
  int64_t CalculateMuteDuration(int64_t currentTime);  // longer for whoever is muted already

 private:
  void ApplyMute(int64_t muteDuration, int64_t currentTime);
  std::deque<int64_t> messageTimestamps;  // of the lines that went out lately
  bool isMuted = false;
  int64_t muteEndTime = 0, firstMuteTime = 0;
};
