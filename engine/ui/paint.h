// Paints canvases: those of the screens by the camera of their layer, those in the world among what is see-through.
#pragma once
#include "engine/ui/draw.h"

namespace M {

struct Camera;
void PaintCanvases(const Camera&);

}
