// What a name looks like: whoever is called as somebody else is, to the eye, is taken for them.
#pragma once
#include <string>
#include <string_view>

namespace server {

class Likeness {  // it takes a moment to find out, so it's kept beside the name
 public:
  Likeness() = default;
  explicit Likeness(std::string_view name);
  bool IsOf(const Likeness& other) const {
    return drawn == other.drawn || smallDrawn == other.smallDrawn || small == other.small;
  }

 private:
  // "Anna" is "Аппа" as we draw it, "аппа" in small letters then, "ANNA" in small letters anywhere.
  std::string drawn, smallDrawn, small;
};

}
