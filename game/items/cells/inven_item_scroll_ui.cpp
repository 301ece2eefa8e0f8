/*
 * Turns lists of items into a scrolling grid. SetData stores the lists, filter, tags and handler;
 * RefreshData then cuts what passes into _dataList, one entry for each line of the grid, either a
 * heading or a few cells. The scroll asks Row for a line by its index, and Row picks a template
 * and lets the component on it fill itself. SetData must come before anything useful is shown, and
 * _dataList must stay in step with the count given to the scroll.
 */
#include "game/items/cells/inven_item_scroll_ui.h"

#include "game/data/sheets/asset_items.h"
#include "game/items/cells/small_item_ui.h"
#include "lib/core/util/transform.h"

namespace {

constexpr const char* categories[] = {"FOOD", "MATERIAL", "ITEM", "MAP", "EQUIP", "OBJECT", "DECO"};

bool Shares(const std::string& item, const InventoryControl::Tags& tags) {
  return InventoryControl::HasTag(item, tags);
}

}

// Returns an empty lease if the template can't be spawned. The grid has no items yet; the caller
// gives them with SetData.
Lease<InvenItemScrollUI> InvenItemScrollUI::Create(const Ref<Object>& parent, Vec2 position, Vec2 size,
                                                   int verticalItemCount, bool useRectMask) {
  auto grid = MObjectPool::Spawn<InvenItemScrollUI>("Prefab/GameScene/InvenItemScrollUI", parent);
  if (!grid) return {};
  const Ref<Rect> rect = grid->RectTrans();
  rect->at = {{0, 1}, {0, 1}, {0, 1}};
  // The caller counts y downwards, the rect upwards: a position of 20 becomes -20.
  rect->pos = {position.x, -position.y};
  rect->size = size;
  // AddRows advances by this number, so zero would keep its loop from ever ending.
  grid->verticalItemCount = std::max(verticalItemCount, 1);
  grid->scroll->object->Get<Rect>()->clips = useRectMask;
  return grid;
}

Lease<InvenItemScrollUI> InvenItemScrollUI::CreateIn(const Ref<Object>& parent) {
  constexpr float width = 564;  // of five cells
  // A parent 700 wide leaves (700 - 564) / 2 = 68 on either side; one narrower than 564 gives a
  // negative margin, and the grid sticks out evenly.
  const Vec2 room = parent->Get<Rect>()->Size();
  return Create(parent, {(room.x - width) / 2, 0}, {width, room.y}, 5, true);
}

void InvenItemScrollUI::SetData(MODE mode, const InventoryControl::Index& rows, FILTER filter,
                                const Tags& containsTagList, const Tags& exceptTagList, Handler onClickItem) {
  _mode = mode;
  _filter = filter;
  invenItemDataDic = rows;
  _keyInvenItemData = nullptr;
  _containsTagList = containsTagList;
  _exceptTagList = exceptTagList;
  _onClickItemHandler = std::move(onClickItem);
  RefreshData();
}
// Shows the other rows with the same key as sameAs. The tags of an earlier use are dropped, and
// the filter is fixed to ITEM_KEY, which makes RefreshData take SameKey.
void InvenItemScrollUI::SetData(const InventoryControl::Index& rows, const Ptr<InvenItemData>& sameAs,
                                Handler onClickItem) {
  _mode = INVEN;
  _filter = FILTER::ITEM_KEY;
  invenItemDataDic = rows;
  _keyInvenItemData = sameAs;
  _containsTagList = _exceptTagList = {};
  _onClickItemHandler = std::move(onClickItem);
  RefreshData();
}
void InvenItemScrollUI::OnRecycle() {
  MUIItem::OnRecycle();
  // The next user of this pooled grid must not be compared with the old lines, or RefreshData
  // might skip Init.
  _dataList.clear();
}
void InvenItemScrollUI::SetFilter(FILTER filter) {
  // The exchange stores the new filter and yields the old one, so choosing the same filter twice
  // costs nothing.
  if (std::exchange(_filter, filter) != filter) RefreshData();
}
bool InvenItemScrollUI::IsCategory(std::string_view filter) {
  return std::find(std::begin(categories), std::end(categories), filter) != std::end(categories);
}

