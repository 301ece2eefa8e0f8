/*
 * Carries chat lines between this player, the others and the screens. What others publish arrives
 * at the addresses set by RegisterAddresses, is trimmed by Hear and handed to a fixed channel; the
 * system channel and the public ones listen to the log database through Bound. Both kinds have
 * ReciveMainChatHandler as their handler, which drops banned senders, passes the line through the
 * logger and raises ChatReceiver if its type is wanted. Sending uses the socket, except that
 * public channels write to the database and system lines stay local. Until Init has run the fixed
 * channels are null and pushed lines are dropped.
 */
#include "game/social/chat/chat_control.h"

#include "game/data/config/general.h"
#include "game/social/chat/chat_limiter.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/net/records/publish_player.h"
#include "lib/net/socket_control.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/popups.h"

namespace json = boost::json;

Ptr<ChatLogger> ChatControl::ChatLogger;
Ptr<ChatLimiter> ChatControl::ChatLimiter;
const IChatBan* ChatControl::ChatBan = nullptr;
int64_t ChatControl::ServerChatLimitTime = 0;
// Initialised at compile time, so subscribers elsewhere can add themselves during their own static
// initialisation, whatever the order.
constinit Event<const Ptr<ChatData>&> ChatControl::ChatReceiver;
constinit Event<const std::string&, const ChatControl::Channel&> ChatControl::OnAddedPrivateChannel,
    ChatControl::OnStartPrivateChannel;

namespace {

constexpr int linesOfEach = 100;
// These go over the wire. Registering and publishing share the same constants, so clients with
// different values would not hear each other.
constexpr const char *regionAddress = "CHAT", *serverAddress = "CHAT_S", *guildAddress = "CHAT_G",
                     *privateAddress = "CHAT_P";

struct Channels {
  ChatControl::Channel system, server, region, secret, guild;
  Dict<std::string, ChatControl::Channel> open, secrets;  // by name
  // A set of bits, one test per line in ReciveMainChatHandler. CHANNEL is not among the defaults,
  // so lines of public channels reach the screens only once that type is switched on.
  int receiverType =
      ChannelData::SYSTEM | ChannelData::PRIVATE | ChannelData::GUILD | ChannelData::REGION | ChannelData::SERVER;
};
Channels& The() {
  // Made on first use and never destroyed, so code that runs while the program ends can still ask
  // for its channels.
  static Channels& channels = *new Channels;
  return channels;
}

Ptr<ChatData> Line(const std::string& id, const std::string& text) {
  auto line = Make<ChatData>();
  line->id = id;
  line->msg = text;
  // The moment the line is made here: for a pushed line that is when it was heard, not when it was
  // sent.
  line->t = TimeControl::ServerUTCTime();
  return line;
}

int MostLetters() { return ConfigManager::Number("CHAT_MAX", 100); }

// Every text of a pushed line is a stranger's.
void Hear(const ChatControl::Channel& channel, const JsonMessage& message) {
  // The channel is null before Init and after Dispose; a line pushed then is lost.
  if (!channel || ChatControl::IsBanned(message.GetHeader("id"))) return;
  const int most = MostLetters();
  auto line = Line(message.GetHeader("id"), Said(message.BodyText("d").value_or(""), most));
  const auto* body = message.b ? message.b->if_object() : nullptr;
  const auto* payload = body ? body->if_contains("e") : nullptr;
  if (payload && payload->is_object())
    for (auto& member : payload->get_object()) {
      // Strings inside the payload are trimmed like the message itself; values of other kinds are
      // taken over as they are.
      const auto* text = member.value().if_string();
      line->data[std::string(member.key())] = text ? json::value(Said(*text, most)) : member.value();
    }
  const auto *kind = line->data.Find(ChatControl::DATA_TYPE), *key = line->data.Find("KEY");
  if (kind && key && PlainText(*kind) == "TEXT")  // the server's own people speak everybody's language
  {
    // Only the key travels, and the receiving client looks up the words in its own language. The
    // data is cleared afterwards so that ChatCell finds no TYPE in it and shows a plain line.
    line->msg = MLocaleManager::Get(PlainText(*key));
    line->data.clear();
  }
  channel->ReciveChatData("", line);
}

ChatControl::Channel Named(const Dict<std::string, ChatControl::Channel>& channels, const std::string& name) {
  const auto* found = channels.Find(name);
  return found ? *found : nullptr;
}
void Leave(Dict<std::string, ChatControl::Channel>& channels, const std::string& name) {
  if (auto left = Named(channels, name)) left->Dispose();
  channels.Remove(name);
}

}

