// Blows and skills, as players ask for them.
#include "server/requests/request.h"

namespace server {

std::span<const Address> FightRequests() { return {}; }

}
