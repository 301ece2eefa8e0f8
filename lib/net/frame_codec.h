// Frames of the game socket: four bytes of length, the most significant first, then one JSON object.
#pragma once
#include <optional>

#include "engine/base/value.h"

namespace M {

std::string PackFrame(std::string_view body);

class FrameReader {  // puts together what the network splits and joins
 public:
  explicit FrameReader(size_t limit) : limit(limit) {}
  void Add(std::string_view bytes) { buffer.append(bytes); }
  std::optional<std::string> Next();  // Error: a length that can't be
  size_t Waiting() const { return buffer.size() - start; }

 private:
  std::string buffer;
  size_t start = 0, limit;
};

}
