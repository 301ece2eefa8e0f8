// The life and mana of one character.
#pragma once
#include "game/data/records/character_data.h"
#include "lib/presentation/motion_gauge.h"

struct MyCharacterProfileUI : MUIItem {
  Ref<MotionGauge> hpGauge, mpGauge;
  void SetData(Ptr<CharacterData>);
  void OnClickMyCharacter();  // all about me
  void OnClickUseSkill();     // my skills for the spot that I stand before
  void Activated() override;
  FIELDS(MyCharacterProfileUI, MUIItem, hpGauge, mpGauge)
  METHODS(MyCharacterProfileUI, OnClickMyCharacter, OnClickUseSkill)

 private:
  void OnHPChangeHandler(Lease<Character>, int), OnMPChangeHandler();
  void Redraw(bool glides);
  Ptr<CharacterData> data;
};
