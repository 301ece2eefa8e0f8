// Rankings.
#include "engine/base/hold.h"
#include "server/requests/request.h"
#include "server/social/rankings.h"

namespace server {

namespace {

// The number only says that it has changed: the power is known here.
void Power(Request&) {}
void Refresh(Request& request) { GiveStatesOfRank(request.world, request.changes); }
void NoEvent(Request&) { throw Refusal{"NO_EVENT_RANKING"}; }

}

std::span<const Address> RankRequests() {
  static constexpr Address all[] = {{"Rank.Power", Power, {aWhole}},
                                    {"Rank.Refresh", Refresh},
                                    {"Event.GetRank", NoEvent, {aKey}},
                                    {"Event.GetRankReward", NoEvent, {aKey, aKey}}};
  return all;
}

}
