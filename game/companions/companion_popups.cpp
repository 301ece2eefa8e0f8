#include "game/companions/companion_popups.h"

#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_info_control.h"
#include "game/ui/hud/top_alarm_cell.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

template <class Kind> Ptr<typename Kind::Data> MineOr(const Ptr<typename Kind::Data>& shown) {  // odds know only a key
  const auto mine = CompanionControl<Kind>::Find(shown->id);
  return mine ? mine : shown;
}

void Announce(const std::string& title, const KeyValueData& effect) {
  AnnounceGain(title, effect);
  TopAlarmCell::ShowStart();
}
KeyValueData Effect(const std::string& text) { return {std::string(KeyValueData::SET_EFFECT), text}; }

}

// ---------------------------------------------------------------- merging

template <class Kind> void UpgradePopup<Kind>::SetData(const Ptr<typename Kind::Data>& data) {
  _data = MineOr<Kind>(data);
  characterUI->SetData(Kind::figure, _data->id);
  RegistRefreshableData(_data);
  Refresh();
}

template <class Kind> void UpgradePopup<Kind>::Refresh() {
  const auto row = Kind::Row::GetData(_data->id);
  if (!row) return;
  const List<int>& costs = CompanionControl<Kind>::MergeCosts(*row);
  const int level = _data->lv;
  const bool isMax = level >= static_cast<int>(costs.size());
  const std::string word = MLocaleManager::Get(std::string(Kind::word) + "_LV") + " ";
  tf_level->text = word + std::to_string(level);
  tf_nextLevel->text = isMax ? "MAX" : word + std::to_string(level + 1);
  tf_cost->text = isMax ? "MAX" : std::to_string(_data->count) + "/" + std::to_string(costs[level]);
  bt_upgrade->SetActive(!isMax);

  MUtilTransform::RecycleAllChildTransform(compareContainer);
  const int next = isMax ? level : level + 1;
  const auto add = [&](const KeyValueData& effect) {
    if (auto cell = MUIManager::Spawn<AvatarAbilityCell>(compareContainer)) cell->SetData(effect, true);
  };
  if (next < static_cast<int>(row->keep.size())) add(row->keep[next]);
  if (const size_t count = std::min(row->ability.size(), row->abilityValue.size()))
    add(EffectAt(row->ability[next % count], row->abilityValue[next % count], next));
}

template <class Kind> void UpgradePopup<Kind>::OnClickUpgrade() {
  const Lease<UpgradePopup> use(this);
  CompanionControl<Kind>::Merge(_data->id, {use, &UpgradePopup::Merged});
}
template <class Kind> void UpgradePopup<Kind>::Merged(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  Toast(std::string(Kind::word) + "_MERGE_DONE");
  const auto row = Kind::Row::GetData(_data->id);
  if (row && _data->lv < static_cast<int>(row->keep.size()))
    Announce(std::string(Kind::word) + "_KEEP_EFFECT_GET", row->keep[_data->lv]);
}

// ---------------------------------------------------------------- souls

template <class Kind> const Dict<std::string, int>& SoulOpenPopup<Kind>::Costs() const {
  static const auto& none = *new Dict<std::string, int>;
  const auto* costs = _row->soulOpenCost.Find(_soulKey);
  return costs ? *costs : none;
}

template <class Kind>
void SoulOpenPopup<Kind>::SetData(const Ptr<typename Kind::Data>& data, const std::string& soulKey) {
  _data = MineOr<Kind>(data), _row = Kind::Row::GetData(data->id), _soulKey = soulKey, isInfo = false;
  if (!_row || !_row->soulOpen.Has(soulKey)) return Close();
  _costType = Costs().Has(Kind::word) || Costs().empty() ? Kind::word : (*Costs().begin()).first;
  characterUI->SetData(Kind::figure, _data->id);
  const AbilityLine line = AbilityText::GetAbility(Effect(_row->soulOpen.At(soulKey)));
  tf_ability->text = line.description + " + " + line.value;
  tf_lock->text = Format(MLocaleManager::Get("SOUL_OPEN_LOCK"), _soulKey);
  RegistRefreshableData(_data);
  Refresh();
}
template <class Kind> void SoulOpenPopup<Kind>::SetInfoMode() {
  isInfo = true;
  Refresh();
}

