/*
 * Walks a text once from left to right: doubled braces become one, a place with a value is
 * replaced, and the rest is copied byte by byte.
 */
#include "lib/core/util/format.h"

namespace M {

namespace {

// "{0}" or "{0:N0}" at the beginning of `text`: how long it is; 0 when it is no place or has no value.
size_t FillPlace(std::string_view text, std::span<const FormatValue> values, std::string& to) {
  const size_t end = text.find('}');
  if (end == text.npos) return 0;
  std::string_view inside = text.substr(1, end - 1), pattern;
  if (size_t colon = inside.find(':'); colon != inside.npos) {
    pattern = inside.substr(colon + 1);
    inside = inside.substr(0, colon);
  }
  auto index = TryNumber<size_t>(inside);
  // Nothing is written before this point, so the caller can copy the brace and go on: "{7}" with
  // two values stays "{7}".
  if (!index || *index >= values.size()) return 0;
  const FormatValue& value = values[*index];
  // Under N0 the number 1234 becomes "1,234", while the text "1234" stays.
  to += value.isNumber && !pattern.empty() ? NumberText(std::string_view(value.text), pattern) : value.text;
  return end + 1;
}

}

std::string FormatAll(std::string_view text, std::span<const FormatValue> values) {
  std::string all;
  while (!text.empty()) {
    size_t length = 1;
    if (text.starts_with("{{") || text.starts_with("}}")) {
      all += text[0];
      length = 2;
    } else if (text[0] != '{' || (length = FillPlace(text, values, all)) == 0) {
      all += text[0];
      length = 1;
    }
    text.remove_prefix(length);
  }
  return all;
}

}
