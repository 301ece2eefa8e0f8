// Texts with places: "{0} of {1:N0}". They come from data sheets and code alike, so a wrong one never throws.
#pragma once
#include <span>

#include "lib/core/util/number_text.h"

namespace M {

struct FormatValue {
  std::string text;
  bool isNumber = false;
  FormatValue(std::string_view text) : text(text) {}
  FormatValue(const std::string& text) : text(text) {}
  FormatValue(const char* text) : text(text) {}
  template <class T>
    requires std::is_arithmetic_v<T>
  FormatValue(T number) : text(NumberText(number)), isNumber(true) {}
  FormatValue(bool flag) : text(flag ? "True" : "False") {}
};

std::string FormatAll(std::string_view text, std::span<const FormatValue> values);  // a place without a value stays
template <class... A> std::string Format(std::string_view text, const A&... values) {
  const std::array<FormatValue, sizeof...(A)> all{FormatValue(values)...};
  return FormatAll(text, all);
}

}
