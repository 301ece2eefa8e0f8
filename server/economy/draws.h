// Companions that somebody draws. Who draws often enough gets one of the best.
#pragma once
#include "server/changes.h"

namespace server {

struct World;

inline constexpr std::string_view drawsAvatars = "SUMMON_AVATAR",
                                  drawsPets = "SUMMON_PET";  // rewards and records alike

inline constexpr std::string_view bringsPet = "ADD_PET";  // a certain one

void Adopt(Changes&, const std::string& pet);  // who has nobody at their side walks on with it at once
// `counter`: whose promise of one of the best comes nearer; none: that of the first product which draws so.
void Draw(World&, Changes&, std::string_view what, const std::string& odds, int64_t times, std::string counter = {});

}
