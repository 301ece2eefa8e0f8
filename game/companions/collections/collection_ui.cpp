/*
 * Shows the books of one tab with their slots, next to either the bag or the summed gains, and
 * moves things between bag and books. SetData sets the tab and Refresh redraws it all. Putting in
 * runs from OnClickItem through the item popup, Offer and a confirmation to Add; taking out runs
 * from OnClickSlot through TakeOut to Remove. The members _selected and _slot carry the choice
 * across these steps.
 */
#include "game/companions/collections/collection_ui.h"

#include "engine/sound/sound.h"
#include "game/companions/collections/collection_control.h"
#include "game/companions/companion_cells.h"
#include "game/companions/gains.h"
#include "game/data/config/colors.h"
#include "game/data/config/companions.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/grade.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_popup.h"
#include "game/items/inventory/inventory_control.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "game/ui/widgets/tabs.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/net/answer.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/popups.h"

namespace {

// Indexed by the tab number, so it needs an entry for each of the seven pages. Tab 6 takes COMMON
// just as tab 0 does.
constexpr GRADE grades[] = {GRADE::COMMON, GRADE::RARE,   GRADE::SPECIAL, GRADE::UNIQUE,
                            GRADE::LEGEND, GRADE::MYTHIC, GRADE::COMMON};  // that a tab's books take
constexpr const char* categories[] = {"MATERIAL", "EQUIP"};

std::string CollectEffect(const ItemAssetData& item, int level) {  // empty: no book takes it
  if (item.collectAbility.empty() || item.collectValue.empty()) return "";
  return item.collectAbility + ":" + NumberText(AtLevel(item.collectValue, level));
}
// Appends to the list, so a caller can gather several types or books before summing. Things whose
// item the sheet doesn't know are left out.
void AddEffects(const CollectionControl::Collected& things, List<std::string>& effects) {
  for (auto& [id, thing] : things)
    if (const auto item = ItemAssetData::GetData(thing.type))
      effects.push_back(CollectEffect(*item, static_cast<int>(thing.value)));
}

}

std::span<const CollectionUI::Page> CollectionUI::Pages() {
  // One page class serves all seven, told apart by the last character of the name, which SetData
  // turns into the tab number. That limits the names to a single digit at the end.
  static constexpr Page all[] = {{"COLLECT_TAB_0", &Open<CollectionSetUI>}, {"COLLECT_TAB_1", &Open<CollectionSetUI>},
                                 {"COLLECT_TAB_2", &Open<CollectionSetUI>}, {"COLLECT_TAB_3", &Open<CollectionSetUI>},
                                 {"COLLECT_TAB_4", &Open<CollectionSetUI>}, {"COLLECT_TAB_5", &Open<CollectionSetUI>},
                                 {"COLLECT_TAB_6", &Open<CollectionSetUI>}};
  return all;
}

// ---------------------------------------------------------------- books

void CollectionCell::SetData(const std::string& slotType, const std::string& collectionKey, const std::string& id,
                             const KeyValueData* collected, Handler onClick) {
  // The slot's place is stored even when it is empty, since the page reads these three from the
  // clicked cell.
  type = slotType;
  book = collectionKey;
  itemID = id;
  _onClick = std::move(onClick);
  typeIcon->object->SetActive(!collected);
  itemCell->object->SetActive(collected);
  typeIcon->sprite = TYPE + type;
  // Null stands for a free slot: it shows the icon of its type, and there is nothing to fill the
  // item cell with.
  if (!collected) return;
  itemCell->SetData(collected->type, 1, static_cast<int>(collected->value));
  itemCell->SetOnClickEvent({Lease<CollectionCell>(this), &CollectionCell::OnClickItem});
}

