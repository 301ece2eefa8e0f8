// Avatars, pets, weapon looks, artifacts, cards and collections.
#include "server/requests/request.h"

namespace server {

std::span<const Address> CompanionRequests() { return {}; }

}
