// One table of addresses: what each takes, and who answers it.
#pragma once
#include <span>

#include "server/world.h"

namespace server {

struct Request {
  World& world;
  Player& player;
  const json::array& arguments;
  Answer& answer;

  // Refuse with WRONG_ARGUMENT what is missing or of another kind.
  std::string Text(size_t place) const;
  int Whole(size_t place) const;
  M::List<float> Numbers(size_t place) const;
  M::Vec2 Point(size_t place) const;
};

struct Address {
  std::string_view name;
  size_t least, most;  // arguments
  void (*answer)(Request&);
};

std::span<const Address> EventRequests(), ExplorationRequests(), GameRequests(), MinoRequests(), PlaceRequests(),
    RankRequests(), UserRequests();

void ChangeItem(Request&, const std::string& item, int by);  // currencies too

// Refuses with NOT_SUPPORTED and WRONG_ARGUMENT.
void Handle(Request&, std::string_view address);

}
