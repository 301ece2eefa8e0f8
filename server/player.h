// One player as the server keeps them: everything the client is shown, and what it never sees.
#pragma once
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include "engine/base/value.h"

namespace server {

namespace json = boost::json;
class Connection;
struct Answer;
class Clock;
struct Place;

struct Player {
  std::string id;
  json::object state;    // "LoadData", "MinoData", "ShopData", "FriendsData" as in the first push
  json::object account;  // what the sign-in service needs to know them again
  std::string name, pushToken;
  json::object coupons;  // when each was redeemed
  int64_t created = 0, seen = 0;
  json::object trades;    // what they have on the exchange, by id
  json::array tradeLog;   // what they sold there last
  int64_t lastThing = 1;  // the number in the newest id of a single thing: a new player's sword has the first
  bool deleted = false;   // the player asked for it: nothing of them is kept

  std::shared_ptr<Connection> connection;  // none: away
  void Push(const Answer&) const;          // nobody hears it while they are away
  json::object shown;                      // their record in the database, but for the character
  Place* place = nullptr;

  // Where they stand. A walk is worked out when somebody asks.
  M::Vec2 from{0};
  M::List<M::Vec2> path;
  int64_t walkStart = 0;
  float walked = 0;  // since the last line in the log

  M::Vec2 At(int64_t now) const;
  bool Walks(int64_t now) const;
  void TakeAccount(const json::object& given);
  void Stand(M::Vec2), Walk(M::Vec2 start, M::List<M::Vec2> points, int64_t now);
  float Speed() const;

  // What the client registers under this name: "LoadData", "Preset", "InventoryData" …
  json::object& Model(std::string_view name);
  const json::object& Model(std::string_view name) const { return const_cast<Player*>(this)->Model(name); }
  int Level() const { return Mino().at("level").to_number<int>(); }
  json::object& Mino() { return state.at("MinoData").as_object(); }
  const json::object& Mino() const { return state.at("MinoData").as_object(); }
  json::object& Character() { return Mino().at("characterData").as_object(); }
  std::string Layer(bool byGuild) const;  // who is a friend in a fight
  void KeepPosition(int64_t now);         // into the character's record

  json::object Save() const;
  // What a new player has and an older save lacks is completed.
  static Player Load(const std::string& id, const json::object& saved, const json::object& fresh);
  static Player New(const std::string& id, json::object state, const std::string& name, int64_t now);
};

int64_t TimeLeft(const Player&, const std::string& region);  // ms, in places that take it

}
