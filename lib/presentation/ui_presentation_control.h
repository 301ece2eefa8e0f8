// Celebrations and offers wait here until the player is free to look: in a place, no scene playing, no popup open.
#pragma once
#include "engine/base/call.h"

namespace M {

struct UIPresentationControl {
  static List<Callback<>> PresentationQueue;
  static void Init(), Dispose();
  static void AddPresentation(Callback<> action);                // now, or as soon as there is time
  static void ShowPresentation(Callback<> onPresentationStart);  // now or never
  static void CheckPresentation();                               // the next one, if there is time
};

}
