/*
 * Runs the panels that show one thing with its buttons: gear, charms, what can be used, and a
 * general one for the rest. ItemPanel::SetData keeps the row, listens to it and to the player's
 * own row of that key, then calls Begin for what is set up once and Refresh for what is drawn
 * again with later news. If the shown row is removed, the panel goes back by itself one frame
 * later. Buttons that lead to another screen take what they need, go back, clear the popups and
 * open it last.
 */
#include "game/items/info/item_panels.h"

#include "game/data/config/general.h"
#include "game/data/config/names.h"
#include "game/data/info_data_control.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/economy/exchange/exchange_buy_ui.h"
#include "game/items/craft/craft_ui.h"
#include "game/items/forge/inventory_reinforce_ui.h"
#include "game/items/forge/item_merge_ui.h"
#include "game/items/forge/merge_control.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_information.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/items/inventory/inventory_ui.h"
#include "game/items/inventory/preset_control.h"
#include "game/items/inventory/skin_change_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

using M::NumberText;

// ---------------------------------------------------------------- all of them

void ItemPanel::SetData(const Row& row, Callback<Row> onClose, MODE mode) {
  _invenItemData = row;
  _onClose = std::move(onClose);
  _mode = mode;
  item = row->itemAssetData();
  // Null if there is no recipe for it, which turns the craft button off.
  _recipeAssetData = RecipeAssetData::GetDataWithoutError(row->key);
  RegistRefreshableData(row);
  const Row mine = InventoryControl::GetInvenItemData(row->key);  // recipes and rewards show rows of their own
  if (mine && mine != row) RegistRefreshableData(mine, true);
  // The fields above have to be set by now, as Begin already reads the row and the mode.
  Begin();
  Refresh();
}

void ItemPanel::RefreshableDataHandler(RefreshableData<>& model, const Events&) {
  // Told apart by address. News of the player's own row redraws the panel, but its removal does
  // not close a panel that shows another row of the same key.
  const bool isItself = &model == _invenItemData.Get();  // not what I own of a thing that is only shown
  if (!isItself || !_invenItemData->IsRemoved()) return Refresh();
  // Stops listening first, so that no further news draws a row that is gone during the frame of
  // waiting.
  ClearAllRefreshableData();
  Leave(this, _invenItemData);
}
// The bag is in the middle of its news: a list that came forth now would still have what is gone, and miss the rest.
Task<> ItemPanel::Leave(Lease<ItemPanel> panel, Row gone) {
  co_await NextFrame();
  // Within that frame the panel may have closed or been given another thing, and then it must not
  // go back.
  if (panel && panel->_invenItemData == gone) panel->OnBack();
}

void ItemPanel::OnBack() {
  const Row row = _invenItemData;  // what follows may hand this panel to another thing
  // Taken out before anything closes: the callback runs once at most, and a new one set meanwhile
  // is not lost.
  const auto closed = std::exchange(_onClose, {});
  if (_mode == MODE::INVEN || ClosesOthers()) ItemInfoControl::CloseItemInfoUI();
  // Comes last, as it may open the next panel. Called before the closing, it would see that new
  // one closed in place of this.
  closed(row);
}

void ItemPanel::ShowItem(const Ref<InventoryItemCell>& cell) {
  tf_name->text = ItemInfoControl::GetItemName(*_invenItemData);
  if (item) ItemInfoControl::SetItemGradeText(*item, tf_grade);
  cell->SetData(_invenItemData, InventoryItemCell::INFO);
  cell->SetOnClickEvent([](Lease<InventoryItemCell>) {});  // it tells already
}
void ItemPanel::ShowButtons(const Ref<MButton>& trade, const Ref<MButton>& craft) {
  const auto offer = [](const Ref<MButton>& button, bool isOffered) {
    // A panel may lack one of the buttons.
    if (!button) return;
    // What cannot be done stays in sight, dimmed and without effect, instead of vanishing.
    button->SetIsDisable(!isOffered);
    button->object->Get<Group>()->alpha = isOffered ? 1 : 0.45f;
  };
  offer(trade, item && item->trade);
  offer(craft, bool(_recipeAssetData));
}

