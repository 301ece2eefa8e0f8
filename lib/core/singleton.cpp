/*
 * Builds a singleton's object name: brackets outside, dots for ::, so A::B gives [A.B].
 */
#include "lib/core/singleton.h"

namespace M {

std::string SingletonName(std::string_view fullClassName) {
  std::string name = "[" + std::string(fullClassName) + "]";
  for (size_t at; (at = name.find("::")) != name.npos;) name.replace(at, 2, ".");
  return name;
}

}
