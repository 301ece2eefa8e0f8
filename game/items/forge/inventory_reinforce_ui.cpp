/*
 * Raises the level of gear, either one piece with its odds and a comparison of values, or several
 * pieces up to a common target level. ShowInfo draws the mode that is open, and both store the
 * price in _currentTargetCost, which the clicks check later. A run over several pieces is a loop:
 * StartCycle fills a gauge, SendCycle sends the pieces still below the target, and OnCycle shows
 * the results and starts the next round. EndRun breaks the loop from any point and undoes what
 * StartCycle has shown.
 */
#include "game/items/forge/inventory_reinforce_ui.h"

#include "game/character/stats/effect_value_control.h"
#include "game/data/config/general.h"
#include "game/data/config/goods.h"
#include "game/data/effects/effect_value.h"
#include "game/data/info_data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/popups.h"

namespace {

constexpr int hardFrom = 6;  // levels that are worth a popup of their own
// How long the gauge fills before each request of a run; until it is full, a stop keeps that
// request from being sent.
constexpr float cycleSeconds = 1.5f;

// A piece without changeable data counts as level 0.
int LevelOf(const Ptr<InvenItemData>& row) { return row->changeableItemData ? row->changeableItemData->lv : 0; }
bool IsStrongest(const Ptr<InvenItemData>& row) { return LevelOf(row) >= ConfigManager::Number("REINFORCE_MAX"); }
// The row is named by the level before the blow, as in "<material>_7_BREAK" for a piece at 7.
// Without a row, or with a frequency of 0, it can't break.
bool MayBreakAt(int level, const std::string& material) {
  const auto odds = OddsAssetData::GetDataWithoutError(material + "_" + std::to_string(level) + "_BREAK");
  return odds && odds->frequency > 0;
}

}

// ---------------------------------------------------------------- one piece or several

void InventoryReinforceUI::Begin() {
  _mode = ONE;
  _selectedItemDataList.clear();
  MUtilTransform::RecycleAllChildTransform(equipItemContainer);
  MUtilTransform::DestroyAllChildTransform(effectContainerMulti);
  // Slot and anchor are made in pairs: the piece at place i of the selection is shown in slot i,
  // and OnCycle plays its effect at anchor i.
  for (int i = 0; i < ConfigManager::Number("REINFORCE_MULTI_MAX"); ++i) {
    MUIManager::Spawn<InventoryItemCell>(equipItemContainer);
    Object::New(std::to_string(i), effectContainerMulti)->Add<Rect>();
  }
}

void InventoryReinforceUI::SetMode(MODE mode) {
  // A tap on the tab that is already open keeps the selection.
  if (std::exchange(_mode, mode) == mode) return;
  _selectedItemDataList.clear();
  Refresh();  // other pieces are marked
}
void InventoryReinforceUI::OnClickOneMode() { SetMode(ONE); }
void InventoryReinforceUI::OnClickMultiMode() { SetMode(MULTI); }

// With several pieces a tap adds or removes one. SetEquipItem calls ShowInfo afterwards, so
// nothing is drawn here.
void InventoryReinforceUI::Choose(const Cell& cell) {
  if (_mode == ONE) return ForgeUI::Choose(cell);
  const Row row = cell->invenItemData();
  const bool isFull = static_cast<int>(_selectedItemDataList.size()) >= ConfigManager::Number("REINFORCE_MULTI_MAX");
  // The erase comes first, so a piece can still be taken out when the selection is full; only
  // adding is refused then.
  if (std::erase(_selectedItemDataList, row) || isFull) return;
  _selectedItemDataList.push_back(row);
  const auto& all = _selectedItemDataList;
  const bool isAlone = std::ranges::count_if(all, std::not_fn(&IsStrongest)) == 1;  // else others would be raised, too
  // If the only piece that can still rise has already reached the target, the target moves just
  // above it: a piece at 4 with the target at 3 sets it to 5.
  if (isAlone && !IsStrongest(row) && Targets().empty()) _targetLevel = LevelOf(row) + 1;
}
void InventoryReinforceUI::MarkSeveral() {
  for (const Cell& cell : _gear.All()) {
    const auto& all = _selectedItemDataList;
    // Set either way for each cell, so a piece that has left the selection loses its mark.
    cell->SetSelect(std::find(all.begin(), all.end(), cell->invenItemData()) != all.end());
  }
}

