// Looks of weapons: bought once, then worn, kept or hidden.
#pragma once
#include "game/companions/companion_cells.h"
#include "lib/ui/widgets/cells.h"

class ItemMaterialUI;

// One look in the list. It draws its own lock, worn mark and grade badges, but leaves the meaning
// of a tap to whoever set the handler.
class AvatarWeaponCell : public MUIItem {
 public:
  using Handler = Callback<Lease<AvatarWeaponCell>>;
  Ref<Image> boarder, image;
  Ref<Text> tf_name;
  Ref<Object> selectGO, lockGO, wornGO, legendGO, mythicGO;
  // The page's only way to learn which look was tapped, as the handler gets just the cell.
  std::string weaponKey;
  void SetData(const std::string& weapon), OnClickItem();
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  void SetOnClickEvent(Handler handler) { _onClickEvent = std::move(handler); }
  FIELDS(AvatarWeaponCell, MUIItem, boarder, image, tf_name, selectGO, lockGO, wornGO, legendGO, mythicGO)
  METHODS(AvatarWeaponCell, OnClickItem)

 private:
  Handler _onClickEvent;
};

// Refresh redraws the list and ends with RefreshEquip, which alone is enough when no cell's marks
// have changed.
class AvatarWeaponUI : public MUIItem {
 public:
  Ref<CharacterUI> characterUI;
  Ref<Object> weaponContainer, keepContainer, equipContainer, itemContainer;
  Ref<Object> equipedGO, fixedGO, hiddenGO, bt_open, bt_equip, bt_fix;
  Ref<Text> tf_name, tf_grade;
  Ref<ItemMaterialUI> price;
  void SetData(), Refresh(), RefreshEquip();
  void OnClickOpen(), OnClickEquip(), OnClickWeaponFix(), OnClickHide(), OnClickItemHandler(Lease<AvatarWeaponCell>);
  void Missed() override { Refresh(); }
  FIELDS(AvatarWeaponUI, MUIItem, characterUI, weaponContainer, keepContainer, equipContainer, itemContainer, equipedGO,
         fixedGO, hiddenGO, bt_open, bt_equip, bt_fix, tf_name, tf_grade, price)
  METHODS(AvatarWeaponUI, OnClickOpen, OnClickEquip, OnClickWeaponFix, OnClickHide)

 private:
  // Redraw takes the answer only to fit the callback and redraws whether or not the request
  // succeeded.
  void Open(), Redraw(JSONResponse&);
  Cells<AvatarWeaponCell> cells;
  // _selected stays empty only if no weapon is current and the sheet has no keys. _figure is the
  // avatar last shown.
  std::string _selected, _figure;  // a weapon; who holds it
};
