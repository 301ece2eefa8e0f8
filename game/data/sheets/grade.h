// How rare a thing or companion is.
#pragma once
#include "engine/base/type.h"
#include "game/game.h"

ENUM(GRADE, COMMON, RARE, SPECIAL, UNIQUE, LEGEND, MYTHIC)
inline GRADE GradeNamed(std::string_view name) { return ValueNamed<GRADE>(name).value_or(GRADE::COMMON); }
