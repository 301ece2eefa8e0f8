// Time passes in a place while somebody is there: in fixed steps and a fixed order, so that one seed gives one fight.
#pragma once
#include <cstdint>

namespace server {

struct Place;
struct World;

inline constexpr int64_t stepTime = 200;  // ms
void Step(World&, Place&);

}