void ItemPanel::OnClickTrade() {
  // Kept here because OnBack may give this panel another row before the exchange is asked.
  const Row row = _invenItemData;
  OnBack();
  ItemInfoControl::LeavePopups();
  ExchangeBuyUI::Find(row);
}
void ItemPanel::OnClickCraft() {
  const auto recipe = _recipeAssetData;
  OnBack();
  ItemInfoControl::LeavePopups();
  if (recipe) CraftUI::ShowRecipe(recipe->key);
}
void ItemPanel::OnClickSource() {
  if (!item) return;
  // Opens over the panel, which stays as it is.
  if (auto popup = MUIManager::ShowPopup<ItemSourcePopup>()) popup->SetData(*item);
}

// ---------------------------------------------------------------- what a collection takes

void CollectablePanel::ShowActions(const Ref<Object>& buttons) {
  // Cleared for each new thing, or the button would still do what was set for the last one.
  _onClickCollect = {};
  // Three cases: the two collecting modes show only the collect button, VIEW shows neither, and
  // the other modes show the panel's own buttons.
  const bool isOffered = _mode == MODE::COLLECT_ADD || _mode == MODE::COLLECT_REMOVE;
  collectButtonGO->SetActive(isOffered);
  buttons->SetActive(!isOffered && _mode != MODE::VIEW);
  if (isOffered) tf_collect->text = MLocaleManager::Get(_mode == MODE::COLLECT_ADD ? "COLLECT_ADD" : "COLLECT_REMOVE");
}
void CollectablePanel::ShowCollect(int level) {
  // Both the ability and its value have to be in the sheet, or the block is hidden.
  const bool isTaken = item && !item->collectAbility.empty() && !item->collectValue.empty();
  collectGO->SetActive(isTaken);
  if (!isTaken) return;
  // The cell takes both in one text, parted by a colon, with the value of the given level cut
  // short.
  collectAbility->SetData(item->collectAbility + ":" + ShortText(AtLevel(item->collectValue, level)));
}

// ---------------------------------------------------------------- gear

std::string ItemEquipInfoPopup::ID() const {  // empty: somebody else's, as the exchange shows it, or a kind of gear
  const auto& single = _invenItemData->changeableItemData;
  return single && InventoryControl::GetChangeableItem(single->id) ? single->id : "";
}
void ItemEquipInfoPopup::Begin() { ShowActions(equipButtonGO); }
void ItemEquipInfoPopup::Activated() {
  CollectablePanel::Activated();
  PresetControl::OnEquipChange.Add({this, &ItemEquipInfoPopup::Refresh});  // slots beside it have buttons, too
}
void ItemEquipInfoPopup::Deactivated() {
  // Needs the same pair of object and method as was added, or the panel would still be told while
  // it is not active.
  PresetControl::OnEquipChange.Remove({this, &ItemEquipInfoPopup::Refresh});
  CollectablePanel::Deactivated();
}

void ItemEquipInfoPopup::Refresh() {
  ShowItem(equipItemCell);
  const auto& single = _invenItemData->changeableItemData;
  // Emptied before the early return below, or a kind of gear without a single thing would keep the
  // last one's enchantment.
  MUtilTransform::RecycleAllChildTransform(enchantContainer);
  ShowGearAbilities(_invenItemData, abilityContainer, reinforceContainer);
  const bool isMine = !ID().empty();
  ownGO->SetActive(isMine);
  bt_dismantle->object->SetActive(isMine);
  bt_lock->object->SetActive(isMine && _mode != MODE::VIEW);
  bt_merge->SetActive(CanBeMerged());
  bt_look->SetActive(HasOtherLooks());
  // Reads what the two lines above and Begin have switched, so it has to come after them: there is
  // no frame for growth without a button in it.
  growGO->SetActive(equipButtonGO->Active() && (bt_merge->Active() || bt_look->Active()));
  ShowButtons(bt_trade, bt_craft);
  ShowCollect(single ? single->lv : 0);
  // Where there is no single thing, the grade alone decides.
  tradeGO->SetActive(item && (item->grade == "COMMON" || item->grade == "RARE" || (single && !single->s)));
  // A kind of gear from the sheet ends here: all that follows is read from the single thing.
  if (!item || !single) return;
  if (auto* enchanted = single->addition.Find("ENCHANT")) ItemInfoControl::SetAbilityUI(*enchanted, enchantContainer);
  const bool isWorn = _invenItemData->IsEquip();
  bt_equip->SetActive(!isWorn);
  bt_unequip->SetActive(isWorn);
  bt_lock->SetSelect(single->l);
}