void CollectionSetItem::SetData(const std::string& collectionKey, const CollectionCell::Handler& onClick) {
  const CollectionAssetData& book = ConfigManager::COLLECTION.At(collectionKey);
  gradeImage->color = ColorNamed(book.grade, gradeImage->color);
  tf_grade->text = MLocaleManager::Get(book.grade);
  MUtilTransform::RecycleAllChildTransform(container);
  size_t filled = 0, room = 0;
  List<std::string> effects;
  for (auto& [type, slots] : book.slot) {
    auto& collected = CollectionControl::In(collectionKey, type);
    // Things have no slot of their own. They take the first cells in the order of the table, and
    // the remaining cells stay free: 2 things in 3 slots give two filled cells and one empty.
    auto next = collected.begin();
    AddEffects(collected, effects);
    filled += collected.size();
    room += slots;
    for (int i = 0; i < slots; ++i) {
      auto cell = MUIManager::Spawn<CollectionCell>(container);
      // Ends the whole call, so the count, the mark and the sums below aren't updated.
      if (!cell) return;
      const bool isFilled = next != collected.end();
      cell->SetData(type, collectionKey, isFilled ? (*next).first : "", isFilled ? &(*next).second : nullptr, onClick);
      if (isFilled) ++next;
    }
  }
  tf_count->text = std::to_string(filled) + "/" + std::to_string(room);
  // Counts over all types together, so a single free slot of any type keeps the book unfinished.
  doneGO->SetActive(filled == room);
  ShowSums(effects, CollectionControl::SOURCE, gains);
}

// ---------------------------------------------------------------- the page

void CollectionSetUI::Created() {
  MUIItem::Created();
  // Added here and not in SetData, which can run again for the same page and would add the handler
  // once more.
  tabUI->TabChange.Add({this, &CollectionSetUI::TabChangeHandler});
}
void CollectionSetUI::SetData(const std::string& tab) {
  // "COLLECT_TAB_3" gives 3. The name must not be empty, and its digit must be a valid index into
  // the grades.
  tabType = tab.back() - '0';
  _selected = {};
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  Refresh();
}
void CollectionSetUI::TabChangeHandler(const std::string& tab) {
  // Any name but "INVEN" shows the gains.
  isInventoryMode = tab == "INVEN";
  Refresh();
}

void CollectionSetUI::Refresh() {
  ShowBooks();
  inventoryGO->SetActive(isInventoryMode);
  abilityGO->SetActive(!isInventoryMode);
  if (isInventoryMode)
    ShowInventory();
  else
    ShowAbilities();
}

void CollectionSetUI::ShowBooks() {
  MUtilTransform::RecycleAllChildTransform(collectionContainer);
  const Lease<CollectionSetUI> use(this);
  for (auto& [key, book] : ConfigManager::COLLECTION)
    if (auto item = book.tab == tabType ? MUIManager::Spawn<CollectionSetItem>(collectionContainer) : nullptr)
      item->SetData(key, {use, &CollectionSetUI::OnClickSlot});
}

void CollectionSetUI::ShowInventory() {
  // Keeps what has a collect ability and isn't equipped. Things of the wrong grade stay in the
  // list too, and Offer turns them down.
  InventoryControl::Rows rows;
  for (const char* category : categories)
    for (auto& row : InventoryControl::GetSortedItemList(category))
      if (const auto& item = row->itemAssetData(); item && !item->collectAbility.empty() && !row->IsEquip())
        rows.push_back(row);
  rows = Ranked(std::move(rows), [&](const Row& row) {  // what these books take comes first
    return row->itemAssetData()->grade == NameOf(grades[tabType]);
  });
  const Lease<CollectionSetUI> use(this);
  cells.Fill(itemContainer, rows, [&](InventoryItemCell& cell, const Row& row) {
    cell.SetData(row, InventoryItemCell::INVEN);
    cell.SetOnClickEvent({use, &CollectionSetUI::OnClickItem});
    // The cells are filled anew on each refresh, so the mark has to be put back on the chosen row.
    if (row == _selected) cells.Choose(&cell);
    if (row->itemType == ITEM_SAVE_TYPE::STACKABLE) GuideControl::SetGuide("ITEM_" + row->key, Lease<MUIItem>(&cell));
  });
}

void CollectionSetUI::ShowAbilities() {
  List<std::string> effects;
  // Sums over all books the player has filled, not only those of the open tab.
  for (auto& [key, types] : DataControl::MyLoadData->collect)
    for (auto& [type, things] : types) AddEffects(things, effects);
  ShowSums(effects, CollectionControl::SOURCE, abilityContainer);
}

// ---------------------------------------------------------------- adding

