#include "game/items/cells/small_item_ui.h"

Lease<SmallItemUI> SmallItemUI::Create(const Ref<Object>& parent, const Ptr<InvenItemData>& row) {
  auto cell = MObjectPool::Spawn<SmallItemUI>("Prefab/ItemInfo/SmallItemUI", parent);
  if (cell) cell->SetData(row);
  return cell;
}
void SmallItemUI::SetData(const Ptr<InvenItemData>& row) { _data = row; }
void SmallItemUI::SetData(const KeyValueData& row) { SetData(row.sub, row.value); }
void SmallItemUI::SetData(const std::string& key, int value) { SetData(Make<InvenItemData>(key, value)); }
void SmallItemUI::SetValue(int) {}
void SmallItemUI::SetPercentValue(float) {}
void SmallItemUI::SetOnClickEvent(Callback<Ptr<InvenItemData>> handler) { OnClickEvent = std::move(handler); }
void SmallItemUI::Refresh() {}
void SmallItemUI::OnClickItem() { OnClickEvent(_data); }
