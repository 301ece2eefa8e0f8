// The profile of a selected monster, boss or statue: its name and hit points.
#pragma once
#include "game/data/records/character_data.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/presentation/motion_gauge.h"
#include "lib/ui/mui_item.h"

struct Character;

class SpotProfileUI : public MUIItem {
 public:
  Ref<Text> tf_name;
  Ref<MotionGauge> hpGauge, bossHPGauge;
  void SetData(const Lease<Character>&);
  void Refresh() { ShowHP(true); }
  void Close() override, Dispose() override, RefreshLocale() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(SpotProfileUI, MUIItem, tf_name, hpGauge, bossHPGauge)

 private:
  void ShowHP(bool isAnimated), OnState(const SIMULATE_STATE&), OnMode(const SCENE_MODE&), Forget();
  Ptr<CharacterData> characterData;
  Ref<MotionGauge> gauge;  // the one in use
  bool _shouldHideHp = false;
};
