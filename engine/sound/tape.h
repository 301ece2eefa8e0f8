// Writes what is heard into a .wav file, which is whole at any time.
#pragma once
#include <fstream>

#include "engine/base/value.h"

namespace M {

class Tape {
 public:
  explicit Tape(std::string_view file);
  void Add(const std::vector<float>& leftAndRight);

 private:
  std::ofstream out;
  uint32_t bytes = 0;
};

}
