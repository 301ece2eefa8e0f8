/*
 * Lists the things that fit some tags or a quest's key, and lets one be picked or several be
 * counted. Outside OFFER a tap acts at once: it goes to the exploration, to the event, or through
 * the popup to its callback. For OFFER each cell holds its own count, asked for with a slider if
 * the thing stacks. The popup adds the counts up for its button, checks them against what the
 * quest still wants, and passes stacks and single ids to ItemInfoControl::Select.
 */
#include "game/items/info/item_select_popup.h"

#include "engine/ui/draw.h"
#include "game/data/records/inventory_data.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_information.h"
#include "game/items/inventory/inventory_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/exploration/exploration_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

using enum ITEM_SELECT_TYPE;

namespace {

// A reference into the row, so the row must live as long as the name is used.
const std::string& NameOf(const InvenItemData& row) {  // the server's: single things have an id
  return row.changeableItemData ? row.changeableItemData->id : row.key;
}

}

// ---------------------------------------------------------------- a thing

void ItemSelectItemUI::SetData(ITEM_SELECT_TYPE type, const Ptr<InvenItemData>& row, Lease<ItemSelectPopupUI> popup) {
  _itemSelectType = type;
  _invenItemData = row;
  _popupUI = popup;
  tf_title->text = ItemInfoControl::GetItemName(*row);
  inventoryItemUI->SetData(row, InventoryItemCell::INFO);
  itemInformation->SetData(
      *row, type == OFFER ? ItemInfoControl::TAG | ItemInfoControl::EFFECT : int{ItemInfoControl::EFFECT});
  // Clears the count and colour a reused cell may still have. It already calls RefreshOfferCount,
  // so _popupUI must be set by now, though the popup adds this cell to its list only afterwards.
  SelectCount(0);
}
void ItemSelectItemUI::SelectCount(int count) {
  _selectedCount = count;
  button->color = count > 0 ? selectedColor : normalColor;
  tf_button->object->SetActive(count > 0);
  tf_button->text = std::to_string(count);
  if (_popupUI) _popupUI->RefreshOfferCount();
}
// A tap on a chosen stack sets it back to 0 and doesn't open the slider again; the next tap does.
// Outside OFFER the count stays 0, so a tap goes to Select each time.
void ItemSelectItemUI::OnClickSelect() {
  if (_selectedCount > 0)
    Deselect();
  else
    Select();
}
void ItemSelectItemUI::Select() {
  const Ptr<InvenItemData> row = _invenItemData;  // what follows closes the popup
  switch (_itemSelectType) {
    case OFFER:
      if (row->itemType == ITEM_SAVE_TYPE::STACKABLE)
        ItemSelectSliderUI::Create(row, {Lease<ItemSelectItemUI>(this), &ItemSelectItemUI::SelectCount}, 1);
      else
        SelectCount(1);
      return;
    case EXPLORATION_USE:
      return ExplorationControl::UseItem(NameOf(*row));
    case EVENT_CHOICE:
      return SpotEventControl::SelectedItemWithChoiceEvent(NameOf(*row));
    case GIFT:
      if (_popupUI) _popupUI->OnClickItem(row);
  }
}

// ---------------------------------------------------------------- the list

void ItemSelectPopupUI::SetData(ITEM_SELECT_TYPE type, const List<std::string>& tags, Callback<Row> onItemSelect) {
  // The type is also written to a variable of ItemInfoControl that other code can read, so the
  // latest SetData decides it for both.
  _selectType = ItemInfoControl::CurrentItemSelectPopupType = type;
  _tags = tags;
  // A key left from a quest would make Refresh search by key and pass over the tags, and an old
  // quest would still decide Wanted.
  _key.clear();
  _questData = nullptr;
  _onItemSelect = std::move(onItemSelect);
  Refresh();
}
void ItemSelectPopupUI::SetData(const Ptr<QuestData>& quest, const std::string& key) {
  _selectType = ItemInfoControl::CurrentItemSelectPopupType = OFFER;
  _tags.clear();
  _key = key;
  _questData = quest;
  _onItemSelect = {};
  Refresh();
}

