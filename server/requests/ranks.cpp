// Rankings.
#include "engine/base/hold.h"
#include "server/requests/request.h"
#include "server/social/rankings.h"

namespace server {

namespace {

// The number only says that it has changed: the power is known here.
void Power(Request& request) { request.Whole(0); }
void Refresh(Request& request) { GiveStatesOfRank(request.world, request.changes); }
void NoEvent(Request&) { throw Refusal{"NO_EVENT_RANKING"}; }

}

std::span<const Address> RankRequests() {
  static constexpr Address all[] = {{"Rank.Power", 1, 1, Power},
                                    {"Rank.Refresh", 0, 0, Refresh},
                                    {"Event.GetRank", 1, 1, NoEvent},
                                    {"Event.GetRankReward", 2, 2, NoEvent}};
  return all;
}

}
