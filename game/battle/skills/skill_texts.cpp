// Skills in words and numbers: what each level does, beside the next one.
#include <unordered_set>

#include "game/battle/skills/skill_control.h"
#include "game/data/config/names.h"
#include "game/data/records/character_data.h"
#include "game/items/info/item_information.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

using Effect = SkillEffectAssetData;

std::string Short(float value) { return NumberText(value, "0.##"); }
std::string Seconds(float value, const char* format) {
  return NumberText(value, format) + MLocaleManager::Get("SECOND");
}

// Strings together only the parts that the effect has. A share of 1.2, a value of 5 and a rate of
// 0.3 give "120% +5(30%)". Shares and rates are fractions, so they are multiplied by 100.
std::string Describe(const Effect& effect, int level) {
  std::string text;
  for (auto& [stat, share] : effect.effect) text += Short(AtLevel(share, level) * 100) + "%";
  if (!effect.value.empty()) {
    const float value = AtLevel(effect.value, level);
    // A negative number brings its own minus, so it gets only the blank.
    text += (value >= 0 ? " +" : " ") + Short(value);
  }
  if (!effect.time.empty()) text += Seconds(AtLevel(effect.time, level), "0.##");
  if (!effect.rate.empty()) text += "(" + Short(AtLevel(effect.rate, level) * 100) + "%)";
  if (!effect.count.empty())
    text += " x [" + std::to_string(AtLevel(effect.count, level)) + MLocaleManager::Get("SKILL_COUNT") + "]";
  return text;
}

std::string Label(const Effect& effect) {
  const std::string action = MLocaleManager::Get("ACTION_" + effect.action);
  return effect.sub.empty() ? action : action + " " + MLocaleManager::Get(effect.sub);
}

// Two effects count as the same if action and sub agree, whatever their numbers; the first match
// wins. The pointer leads into the skill's own list and lasts no longer than that does.
const Effect* SameIn(const SkillAssetData& skill, const Effect& wanted) {
  for (const Effect& effect : skill.skillEffectDataList)
    if (effect.action == wanted.action && effect.sub == wanted.sub) return &effect;
  return nullptr;
}

struct Rows {
  SkillAbilityCell::MODE mode;
  Ref<Object> parent;
  void Add(const std::string& label, const std::string& now, const std::string& next, bool isWorse = false) const {
    if (auto cell = MUIManager::Spawn<SkillAbilityCell>(parent)) cell->SetData(mode, label, now, next, isWorse);
  }
};

// Walks the effects of the next skill and sets each beside its match in the present one. Effects
// that only the present skill has get no row.
struct Comparison {
  Rows rows;
  int level, nextLevel;  // −1: not learned
  bool isMaxLevel;
  std::unordered_set<std::string> shown;  // a skill that names itself as a part is shown once

  void Add(const SkillAssetData& now, const SkillAssetData& next) {
    // Marks the key before going into parts, which is what ends the recursion when skills name
    // each other.
    if (!shown.insert(next.key).second) return;
    for (const Effect& effect : next.skillEffectDataList) {
      // The part is compared with itself, so its rows differ only by level and nextLevel. They
      // come before the row of the SUB effect, which is still added below.
      if (effect.action == "SUB")
        if (const auto part = SkillAssetData::GetData(effect.sub)) Add(*part, *part);
      // Effects with these two subs get no row.
      if (effect.sub == "STIFF" || effect.sub == "STIFF_LONG") continue;
      const Effect* before = SameIn(now, effect);
      // New is asked before the level, so an effect without a match reads as new even where the
      // skill isn't learned. Without an evolution both skills are the same and each effect finds a
      // match.
      rows.Add(Label(effect),
               !before     ? MLocaleManager::Get("SKILL_ABILITY_NEW")
               : level < 0 ? "-"
                           : Describe(*before, level),
               isMaxLevel ? "MAX" : Describe(effect, nextLevel));
    }
  }
};

}

void SkillAbilityCell::SetData(MODE, const std::string& abillity, const std::string& current, const std::string& next,
                               bool isWorse) {
  tf_abillity->text = abillity;
  tf_current->text = current;
  tf_next->text = next;
  tf_next->color = isWorse ? worseColor : betterColor;
  // The next side is hidden if nothing changes. "MAX" differs from the numbers and so stays
  // visible.
  nextGO->SetActive(current != next);
}

void SkillControl::SetActiveSkillUI(SkillAbilityCell::MODE mode, const MinoSkillAssetData& row,
                                    const Ref<Object>& parent) {
  // Looks up the level itself and takes the last one from the number of material lists: index 4 of
  // 5 gives 5 >= 5. If the skill has no row in the other sheet, parent keeps what it shows.
  const int level = GetMinoSkillLevelIndex(row.key);
  if (const auto skill = SkillAssetData::GetData(row.key))
    SetActiveSkillUI(mode, *skill, level, level + 1 >= static_cast<int>(row.goods.size()), parent);
}

