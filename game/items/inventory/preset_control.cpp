/*
 * Watches my preset and turns a changed field into the work it calls for: effects or skills are
 * rebuilt first, then screens are told through the events. Init starts the watch and Dispose ends
 * it. SetSkillOn changes my record before it asks the server, while SetSkillIndex only asks. The
 * lookups read the skill set that is current at the time of the call.
 */
#include "game/items/inventory/preset_control.h"

#include "engine/ui/input.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/stats/effect_value_build_control.h"
#include "game/data/config/hero.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "lib/net/request.h"

// constinit makes them ready before dynamic initialisation, so other statics can subscribe early.
constinit Event<> PresetControl::OnSkillChange, PresetControl::OnEquipChange, PresetControl::OnSkillIndexChange;

namespace {

PresetData& Mine() { return *DataControl::MyMinoData->preset; }
const auto& MySkills() { return Mine().CurrentSkillSet(); }

// -1 while there has been no change since the start or the last Dispose.
double changed = -1;  // when something was put on or off

void OnChange(const std::string& field) {
  using Build = EffectValueBuildControl;
  // Set before the events go out, so a listener that asks HasJustChanged gets the new time. The
  // prefix covers skill, skill1 and skill2, but not si.
  if (field == "equip" || field.starts_with("skill")) changed = Time::Real();
  if (field == "equip") {
    DataControl::MyLoadData->inventoryData->Refresh({REFRESH_TYPE::ALL, field});  // worn things are marked
    Build::BuildEquipEffect(*DataControl::MyMinoData, true, true);
    // Comes last, so that listeners find the effects already rebuilt.
    PresetControl::OnEquipChange();
  } else if (field == "skill" || field == "skill1" || field == "skill2" || field == "si") {
    // A new si puts another set in force, so the skills are rebuilt for it too; only the event
    // differs.
    SkillControl::BuildUserSkill(*DataControl::MyMinoData);
    if (field == "si")
      PresetControl::OnSkillIndexChange();
    else
      PresetControl::OnSkillChange();
  } else if (field == "ava") {
    Build::BuildAvatarEquipEffect(true, true);
  } else if (field == "wp") {
    Build::BuildWeaponEffect(true, true);
  } else if (field == "pet") {
    Build::BuildPetEquipEffect(true, true);
  }
}

}

void PresetControl::Init() { Mine().SubscribeOnlyOne(&PresetControl::PresetHandler); }
void PresetControl::Dispose() {
  changed = -1;
  OnSkillChange.Clear();
  OnEquipChange.Clear();
  OnSkillIndexChange.Clear();
  // Mine would dereference null once my data is gone.
  if (DataControl::MyMinoData) Mine().Unsubscribe(&PresetControl::PresetHandler);
}
bool PresetControl::HasJustChanged() { return Input::MissedWhatCame(changed); }
// Goes by field name alone: an event whose field isn't known to OnChange does nothing.
void PresetControl::PresetHandler(PresetData&, const Events& events) {
  for (auto& event : events) OnChange(event.field);
}

// A skill that sits in no slot counts as off.
bool PresetControl::IsSkillOn(const std::string& skillName) {
  const auto* skill = MySkills().Find(GetSlotID(skillName));
  return skill && skill->on;
}
bool PresetControl::IsSkillSet(const std::string& skillName) { return !GetSlotID(skillName).empty(); }
std::string PresetControl::GetSlotID(const std::string& skillName) {
  for (auto& [slot, skill] : MySkills())
    if (skill.id == skillName) return slot;
  return {};
}
// -1 if the slot is empty or its skill isn't among the learned ones, which keeps it apart from a
// level of 0.
int PresetControl::GetSkillLevel(int slotIndex) {
  const MinoSkillData* learned = DataControl::MyMinoData->skill.Find("ACTIVE");
  const int* level = learned ? learned->skillMap.Find(GetSkillKey(slotIndex)) : nullptr;
  return level ? *level : -1;
}
std::string PresetControl::Slot(int index) { return "A" + std::to_string(index); }
std::string PresetControl::GetSkillKey(int slotIndex) {
  const auto* skill = MySkills().Find(Slot(slotIndex));
  return skill ? skill->id : "";
}
// Finds the first gap: with A0 and A2 taken it returns A1. Empty when no slot is free.
std::string PresetControl::GetEmptySkillSlot() {
  for (int i = 0; i < ConfigManager::SKILL_BUTTON; ++i)
    if (!MySkills().Has(Slot(i))) return Slot(i);
  return {};
}

void PresetControl::SetSkillOn(const std::string& presetSlot, bool isOn) {
  PresetData& mine = Mine();
  // MySkills gives read-only access, so the set to change is picked by si here.
  auto& skills = mine.si == 2 ? mine.skill2 : mine.si == 1 ? mine.skill1 : mine.skill;
  if (auto* skill = skills.Find(presetSlot)) skill->on = isOn;
  Ask("Mino.SetSkillOn", presetSlot, isOn)->SetShowLoadingUI(false)->Send();
}
void PresetControl::SetSkillIndex(int skillIndex) {
  Ask("Mino.SetSkillIndex", skillIndex)->SetShowLoadingUI(false)->Send();
}
// Adding 2 steps back without going negative: 0 becomes 2, 2 becomes 1. The next one wraps from 2
// to 0.
void PresetControl::ChangePrevSkillIndex() { SetSkillIndex((Mine().si + 2) % 3); }
void PresetControl::ChangeNextSkillIndex() { SetSkillIndex((Mine().si + 1) % 3); }
