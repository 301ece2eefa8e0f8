// Missions, and quests beside the main ones.
#include "server/requests/request.h"

namespace server {

std::span<const Address> MissionRequests() { return {}; }

}
