// Main quests and the tutorial.
#include "server/requests/request.h"

namespace server {

std::span<const Address> QuestRequests() { return {}; }

}
