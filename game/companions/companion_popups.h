// What can be done with a companion: merged, a soul opened, copies exchanged. Each is a popup over its page.
#pragma once
#include "engine/ui/input.h"
#include "game/companions/companion_cells.h"

// Five popups are written once as templates over Kind, which names the record and row types, and
// each gets a thin struct for avatars and another for pets. SetData hands over the companion and
// the popup keeps it in _data; OddsPopup differs and takes a gacha key. The upgrade, soul and info
// popups redraw through Refresh when their RefreshableDataHandler is called. Requests end in a
// private method that takes a JSONResponse, the form that CompanionControl expects of a Reply.
template <class Kind> struct UpgradePopup : MUIItem {  // copies make it stronger
  Ref<CharacterUI> characterUI;
  Ref<MergeStars> stars;
  Ref<Text> tf_level, tf_nextLevel, tf_cost;
  Ref<Object> compareContainer, effectContainer, bt_upgrade;
  void SetData(const Ptr<typename Kind::Data>&), OnClickUpgrade();
  // The event and its sender are ignored, so Refresh has to work out the whole state from _data
  // again.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(UpgradePopup, MUIItem, characterUI, stars, tf_level, tf_nextLevel, tf_cost, compareContainer, effectContainer,
         bt_upgrade)
  METHODS(UpgradePopup, OnClickUpgrade)

 private:
  void Refresh(), Compare(const typename Kind::Row&, bool isMax), Merged(JSONResponse&);
  Ptr<typename Kind::Data> _data;
};
// Inside this struct the base's own name already stands for UpgradePopup<Avatars>, so FIELDS can
// name it without the argument.
struct AvatarUpgradePopup : UpgradePopup<Avatars> {
  FIELDS(AvatarUpgradePopup, UpgradePopup)
};
struct PetUpgradePopup : UpgradePopup<Pets> {
  FIELDS(PetUpgradePopup, UpgradePopup)
};

template <class Kind> struct SoulOpenPopup : MUIItem {  // "3", "4" and "5" open a level before their number
  Ref<CharacterUI> characterUI;
  Ref<Text> tf_ability, tf_lock, tf_cost;
  Ref<Image> costIcon;
  Ref<Object> openGO, lockGO, doneGO, bt_swap, effectContainer;
  void SetData(const Ptr<typename Kind::Data>&, const std::string& soulKey), SetInfoMode();
  void OnClickOpen(), OnClickCost(), OnClickLock();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(SoulOpenPopup, MUIItem, characterUI, tf_ability, tf_lock, tf_cost, costIcon, openGO, lockGO, doneGO, bt_swap,
         effectContainer)
  METHODS(SoulOpenPopup, OnClickOpen, OnClickCost, OnClickLock)

 private:
  // Hands out a reference, so the table must outlive the call; a dictionary built on the spot
  // would dangle.
  const Dict<std::string, int>& Costs() const;
  void Refresh(), Opened(JSONResponse&);
  Ptr<typename Kind::Data> _data;
  Ptr<typename Kind::Row> _row;
  // Two strings of the same type lie side by side here, and CompanionControl::SoulOpen also takes
  // the soul before the cost type; swapping them would still compile.
  std::string _soulKey, _costType;
  bool isInfo = false;
};
struct AvatarSoulOpenPopup : SoulOpenPopup<Avatars> {
  FIELDS(AvatarSoulOpenPopup, SoulOpenPopup)
};
struct PetSoulOpenPopup : SoulOpenPopup<Pets> {
  FIELDS(PetSoulOpenPopup, SoulOpenPopup)
};

// Unlike its neighbours it has no RefreshableDataHandler of its own, so a redraw has to come from
// its own methods or the base.
template <class Kind> struct ChangePopup : MUIItem {  // spare copies for things
  Ref<TextField> if_count;
  Ref<Object> itemContainer, cellContainer, bt_swap;
  void Created() override;
  void SetData(const Ptr<typename Kind::Data>&);
  void OnClickPlus(), OnClickMinus(), OnClickMin(), OnClickMax(), OnClickSwap(), OnClickExchange();
  FIELDS(ChangePopup, MUIItem, if_count, itemContainer, cellContainer, bt_swap)
  METHODS(ChangePopup, OnClickPlus, OnClickMinus, OnClickMin, OnClickMax, OnClickSwap, OnClickExchange)

 private:
  void SetCount(int), Refresh(), OnType(const std::string&), Exchanged(JSONResponse&);
  Ptr<typename Kind::Data> _data;
  // At a rate of 5, three copies bring 15 things.
  Dict<std::string, int> _rates;  // things for one copy
  int _count = 0;
  // Zero means the first entry, which exists only if there is at least one.
  size_t _selectIndex = 0;
};
struct AvatarChangePopup : ChangePopup<Avatars> {
  FIELDS(AvatarChangePopup, ChangePopup)
};
struct PetChangePopup : ChangePopup<Pets> {
  FIELDS(PetChangePopup, ChangePopup)
};

template <class Kind> struct InfoPopup : MUIItem {  // any companion, owned or not
  Ref<CharacterUI> characterUI;
  Ref<Text> tf_name, tf_grade;
  Ref<Object> abilityContainer, equipedGO;
  Ref<Object> actionGO, strangeGO;  // what can be done with it; in its place while it isn't mine
  SoulButtons soulGO, soulLockGO;
  void SetData(const Ptr<typename Kind::Data>&), OnClickEquip(), OnClickUpgrade(), OnClickSoul(const std::string&);
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(InfoPopup, MUIItem, characterUI, tf_name, tf_grade, abilityContainer, equipedGO, actionGO, strangeGO, soulGO,
         soulLockGO)
  METHODS(InfoPopup, OnClickEquip, OnClickUpgrade, OnClickSoul)

 private:
  void Refresh(), Equipped(JSONResponse&);
  Ptr<typename Kind::Data> _data;
};
struct AvatarInfoPopup : InfoPopup<Avatars> {
  FIELDS(AvatarInfoPopup, InfoPopup)
};
struct PetInfoPopup : InfoPopup<Pets> {
  FIELDS(PetInfoPopup, InfoPopup)
};
// Chosen while compiling: InfoPopupOf<Avatars> is AvatarInfoPopup, and whatever else is passed
// gives PetInfoPopup. A third kind would get the pets' popup without an error, so it needs a
// branch here.
template <class Kind> using InfoPopupOf =
    std::conditional_t<std::is_same_v<Kind, Avatars>, AvatarInfoPopup, PetInfoPopup>;

template <class Kind> struct OddsPopup : MUIItem {  // what a draw may bring
  Ref<Object> container;
  void SetData(const std::string& gachaKey);
  FIELDS(OddsPopup, MUIItem, container)
};
struct AvatarGachaInfoPopup : OddsPopup<Avatars> {
  FIELDS(AvatarGachaInfoPopup, OddsPopup)
};
struct PetGachaInfoPopup : OddsPopup<Pets> {
  FIELDS(PetGachaInfoPopup, OddsPopup)
};

// Kind can't be deduced from a type nested in it, so a caller writes OpenUpgrade<Pets>(data). As
// the body isn't in this header, the definition must be instantiated for the kinds in use, or the
// call won't link.
template <class Kind> void OpenUpgrade(const Ptr<typename Kind::Data>&);
template <class Kind> void OpenSoul(const Ptr<typename Kind::Data>&, const std::string& soulKey, bool isInfo);
template <class Kind> void OpenExchange(const Ptr<typename Kind::Data>&);
