#include "game/economy/needs.h"

#include "game/economy/summon/odds_control.h"
#include "game/ui/popups/info_popups.h"
#include "lib/ui/mui_manager.h"

namespace {

void ShowPlainOdds(const std::string& odds) {  // until companions bring their own
  Dict<std::string, float> shown;
  for (auto& [result, percent] : OddsControl::GetPercent(odds)) shown[result.substr(result.find(':') + 1)] += percent;
  if (auto popup = MUIManager::ShowPopup<OptionInfoPopup>()) popup->SetData(shown);
}

}

constinit void (*EconomyNeeds::showAvatarOdds)(const std::string&) = &ShowPlainOdds;
constinit void (*EconomyNeeds::showPetOdds)(const std::string&) = &ShowPlainOdds;
constinit void (*EconomyNeeds::announceNewCompanions)(bool) = [](bool) {};
