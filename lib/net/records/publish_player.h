// What other players say and show: messages that one client publishes to others.
#pragma once
#include "lib/net/event_bus.h"

namespace M {

struct PublishRecordPlayer {
  // Chat ("CHAT", "CHAT_S", "CHAT_P", "CHAT_G") and gestures ("ANIM") are heard by whoever shows them.
  static void Register(std::string_view address, void (*play)(const JsonMessage&));
  static void Play(const JsonMessage&);
};

}
