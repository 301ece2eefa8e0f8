// The world's state and the few operations on it that requests are written with.
#pragma once
#include "server/answer.h"
#include "server/clock.h"
#include "server/net/cloud.h"
#include "server/place.h"
#include "server/players/player.h"
#include "server/sheets.h"
#include "server/social/guilds.h"
#include "server/social/leagues.h"

namespace server {

struct World {
  static constexpr const char* home = "VILLIGE";
  Clock clock;
  Luck luck;
  Sheets sheets;
  Cloud cloud;
  std::string serverName = "ASIA1", host = "127-0-0-1";
  M::Dict<std::string, std::unique_ptr<Player>> players;
  M::Dict<std::string, std::unique_ptr<Place>> places;
  std::function<void()> changed;  // something must be saved
  M::Dict<std::string, std::unique_ptr<Guild>> guilds = {};
  M::Dict<std::string, League> leagues = {};  // by path

  Place& Home(const Player&);  // the village
  // Refuses with NOT_FOUND_MAP or OVERCROWDING. Channel −1: the first with room. Once all on the map's list are full,
  // another one opens: no crowd closes a land.
  Place& Find(const std::string& mapKey, const Player& guest, int channel = -1);
  Place& Open(const std::string& id, const M::Ptr<MapAssetData>&, int channel);  // the one with this id, or a new one
  Place& Island(const std::string& owner);
  Place& GuildPlace(const std::string& mapKey, const Player&);  // of the player's guild; refuses without one
  Place& Run(const std::string& mapKey, const Player&);         // a new one, of the player's own, but for PUBLIC
  Place& Together(const M::Ptr<MapAssetData>&, const Player&);  // with whoever else goes at that time, if there is room
  void Enter(Player&, Place&, M::Vec2 at);                      // the player's records and everybody's presence list
  void Put(Player&, Place&, M::Vec2 at) const;                  // of that, what the place knows
  void ShowPresence(const Player&, const Place* now, const Place* before);  // and what others look up
  void Leave(Player&);                                                      // the connection has ended
  void Move(Player&, Place&, Answer&);                                      // to another place, by records in one list
  static void Tell(const Place&, const json::array& records,
                   const Fighter* but = nullptr);  // everybody there, in one list
  void SpendTime(Player&, Place&);                 // what has passed there, where it is limited
  void PutDown(const Player&);                     // what they carry: it stays here
  void LimitStay(Player&);                         // home once the time is over that is left for this region
  void Settle(Player&);  // once something of theirs has changed: stats, the save, what others read of them
  void EachStep();       // fights go on, everywhere
  void ForgetEmptyPlaces();
  // Who is called so, to the eye. For whoever asks for the name: but for themselves, and whom they look like already,
  // unless it is that one's to the letter.
  Player* Named(std::string_view name, const Player* asking = nullptr);
  void WriteUser(Player&, bool online), WriteMino(Player&);
  void WriteLoad();
};

}
