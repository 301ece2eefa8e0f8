/*
 * Turns owned avatars and pets into effects through one shared template, and a dragon's slots into
 * skill levels.
 */
#include "game/data/records/companion_data.h"

#include "game/data/effects/effect_rows.h"
#include "game/data/effects/effect_value.h"
#include "game/data/sheets/asset_characters.h"

namespace {

// One effect for each level that is reached, one for each soul that is opened.
template <class Row, class Set> EffectDataMap EffectsWhileOwned(const Set& owned) {
  EffectRows effects(owned.GetEffectValueSource());
  for (auto& [key, one] : owned.data)
    effects.template Of<Row>(key, [&](const Row& row) {
      // Level 0 counts too, so lv 2 adds rows 0, 1 and 2; a lv beyond the table stops at its last
      // row.
      for (int level = 0; level <= one->lv && level < static_cast<int>(row.keep.size()); ++level)
        effects.Add(row.keep[level].sub);
      for (const std::string& soul : one->soul)
        if (const std::string* effect = row.soulOpen.Find(soul)) effects.Add(*effect);
    });
  return effects.map;
}

}

EffectDataMap AvatarSetData::GetEffectDataMap() const { return EffectsWhileOwned<AvatarAssetData>(*this); }
EffectDataMap PetSetData::GetEffectDataMap() const { return EffectsWhileOwned<PetAssetData>(*this); }

void DragonData::SetData(Ptr<const DragonData> data) {
  // Null clears both fields, and the refresh still follows.
  id = data ? data->id : "";
  skill = data ? data->skill : List<int>();
  Refresh();
}
Dict<std::string, int> DragonData::GetSkillMap() {
  Dict<std::string, int> levels;
  const auto row = id.empty() ? nullptr : DragonAssetData::GetData(id);
  if (!row) return levels;
  // Slots without a stored level start at 0, which is reported as 1, and surplus stored entries
  // are kept. If two slots name the same skill, the later one wins.
  skill.resize(std::max(skill.size(), row->skill.size()));
  for (size_t slot = 0; slot < row->skill.size(); ++slot) levels[row->skill[slot]] = skill[slot] + 1;
  return levels;
}

MODEL_HERE(AvatarData)
MODEL_HERE(AvatarSetData)
MODEL_HERE(PetData)
MODEL_HERE(PetSetData)
MODEL_HERE(DragonData)
