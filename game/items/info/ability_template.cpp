/*
 * Splits a localized ability text into description, format and formula, and then turns raw values
 * into display text with it. The constructor does the lookup and parsing once, so one template can
 * serve several values.
 */
#include "game/items/info/ability_template.h"

#include "game/data/config/names.h"
#include "game/data/info_data_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"

AbilityTemplate::AbilityTemplate(ITEM_INFO_TYPE type, std::string subject) : key(std::move(subject)) {
  using enum ITEM_INFO_TYPE;
  if (type == PROPERTY || type == ABILITY || type == ABILITY_WITH_DATA) key.insert(0, ConfigManager::ABILITY);
  if (type == STATE) key.insert(0, ConfigManager::STATE);
  std::string text = MLocaleManager::Get(key);
  if (type == ADD_ITEM) {
    // The looked-up item name is placed inside a general sentence before the split.
    text = Format(MLocaleManager::Get(AbilityText::ABILITY_ADD_ITEM), text);
    key.clear();
  }

  const auto pieces = Split(text, '@');
  description = pieces[0];
  if (pieces.size() == 2 || pieces.size() == 3) format = pieces[1];
  // If the formula cannot be built it stays empty, and Of formats the plain value.
  if (pieces.size() == 3) Quietly(text, [&] { formula.emplace(std::string(pieces[2]), List<std::string>{"x"}); });
}

// Without a formula the shortest text of the number is what gets rounded: 2.675 reads 2.68.
AbilityTemplate::Value AbilityTemplate::Of(float value) {
  Value shown{NumberText(value), value};
  if (format == AbilityText::VALUE_KEY) {
    shown.text = MLocaleManager::Get(key + shown.text);
    return shown;
  }
  if (formula)
    Quietly("ability text " + description, [&] {
      // With (x-1)*100 a value of 1.5 gives 50. The plain number is replaced only once the result
      // has proved finite.
      const double result = (*formula)(value);
      if (!std::isfinite(result)) throw Error("no number for " + shown.text);
      shown = {NumberText(result), result};
    });
  FormatValue number(shown.text);
  number.isNumber = true;
  shown.text = Format(format.empty() ? "{0:0.##}" : format, number);
  return shown;
}
