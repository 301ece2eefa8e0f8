/*
 * Connects the model events to the builders that answer them, and applies the effect changes that
 * the server sends.
 */
#include "game/character/stats/effect_value_control.h"

#include "game/character/stats/effect_value_build_control.h"
#include "game/data/effects/effect_data.h"
#include "game/data/effects/effect_value.h"
#include "game/data/records/load_data.h"

namespace {

// Removing first keeps a second Init from adding the same listener again, which would run each
// builder twice per event.
template <class... A> void HearAnew(Event<A...>& event, void (*listener)(A...)) {
  event.Remove(listener);
  event.Add(listener);
}

}

void EffectValueControl::Init() {
  Begin();
  HearAnew(MinoData::OnSet, &EffectValueBuildControl::OnMinoSet);
  HearAnew(MinoData::OnChange, &EffectValueBuildControl::OnMinoChange);
  HearAnew(LoadData::OnEffectChange, &EffectValueBuildControl::OnSaveChange);
}

void EffectValueControl::UpdateChangeEffect(const EffectValueChangeData& data) {
  UpdateChangeEffectSet({.dataList = {data}});
}
void EffectValueControl::UpdateChangeEffectSet(const EffectValueChangeSetData& data) {
  // Changes apply in the order of the list. A removal goes by source and an addition by its effect
  // map, both without a refresh, which waits until the whole list is in.
  for (const EffectValueChangeData& change : data.dataList) {
    if (change.type == EffectValueChangeData::REMOVE) RemoveEffectValue(change.source, false);
    if (change.type == EffectValueChangeData::ADD) AddEffectValue(change.effectMap, false);
  }
  Refresh();
  MyEffectValueSetData()->Refresh();  // listeners hear of it twice
}