template <class Kind> void SoulOpenPopup<Kind>::Refresh() {
  const bool isOpen = std::find(_data->soul.begin(), _data->soul.end(), _soulKey) != _data->soul.end();
  const bool isLocked = _data->lv < ParseNumber<int>(_soulKey) - 1;
  openGO->SetActive(!isInfo && !isLocked && !isOpen), lockGO->SetActive(!isInfo && isLocked && !isOpen);
  doneGO->SetActive(isOpen), bt_swap->SetActive(Costs().size() > 1);
  const int* cost = Costs().Find(_costType);
  const bool isCopies = _costType == Kind::word;
  costIcon->object->SetActive(!isCopies);
  if (!isCopies) costIcon->sprite = ConfigManager::THUMB_NAIL + _costType;
  const std::string amount = std::to_string(cost ? *cost : 0);
  tf_cost->text = isCopies ? Format(MLocaleManager::Get("COPIES"), amount) : amount;
}

template <class Kind> void SoulOpenPopup<Kind>::OnClickCost() {
  const auto types = Costs().Keys();
  const auto now = std::find(types.begin(), types.end(), _costType);
  if (types.empty()) return;
  _costType = now == types.end() || now + 1 == types.end() ? types.front() : *(now + 1);
  Refresh();
}
template <class Kind> void SoulOpenPopup<Kind>::OnClickLock() {
  DisappearAlertUI::Create(Format(MLocaleManager::Get("SOUL_OPEN_LOCK"), _soulKey));
}
template <class Kind> void SoulOpenPopup<Kind>::OnClickOpen() {
  const int* cost = Costs().Find(_costType);
  if (!cost) return;
  if (_costType == Kind::word && _data->count < *cost) return Toast("NOT_ENOUGH_MATERIAL");
  if (_costType != Kind::word && !ItemInfoControl::CheckItem(_costType, *cost, "NOT_ENOUGH_MATERIAL")) return;
  const Lease<SoulOpenPopup> use(this);
  CompanionControl<Kind>::SoulOpen(_data->id, _soulKey, _costType, {use, &SoulOpenPopup::Opened});
}
template <class Kind> void SoulOpenPopup<Kind>::Opened(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  Toast("SOUL_OPEN_DONE");
  Announce("SOUL_EFFECT_GET", Effect(_row->soulOpen.At(_soulKey)));
}

// ---------------------------------------------------------------- exchange

template <class Kind> void ChangePopup<Kind>::SetData(const Ptr<typename Kind::Data>& data) {
  _data = data, _selectIndex = 0;
  const auto row = Kind::Row::GetData(data->id);
  const auto* rates = row ? Kind::Exchanges().Find(row->grade) : nullptr;
  if (!rates || rates->empty()) return Close();
  _rates = *rates;
  MUtilTransform::RecycleAllChildTransform(cellContainer);
  if (auto cell = MUIManager::Spawn<FrameMiniCell<Kind>>(cellContainer)) cell->SetData(FrameMiniCell<Kind>::COUNT, data);
  bt_swap->SetActive(_rates.size() > 1);
  SetCount(0);
}
template <class Kind> void ChangePopup<Kind>::SetCount(int count) {
  _count = std::clamp(count, 0, std::max(_data->count, 0));
  tf_count->text = std::to_string(_count);
  auto& [item, rate] = _rates.Nth(_selectIndex);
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
  SetCount(_count);
}
template <class Kind> void ChangePopup<Kind>::OnClickExchange() {
  if (_count == 0) return Toast("NOT_ENOUGH_MATERIAL");
  const Lease<ChangePopup> use(this);
  CompanionControl<Kind>::Exchange(_data->id, _rates.Nth(_selectIndex).first, _count, {use, &ChangePopup::Exchanged});
}
template <class Kind> void ChangePopup<Kind>::Exchanged(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  Toast(std::string(Kind::word) + "_EXCHANGE_DONE");
  OnBack();
}

// ---------------------------------------------------------------- looking

template <class Kind> void InfoPopup<Kind>::SetData(const Ptr<typename Kind::Data>& data) {
  const auto row = Kind::Row::GetData(data->id);
  if (!row) return Close();
  characterUI->SetData(Kind::figure, data->id);
  tf_name->text = MLocaleManager::Get(data->id), tf_grade->text = MLocaleManager::Get(row->grade);
  ShowAbilities<Kind>(*row, *data, abilityContainer);
}

template <class Kind> void OddsPopup<Kind>::SetData(const std::string& gachaKey) {
  MUtilTransform::RecycleAllChildTransform(container);
  for (auto& [key, percent] : CompanionControl<Kind>::GetGachaStatistics(gachaKey))
    if (auto cell = MUIManager::Spawn<FrameMiniCell<Kind>>(container)) cell->SetPercent(key, percent);
}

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
