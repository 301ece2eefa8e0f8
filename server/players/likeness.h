// What a name looks like: whoever is called as somebody else is, to the eye, is taken for them.
#pragma once
#include <string>
#include <string_view>

namespace server {

class Likeness {  // it takes a moment to find out, so it's kept beside the name
 public:
  Likeness() = default;
  explicit Likeness(std::string_view name);
  bool IsOf(const Likeness& other) const { return written == other.written || small == other.small; }

 private:
  std::string written, small;  // "PeIl" is "Pell" as it is written, "pELL" in small letters
};

}
