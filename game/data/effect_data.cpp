/*
 * Replaces a set's effects with another's and composes its stats anew; null changes nothing.
 */
#include "game/data/effect_data.h"

#include "game/character/stats/effect_value_control.h"

void EffectValueSetData::SetData(Ptr<const EffectValueSetData> data) {
  if (!data) return;
  effectDataDic = data->effectDataDic;
  EffectValueControl::Refresh(*this);
}

MODEL_HERE(EffectValueSetData)
