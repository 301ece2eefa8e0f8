// Products, draws and the stalls of merchants.
#include "server/requests/request.h"

namespace server {

std::span<const Address> ShopRequests() { return {}; }

}
