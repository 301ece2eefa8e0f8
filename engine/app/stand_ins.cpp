// Stand-ins for parts of the frame that are not there yet: whoever builds one removes its line. An empty file goes.
#include "engine/app/frame.h"

namespace M {

void ReadDevice() {}

void StepFixedTweens() {}

void StepBodies() {}

void StepTweens() {}

void StepTimelines() {}

void StepParticles() {}

void DrawFrame() {}

DeviceInput& TheDeviceInput() {
  static DeviceInput& input = *new DeviceInput;
  return input;
}

}
