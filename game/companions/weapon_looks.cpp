/*
 * Runs the page where a player picks how his weapon looks. Refresh builds the ranked list of
 * cells, and RefreshEquip fills the details for the key in _selected. A tap on a cell changes
 * _selected, and the buttons for opening, wearing, fixing and hiding send a request through
 * AvatarControl. What is worn is read from the player's preset at each drawing, so the page holds
 * no copy of it. Callbacks carry a Lease on the page, because an answer may come after the page is
 * gone.
 */
#include "game/companions/weapon_looks.h"

#include "game/character/actors/bodies.h"
#include "game/companions/avatar_control.h"
#include "game/companions/thumbnails.h"
#include "game/data/info_data_control.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/grade.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/ability_cells.h"
#include "game/ui/popups/confirm_popups.h"
#include "lib/app/locale_manager.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

namespace {

// Looked up anew at each call, so the marks follow the preset of the moment. Neither pointer is
// tested: the player's data must be loaded before a cell or the page is filled.
const PresetData& Worn() { return *DataControl::MyMinoData->preset; }

List<std::string> Looks() {  // the highest grade first
  // The keys come from the sheet itself, so the rows are used without a null test.
  return Ranked(WeaponAssetData::GetKeyList(),
                [](const std::string& key) { return GradeNamed(WeaponAssetData::GetData(key)->grade); });
}

void ShowEffects(const List<std::string>& effects, const Ref<Object>& container) {
  FillList<PlateAbilityCell>(container, effects);
}

}

// ---------------------------------------------------------------- a look

void AvatarWeaponCell::SetData(const std::string& weapon) {
  weaponKey = weapon;
  // Drops the handler of the look shown before. The page must therefore call SetOnClickEvent after
  // SetData, as Refresh does.
  _onClickEvent = {};
  const auto row = WeaponAssetData::GetData(weapon);
  // A key without a row still gives a usable cell: common frame, no picture, no badge.
  const std::string grade = row ? row->grade : "COMMON";
  boarder->sprite = AvatarFrameMiniCell::FRAME + grade;
  ShowThumbnail(*image, row ? MinoBody::WEAPON_PATH + row->prefab : "");
  tf_name->text = MLocaleManager::Get(weapon);
  lockGO->SetActive(!AvatarControl::IsUnlockWeapon(weapon));
  wornGO->SetActive(Worn().wp == weapon);
  legendGO->SetActive(grade == "LEGEND");
  mythicGO->SetActive(grade == "MYTHIC");
  // A refilled cell starts unselected; Refresh chooses the right one afterwards.
  SetSelect(false);
}
// Hands over the cell itself; the page reads weaponKey from it.
void AvatarWeaponCell::OnClickItem() { _onClickEvent(this); }

// ---------------------------------------------------------------- the page

void AvatarWeaponUI::SetData() {
  _selected = AvatarControl::GetCurrentWeaponKey();
  // Forgetting the figure makes the next RefreshEquip set up the character again, even if the
  // avatar hasn't changed.
  _figure.clear();
  RegistRefreshableData(DataControl::MyMinoData->preset);
  Refresh();
}

void AvatarWeaponUI::Refresh() {
  // With no current weapon the first key of the sheet is taken. That is the sheet's order, not the
  // ranked one, so it need not be the top cell.
  if (const auto keys = WeaponAssetData::GetKeyList(); _selected.empty() && !keys.empty()) _selected = keys.front();
  const Lease<AvatarWeaponUI> use(this);
  // The order inside matters: SetData clears both the handler and the selection, so these are set
  // after it.
  cells.Fill(itemContainer, Looks(), [&](AvatarWeaponCell& cell, const std::string& key) {
    cell.SetData(key);
    cell.SetOnClickEvent({use, &AvatarWeaponUI::OnClickItemHandler});
    if (key == _selected) cells.Choose(&cell);
  });
  RefreshEquip();
}

