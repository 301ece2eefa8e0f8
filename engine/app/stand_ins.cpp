// Stand-ins for parts of the frame that are not there yet: whoever builds one removes its line. An empty file goes.
#include "engine/app/driver.h"
#include "engine/app/frame.h"

namespace M {

void StepFixedTweens() {}

void StepTweens() {}

void StepTimelines() {}

void StepParticles() {}

bool Sending() { return false; }

int Driver::Play(std::string_view) { throw Error("scripts can't be played yet"); }

}
