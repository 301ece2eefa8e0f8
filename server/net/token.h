// What an identity token says of itself, whose it is, the sign-in service has answered before; and keys.
#pragma once
#include <string>
#include <string_view>

namespace server {

bool TokenHolds(std::string_view token, std::string_view project, std::string_view server);  // for us, and not expired
bool IsKey(std::string_view id);  // may stand in a path of the database
std::string RandomKey();
bool Opens(std::string_view said, std::string_view key);  // as slowly for a good guess as for a bad one; never without

}
