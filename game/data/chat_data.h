// A line of a chat or a feed.
#pragma once
#include <boost/json/value.hpp>

#include "engine/base/call.h"
#include "game/game.h"

struct ChannelData {
  enum TYPE : int {  // flags
    SYSTEM = 1,
    CHANNEL = 2,
    PRIVATE = 4,
    GUILD = 8,
    REGION = 16,
    SYSTEM_WITH_ID = 32,
    EVENT_ADD = 64,
    EVENT_REMOVE = 128,
    EVENT_OTHER = 256,
    LOG = 512,
    SERVER = 1024
  };
  NAMES(TYPE, SYSTEM, CHANNEL, PRIVATE, GUILD, REGION, SYSTEM_WITH_ID, EVENT_ADD, EVENT_REMOVE, EVENT_OTHER, LOG,
        SERVER)
};
struct ChatData : Counted {
  int type = 0;         // of the channel that brought it
  std::string id, msg;  // who says it, and what
  int64_t t = 0;        // when, by the server's clock
  Dict<std::string, boost::json::value> data;
  FIELDS(ChatData, id, msg, t, data)
};

struct ChatReceiver {  // every line that reaches this player and that he has not muted
  static constinit inline Event<const Ptr<ChatData>&> Received;
};