std::string Said(std::string_view text, int most) {
  // Joined into one line first and cut second, so the limit applies to the text as it will be
  // shown.
  return MUtilString::SubstringEx(MUtilString::OneLine(text), 0, most);
}

// The channel is looked up for each message instead of being captured, so registering may come
// before Init and stays valid through a Dispose and another Init.
void ChatControl::RegisterAddresses() {
  PublishRecordPlayer::Register(regionAddress, [](const JsonMessage& message) { Hear(RegionChannel(), message); });
  PublishRecordPlayer::Register(serverAddress, [](const JsonMessage& message) { Hear(ServerChannel(), message); });
  PublishRecordPlayer::Register(guildAddress, [](const JsonMessage& message) { Hear(GuildChannel(), message); });
  PublishRecordPlayer::Register(privateAddress, [](const JsonMessage& message) { Hear(PrivateChannel(), message); });
}

void ChatControl::Init() {
  ChatLogger = Make<::ChatLogger>(linesOfEach);
  ChatLimiter = Make<::ChatLimiter>();
  const MProperty& kept = ApplicationManager::PersistantMProperty();
  if (kept.Has(CHAT_RECEIVER_TYPE)) The().receiverType = kept.GetInt(CHAT_RECEIVER_TYPE);
  Channels& the = The();
  // A channel that is still there is kept, here as in Join, so a second Init without Dispose adds
  // no second handler or listener.
  if (!the.system) the.system = Bound(ChannelData::SYSTEM, "", SYSTEM_CHAT);
  Join(the.server, ChannelData::SERVER);
  Join(the.region, ChannelData::REGION);
  Join(the.secret, ChannelData::PRIVATE);
  Join(the.guild, ChannelData::GUILD);
  MarkRead();  // no line is kept from the last time
}
void ChatControl::Dispose() {
  OnAddedPrivateChannel.Clear();
  Channels& the = The();
  // Each slot is emptied before its channel is disposed, so whatever Dispose sets off finds null
  // and not a channel half gone. The chosen receiver types are left as they are.
  for (Channel* fixed : {&the.system, &the.server, &the.region, &the.secret, &the.guild})
    if (auto left = std::exchange(*fixed, nullptr)) left->Dispose();
  for (auto* named : {&the.open, &the.secrets})
    for (auto& [name, channel] : std::exchange(*named, {})) channel->Dispose();
}

// These channels have no database behind them: their lines come from Hear, and for private talk
// also from SendPrivateChat.
void ChatControl::Join(Channel& channel, TYPE type) {
  if (channel) return;
  channel = Make<ChannelData>(type);
  channel->chatReciveHandler.Add(&ChatControl::ReciveMainChatHandler);
}

// Lines from the log database, from now on.
ChatControl::Channel ChatControl::Bound(TYPE type, const std::string& name, const std::string& path) {
  const auto channel = Make<ChannelData>(type, name);
  channel->chatReciveHandler.Add(&ChatControl::ReciveMainChatHandler);
  // Without the log database the channel still takes local lines, such as those of SendSystemChat;
  // its rtdb stays empty.
  if (!FirebaseControl::log) return channel;
  const auto lines = Make<DBStruct<ChatData>>(path, FirebaseControl::log);
  // Starts at the present server time, so what was said earlier is not replayed on joining.
  lines->SetOrderByChild("t")->SetStartAt(static_cast<double>(TimeControl::ServerUTCTime()));
  // A weak link: the channel owns the listener through rtdb, and a strong one back would keep both
  // alive for good.
  const auto hear = Weak(channel.Get(), &ChannelData::ReciveChatData);
  lines->AddChildAddListener(hear);
  // Changes count as lines too, because SendChannelChat overwrites a sender's earlier entry.
  lines->AddChildChangeListener(hear);
  channel->rtdb = lines;
  return channel;
}

