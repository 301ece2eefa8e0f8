/*
 * Shows the popups in which a companion is merged, has a soul opened, is exchanged or is just
 * looked at, and the list of a gacha's odds. The Open functions at the end choose the avatar or
 * pet popup at compile time and hand it the record through SetData. The popups for merging, souls
 * and looking register for data changes and fetch the owned record again at each Refresh. A button
 * sends its request through CompanionControl with a lease on the popup, and the handler of the
 * answer celebrates, closes or updates the popup on success.
 */
#include "game/companions/companion_popups.h"

#include "game/companions/gains.h"
#include "game/data/config/names.h"
#include "game/data/info_data_control.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/item_info_control.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

namespace {

// Prefers the owned record, so level, count and souls are current; a companion that is not owned
// keeps the record it was shown with.
template <class Kind> Ptr<typename Kind::Data> MineOr(const Ptr<typename Kind::Data>& shown) {  // odds know only a key
  const auto mine = CompanionControl<Kind>::Find(shown->id);
  return mine ? mine : shown;
}

void Announce(const std::string& title, const KeyValueData& effect) {
  AnnounceGain(title, effect);
  TopAlarmCell::ShowStart();
}
void Cheer(const Ref<Object>& container) { MObjectPool::Spawn("Prefab/Craft/CraftSuccess", container); }
// A soul's effect is bare text in the sheet, whereas AbilityText and AnnounceGain take a key with
// a value, so it is wrapped under SET_EFFECT.
KeyValueData Effect(const std::string& text) { return {std::string(KeyValueData::SET_EFFECT), text}; }

}

// ---------------------------------------------------------------- merging

template <class Kind> void UpgradePopup<Kind>::SetData(const Ptr<typename Kind::Data>& data) {
  _data = data;
  // Set once here and not in Refresh, because a refresh looks for the same id and so never changes
  // the figure.
  characterUI->SetData(figureOf<Kind>, _data->id);
  RegistRefreshableData(Kind::Set());
  Refresh();
}

template <class Kind> void UpgradePopup<Kind>::Refresh() {
  _data = MineOr<Kind>(_data);
  const auto row = Kind::Row::GetData(_data->id);
  if (!row) return;
  const List<int>& costs = CompanionControl<Kind>::MergeCosts(*row);
  const int level = _data->lv;
  // costs[level] is the price of the step from level to level + 1, so the list's size is the
  // highest level. With five costs, levels 0 to 4 can be merged and 5 is the maximum.
  const bool isMax = level >= static_cast<int>(costs.size());
  const std::string word = MLocaleManager::Get(std::string(Kind::word) + "_LV") + " ";
  stars->Show(level);
  tf_level->text = word + std::to_string(level);
  tf_nextLevel->text = isMax ? "MAX" : word + std::to_string(level + 1);
  // isMax is asked first, as costs[level] would lie past the end at the top level. Three copies at
  // a price of five read "3/5".
  tf_cost->text = isMax ? "MAX" : std::to_string(_data->count) + "/" + std::to_string(costs[level]);
  bt_upgrade->SetActive(!isMax);
  bt_upgrade->Get<Image>()->sprite = CompanionControl<Kind>::IsMergeable(*_data) ? "key" : "soft";

  Compare(*row, isMax);
}

