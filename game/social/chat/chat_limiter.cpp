/*
 * Holds back a player who writes to everybody too fast, by keeping the times of recent lines and
 * muting once they come too close together.
 */
#include "game/social/chat/chat_limiter.h"

#include "game/social/chat/chat_control.h"
#include "lib/core/time_control.h"

bool ChatLimiter::CheckLimit() {
  const int64_t now = TimeControl::ServerUTCTime();
  if (isMuted && now < muteEndTime) {
    ChatControl::TellMute(muteEndTime - now);
    return false;
  }
  if (isMuted) ResetMute();
  messageTimestamps.push_back(now);
  if (messageTimestamps.size() < floodThreshold) return true;
  // With a threshold of 3 and an interval of 1000, lines at 0, 400 and 1000 bring a mute; at 0,
  // 400 and 1001 the last one passes and 0 is forgotten.
  if (now - messageTimestamps.front() > floodCheckInterval) {
    messageTimestamps.pop_front();
    return true;
  }
  ApplyMute(CalculateMuteDuration(now), now);
  return false;
}
void ChatLimiter::ResetMute() {
  isMuted = false;
  muteEndTime = firstMuteTime = 0;
  messageTimestamps.clear();
}
int64_t ChatLimiter::CalculateMuteDuration(int64_t currentTime) {
  if (isMuted && currentTime - firstMuteTime < resetInterval) return repeatedMuteDuration;
  firstMuteTime = currentTime;
  return initialMuteDuration;
}
void ChatLimiter::ApplyMute(int64_t muteDuration, int64_t currentTime) {
  isMuted = true;
  muteEndTime = currentTime + muteDuration;
  messageTimestamps.clear();
  ChatControl::TellMute(muteDuration);
}