// ---------------------------------------------------------------- going out

void ChatControl::Send(TYPE type, const std::string& text) {
  const Channel& channel = type == ChannelData::GUILD    ? GuildChannel()
                           : type == ChannelData::REGION ? RegionChannel()
                           : type == ChannelData::SERVER ? ServerChannel()
                                                         : nullptr;
  if (channel) Send(*channel, text);
}
void ChatControl::Send(const ChannelData& channel, const std::string& text) {
  if (channel.type == ChannelData::CHANNEL) SendChannelChat(channel.channel, UserControl::userID(), text);
  if (channel.type == ChannelData::REGION) SendRegionChat(text);
  if (channel.type == ChannelData::SERVER) SendServerChat(text);
}

void ChatControl::TellMute(int64_t left) {
  DisappearAlertUI::Create(
      Format(MLocaleManager::Get("CHAT_MUTE_TIME_LEFT"), MUtilTime::ToShortTimeString(std::max<int64_t>(left, 0))));
}
// The text goes under "d", the member from which Hear reads it.
void ChatControl::SendServerChat(const std::string& message) { SendServerChat(json::value{{"d", message}}); }
void ChatControl::SendServerChat(const Json& body) {
  // The server's limit is tested before the flood limiter because CheckLimit records the attempts
  // it lets through: a line that cannot go out must not use up the player's allowance. With
  // ServerChatLimitTime 9000 and the clock at 7000, left is 2000 and TellMute shows it; at 9000
  // left is 0 and the limiter decides.
  const int64_t left = ServerChatLimitTime - TimeControl::ServerUTCTime();
  if (left > 0) return TellMute(left);
  if (ChatLimiter && !ChatLimiter->CheckLimit()) return;
  SocketControl::PublishToAll(serverAddress, body);
}
void ChatControl::SendRegionChat(const std::string& message) {
  SocketControl::PublishToChannel(regionAddress, "", message);
}
void ChatControl::SendGuildChat(const std::string& channel, const std::string& message) {
  SocketControl::PublishToChannel(guildAddress, channel, message);
}
void ChatControl::SendPrivateChat(const std::string& reciverID, const std::string& message) {
  if (!PrivateChannel()) return;
  // The socket takes the line to the receiver alone, so the sender's own copy is entered here. It
  // appears at once, without waiting for any answer.
  PrivateChannel()->ReciveChatData("", Line(UserControl::userID(), message));
  SocketControl::To(privateAddress, reciverID, message);
}
void ChatControl::SendChannelChat(const std::string& name, const std::string& sender, const std::string& message) {
  const Channel channel = GetPublicChannel(name);
  // Written under the sender's id, so a player has one entry per channel: the next line replaces
  // it and reaches listeners as a change, not an addition. Nothing is sent if the channel is not
  // open or has no database.
  if (const auto lines = channel ? channel->rtdb.As<DBStruct<ChatData>>() : nullptr)
    lines->SetData(sender, *Line("", message));
}
void ChatControl::SendSystemChat(const std::string& message) {
  // The line carries no id, so ChatCell asks for no speaker and shows the message alone.
  if (SystemChannel()) SystemChannel()->ReciveChatData(SYSTEM, Line("", message));
}

// ---------------------------------------------------------------- channels

const ChatControl::Channel& ChatControl::SystemChannel() { return The().system; }
const ChatControl::Channel& ChatControl::ServerChannel() { return The().server; }
const ChatControl::Channel& ChatControl::RegionChannel() { return The().region; }
const ChatControl::Channel& ChatControl::GuildChannel() { return The().guild; }
const ChatControl::Channel& ChatControl::PrivateChannel() { return The().secret; }
const Dict<std::string, ChatControl::Channel>& ChatControl::PrivateChannelDataDic() { return The().secrets; }

