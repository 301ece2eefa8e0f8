// The stat engine: what each model gives is composed anew when it changes, and by word of the server.
#pragma once
#include "game/data/effects/effect_data.h"
#include "game/data/effects/effect_values.h"

class EffectValueControl : public EffectValues {
 public:
  static void Init();
  static void Dispose() {}

  // Called by the server.
  static void UpdateChangeEffect(const EffectValueChangeData&), UpdateChangeEffectSet(const EffectValueChangeSetData&);
  METHODS(EffectValueControl, UpdateChangeEffect, UpdateChangeEffectSet)
};