void CollectionSetUI::OnClickItem(Lease<InventoryItemCell> cell) {
  _selected = cell->invenItemData();
  cells.Choose(cell);
  const Lease<CollectionSetUI> use(this);
  if (auto popup = ItemInfoControl::ShowItemPopup(_selected, ItemPopup::COLLECT_ADD)) {
    popup->SetOnClickCollect({use, &CollectionSetUI::Offer});
    popup->SetOnClose({use, &CollectionSetUI::OnItemClosed});
  }
}
void CollectionSetUI::OnItemClosed(Row row) {
  // Closing the popup of an earlier row must not clear a choice made since.
  if (row != _selected) return;
  _selected = {};
  cells.Choose({});
}

void CollectionSetUI::Offer(Row row) {
  const auto& item = row->itemAssetData();
  if (!item || item->grade != NameOf(grades[tabType])) return Toast("NOT_COLLECTION_GRADE");
  // A single thing goes by its own id, a stack by its key. Add picks by the same rule, and the two
  // must agree, or the check here would be about another id than the one sent.
  const std::string& id = row->changeableItemData ? row->changeableItemData->id : row->key;
  const std::string book = CollectionControl::GetEmptyCollectionKey(tabType, item->grade, item->type, id);
  // Asked again without the id, the lookup tells the two failures apart: if there is room now, the
  // books with a free slot already hold this very thing; otherwise none is free.
  const bool hasRoom = !CollectionControl::GetEmptyCollectionKey(tabType, item->grade, item->type).empty();
  if (book.empty()) return Toast(hasRoom ? "COLLECTION_HAS_IT" : "NOT_FOUND_COLLECTION_SLOT");
  const Lease<CollectionSetUI> use(this);
  MUIManager::ShowConfirm(MLocaleManager::Get("COLLECTION_ADD_CONFIRM"),
                          [use, book, row] {
                            // The page may be gone by the time the player confirms, so the lease
                            // is tested first. Book and row are captured by value because the
                            // locals end with Offer.
                            if (use) use->Add(book, row);
                          },
                          {});
}
void CollectionSetUI::Add(const std::string& book, const Row& row) {
  const auto& item = row->itemAssetData();
  const auto& single = row->changeableItemData;
  // A stack has no level of its own and counts as level 0.
  const std::string effect = CollectEffect(*item, single ? single->lv : 0);  // it has left the bag by the reply
  const Lease<CollectionSetUI> use(this);
  CollectionControl::Add(book, item->type, single ? single->id : row->key, [use, effect](JSONResponse& answer) {
    // After a failure the choice and the open popup stay as they are.
    if (!answer.IsSuccess()) return;
    Sound::Play("UI_EQUIP");
    AnnounceGain("COLLECT_EFFECT_GET", {std::string(KeyValueData::SET_EFFECT), effect});
    TopAlarmCell::ShowStart();
    ItemInfoControl::CloseItemPopup();
    // Only this part needs the page. The sound and the notice come even if it was closed while the
    // request was under way.
    if (use) {
      use->_selected = {};
      use->Refresh();
    }
  });
}

// ---------------------------------------------------------------- taking out

void CollectionSetUI::OnClickSlot(Lease<CollectionCell> cell) {
  // Copies the three strings instead of keeping the cell, which a refresh may recycle before the
  // player confirms.
  _slot = {cell->book, cell->type, cell->itemID};
  if (auto popup = ItemInfoControl::ShowItemPopup(cell->InvenItem(), ItemPopup::COLLECT_REMOVE))
    popup->SetOnClickCollect({Lease<CollectionSetUI>(this), &CollectionSetUI::TakeOut});
}
// The row isn't used: _slot already names the book, type and id that the request needs.
void CollectionSetUI::TakeOut(Row) {
  ItemInfoControl::CloseItemPopup();
  const Lease<CollectionSetUI> use(this);
  MUIManager::ShowConfirm(MLocaleManager::Get("COLLECTION_REMOVE_ALERT"), {use, &CollectionSetUI::Remove}, {});
}
void CollectionSetUI::Remove() {
  const Lease<CollectionSetUI> use(this);
  CollectionControl::Remove(_slot.book, _slot.type, _slot.id, {use, &CollectionSetUI::Removed});
}
// Redraws whatever the answer says, so the books show the player's data as it stands after a
// refusal too.
void CollectionSetUI::Removed(JSONResponse&) { Refresh(); }