// What it lends, one more thing for good, and one of what it gives while it is worn. A short list leaves a line out.
template <class Kind> void UpgradePopup<Kind>::Compare(const typename Kind::Row& row, bool isMax) {
  MUtilTransform::RecycleAllChildTransform(compareContainer);
  // At the maximum both levels are the same, which keeps the lookups below at the present level;
  // `add` then leaves the later value blank.
  const int level = _data->lv, next = isMax ? level : level + 1;
  const auto add = [&](const KeyValueData& now, const KeyValueData& then, bool isNew) {
    const AbilityLine current = AbilityText::GetAbility(now), later = AbilityText::GetAbility(then);
    // A line that arrives with the next level starts from "0", since nothing of it is held yet.
    if (auto cell = MUIManager::Spawn<AbillityCompareItemUI>(compareContainer))
      cell->SetData(current.description, isNew ? "0" : "+" + current.value, isMax ? "" : "+" + later.value);
  };
  const auto addByLevel = [&](const KeyValueData& ability, const List<float>& values) {
    add(EffectAt(ability, values, level), EffectAt(ability, values, next), false);
  };
  if constexpr (std::is_same_v<Kind, Avatars>)
    if (!row.link.empty() && !row.linkValue.empty()) addByLevel(row.link[0], row.linkValue[0]);
  // Uses the same count as ShowAbilities, where keep[i] is lit from level i on. Going from 1 to 2
  // therefore shows keep[2] as new.
  if (next < static_cast<int>(row.keep.size())) add(row.keep[next], row.keep[next], !isMax);
  // Takes the worn abilities in turn: with three of them, a step to level 4 shows index 1, as 4 %
  // 3 is 1. The test for zero also keeps the remainder from dividing by nothing.
  if (const size_t count = std::min(row.ability.size(), row.abilityValue.size()))
    addByLevel(row.ability[next % count], row.abilityValue[next % count]);
}

template <class Kind> void UpgradePopup<Kind>::OnClickUpgrade() {
  const Lease<UpgradePopup> use(this);
  CompanionControl<Kind>::Merge(_data->id, {use, &UpgradePopup::Merged});
}
template <class Kind> void UpgradePopup<Kind>::Merged(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  Cheer(effectContainer);
  Toast(std::string(Kind::word) + "_MERGE_DONE");
  const auto row = Kind::Row::GetData(_data->id);
  // keep[lv] is announced as what was just gained, so _data must already hold the new level here.
  // After a merge from 1 to 2 that is keep[2].
  if (row && _data->lv < static_cast<int>(row->keep.size()))
    Announce(std::string(Kind::word) + "_KEEP_EFFECT_GET", row->keep[_data->lv]);
}

// ---------------------------------------------------------------- souls

template <class Kind> const Dict<std::string, int>& SoulOpenPopup<Kind>::Costs() const {
  // A reference is returned, so the empty fallback has to outlive the call. It is never deleted,
  // which also keeps it usable while other statics are destroyed at exit.
  static const auto& none = *new Dict<std::string, int>;
  const auto* costs = _row->soulOpenCost.Find(_soulKey);
  return costs ? *costs : none;
}

template <class Kind>
void SoulOpenPopup<Kind>::SetData(const Ptr<typename Kind::Data>& data, const std::string& soulKey) {
  _data = data;
  _row = Kind::Row::GetData(data->id);
  _soulKey = soulKey;
  // Each SetData starts in the opening mode, so SetInfoMode has to be called after it.
  isInfo = false;
  // Everything below, and Opened later on, counts on a row that has this soul.
  if (!_row || !_row->soulOpen.Has(soulKey)) return Close();
  // Kind::word stands for paying with copies. That is the first choice where it is allowed or
  // where no price is listed; otherwise the first listed type is taken.
  _costType = Costs().Has(Kind::word) || Costs().empty() ? Kind::word : (*Costs().begin()).first;
  characterUI->SetData(figureOf<Kind>, _data->id);
  const AbilityLine line = AbilityText::GetAbility(Effect(_row->soulOpen.At(soulKey)));
  tf_ability->text = line.description + " + " + line.value;
  tf_lock->text = Format(MLocaleManager::Get("SOUL_OPEN_LOCK"), _soulKey);
  RegistRefreshableData(Kind::Set());
  Refresh();
}
template <class Kind> void SoulOpenPopup<Kind>::SetInfoMode() {
  isInfo = true;
  Refresh();
}

