// What players say to each other: who may, how much of it, and who hears it.
#pragma once
#include <deque>

#include "server/world.h"

namespace server {

// A text that others will read: one line of at most so many wide letters. Refuses what steers a screen, and banned
// words, also with blanks between their letters.
std::string Words(const Sheets&, const std::string& text, int most);
std::string Name(const Sheets&, const std::string& text, int most);       // the same, without what nobody sees
std::string Lines(const Sheets&, std::string text, int most, int lines);  // the same, where breaks are welcome

class Chat {
 public:
  explicit Chat(World&);
  void Hear(Player& sender, int type, const json::object& frame);  // what doesn't fit is dropped in silence

 private:
  struct Talk {  // of one player
    std::deque<int64_t> lately, toAll;
    int64_t silentUntil = 0;
  };
  bool MayTalk(Talk&) const, MayTellAll(const Player&, Talk&) const;
  World& world;
  const int levelToTellAll;
  M::Dict<std::string, Talk> talks;
};

// What the server's own people say to all nearby: each reads the text of this key in their language.
void SayNearby(const World&, const Player&, std::string_view textKey);

// The server's own news to everybody: {"TYPE":"REINFORCE","S":user,"KEY":thing,"LV":7}, "ITEM" or "AVATAR". The player
// hears of it at once; the others one by one, as often as they hear somebody's words, while it is still news.
void Announce(World&, Player&, json::object news);

}
