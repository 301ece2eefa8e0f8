/*
 * Fills the bag's grid from the rows of InventoryControl and switches it between two modes, one to
 * look at things and one to choose gear for breaking up. SetData puts the screen into its first
 * state; after that, taps, tab changes and patches to the inventory record lead to a refill that
 * depends on the mode. The chosen row and the ids to be broken up are kept apart from the cells,
 * so a refill can put the marks back. The slots beside the figure redraw by themselves, on
 * PresetControl::OnEquipChange and on changes to the row they show.
 */
#include "game/items/inventory/inventory_equip_ui.h"

#include <algorithm>

#include "game/battle/combat/battle_control.h"
#include "game/character/control/mino_control.h"
#include "game/data/config/goods.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_popup.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/equipment_ui.h"
#include "game/items/inventory/preset_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/ui/popups/confirm_popups.h"
#include "game/ui/widgets/tabs.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/utils.h"
#include "lib/net/answer.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

constexpr const char* slotProduct = "INVEN_SLOT";

using Categories = InventoryEquipUI::Categories;
// The screen keeps only a span over one of these arrays, so they have to live as long as the
// program. Their order is the order of the blocks in the grid: under ALL, ITEM comes first and
// DECO last.
constexpr const char *all[] = {"ITEM", "MATERIAL", "CHARM", "EQUIP", "DECO"}, *item[] = {"ITEM"}, *equip[] = {"EQUIP"},
                     *material[] = {"MATERIAL"};
struct Tab {
  std::string_view name;
  Categories categories;
};
// CHARM and DECO have no tab of their own and show up under ALL alone.
constexpr Tab tabs[] = {{"ALL", all}, {"ITEM", item}, {"EQUIP", equip}, {"MATERIAL", material}};

void Write(const Ref<Text>& text, int number) {
  if (text) text->text = NumberText(number, "N0");
}

}

// ---------------------------------------------------------------- a slot

void InventoryEquipCell::SetData(InventoryItemCell::Handler handler) {
  // Stored before Refresh, which hands it on to the inner cell.
  onClick = std::move(handler);
  inventoryItemCell->SetSelect(false);  // an earlier visit may have left it marked
  Refresh();
}
void InventoryEquipCell::Activated() {
  MUIItem::Activated();
  MUtils::AddOnlyOne(PresetControl::OnEquipChange, {Lease<InventoryEquipCell>(this), &InventoryEquipCell::Refresh});
  // Draws at once, because changes from before the subscription aren't told again.
  Refresh();
}
void InventoryEquipCell::Refresh() {
  const auto worn = EquipControl::GetEquipedItemData(equipType);
  inventoryItemGO->SetActive(bool(worn));
  emptyGO->SetActive(!worn);
  typeIcon->sprite = "TYPE_" + equipType;
  // An empty slot stops listening to the row it showed before.
  if (!worn) return ClearAllRefreshableData();
  inventoryItemCell->SetData(worn, InventoryItemCell::INVEN);
  inventoryItemCell->SetOnClickEvent(onClick);
  // From here on a change to the worn thing itself, and not just a swap, ends in Refresh.
  RegistRefreshableData(worn);
}

void InventoryEquipCell::OnClickEmpty() {
  // Right after a change of gear the slot may have emptied under the finger, so such a tap is
  // dropped.
  if (PresetControl::HasJustChanged()) return;
  EquipControl::SelectedItemType = equipType;
  EquipControl::SelectedItemData = nullptr;
  ItemInfoControl::LeaveItemInfoUI();
  if (auto screen = MUIManager::AddAbsoluteUI<EquipmentUI>()) screen->SetData();
}

// ---------------------------------------------------------------- coming and going

