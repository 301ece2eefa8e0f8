// Stand-ins for parts of the frame that are not there yet: whoever builds one removes its line. An empty file goes.
#include "engine/app/frame.h"

namespace M {

void StepTimelines() {}

}
