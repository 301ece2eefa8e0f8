/*
 * Replaces a set's effect entries with another's; composed values are computed again rather than
 * copied, and null changes nothing.
 */
#include "game/data/effects/effect_data.h"

#include "game/data/effects/effect_value.h"
#include "game/data/effects/effect_values.h"

void EffectValueSetData::SetData(Ptr<const EffectValueSetData> data) {
  if (!data) return;
  effectDataDic = data->effectDataDic;
  EffectValues::Refresh(*this);
}

MODEL_HERE(EffectValueSetData)