void InventoryEquipUI::Created() {
  MUIItem::Created();
  tabUI->TabChange.Add({this, &InventoryEquipUI::TabChangeHandler});
}
void InventoryEquipUI::Deactivated() {  // whoever leaves the bag has seen what lay there
  AlarmControl::CheckAndRemoveAlarm({InventoryControl::ITEM_ALARM_PATH, [](auto&) { return false; }});
  MUIItem::Deactivated();
}
// Starts without a chosen row and with the grade toggles off. The batch list needs no clearing
// here, since entering that mode clears it.
void InventoryEquipUI::SetData() {
  _selectedInvenItemData = nullptr;
  for (auto& toggle : {commonToggle, rareToggle, specialToggle}) toggle->SetActive(false);
  const Ptr<MinoData>& me = DataControl::MyMinoData;
  if (illust) illust->sprite = ConfigManager::ILLUST_PATH + me->preset->AvatarKey();
  characterUI->SetData(me);
  const Lease<InventoryEquipUI> use(this);
  BattleControl::OnPowerChange.Add({use, &InventoryEquipUI::ShowPower});
  ShowPower();
  // Has to come before TabChangeHandler below, because Refresh fills the grid in this mode only.
  SetMode(EQUIP);
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  for (auto& slot : object->Below<InventoryEquipCell>())
    slot->SetData({use, &InventoryEquipUI::OnClickEquipedItemHandler});
  // Until this has run, a new screen has no categories and its grid would stay empty.
  TabChangeHandler(tabUI->SelectedTab());
}
void InventoryEquipUI::ShowPower() {  // a new level brings some
  if (tf_levelName)
    tf_levelName->text = "Lv." + std::to_string(MinoControl::GetLevel()) + " " + UserControl::MyUserInfoData()->name;
  Write(tf_attackP, BattleControl::AttackPPower);
  Write(tf_attackM, BattleControl::AttackMPower);
  Write(tf_armor, BattleControl::ArmorPower);
  Write(tf_power, BattleControl::TotalPower);
}
// Switches the tools but draws no cells: callers refill the grid afterwards. takesBack is set for
// the bench alone, where OnBack leads to the equip mode.
void InventoryEquipUI::SetMode(MODE mode) {
  _mode = mode;
  equipTool->SetActive(mode == EQUIP);
  takesBack = mode == BATCH_DISMENTLE;
  batchDismentleTool->SetActive(takesBack);
}

// ---------------------------------------------------------------- my things

void InventoryEquipUI::TabChangeHandler(const std::string& tab) {
  // A name that isn't in the table leaves the former categories in place.
  for (auto& [name, categories] : tabs)
    if (name == tab) currentCategoryList = categories;
  Refresh();
}
// A tab picked on the bench changes only the categories; the grid follows when OnClickEquipMode
// comes back here.
void InventoryEquipUI::Refresh() {
  cells.Choose({});
  if (_mode == EQUIP) RefreshEquip();
}

// Sorting is done within a category, so under ALL worn gear heads the EQUIP block and not the
// whole grid.
InventoryControl::Rows InventoryEquipUI::Rows() const {
  InventoryControl::Rows rows;
  for (const char* category : currentCategoryList)
    for (auto& row : InventoryControl::GetSortedItemList(category)) rows.push_back(row);
  return rows;
}
void InventoryEquipUI::RefreshEquip() {
  cells.Fill(itemContainer, Rows(), [this](InventoryItemCell& cell, const Ptr<InvenItemData>& row) {
    cell.SetData(row, InventoryItemCell::INVEN);
    cell.SetOnClickEvent({Lease<InventoryEquipUI>(this), &InventoryEquipUI::OnClickItemHandler});
    // Compares pointers: the mark returns only if the index still holds the very same row.
    if (row == _selectedInvenItemData) cells.Choose(&cell);
    // Gear of one key can fill several cells, which would all claim the same guide name; a stack
    // takes one.
    if (row->itemType == ITEM_SAVE_TYPE::STACKABLE) GuideControl::SetGuide("ITEM_" + row->key, Lease<MUIItem>(&cell));
  });
  ShowCount();
}
void InventoryEquipUI::ShowCount() {  // of all that I own, whatever the tab shows
  const int used = InventoryControl::GetUseSlot(), most = InventoryControl::GetMaxSlot();
  tf_itemCount->text = std::to_string(used) + "/" + std::to_string(most);
  // The limit itself counts as full: 49 of 50 gives normalColor, 50 of 50 gives maxColor.
  tf_itemCount->color = used < most ? normalColor : maxColor;
}

