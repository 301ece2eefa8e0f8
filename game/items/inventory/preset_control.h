// What my character has put on and which skills lie on its buttons. Every change reaches whoever depends on it.
#pragma once
#include "game/data/records/mino_data.h"

class PresetControl {
 public:
  static Event<> OnSkillChange, OnEquipChange, OnSkillIndexChange;

  static void Init(), Dispose();
  static bool HasJustChanged();  // whoever taps twice finds the opposite beneath the finger
  // In the set of skills in use.
  static bool IsSkillOn(const std::string& skillName), IsSkillSet(const std::string& skillName);
  static std::string GetSlotID(const std::string& skillName);  // "A0"; empty: on no button
  static int GetSkillLevel(int slotIndex);                     // from 0; -1: an empty button
  static std::string Slot(int index), GetSkillKey(int slotIndex), GetEmptySkillSlot();

  static void SetSkillOn(const std::string& presetSlot, bool isOn), SetSkillIndex(int skillIndex);
  static void ChangePrevSkillIndex(), ChangeNextSkillIndex();

 private:
  static void PresetHandler(PresetData&, const Events&);
};
