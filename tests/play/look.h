// What stands on the screens, in words: texts and pictures from the back to the front, but for the display's own.
#pragma once
#include <string>
#include <vector>

namespace M {

using Look = std::vector<std::string>;

Look LookAround();
std::string Lasting(std::string line);  // without times, which run on, and names, which each player has
std::string Changes(const Look& before, const Look& now);  // the first few; empty: none

}
