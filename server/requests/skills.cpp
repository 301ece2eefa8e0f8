// What a character learns and carries, and how it grows.
#include "server/requests/request.h"

namespace server {

std::span<const Address> SkillRequests() { return {}; }

}
