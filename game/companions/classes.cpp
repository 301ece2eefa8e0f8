/*
 * Makes the screens, popups and cells of this room known so that they can be found by name. It has
 * to run before the first of them is looked up. Cells and popups are listed as well as pages,
 * since they too are created on demand.
 */
#include "game/companions/classes.h"

#include "game/companions/artifacts/artifact_ui.h"
#include "game/companions/avatar_control.h"
#include "game/companions/cards/card_pages.h"
#include "game/companions/collections/collection_ui.h"
#include "game/companions/companion_pages.h"
#include "game/companions/companion_popups.h"
#include "game/companions/dragons/dragon.h"
#include "game/companions/dragons/dragon_screens.h"
#include "game/companions/link_page.h"
#include "game/companions/pet_control.h"
#include "game/companions/weapon_looks.h"

void RegisterCompanions() {
  Register<MergeStars, AvatarAbilityCell, AvatarFrameMiniCell, PetFrameMiniCell, AvatarInfoUI, PetInfoUI>();
  Register<AvatarUpgradePopup, PetUpgradePopup, AvatarSoulOpenPopup, PetSoulOpenPopup>();
  Register<AvatarChangePopup, PetChangePopup, AvatarInfoPopup, PetInfoPopup>();
  Register<AvatarGachaInfoPopup, PetGachaInfoPopup>();
  Register<AvatarLinkUI, AvatarLinkCell, AvatarWeaponUI, AvatarWeaponCell>();
  Register<ArtifactInfoUI, ArtifactCell, ArtifactOptionCell>();
  Register<MonsterCardUI, PetCardUI, MonsterCardCell, PetCardCell, CardValue, MonsterSourcePopup>();
  Register<CollectionSetUI, CollectionSetItem, CollectionCell>();
  Register<Dragon, SummonAvatarUI, AvatarItemUI, AvatarSkillInfoUI>();
  // These register through a function of their own instead of the lists above. The pages they
  // open, such as MonsterCardUI, still need their entry there.
  AvatarUI::Register();
  PetUI::Register();
  ArtifactUI::Register();
  MonsterCoreUI::Register();
  CollectionUI::Register();
  IllustrationUI::Register();
}
