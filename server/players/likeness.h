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
  // "Аппа" is "Anna" as we draw it; "аппа" is, too, in small letters; "ПАША" is "Паша" in small letters alone.
  std::string drawn, smallDrawn, small;
};

}
