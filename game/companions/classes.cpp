#include "game/companions/classes.h"

#include "game/companions/artifacts/artifact_ui.h"
#include "game/companions/avatar_control.h"
#include "game/companions/companion_pages.h"
#include "game/companions/companion_popups.h"
#include "game/companions/pet_control.h"
#include "game/economy/needs.h"

namespace {

template <class Popup> void ShowOdds(const std::string& odds) {
  if (auto popup = MUIManager::ShowPopup<Popup>()) popup->SetData(odds);
}

}

void RegisterCompanions() {
  Register<AvatarAbilityCell, AvatarFrameMiniCell, PetFrameMiniCell, AvatarInfoUI, PetInfoUI>();
  Register<AvatarUpgradePopup, PetUpgradePopup, AvatarSoulOpenPopup, PetSoulOpenPopup>();
  Register<AvatarChangePopup, PetChangePopup, AvatarInfoPopup, PetInfoPopup>();
  Register<AvatarGachaInfoPopup, PetGachaInfoPopup>();
  Register<ArtifactInfoUI, ArtifactCell, ArtifactOptionCell>();
  AvatarUI::Register(), PetUI::Register(), ArtifactUI::Register();
  EconomyNeeds::showAvatarOdds = &ShowOdds<AvatarGachaInfoPopup>;
  EconomyNeeds::showPetOdds = &ShowOdds<PetGachaInfoPopup>;
  EconomyNeeds::announceNewCompanions = [](bool arePets, const List<std::string>& drawn) {
    arePets ? PetControl::CheckNewPet(drawn) : AvatarControl::CheckNewAvatar(drawn);
  };
}
