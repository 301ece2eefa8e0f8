// The world's edge glows while my character is nearly dead. Over each other screen a line tells of the
// first blow, and of the one that leaves little life.
#pragma once
#include "game/data/records/character_data.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/ui/mui_item.h"

namespace M {
class DisappearAlertUI;
}

struct WarningUI : MUIItem {
  Ref<Object> waringGO;
  static Lease<WarningUI> Create();
  void SetData();
  FIELDS(WarningUI, MUIItem, waringGO)

 private:
  void OnHPChange(Lease<Character>, int now);
  void OnMode(const SCENE_MODE&), Refresh();
  bool IsLow() const;
  Ptr<CharacterData> data;
  int health = 0;
  int told = 0;  // over this screen, 1: that something hits, 2: that little life is left
  Lease<DisappearAlertUI> line;
};
