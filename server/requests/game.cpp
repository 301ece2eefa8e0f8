#include "server/requests/request.h"

namespace server {

namespace {

void SetFCM(Request& request) {  // never in the account's record, which others can read
  request.player.pushToken = request.arguments[0].is_null() ? "" : request.Text(0);
  request.world.changed();
}

void Nothing(Request&) {}

}

std::span<const Address> GameRequests() {
  static constexpr Address all[] = {{"Game.SetFCM", 1, 1, SetFCM}};
  return all;
}
std::span<const Address> RankRequests() {
  static constexpr Address all[] = {{"Rank.Power", 1, 1, Nothing}, {"Rank.Refresh", 0, 0, Nothing}};
  return all;
}

}
