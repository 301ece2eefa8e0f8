/*
 * Shows either a live balance or a fixed price in the same icon and text. The field type decides
 * between them: a currency makes Refresh read the balance anew whenever the data changes or the
 * item is activated, while NONE makes Refresh leave the text alone. Setting a currency needs
 * MyLoadData to be there, because the item registers with its property record.
 */
#include "game/economy/shop/property_item_ui.h"

#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/economy/shop/property_control.h"
#include "lib/core/util/number_text.h"

void PropertyItemUI::SetData(PROPERTY_TYPE newType) {
  // NONE leaves the item as it was, so Created can pass on a type that was never set.
  if (newType == PROPERTY_TYPE::NONE) return;
  type = newType;
  if (icon) icon->sprite = ConfigManager::THUMB_NAIL + std::string(NameOf(type));
  RegistRefreshableData(DataControl::MyLoadData->propertyData);
  Refresh();
}
void PropertyItemUI::SetData(const std::string& name) {
  // An unknown name becomes NONE and so changes nothing.
  SetData(ValueNamed<PROPERTY_TYPE>(name).value_or(PROPERTY_TYPE::NONE));
}
void PropertyItemUI::SetData(const KeyValueData& price) {
  // Without this a later change of the balances would still call Refresh on an item that shows a
  // price.
  ClearAllRefreshableData();
  type = PROPERTY_TYPE::NONE;  // it follows nothing any more
  if (icon) icon->sprite = ConfigManager::THUMB_NAIL + price.sub;
  tf_value->text = std::to_string(price.value);
}
void PropertyItemUI::Refresh() {
  if (type != PROPERTY_TYPE::NONE) tf_value->text = NumberText(PropertyControl::GetProperty(type), "N0");
}
void PropertyItemUI::Created() {
  MUIItem::Created();
  SetData(type);
}
void PropertyItemUI::Activated() {
  MUIItem::Activated();
  Refresh();
}
