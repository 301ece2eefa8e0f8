#include "server/happened.h"

namespace server {

void Happened(World&, Changes&, std::string_view, const M::Dict<std::string, std::string>&, int) {}

}
