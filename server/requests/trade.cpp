// The exchange between players.
#include "server/requests/request.h"

namespace server {

std::span<const Address> TradeRequests() { return {}; }

}
