// One table of addresses: what each takes, and who answers it.
#pragma once
#include <span>

#include "server/changes.h"
#include "server/requests/argument.h"
#include "server/world.h"

namespace server {

struct Request {
  World& world;
  Player& player;
  json::array arguments;  // as the table has them
  Answer& answer;
  Changes changes;  // of the player's state, told in the answer

  std::string Text(size_t place) const;             // none: empty
  std::string Words(size_t place, int most) const;  // that others will read: so many wide letters, one line, no bans
  int Whole(size_t place) const { return As<int>(place); }
  float Number(size_t place) const { return As<float>(place); }
  bool On(size_t place) const { return As<bool>(place); }
  M::Vec2 Point(size_t place) const;
  M::List<float> Numbers(size_t place) const { return As<M::List<float>>(place); }
  M::List<std::string> Texts(size_t place) const { return As<M::List<std::string>>(place); }
  M::List<int> Wholes(size_t place) const { return As<M::List<int>>(place); }
  M::Dict<std::string, int> Counts(size_t place) const { return As<M::Dict<std::string, int>>(place); }
  M::Dict<std::string, std::string> Named(size_t place) const { return As<M::Dict<std::string, std::string>>(place); }
  template <class Row> M::Ptr<Row> RowOf(size_t place) const { return world.sheets.Find<Row>(Text(place)); }

  int Limit(const std::string& name) const;  // "TRADE_MAX", as clients know it too
  template <class T> T As(size_t place) const {
    T value{};
    M::FromJson(value, arguments.at(place));
    return value;
  }
};

struct Address {
  std::string_view name;  // one may stand here twice, if it takes other arguments
  void (*answer)(Request&);
  Argument takes[5] = {};
};
const M::List<Address>& AllAddresses();

// ---------------------------------------------------------------- what arguments name

template <class Row> void CheckRow(const Request& request, const std::string& key) {
  if (!request.world.sheets.Find<Row>(key)) throw Refusal{"NOT_FOUND_DATA"};
}
template <class Row> constexpr Argument aRow{.kind = Argument::text, .most = aKey.most, .check = CheckRow<Row>};

void CheckThing(const Request&, const std::string& id);
constexpr Argument aThing{.kind = Argument::text, .most = aKey.most, .check = CheckThing};  // a single one of theirs

void Rename(Request&, const std::string& name);
void SetLook(Request&, const M::Dict<std::string, int>& look);

// A table a subject.
std::span<const Address> CompanionRequests(), CraftRequests(), EventRequests(), ExplorationRequests(), FightRequests(),
    GameRequests(), GuildRequests(), ItemRequests(), LeagueRequests(), MailRequests(), MarketRequests(), MinoRequests(),
    MissionRequests(), PeopleRequests(), PlaceRequests(), QuestRequests(), RankRequests(), ShopRequests(),
    SkillRequests(), TradeRequests(), UserRequests();

std::string SlotOf(const Request&, const std::string& id);            // where a single thing is worn; empty: it isn't
void UseUp(Request&, const std::string& id, const std::string& key);  // a single one, neither worn nor locked
void UseThings(Request&, const std::string& key, int count);          // from the bag: eats, drinks, opens them

bool IsAddress(std::string_view name);
void Handle(Request&, std::string_view address);  // refuses with NOT_SUPPORTED and WRONG_ARGUMENT
void AskFor(World&, Player&, std::string_view address, json::array arguments);  // who isn't there; the same refusals

}
