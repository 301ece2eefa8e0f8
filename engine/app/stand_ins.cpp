// Stand-ins for parts of the frame that are not there yet: whoever builds one removes its line. An empty file goes.
#include "engine/app/frame.h"
#include "engine/picture/drawn.h"

namespace M {

void StepTimelines() {}

void StepParticles() {}
void ShowParticles(List<Drawn>&) {}

}
