// Stand-ins for parts of the frame that are not there yet: whoever builds one removes its line. An empty file goes.
#include "engine/app/driver.h"
#include "engine/app/frame.h"
#include "engine/picture/drawn.h"

namespace M {

void StepTimelines() {}

void StepParticles() {}
void ShowParticles(List<Drawn>&) {}

int Driver::Play(std::string_view) { throw Error("scripts can't be played yet"); }

}
