// What all pages of the forge share: gear and materials to choose from, a slot for each, and the popup in which the
// server's answer is awaited.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/data/records/inventory_data.h"
#include "game/items/inventory/equip_control.h"
#include "lib/core/routines/steps.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/cells.h"

namespace M {
class MCoroutiner;
}
class InventoryItemCell;
struct ModelViewerUI;

class ForgeUI : public MUIItem {
 public:
  using Cell = Lease<InventoryItemCell>;
  using Row = Ptr<InvenItemData>;
  using Rows = InventoryControl::Rows;
  Ref<InventoryItemCell> equipItemTrans, materialItemTrans;  // the slots
  Ref<InventoryItemCell> stone;                              // what is asked for, beside the slots
  Ref<Object> equipContainer, materialContainer;             // the lists
  Ref<ModelViewerUI> characterUI, fireUI;                    // me at work
  Ref<Object> effectContainer;                               // over the slot: what has come of a blow
  Ref<Object> chanceGO, chooseGO;                            // with both chosen; until then
  Ref<Group> begin;                                          // begins the work; pale until it can
  void SetData(), Refresh();
  void SetEquipData(const Row&);  // as if it were tapped
  void SetEquipItem(Cell), SetMaterialItem(Cell);
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(ForgeUI, MUIItem, equipItemTrans, materialItemTrans, stone, equipContainer, materialContainer, characterUI,
         fireUI, effectContainer, chanceGO, chooseGO, begin)

 protected:
  virtual const char* MaterialType() const = 0;
  virtual Rows Offered() const;                                       // what can be worked on
  virtual const char* Source() const { return "changeableItemDic"; }  // the bag's field with it
  virtual void Begin() {}
  virtual void Choose(const Cell&);
  virtual void ShowInfo(bool withEffect) = 0;
  void ShowSlots(), ShowWhetherReady(bool);
  std::string Stone() const;  // the material that is asked for
  void Strike(const std::string& effect, const Ref<Object>& where) const;
  void Propose();  // what is asked for most: the worn weapon, and the first material
  virtual bool IsWorthIt(const Row&) const { return true; }  // to be proposed
  bool HasBoth() const;                                      // false: it has said what is missing
  static bool IsSame(const Row&, const Row&);
  // "Success 90%" of the odds `key` + `end`; without a key a dash, which is hidden.
  void ShowChance(const char* word, const std::string& key, const char* end, const Ref<Text>&, const Ref<Image>& gauge);
  std::string EquipID() const { return _equipItemData->changeableItemData->id; }

  Row _equipItemData, _materialItemData;  // chosen
  Cells<InventoryItemCell> _gear, _materials;
};

class ForgePopup : public MUIItem {  // a hard piece of work: it takes a moment until one sees what has become of it
 public:
  using Result = Callback<const std::string&>;  // empty: the server has refused
  Ref<InventoryItemCell> itemCell;
  Ref<Object> successGO, keepGO, failGO, bt_OK, successLabelGO;
  Ref<Object> waiting;  // the hammer, until one of those shows, with the last blow
  Ref<Text> tf_success;
  float startDelay = 1.2f, endDelay = 0.8f;
  void SetData(const Ptr<InvenItemData>&, const std::string& materialKey, Result onComplete);
  void OnClickOK(), OnBack() override;
  void Dispose() override;
  FIELDS(ForgePopup, MUIItem, itemCell, successGO, keepGO, failGO, bt_OK, successLabelGO, waiting, tf_success,
         startDelay, endDelay)
  METHODS(ForgePopup, OnClickOK)

 protected:
  virtual void Send(const std::string& id, const std::string& material, EquipControl::Reply) = 0;

 private:
  Steps Work();
  void OnAnswer(JSONResponse&);
  Ptr<InvenItemData> _invenItemData;
  std::string _materialKey, _result;
  Result _onComplete;
  bool isAnswered = false;
  Ptr<MCoroutiner> working;
};
