/*
 * Lines are kept in one map ordered by time, with a queue of keys for each type beside it that
 * decides what is dropped once a type has too many. Lines received and lines loaded go the same
 * way in: a find told of before is added to the older line, and all else is stored under a free
 * key. A reader walks the map backwards from a given time.
 */
#include "game/social/chat/chat_logger.h"

#include "game/data/records/chat_data.h"
#include "lib/core/util/number_text.h"

namespace {

std::string Payload(const ChatData& line, const char* key) {
  const auto* value = line.data.Find(key);
  return value ? PlainText(*value) : "";
}
std::string FoundThing(const ChatData& line) {  // empty: the line tells of something else
  return line.type == ChannelData::SYSTEM && Payload(line, "TYPE") == "MY_ITEM" ? Payload(line, "KEY") : "";
}
int64_t HowMany(const ChatData& line) { return TryNumber<int64_t>(Payload(line, "COUNT")).value_or(0); }

}

// A hunt brings the same things all the time, and what friends say would drown in them.
Ptr<ChatData> ChatLogger::SameFind(const ChatData& line) const {
  const std::string thing = FoundThing(line);
  if (thing.empty()) return nullptr;
  for (auto at = _chatDataDict.rbegin(); at != _chatDataDict.rend() && at->second->type == line.type; ++at)
    if (FoundThing(*at->second) == thing) return at->second;
  return nullptr;
}

Ptr<ChatData> ChatLogger::ReciveChatData(const Ptr<ChatData>& line) {
  if (const auto older = SameFind(*line)) {
    older->data["COUNT"] = HowMany(*older) + HowMany(*line);
    return older;
  }
  // Keys must be unique: a second line at 1000 is stored at 1001, and its own t stays 1000.
  int64_t key = line->t;
  while (_chatDataDict.count(key)) ++key;
  _chatDataDict.emplace(key, line);
  auto& keys = _chatDataKeysByType[line->type];
  keys.push_back(key);
  if (static_cast<int>(keys.size()) > _maxCount) {
    _chatDataDict.erase(keys.front());
    keys.pop_front();
  }
  return line;
}
void ChatLogger::LoadedChatData(const Lines& lines) {
  for (auto& line : lines) ReciveChatData(line);
}

ChatLogger::Lines ChatLogger::GetLog(int type, int count, int64_t t) const {
  Lines lines;
  // lower_bound leaves out a line at t itself, and a line passes only if the mask holds all the
  // bits of its type.
  for (auto at = _chatDataDict.lower_bound(t); at != _chatDataDict.begin() && static_cast<int>(lines.size()) < count;)
    if (const auto& line = (--at)->second; !(line->type & ~type)) lines.push_back(line);
  std::reverse(lines.begin(), lines.end());
  return lines;
}
