// Guilds, and the places they bid for.
#include "server/requests/request.h"

namespace server {

std::span<const Address> GuildRequests() { return {}; }

}
