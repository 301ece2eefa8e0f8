#include "engine/base/text.h"

#include <algorithm>

namespace M {

namespace {

char Small(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
char Large(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }

}

std::string Lower(std::string text) {
  std::ranges::transform(text, text.begin(), Small);
  return text;
}
std::string Upper(std::string text) {
  std::ranges::transform(text, text.begin(), Large);
  return text;
}
bool SameButForCase(std::string_view a, std::string_view b) { return std::ranges::equal(a, b, {}, Small, Small); }

}
