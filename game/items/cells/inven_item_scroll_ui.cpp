#include "game/items/cells/inven_item_scroll_ui.h"

Lease<InvenItemScrollUI> InvenItemScrollUI::Create(const Ref<Object>& parent, Vec2, Vec2, int verticalItemCount, bool) {
  auto grid = MObjectPool::Spawn<InvenItemScrollUI>("Prefab/GameScene/InvenItemScrollUI", parent);
  if (grid) grid->verticalItemCount = verticalItemCount;
  return grid;
}
void InvenItemScrollUI::SetData(MODE, const InventoryControl::Index&, FILTER, const Tags&, const Tags&, Handler) {}
void InvenItemScrollUI::SetData(const InventoryControl::Index&, const Ptr<InvenItemData>&, Handler) {}
void InvenItemScrollUI::SetFilter(FILTER) {}
void InvenItemScrollUI::RefreshData() { _mode = INVEN; }
bool InvenItemScrollUI::IsCategory(std::string_view) { return false; }
void ScrollItemContainerUI::SetData(const InvenItemDataSet&, InvenItemScrollUI::Handler) {}
