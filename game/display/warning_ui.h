// The world's edge glows while my character is nearly dead. Over other screens a line tells of blows.
#pragma once
#include "game/data/records/character_data.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/ui/mui_item.h"

struct WarningUI : MUIItem {
  Ref<Object> waringGO;
  static Lease<WarningUI> Create();
  void SetData();
  FIELDS(WarningUI, MUIItem, waringGO)

 private:
  void OnHPChange(Lease<Character>, int now);
  void OnMode(const SCENE_MODE&) { Refresh(); }
  void Refresh();
  Ptr<CharacterData> data;
  int health = 0;
  double told = 0;  // when the last line was
};
