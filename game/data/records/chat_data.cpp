/*
 * Stamps incoming chat lines with their channel's type and passes them to the handlers; lines
 * loaded as a list raise no alarm.
 */
#include "game/data/records/chat_data.h"

#include "lib/account/db_struct.h"
#include "lib/ui/alarm_control.h"

ChannelData::ChannelData(TYPE type, std::string channel) : type(type), channel(std::move(channel)) {}
ChannelData::~ChannelData() { Dispose(); }

void ChannelData::ReciveChatData(const std::string& key, const Ptr<ChatData>& line) {
  line->type = type;
  if (type == GUILD) AlarmControl::AddAlarm(GUILD_ALRAM_PATH, true);
  if (type == PRIVATE) AlarmControl::AddAlarm(PRIVATE_ALRAM_PATH + channel, true);
  if (type == CHANNEL) line->id = key;
  chatReciveHandler(*this, line);
}
void ChannelData::LoadedChatData(const List<Ptr<ChatData>>& lines) {
  for (auto& line : lines) line->type = type;
  chatLoadedHandler(*this, lines);
}
void ChannelData::Dispose() {
  // The pointer is emptied before the call, so a second Dispose, such as the destructor's, finds
  // nothing to do.
  if (auto bound = std::exchange(rtdb, nullptr)) bound->Dispose();
}