void ItemSelectPopupUI::Refresh() {
  tf_close->text = MLocaleManager::Get("CANCEL");
  offerGO->SetActive(_selectType == OFFER);
  // Emptied together with the container, so that Chosen doesn't count cells of the previous
  // filling.
  itemSelectItemUIList.clear();
  MUtilTransform::RecycleAllChildTransform(itemContainer);
  InventoryControl::Rows rows;
  if (!_key.empty()) {
    rows = InventoryControl::GetItemWithKey(_key);
  } else {
    // Rows from GetUnlimitItemWithTag come first, the others are added behind them.
    rows = InventoryControl::GetUnlimitItemWithTag(_tags);
    for (auto& row : InventoryControl::GetItemWithTag(_tags)) rows.push_back(row);
  }
  for (const Row& row : rows) {
    auto cell = MUIManager::Spawn<ItemSelectItemUI>(itemContainer);
    // If no cell can be made the filling stops, and the list keeps those it already has.
    if (!cell) break;
    cell->SetData(_selectType, row, this);
    if (cell->scrollConflictManager) cell->scrollConflictManager->SetParentScrollRect(scrollRect);
    itemSelectItemUIList.push_back(cell);
  }
  emptyGO->SetActive(itemSelectItemUIList.empty());
  RefreshOfferCount();
}

int ItemSelectPopupUI::Chosen() const {
  int sum = 0;
  for (auto& cell : itemSelectItemUIList) sum += cell->SelectedCount();
  return sum;
}
void ItemSelectPopupUI::RefreshOfferCount() {
  tf_offer->text = MLocaleManager::Get("OFFER");
  if (_selectType == OFFER)
    tf_offer->text += " <size=20>(" + std::to_string(Chosen()) + "/" + std::to_string(Wanted()) + ")</size>";
}

void ItemSelectPopupUI::OnClickItem(const Row& row) {
  // Taken out before Close, so the callback runs once and after the popup has closed. The row
  // outlives the closing because ItemSelectItemUI::Select holds its own copy.
  const auto selected = std::exchange(_onItemSelect, {});
  Close();
  selected(row);
}
void ItemSelectPopupUI::OnClickSelect() {
  if (_selectType != OFFER) return;
  // Handing in fewer than wanted is allowed. With a target of 5 and a value of 2, Wanted is 3: 0
  // and 4 end in a toast, 1 to 3 go through.
  const int chosen = Chosen();
  if (chosen == 0) return Toast("ITEM_SELECT_EMPTY");
  if (chosen > Wanted()) return Toast("ITEM_SELECT_OVER");
  // Stacks are summed by key, so two rows of one key with 2 and 1 chosen become a single entry of
  // 3. Single things go by id, since each is a thing of its own.
  Dict<std::string, int> stacks;
  List<std::string> singles;
  for (auto& cell : itemSelectItemUIList) {
    const Row& row = cell->invenItemData();
    if (cell->SelectedCount() == 0) continue;
    if (row->itemType == ITEM_SAVE_TYPE::STACKABLE)
      stacks[row->key] += cell->SelectedCount();
    else
      singles.push_back(row->changeableItemData->id);
  }
  ItemInfoControl::Select(stacks, singles);
  Close();
}

// ---------------------------------------------------------------- how many

Lease<ItemSelectSliderUI> ItemSelectSliderUI::Create(const Ptr<InvenItemData>& row, Callback<int> callback, int count) {
  auto popup = MUIManager::ShowPopup<ItemSelectSliderUI>();
  if (popup) popup->SetData(row, std::move(callback), count);
  return popup;
}
void ItemSelectSliderUI::SetData(const Ptr<InvenItemData>& row, Callback<int> callback, int count) {
  _callback = std::move(callback);
  ItemInfoControl::SetItemGradeText(row->key, tf_grade);
  tf_title->text = ItemInfoControl::GetItemName(*row);
  ItemInfoControl::SetIconSprite(row->key, icon);
  tf_minValue->text = "1";
  tf_maxValue->text = std::to_string(row->value);
  // The limits are set before the value, because OnValueChange measures a value against
  // slider->maxValue.
  slider->minValue = 1;
  slider->maxValue = static_cast<float>(row->value);
  slider->SetValue(static_cast<float>(count));
}
void ItemSelectSliderUI::OnValueChange(float value) {
  // Values out of range are dropped and _count stays as it was: with a stack of 5, plus at 5 asks
  // for 6 and changes nothing. A fraction is cut off, so 3.7 counts as 3.
  if (value < 1 || value > slider->maxValue) return;
  _count = static_cast<int>(value);
  tf_count->text = std::to_string(_count);
}
void ItemSelectSliderUI::OnClickOk() {
  // Callback and count are saved before Close, then used once the slider is out of the way.
  const auto callback = std::exchange(_callback, {});
  const int count = _count;
  Close();
  callback(count);
}
