/*
 * Draws one gain as either an inventory cell or a plain icon with a number, and decides what a
 * touch on it opens. Each SetData clears the old marks and contents, then chooses: real items go
 * to the cell, while properties, experience and pets get an icon. Several gains together become
 * one box, whose contents a touch lists.
 */
#include "game/progress/reward/reward_item_ui.h"

#include "game/data/config/names.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/progress/reward/reward_popups.h"
#include "lib/core/util/number_text.h"

// The cell may have shown something else before; a leftover list or thing would make a touch open
// the wrong details.
void RewardItemUI::Clear(bool withEffect) {
  _rewardList.clear();
  _thing = nullptr;
  effectGO->SetActive(withEffect);
  failGO->SetActive(false);
  selectGO->SetActive(false);
}
void RewardItemUI::ShowThing(const std::string& key, int count) {
  inventoryItemUI->SetData(key, count);
  TellOfIt();
}
// The cell and the icon share the place, so one is switched off whenever the other is shown. The
// outer count is blanked here, as the text belongs to the icon.
void RewardItemUI::TellOfIt() {
  inventoryItemUI->object->SetActive(true);
  iconImage->object->SetActive(false);
  inventoryItemUI->SetOnClickEvent(
      [](Lease<InventoryItemCell> cell) { ItemInfoControl::ViewItem(cell->invenItemData()); });
  tf_count->text = "";
}
void RewardItemUI::ShowIcon(const std::string& key, const std::string& count) {
  inventoryItemUI->object->SetActive(false);
  iconImage->object->SetActive(true);
  iconImage->sprite = ConfigManager::THUMB_NAIL + key;
  // A key that is no item, such as EXP, leaves _thing null and a touch then opens nothing. A text
  // that is no number counts as 0.
  if (ItemAssetData::GetDataWithoutError(key)) _thing = Make<InvenItemData>(key, TryNumber<int>(count).value_or(0));
  tf_count->text = count;
}

// Experience and pets have fixed pictures; anything else is drawn by its sub key.
std::string RewardItemUI::PictureOf(const KeyValueData& gain) {
  if (gain.type == "ADD_EXP") return "EXP";
  return gain.type == "ADD_PET" ? "PET" : gain.sub;
}

void RewardItemUI::SetData(const KeyValueData& gain, bool withEffect) {
  Clear(withEffect);
  const bool isItem = gain.type == "ADD_ITEM" || gain.type == "ADD_ITEM_BAG";
  const auto item = isItem ? ItemAssetData::GetData(gain.sub) : nullptr;
  // An item of type PROPERTY falls through to the icon, and so does a key without a row.
  if (item && item->type != PROPERTY) return ShowThing(gain.sub, gain.value);
  const bool isPet = gain.type == "ADD_PET";  // nobody counts those, and a word would lie on its face
  ShowIcon(PictureOf(gain), isPet ? "" : std::to_string(gain.value));
}
void RewardItemUI::SetData(const List<KeyValueData>& gains, bool withEffect) {
  // A single gain is shown as itself, not as a box with one thing in it.
  if (gains.size() == 1) return SetData(gains.front(), withEffect);
  if (gains.empty()) return;
  Clear(withEffect);
  ShowIcon("BOX_EVENT", "");
  // Kept after Clear, which empties this list.
  _rewardList = gains;
}
void RewardItemUI::SetData(const std::string& key, int count) {
  Clear(false);
  const auto item = ItemAssetData::GetData(key);
  if (item && item->type != PROPERTY) return ShowThing(key, count);
  // A count of 0 leaves the number out, while 3 shows as 3.
  ShowIcon(key, count ? std::to_string(count) : "");
}
void RewardItemUI::SetData(const Ptr<ChangeableItemData>& thing) {
  Clear(false);
  inventoryItemUI->SetData(thing, false, InventoryItemCell::INFO);
  TellOfIt();
}

void RewardItemUI::SetResult(int result) {
  // Results other than these two leave both marks as they are.
  constexpr int success = 0, fail = 1;
  if (result == success) effectGO->SetActive(true);
  if (result == fail) failGO->SetActive(true);
}
void RewardItemUI::SetSelect(bool select) { selectGO->SetActive(select); }
void RewardItemUI::OnClickItem() {
  // The box comes first: with a list present, a touch shows its contents.
  if (!_rewardList.empty()) return void(RewardInfoPopup::Create(_rewardList));
  if (_thing) ItemInfoControl::ViewItem(_thing);
}