template <class Kind> void SoulOpenPopup<Kind>::Refresh() {
  _data = MineOr<Kind>(_data);
  const bool isOpen = std::find(_data->soul.begin(), _data->soul.end(), _soulKey) != _data->soul.end();
  // Soul keys count stars from one and levels count from zero. Key "3" needs level 2: at lv 1 it
  // is locked, at lv 2 it can be opened.
  const bool isLocked = _data->lv < ParseNumber<int>(_soulKey) - 1;
  // Outside info mode exactly one of these three is shown. In info mode the first two stay hidden
  // and just the sign for an opened soul can appear.
  openGO->SetActive(!isInfo && !isLocked && !isOpen);
  lockGO->SetActive(!isInfo && isLocked && !isOpen);
  doneGO->SetActive(isOpen);
  bt_swap->SetActive(Costs().size() > 1);
  const int* cost = Costs().Find(_costType);
  const bool isCopies = _costType == Kind::word;
  costIcon->object->SetActive(!isCopies);
  if (!isCopies) costIcon->sprite = ConfigManager::THUMB_NAIL + _costType;
  // Without a price the text shows 0, and OnClickOpen then returns before it sends anything.
  const std::string amount = std::to_string(cost ? *cost : 0);
  tf_cost->text = isCopies ? Format(MLocaleManager::Get("COPIES"), amount) : amount;
}

template <class Kind> void SoulOpenPopup<Kind>::OnClickCost() {
  const auto types = Costs().Keys();
  const auto now = std::find(types.begin(), types.end(), _costType);
  if (types.empty()) return;
  // Steps to the next type and wraps at the end: with two types, the second leads back to the
  // first. A type that is not in the list also restarts at the front.
  _costType = now == types.end() || now + 1 == types.end() ? types.front() : *(now + 1);
  Refresh();
}
template <class Kind> void SoulOpenPopup<Kind>::OnClickLock() {
  DisappearAlertUI::Create(Format(MLocaleManager::Get("SOUL_OPEN_LOCK"), _soulKey));
}
template <class Kind> void SoulOpenPopup<Kind>::OnClickOpen() {
  const int* cost = Costs().Find(_costType);
  if (!cost) return;
  // Copies are counted in the companion's own record, other prices in the inventory, hence two
  // separate checks.
  if (_costType == Kind::word && _data->count < *cost) return Toast("NOT_ENOUGH_MATERIAL");
  if (_costType != Kind::word && !ItemInfoControl::CheckItem(_costType, *cost, "NOT_ENOUGH_MATERIAL")) return;
  const Lease<SoulOpenPopup> use(this);
  CompanionControl<Kind>::SoulOpen(_data->id, _soulKey, _costType, {use, &SoulOpenPopup::Opened});
}
template <class Kind> void SoulOpenPopup<Kind>::Opened(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  Cheer(effectContainer);
  Toast("SOUL_OPEN_DONE");
  Announce("SOUL_EFFECT_GET", Effect(_row->soulOpen.At(_soulKey)));
}

// ---------------------------------------------------------------- exchange

