// Arithmetic that data brings along: "ATTACK*2+max(MAX_HP,1)".
#pragma once
#include <span>

#include "engine/base/value.h"

namespace M {

class Formula {
 public:
  // Names are matched exactly; their values are given anew at each evaluation. Error: it can't be read.
  explicit Formula(const std::string& text, const List<std::string>& names = {});
  Formula(Formula&&) noexcept;
  Formula& operator=(Formula&&) noexcept;
  ~Formula();

  // The values in the order of the names. Division by 0 is infinite or no number, not an error.
  double operator()(std::span<const double> values = {});
  double operator()(double only) { return (*this)({&only, 1}); }

 private:
  struct Reader;
  std::unique_ptr<Reader> reader;
};

}
