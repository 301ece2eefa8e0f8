#include "server/requests/request.h"

#include <cmath>

namespace server {

namespace {

const Refusal wrong{"WRONG_ARGUMENT"};

float Finite(const json::value& value) {
  if (!value.is_number()) throw wrong;
  double number = value.to_number<double>();
  if (!std::isfinite(number) || std::abs(number) > 1e6) throw wrong;
  return static_cast<float>(number);
}

const Address* FindAddress(std::string_view name) {
  for (auto table : {EventRequests(), ExplorationRequests(), GameRequests(), MinoRequests(), PlaceRequests(),
                     RankRequests(), UserRequests()})
    for (const Address& address : table)
      if (address.name == name) return &address;
  return nullptr;
}

}

std::string Request::Text(size_t place) const {
  if (place >= arguments.size() || !arguments[place].is_string()) throw wrong;
  return std::string(arguments[place].get_string());
}
int Request::Whole(size_t place) const {
  json::error_code fault;
  int number = place < arguments.size() && arguments[place].is_number() ? arguments[place].to_number<int>(fault) : -1;
  if (fault || number < 0) throw wrong;
  return number;
}
M::List<float> Request::Numbers(size_t place) const {
  if (place >= arguments.size() || !arguments[place].is_array()) throw wrong;
  M::List<float> numbers;
  for (auto& item : arguments[place].get_array()) numbers.push_back(Finite(item));
  return numbers;
}
M::Vec2 Request::Point(size_t place) const {
  auto numbers = Numbers(place);
  if (numbers.size() != 2) throw wrong;
  return {numbers[0], numbers[1]};
}

void Handle(Request& request, std::string_view name) {
  const Address* address = FindAddress(name);
  if (!address) throw Refusal{"NOT_SUPPORTED"};
  if (request.arguments.size() < address->least || request.arguments.size() > address->most) throw wrong;
  address->answer(request);
}

}
