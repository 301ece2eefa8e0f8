// Motions of the look: how the joints are turned at a time.
#pragma once
#include "engine/picture/models/model.h"

namespace M {

struct Clip : Counted {
  static Ptr<const Clip> Get(const std::string& name);  // none: no such motion
  float length = 0;
  bool loop = false;
  List<std::pair<float, std::string>> calls;  // times and methods
  List<std::pair<float, Pose>> keys;
  void At(float time, Pose&) const;
};
void Blend(const Pose& from, Pose& to, float share);  // 0: from; angles go in a straight line

}
