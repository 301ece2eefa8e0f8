#include "game/battle/skills/skill_control.h"

#include <unordered_set>

#include "game/battle/skills/skill_object.h"
#include "game/character/actors/character.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/simulation/ai.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/hero.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/items/info/item_info_control.h"
#include "game/world/spots/spot_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/request.h"
#include "lib/presentation/particle_control.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/tree_view.h"

namespace {

int64_t ReadyTime(const SkillAssetData& row) {
  const auto cool = static_cast<float>(row.cool);
  // COOL_SPEED is a fraction taken off: a cool of 10000 with 0.2 is ready 8000 after now.
  return TimeControl::ServerUTCTime() +
         static_cast<int64_t>((1 - EffectValueControl::GetAppliedValue("COOL_SPEED")) * cool);
}

// None, told once: the sheet doesn't know the skill, or not what sets it off.
Ptr<SkillAssetData> RowOf(const std::string& skill) {
  const auto row = SkillAssetData::GetDataWithoutError(skill);
  // AddRate dereferences this same lookup unchecked, so only rows that pass here may reach it.
  if (row && ValueNamed<ACTIVE_TYPE>(row->type)) return row;
  static std::unordered_set<std::string> known;
  if (known.insert(skill).second) Log(Level::Warning, "[SkillControl] no usable skill : " + skill);
  return nullptr;
}

void AddRate(SkillControl::Rates& rates, const SkillAssetData& row, const SkillData& skill) {
  auto& rate = rates[*ValueNamed<ACTIVE_TYPE>(row.type)];
  // Keys are running upper bounds. Frequencies 30 and 20 give the keys 30 and 50, so the last key
  // is also the total.
  const int below = rate.empty() ? 0 : rate.Nth(rate.size() - 1).first;
  rate[AtLevel(row.frequency, skill.level) + below] = skill;
}

SkillData* MySkill(const std::string& key) { return DataControl::MyMinoData->characterData->skillMap.Find(key); }

}

// ---------------------------------------------------------------- what a character can use

void SkillControl::DrawApart() {
  constexpr const char* looks[] = {"slash",  "flame", "frost", "bolt",   "whirl", "guard",
                                   "volley", "dash",  "star",  "meteor", "venom"};
  size_t next = 0;
  // There are eleven looks; the twelfth skill begins again with the first.
  for (auto [key, row] : MinoSkillAssetData::dataDic)
    Sprites::StandIn(ConfigManager::ICON_SKILL + key, looks[next++ % std::size(looks)]);
}

void SkillControl::BuildUserSkill(MinoData& mino) {
  CharacterData& character = *mino.characterData;
  // Built beside the old map, which is still read for its cooldowns, and moved in at the end. If
  // nothing is learned under ACTIVE, both maps end up empty.
  Dict<std::string, SkillData> skills;
  Rates rates;
  if (const MinoSkillData* learned = mino.skill.Find("ACTIVE"))
    for (auto& [slot, button] : mino.preset->CurrentSkillSet()) {
      const int* level = learned->skillMap.Find(button.id);
      const auto row = level ? RowOf(button.id) : nullptr;
      // A button whose skill isn't learned, or has no usable row, is left out.
      if (!row) continue;
      const SkillData* before = character.skillMap.Find(button.id);
      // A skill that was there keeps its ready time; a new one starts with a full cooldown. Taking
      // a skill off the buttons and putting it back after a rebuild therefore makes it cool anew.
      SkillData skill = before ? *before : SkillData{.key = button.id, .activeTime = ReadyTime(*row)};
      skill.level = *level;
      skill.presetSlot = slot;
      skills[button.id] = skill;
    }
  // Done after the dictionary is complete, so a skill set on two buttons counts once in the odds.
  // The rows exist, as RowOf has accepted each key above.
  for (auto& [key, skill] : skills) AddRate(rates, *RowOf(key), skill);
  character.skillMap = std::move(skills);
  character.skillRateMap = std::move(rates);
}

SkillControl::Rates SkillControl::CreateSkillMap(const Dict<std::string, int>& skillLevelMap) {
  Rates rates;
  for (auto& [key, level] : skillLevelMap)
    if (const auto row = RowOf(key)) AddRate(rates, *row, {.key = key, .level = level});
  return rates;
}

