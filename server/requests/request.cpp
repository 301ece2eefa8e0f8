/*
 * Finds who answers a request and checks its arguments beforehand. The tables of all subjects are
 * joined once into one list; Handle takes the first row with the right name whose arguments fit in
 * number, kind and size, then checks what they name and calls its function. The answering
 * functions can therefore read their arguments by place without testing kinds again. AskFor goes
 * the same way for a player who isn't there, and takes that player's changes back if the request
 * is refused.
 */
#include "server/requests/request.h"

#include <boost/json/parse.hpp>
#include <cmath>

#include "server/players/undo.h"
#include "server/social/chat.h"

namespace server {

namespace {

int LimitOf(const World& world, const std::string& name) {
  return world.sheets.Share<M::Dict<std::string, int>>("INT_MAP").At(name);
}

// For text, most is a length in bytes; for numbers it is the highest value, itself allowed.
bool FitsOne(const Argument& takes, int most, const json::value& value) {
  switch (takes.kind) {
    case Argument::text:
      return value.is_string() && value.get_string().size() <= static_cast<size_t>(most);
    case Argument::flag:
      return value.is_bool();
    default: {
      // What isn't a number becomes NAN, which fails both comparisons and so is refused. Except
      // for the kind number, 3.0 passes and 3.5 doesn't.
      const double number = value.is_number() ? value.to_number<double>() : NAN;
      return number >= takes.least && number <= most &&
             (takes.kind == Argument::number || number == std::floor(number));
    }
  }
}

// Over HTTP lists come as text.
void Open(json::value& value) {
  if (!value.is_string()) return;
  boost::system::error_code fault;
  json::value read = json::parse(value.get_string(), fault);
  // Text that isn't JSON stays as it is and then fails the test for a list or a table.
  if (!fault) value = std::move(read);
}

bool Fits(const World& world, const Argument& takes, json::value& value) {
  // Null is settled first, so the tests below needn't expect it as the argument itself.
  if (value.is_null()) return takes.mayBeNull;
  // A named limit comes from the sheets and takes the place of the fixed one.
  const int most = takes.limit ? LimitOf(world, takes.limit) : takes.most;
  const auto fits = [&](const json::value& one) { return FitsOne(takes, most, one); };
  const auto holds = [&](size_t count) {
    return count >= static_cast<size_t>(takes.fewest) && count <= static_cast<size_t>(takes.largest);
  };
  // Single values are not opened, so a text that happens to look like a list stays text.
  if (takes.shape == Argument::one) return fits(value);
  Open(value);
  if (takes.shape == Argument::list)
    return value.is_array() && holds(value.get_array().size()) && std::ranges::all_of(value.get_array(), fits);
  return value.is_object() && holds(value.get_object().size()) &&
         std::ranges::all_of(value.get_object(), [&](auto& entry) {
           // The keys come from the client too, so they are held to the length of an ordinary key.
           return entry.key().size() <= static_cast<size_t>(aKey.most) && fits(entry.value());
         });
}

// Unused places in takes are of the kind nothing and must stand after the used ones, since the
// arguments are matched by index up to the count. Lists sent as text are replaced by what they
// hold, so the arguments may come back changed even if the answer is no.
bool Fits(const World& world, const Address& address, json::array& arguments) {
  const size_t count =
      std::ranges::count_if(address.takes, [](auto& takes) { return takes.kind != Argument::nothing; });
  if (arguments.size() != count) return false;
  for (size_t i = 0; i < count; ++i)
    if (!Fits(world, address.takes[i], arguments[i])) return false;
  return true;
}

// Goes down into lists and tables so that every text in them is checked; nulls and numbers pass.
// The caller must have made sure that takes has a check.
void CheckNamed(const Request& request, const Argument& takes, const json::value& value) {
  if (value.is_string()) takes.check(request, std::string(value.get_string()));
  if (value.is_array())
    for (auto& one : value.get_array()) CheckNamed(request, takes, one);
  if (value.is_object())
    for (auto& entry : value.get_object()) CheckNamed(request, takes, entry.value());
}

}

// Built at the first call and kept. Rows of one name stay in the order of their table, which
// decides who is tried first.
const M::List<Address>& AllAddresses() {
  static const M::List<Address> all = [] {
    M::List<Address> all;
    for (auto table : {CompanionRequests(), CraftRequests(), EventRequests(),   ExplorationRequests(), FightRequests(),
                       GameRequests(),      GuildRequests(), ItemRequests(),    LeagueRequests(),      MailRequests(),
                       MarketRequests(),    MinoRequests(),  MissionRequests(), PeopleRequests(),      PlaceRequests(),
                       QuestRequests(),     RankRequests(),  ShopRequests(),    SkillRequests(),       TradeRequests(),
                       UserRequests()})
      all.insert(all.end(), table.begin(), table.end());
    return all;
  }();
  return all;
}
bool IsAddress(std::string_view name) {
  return std::ranges::any_of(AllAddresses(), [&](auto& address) { return address.name == name; });
}

// An argument that may be null reads as empty text.
std::string Request::Text(size_t place) const { return arguments.at(place).is_null() ? "" : As<std::string>(place); }
std::string Request::Words(size_t place, int most) const { return server::Words(world.sheets, Text(place), most); }
M::Vec2 Request::Point(size_t place) const {
  const auto numbers = Numbers(place);
  return {numbers.at(0), numbers.at(1)};
}
int Request::Limit(const std::string& name) const { return LimitOf(world, name); }

void CheckThing(const Request& request, const std::string& id) {
  if (!request.player.Things().contains(id)) throw Refusal{"NOT_ENOUGH_ITEM"};
}

void Handle(Request& request, std::string_view name) {
  if (!IsAddress(name)) throw Refusal{"NOT_SUPPORTED"};
  for (const Address& address : AllAddresses()) {
    // A fresh copy for every row of that name, because Fits may change it before it fails. The
    // next row must see the arguments as they were sent.
    json::array arguments = address.name == name ? request.arguments : json::array();
    if (address.name != name || !Fits(request.world, address, arguments)) continue;
    request.arguments = std::move(arguments);
    // The row is chosen by now. A thing that isn't found refuses the whole request, and no other
    // row is tried.
    for (size_t i = 0; i < request.arguments.size(); ++i)
      if (address.takes[i].check) CheckNamed(request, address.takes[i], request.arguments[i]);
    return address.answer(request);
  }
  throw Refusal{"WRONG_ARGUMENT"};
}

void AskFor(World& world, Player& player, std::string_view address, json::array arguments) {
  // Takes what would have been told to the player and is dropped at the end.
  Answer unheard;
  // Must be made before the request runs, since it has to know the state to go back to. It covers
  // this player only.
  Undo undo(player);
  try {
    Request request{world, player, std::move(arguments), unheard, {world, player, unheard}};
    Handle(request, address);
  } catch (...) {
    undo.TakeBack();
    throw;
  }
  // A request that only read something leaves nothing to settle.
  if (undo.HasChanged()) world.Settle(player);
}

}