template <class Kind> void ChangePopup<Kind>::SetData(const Ptr<typename Kind::Data>& data) {
  _data = data;
  _selectIndex = 0;
  const auto row = Kind::Row::GetData(data->id);
  const auto* rates = row ? Kind::Exchanges().Find(row->grade) : nullptr;
  // Refresh and OnClickSwap rely on at least one rate: one reads the chosen entry, the other
  // divides by the number of them.
  if (!rates || rates->empty()) return Close();
  _rates = *rates;
  MUtilTransform::RecycleAllChildTransform(cellContainer);
  if (auto cell = MUIManager::Spawn<FrameMiniCell<Kind>>(cellContainer))
    cell->SetData(FrameMiniCell<Kind>::COUNT, data);
  bt_swap->SetActive(_rates.size() > 1);
  // Comes last because it ends in Refresh, which needs the rates and the index.
  SetCount(0);
}
template <class Kind> void ChangePopup<Kind>::Created() {
  MUIItem::Created();
  // Hooked up at creation and not in SetData, so filling the popup again does not add a second
  // listener.
  if_count->onChange.Add({this, &ChangePopup::OnType});
}
template <class Kind> void ChangePopup<Kind>::OnType(const std::string& typed) {  // too many are refused later
  // Text that is no number counts as zero.
  const int count = TryNumber<int>(typed).value_or(0);
  // The field can report a change before SetData has run, hence the test of _data. Comparing the
  // counts skips a redraw when the text means the same number, as it does after SetCount has
  // written it.
  if (_data && count != _count) {
    _count = count;
    Refresh();
  }
}
template <class Kind> void ChangePopup<Kind>::SetCount(int count) {
  // The inner max keeps the upper bound from falling below zero, as std::clamp requires. With 5
  // copies, a request for 9 becomes 5 and one for -1 becomes 0.
  _count = std::clamp(count, 0, std::max(_data->count, 0));
  if_count->Set(std::to_string(_count));
  Refresh();
}
template <class Kind> void ChangePopup<Kind>::Refresh() {
  auto& [item, rate] = _rates.Nth(_selectIndex);
  // Multiplied in 64 bits and then capped, as the cell takes an int: a rate of 100000 times 30000
  // is 3000000000, which shows as INT_MAX.
  const int64_t amount = std::min<int64_t>(int64_t{rate} * _count, INT_MAX);
  MUtilTransform::RecycleAllChildTransform(itemContainer);
  if (auto cell = MUIManager::Spawn<InventoryItemCell>(itemContainer)) cell->SetData(item, static_cast<int>(amount));
}
template <class Kind> void ChangePopup<Kind>::OnClickPlus() { SetCount(_count + 1); }
template <class Kind> void ChangePopup<Kind>::OnClickMinus() { SetCount(_count - 1); }
template <class Kind> void ChangePopup<Kind>::OnClickMin() { SetCount(0); }
template <class Kind> void ChangePopup<Kind>::OnClickMax() { SetCount(_data->count); }
template <class Kind> void ChangePopup<Kind>::OnClickSwap() {
  _selectIndex = (_selectIndex + 1) % _rates.size();
  Refresh();
}
template <class Kind> void ChangePopup<Kind>::OnClickExchange() {
  if (_count == 0) return Toast("NOT_ENOUGH_MATERIAL");
  const Lease<ChangePopup> use(this);
  CompanionControl<Kind>::Exchange(_data->id, _rates.Nth(_selectIndex).first, _count, {use, &ChangePopup::Exchanged});
}
template <class Kind> void ChangePopup<Kind>::Exchanged(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  Toast(std::string(Kind::word) + "_EXCHANGE_DONE");
  // Leaves the popup just after success; a failed exchange keeps it open with the count as it was.
  OnBack();
}

// ---------------------------------------------------------------- looking

