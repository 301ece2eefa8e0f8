// All books of a grade with what lies in them; below, what I could add, or what all books give together.
#pragma once
#include "game/game.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/ui/scenes/page_host.h"
#include "lib/assets/key_value_data.h"
#include "lib/net/request.h"
#include "lib/ui/widgets/cells.h"

class TabUI;

struct CollectionUI : PageHost<CollectionUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::COLLECTION;
  static std::span<const Page> Pages();
  FIELDS(CollectionUI, PageHost)
  METHODS(CollectionUI, SetUI)
};

// Carries both the place in a book and the item shown there, so a handler that gets the cell needs
// no further lookup to know which slot was touched.
class CollectionCell : public MUIItem {  // one slot
 public:
  using Handler = Callback<Lease<CollectionCell>>;
  static constexpr const char* TYPE = "TYPE_";
  Ref<Image> typeIcon;
  Ref<InventoryItemCell> itemCell;
  std::string book, type, itemID;
  void SetData(const std::string& slotType, const std::string& collectionKey, const std::string& id,
               const KeyValueData* collected, Handler);  // none: it is free
  // Reads through the inner cell and keeps no second pointer, so itemCell has to be wired before
  // this is called.
  Ptr<InvenItemData> InvenItem() const { return itemCell->invenItemData(); }
  FIELDS(CollectionCell, MUIItem, typeIcon, itemCell)

 private:
  // Swaps the inner item cell for the slot itself, because the owner needs the book and type as
  // well as the item.
  void OnClickItem(Lease<InventoryItemCell>) { _onClick(this); }
  Handler _onClick;
};

struct CollectionSetItem : MUIItem {  // one book
  Ref<Image> gradeImage;
  Ref<Text> tf_grade, tf_count;
  Ref<Object> container, gains, doneGO;
  void SetData(const std::string& collectionKey, const CollectionCell::Handler&);
  FIELDS(CollectionSetItem, MUIItem, gradeImage, tf_grade, tf_count, container, gains, doneGO)
};

class CollectionSetUI : public MUIItem {
 public:
  Ref<TabUI> tabUI;
  Ref<Object> collectionContainer, inventoryGO, itemContainer, abilityGO, abilityContainer;
  void Created() override;
  void SetData(const std::string& tab), Refresh();
  void Missed() override { Refresh(); }
  // A data event redraws the inventory list alone, and just while it is the one on view. Missed,
  // by contrast, goes through the whole Refresh.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override {
    if (isInventoryMode) ShowInventory();
  }
  FIELDS(CollectionSetUI, MUIItem, tabUI, collectionContainer, inventoryGO, itemContainer, abilityGO, abilityContainer)

 private:
  using Row = Ptr<InvenItemData>;
  void TabChangeHandler(const std::string& tab), ShowBooks(), ShowInventory(), ShowAbilities();
  void OnClickItem(Lease<InventoryItemCell>), OnItemClosed(Row), Offer(Row), Add(const std::string& book, const Row&);
  void OnClickSlot(Lease<CollectionCell>), TakeOut(Row), Remove(), Removed(JSONResponse&);
  Cells<InventoryItemCell> cells;
  int tabType = 0;
  bool isInventoryMode = true;
  Row _selected;
  // Held as strings of its own and not as a pointer to the cell, so it stays readable after the
  // cell has been recycled or filled with another slot.
  struct {
    std::string book, type, id;
  } _slot;  // that was touched last
};
