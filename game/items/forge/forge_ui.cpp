/*
 * Lets the player pair a piece of gear with a material, and plays out a slow piece of work in a
 * popup. SetData fills both lists from the bag and proposes a first pair; each later tap or change
 * of the bag ends in ShowInfo, which the derived pages write and which calls back into helpers
 * such as ShowSlots and ShowChance. ForgePopup waits, sends, waits for the answer and then offers
 * the OK button, whose tap passes the result on to the caller.
 */
#include "game/items/forge/forge_ui.h"

#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_info_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/net/server_control.h"
#include "lib/ui/popups.h"

// ---------------------------------------------------------------- to choose from

void ForgeUI::SetData() {
  // Refresh looks for the earlier choice again, so the choice has to be emptied first.
  _equipItemData = _materialItemData = nullptr;
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  characterUI->SetData(DataControl::MyMinoData);
  fireUI->SetData("FORGE");
  if (stone) stone->SetData(Stone(), 0);
  // Before Refresh, because that ends in ShowInfo, which reads the state a derived page resets
  // here.
  Begin();
  Refresh();
  Propose();
}
std::string ForgeUI::Stone() const {
  for (auto [key, row] : ItemAssetData::dataDic)
    if (row->type == MaterialType()) return key;
  return {};
}
void ForgeUI::Propose() {
  const Row weapon = EquipControl::GetEquipedItemData(EquipControl::WEAPON);
  if (weapon && IsWorthIt(weapon)) SetEquipData(weapon);
  const auto first = std::ranges::find_if(_gear.All(), [&](auto& cell) { return IsWorthIt(cell->invenItemData()); });
  // Reached without a choice if no weapon is worn, if it isn't worth it, or if SetEquipData found
  // no cell for it; then the first worthy cell is taken.
  if (!_equipItemData && first != _gear.All().end()) SetEquipItem(*first);
  if (!_materials.All().empty()) SetMaterialItem(_materials.All().front());
}

void ForgeUI::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  // Returns at the first event that matters, so a batch of them fills the lists just once.
  for (const RefreshEventData& event : events)
    if (event.type == REFRESH_TYPE::ALL || event.field == "data" || event.field == Source()) return Refresh();
}

InventoryControl::Rows ForgeUI::Offered() const { return InventoryControl::GetSortedItemList("EQUIP"); }
// Rows with changeable data are the same if key and id agree. If neither has such data the key
// alone decides; if just one has it, they differ.
bool ForgeUI::IsSame(const Row& one, const Row& other) {
  if (!one || !other || one->key != other->key) return false;
  const auto &single = one->changeableItemData, &another = other->changeableItemData;
  return single && another ? single->id == another->id : single == another;
}

void ForgeUI::Refresh() {
  const Row chosen = std::exchange(_equipItemData, nullptr);  // gone, unless it is still offered
  const auto fill = [&](Cells<InventoryItemCell>& cells, const Ref<Object>& container, const Rows& rows,
                        void (ForgeUI::*onClick)(Cell), const Row& selected) {
    cells.Fill(container, rows, [&](InventoryItemCell& cell, const Row& row) {
      cell.SetData(row, InventoryItemCell::INFO);
      cell.SetOnClickEvent({Lease<ForgeUI>(this), onClick});
      if (IsSame(row, selected)) cells.Choose(&cell);
    });
  };
  fill(_gear, equipContainer, Offered(), &ForgeUI::SetEquipItem, chosen);
  // Taken from the new cell, so the choice points to the row now in the list rather than to the
  // one from before.
  if (_gear.Chosen()) _equipItemData = _gear.Chosen()->invenItemData();
  fill(_materials, materialContainer, InventoryControl::GetSortedItemList(MaterialType()), &ForgeUI::SetMaterialItem,
       _materialItemData);
  ShowInfo(false);
}

void ForgeUI::SetEquipData(const Row& row) {
  for (const Cell& cell : _gear.All())
    if (IsSame(cell->invenItemData(), row)) return SetEquipItem(cell);
}
void ForgeUI::Choose(const Cell& cell) {
  _gear.Choose(cell);
  _equipItemData = cell->invenItemData();
}
void ForgeUI::SetEquipItem(Cell cell) {
  Choose(cell);
  ShowInfo(false);
}
void ForgeUI::SetMaterialItem(Cell cell) {
  _materials.Choose(cell);
  _materialItemData = cell->invenItemData();
  ShowInfo(false);
}

