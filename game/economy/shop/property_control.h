// My currencies. Whoever shows or checks a price asks ItemInfoControl, for which they are items like any other.
#pragma once
#include <cstdint>
#include <string>

#include "game/game.h"

enum class PROPERTY_TYPE : int;

struct PropertyControl {
  static constexpr const char *GOLD = "GOLD", *CASH = "CASH", *DCASH = "DCASH", *MILE = "MILE", *MAP = "MAP";
  static void Init() {}
  static void Dispose() {}
  static int64_t Gold();
  static int Cash(), DCash(), Mile(), Map(), GP();                                  // GP: my guild's points
  static int64_t GetProperty(PROPERTY_TYPE), GetProperty(const std::string& name);  // Error: no such currency
  static bool CheckSpend(PROPERTY_TYPE, int value);                                 // false: it has said so
};