// On the bench the choice starts over, so no id is kept that may have gone in the meantime.
void InventoryEquipUI::Missed() {
  if (_mode == EQUIP)
    Refresh();
  else
    OnClickBatchDismentleMode();
}
void InventoryEquipUI::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  // An event of type ALL passes for whichever field is asked. PresetControl sends one with the
  // field "equip" when worn gear changes, and the grid is redrawn although neither name matches.
  const auto isOf = [&](std::string_view field) {
    return std::any_of(events.begin(), events.end(),
                       [&](auto& event) { return event.type == REFRESH_TYPE::ALL || event.field == field; });
  };
  if (_mode == EQUIP && (isOf("data") || isOf("changeableItemDic"))) RefreshEquip();
  // Changes to stacks alone don't disturb the choice, as the bench shows only gear.
  if (_mode == BATCH_DISMENTLE && isOf("changeableItemDic")) OnClickBatchDismentleMode();
}

void InventoryEquipUI::OnClickItemHandler(Lease<InventoryItemCell> cell) {
  if (_mode == EQUIP) return OnClickEquipedItemHandler(cell);
  const Ptr<InvenItemData> row = cell->invenItemData();
  const std::string& id = row->changeableItemData->id;
  // erase returns how many ids it took out. With {a, b} chosen, a tap on b removes 1, so b is now
  // unmarked; the next tap removes 0 and b is appended again.
  const bool isChosen = std::erase(_batchDismentleList, id) == 0;
  if (isChosen) _batchDismentleList.push_back(id);
  cell->SetSelect(isChosen);
  ShowInfo(row);
}
void InventoryEquipUI::OnClickEquipedItemHandler(Lease<InventoryItemCell> cell) {
  cells.Choose(cell);
  _selectedInvenItemData = cell->invenItemData();
  ShowInfo(_selectedInvenItemData);
}
void InventoryEquipUI::ShowInfo(const Ptr<InvenItemData>& row) {
  ItemInfoControl::ShowItemInfoUI(row, {Lease<InventoryEquipUI>(this), &InventoryEquipUI::OnInfoPopupCloseHandler},
                                  ItemPopup::INVEN);
}
void InventoryEquipUI::OnInfoPopupCloseHandler(Ptr<InvenItemData> row) {
  // The popup of an earlier row may close after another one was chosen, and must not take away the
  // new mark.
  if (row != _selectedInvenItemData) return;
  _selectedInvenItemData = nullptr;
  cells.Choose({});
}

// ---------------------------------------------------------------- breaking up