// Whoever just taps on loses nothing.
bool InventoryReinforceUI::IsWorthIt(const Row& piece) const {
  // Asks about Stone() and not the chosen material, because Propose looks for gear before it has
  // chosen one.
  return !IsStrongest(piece) && !MayBreakAt(LevelOf(piece), Stone());
}

void InventoryReinforceUI::ShowMaterial(InventoryItemCell& slot) const {
  const bool isMissing = _materials.All().empty();
  if (isMissing)
    slot.SetData(Stone(), 0);  // a tap tells where to find one
  else
    slot.SetData(_materialItemData, InventoryItemCell::INFO);
  // Set in both cases, since the same slot is used again and would otherwise stay pale once there
  // is a material.
  slot.canvasGroup()->alpha = isMissing ? 0.6f : 1;
}

void InventoryReinforceUI::ShowInfo(bool withEffect) {
  const bool isOne = _mode == ONE;
  reinforceOneGO->SetActive(isOne);
  reinforceMultiGO->SetActive(!isOne);
  oneTab->SetActive(isOne);
  multiTab->SetActive(!isOne);
  // Has to come before the rest: it drops a material that is used up, and its own idea of being
  // ready, which knows nothing of the highest level or of several pieces, is replaced by ShowOne
  // or ShowSeveral.
  ShowSlots();
  ShowMaterial(isOne ? *materialItemTrans : *materialItemTransMulti);
  if (isOne)
    ShowOne(withEffect);
  else
    ShowSeveral();
}

// ---------------------------------------------------------------- one

void InventoryReinforceUI::ShowOne(bool withEffect) {
  levelGO->SetActive(bool(_equipItemData));
  tf_name->text = _equipItemData ? ItemInfoControl::GetItemName(*_equipItemData) : "";
  tf_currentLV->text = _equipItemData ? std::to_string(LevelOf(_equipItemData)) : "";
  tf_nextLV->text = !_equipItemData               ? ""
                    : IsStrongest(_equipItemData) ? "MAX"
                                                  : std::to_string(LevelOf(_equipItemData) + 1);
  if (withEffect) leap->Play("up");
  ShowComparison(withEffect);
  ShowOdds();
}

// Lists each value now and at the next level. At the highest level the second value is left blank.
void InventoryReinforceUI::ShowComparison(bool withEffect) {
  MUtilTransform::RecycleAllChildTransform(abillityContainer);
  const auto item = _equipItemData ? _equipItemData->itemAssetData() : nullptr;
  if (!item) return;
  const int level = LevelOf(_equipItemData);
  const bool isHighest = IsStrongest(_equipItemData);
  const auto add = [&](const std::string& label, const EffectValueData& now, const EffectValueData& next) {
    const AbilityLine line = ItemInfoControl::GetAbility(now);
    auto cell = MUIManager::Spawn<AbillityCompareItemUI>(abillityContainer);
    if (!cell) return;
    cell->SetData(label + line.description, line.value, isHighest ? "" : ItemInfoControl::GetAbility(next).value);
    if (withEffect) cell->ShowEffect();
  };
  const auto now = ItemEffects(*item, level), next = ItemEffects(*item, level + 1);
  // Both lists are read by the same index, so ItemEffects must give the same effects in the same
  // order for either level.
  for (size_t i = 0; i < now.size(); ++i) add("", now[i], next[i]);
  for (const KeyValueData& ability : item->ability)  // a skill stays as it is
    if (ability.type != KeyValueData::SET_EFFECT) ItemInfoControl::AddAbilityUI(ability, abillityContainer);
  if (item->collectAbility.empty() || item->collectValue.empty()) return;
  // Parsed with 0 only to get the kind of effect; the copy is made before the real values for this
  // level and the next are put in.
  EffectValueData gives = EffectValueControl::Parse(item->collectAbility + ":0", {}), then = gives;
  gives.value = AtLevel(item->collectValue, level);
  then.value = AtLevel(item->collectValue, level + 1);
  add(MLocaleManager::Get("COLLECT_LABEL"), gives, then);
}