void SkillControl::SetActiveSkillUI(SkillAbilityCell::MODE mode, const SkillAssetData& skill, int level,
                                    bool isMaxLevel, const Ref<Object>& parent) {
  MUtilTransform::RecycleAllChildTransform(parent);
  const bool evolves = mode == SkillAbilityCell::EVOLVE;
  const auto tree = evolves ? MinoSkillAssetData::GetData(skill.key) : nullptr;
  const Ptr<SkillAssetData> after = tree ? SkillAssetData::GetData(tree->after) : nullptr;
  // The rows are already gone by now, so an evolution without a successor leaves parent empty.
  if (evolves && !after) return;
  const SkillAssetData& next = evolves ? *after : skill;
  // An evolved skill starts again at its first level, so index 4 of the old one stands beside
  // index 0 of the new one.
  const int nextLevel = evolves ? 0 : level + 1;
  // An evolution happens at the last level, so isMaxLevel alone would write MAX where the
  // successor's numbers belong.
  const bool isLast = !evolves && isMaxLevel;
  const Rows rows{mode, parent};
  // Milliseconds in the sheet: 1500 becomes 1.5 seconds.
  const auto cooling = [](const SkillAssetData& of) { return Seconds(static_cast<float>(of.cool) / 1000, "F1"); };
  // A higher cost is the one change marked as worse: from 10 to 12 MP takes worseColor. Nothing is
  // compared before the skill is learned or when there is no next level.
  rows.Add(MLocaleManager::Get("COST_MP"), level < 0 ? "-" : std::to_string(AtLevel(skill.mp, level)),
           isLast ? "MAX" : std::to_string(AtLevel(next.mp, nextLevel)),
           !isLast && level >= 0 && AtLevel(next.mp, nextLevel) > AtLevel(skill.mp, level));
  // The cooldown doesn't depend on the level, so for a learned skill both sides are equal, and the
  // next one hidden, unless it evolves or is at its last level.
  rows.Add(MLocaleManager::Get("COOL_TIME"), level < 0 ? "-" : cooling(skill), isLast ? "MAX" : cooling(next));
  SetSkillAbilityCell(mode, skill, level, next, nextLevel, isLast, parent);
}

void SkillControl::SetSkillAbilityCell(SkillAbilityCell::MODE mode, const SkillAssetData& now, int level,
                                       const SkillAssetData& next, int nextLevel, bool isMaxLevel,
                                       const Ref<Object>& parent) {
  // The set of shown skills starts empty with each call, so it only holds back repeats within one
  // comparison.
  Comparison{{mode, parent}, level, nextLevel, isMaxLevel, {}}.Add(now, next);
}

void SkillControl::SetInfoContents(const MinoSkillAssetData& row, const Ref<Object>& parent, int informationTypes) {
  MUtilTransform::RecycleAllChildTransform(parent);
  if (auto panel = MObjectPool::Spawn<ItemInformation>("Prefab/ItemInfo/ItemInformation", parent))
    panel->SetData(row, informationTypes);
}

void SkillControl::SetAbilityUI(const SkillData& data, const Ref<Object>& parent, int showLevel) {
  MUtilTransform::RecycleAllChildTransform(parent);
  const auto skill = SkillAssetData::GetData(data.key);
  if (!skill) return;
  // SkillInfoPopup passes the index of its page, from 0; the other rows pass −1 and get the level
  // held in data.
  const int level = showLevel < 0 ? data.level : showLevel;
  const auto number = [](const std::string& text) { return " <color=#FF5900>" + text + "</color>"; };
  // Unlike Comparison this lists every effect in the order of the sheet and doesn't go into the
  // parts that a SUB effect names.
  for (const Effect& effect : skill->skillEffectDataList) {
    std::string line = Label(effect);
    for (auto& [stat, share] : effect.effect)
      line +=
          " " + MLocaleManager::Get(ConfigManager::ABILITY + stat) + number(Short(AtLevel(share, level) * 100) + "%");
    // Zero and above get a plus, so 5 reads +5; a negative value already has its sign. An effect
    // without values adds nothing.
    if (const float value = AtLevel(effect.value, level); !effect.value.empty())
      line += number((value >= 0 ? "+" : "") + Short(value));
    if (auto cell = MObjectPool::Spawn("Prefab/Common/SkillLine", parent))
      cell->Child("text")->Get<Text>()->text = line;
  }
}
