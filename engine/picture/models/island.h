// Islands from a few outlines: layers of cut sheets, lowest first, then everything that stands on them.
#pragma once
#include "engine/picture/drawn.h"

namespace M {

struct Island : Counted {
  static Ptr<const Island> Get(const std::string& name, Vec2 landSize = Vec2(0));  // none: no such row
  Ptr<const Shape> ground, foam;
  Ptr<const Shape> ring;   // seen round a chosen one
  List<Drawn> props;       // with their shadows
  Drawn ShowFoam() const;  // breathes
};

}
