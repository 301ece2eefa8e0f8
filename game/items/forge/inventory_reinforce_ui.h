// Gear is made stronger, level by level: one piece, or several until they have reached a level.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/markup/template.h"
#include "game/items/forge/forge_ui.h"

// Lets the player strengthen gear at the forge, one piece at a time or several in a run towards a
// chosen level. The screen builds on ForgeUI and overrides its hooks for material, choice and
// display, while the mode and the run are its own state. One start handler serves both modes. The
// popup for a direct request inherits its behaviour from ForgePopup and supplies just the call
// that is sent.
class ItemMaterialUI;

class InventoryReinforceUI : public ForgeUI {
 public:
  enum MODE { ONE, MULTI };
  Ref<Object> reinforceOneGO, reinforceMultiGO, oneTab, multiTab, levelGO, abillityContainer;
  Ref<Object> equipItemContainer, effectContainerMulti, bt_stopGO, mayBreakGO;
  Ref<Text> tf_name, tf_currentLV, tf_nextLV, tf_successRate, tf_failRate, tf_targetLevel;
  Ref<Image> successGauge, failGauge, processGauge;
  Ref<ItemMaterialUI> gold;
  Ref<InventoryItemCell> materialItemTransMulti;      // what the several are strengthened with
  Ref<Clips> leap;                                    // of the level
  std::string successEffect, keepEffect, failEffect;  // templates

  void OnClickOneMode(), OnClickMultiMode(), OnClickTargetLevelUp(), OnClickTargetLevelDown();
  // The mode is read at the moment of the click, so one button can serve both layouts. A further
  // mode would land in the branch for several until it gets a case of its own.
  void OnClickStart() {
    if (_mode == ONE)
      OnClickReinforce();
    else
      OnClickReinforceMulti();
  }
  void OnClickReinforce(), OnClickReinforceMulti(), OnClickReinforceMultiStop();
  void Deactivated() override;
  FIELDS(InventoryReinforceUI, ForgeUI, reinforceOneGO, reinforceMultiGO, oneTab, multiTab, levelGO, abillityContainer,
         equipItemContainer, effectContainerMulti, bt_stopGO, mayBreakGO, tf_name, tf_currentLV, tf_nextLV,
         tf_successRate, tf_failRate, tf_targetLevel, successGauge, failGauge, processGauge, gold,
         materialItemTransMulti, leap, successEffect, keepEffect, failEffect)
  METHODS(InventoryReinforceUI, OnClickOneMode, OnClickMultiMode, OnClickTargetLevelUp, OnClickTargetLevelDown,
          OnClickStart, OnClickReinforce, OnClickReinforceMulti, OnClickReinforceMultiStop)

 protected:
  const char* MaterialType() const override { return "REINFORCE"; }
  void Begin() override, Choose(const Cell&) override, ShowInfo(bool withEffect) override;
  bool IsWorthIt(const Row&) const override;

 private:
  void SetMode(MODE), MarkSeveral(), ShowMaterial(InventoryItemCell& slot) const;
  void ShowOne(bool withEffect), ShowComparison(bool withEffect), ShowOdds();
  void ShowSeveral(), SetTargetLevel(int);
  void OnReinforced(JSONResponse&), OnPresented(const std::string& result);
  void StartCycle(), SendCycle(), OnCycle(JSONResponse&), EndRun();
  Rows Targets() const;  // of the several, still below the target level
  bool MayBreak() const;
  int64_t Cost(const Rows&) const;

  // A new screen starts in single mode, so OnClickStart takes the path for one piece until the
  // mode is changed.
  MODE _mode = ONE;
  Rows _selectedItemDataList;  // the several, in the order of the slots
  // Targets counts pieces below this level, so the initial 1 leaves just those at level 0.
  int _targetLevel = 1;
  int64_t _currentTargetCost = 0;
  Ptr<Tween> _multiProcessTweener;
  bool isRunning = false;  // also while an answer is awaited
};

class DirectReinforceUI : public ForgePopup {
 public:
  FIELDS(DirectReinforceUI, ForgePopup)

 protected:
  // The reply is moved on to EquipControl and must not be used here after the call.
  void Send(const std::string& id, const std::string& material, EquipControl::Reply reply) override {
    EquipControl::Reinforce(id, material, std::move(reply));
  }
};
