// Small rules that sheets and configuration carry as text.
#pragma once
#include "engine/base/type.h"

namespace M {

struct MCondition {  // a comparison of what the game supplies with a fixed value
  enum EXPRESSION { NONE, EQUAL, MORE, MORE_OR_EQUAL, LESS, LESS_OR_EQUAL };
  enum VALUE_TYPE { STRING, NUMBER };
  std::string sign, value;
  MCondition() = default;
  MCondition(std::string sign, std::string value) : sign(std::move(sign)), value(std::move(value)) {}

  static EXPRESSION ParseSign(std::string_view sign);
  VALUE_TYPE ParseValue(std::string_view value) const;
  bool IsQualify(std::string_view compare) const;  // Error: a text where a number belongs
  bool IsQualify(double compare) const;
  FIELDS(MCondition, sign, value)

 private:
  bool QualifyWithNumber(double compare, double number) const;
};

struct MFormulaValue {      // a set of whole numbers, written as 1~10,15
  std::string effectValue;  // set instead when the text is an effect
  List<int> valueList;      // in the order written, repeats kept
  MFormulaValue() = default;
  explicit MFormulaValue(std::string_view formula);  // Error: a part is no whole number
  int getValue() const;                              // one of them, drawn at random
};

}
