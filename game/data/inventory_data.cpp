/*
 * Gathers the effects of a single item from its sheet row at its level and from the abilities
 * added to it.
 */
#include "game/data/inventory_data.h"

#include "game/data/effect_rows.h"
#include "game/data/sheets/asset_items.h"

EffectDataMap ChangeableItemData::GetEffectDataMap() const {
  EffectRows effects(effectSource);
  effects.Of<ItemAssetData>(key, [&](const ItemAssetData& row) {
    size_t place = 0;  // among the effects alone, as `reinforce` counts
    for (const KeyValueData& ability : row.ability)
      if (ability.type == KeyValueData::SET_EFFECT) effects.Add(ability.sub, row.reinforce[place++][lv]);
    // Each threshold that is reached counts, not just the highest: with 3 and 6, an item at level
    // 7 gets both abilities.
    for (size_t i = 0; i < row.reinforceAbilityLevel.size(); ++i)
      if (lv >= row.reinforceAbilityLevel[i]) effects.Add(row.reinforceAbility[i]);
  });
  for (auto& [group, added] : addition) effects.AddSetEffects(added);
  return effects.map;
}
