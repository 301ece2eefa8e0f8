// A grid of items that makes only the rows on screen.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/ui/mui_item.h"

class SmallItemUI;

// The names matter as much as the values: RefreshData looks up a list by the filter's name, so an
// enumerator has to be spelled like its list. ALL and ITEM_KEY are handled apart and need no list.
ENUM(FILTER, NONE, ALL, FOOD, MATERIAL, ITEM, MAP, EQUIP, OBJECT, DECO, FOOD_MATERIAL = 10, WOOD, STONE, METAL, BOX,
     RUNE, WEAPON = 20, ARMOR, HAT, ACC, CHAIR = 30, CHAIR_L, TABLE, BED, PROPS, PROPS_M, PROPS_L, LIGHT, FOREST = 100,
     DESERT, FIELD, SNOW_MOUNTAIN, ITEM_KEY = 200)

struct InvenItemDataSet {  // one row of the grid
  // A heading uses only the type; its list stays empty and its count 0.
  bool isSeperator = false;
  std::string type;  // the list's name
  // The whole list, not just this line's part. A change anywhere in it therefore makes all of its
  // lines unequal to the old ones.
  InventoryControl::Rows dataList;
  // The part shown here: dataList[startIndex] up to, but not including, startIndex + count.
  int startIndex = 0, count = 0;
  bool operator==(const InvenItemDataSet&) const = default;
};

class InvenItemScrollUI : public MUIItem {
 public:
  // INVEN puts a heading before each category under the ALL filter; QUICK runs all items together
  // without headings and uses another line template.
  enum MODE { INVEN, QUICK };
  using Rows = InventoryControl::Rows;
  using Tags = InventoryControl::Tags;
  using Handler = Callback<Ptr<InvenItemData>>;
  Ref<M::Rows> scroll;
  // Create raises it to at least 1; whoever sets it elsewhere must keep to that.
  int verticalItemCount = 3;  // cells in a row
  static Lease<InvenItemScrollUI> Create(const Ref<Object>& parent, Vec2 position, Vec2 size, int verticalItemCount,
                                         bool useRectMask);
  static Lease<InvenItemScrollUI> CreateIn(const Ref<Object>& parent);  // as high as that, and in its middle
  void SetData(MODE, const InventoryControl::Index&, FILTER, const Tags& containsTagList, const Tags& exceptTagList,
               Handler onClickItem = {});
  void SetData(const InventoryControl::Index&, const Ptr<InvenItemData>& sameAs, Handler onClickItem);
  // Both work on the lists and tags stored by the last SetData.
  void SetFilter(FILTER), RefreshData();
  void OnRecycle() override;
  FILTER Filter() const { return _filter; }
  // Lines of the grid, headings included, not items.
  int ItemTotalCount() const { return static_cast<int>(_dataList.size()); }
  static bool IsCategory(std::string_view filter);
  FIELDS(InvenItemScrollUI, MUIItem, scroll, verticalItemCount)

 private:
  Rows Filtered(const Rows&) const, SameKey() const;
  void AddAll(), AddRows(const std::string& type, const Rows&);
  Lease<Object> Row(int index);
  MODE _mode = INVEN;
  FILTER _filter = FILTER::ALL;
  Ptr<InvenItemData> _keyInvenItemData;
  Tags _containsTagList, _exceptTagList;
  Handler _onClickItemHandler;
  InventoryControl::Index invenItemDataDic;
  List<InvenItemDataSet> _dataList;
};

// Filled anew by InvenItemScrollUI::Row each time a line is made; it keeps no data of its own.
class ScrollItemContainerUI : public Component {  // a row of cells
 public:
  // Only SMALL_ITEM makes cells.
  enum ITEM_TYPE : int { INVENTORY_ITEM, SMALL_ITEM } itemType = SMALL_ITEM;
  Vec2 startPosition{0}, spacing{0};
  void SetData(const InvenItemDataSet&, InvenItemScrollUI::Handler onClickItem);
  NAMES(ITEM_TYPE, INVENTORY_ITEM, SMALL_ITEM)
  FIELDS(ScrollItemContainerUI, Component, itemType, startPosition, spacing)
};

struct InventorySeperatorUI : Component {
  Ref<Image> typeIcon;
  void SetData(const std::string& type) { typeIcon->sprite = "CATEGORY_" + type; }
  FIELDS(InventorySeperatorUI, Component, typeIcon)
};
