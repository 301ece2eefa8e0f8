#include "game/items/cells/item_material_ui.h"

#include "game/items/info/item_info_control.h"

void ItemMaterialUI::SetData(const std::string& key, int64_t need) { materialKey = key, _materialValue = need; }
void ItemMaterialUI::Refresh() {}
void ItemMaterialUI::Activated() { MUIItem::Activated(); }
bool ItemMaterialUI::CheckMaterial() { return ItemInfoControl::CheckItem(materialKey, _materialValue); }
void ItemMaterialUI::OnClickItem() {}

void ValueCheakUI::SetData(const std::string&, int64_t current, int64_t need) { isEnable = current >= need; }

Lease<CompareValueUI> CompareValueUI::Show(float value, float height, const Ref<Object>& parent) {
  auto shown = MObjectPool::Spawn<CompareValueUI>("Prefab/Common/CompareValueUI", parent);
  if (shown) shown->SetData(value), shown->SetHeight(height), shown->ShowImmediate();
  return shown;
}
void CompareValueUI::SetData(float) {}
void CompareValueUI::SetHeight(float) {}
