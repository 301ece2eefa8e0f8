/*
 * Draws rows of type, sub and value as an icon with a signed, coloured number. The two row
 * components lend their references to one helper, which does the drawing and returns the row's
 * info; the second component uses that answer to pick its title. Plain rows are converted first
 * and then take the same path. The last two components fill an inventory cell from their own
 * fields and tint a slot by grade.
 */
#include "game/items/cells/key_value_cells.h"

#include "game/data/config/colors.h"
#include "game/data/config/names.h"
#include "game/data/info_data_control.h"
#include "game/data/key_value_data_control.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/key_value_asset.h"
#include "lib/app/locale_manager.h"

namespace {

// Made for a single call from a component's references; the fields are filled by position, so
// their order must match both callers.
struct Parts {
  Ref<Image> icon, valueBoxImage;
  Ref<Object> valueGO;
  Ref<Text> tf_value;

  // What the row speaks of as a picture and a signed value. None: it has no picture.
  const InfoData* Show(const KeyValueAssetData& row) const {
    const InfoData* info = InfoDataControl::Get(row);
    const bool isState = info && info->itemInfoType == ITEM_INFO_TYPE::STATE, isPictured = isState || IsItem(info);
    icon->object->SetActive(isPictured);
    valueGO->SetActive(isPictured);
    // Null also tells the title code below that the row counts as type NONE.
    if (!isPictured) return nullptr;
    icon->sprite =
        (isState ? ConfigManager::ICON_STATE : ConfigManager::ICON) + (info->sub.empty() ? row.sub : info->sub);
    if (info->valueType == VALUE_TYPE::NONE) return info;
    const bool isGain = info->valueType == VALUE_TYPE::PLUS;
    // The sign comes from the info, not from the row: "5" reads "+5" for PLUS and "-5" otherwise.
    tf_value->text = (isGain ? "+" : "-") + row.value;
    valueBoxImage->color = ColorNamed(isGain ? "PLUS" : "MINUS", valueBoxImage->color);
    return info;
  }
  static bool IsItem(const InfoData* info) {
    using enum ITEM_INFO_TYPE;
    return info && (info->itemInfoType == ITEM || info->itemInfoType == ITEM_WITH_NAME ||
                    info->itemInfoType == ABILITY_WITH_DATA);
  }
};

}

Lease<KeyValueItemUI> KeyValueItemUI::Create(const Ref<Object>& parent) {
  return MObjectPool::Spawn<KeyValueItemUI>("Prefab/Common/KeyValueItemUI", parent);
}
void KeyValueItemUI::SetData(const KeyValueData& row) { SetData(KeyValueDataControl::ToKeyValueAssetData(row)); }
void KeyValueItemUI::SetData(const KeyValueAssetData& row) { Parts{icon, valueBoxImage, valueGO, tf_value}.Show(row); }

void KeyValueInfoUI::SetData(const KeyValueData& row) { SetData(KeyValueDataControl::ToKeyValueAssetData(row)); }
void KeyValueInfoUI::SetData(const KeyValueAssetData& row) {
  const InfoData* info = Parts{icon, valueBoxImage, valueGO, tf_value}.Show(row);
  const ITEM_INFO_TYPE type = info ? info->itemInfoType : ITEM_INFO_TYPE::NONE;
  // A plain item goes without a title, while a row without a picture keeps it as its only content.
  tf_title->object->SetActive(type != ITEM_INFO_TYPE::ITEM);
  const bool isNamed = type == ITEM_INFO_TYPE::ITEM_WITH_NAME || type == ITEM_INFO_TYPE::ABILITY_WITH_DATA;
  tf_title->text = MLocaleManager::Get(isNamed ? row.sub : row.type);
}

void ItemConnect::SetData() {
  if (!key.empty() && inventoryItemCell) inventoryItemCell->SetData(key, count);
}

void ItemSlot::SetData(const Ptr<ItemAssetData>& item) {
  // Hiding comes first, since without an item there is no grade to read.
  slotImage->Enable(bool(item));
  if (!item) return;
  slotImage->color = ColorNamed(item->grade, slotImage->color);
}
