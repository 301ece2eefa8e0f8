#include "game/battle/skills/skill_control.h"

#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/time_control.h"

namespace {

int64_t ReadyTime(const std::string& skill) {
  const auto row = SkillAssetData::GetData(skill);
  const float cool = row ? static_cast<float>(row->cool) : 0;
  return TimeControl::ServerUTCTime() +
         static_cast<int64_t>((1 - EffectValueControl::GetAppliedValue("COOL_SPEED")) * cool);
}

// By what sets them off, under the running sums of their frequencies: a draw finds its skill by the next key.
Dict<std::string, SortedDict<int, SkillData>> RatesOf(const Dict<std::string, SkillData>& skills) {
  Dict<std::string, SortedDict<int, SkillData>> rates;
  for (auto& [key, skill] : skills)
    Quietly("SkillControl", [&] {  // a level that the sheet lacks costs only this skill
      const auto row = SkillAssetData::GetData(key);
      if (!row) return;
      const int frequency = row->frequency[skill.level];
      auto& rate = rates[row->type];
      rate[frequency + (rate.empty() ? 0 : rate.Nth(rate.size() - 1).first)] = skill;
    });
  return rates;
}

}

void SkillControl::BuildUserSkill(MinoData& mino) {
  CharacterData& character = *mino.characterData;
  Dict<std::string, SkillData> skills;
  if (const MinoSkillData* learned = mino.skill.Find("ACTIVE"))
    for (auto& [slot, button] : mino.preset->CurrentSkillSet()) {
      const int* level = learned->skillMap.Find(button.id);
      if (!level) continue;
      const SkillData* before = character.skillMap.Find(button.id);
      SkillData skill = before ? *before : SkillData{.key = button.id, .activeTime = ReadyTime(button.id)};
      skill.level = *level, skill.presetSlot = slot;
      skills[button.id] = skill;
    }
  character.skillRateMap = RatesOf(skills);
  character.skillMap = std::move(skills);
}

void SkillControl::ResetActiveTime(const std::string& skillKey) {
  if (SkillData* skill = DataControl::MyMinoData->characterData->skillMap.Find(skillKey))
    skill->activeTime = ReadyTime(skillKey);
}
