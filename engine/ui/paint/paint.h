// Paints canvases: those in the world among what is see-through, those of the screens over everything or behind it.
#pragma once
#include "engine/ui/draw.h"

namespace M {

struct Camera;
struct View;
void PaintInWorld(const Camera&, const View&);
void PaintScreens(bool behind);  // behind the world: canvases of an order below 0, a sky say

}
