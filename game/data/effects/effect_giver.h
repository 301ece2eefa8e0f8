// A model that gives effects on its owner's stats by itself.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

struct EffectValueData;
using EffectDataMap = Dict<std::string, List<EffectValueData>>;  // by stat

struct IEffectValue {
  virtual ~IEffectValue() = default;
  virtual std::string GetEffectValueSource() const = 0;
  virtual EffectDataMap GetEffectDataMap() const = 0;
};
