// Which names are allowed.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

struct BanControl {
  static constexpr int MAX_SIZE = 5;  // letters of the longest banned word that is found
  static bool IsBanWord(std::string_view word);
};

class UnicodeValidator {  // letters by ranges such as 0020-007E,AC00-D7A3
 public:
  UnicodeValidator() = default;
  explicit UnicodeValidator(std::string_view allowedRanges);  // Error: no ranges
  bool IsCharAllowed(char16_t c) const;  // a letter beyond the first plane counts by its two halves
  bool Validate(std::string_view input, std::string& invalid) const;  // tells the first letter that is not

 private:
  List<std::pair<uint32_t, uint32_t>> ranges;
};
