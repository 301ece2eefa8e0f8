/*
 * Collects the effects that avatars and pets give merely by being owned. One template walks either
 * set, and the two methods only choose the sheet it reads.
 */
#include "game/data/companion_data.h"

#include "game/character/stats/effect_rows.h"
#include "game/data/asset_characters.h"

namespace {

// One effect for each level that is reached, one for each soul that is opened.
template <class Row, class Set> EffectDataMap EffectsWhileOwned(const Set& owned) {
  EffectRows effects(owned.GetEffectValueSource());
  for (auto& [key, one] : owned.data)
    effects.template Of<Row>(key, [&](const Row& row) {
      // Level 0 counts too: lv 2 adds entries 0, 1 and 2, or fewer if keep is shorter.
      for (int level = 0; level <= one->lv && level < static_cast<int>(row.keep.size()); ++level)
        effects.Add(row.keep[level].sub);
      // A soul that the row doesn't list adds nothing.
      for (const std::string& soul : one->soul)
        if (const std::string* effect = row.soulOpen.Find(soul)) effects.Add(*effect);
    });
  return effects.map;
}

}

EffectDataMap AvatarSetData::GetEffectDataMap() const { return EffectsWhileOwned<AvatarAssetData>(*this); }
EffectDataMap PetSetData::GetEffectDataMap() const { return EffectsWhileOwned<PetAssetData>(*this); }
