/*
 * Colours prices, requirements and differences by whether they are good or bad for the player.
 * ItemMaterialUI keeps a key and a needed amount, registers for the matching record and compares
 * again on each change, while the other two draw once from the values they are given. An empty
 * materialKey means that a word stands in place of the number.
 */
#include "game/items/cells/item_material_ui.h"

#include "game/data/config/colors.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/core/util/number_text.h"

void ItemMaterialUI::SetData(const std::string& key, int64_t need) {
  materialKey = key;
  _materialValue = need;
  image->object->SetActive(true);
  const auto item = ItemAssetData::GetData(key);
  // Currencies and items differ in picture and in the record that reports changes; only items keep
  // a row for OnClickItem to open.
  materialType = item && item->category == ItemInfoControl::PROPERTY ? PROPERTY : ITEM;
  if (materialType == PROPERTY) {
    image->sprite = ConfigManager::ICON + key;
    _invenItemData = nullptr;
    RegistRefreshableData(DataControl::MyLoadData->propertyData);
  } else {
    ItemInfoControl::SetIconSprite(key, image);
    _invenItemData = InventoryControl::GetInvenItemData(key);
    RegistRefreshableData(_invenItemData);
  }
  if (boarder) boarder->sprite = InventoryItemCell::FRAME + InventoryItemCell::Grade(item.Get());
  Refresh();
}

void ItemMaterialUI::SetWord(const std::string& word) {
  // A change of the former material would otherwise still call Refresh.
  ClearAllRefreshableData();
  // Makes Refresh return early, also from Activated, so that the word isn't overwritten by a
  // number.
  materialKey.clear();
  _invenItemData = nullptr;
  image->object->SetActive(false);
  if (button) button->sprite = "key";
  tf_value->color = enoughColor;
  tf_value->text = word;
}

void ItemMaterialUI::Refresh() {
  if (materialKey.empty()) return;
  // Owning exactly the needed amount is enough: 5 of 5 is ENOUGH, 4 of 5 is LESS.
  state = ItemInfoControl::GetItemCountWithLong(materialKey) < _materialValue ? LESS : ENOUGH;
  const bool isShort = state == LESS;
  if (alarmUI) alarmUI->SetAlarm(isShort);
  if (button) button->sprite = isShort ? "soft" : "key";
  tf_value->color = isShort ? lessColor : enoughColor;
  // Writes the needed amount, not the owned one; only the colour tells whether it suffices.
  tf_value->text = NumberText(_materialValue, pattern);
}
void ItemMaterialUI::Activated() {
  MUIItem::Activated();
  Refresh();
}

bool ItemMaterialUI::CheckMaterial() { return ItemInfoControl::CheckItem(materialKey, _materialValue); }
void ItemMaterialUI::OnClickItem() {
  // Currencies and words have no row, so a tap on them does nothing.
  if (_invenItemData) ItemInfoControl::OnClickItem(_invenItemData);
}

namespace {

void Tint(const Ref<Image>& image, bool isGood) { image->color = ColorNamed(isGood ? "PLUS" : "MINUS", image->color); }

}

// The label "Lv" with 3 of 5 gives "Lv ", then the text for both numbers; without a label the
// space is dropped, too.
void ValueCheakUI::SetData(const std::string& label, int64_t current, int64_t need) {
  isEnable = current >= need;
  enableGO->SetActive(isEnable);
  disableGO->SetActive(!isEnable);
  tf_value->text = (label.empty() ? "" : label + " ") + CountText(current, need);
  Tint(BG, isEnable);
}

// Returns an empty lease if nothing could be spawned, so a caller that goes on using it has to
// check.
Lease<CompareValueUI> CompareValueUI::Show(float value, float height, const Ref<Object>& parent) {
  auto shown = MObjectPool::Spawn<CompareValueUI>("Prefab/Common/CompareValueUI", parent);
  if (shown) {
    shown->SetData(value);
    shown->SetHeight(height);
    shown->ShowImmediate();
  }
  return shown;
}
void CompareValueUI::SetData(float value) {
  // A difference of zero shows neither background nor text, and the tint is left alone.
  valueBG->Enable(value != 0);
  // Only the plus is added by hand, as a negative number brings its own sign: 2500 becomes
  // "+2,500".
  tf_value->text = value == 0 ? "" : (value > 0 ? "+" : "") + NumberText(value, "N0");
  if (value != 0) Tint(valueBG, value > 0);
}
// Sets the preferred height, leaving the width as the template has it.
void CompareValueUI::SetHeight(float height) { RectTrans()->prefer.y = height; }