void AvatarWeaponUI::RefreshEquip() {
  const auto row = _selected.empty() ? nullptr : WeaponAssetData::GetData(_selected);
  // Without a row the details stay as they were last drawn.
  if (!row) return;
  tf_name->text = MLocaleManager::Get(row->key);
  ShowGrade(row->grade, tf_grade, true);
  ShowEffects(row->keep, keepContainer);
  ShowEffects(row->equip, equipContainer);
  const std::string avatar = AvatarControl::GetCurrentAvatarKey();
  // Stores the new avatar and compares the old one in a single step. If _figure was "A" and the
  // avatar is still "A", the character is left alone and only its weapon changes below.
  if (std::exchange(_figure, avatar) != avatar) characterUI->SetData(CharacterUI::PLAYER, avatar);
  characterUI->SetWeapon(row->key);
  // The previous model goes back first, or the models would pile up in the container with each
  // tap.
  MUtilTransform::RecycleAllChildTransform(weaponContainer);
  if (const auto model = MObjectPool::Spawn(MinoBody::WEAPON_PATH + row->prefabBig, weaponContainer))
    model->LayerTree(MUIManager::UILayerNum());

  // Owning decides the buttons: a look not yet owned offers only opening, an owned one offers
  // wearing and fixing.
  const bool isMine = AvatarControl::IsUnlockWeapon(row->key);
  const bool isWorn = Worn().wp == row->key;
  bt_equip->Get<Image>()->sprite = isWorn ? "soft" : "key";
  equipedGO->SetActive(isWorn);
  fixedGO->SetActive(Worn().wpFix == row->key);
  // Hiding belongs to the preset, not to the selected look, so this mark is the same whichever
  // cell is chosen.
  hiddenGO->SetActive(Worn().wpHide);
  bt_open->SetActive(!isMine);
  bt_equip->SetActive(isMine);
  bt_fix->SetActive(isMine);
  // Filled only while the opening button is shown; for an owned look the price keeps its last
  // content.
  if (!isMine) price->SetData(row->cost.sub, row->cost.value);
}
void AvatarWeaponUI::Redraw(JSONResponse&) { Refresh(); }

void AvatarWeaponUI::OnClickItemHandler(Lease<AvatarWeaponCell> cell) {
  _selected = cell->weaponKey;
  cells.Choose(cell);
  // Only the details depend on the selection, so the list isn't rebuilt.
  RefreshEquip();
}

void AvatarWeaponUI::OnClickOpen() {
  const auto row = WeaponAssetData::GetData(_selected);
  const Lease<AvatarWeaponUI> use(this);
  // Opening costs something, so the request waits for the popup's confirmation, which calls Open.
  if (row)
    ConfirmUsePopup::Create(MLocaleManager::Get("WEAPON_OPEN_CONFIRM"), row->cost.sub, row->cost.value,
                            {use, &AvatarWeaponUI::Open}, {});
}
void AvatarWeaponUI::Open() {
  const Lease<AvatarWeaponUI> use(this);
  AvatarControl::OpenWeapon(_selected, [use](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    Toast("WEAPON_OPEN_DONE");
    // The toast appears even if the page is gone, but drawing needs it alive. The whole list is
    // redrawn because the cell's lock changes too.
    if (use) use->Refresh();
  });
}

void AvatarWeaponUI::OnClickEquip() {
  // Wearing the same look again is answered here, without a request.
  if (Worn().wp == _selected) return Toast("ALREADY_EQUIPED");
  const Lease<AvatarWeaponUI> use(this);
  AvatarControl::SetWeapon(_selected, {use, &AvatarWeaponUI::Redraw});
}
void AvatarWeaponUI::OnClickWeaponFix() {
  if (!AvatarControl::IsUnlockWeapon(_selected)) return;
  // Remembered before the request, since the preset may have changed by the time the answer comes.
  // It decides both what is sent (an empty key to release the look, its own key to fix it) and
  // which toast follows.
  const bool wasFixed = Worn().wpFix == _selected;
  const Lease<AvatarWeaponUI> use(this);
  AvatarControl::FixWeapon(wasFixed ? "" : _selected, [use, wasFixed](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    Toast(wasFixed ? "WEAPON_FIX_UNSET" : "WEAPON_FIX_SET");
    // The cells show no mark for a fixed look, so the details are enough.
    if (use) use->RefreshEquip();
  });
}
void AvatarWeaponUI::OnClickHide() {
  const Lease<AvatarWeaponUI> use(this);
  AvatarControl::HideWeapon(!Worn().wpHide, [use](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    // Unlike the fixing above, this reads the preset after the answer, so the text tells the state
    // that holds then.
    Toast(Worn().wpHide ? "WEAPON_HIDE_SET" : "WEAPON_HIDE_UNSET");
    if (use) use->RefreshEquip();
  });
}
