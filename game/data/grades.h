// Grades and colours by the names that the sheets give them.
#pragma once
#include "game/data/config_manager.h"

inline GRADE GradeNamed(const std::string& name) { return ValueNamed<GRADE>(name).value_or(GRADE::COMMON); }
inline Color ColorNamed(const std::string& name, const Color& otherwise = {}) {
  const Color* color = ConfigManager::COLOR_DIC.Find(name);
  return color ? *color : otherwise;
}
