// What I own and what I wear: my things by kind, the slots beside my figure, and the bench where gear is broken up.
#pragma once
#include "game/data/sheets/grade.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/ui/widgets/cells.h"

class TabUI;
struct ModelViewerUI;

struct InventoryEquipCell : MUIItem {  // what is worn in one slot
  std::string equipType;               // the slot
  Ref<InventoryItemCell> inventoryItemCell;
  Ref<Object> inventoryItemGO, emptyGO;
  Ref<Image> typeIcon;  // of what belongs there
  InventoryItemCell::Handler onClick;
  void SetData(InventoryItemCell::Handler), Refresh(), OnClickEmpty();
  void Activated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(InventoryEquipCell, MUIItem, equipType, inventoryItemCell, inventoryItemGO, emptyGO, typeIcon)
  METHODS(InventoryEquipCell, OnClickEmpty)
};

class InventoryEquipUI : public MUIItem {
 public:
  enum MODE { EQUIP, BATCH_DISMENTLE };
  using Categories = std::span<const char* const>;
  Ref<TabUI> tabUI;
  Ref<Object> itemContainer, equipTool, batchDismentleTool, commonToggle, rareToggle, specialToggle;
  Ref<Image> illust;
  Ref<ModelViewerUI> characterUI;
  Ref<Text> tf_levelName, tf_attackP, tf_attackM, tf_armor, tf_power, tf_itemCount;  // a template may lack some
  Color normalColor, maxColor;

  void SetData(), Refresh(), RefreshEquip(), TabChangeHandler(const std::string& tab);
  void OnClickEquipMode(), OnClickBatchDismentleMode(), OnClickBatchDismentle();
  void OnClickBatchCommon(), OnClickBatchRare(), OnClickBatchSpecial();
  void OnClickAutoEquip(), OnClickBuySlot();
  void OnClickItemHandler(Lease<InventoryItemCell>), OnClickEquipedItemHandler(Lease<InventoryItemCell>);
  void OnInfoPopupCloseHandler(Ptr<InvenItemData>);
  void Created() override, Deactivated() override, Missed() override;
  void OnBack() override { OnClickEquipMode(); }  // from the bench
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(InventoryEquipUI, MUIItem, tabUI, itemContainer, equipTool, batchDismentleTool, commonToggle, rareToggle,
         specialToggle, illust, characterUI, tf_levelName, tf_attackP, tf_attackM, tf_armor, tf_power, tf_itemCount,
         normalColor, maxColor)
  METHODS(InventoryEquipUI, OnClickEquipMode, OnClickBatchDismentleMode, OnClickBatchDismentle, OnClickBatchCommon,
          OnClickBatchRare, OnClickBatchSpecial, OnClickAutoEquip, OnClickBuySlot)

 private:
  InventoryControl::Rows Rows() const;  // what the chosen tab holds
  void ShowCount();
  void SetMode(MODE), ShowPower(), ShowInfo(const Ptr<InvenItemData>&);
  void RefreshBatch(), ToggleBatch(const Ref<Object>& toggle, GRADE);
  MODE _mode = EQUIP;
  Cells<InventoryItemCell> cells;
  Ptr<InvenItemData> _selectedInvenItemData;  // survives a redraw
  Categories currentCategoryList;
  List<std::string> _batchDismentleList;  // ids
};