void ForgeUI::ShowSlots() {
  // Refresh doesn't empty the chosen material when it is missing from the new list; one that is
  // used up is dropped here.
  if (_materialItemData && _materialItemData->IsRemoved()) _materialItemData = nullptr;
  equipItemTrans->SetData(_equipItemData, InventoryItemCell::INFO);
  materialItemTrans->SetData(_materialItemData, InventoryItemCell::INFO);
  ShowWhetherReady(_equipItemData && _materialItemData);
}
void ForgeUI::Strike(const std::string& effect, const Ref<Object>& where) const {
  characterUI->Move("stroke");
  MObjectPool::Spawn(effect, where);
}
void ForgeUI::ShowWhetherReady(bool isReady) { begin->alpha = isReady ? 1 : 0.45f; }

// The odds are found under key + end, and a missing row counts as 0. A frequency of 90 gives "90%"
// and a gauge of 0.9.
void ForgeUI::ShowChance(const char* word, const std::string& key, const char* end, const Ref<Text>& text,
                         const Ref<Image>& gauge) {
  const auto odds = key.empty() ? nullptr : OddsAssetData::GetDataWithoutError(key + end);
  const int chance = odds ? odds->frequency : 0;
  chanceGO->SetActive(!key.empty());
  chooseGO->SetActive(key.empty());
  text->text = MLocaleManager::Get(word) + " " + (key.empty() ? "-" : std::to_string(chance)) + "%";
  gauge->amount = static_cast<float>(chance) / 100;
}

bool ForgeUI::HasBoth() const {
  if (!_equipItemData) {
    Toast("REQUIRE_EQUIP_ITEM");
    return false;
  }
  if (!_materialItemData || _materialItemData->IsRemoved()) {
    Toast("REQUIRE_MATERIAL_ITEM");
    return false;
  }
  return true;
}

// ---------------------------------------------------------------- at work

void ForgePopup::SetData(const Ptr<InvenItemData>& row, const std::string& materialKey, Result onComplete) {
  _invenItemData = row;
  _materialKey = materialKey;
  _onComplete = std::move(onComplete);
  // An empty result means that no success was reported, so nothing may remain from an earlier use.
  _result.clear();
  itemCell->SetData(row, InventoryItemCell::INFO);
  for (auto& part : {successGO, keepGO, failGO, bt_OK, successLabelGO})
    if (part) part->SetActive(false);
  waiting->SetActive(true);
  working = MCoroutiner::StartCoroutine(Work(), {});
}

Steps ForgePopup::Work() {
  co_yield WaitForSecondsRealtime(startDelay);
  // Reset before Send, so that even an answer that came at once would not be overwritten.
  isAnswered = false;
  Send(_invenItemData->changeableItemData->id, _materialKey, {Lease<ForgePopup>(this), &ForgePopup::OnAnswer});
  // What could not be sent is never answered.
  for (const double end = Time::Real() + ServerControl::TIME_OUT() + 1; !isAnswered && Time::Real() < end;)
    co_yield nullptr;
  co_yield WaitForSecondsRealtime(endDelay);
  const bool isBetter = _result == "UP" || _result == "SUCCESS";
  successLabelGO->SetActive(isBetter);
  if (isBetter) tf_success->text = ItemInfoControl::GetItemName(*_invenItemData);
  // Shown even if no answer came in time: OnBack works only while this button is active, so the
  // popup could not be left by either way otherwise.
  bt_OK->SetActive(true);
}

void ForgePopup::OnAnswer(JSONResponse& answer) {
  isAnswered = true;
  if (!answer.IsSuccess()) return;
  _result = answer.DataAs<std::string>();
  // Anything but "UP", "SUCCESS" and "KEEP" counts as a failure, "BREAK" for example. If the part
  // for a result isn't set, the waiting picture stays.
  const auto shown = _result == "UP" || _result == "SUCCESS" ? successGO : _result == "KEEP" ? keepGO : failGO;
  waiting->SetActive(!shown);
  if (shown) shown->SetActive(true);
}

void ForgePopup::OnClickOK() {
  // Callback and result are taken out first, so the call after Close needs nothing from the
  // popup's fields.
  const auto complete = std::exchange(_onComplete, {});
  const std::string result = _result;
  Close();
  complete(result);
}
void ForgePopup::OnBack() {  // what has begun comes to its end
  if (bt_OK->Active()) OnClickOK();
}
void ForgePopup::Dispose() {
  // Work touches the parts of this popup whenever it resumes, so it is stopped before they are
  // disposed of.
  if (auto running = std::exchange(working, nullptr)) running->Stop();
  MUIItem::Dispose();
}
