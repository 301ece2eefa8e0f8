/*
 * Evaluates two kinds of rule text. MCondition compares as numbers when its stored value is empty
 * or numeric, and as text otherwise. MFormulaValue expands its text into a list once, when
 * constructed, and getValue draws from that list.
 */
#include "lib/assets/condition.h"

#include "lib/core/random_control.h"
#include "lib/core/util/number_text.h"

namespace M {

MCondition::EXPRESSION MCondition::ParseSign(std::string_view sign) {
  return sign == "="    ? EQUAL
         : sign == ">"  ? MORE
         : sign == ">=" ? MORE_OR_EQUAL
         : sign == "<"  ? LESS
         : sign == "<=" ? LESS_OR_EQUAL
                        : NONE;
}

MCondition::VALUE_TYPE MCondition::ParseValue(std::string_view text) const {
  return text.empty() || TryNumber<double>(text) ? NUMBER : STRING;
}

bool MCondition::IsQualify(std::string_view compare) const {
  // A text value knows only equality; with another sign the answer is false.
  if (ParseValue(value) == STRING) return ParseSign(sign) == EQUAL && compare == value;
  // Sign ">=" with value "3" accepts "10", which a comparison as text would refuse. Empty input
  // counts as 0.
  return IsQualify(compare.empty() ? 0 : ParseNumber<double>(compare));
}

bool MCondition::IsQualify(double compare) const {
  if (ParseValue(value) == STRING) return ParseSign(sign) == EQUAL && NumberText(compare) == value;
  return QualifyWithNumber(compare, value.empty() ? 0 : ParseNumber<double>(value));
}

// In double precision: times in milliseconds and large counts would merge with their neighbours in single precision.
bool MCondition::QualifyWithNumber(double compare, double number) const {
  switch (ParseSign(sign)) {
    case EQUAL:
      return compare == number;
    case MORE:
      return compare > number;
    case MORE_OR_EQUAL:
      return compare >= number;
    case LESS:
      return compare < number;
    case LESS_OR_EQUAL:
      return compare <= number;
    case NONE:
      return false;
  }
  return false;
}

MFormulaValue::MFormulaValue(std::string_view formula) {
  if (formula.empty()) return;
  // A colon marks an effect: the text is kept whole and getValue returns 0.
  if (formula.find(':') != formula.npos) {
    effectValue = formula;
    return;
  }
  for (std::string_view part : Split(formula, ',')) {
    auto ends = Split(part, '~');
    int from = ParseNumber<int>(Trim(ends[0])), to = ends.size() > 1 ? ParseNumber<int>(Trim(ends[1])) : from;
    // Subtracting in 64 bits keeps a range between extreme ints from overflowing.
    if (int64_t(to) - from > 1'000'000) throw Error("formula range too long: " + std::string(part));
    // "1~3,2" gives 1, 2, 3, 2, and "3~1" gives nothing. The 64-bit counter lets a range end at
    // the largest int.
    for (int64_t value = from; value <= to; ++value) valueList.push_back(static_cast<int>(value));
  }
}

int MFormulaValue::getValue() const {
  if (!effectValue.empty() || valueList.empty()) return 0;
  return RandomControl::GetRandomElement(valueList);
}

}
