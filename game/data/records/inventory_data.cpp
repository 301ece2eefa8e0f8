/*
 * Looks up what the player owns and works out what a single item grants. ItemEffects picks the
 * value of each effect for a forge level, and GetEffectDataMap builds on it with abilities
 * unlocked by level and the added groups. GetSkillMap reads the same row and groups but does not
 * look at the level.
 */
#include "game/data/records/inventory_data.h"

#include "game/data/effects/effect_rows.h"
#include "game/data/effects/effect_value.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"

int InventoryData::GetValue(const std::string& key) const {
  const int* count = data.Find(key);
  return count ? *count : 0;
}
Ptr<ChangeableItemData> InventoryData::GetChangeableItemData(const std::string& id) const {
  const auto* item = changeableItemDic.Find(id);
  return item ? *item : nullptr;
}

List<EffectValueData> ItemEffects(const ItemAssetData& row, int lv) {
  List<EffectValueData> effects;
  EffectRows rows(row.key);
  // With abilities {skill, effect}, two reinforce rows give the effect row 1, while a single row
  // gives it row 0.
  const bool hasRowForEach = row.reinforce.size() == row.ability.size();  // or for the effects alone
  size_t place = 0;
  for (const KeyValueData& ability : row.ability) {
    const bool isEffect = ability.type == KeyValueData::SET_EFFECT;
    const List<float>* byLevel = place < row.reinforce.size() ? &row.reinforce[place] : nullptr;
    if (isEffect || hasRowForEach) ++place;
    if (!isEffect) continue;
    rows.Try(ability.sub, [&] {
      EffectValueData effect = EffectValues::Parse(ability.sub, row.key);
      // The level is clamped to the list: with three values, lv 5 takes index 2 and lv -1 takes
      // index 0. Without a list the parsed value stays.
      if (byLevel && !byLevel->empty())
        effect.value = (*byLevel)[std::min<size_t>(std::max(lv, 0), byLevel->size() - 1)];
      effects.push_back(std::move(effect));
    });
  }
  return effects;
}

EffectDataMap ChangeableItemData::GetEffectDataMap() const {
  EffectRows effects(effectSource);
  effects.Of<ItemAssetData>(key, [&](const ItemAssetData& row) {
    for (const EffectValueData& effect : ItemEffects(row, lv)) effects.Add(effect, 1);
    for (size_t i = 0; i < row.reinforceAbilityLevel.size(); ++i)
      if (lv >= row.reinforceAbilityLevel[i]) effects.Add(row.reinforceAbility[i]);
  });
  for (auto& [group, added] : addition) effects.AddSetEffects(added);
  return effects.map;
}

MODEL_HERE(InventoryData)

Dict<std::string, int> ChangeableItemData::GetSkillMap() const {
  SkillLevels granted;
  if (const auto row = ItemAssetData::GetData(key)) MergeSkillMap(granted, row->ability);
  List<KeyValueData> added;
  for (auto& [group, abilities] : addition) added.insert(added.end(), abilities.begin(), abilities.end());
  MergeSkillMap(granted, added);
  return granted;
}