void InventoryReinforceUI::ShowOdds() {
  const bool isStrongest = _equipItemData && IsStrongest(_equipItemData);
  const bool isReady = _equipItemData && _materialItemData && !isStrongest;
  chooseGO->Get<Text>()->text = MLocaleManager::Get(isStrongest ? "REINFORCE_MAX" : "FORGE_READY");
  // A piece at level 4 gives "<material>_4", to which ShowChance adds "_UP" or "_BREAK". An empty
  // key makes it show the hint in chooseGO instead of the odds.
  const std::string key =
      isReady ? _materialItemData->key + "_" + std::to_string(LevelOf(_equipItemData)) : std::string();
  ShowChance("SUCCESS", key, "_UP", tf_successRate, successGauge);
  ShowChance("FORGE_BREAKS", key, "_BREAK", tf_failRate, failGauge);
  // Kept for OnClickReinforce, which checks the gold against it.
  _currentTargetCost = isReady ? Cost({_equipItemData}) : 0;
  gold->object->SetActive(isReady);
  ShowWhetherReady(isReady);
  if (isReady) gold->SetData("GOLD", _currentTargetCost);
}

// The price of one blow at each row, by its grade: grades that cost 100, 100 and 250 make 450. A
// row without item data or a grade without a price adds nothing.
int64_t InventoryReinforceUI::Cost(const Rows& rows) const {
  int64_t all = 0;
  for (const Row& row : rows)
    if (const auto& item = row->itemAssetData())
      if (const int* cost = ConfigManager::REINFORCE_GOLD.Find(item->grade)) all += *cost;
  return all;
}

void InventoryReinforceUI::OnClickReinforce() {
  if (!HasBoth() || !ItemInfoControl::CheckItem("GOLD", _currentTargetCost, "NOT_ENOUGH_GOLD")) return;
  if (IsStrongest(_equipItemData)) return Toast("REINFORCE_MAX");
  const Lease<InventoryReinforceUI> use(this);
  // Levels 0 to 5 are sent at once and answered on this page; from 6 on the popup sends the
  // request and reports to OnPresented.
  if (LevelOf(_equipItemData) < hardFrom)
    return EquipControl::Reinforce(EquipID(), _materialItemData->key, {use, &InventoryReinforceUI::OnReinforced});
  if (auto popup = MUIManager::ShowPopup<DirectReinforceUI>())
    popup->SetData(_equipItemData, _materialItemData->key, {use, &InventoryReinforceUI::OnPresented});
}

void InventoryReinforceUI::OnReinforced(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  const auto result = answer.DataAs<std::string>();
  const bool isUp = result == "UP", isBroken = result == "BREAK";
  // Anything but "UP" and "BREAK" is treated as kept, with an effect and a toast of its own.
  Strike(isUp ? successEffect : isBroken ? failEffect : keepEffect, effectContainer);
  if (!isUp) Toast(isBroken ? "FORGE_BROKEN" : "FORGE_KEPT");
  // Emptied before ShowInfo, so that the broken piece is no longer shown in the slot or priced.
  if (isBroken) _equipItemData = nullptr;
  ShowInfo(isUp);
}
void InventoryReinforceUI::OnPresented(const std::string& result) {
  if (result == "BREAK") _equipItemData = _materialItemData = nullptr;
  Refresh();  // nothing stays marked that isn't chosen any more
}

// ---------------------------------------------------------------- several

InventoryControl::Rows InventoryReinforceUI::Targets() const {
  // Worked out anew at each call, because levels rise and pieces break during a run. A piece at
  // the target level or above is left out but stays selected.
  Rows targets;
  for (const Row& row : _selectedItemDataList)
    if (!row->IsRemoved() && LevelOf(row) < _targetLevel) targets.push_back(row);
  return targets;
}

bool InventoryReinforceUI::MayBreak() const {  // one of them, on its way to the target level
  if (!_materialItemData) return false;
  for (const Row& row : Targets())
    for (int level = LevelOf(row); level < _targetLevel; ++level)
      if (MayBreakAt(level, _materialItemData->key)) return true;
  return false;
}

void InventoryReinforceUI::ShowSeveral() {
  MarkSeveral();
  tf_targetLevel->text = std::to_string(_targetLevel);
  const auto slots = equipItemContainer->Children();
  // Slots beyond the selection get null, which replaces a piece they showed before.
  for (size_t i = 0; i < slots.size(); ++i)
    slots[i]->Get<InventoryItemCell>()->SetData(i < _selectedItemDataList.size() ? _selectedItemDataList[i] : nullptr,
                                                InventoryItemCell::INFO);
  mayBreakGO->SetActive(MayBreak());
  _currentTargetCost = Cost(Targets());
  ShowWhetherReady(!Targets().empty() && _materialItemData);
  gold->object->SetActive(true);
  gold->SetData("GOLD", _currentTargetCost);
}

