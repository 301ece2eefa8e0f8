#include "server/requests/request.h"

#include <boost/json/parse.hpp>
#include <cmath>

#include "engine/base/hold.h"
#include "server/social/chat.h"

namespace server {

namespace {

const Refusal wrong{"WRONG_ARGUMENT"};

float Finite(const json::value& value) {
  if (!value.is_number()) throw wrong;
  double number = value.to_number<double>();
  if (!std::isfinite(number) || std::abs(number) > 1e6) throw wrong;
  return static_cast<float>(number);
}
int WholeOf(const json::value& value) {
  json::error_code fault;
  const int number = value.is_number() ? value.to_number<int>(fault) : -1;
  if (fault || number < 0) throw wrong;
  return number;
}
std::string TextOf(const json::value& value) {
  if (!value.is_string()) throw wrong;
  return std::string(value.get_string());
}

// Lists and objects. Over HTTP they come as text.
json::value Inner(const json::array& arguments, size_t place) {
  if (place >= arguments.size()) throw wrong;
  if (!arguments[place].is_string()) return arguments[place];
  json::error_code fault;
  json::value read = json::parse(arguments[place].get_string(), fault);
  if (fault) throw wrong;
  return read;
}
template <class T> M::Dict<std::string, T> DictFrom(const json::value& value, T (*read)(const json::value&)) {
  if (!value.is_object()) throw wrong;
  M::Dict<std::string, T> all;
  for (auto& entry : value.get_object()) all[std::string(entry.key())] = read(entry.value());
  return all;
}
template <class T> M::List<T> ListFrom(const json::value& value, T (*read)(const json::value&)) {
  if (!value.is_array()) throw wrong;
  M::List<T> all;
  for (auto& item : value.get_array()) all.push_back(read(item));
  return all;
}

const Address* FindAddress(std::string_view name) {
  for (auto table : {CompanionRequests(), CraftRequests(), EventRequests(),   ExplorationRequests(), FightRequests(),
                     GameRequests(),      GuildRequests(), ItemRequests(),    LeagueRequests(),      MailRequests(),
                     MarketRequests(),    MinoRequests(),  MissionRequests(), PeopleRequests(),      PlaceRequests(),
                     QuestRequests(),     RankRequests(),  ShopRequests(),    SkillRequests(),       TradeRequests(),
                     UserRequests()})
    for (const Address& address : table)
      if (address.name == name) return &address;
  return nullptr;
}

}

std::string Request::Text(size_t place) const {
  if (place >= arguments.size()) throw wrong;
  return TextOf(arguments[place]);
}
std::string Request::Words(size_t place, int most) const { return server::Words(world.sheets, Text(place), most); }
int Request::Whole(size_t place) const {
  if (place >= arguments.size()) throw wrong;
  return WholeOf(arguments[place]);
}
int Request::Number(size_t place, int most) const {
  const int number = Whole(place);
  if (number < 1 || number > most) throw wrong;
  return number;
}
bool Request::On(size_t place) const {
  if (place >= arguments.size() || !arguments[place].is_bool()) throw wrong;
  return arguments[place].get_bool();
}
M::Vec2 Request::Point(size_t place) const {
  auto numbers = Numbers(place);
  if (numbers.size() != 2) throw wrong;
  return {numbers[0], numbers[1]};
}
M::List<float> Request::Numbers(size_t place) const { return ListFrom(Inner(arguments, place), Finite); }
M::List<std::string> Request::Texts(size_t place) const { return ListFrom(Inner(arguments, place), TextOf); }
M::List<int> Request::Wholes(size_t place) const { return ListFrom(Inner(arguments, place), WholeOf); }
M::Dict<std::string, int> Request::Counts(size_t place) const { return DictFrom(Inner(arguments, place), WholeOf); }
M::Dict<std::string, std::string> Request::Named(size_t place) const {
  return DictFrom(Inner(arguments, place), TextOf);
}
int Request::Limit(const std::string& name) const {
  return world.sheets.Share<M::Dict<std::string, int>>("INT_MAP").At(name);
}

void Handle(Request& request, std::string_view name) {
  const Address* address = FindAddress(name);
  if (!address) throw Refusal{"NOT_SUPPORTED"};
  if (request.arguments.size() < address->least || request.arguments.size() > address->most) throw wrong;
  address->answer(request);
}

}
