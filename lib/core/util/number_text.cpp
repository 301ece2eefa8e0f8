/*
 * Cuts texts apart and writes numbers by patterns, working on their decimal digits. NumberText
 * sends a letter with a count straight to Decimal and a drawn pattern through Drawn; what is no
 * plain number, or has no usable pattern, comes back unchanged. On both ways per cent is applied
 * before rounding, or the places it needs would be lost.
 */
#include "lib/core/util/number_text.h"

namespace M {

std::string_view Trim(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\v\f";
  size_t first = text.find_first_not_of(blanks);
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// Empty pieces are kept: "a,,b" gives three, and an empty text gives one empty piece.
List<std::string_view> Split(std::string_view text, char between) {
  List<std::string_view> pieces;
  for (size_t end; (end = text.find(between)) != text.npos; text.remove_prefix(end + 1))
    pieces.push_back(text.substr(0, end));
  pieces.push_back(text);
  return pieces;
}

std::string ShortText(float number) {
  char digits[32];
  // From ten million on this switches to an exponent: 12345678 becomes "1.234568e+07", which
  // NumberText then passes through without a pattern.
  return {digits, std::to_chars(digits, digits + sizeof digits, number, std::chars_format::general, 7).ptr};
}

std::string CountText(int64_t done, int64_t of, const char* between) {
  return std::to_string(done) + between + std::to_string(of);
}

namespace {

struct Decimal {  // in digits, so that nothing is lost between a large number and its text
  bool negative = false;
  std::string whole, places;

  explicit Decimal(std::string_view number) {
    if (number.starts_with('-')) {
      negative = true;
      number.remove_prefix(1);
    }
    size_t point = std::min(number.find('.'), number.size());
    whole = number.substr(0, point);
    if (point < number.size()) places = number.substr(point + 1);
  }
  void TimesHundred() {
    places.resize(std::max<size_t>(places.size(), 2), '0');
    whole += places.substr(0, 2);
    places.erase(0, 2);
    // Drops leading zeros but keeps the last digit: 0.05 becomes "005", then "5", and zero stays
    // "0".
    whole.erase(0, std::min(whole.find_first_not_of('0'), whole.size() - 1));
  }
  void Round(size_t count) {  // half away from zero
    // Has to look at the first dropped digit before the resize cuts it off.
    const bool up = places.size() > count && places[count] >= '5';
    places.resize(count, '0');
    // The carry runs from the places into the whole part: 9.996 to two places turns "99" into
    // "00", "9" into "0", and gets a 1 in front, 10.00.
    if (up && !Increase(places) && !Increase(whole)) whole.insert(0, "1");
    // What rounds to zero loses its minus: -0.004 to two places is 0.00.
    if (whole.find_first_not_of('0') == whole.npos && places.find_first_not_of('0') == places.npos) negative = false;
  }
  std::string Text(size_t digits, size_t fixedPlaces, bool thousands) const {
    // Without a required digit a lone zero vanishes, so "#.##" writes 0.5 as ".5".
    std::string text = whole == "0" && digits == 0 ? "" : whole;
    if (text.size() < digits) text.insert(0, digits - text.size(), '0');
    if (thousands)
      for (size_t i = text.size(); i > 3;) text.insert(i -= 3, ",");
    size_t shown = places.size();
    while (shown > fixedPlaces && places[shown - 1] == '0') --shown;
    if (shown) text += '.' + places.substr(0, shown);
    return negative ? '-' + text : text;
  }

 private:
  static bool Increase(std::string& digits) {  // false: it ran over
    // A 9 becomes 0 in the loop's step and the carry moves on.
    for (size_t i = digits.size(); i-- > 0; digits[i] = '0')
      if (digits[i] != '9') {
        ++digits[i];
        return true;
      }
    return false;
  }
};

std::string Drawn(Decimal decimal, std::string_view pattern) {  // "+#,0.##%"
  const size_t from = std::min(pattern.find_first_of("#0,."), pattern.size());
  const size_t to = std::min(pattern.find_first_not_of("#0,.", from), pattern.size());
  const std::string_view before = pattern.substr(0, from), after = pattern.substr(to);
  pattern = pattern.substr(from, to - from);
  const size_t point = std::min(pattern.find('.'), pattern.size());
  const std::string_view whole = pattern.substr(0, point), places = pattern.substr(std::min(point + 1, pattern.size()));
  // With "+#,0.##%", 0.12345 becomes 12.345, is rounded to 12.35 and is drawn as "+12.35%".
  if (before.find('%') != before.npos || after.find('%') != after.npos) decimal.TimesHundred();
  decimal.Round(places.size());
  const bool thousands = whole.find(',') != whole.npos;
  // The last 0 after the point sets how many places always show; without one, npos + 1 wraps to 0.
  std::string text = decimal.Text(std::count(whole.begin(), whole.end(), '0'), places.rfind('0') + 1, thousands);
  return std::string(before) + text + std::string(after);
}

}

std::string NumberText(std::string_view number, std::string_view pattern) {
  if (pattern.empty() || number.find_first_not_of("-.0123456789") != number.npos) return std::string(number);
  Decimal decimal(number);
  const std::string_view count = pattern.substr(1);
  // Clearing this bit makes small letters large, so "n0" works like "N0".
  if (const char kind = pattern[0] & ~0x20; std::string_view("NFDP").find(kind) != std::string_view::npos) {
    const auto wanted = count.empty() ? std::optional<size_t>(kind == 'D' ? 0 : 2) : TryNumber<size_t>(count);
    // A count that is no number, or is 100 or more, falls through to the drawn patterns.
    if (wanted && *wanted < 100) {
      if (kind == 'P') decimal.TimesHundred();
      decimal.Round(kind == 'D' ? 0 : *wanted);
      return decimal.Text(kind == 'D' ? *wanted : 1, *wanted, kind == 'N' || kind == 'P') + (kind == 'P' ? " %" : "");
    }
  }
  if (pattern.find_first_of("#0") == pattern.npos) return std::string(number);  // no pattern of a number
  return Drawn(std::move(decimal), pattern);
}

}
