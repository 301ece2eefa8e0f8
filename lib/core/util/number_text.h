// Numbers from texts and back, the same in every country.
#pragma once
#include <charconv>
#include <cmath>
#include <optional>

#include "engine/base/value.h"

namespace M {

std::string_view Trim(std::string_view);
List<std::string_view> Split(std::string_view, char between);  // at least one piece

template <class T> std::optional<T> TryNumber(std::string_view text) {  // the whole text, blanks around it aside
  text = Trim(text);
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  T number{};
  auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (fault != std::errc() || end != text.data() + text.size()) return {};
  if constexpr (std::is_floating_point_v<T>)
    if (!std::isfinite(number)) return {};
  return number;
}
template <class T> T ParseNumber(std::string_view text) {
  if (auto number = TryNumber<T>(text)) return *number;
  throw Error("no number: " + std::string(text));
}

std::string ShortText(float);                                                // at most seven significant digits
std::string CountText(int64_t done, int64_t of, const char* between = "/");  // "3/10"

// Patterns: N0 (with thousands), F2 (places), D3 (digits), P0 (per cent), and drawn ones: 0, 0.0, 0.##, #,0.##
std::string NumberText(std::string_view number, std::string_view pattern);  // `number` as made above
template <class T>
  requires std::is_arithmetic_v<T>
std::string NumberText(T number, std::string_view pattern) {
  return NumberText(std::string_view(NumberText(number)), pattern);
}
inline std::string ChanceText(float percent) { return NumberText(percent, "0.####") + "%"; }  // "16.6667%"

}
