#include "game/data/names.h"

#include "game/data/asset_texts.h"
#include "lib/core/number_text.h"

namespace {

size_t LetterSize(std::string_view text) {  // in UTF-8
  const auto first = static_cast<unsigned char>(text[0]);
  return std::min<size_t>(text.size(), first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4);
}
uint32_t LetterOf(std::string_view letter) {
  uint32_t code = static_cast<unsigned char>(letter[0]);
  if (letter.size() > 1) code &= 0x7Fu >> letter.size();
  for (char next : letter.substr(1)) code = code << 6 | (next & 0x3F);
  return code;
}

}

bool BanControl::IsBanWord(std::string_view word) {
  List<std::string> letters;
  for (; !word.empty(); word.remove_prefix(LetterSize(word))) {
    std::string letter(word.substr(0, LetterSize(word)));
    if (letter != " " && letter != "\t" && letter != "\n" && letter != "\r" && letter != "\xC2\xA0" &&
        letter != "\xE3\x80\x80")
      letters.push_back(letter);
  }
  for (size_t start = 0; start < letters.size(); ++start) {
    std::string part;
    for (size_t i = start; i < std::min(letters.size(), start + MAX_SIZE); ++i)
      if (BanWordAssetData::dataDic.Has(part += letters[i])) return true;
  }
  return false;
}

UnicodeValidator::UnicodeValidator(std::string_view allowedRanges) {
  auto code = [](std::string_view hex) {
    uint32_t value = 0;
    hex = Trim(hex);
    auto [end, fault] = std::from_chars(hex.data(), hex.data() + hex.size(), value, 16);
    if (hex.empty() || fault != std::errc() || end != hex.data() + hex.size())
      throw Error("no letter: " + std::string(hex));
    return value;
  };
  for (std::string_view range : Split(allowedRanges, ',')) {
    auto ends = Split(range, '-');
    ranges.push_back({code(ends[0]), code(ends.back())});
  }
}

// A letter beyond the first plane counts by its two halves, as ranges are written.
bool UnicodeValidator::IsCharAllowed(uint32_t c) const {
  if (c >= 0x10000) return IsCharAllowed(0xD800 + ((c - 0x10000) >> 10)) && IsCharAllowed(0xDC00 + (c & 0x3FF));
  return std::any_of(ranges.begin(), ranges.end(), [&](auto& range) { return range.first <= c && c <= range.second; });
}
bool UnicodeValidator::Validate(std::string_view input, std::string& invalid) const {
  for (; !input.empty(); input.remove_prefix(LetterSize(input))) {
    invalid = input.substr(0, LetterSize(input));
    if (!IsCharAllowed(LetterOf(invalid))) return false;
  }
  invalid.clear();
  return true;
}
