// What broke at the forge is mended.
#pragma once
#include "game/items/forge/forge_ui.h"

// Offers broken gear for repair with materials of the RESTORE type. The base class runs the slots
// and asks this one, through overrides, where the gear comes from, which rows to offer and what to
// display. The second class is the popup behind the restore button, and it differs from its base
// in the request it sends.
class InventoryRestoreUI : public ForgeUI {
 public:
  Ref<Object> abilityContainer, reinforceContainer;
  Ref<Object> emptyGO;  // seen when nothing is broken
  Ref<Text> tf_successRate, tf_failRate;
  Ref<Image> successGauge, failGauge;
  void OnClickRestore();
  void OnClickRemove() {}
  FIELDS(InventoryRestoreUI, ForgeUI, abilityContainer, reinforceContainer, emptyGO, tf_successRate, tf_failRate,
         successGauge, failGauge)
  METHODS(InventoryRestoreUI, OnClickRestore, OnClickRemove)

 protected:
  const char* MaterialType() const override { return "RESTORE"; }
  const char* Source() const override { return "broken"; }
  Rows Offered() const override;
  void ShowInfo(bool withEffect) override;

 private:
  void OnPresented(const std::string& result);
};

class DirectRestoreUI : public ForgePopup {
 public:
  FIELDS(DirectRestoreUI, ForgePopup)

 protected:
  void Send(const std::string& id, const std::string& material, EquipControl::Reply reply) override {
    EquipControl::Restore(id, material, std::move(reply));
  }
};
