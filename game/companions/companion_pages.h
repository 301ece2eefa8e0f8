// The collections of avatars and pets: one of them on the stage, all others below.
#pragma once
#include "game/companions/companion_cells.h"
#include "game/ui/scenes/page_host.h"
#include "lib/ui/widgets/cells.h"

// One body serves both kinds: Kind supplies the record and row types, the worn and fixed ids and
// the set to listen to. AvatarInfoUI and PetInfoUI below are the types that the hosts open.
template <class Kind> struct CompanionPage : MUIItem {
  using Data = typename Kind::Data;
  Ref<CharacterUI> characterUI;
  Ref<Text> tf_name, tf_grade, tf_count;
  Ref<MergeStars> stars;
  Ref<Object> abilityContainer, itemContainer, interactionGO, emptyGO, equipedGO, mergeGO, fixedGO, bt_equip;
  // Both need the same keys, since ShowSouls looks up a lock for each button.
  SoulButtons soulGO, soulLockGO;
  void SetData(), Refresh();
  void OnClickEquip(), OnClickFix(), OnClickUpgrade(), OnClickSoul(const std::string& soulKey), OnClickExchange();
  // A changed record can alter the list, the details or the choice itself, so the whole page is
  // redrawn.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void Missed() override { Refresh(); }
  FIELDS(CompanionPage, MUIItem, characterUI, tf_name, tf_grade, tf_count, stars, abilityContainer, itemContainer,
         interactionGO, emptyGO, equipedGO, mergeGO, fixedGO, bt_equip, soulGO, soulLockGO)
  METHODS(CompanionPage, OnClickEquip, OnClickFix, OnClickUpgrade, OnClickSoul, OnClickExchange)

 private:
  void Select(const std::string& key), ShowList(const List<Ptr<Data>>& owned), ShowSelected(), Redraw(JSONResponse&);
  Cells<FrameMiniCell<Kind>> cells;
  // Null when no companion could be found; the click handlers test it before they act.
  Ptr<Data> _selected;
  // Empty means that the next ShowSelected loads the figure whoever is chosen.
  std::string _figure;  // the key of whoever stands on the stage
};
struct AvatarInfoUI : CompanionPage<Avatars> {
  FIELDS(AvatarInfoUI, CompanionPage)
};
struct PetInfoUI : CompanionPage<Pets> {
  FIELDS(PetInfoUI, CompanionPage)
};

struct AvatarUI : PageHost<AvatarUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::AVATAR;
  static std::span<const Page> Pages();
  FIELDS(AvatarUI, PageHost)
  METHODS(AvatarUI, SetUI)
};
struct PetUI : PageHost<PetUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::PET;
  static std::span<const Page> Pages();
  FIELDS(PetUI, PageHost)
  METHODS(PetUI, SetUI)
};