MTreeViewDataContainer SkillControl::CreateSkillTreeViewDataContainer(const Rates& rates) {
  MTreeViewDataContainer tree;
  for (auto& [kind, rate] : rates) {
    const int total = rate.empty() ? 0 : rate.Nth(rate.size() - 1).first;
    // Active skills share their own total, the other kinds are measured against 100. With the keys
    // 30 and 50 active skills get 0.6 and 0.4, others 0.3 and 0.2.
    const float whole = kind == ACTIVE_TYPE::ACTIVE ? static_cast<float>(total) : 100;
    List<Ptr<SkillInfoData>> rows;
    int lower = 0;
    for (auto& [upper, skill] : rate) {
      auto info = Make<SkillInfoData>();
      // The width of the skill's own slice, from the previous bound to its own.
      info->percent = whole > 0 ? static_cast<float>(upper - lower) / whole : 0;
      info->skillData = skill;
      rows.push_back(info);
      lower = upper;
    }
    tree.AddTreeViewData(std::string(NameOf(kind)), rows);
  }
  return tree;
}

SkillData SkillControl::Parse(const std::string& skillDataString) {
  const auto parts = Split(skillDataString, ':');
  // Too few parts give an empty skill with no key. "A:3:1.5" gives key A, level 3 and value 1.5;
  // with more than three parts the value is ignored.
  if (parts.size() < 2) return {};
  SkillData skill{.key = std::string(parts[0]), .level = ParseNumber<int>(parts[1])};
  if (parts.size() == 3) skill.customValue = ParseNumber<float>(parts[2]);
  return skill;
}

Dict<std::string, int>& SkillControl::MergeSkillMap(Dict<std::string, int>& originalMap,
                                                    const Dict<std::string, int>& addMap) {
  ::MergeSkillMap(originalMap, addMap);
  // The first map itself, changed in place, not a copy.
  return originalMap;
}

// ---------------------------------------------------------------- what it can learn

const MinoSkillData* SkillControl::GetMinoSkillData(const std::string& category) {
  return DataControl::MyMinoData->skill.Find(category);
}

int SkillControl::GetMinoSkillLevelIndex(const std::string& minoSkillKey) {
  const auto row = MinoSkillAssetData::GetData(minoSkillKey);
  const auto* learned = row ? GetMinoSkillData(row->category) : nullptr;
  const int* level = learned ? learned->skillMap.Find(minoSkillKey) : nullptr;
  // An unknown key, a category with nothing learned and a skill not learned all give −1, so adding
  // 1 yields the next level in each case.
  return level ? *level : -1;
}

bool SkillControl::IsLearnable(const MinoSkillAssetData& row, int level) {
  // Past the last level there is nothing to learn; this also covers the step after the highest
  // one.
  if (level < 0 || level >= static_cast<int>(row.goods.size())) return false;
  for (size_t group = 0; group < row.goods[level].size(); ++group) {
    const auto& items = row.goods[level][group];
    const auto& needed = row.count[level][group];
    // Every group has to be met, each by a single item. For the groups (2 A or 5 B) and (1 C),
    // holding 2 A and 1 C is enough; 1 A and 4 B are not, since alternatives aren't added up.
    bool isEnough = false;  // of one of them
    for (size_t i = 0; i < items.size() && !isEnough; ++i)
      isEnough = ItemInfoControl::GetItemCountWithLong(items[i]) >= needed[i];
    if (!isEnough) return false;
  }
  return true;
}

void SkillControl::CheckAlarm() {
  for (auto [key, row] : MinoSkillAssetData::dataDic) {
    if (row->type != "USER") continue;
    const std::string path = row->category + AlarmControl::SEPERATOR + key;
    // Asks about the next level: 0 for a skill not learned yet. Alarms are removed as well as
    // added, so this can run again after any change of items or levels.
    if (IsLearnable(*row, GetMinoSkillLevelIndex(key) + 1))
      AlarmControl::AddAlarm(path, true);
    else
      AlarmControl::RemoveAlarm(path, true);
  }
}

// ---------------------------------------------------------------- the use of one

