/*
 * Turns the names on buttons into scenes: a name that is no SCENE_MODE only brings a toast, and
 * for MESSAGE the type is set to notices before the scene opens.
 */
#include "game/ui/scenes/game_sub_menu_ui.h"

#include "game/social/people/social_control.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/popups.h"

void GameSubMenuUI::ShowSubScene(const std::string& name) {
  const auto mode = ValueNamed<SCENE_MODE>(name);
  if (!mode) return Toast("DEVELOPING");
  if (*mode == SCENE_MODE::MESSAGE) SocialControl::CurrentMessageType = NameOf(MESSAGE_TYPE::NOTICE);
  SubSceneControl::ShowScene(*mode);
}
void GameSubMenuUI::ShowPopup(const std::string&) { LogMessageUI::Show(MLocaleManager::Get("NOT_ENOUGH_STEP")); }
void GameSubMenuUI::OnBack() { SubSceneControl::Back(); }
