/*
 * Turns what the server tells of a player into a running character. SetData copies the fields,
 * hands preset and character their parts, and then builds effects and skills from the whole. The
 * GetEffectDataMap methods supply the effects of skills and level. For my own model, the handler
 * answers single changed fields and has only the effects they touch built again.
 */
#include "game/data/mino_data.h"

#include "game/battle/skills/skill_control.h"
#include "game/character/control/mino_control.h"
#include "game/character/stats/effect_value_build_control.h"
#include "game/data/effect_rows.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "game/ui/hud/log_message_ui.h"
#include "lib/ui/lock_control.h"

// ---------------------------------------------------------------- the preset

std::string PresetData::AvatarKey() const { return ava.substr(0, ava.find(',')); }
// Looks and effects are kept apart: fix changes only what is seen, while AvatarKey still names
// what is worn. Pet and weapon follow the same pattern.
std::string PresetData::AvatarLookKey() const { return fix.empty() ? AvatarKey() : fix; }
std::string PresetData::PetKey() const { return pet.substr(0, pet.find(',')); }
std::string PresetData::PetLookKey() const { return petFix.empty() ? PetKey() : petFix; }
// Hiding goes before any other look; an empty key means that no weapon is shown.
std::string PresetData::WeaponLookKey() const { return wpHide ? "" : wpFix.empty() ? wp : wpFix; }

std::string MinoSkillData::GetEffectValueSource() const { return EffectValueBuildControl::MINO_SKILL_SOURCE + id; }
EffectDataMap MinoSkillData::GetEffectDataMap() const {
  EffectRows effects(GetEffectValueSource());
  for (auto& [key, level] : skillMap)
    effects.Of<MinoSkillAssetData>(key,
                                   [&](const MinoSkillAssetData& row) { effects.AddSetEffects(row.ability[level]); });
  return effects.map;
}

// Skills that the sheet doesn't know are passed over. The others give what they grant at their own
// level, merged into one map.
Dict<std::string, int> MinoSkillData::GetSkillMap() const {
  SkillLevels granted;
  for (auto& [key, level] : skillMap)
    if (const auto row = MinoSkillAssetData::GetData(key)) MergeSkillMap(granted, AtLevel(row->ability, level));
  return granted;
}

// ---------------------------------------------------------------- the character

MinoData::MinoData(TYPE type) : type(type), characterData(Make<CharacterData>(SIMULATE_TYPE::USER)) { Init(); }

// My model uses the one shared set of effect values, others get a set of their own. A DUMY gets
// none here, so its character keeps the set it was made with.
void MinoData::Init() {
  if (type == MY) {
    effectValueSetData = EffectValueControl::MyEffectValueSetData();
    SubscribeFirstOnlyOne(Weak(this, &MinoData::FirstRefreshDataHandler));
  } else if (type != DUMY) {
    effectValueSetData = Make<EffectValueSetData>();
  }
  // Both must point to the same set, or the character's stats would miss what is built for this
  // model.
  if (effectValueSetData) characterData->effectValueSetData = effectValueSetData;
}

void MinoData::SetData(Ptr<const MinoData> data) {
  // The fields stay as they were, and nobody is told by a Refresh.
  if (!data) return void(refreshableDataState = REFRESHABLE_DATA_STATE::NONE);
  refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  state = data->state, vote = data->vote, map = data->map, placeID = data->placeID, loadID = data->loadID;
  // Set together, so that the next gain is counted from here and a full set of data isn't logged
  // as one.
  exp = savedExp = data->exp;
  level = data->level, STR = data->STR, CON = data->CON, INT = data->INT;
  customData = data->customData;
  preset->SetData(data->preset);  // a change of body is done before the mover asks for its size
  skill = data->skill, guild = data->guild;
  characterData->SetData(data->characterData);
  // Comes after preset, skill, guild and stats are in, since it is given the whole model to build
  // from.
  EffectValueBuildControl::Build(*this);
  if (effectValueSetData) {  // the server has the last word
    EffectValueControl::SetAppliedEffectValue(*effectValueSetData, CharacterData::MOVE, characterData->move);
    EffectValueControl::SetAppliedEffectValue(*effectValueSetData, "MAX_HP", static_cast<float>(characterData->mHP));
  }
  // Told once more, because the character's own SetData told it before the effects were built and
  // the maximum was put right.
  characterData->OnHPChangeEvent({}, characterData->hp);
  SkillControl::BuildUserSkill(*this);
  if (type == MY) {
    LockControl::SetValue("LEVEL", MinoControl::GetLevel());
    MinoControl::OnLevelChange();
  }
  Refresh();
}

int MinoData::GetCustomData(const std::string& customType) const {
  const int* value = customData.Find(customType);
  return value ? *value : 0;
}

std::string MinoData::GetEffectValueSource() const { return EffectValueBuildControl::MINO_SOURCE; }
EffectDataMap MinoData::GetEffectDataMap() const {
  EffectRows effects(GetEffectValueSource());
  // The level is worked out from exp; the field `level` isn't asked.
  effects.Of<MinoAssetData>(std::to_string(MinoControl::GetLevel(exp)), [&](const MinoAssetData& row) {
    effects.Original("MAX_HP", static_cast<float>(row.maxHP));
    effects.Original("MAX_MP", static_cast<float>(row.maxMP));
    effects.Original("ATTACK", static_cast<float>(row.attack));
    effects.Original("ATTACK_MIN", static_cast<float>(row.attackMin));
  });
  return effects.map;
}

void MinoData::FirstRefreshDataHandler(RefreshableData<>&, const Events& events) {
  for (auto& event : events) {
    if (event.field == "exp") {
      // Shows the difference and moves the mark at once: from 100 to 130 it shows 30, and the next
      // gain counts from 130.
      LogMessageUI::Show("EXP", exp - std::exchange(savedExp, exp));
      EXPChangeEvent();
    }
    if (event.field == "skill") EffectValueBuildControl::BuildMinoSkillEffect(*this, true);
    if (event.field == "STR" || event.field == "CON" || event.field == "INT")
      EffectValueBuildControl::BuildStatEffect(*this, true);
  }
}

MODEL_HERE(PresetData)
MODEL_HERE(MinoData)
