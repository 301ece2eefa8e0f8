// The bag, the forge and the workshop.
#include "server/requests/request.h"

namespace server {

std::span<const Address> ItemRequests() { return {}; }

}
