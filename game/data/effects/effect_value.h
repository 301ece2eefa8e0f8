// One contribution to a character's stat.
#pragma once
#include "engine/base/type.h"
#include "game/game.h"

ENUM(EFFECT_METHOD, NONE, ORI, ADD, MUL, OPMUL, OMMUL)

struct EffectValueData {
  std::string type, src;       // the stat; who gives it
  int64_t start = 0, end = 0;  // server time in ms; 0: at once, for ever
  EFFECT_METHOD method = EFFECT_METHOD::NONE;
  float value = 0;
  FIELDS(EffectValueData, type, src, start, end, method, value)
};
