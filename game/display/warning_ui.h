// The screen's edge glows while my character is nearly dead.
#pragma once
#include "game/data/records/character_data.h"
#include "lib/ui/mui_item.h"

struct WarningUI : MUIItem {
  Ref<Object> waringGO;
  static Lease<WarningUI> Create();
  void SetData();
  FIELDS(WarningUI, MUIItem, waringGO)

 private:
  void OnHPChange(Lease<Character>, int) { Refresh(); }
  void Refresh();
  Ptr<CharacterData> data;
};
