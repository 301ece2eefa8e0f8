// The text of an ability has up to three pieces: "Attack@{0:0}%@(x-1)*100" is its description, the format of its value
// and the number that is formatted. "VK" in place of a format: each value has a text of its own.
#pragma once
#include <optional>

#include "game/items/info/ability_text.h"
#include "lib/core/formula.h"

class AbilityTemplate {
 public:
  AbilityTemplate(ITEM_INFO_TYPE, std::string key);
  std::string description;

  struct Value {
    std::string text;
    double number = 0;
  };
  Value Of(float value);

 private:
  std::string key, format;
  std::optional<Formula> formula;
};