void InventoryEquipUI::OnClickEquipMode() {
  SetMode(EQUIP);
  Refresh();
}
// Serves as entry and as restart after a patch. List and toggles are emptied together, so that no
// toggle stays lit for ids that were dropped.
void InventoryEquipUI::OnClickBatchDismentleMode() {
  if (_mode == EQUIP) ItemInfoControl::LeaveItemInfoUI();  // it would cover what can be chosen
  SetMode(BATCH_DISMENTLE);
  _batchDismentleList.clear();
  for (auto& toggle : {commonToggle, rareToggle, specialToggle}) toggle->SetActive(false);
  RefreshBatch();
}
// Lists gear that isn't worn, whatever tab is chosen. Without an EQUIP category the grid is simply
// empty.
void InventoryEquipUI::RefreshBatch() {
  InventoryControl::Rows rows;
  if (const auto* gear = InventoryControl::invenItemDataDic.Find("EQUIP"))
    std::copy_if(gear->begin(), gear->end(), std::back_inserter(rows), [](auto& row) { return !row->IsEquip(); });
  cells.Fill(itemContainer, rows, [this](InventoryItemCell& cell, const Ptr<InvenItemData>& row) {
    cell.SetData(row, InventoryItemCell::INFO);
    cell.SetOnClickEvent({Lease<InventoryEquipUI>(this), &InventoryEquipUI::OnClickItemHandler});
  });
  for (auto& cell : cells.All()) {
    const std::string& id = cell->invenItemData()->changeableItemData->id;
    // A refill can give a cell another row, so its mark is taken from the id list again.
    cell->SetSelect(std::find(_batchDismentleList.begin(), _batchDismentleList.end(), id) != _batchDismentleList.end());
  }
}
void InventoryEquipUI::ToggleBatch(const Ref<Object>& toggle, GRADE grade) {
  toggle->SetActive(!toggle->Active());
  const auto* gear = InventoryControl::invenItemDataDic.Find("EQUIP");
  for (auto& row : gear ? *gear : InventoryControl::Rows()) {
    if (row->itemAssetData()->grade != NameOf(grade) || row->IsEquip()) continue;
    const ChangeableItemData& item = *row->changeableItemData;
    // Taken out first in either case: switching off drops the ids, and switching on can't enter
    // one twice that was already tapped by hand.
    std::erase(_batchDismentleList, item.id);
    // Gear with l set or lv above 0 isn't taken up by a toggle, and loses its mark if it had one.
    if (toggle->Active() && !item.l && item.lv == 0) _batchDismentleList.push_back(item.id);
  }
  RefreshBatch();
}
void InventoryEquipUI::OnClickBatchCommon() { ToggleBatch(commonToggle, GRADE::COMMON); }
void InventoryEquipUI::OnClickBatchRare() { ToggleBatch(rareToggle, GRADE::RARE); }
void InventoryEquipUI::OnClickBatchSpecial() { ToggleBatch(specialToggle, GRADE::SPECIAL); }
void InventoryEquipUI::OnClickBatchDismentle() {
  if (_batchDismentleList.empty()) return void(Toast("REQUIRE_EQUIP_ITEM"));
  EquipControl::Dismantle(_batchDismentleList, [use = Lease<InventoryEquipUI>(this)](JSONResponse&) {
    // The screen may be gone by the time the answer comes.
    if (use) use->OnClickEquipMode();
  });
}

// ---------------------------------------------------------------- the other buttons

void InventoryEquipUI::OnClickAutoEquip() {
  const auto best = EquipControl::GetBestEquipByCategory();
  const auto isWorn = [](auto& slot) { return EquipControl::IsEquippedItem(slot.second); };
  // With nothing to propose, best is empty and all_of is true, so the toast appears then as well.
  if (std::all_of(best.begin(), best.end(), isWorn)) return void(Toast("WEARS_BEST"));
  EquipControl::Equips(best);
}
void InventoryEquipUI::OnClickBuySlot() {
  const int limit = ShopControl::GetLimitCount(slotProduct);
  // A limit of 0 or less means no limit. With a limit of 5, the popup still comes after 4
  // purchases and the toast after 5.
  if (limit > 0 && ShopControl::GetBuyCount(slotProduct) >= limit) return void(Toast("MAX_SLOT"));
  const auto buy = [use = Lease<InventoryEquipUI>(this)] {
    ShopControl::Buy(slotProduct, false, [use](JSONResponse& answer) {
      // In the equip mode this ends in ShowCount, which writes the new maximum.
      if (use && answer.IsSuccess()) use->Refresh();
    });
  };
  ConfirmUsePopup::Create(Format(MLocaleManager::Get("BAG_MORE"), ConfigManager::INVEN_SLOT_PLUS), slotProduct, buy,
                          {});
}
