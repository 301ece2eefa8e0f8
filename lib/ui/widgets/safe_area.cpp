/*
 * Sets a rect's anchors to the safe part of the screen, and again when the device reports another
 * area or size. Refresh stores both before Apply, which reads the screen size from there; a change
 * of ConformX or ConformY alone is not noticed.
 */
#include "lib/ui/widgets/safe_area.h"

#include "engine/app/app.h"

namespace M {

void SafeArea::Created() {
  rectTrans = object->Get<Rect>();
  if (!rectTrans) Log(Level::Error, "Cannot apply safe area - no RectTransform found on " + object->name);
}

void SafeArea::Refresh() {
  const Area safe = Device::SafeArea();
  const Vec2 screen = Device::Screen();
  if (safe.min == LastSafeArea.min && safe.size == LastSafeArea.size && screen == LastScreenSize) return;
  LastSafeArea = safe;
  LastScreenSize = screen;
  Apply(safe);
}

void SafeArea::Apply(Area safe) {
  const Vec2 screen = LastScreenSize;
  if (!ConformX) {
    safe.min.x = 0;
    safe.size.x = screen.x;
  }
  if (!ConformY) {
    safe.min.y = 0;
    safe.size.y = screen.y;
  }
  if (!rectTrans || screen.x <= 0 || screen.y <= 0) return;
  // A safe strip from 100 to 1900 on a screen 2000 high gives 0.05 and 0.95.
  const Vec2 low = safe.min / screen, high = safe.Max() / screen;
  if (low.x < 0 || low.y < 0 || high.x < 0 || high.y < 0) return;
  rectTrans->at.min = low;
  rectTrans->at.max = high;
  const float height = rectTrans->Size().y;
  top = (1 - high.y) * height;
  bottom = low.y * height;
  unSafeHeight = top + bottom;
}

}