bool ItemEquipInfoPopup::CanBeMerged() const {  // a second one is there, and this one has something to learn
  // The count includes the piece itself, so two means one to spare.
  if (ID().empty() || InventoryControl::GetItemWithKey(_invenItemData->key).size() < 2) return false;
  const auto granted = _invenItemData->changeableItemData->GetSkillMap();
  return std::any_of(granted.begin(), granted.end(), [](auto& skill) {
    const auto row = SkillAssetData::GetDataWithoutError(skill.first);
    // A skill can grow while its level is below the number of entries in `frequency`: with five of
    // them level 4 still can, level 5 cannot.
    return row && skill.second < std::ssize(row->frequency);
  });
}
void ItemEquipInfoPopup::OnClickMerge() {
  // Set before OnBack, while this panel still holds the row. The merge screen is given nothing in
  // SetData, so the piece has to be in place by then.
  MergeControl::MainItem = _invenItemData;
  OnBack();
  ItemInfoControl::LeavePopups();
  if (auto screen = MUIManager::AddAbsoluteUI<ItemMergeSelectUI>()) screen->SetData();
}

bool ItemEquipInfoPopup::HasOtherLooks() const {
  // Looks through what is owned of the same type. Another copy of the same key does not count,
  // since it looks alike.
  const auto* alike = ID().empty() || !item ? nullptr : InventoryControl::invenItemDataDic.Find(item->type);
  return alike &&
         std::any_of(alike->begin(), alike->end(), [this](auto& row) { return row->key != _invenItemData->key; });
}
void ItemEquipInfoPopup::OnClickLook() {
  const Row row = _invenItemData;
  OnBack();
  ItemInfoControl::LeavePopups();
  if (auto screen = MUIManager::AddAbsoluteUI<SkinChangeUI>()) screen->SetData(row);
}

void ItemEquipInfoPopup::OnClickEquip() {
  // A click right after a change is dropped without a word. The answer goes to a lease, as the
  // panel may be closed by the time it comes.
  if (!PresetControl::HasJustChanged())
    EquipControl::Equip(ID(), {Lease<ItemEquipInfoPopup>(this), &ItemEquipInfoPopup::OnAnswer});
}
void ItemEquipInfoPopup::OnClickUnquip() {  // rings have a type, and two slots
  if (!PresetControl::HasJustChanged())
    EquipControl::UnEquip(EquipControl::GetEquipedType(ID()),
                          {Lease<ItemEquipInfoPopup>(this), &ItemEquipInfoPopup::OnAnswer});
}
void ItemEquipInfoPopup::OnClickLockToggle() {
  // Asks for the opposite of the present state. The single thing is read without a check because
  // the button shows only on gear of one's own, which has one.
  EquipControl::Lock(_invenItemData, !_invenItemData->changeableItemData->l,
                     {Lease<ItemEquipInfoPopup>(this), &ItemEquipInfoPopup::OnAnswer});
}
void ItemEquipInfoPopup::OnClickDismantle() {
  MUIManager::ShowConfirm(MLocaleManager::Get("CONFIRM_DISMANTLE"),
                          {Lease<ItemEquipInfoPopup>(this), &ItemEquipInfoPopup::Dismantle}, {});
}
void ItemEquipInfoPopup::Dismantle() { EquipControl::Dismantle({ID()}); }  // the row's removal closes the panel
void ItemEquipInfoPopup::OnClickReinforce() {
  const Row row = _invenItemData;
  OnBack();
  ItemInfoControl::LeavePopups();
  // The page has to be switched first: only then can the content be the forge, which takes the
  // piece.
  InventoryUI::SetUI("REINFORCE");
  if (auto forge = InventoryUI::ContentUI().As<InventoryReinforceUI>()) forge->SetEquipData(row);
}

// ---------------------------------------------------------------- materials, and all that has no panel of its own