template <class Kind> void InfoPopup<Kind>::SetData(const Ptr<typename Kind::Data>& data) {
  const auto row = Kind::Row::GetData(data->id);
  // Refresh uses the row without testing it, so a key without a row must be turned away before
  // registering.
  if (!row) return Close();
  _data = data;
  characterUI->SetData(figureOf<Kind>, data->id);
  tf_name->text = MLocaleManager::Get(data->id);
  ShowGrade(row->grade, tf_grade, false);
  RegistRefreshableData(Kind::Set());
  Refresh();
}
template <class Kind> void InfoPopup<Kind>::Refresh() {
  _data = MineOr<Kind>(_data);
  const auto row = Kind::Row::GetData(_data->id);
  equipedGO->SetActive(Kind::Worn() == _data->id);
  // Asked again because MineOr hides the difference: it returns a record whether or not the
  // companion is owned.
  const bool isMine = bool(CompanionControl<Kind>::Find(_data->id));
  actionGO->SetActive(isMine);
  strangeGO->SetActive(!isMine);
  ShowAbilities<Kind>(*row, *_data, abilityContainer);
  ShowSouls(row->soulOpen, _data->soul, soulGO, soulLockGO);
}
template <class Kind> void InfoPopup<Kind>::OnClickEquip() {
  // The badge itself serves as the worn state, so Refresh and Equipped have to keep it right.
  if (equipedGO->Active()) return Toast("ALREADY_EQUIPED");
  const Lease<InfoPopup> use(this);
  CompanionControl<Kind>::Wear(_data->id, {use, &InfoPopup::Equipped});
}
template <class Kind> void InfoPopup<Kind>::Equipped(JSONResponse& answer) {
  // Marks it straight from the answer, so the next click is caught even if no data event has come
  // yet.
  if (answer.IsSuccess()) equipedGO->SetActive(true);
}
template <class Kind> void InfoPopup<Kind>::OnClickUpgrade() { OpenUpgrade<Kind>(_data); }
template <class Kind> void InfoPopup<Kind>::OnClickSoul(const std::string& soulKey) {
  OpenSoul<Kind>(_data, soulKey, true);
}

template <class Kind> void OddsPopup<Kind>::SetData(const std::string& gachaKey) {
  // Each entry is a key with its chance. SetPercent puts the cells in PERCENT mode, where a click
  // opens the info popup and needs no handler.
  FillList<FrameMiniCell<Kind>>(container, CompanionControl<Kind>::GetGachaStatistics(gachaKey),
                                [](auto& cell, auto& chance) { cell.SetPercent(chance.first, chance.second); });
}

// ---------------------------------------------------------------- opening

namespace {
template <class Kind, class ForAvatars, class ForPets, class... More>
auto Open(const Ptr<typename Kind::Data>& data, const More&... more) {
  // The popup type depends on Kind alone. If ShowPopup yields nothing, the caller gets that empty
  // result and has to test it.
  auto popup = MUIManager::ShowPopup<std::conditional_t<std::is_same_v<Kind, Avatars>, ForAvatars, ForPets>>();
  if (popup) popup->SetData(data, more...);
  return popup;
}
}
template <class Kind> void OpenUpgrade(const Ptr<typename Kind::Data>& data) {
  Open<Kind, AvatarUpgradePopup, PetUpgradePopup>(data);
}
template <class Kind> void OpenSoul(const Ptr<typename Kind::Data>& data, const std::string& soulKey, bool isInfo) {
  const auto popup = Open<Kind, AvatarSoulOpenPopup, PetSoulOpenPopup>(data, soulKey);
  if (popup && isInfo) popup->SetInfoMode();
}
template <class Kind> void OpenExchange(const Ptr<typename Kind::Data>& data) {
  Open<Kind, AvatarChangePopup, PetChangePopup>(data);
}
// The template bodies are in this file, so each kind used elsewhere has to be instantiated here; a
// new kind would need its own lines.
template void OpenUpgrade<Avatars>(const Ptr<AvatarData>&);
template void OpenUpgrade<Pets>(const Ptr<PetData>&);
template void OpenSoul<Avatars>(const Ptr<AvatarData>&, const std::string&, bool);
template void OpenSoul<Pets>(const Ptr<PetData>&, const std::string&, bool);
template void OpenExchange<Avatars>(const Ptr<AvatarData>&);
template void OpenExchange<Pets>(const Ptr<PetData>&);

template struct UpgradePopup<Avatars>;
template struct UpgradePopup<Pets>;
template struct SoulOpenPopup<Avatars>;
template struct SoulOpenPopup<Pets>;
template struct ChangePopup<Avatars>;
template struct ChangePopup<Pets>;
template struct InfoPopup<Avatars>;
template struct InfoPopup<Pets>;
template struct OddsPopup<Avatars>;
template struct OddsPopup<Pets>;
