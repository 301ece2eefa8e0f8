/*
 * Passes a published message to the function registered for its address. A later registration
 * replaces the earlier one, and a message for an unknown address is dropped.
 */
#include "lib/net/records/publish_player.h"

namespace M {

namespace {
Dict<std::string, void (*)(const JsonMessage&)>& Players() {
  static auto& players = *new Dict<std::string, void (*)(const JsonMessage&)>;
  return players;
}
}

void PublishRecordPlayer::Register(std::string_view address, void (*play)(const JsonMessage&)) {
  Players()[std::string(address)] = play;
}
void PublishRecordPlayer::Play(const JsonMessage& message) {
  if (auto* play = Players().Find(message.a)) Quietly("PublishRecordPlayer", [&] { (*play)(message); });
}

}
