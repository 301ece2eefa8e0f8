#include "game/companions/companion_pages.h"

#include "game/companions/avatar_control.h"
#include "game/companions/cards/card_pages.h"
#include "game/companions/companion_popups.h"
#include "game/companions/link_page.h"
#include "game/companions/pet_control.h"
#include "game/companions/weapon_looks.h"
#include "lib/app/locale_manager.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"

std::span<const AvatarUI::Page> AvatarUI::Pages() {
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
  const auto owned = CompanionControl<Kind>::GetList();
  const Ptr<Data> worn = CompanionControl<Kind>::Find(Kind::Worn());
  _selected = worn ? worn : owned.empty() ? nullptr : owned.front();
  _figure.clear();
  RegistRefreshableData(_selected);
  Refresh();
}
template <class Kind> void CompanionPage<Kind>::Refresh() { ShowList(), ShowSelected(); }
template <class Kind> void CompanionPage<Kind>::Redraw(JSONResponse&) { Refresh(); }

template <class Kind> void CompanionPage<Kind>::Select(const std::string& key) {
  _selected = CompanionControl<Kind>::Find(key);
  RegistRefreshableData(_selected);
  for (auto& cell : cells.All())
    if (cell && cell->GetData()->id == key) cells.Choose(cell);
  ShowSelected();
}

template <class Kind> void CompanionPage<Kind>::ShowList() {
  const Lease<CompanionPage> use(this);
  cells.Fill(itemContainer, CompanionControl<Kind>::GetList(), [&](FrameMiniCell<Kind>& cell, const Ptr<Data>& data) {
    cell.SetData(FrameMiniCell<Kind>::COUNT, data);
    cell.SetOnClickEvent({use, &CompanionPage::Select});
    if (_selected && data->id == _selected->id) cells.Choose(&cell);
  });
}

template <class Kind> void CompanionPage<Kind>::ShowSelected() {
  const auto row = _selected ? Kind::Row::GetData(_selected->id) : nullptr;
  interactionGO->SetActive(bool(row));
  if (!row) return mergeGO->SetActive(false);
  if (std::exchange(_figure, row->key) != row->key) characterUI->SetData(Kind::figure, row->key);
  tf_name->text = MLocaleManager::Get(row->key), tf_grade->text = MLocaleManager::Get(row->grade);
  tf_level->text = std::to_string(_selected->lv + 1), tf_count->text = std::to_string(_selected->count);
  ShowAbilities<Kind>(*row, *_selected, abilityContainer);
  equipedGO->SetActive(Kind::Worn() == row->key), fixedGO->SetActive(Kind::Fixed() == row->key);
  mergeGO->SetActive(CompanionControl<Kind>::IsMergeable(*_selected));
  const auto& opened = _selected->soul;
  for (auto& [soul, button] : soulGO) {
    button->SetActive(row->soulOpen.Has(soul));
    soulLockGO.At(soul)->SetActive(std::find(opened.begin(), opened.end(), soul) == opened.end());
  }
}

// ---------------------------------------------------------------- what one can do

template <class Kind> void CompanionPage<Kind>::OnClickEquip() {
  if (!_selected) return;
  if (Kind::Worn() == _selected->id) return Toast("ALREADY_EQUIPED");
  const Lease<CompanionPage> use(this);
  if constexpr (std::is_same_v<Kind, Avatars>)
    AvatarControl::SetAvatar(_selected->id, {use, &CompanionPage::Redraw});
  else
    PetControl::SetPet(_selected->id, {use, &CompanionPage::Redraw});
}
template <class Kind> void CompanionPage<Kind>::OnClickFix() {
  if (!_selected) return;
  const bool wasFixed = Kind::Fixed() == _selected->id;
  const Lease<CompanionPage> use(this);
  CompanionControl<Kind>::SetFix(wasFixed ? "" : _selected->id, [use, wasFixed](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    Toast(std::string(Kind::word) + (wasFixed ? "_FIX_UNSET" : "_FIX_SET"));
    if (use) use->ShowSelected();
  });
}

namespace {
template <class Kind, class ForAvatars, class ForPets, class... More>
void OpenFor(const Ptr<typename Kind::Data>& data, const More&... more) {
  using Popup = std::conditional_t<std::is_same_v<Kind, Avatars>, ForAvatars, ForPets>;
  if (!data) return;
  if (auto popup = MUIManager::ShowPopup<Popup>()) popup->SetData(data, more...);
}
}
template <class Kind> void CompanionPage<Kind>::OnClickUpgrade() {
  OpenFor<Kind, AvatarUpgradePopup, PetUpgradePopup>(_selected);
}
template <class Kind> void CompanionPage<Kind>::OnClickSoul(const std::string& soulKey) {
  OpenFor<Kind, AvatarSoulOpenPopup, PetSoulOpenPopup>(_selected, soulKey);
}
template <class Kind> void CompanionPage<Kind>::OnClickExchange() {
  OpenFor<Kind, AvatarChangePopup, PetChangePopup>(_selected);
}

template struct CompanionPage<Avatars>;
template struct CompanionPage<Pets>;
