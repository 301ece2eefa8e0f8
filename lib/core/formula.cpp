/*
 * Evaluates arithmetic text with muParser. The constructor installs the words, ties each name to a
 * slot in values and evaluates once, so that unreadable text fails there. Each later call copies
 * its numbers into the same slots and evaluates again. Errors of muParser leave as Error.
 */
#include "lib/core/formula.h"

#include <muParser.h>

#include <cmath>
#include <numbers>

namespace M {

namespace {

double Drawn(const double* bounds, int count) {
  if (count > 2) throw mu::ParserError("rnd takes two bounds at most");
  // One argument means a range from 0: rnd(5) draws between 0 and 5. With rnd(2, 6) and a drawn
  // 0.25 the result is 2 + 4 * 0.25 = 3.
  const auto from = count == 2 ? bounds[0] : 0, to = bounds[count - 1];
  return from + (to - from) * Random::Real(0, 1);
}

void SetWords(mu::Parser& parser) {
  parser.ClearFun();
  parser.ClearConst();
  parser.DefineConst("PI", std::numbers::pi);
  parser.DefineConst("e", std::numbers::e);
  using One = double (*)(double);
  constexpr std::pair<const char*, One> ofOne[] = {{"sqrt", std::sqrt},   {"abs", std::fabs},     {"ln", std::log},
                                                   {"floor", std::floor}, {"ceiling", std::ceil}, {"round", std::round},
                                                   {"sin", std::sin},     {"cos", std::cos},      {"tan", std::tan},
                                                   {"asin", std::asin},   {"acos", std::acos},    {"atan", std::atan}};
  for (auto& [name, function] : ofOne) parser.DefineFun(name, function);
  using Two = double (*)(double, double);
  constexpr std::pair<const char*, Two> ofTwo[] = {{"atan2", std::atan2}, {"min", std::fmin}, {"max", std::fmax}};
  for (auto& [name, function] : ofTwo) parser.DefineFun(name, function);
  // False keeps muParser from folding a call with constant arguments into one fixed result.
  parser.DefineFun("rnd", &Drawn, false);  // a new number each time
}

// The parser wants "(" right behind a function's name, and a value in it: "rnd()" has none.
std::string ForParser(std::string_view text) {
  std::string plain;
  for (const char sign : text) {
    // "rnd ( )" becomes "rnd(1)": the blanks before both brackets go, then the 1 is put in, so it
    // draws between 0 and 1.
    if (sign == '(' || sign == ')') plain.resize(plain.find_last_not_of(" \t\r\n") + 1);
    if (sign == ')' && plain.ends_with("rnd(")) plain += '1';
    plain += sign;
  }
  return plain;
}

}

struct Formula::Reader {
  mu::Parser parser;
  List<double> values;  // the parser knows where they lie
};

Formula::Formula(const std::string& text, const List<std::string>& names) : reader(std::make_unique<Reader>()) {
  auto& [parser, values] = *reader;
  // Sized before DefineVar takes the addresses; growing the list later could move the slots away
  // from the parser.
  values.resize(names.size());
  try {
    SetWords(parser);
    for (size_t i = 0; i < names.size(); ++i) parser.DefineVar(names[i], &values[i]);
    parser.SetExpr(ForParser(text));
    parser.Eval();  // reads it
  } catch (const mu::ParserError& error) { throw Error("formula \"" + text + "\": " + error.GetMsg()); }
}
// Defaulted here because unique_ptr needs the complete Reader to delete it.
Formula::Formula(Formula&&) noexcept = default;
Formula& Formula::operator=(Formula&&) noexcept = default;
Formula::~Formula() = default;

double Formula::operator()(std::span<const double> given) {
  if (given.size() != reader->values.size()) throw Error("a formula with other values than names");
  std::copy(given.begin(), given.end(), reader->values.begin());
  try {
    return reader->parser.Eval();
  } catch (const mu::ParserError& error) { throw Error("formula: " + error.GetMsg()); }
}

}
