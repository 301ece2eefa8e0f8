// What was said lately, so many lines of each kind.
#pragma once
#include <deque>
#include <limits>
#include <map>

#include "engine/base/call.h"
#include "game/game.h"

struct ChatData;

class ChatLogger : public Counted {
 public:
  using Lines = List<Ptr<ChatData>>;
  explicit ChatLogger(int maxCount) : _maxCount(maxCount) {}  // of each type
  Ptr<ChatData> ReciveChatData(const Ptr<ChatData>&);         // → the line that tells of it, perhaps an older one
  void LoadedChatData(const Lines&);
  // The newest lines of the types in the mask, said before that time; the oldest first.
  Lines GetLog(int type, int count, int64_t t = std::numeric_limits<int64_t>::max()) const;

 private:
  Ptr<ChatData> SameFind(const ChatData&) const;  // since somebody spoke; none: it is a line of its own
  const int _maxCount;
  std::map<int64_t, Ptr<ChatData>> _chatDataDict;  // by time; of equal ones the later a millisecond on
  Dict<int, std::deque<int64_t>> _chatDataKeysByType;
};