void InventoryReinforceUI::SetTargetLevel(int level) {
  // The inner max keeps the upper bound from falling below 1, since std::clamp is undefined when
  // its bounds are crossed.
  _targetLevel = std::clamp(level, 1, std::max(ConfigManager::Number("REINFORCE_MAX"), 1));
  ShowSeveral();
}
void InventoryReinforceUI::OnClickTargetLevelUp() { SetTargetLevel(_targetLevel + 1); }
void InventoryReinforceUI::OnClickTargetLevelDown() { SetTargetLevel(_targetLevel - 1); }

void InventoryReinforceUI::OnClickReinforceMulti() {
  // A second tap during a run would start another gauge and with it another chain of requests.
  if (!isRunning) StartCycle();
}

void InventoryReinforceUI::StartCycle() {
  const Rows targets = Targets();
  // Each target takes one material per round, so three targets need a stack of at least 3.
  const bool hasMaterial = _materialItemData && _materialItemData->value >= static_cast<int>(targets.size());
  if (targets.empty() || !hasMaterial) {
    Toast(!targets.empty()                ? "REQUIRE_MATERIAL_ITEM"
          : _selectedItemDataList.empty() ? "REQUIRE_EQUIP_ITEM"
                                          : "FORGE_ALL_DONE");
    // A run also finds its regular end here: when no selected piece is below the target any more,
    // the toast says so and the gauge and stop button are put back.
    return EndRun();
  }
  if (!ItemInfoControl::CheckItem("GOLD", _currentTargetCost, "NOT_ENOUGH_GOLD")) return EndRun();
  // OnCycle comes back here for each round, but the curtain is shown only in the first, to match
  // the single HideCurtain in EndRun.
  if (!std::exchange(isRunning, true)) TutorialControl::ShowCurtain();
  bt_stopGO->SetActive(true);
  _multiProcessTweener =
      To(processGauge, &Image::amount, 1,
         {.seconds = cycleSeconds, .ease = Ease::linear, .done = {this, &InventoryReinforceUI::SendCycle}});
}

void InventoryReinforceUI::SendCycle() {
  processGauge->amount = 0;
  // Emptied so that OnCycle can tell that no gauge is filling and the next round may begin.
  _multiProcessTweener = nullptr;
  EquipControl::IDs ids;
  // Asked again rather than kept from StartCycle, as the bag may have changed while the gauge was
  // filling.
  for (const Row& row : Targets()) ids.push_back(row->changeableItemData->id);
  if (ids.empty() || !_materialItemData) return EndRun();  // it has changed meanwhile
  EquipControl::ReinforceMulti(ids, _materialItemData->key,
                               {Lease<InventoryReinforceUI>(this), &InventoryReinforceUI::OnCycle});
}

// The bag has changed already; a broken piece keeps its slot until its end is seen.
void InventoryReinforceUI::OnCycle(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;  // its reason is seen; the player ends the run
  const auto anchors = effectContainerMulti->Children();
  for (auto& [id, result] : answer.DataAs<Dict<std::string, std::string>>()) {
    const auto slot = std::find_if(_selectedItemDataList.begin(), _selectedItemDataList.end(),
                                   [&](const Row& row) { return row->changeableItemData->id == id; });
    const size_t place = slot == _selectedItemDataList.end() ? 0 : slot - _selectedItemDataList.begin();
    if (result != "KEEP" && place < anchors.size()) Strike(result == "UP" ? successEffect : failEffect, anchors[place]);
  }
  // Only after the loop, because erasing moves the later pieces to other places and their effects
  // would play at the wrong anchors.
  std::erase_if(_selectedItemDataList, [](const Row& row) { return row->IsRemoved(); });
  // Before StartCycle, since ShowSeveral renews the price that the next round is checked against.
  // After a change of mode there is nothing of this to draw.
  if (_mode == MULTI) ShowInfo(false);
  if (isRunning && !_multiProcessTweener) StartCycle();  // or one was begun anew while this was on its way
}

// May be called without a run, as StartCycle does when it refuses to begin. A request already sent
// isn't called back: OnCycle still shows its results, but starts no further round because
// isRunning is false.
void InventoryReinforceUI::EndRun() {
  if (auto running = std::exchange(_multiProcessTweener, nullptr)) running->Kill();
  processGauge->amount = 0;
  bt_stopGO->SetActive(false);
  if (std::exchange(isRunning, false)) TutorialControl::HideCurtain();
}
void InventoryReinforceUI::OnClickReinforceMultiStop() { EndRun(); }
void InventoryReinforceUI::Deactivated() {  // a change of place, too: nothing is spent unseen
  EndRun();
  ForgeUI::Deactivated();
}