// An empty containsTagList lets all rows pass; otherwise a row needs a match there. A match in
// exceptTagList removes it in either case.
InventoryControl::Rows InvenItemScrollUI::Filtered(const Rows& rows) const {
  Rows left;
  for (const Ptr<InvenItemData>& row : rows)
    if ((_containsTagList.empty() || Shares(row->key, _containsTagList)) && !Shares(row->key, _exceptTagList))
      left.push_back(row);
  return left;
}
// Looks only in the list named after the item's type and leaves out the sample itself. Without a
// sample, a sheet entry or such a list the result is empty.
InventoryControl::Rows InvenItemScrollUI::SameKey() const {
  const auto item = _keyInvenItemData ? _keyInvenItemData->itemAssetData() : nullptr;
  const Rows* rows = item ? invenItemDataDic.Find(item->type) : nullptr;
  Rows same;
  if (rows)
    for (const Ptr<InvenItemData>& row : *rows)
      if (row->key == _keyInvenItemData->key && row != _keyInvenItemData) same.push_back(row);
  return same;
}

void InvenItemScrollUI::AddRows(const std::string& type, const Rows& rows) {
  const int count = static_cast<int>(rows.size());
  // Seven items at three to a line give the starts 0, 3 and 6 with 3, 3 and 1 cells. An empty list
  // adds no line.
  for (int start = 0; start < count; start += verticalItemCount)
    _dataList.push_back({false, type, rows, start, std::min(verticalItemCount, count - start)});
}

void InvenItemScrollUI::AddAll() {
  Rows all;
  for (const char* name : categories) {
    const Rows* rows = invenItemDataDic.Find(name);
    Rows shown = rows ? Filtered(*rows) : Rows();
    // The first category in the array wins: a row listed under both FOOD and ITEM appears under
    // FOOD only.
    std::erase_if(shown, [&](auto& row) { return std::ranges::count(all, row) > 0; });  // food is an item, too
    all.insert(all.end(), shown.begin(), shown.end());
    // QUICK gathers everything in `all` and cuts it once after the loop, so no category leaves a
    // half-filled line. Otherwise a category with nothing left gets no heading.
    if (_mode == QUICK || shown.empty()) continue;
    _dataList.push_back({.isSeperator = true, .type = name});
    AddRows(name, shown);
  }
  if (_mode == QUICK) AddRows({}, all);
}

void InvenItemScrollUI::RefreshData() {
  // The old lines are kept aside to tell below whether anything has changed.
  const auto before = std::exchange(_dataList, {});
  if (_filter == FILTER::ITEM_KEY) {
    AddRows({}, SameKey());
  } else if (_filter == FILTER::ALL) {
    AddAll();
  } else if (const std::string name(NameOf(_filter)); const Rows* rows = invenItemDataDic.Find(name)) {
    AddRows(name, Filtered(*rows));
  }
  // With equal lines the existing cells are merely refreshed, since Init would make them anew. An
  // empty grid does go on to Init, so that the scroll learns its count of zero.
  if (!before.empty() && _dataList == before) {  // no finger on a cell loses its tap
    for (auto& cell : scroll->object->Below<SmallItemUI>()) cell->Refresh();
    return;
  }
  scroll->Init(ItemTotalCount(), [this](int index) { return Row(index); });
}

Lease<Object> InvenItemScrollUI::Row(int index) {
  // The index is not checked: it has to be below the ItemTotalCount last passed to Init.
  const InvenItemDataSet& row = _dataList[index];
  const auto made = scroll->Row(row.isSeperator  ? "InventorySeperatorUI"
                                : _mode == QUICK ? "QuickItemContainerUI"
                                                 : "InventoryItemContainerUI");
  if (!made) return {};
  if (row.isSeperator)
    made->Get<InventorySeperatorUI>()->SetData(row.type);
  else
    made->Get<ScrollItemContainerUI>()->SetData(row, _onClickItemHandler);
  return made;
}

void ScrollItemContainerUI::SetData(const InvenItemDataSet& row, InvenItemScrollUI::Handler onClickItem) {
  // Done before the type is looked at, so a container that shows no small items ends up empty too.
  MUtilTransform::RecycleAllChildTransform(object);  // also what its last use has left
  if (itemType != SMALL_ITEM) return;
  for (int i = 0; i < row.count; ++i) {
    auto cell = SmallItemUI::Create(object, row.dataList[row.startIndex + i]);
    if (!cell) return;
    cell->SetOnClickEvent(onClickItem);
    // Spacing is subtracted: from a start of 0 with a spacing of -110 the third cell lies at 220.
    cell->RectTrans()->pos = startPosition - static_cast<float>(i) * spacing;
  }
}
