// One table of addresses: what each takes, and who answers it.
#pragma once
#include <span>

#include "server/changes.h"
#include "server/world.h"

namespace server {

struct Request {
  World& world;
  Player& player;
  const json::array& arguments;
  Answer& answer;
  Changes changes;  // of the player's state, told in the answer

  // Refuse with WRONG_ARGUMENT what is missing or of another kind. Whole numbers are never negative.
  std::string Text(size_t place) const;
  std::string Words(size_t place, int most) const;  // that others will read: so many wide letters, one line, no bans
  int Whole(size_t place) const;
  int Number(size_t place, int most) const;  // from 1 on
  bool On(size_t place) const;
  M::Vec2 Point(size_t place) const;
  M::List<float> Numbers(size_t place) const;
  M::List<std::string> Texts(size_t place) const;
  M::List<int> Wholes(size_t place) const;
  M::Dict<std::string, int> Counts(size_t place) const;         // {item: n}
  M::Dict<std::string, std::string> Named(size_t place) const;  // {slot: id}

  int Limit(const std::string& name) const;  // "TRADE_MAX", as clients know it too
};

struct Address {
  std::string_view name;
  size_t least, most;  // arguments
  void (*answer)(Request&);
};

void Rename(Request&, const std::string& name);
void SetLook(Request&, const json::object& customData);  // GENDER and other choices, each a number

// A table a subject.
std::span<const Address> CompanionRequests(), CraftRequests(), EventRequests(), ExplorationRequests(), FightRequests(),
    GameRequests(), GuildRequests(), ItemRequests(), LeagueRequests(), MailRequests(), MarketRequests(), MinoRequests(),
    MissionRequests(), PeopleRequests(), PlaceRequests(), QuestRequests(), RankRequests(), ShopRequests(),
    SkillRequests(), TradeRequests(), UserRequests();

std::string SlotOf(const Request&, const std::string& id);            // where a single thing is worn; empty: it isn't
void UseUp(Request&, const std::string& id, const std::string& key);  // a single one, neither worn nor locked
void UseThings(Request&, const std::string& key, int count);          // from the bag: eats, drinks, opens them

// Refuses with NOT_SUPPORTED and WRONG_ARGUMENT.
void Handle(Request&, std::string_view address);

}
