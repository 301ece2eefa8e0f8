#include "game/start/prepare.h"

#include "game/data/sheets.h"
#include "game/start/application_init_ui.h"
#include "game/start/control_lists.h"
#include "game/start/game_start_ui.h"
#include "game/start/start_scene.h"
#include "game/start/title_popups.h"
#include "game/ui/classes.h"
#include "lib/app/server_calls.h"
#include "lib/core/invoke_control.h"
#include "lib/presentation/classes.h"
#include "lib/ui/classes.h"

void PrepareGame() {
  RegisterScreens();
  RegisterPresentation();
  Register<InitScene, StartScene, ApplicationInitUI, GameStartUI>();
  Register<AccountPopup, AccountLinkPopup, QueuePopup, BanPopup, MaintainingPopup, ServerInfoPopup, ServerInfoCell>();
  RegisterGameScreens();
  RegisterSheets();
  InvokeControl::Collections = {&RegistServerCalls};
  ApplicationManager::coreControls = CoreControls();
}