void SkillControl::SetActiveTime(const std::string& skillKey, int64_t activeTime) {
  Toast("NOT_READY");
  // The notice appears in any case; the time is set only if the skill is still among mine.
  if (SkillData* skill = MySkill(skillKey)) skill->activeTime = activeTime;
}
void SkillControl::ResetActiveTime(const std::string& skillKey) {
  SkillData* skill = MySkill(skillKey);
  const auto row = skill ? SkillAssetData::GetData(skillKey) : nullptr;
  // `row` is looked up only when the skill exists, so this one check covers both.
  if (row) skill->activeTime = ReadyTime(*row);
}

namespace {

// Figures are mirrored, not turned: they look left or right, and in a fight at whom they aim.
float Yaw(const CharacterData& me) {
  if (const auto& target = TargetControl::SelectedCharacter; target && TargetControl::IsFoe(*target)) {
    const Vec3 way = target->moveTrans->Pos() - me.Pos();
    // A foe to the right (x 1, z 0) gives 90, one straight up the map gives 0. On the same spot
    // there is no direction, and the way the figure looks decides.
    if (way.x != 0 || way.z != 0) return glm::degrees(std::atan2(way.x, way.z));
  }
  // The signs of both scales count together: two mirrorings cancel out.
  const bool isMirrored = me.flipTrans && me.flipTrans->Scale().x * me.scale.x < 0;
  return isMirrored ? -90.f : 90.f;
}

}

namespace {

bool IsBlow(const SkillAssetData& skill) {
  const auto hurts = [](auto& effect) { return effect.action.starts_with("HIT_") || effect.action == "DAMAGE_ONLY"; };
  // A skill without any listed effect counts as a blow too.
  return skill.skillEffectDataList.empty() || std::ranges::any_of(skill.skillEffectDataList, hurts);
}

// Whoever is chosen, friend or foe; only a blow seeks a foe beside a chosen friend.
Lease<Character> TargetOf(const SkillAssetData& skill) {
  const auto& chosen = TargetControl::SelectedCharacter;
  // A heal goes to the chosen character, whoever it is. A blow, or having nobody chosen, leaves
  // the search to FoeToStrike, which may find nobody.
  return chosen && !IsBlow(skill) ? chosen : TargetControl::FoeToStrike();
}

}

// 90 becomes 0, 0 becomes a quarter turn, and −90 becomes half a turn.
float SkillControl::ToAngle(float yaw) { return glm::radians(90 - yaw); }

// Up to five buttons keep scale 1; eight get 0.625.
Vec3 SkillControl::ButtonScale() { return Vec3(5.f / static_cast<float>(std::max(ConfigManager::SKILL_BUTTON, 5))); }

void SkillControl::UseUserSkill(const SkillData& data) {
  const auto row = SkillAssetData::GetData(data.key);
  if (!row) return;
  // Cleared for either kind of skill, even if no target is found afterwards.
  MinoControl::goal = {};
  if (row->targetType == TARGET_TYPE::TARGET || row->targetType == TARGET_TYPE::TARGET_LAYER) {
    if (const auto target = TargetOf(*row))  // else the search has said that nobody is near
      Ask("Mino.UseSkillWithTarget", data.key, target->CharacterID())->SetShowLoadingUI(false)->Send();
  } else {
    // Without a target the server gets only a direction, so the yaw is turned into its angle here.
    const float angle = ToAngle(Yaw(*DataControl::MyMinoData->characterData));
    Ask("Mino.UseSkill", data.key, angle)->SetShowLoadingUI(false)->Send();
  }
}

void SkillControl::SetSpotSkill(const Ref<Object>& source, const std::string& skillID) {
  const auto skill = SpotControl::GetSkillObjectInCurrentPlace(skillID);
  // The skill object must lie in the current place and carry skill data; otherwise nothing is
  // played.
  const auto row = skill && skill->data->skill ? SkillAssetData::GetData(skill->data->skill->skillData.key) : nullptr;
  if (!row) return;
  // `ready` is in ms and the effect takes seconds: 1500 makes it fly for 1.5.
  ParticleControl::Play(row->key,
                        {.start = source, .target = skill->object, .duration = static_cast<float>(row->ready) / 1000});
}
