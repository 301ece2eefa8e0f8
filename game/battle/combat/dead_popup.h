// The last deaths, and what it costs to win back some of the experience that each took.
#pragma once
#include "game/game.h"
#include "lib/ui/widgets/cells.h"

namespace M {
struct Image;
struct Text;
}
struct DeadData;

// Shows one death and its price in the chosen currency. A click asks first; the list is redrawn
// once the restore has been answered.
class DeadCell : public MUIItem {
 public:
  static constexpr const char *DEAD_RESTORE_KEY = "D_DEAD_RESTORE", *DEAD_RESTORE = "DEAD_RESTORE";
  Ref<Text> tf_time, tf_exp, tf_cost;
  Ref<Image> icon;
  Ref<Object> iconGO;
  void SetData(const std::string& type, const std::string& key, const DeadData&, Callback<> onRefresh);
  void SetSelect(bool) {}
  void OnClickCell();
  FIELDS(DeadCell, MUIItem, tf_time, tf_exp, tf_cost, icon, iconGO)
  METHODS(DeadCell, OnClickCell)

 private:
  // The key is the time as text: parsed for display, but sent back unchanged to say which death is
  // meant.
  std::string type, key;  // the currency; when it was
  Callback<> onRefresh;
  // Chooses the question's wording; the request itself doesn't carry it.
  bool isFree = false;
};

class DeadPopup : public MUIItem {
 public:
  // These names serve as keys into the price settings, so renaming one loses its price.
  enum class PROPERTY_TYPE { CASH, GOLD };
  NAMES(PROPERTY_TYPE, CASH, GOLD)
  Ref<Object> cellContainer, bt_type, bt_ok;
  Ref<Text> tf_count;
  PROPERTY_TYPE type = PROPERTY_TYPE::CASH;
  void SetData(), Refresh(), OnClickType();
  void Activated() override, Deactivated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(DeadPopup, MUIItem, cellContainer, bt_type, bt_ok, tf_count)
  METHODS(DeadPopup, OnClickType)

 private:
  PROPERTY_TYPE Other() const;
  Cells<DeadCell> cells;
};
