/*
 * Defines PaintCanvases with an empty body: calling it draws nothing.
 */
#include "engine/ui/paint.h"

namespace M {

void PaintCanvases(const Camera&) {}

}
