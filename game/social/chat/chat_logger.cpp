#include "game/social/chat/chat_logger.h"

#include "game/data/records/chat_data.h"

void ChatLogger::ReciveChatData(const Ptr<ChatData>& line) {
  int64_t key = line->t;
  while (_chatDataDict.count(key)) ++key;
  _chatDataDict.emplace(key, line);
  auto& keys = _chatDataKeysByType[line->type];
  keys.push_back(key);
  if (static_cast<int>(keys.size()) <= _maxCount) return;
  _chatDataDict.erase(keys.front());
  keys.pop_front();
}
void ChatLogger::LoadedChatData(const Lines& lines) {
  for (auto& line : lines) ReciveChatData(line);
}

ChatLogger::Lines ChatLogger::GetLog(int type, int count, int64_t t) const {
  Lines lines;
  for (auto at = _chatDataDict.lower_bound(t); at != _chatDataDict.begin() && static_cast<int>(lines.size()) < count;)
    if (const auto& line = (--at)->second; !(line->type & ~type)) lines.push_back(line);
  std::reverse(lines.begin(), lines.end());
  return lines;
}
