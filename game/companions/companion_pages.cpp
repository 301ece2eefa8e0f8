/*
 * Runs the pages that list the player's avatars or pets and act on the chosen one. SetData picks
 * the worn companion and registers for data changes; from then on Refresh looks the choice up
 * again, refills the list and redraws the details. A click in the list goes through Select, which
 * moves the mark and redraws the details without rebuilding the cells. Wearing and fixing send a
 * request through CompanionControl and redraw on the answer, while merging, souls and exchange are
 * left to popups.
 */
#include "game/companions/companion_pages.h"

#include "game/companions/avatar_control.h"
#include "game/companions/cards/card_pages.h"
#include "game/companions/companion_popups.h"
#include "game/companions/link_page.h"
#include "game/companions/pet_control.h"
#include "game/companions/weapon_looks.h"
#include "game/data/records/companion_data.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"

std::span<const AvatarUI::Page> AvatarUI::Pages() {
  // Static storage is needed because the returned span merely points at this table.
  static constexpr Page all[] = {{"AVATAR_INFO", &Open<AvatarInfoUI>},
                                 {"AVATAR_LINK", &Open<AvatarLinkUI>},
                                 {"AVATAR_WEAPON", &Open<AvatarWeaponUI>}};
  return all;
}
std::span<const PetUI::Page> PetUI::Pages() {
  static constexpr Page all[] = {{"PET_INFO", &Open<PetInfoUI>}, {"PET_ILLUST", &Open<PetCardUI>}};
  return all;
}

template <class Kind> void CompanionPage<Kind>::SetData() {
  _selected = CompanionControl<Kind>::Find(Kind::Worn());
  // Forgetting the last figure makes ShowSelected load the stage again, even for the same
  // companion.
  _figure.clear();
  RegistRefreshableData(Kind::Set());
  Refresh();
}
template <class Kind> void CompanionPage<Kind>::Refresh() {
  // Keeps the choice by id, not by pointer. If that id is gone, Find leaves null and First steps
  // in below. This must be settled before ShowList, which marks the chosen cell.
  if (_selected) _selected = CompanionControl<Kind>::Find(_selected->id);  // all may have been told anew
  const auto owned = CompanionControl<Kind>::GetList();
  if (!_selected) _selected = CompanionControl<Kind>::First();
  ShowList(owned);
  ShowSelected();
}
template <class Kind> void CompanionPage<Kind>::Redraw(JSONResponse&) { Refresh(); }

template <class Kind> void CompanionPage<Kind>::Select(const std::string& key) {
  _selected = CompanionControl<Kind>::Find(key);
  for (auto& cell : cells.All())
    if (cell && cell->GetData()->id == key) cells.Choose(cell);
  ShowSelected();
}

template <class Kind> void CompanionPage<Kind>::ShowList(const List<Ptr<Data>>& owned) {
  const Lease<CompanionPage> use(this);
  cells.Fill(itemContainer, owned, [&](FrameMiniCell<Kind>& cell, const Ptr<Data>& data) {
    cell.SetData(FrameMiniCell<Kind>::COUNT, data);
    // Has to follow SetData, which empties the handler. The lease ties the callback to this page.
    cell.SetOnClickEvent({use, &CompanionPage::Select});
    if (_selected && data->id == _selected->id) cells.Choose(&cell);
  });
}

template <class Kind> void CompanionPage<Kind>::ShowSelected() {
  const auto row = _selected ? Kind::Row::GetData(_selected->id) : nullptr;
  interactionGO->SetActive(bool(row));
  emptyGO->SetActive(!row);
  // The line that sets mergeGO further down is not reached without a row, so it is hidden here.
  if (!row) return mergeGO->SetActive(false);
  // Stores the new key and compares the old one in a single step, so a refresh that changes just
  // the count or level does not load the figure again.
  if (std::exchange(_figure, row->key) != row->key) characterUI->SetData(figureOf<Kind>, row->key);
  tf_name->text = MLocaleManager::Get(row->key);
  ShowGrade(row->grade, tf_grade, true);
  stars->Show(_selected->lv);
  tf_count->text = Format(MLocaleManager::Get("COPIES_LEFT"), _selected->count);
  ShowAbilities<Kind>(*row, *_selected, abilityContainer);
  const bool isWorn = Kind::Worn() == row->key;
  bt_equip->Get<Image>()->sprite = isWorn ? "soft" : "key";
  equipedGO->SetActive(isWorn);
  fixedGO->SetActive(Kind::Fixed() == row->key);
  mergeGO->SetActive(CompanionControl<Kind>::IsMergeable(*_selected));
  ShowSouls(row->soulOpen, _selected->soul, soulGO, soulLockGO);
}

// ---------------------------------------------------------------- what one can do

template <class Kind> void CompanionPage<Kind>::OnClickEquip() {
  if (!_selected) return;
  if (Kind::Worn() == _selected->id) return Toast("ALREADY_EQUIPED");
  const Lease<CompanionPage> use(this);
  CompanionControl<Kind>::Wear(_selected->id, {use, &CompanionPage::Redraw});
}
template <class Kind> void CompanionPage<Kind>::OnClickFix() {
  if (!_selected) return;
  // Read before the request goes out, because by the time of the answer Fixed may already have
  // changed and the toast would tell the opposite.
  const bool wasFixed = Kind::Fixed() == _selected->id;
  const Lease<CompanionPage> use(this);
  CompanionControl<Kind>::SetFix(wasFixed ? "" : _selected->id, [use, wasFixed](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    Toast(std::string(Kind::word) + (wasFixed ? "_FIX_UNSET" : "_FIX_SET"));
    // The page may be gone when the answer arrives; the toast is shown even so. The list cells
    // carry no sign for fixing, so the details are enough.
    if (use) use->ShowSelected();
  });
}

template <class Kind> void CompanionPage<Kind>::OnClickUpgrade() {
  if (_selected) OpenUpgrade<Kind>(_selected);
}
template <class Kind> void CompanionPage<Kind>::OnClickSoul(const std::string& soulKey) {
  if (_selected) OpenSoul<Kind>(_selected, soulKey, false);
}
template <class Kind> void CompanionPage<Kind>::OnClickExchange() {
  if (_selected) OpenExchange<Kind>(_selected);
}

template struct CompanionPage<Avatars>;
template struct CompanionPage<Pets>;
