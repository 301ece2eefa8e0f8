/*
 * Passes on what players say to those who may hear it, and checks any text that a player makes up.
 * Hear takes a client's frame, counts it against the sender's limits, picks the listeners by
 * address and type, and sends a frame that it builds itself. Words is the common check, which Name
 * and Lines prepare their text for. SayNearby and Announce send news of the server's own making
 * and skip those limits; Announce spreads its news over time instead.
 */
#include "server/social/chat.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <boost/json.hpp>

#include "engine/base/hold.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_texts.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/net/event_bus.h"
#include "server/net/connection.h"

namespace server {

namespace {

constexpr int mostLetters = 100, longestGesture = 40;
constexpr size_t longestLetter = 48;  // bytes: a family of four has 41; thousands of accents stop whoever reads them
constexpr int64_t minute = 60'000;
constexpr size_t toAllEachMinute = 8;  // of one player

// Covers joiners and other marks without a shape. Name drops them, so a joined emoji falls apart
// into its single ones there.
bool IsUnseen(UChar32 c) {
  return u_hasBinaryProperty(c, UCHAR_DEFAULT_IGNORABLE_CODE_POINT) || u_charType(c) == U_FORMAT_CHAR;
}
bool IsDrawnBlank(UChar32 c) { return c == 0x2800 || c == 0x1D159; }  // no dots for the blind, no head of a note

// A sliding window: times older than `span` drop out at the front, and a new one is noted only if
// it fits. Refused tries don't count, so they don't make the wait longer. With 20 in 10,000 ms,
// all sent at 0, the next one passes at 10,000.
bool Fits(std::deque<int64_t>& times, int64_t now, int64_t span, size_t most) {
  while (!times.empty() && now - times.front() >= span) times.pop_front();
  return times.size() < most && (times.push_back(now), true);
}

// Without the row, level 1 is enough.
int LevelToTellAll(const Sheets& sheets) {
  const auto row = sheets.Find<ClientConfigAssetData>("CLIENT_INT_MAP");
  return row ? json::parse(row->value).at("SERVER_CHAT_LEVEL").to_number<int>() : 1;
}

// The outcome of a duel is all that a client may tell beside words.
json::object DuelIn(const Sheets& sheets, const json::object& told) {
  const std::string type = TextIn(told, "TYPE");
  if (type != "PVP_W" && type != "PVP_L") throw Refusal{"WRONG_ARGUMENT"};
  // Built anew from two members, so anything else the client put in is dropped, and its text goes
  // through the same check as spoken words.
  return {{"TYPE", type}, {"T", Words(sheets, TextIn(told, "T"), mostLetters)}};
}

template <class F> void Send(const World& world, const json::object& frame, F hears) {
  for (auto& [id, player] : world.players)
    if (player->connection && hears(*player)) player->connection->Send(frame);
}

}

std::string Words(const Sheets& sheets, const std::string& text, int most) {
  // Text with line breaks is refused, not mended; Lines therefore replaces them before it calls
  // this.
  if (M::MUtilString::OneLine(text) != text) throw Refusal{"WRONG_ARGUMENT"};
  const std::string line = M::MUtilString::ParseToName(text, most);
  if (M::MUtilString::LongestLetter(line) > longestLetter) throw Refusal{"WRONG_ARGUMENT"};
  std::string letters = line;
  // Blanks go only from the copy that is searched, so that "b a d" is found as "bad". The returned
  // line keeps them.
  std::erase(letters, ' ');
  for (auto& word : sheets.All<BanWordAssetData>())
    if (letters.find(word->key) != std::string::npos) throw Refusal{"CAN_NOT_USE_BAN_WORD"};
  return line;
}
std::string Name(const Sheets& sheets, const std::string& text, int most) {
  icu::UnicodeString seen;
  const auto all = icu::UnicodeString::fromUTF8(text);
  // Steps by whole code points: a step of one UTF-16 unit would cut emoji and other characters
  // beyond U+FFFF in two.
  for (int32_t i = 0; i < all.length(); i = all.moveIndex32(i, 1))
    if (const UChar32 c = all.char32At(i); !IsUnseen(c)) seen.append(IsDrawnBlank(c) ? u' ' : c);
  std::string name;
  seen.toUTF8String(name);
  // Called only for its refusals: the name that is returned keeps its capitals.
  Words(sheets, M::MUtilString::Folded(name), most);  // a banned word is none the better for a large letter
  return std::string(M::Trim(Words(sheets, name, most)));
}
std::string Lines(const Sheets& sheets, std::string text, int most, int lines) {
  for (char& c : text)
    if (c == '\n' && --lines < 1) c = ' ';  // what is too much goes on in the last line
  // The check runs on a copy with blanks for breaks, so a banned word split over two lines is
  // found too. The text itself keeps the breaks that were allowed.
  std::string inOne = text;
  std::ranges::replace(inOne, '\n', ' ');
  Words(sheets, inOne, most);
  return M::MUtilString::ParseToName(text, most, true);
}

Chat::Chat(World& world) : world(world), levelToTellAll(LevelToTellAll(world.sheets)) {}

// Twenty frames in ten seconds, over all addresses together. A frame counts even if Hear drops it
// afterwards.
bool Chat::MayTalk(Talk& talk) const { return Fits(talk.lately, world.clock.Now(), 10'000, 20); }

bool Chat::MayTellAll(const Player& sender, Talk& talk) const {
  const int64_t now = world.clock.Now();
  // Tested before the window, so tries during a silence or below the level use up nothing.
  if (now < talk.silentUntil || sender.Level() < levelToTellAll) return false;
  if (Fits(talk.toAll, now, minute, toAllEachMinute)) return true;
  // The ninth message within a minute brings two minutes of silence. That is longer than the
  // window, so the sender then starts with all eight again.
  talk.silentUntil = now + 2 * minute;
  world.cloud.Put("log", "setting/" + sender.id + "/chatLimit", talk.silentUntil);
  return false;
}

void Chat::Hear(Player& sender, int type, const json::object& frame) {
  Talk& talk = talks[sender.id];
  const json::object body =
      frame.contains("b") && frame.at("b").is_object() ? frame.at("b").as_object() : json::object();
  if (!sender.place || !MayTalk(talk)) return;
  const std::string address = TextIn(frame, "a"), channel = TextIn(frame, "c"), receiver = TextIn(frame, "r");
  const std::string guild = sender.Get(&MinoData::guild);
  // Address and type must both fit; a known address with another type ends in the last branch and
  // is dropped.
  const auto is = [&](std::string_view wanted, M::BridgeEventType by) {
    return address == wanted && type == static_cast<int>(by);
  };
  // Unless a branch replaces it, those in the same place hear it, the sender included. It holds
  // references to locals, so it must not be kept beyond this call.
  std::function<bool(const Player&)> hears = [&](const Player& other) { return other.place == sender.place; };
  int most = mostLetters;
  const auto* told = body.if_contains("e");
  if (is("CHAT", M::BridgeEventType::PUB_C)) {
    if (!channel.empty()) return;
  } else if (is("ANIM", M::BridgeEventType::PUB_C)) {
    // A gesture may name a channel, but only that of the place where the sender is.
    if (!channel.empty() && channel != sender.place->id) return;
    most = longestGesture;
  } else if (is("CHAT_G", M::BridgeEventType::PUB_C)) {
    // The channel must be that of the sender's own guild, so nobody speaks into another one.
    if (guild.empty() || channel != "G_" + guild) return;
    hears = [&](const Player& other) { return other.Get(&MinoData::guild) == guild; };
  } else if (is("CHAT_P", M::BridgeEventType::TO)) {
    hears = [&](const Player& other) { return other.id == receiver; };
  } else if (is("CHAT_S", M::BridgeEventType::PUB_A)) {
    if (!MayTellAll(sender, talk)) return;
    hears = [](const Player&) { return true; };
  } else {
    return;
  }
  json::object said;
  // Whatever is refused or malformed is dropped without an answer to the sender.
  try {
    if (told && address == "CHAT_S")
      said["e"] = DuelIn(world.sheets, told->as_object());
    else
      said["d"] = Words(world.sheets, TextIn(body, "d"), most);
  } catch (const std::exception&) { return; } catch (const Refusal&) {
    return;
  }
  if (said.contains("d") && said.at("d").as_string().empty()) return;
  // The sender's id comes from the player on the server, not from the frame, so a client can't
  // speak in somebody else's name.
  json::object relayed{{"t", type}, {"a", address}, {"b", said}, {"h", {{"id", sender.id}}}};
  if (!channel.empty() && type == static_cast<int>(M::BridgeEventType::PUB_C)) relayed["c"] = channel;
  Send(world, relayed, hears);
}

void SayNearby(const World& world, const Player& speaker, std::string_view textKey) {
  Send(world,
       {{"t", static_cast<int>(M::BridgeEventType::PUB_C)},
        {"a", "CHAT"},
        {"b", {{"e", {{"TYPE", "TEXT"}, {"KEY", textKey}}}}},
        {"h", {{"id", speaker.id}}}},
       [&](const Player& other) { return other.place == speaker.place; });
}

// The player sees their own news at once; the others get it at least 7,500 ms after that player's
// previous one. Of many at the same moment, the second waits 7.5 seconds and the third 15. The
// 41st would wait 300 seconds and is dropped for the others, without taking up a turn.
void Announce(World& world, Player& player, json::object news) {
  constexpr int64_t between = minute / toAllEachMinute, isOld = 5 * minute;
  news["S"] = player.id;
  const json::object frame{{"t", static_cast<int>(M::BridgeEventType::PUB_A)},
                           {"a", "CHAT_S"},
                           {"b", {{"e", news}}},
                           {"h", {{"id", player.id}}}};
  if (player.connection) player.connection->Send(frame);
  const int64_t now = world.clock.Now(), due = std::max(now, player.nextNews);
  if (due - now >= isOld) return;
  player.nextNews = due + between;
  // Keeps the id and a copy of the frame instead of the player, who may be gone by then. Who hears
  // it is decided when it is sent.
  world.clock.After(due - now, [&world, frame, id = player.id] {
    Send(world, frame, [&](const Player& other) { return other.id != id; });
  });
}

}
