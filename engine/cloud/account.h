// What the database needs to know of whoever is signed in.
#pragma once
#include "engine/cloud/cloud.h"

namespace M {

struct CloudAddresses {
  std::string apiKey, signInPeer, databasePeer;
  bool operator==(const CloudAddresses&) const = default;
};
const CloudAddresses& TheCloud();

Task<std::string> CurrentToken(bool fresh);  // empty: nobody is signed in
Event<>& UserChanged();                      // to another one, or none

}
