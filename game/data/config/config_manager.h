// The game's numbers and rules, read from the two configuration sheets at each start. They stand beside this file, a
// header for each subject.
#pragma once

namespace ConfigManager {

void Init();  // stops at the first missing or broken value; what was read before it counts
inline void Dispose() {}
extern void (*PrepareGacha)();  // by whoever draws

}
