/*
 * Converts and compares text byte by byte without asking the locale, so the bytes of a UTF-8
 * letter such as É stay as they are.
 */
#include "engine/base/text.h"

#include <algorithm>

namespace M {

namespace {

char Small(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
char Large(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }

}

std::string Lower(std::string_view text) {
  std::string lower(text);
  std::ranges::transform(lower, lower.begin(), Small);
  return lower;
}
std::string Upper(std::string_view text) {
  std::string upper(text);
  std::ranges::transform(upper, upper.begin(), Large);
  return upper;
}
// Compares without making copies; texts of different length are never the same.
bool SameButForCase(std::string_view a, std::string_view b) { return std::ranges::equal(a, b, {}, Small, Small); }

}
