/*
 * Cuts text into pieces and writes numbers as short decimals. Trim and Split return views into the
 * caller's text, which must outlive them.
 */
#include "lib/core/number_text.h"

namespace M {

std::string_view Trim(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\v\f";
  size_t first = text.find_first_not_of(blanks);
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// "a,,b" gives "a", "" and "b"; empty text gives one empty piece.
List<std::string_view> Split(std::string_view text, char between) {
  List<std::string_view> pieces;
  for (size_t end; (end = text.find(between)) != text.npos; text.remove_prefix(end + 1))
    pieces.push_back(text.substr(0, end));
  pieces.push_back(text);
  return pieces;
}

namespace {

template <class T> std::string Shortest(T number) {
  // Room enough for fixed notation: 5e-324 has 323 zeros behind the point.
  char digits[400];
  auto end = std::to_chars(digits, digits + sizeof digits, number, std::chars_format::fixed).ptr;
  std::string text(digits, end);
  return text == "-0" ? "0" : text;
}

}

std::string NumberText(double number) { return Shortest(number); }
// Kept apart from double: 0.1f gives "0.1", but widened first it would give "0.10000000149011612".
std::string NumberText(float number) { return Shortest(number); }

}
