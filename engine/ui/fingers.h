// Fingers that are down, and who holds them.
#pragma once
#include "engine/ui/input.h"

namespace M {

struct Finger {
  Pointer pointer{};
  double since = 0;                    // when it came down
  Ref<Touches> layer;                  // keeps it until release; none: screens without a layer of their own, or nothing
  Lease<Object> pressed;               // what it means to press; none: what has only just come there
  Lease<Object> up, click, drag;       // the first above the node that was hit to take such an act
  Vec3 held{0};                        // where it came down on what takes the click, in that one's own units
  Vec3 place{0};                       // where that one's middle was
  bool dragging = false, far = false;  // far: no tap any more
  bool isLifted = false;               // while its tap is told
  bool isFree = true;                  // has taken hold of nothing, or dragged what has gone
  Lease<Tap> tap, first;               // what it means in the world; what the first of these quick taps meant there
  Vec3 point{0};                       // in the world, where it came down
};
std::map<int, Finger>& Fingers();  // by id
void StepGestures();               // drag, pinch and twist, once a frame
void HandOutKeys();                // to the text field that has the focus
void LeaveUntouchedField();        // at once: what was pressed may read it

}
