// A line of a chat or a feed, and the channel that brings it.
#pragma once
#include <boost/json/value.hpp>

#include "engine/base/call.h"
#include "game/game.h"

namespace M {
class DBPlace;
}

struct ChatData : Counted {
  int type = 0;         // of the channel that brought it
  std::string id, msg;  // who says it, and what
  int64_t t = 0;        // when, by the server's clock
  Dict<std::string, boost::json::value> data;
  FIELDS(ChatData, id, msg, t, data)
};

struct ChannelData : Counted {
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
  static constexpr const char *PRIVATE_ALRAM_PATH = "chat/", *GUILD_ALRAM_PATH = "chat/guild";

  const TYPE type;
  const std::string channel;  // its name; the fixed ones have none
  std::string reciver;        // the other player of a private one
  Event<const ChannelData&, const Ptr<ChatData>&> chatReciveHandler;
  Callback<const ChannelData&, const List<Ptr<ChatData>>&> chatLoadedHandler;
  Ptr<DBPlace> rtdb;  // what brings its lines; none: the socket does

  explicit ChannelData(TYPE type, std::string channel = {});
  ~ChannelData() override;
  void ReciveChatData(const std::string& key, const Ptr<ChatData>&), LoadedChatData(const List<Ptr<ChatData>>&);
  void Dispose();
  NAMES(TYPE, SYSTEM, CHANNEL, PRIVATE, GUILD, REGION, SYSTEM_WITH_ID, EVENT_ADD, EVENT_REMOVE, EVENT_OTHER, LOG,
        SERVER)
};
