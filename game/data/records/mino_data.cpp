/*
 * Resolves what a character wears, has learned and gets from its level, and applies whole records
 * to it. SetData copies the fields first, then announces OnSet, the HP event and the refresh in
 * that order. Effects and skills are computed on request from the asset rows. For a MY character,
 * later field changes are passed on through the static OnChange.
 */
#include "game/data/records/mino_data.h"

#include "game/data/effects/effect_data.h"
#include "game/data/effects/effect_rows.h"
#include "game/data/effects/effect_source.h"
#include "game/data/effects/effect_value.h"
#include "game/data/effects/effect_values.h"
#include "game/data/experience_table.h"
#include "game/data/records/character_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"

constinit Event<MinoData&> MinoData::OnSet;
constinit Event<MinoData&, const std::string&> MinoData::OnChange;

// ---------------------------------------------------------------- the preset

std::string PresetData::AvatarKey() const { return ava.substr(0, ava.find(',')); }
std::string PresetData::AvatarLookKey() const { return fix.empty() ? AvatarKey() : fix; }
// "KEY,3" gives "KEY"; without a comma, find returns npos and substr keeps the whole text.
std::string PresetData::PetKey() const { return pet.substr(0, pet.find(',')); }
std::string PresetData::PetLookKey() const { return petFix.empty() ? PetKey() : petFix; }
// Hiding wins over both looks, and an empty result stands for no visible weapon.
std::string PresetData::WeaponLookKey() const { return wpHide ? "" : wpFix.empty() ? wp : wpFix; }

std::string MinoSkillData::GetEffectValueSource() const { return EffectSources::MINO_SKILL_SOURCE + id; }
EffectDataMap MinoSkillData::GetEffectDataMap() const {
  EffectRows effects(GetEffectValueSource());
  // Stored levels count from 0 and pick the entry of the row's abilities directly, so level 0
  // takes the first one.
  for (auto& [key, level] : skillMap)
    effects.Of<MinoSkillAssetData>(key,
                                   [&](const MinoSkillAssetData& row) { effects.AddSetEffects(row.ability[level]); });
  return effects.map;
}

Dict<std::string, int> MinoSkillData::GetSkillMap() const {
  SkillLevels granted;
  for (auto& [key, level] : skillMap)
    if (const auto row = MinoSkillAssetData::GetData(key)) MergeSkillMap(granted, AtLevel(row->ability, level));
  return granted;
}

// ---------------------------------------------------------------- the character

MinoData::MinoData(TYPE type) : type(type), characterData(Make<CharacterData>(SIMULATE_TYPE::USER)) { Init(); }

// MY shares the set held by EffectValues, DUMY gets none, and the other types get a set of their
// own. The character data points to the same set, so both see the same stats.
void MinoData::Init() {
  if (type == MY) {
    effectValueSetData = EffectValues::MyEffectValueSetData();
    SubscribeFirstOnlyOne(Weak(this, &MinoData::FirstRefreshDataHandler));
  } else if (type != DUMY) {
    effectValueSetData = Make<EffectValueSetData>();
  }
  if (effectValueSetData) characterData->effectValueSetData = effectValueSetData;
}

void MinoData::SetData(Ptr<const MinoData> data) {
  // Null leaves the old fields in place and raises no event; only the state changes.
  if (!data) return void(refreshableDataState = REFRESHABLE_DATA_STATE::NONE);
  refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  state = data->state;
  vote = data->vote;
  map = data->map;
  placeID = data->placeID;
  loadID = data->loadID;
  // Both are set together, so a whole record does not show up as a gain of experience.
  exp = savedExp = data->exp;
  level = data->level;
  STR = data->STR;
  CON = data->CON;
  INT = data->INT;
  customData = data->customData;
  preset->SetData(data->preset);  // a change of body is done before the mover asks for its size
  skill = data->skill;
  guild = data->guild;
  characterData->SetData(data->characterData);
  // Runs after every field and the character data are in place, since the handlers read them from
  // this object. The HP event follows, so its listeners run once the OnSet handlers are done.
  OnSet(*this);
  characterData->OnHPChangeEvent({}, characterData->hp);
  Refresh();
}

int MinoData::GetCustomData(const std::string& customType) const {
  const int* value = customData.Find(customType);
  return value ? *value : 0;
}

std::string MinoData::GetEffectValueSource() const { return EffectSources::MINO_SOURCE; }
EffectDataMap MinoData::GetEffectDataMap() const {
  EffectRows effects(GetEffectValueSource());
  // The row is chosen by the level worked out from exp, not by the stored level field.
  effects.Of<MinoAssetData>(std::to_string(ExperienceTable::GetLevel(exp)), [&](const MinoAssetData& row) {
    effects.Original("MAX_HP", static_cast<float>(row.maxHP));
    effects.Original("MAX_MP", static_cast<float>(row.maxMP));
    effects.Original("ATTACK", static_cast<float>(row.attack));
    effects.Original("ATTACK_MIN", static_cast<float>(row.attackMin));
  });
  return effects.map;
}

void MinoData::FirstRefreshDataHandler(RefreshableData<>&, const Events& events) {
  for (auto& event : events) {
    // For exp the general event goes out first, then EXPChangeEvent.
    OnChange(*this, event.field);
    if (event.field == "exp") EXPChangeEvent();
  }
}

MODEL_HERE(PresetData)
MODEL_HERE(MinoData)