ChatControl::Channel ChatControl::JoinChannel(const std::string& name) {
  if (The().open.Has(name)) return nullptr;
  return The().open[name] = Bound(ChannelData::CHANNEL, name, PUBLIC_CHAT + name);
}
void ChatControl::LeaveChannel(const std::string& name) { Leave(The().open, name); }
void ChatControl::LeavePrivateChannel(const std::string& name) { Leave(The().secrets, name); }
ChatControl::Channel ChatControl::GetPublicChannel(const std::string& name) { return Named(The().open, name); }
ChatControl::Channel ChatControl::GetPrivateChannel(const std::string& name) { return Named(The().secrets, name); }

std::string ChatControl::GetPrivateChannelName(const std::string& user1, const std::string& user2) {
  // Sorted, so that both players arrive at the same name: "amy" with "bob" and "bob" with "amy"
  // both give "F_amy_bob" when ComesBefore puts amy first. The pair holds references to the
  // arguments, which outlive it here.
  const auto& [less, more] = std::minmax(user1, user2, &MUtilString::ComesBefore);
  return "F_" + less + ID_SEPERATOR + more;
}
std::string ChatControl::GetGuildChannelName(const std::string& guild) { return "G_" + guild; }
void ChatControl::StartPrivateChat(const std::string& reciverID) { OnStartPrivateChannel(reciverID, PrivateChannel()); }

void ChatControl::LoadPrivateChat(const std::string& reciverID, int64_t time, int count) {
  if (auto channel = GetPrivateChannel(GetPrivateChannelName(UserControl::userID(), reciverID)))
    LoadPrivateChatBefore(channel, time, count);
}
// Pages backwards: with time 5000 and count 20 it asks for the latest 20 lines whose t is at most
// 5000. The bound is inclusive, so passing the time of the oldest line on show brings that line
// again. The callback holds the channel, which therefore lives until the answer is in.
void ChatControl::LoadPrivateChatBefore(const Channel& channel, int64_t time, int count) {
  Make<DBStruct<ChatData>>(PRIVATE_CHAT + channel->channel, FirebaseControl::log)
      ->SetOrderByChild("t")
      ->SetEndAt(static_cast<double>(time))
      ->SetLimitToLast(count)
      ->GetValueAsyncAsChildren([channel](const List<Ptr<ChatData>>& lines) { channel->LoadedChatData(lines); });
}

// ---------------------------------------------------------------- coming in

void ChatControl::ReciveMainChatHandler(const ChannelData& channel, const Ptr<ChatData>& line) {
  // Pushed lines were tested in Hear already; those from the log database meet the ban only here.
  if (IsBanned(line->id)) return;
  // The logger also gets lines of hidden types, since the type is tested after it. What it returns
  // goes on to the screens in place of the line that came in; ChatCell::TellsAgain recognises a
  // line by that object's identity.
  const auto told = ChatLogger ? ChatLogger->ReciveChatData(line) : line;
  if (channel.type & ChatReceiverType()) ChatReceiver(told);
}
bool ChatControl::IsBanned(const std::string& id) { return ChatBan && ChatBan->BanSet().count(id); }
void ChatControl::MarkRead() {
  for (const char* path : {ChannelData::PRIVATE_ALRAM_PATH, ChannelData::GUILD_ALRAM_PATH})
    AlarmControl::RemoveAlarm(path, true);
}
int ChatControl::ChatReceiverType() { return The().receiverType; }
void ChatControl::ChatReceiverTypeToggle(TYPE type) {
  // Flips the type's bit and stores the new set in one step, for Init to read next time. With the
  // set at 6, a type of 2 gives 4, and a second call gives 6 again.
  ApplicationManager::PersistantMProperty().SetProperty(CHAT_RECEIVER_TYPE, The().receiverType ^= type);
}

void ChatControl::DebugLog(const ChannelData& channel, const ChatData& line) {
  Log(Level::Info, Format("[ChatControl] DebugLog() type : {0},  channel : {1},  time : {2},  id : {3}\nmassage : {4}",
                          std::string(NameOf(channel.type)), channel.channel, line.t, line.id, line.msg));
}
