// The chat's channels: what goes out to whom, and what of all that comes in reaches the screens.
#pragma once
#include <set>

#include "game/data/records/chat_data.h"
#include "game/social/chat/chat_logger.h"

namespace M {
struct JsonMessage;
}
class ChatLimiter;

// What a stranger's client sends becomes one line of at most so many letters.
std::string Said(std::string_view text, int most);

struct IChatBan {
  virtual ~IChatBan() = default;
  virtual const std::set<std::string>& BanSet() const = 0;  // whose lines are dropped
};

class ChatControl {
 public:
  using TYPE = ChannelData::TYPE;
  using Json = boost::json::value;
  using Channel = Ptr<ChannelData>;
  static constexpr const char *ID_SEPERATOR = "_", *DATA_TYPE = "TYPE", *SYSTEM = "SYSTEM", *SYSTEM_CHAT = "systemChat",
                              *PUBLIC_CHAT = "publicChat/", *PRIVATE_CHAT = "privateChat/",
                              *CHAT_RECEIVER_TYPE = "receiverType";
  static Ptr<::ChatLogger> ChatLogger;
  static Ptr<::ChatLimiter> ChatLimiter;
  static const IChatBan* ChatBan;  // none yet: everybody is heard
  static bool IsBanned(const std::string& id);
  static int64_t ServerChatLimitTime;               // the server lets me say nothing to all before
  static Event<const Ptr<ChatData>&> ChatReceiver;  // every line that I want to see
  static Event<const std::string&, const Channel&> OnAddedPrivateChannel, OnStartPrivateChannel;

  static void Init(), Dispose();

  // To a fixed channel; guild and private lines have calls of their own.
  static void Send(TYPE channelType, const std::string& text), Send(const ChannelData&, const std::string& text);
  static void SendServerChat(const std::string& message), SendServerChat(const Json& body);
  static void SendRegionChat(const std::string& message);
  static void SendGuildChat(const std::string& channel, const std::string& message);
  static void SendPrivateChat(const std::string& reciverID, const std::string& message);
  static void SendChannelChat(const std::string& channel, const std::string& sender, const std::string& message);
  static void SendSystemChat(const std::string& message);  // for myself alone

  static const Channel &SystemChannel(), &ServerChannel(), &RegionChannel(), &GuildChannel(), &PrivateChannel();
  static const Dict<std::string, Channel>& PrivateChannelDataDic();
  static Channel JoinChannel(const std::string& channel);  // none: it is open already
  static void LeaveChannel(const std::string& channel), LeavePrivateChannel(const std::string& channel);
  static Channel GetPublicChannel(const std::string& channel), GetPrivateChannel(const std::string& channel);
  static Channel JoinPrivateChannel(const std::string&) { return PrivateChannel(); }  // one serves everybody
  static std::string GetPrivateChannelName(const std::string& user1, const std::string& user2);
  static std::string GetGuildChannelName(const std::string& guild);
  static void StartPrivateChat(const std::string& reciverID);
  static void LoadPrivateChat(const std::string& reciverID, int64_t time, int count);
  static void LoadPrivateChatBefore(const Channel&, int64_t time, int count);

  static void MarkRead();         // the dots of private and guild lines go out
  static int ChatReceiverType();  // the types that reach the screens
  static void ChatReceiverTypeToggle(TYPE);
  static void TellMute(int64_t left);
  static void DebugLog(const ChannelData&, const ChatData&);

  static void RegisterAddresses();  // of what other players publish

 private:
  static void ReciveMainChatHandler(const ChannelData&, const Ptr<ChatData>&);
  static void Join(Channel&, TYPE);
  static Channel Bound(TYPE, const std::string& channel, const std::string& path);
};
