// Friends, boards, mail, rankings and leagues.
#include "server/requests/request.h"

namespace server {

namespace {

void Nothing(Request&) {}

}

std::span<const Address> PeopleRequests() {
  static constexpr Address all[] = {{"Rank.Power", 1, 1, Nothing}, {"Rank.Refresh", 0, 0, Nothing}};
  return all;
}

}