void ItemInfoPopup::Begin() { ShowActions(buttonGO); }
void ItemInfoPopup::Refresh() {
  ShowItem(itemCell);
  tf_description->text = MLocaleManager::Get(_invenItemData->key + ConfigManager::DESCRIPTION);
  const auto& single = _invenItemData->changeableItemData;
  const bool areSingle = item && ItemInfoControl::IsChangeableItem(*item);
  // Single things lie in rows of their own, so the rows are counted; stacks and currencies have a
  // number, read in 64 bits.
  const int64_t owned = areSingle ? std::ssize(InventoryControl::GetItemWithKey(_invenItemData->key))
                                  : ItemInfoControl::GetItemCountWithLong(_invenItemData->key);
  tf_saved->text = NumberText(owned, "N0");
  // A single thing goes by its own `s`, the rest by the sheet. What has no row in the sheet counts
  // as not for trade.
  tradeGO->SetActive(single ? !single->s : !item || !item->trade);
  // What this panel shows is taken at level 0, unlike gear, which passes its own level.
  ShowCollect(0);
  ShowButtons(bt_trade, bt_craft);
}

// ---------------------------------------------------------------- charms

void ItemCharmInfoPopup::Refresh() {
  ShowItem(itemCell);
  // Name and picture are up already; without a row in the sheet there are no abilities or end to
  // tell of.
  if (!item) return;
  ItemInfoControl::SetAbilityUI(*item, abilityContainer);
  tf_time->text = item->end
                      ? MLocaleManager::Get("END_TIME") + " " + Calendar::Format(item->end->utc / 10000, "yyyy-MM-dd")
                      : MLocaleManager::Get("UNLIMIT_TIME");
}

// ---------------------------------------------------------------- what can be used

void ItemUseInfoPopup::Begin() {
  // Belongs here and not in Refresh: news of the bag must not throw away the number the player has
  // chosen.
  _count = 1;
  const std::string text = MLocaleManager::Get(_invenItemData->key + ConfigManager::DESCRIPTION);
  // Each line of the description becomes a cell of its own.
  FillList<ItemDescriptionCell>(descriptionContainer, Split(text, '\n'),
                                [](ItemDescriptionCell& cell, auto& line) { cell.SetData(std::string(line)); });
}
void ItemUseInfoPopup::Refresh() {
  ShowItem(inventoryItemUI);
  nonTradeGO->SetActive(!item || !item->trade);
  ShowButtons(bt_trade, bt_craft);
  // Either it has an ability, or its first everyday button is another word than USE, as with
  // things that change a name.
  const bool isOfUse = item && (!item->ability.empty() || ItemInfoControl::GetUseButtonWithNormal(*item) != "USE");
  useGO->SetActive(isOfUse && Most() > 0);
  // Fits the chosen number to what is left: of 10 chosen with 6 still there, 6 remain.
  SetCount(_count);
}

int ItemUseInfoPopup::Most() const {
  // Limited by what is owned and by the setting, which counts as 1 where it is missing.
  return std::min(InventoryControl::GetItemCount(_invenItemData->key), ConfigManager::Number(ITEM_USE_MAX, 1));
}
void ItemUseInfoPopup::SetCount(int count) {
  // The upper bound is applied last, so with none left the result is 0 and not 1, and OnClickUse
  // then sends nothing.
  _count = std::min(std::max(count, 1), Most());
  tf_count->text = std::to_string(_count);
}
void ItemUseInfoPopup::OnClickMin() {
  _count = 1;
  tf_count->text = "1";
}
void ItemUseInfoPopup::OnClickMax() { SetCount(Most()); }
void ItemUseInfoPopup::OnClickUse() {
  // Only USE takes the chosen number. The two name words open a scene in which the rest happens,
  // and the item is not used up here.
  const std::string use = item ? ItemInfoControl::GetUseButtonWithNormal(*item) : "USE";
  if (use == "USE" && _count > 0) InventoryControl::UseItem(_invenItemData->key, _count);
  if (use == "CHANGE_NAME") SubSceneControl::ShowScene(SCENE_MODE::NICKNAME);
  if (use == "CHANGE_GUILD_NAME") SubSceneControl::ShowScene(SCENE_MODE::GUILD_NAME);
}
