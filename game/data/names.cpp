/*
 * Checks names in two ways: BanControl searches them for banned words, and UnicodeValidator
 * compares each letter with allowed ranges. Both work on UTF-16 units, so a letter beyond the
 * first plane counts as two.
 */
#include "game/data/names.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include "game/data/sheets/asset_texts.h"
#include "lib/core/util/number_text.h"

namespace {

icu::UnicodeString LettersOf(std::string_view text) {
  return icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
}

}

bool BanControl::IsBanWord(std::string_view word) {
  const icu::UnicodeString given = LettersOf(word);
  icu::UnicodeString letters;
  // Without spaces, a banned word can't be hidden by spreading its letters.
  for (int32_t i = 0; i < given.length(); ++i)
    if (!u_isUWhiteSpace(given[i])) letters += given[i];
  // Looks up each piece of up to MAX_SIZE units: abc is tried as a, ab, abc, b, bc and c. Upper
  // and lower case aren't made alike here.
  for (int32_t start = 0; start < letters.length(); ++start)
    for (int32_t size = 1; size <= std::min(MAX_SIZE, letters.length() - start); ++size) {
      std::string part;
      if (BanWordAssetData::dataDic.Has(letters.tempSubString(start, size).toUTF8String(part))) return true;
    }
  return false;
}

UnicodeValidator::UnicodeValidator(std::string_view allowedRanges) {
  auto code = [](std::string_view hex) {
    uint32_t value = 0;
    hex = Trim(hex);
    auto [end, fault] = std::from_chars(hex.data(), hex.data() + hex.size(), value, 16);
    // The whole text must be a hexadecimal number; leftovers such as in 00G0 are an error too.
    if (hex.empty() || fault != std::errc() || end != hex.data() + hex.size())
      throw Error("no letter: " + std::string(hex));
    return value;
  };
  for (std::string_view range : Split(allowedRanges, ',')) {
    auto ends = Split(range, '-');
    // A single code is a range of one: 0041 becomes 0041 to 0041.
    ranges.push_back({code(ends[0]), code(ends[ends.size() > 1])});
  }
}

bool UnicodeValidator::IsCharAllowed(char16_t c) const {
  return std::any_of(ranges.begin(), ranges.end(), [&](auto& range) { return range.first <= c && c <= range.second; });
}
// Empty input passes, even without any ranges.
bool UnicodeValidator::Validate(std::string_view input, std::string& invalid) const {
  invalid.clear();
  const icu::UnicodeString letters = LettersOf(input);
  for (int32_t i = 0; i < letters.length(); ++i) {
    if (IsCharAllowed(letters[i])) continue;
    // The check failed on one unit, but the whole letter is told, since half of a pair can't be
    // shown.
    icu::UnicodeString(letters.char32At(i)).toUTF8String(invalid);
    return false;
  }
  return true;
}
