/*
 * Registers everything the framework looks up by name or by mode, before any of it is needed. The
 * start's own classes are listed here directly, while other parts of the game bring theirs through
 * one function each. A class that is missing from these lists still compiles, so the gap shows
 * only when something asks for it.
 */
#include "game/start/prepare.h"

#include "game/battle/classes.h"
#include "game/character/classes.h"
#include "game/companions/classes.h"
#include "game/data/sheets/sheets.h"
#include "game/display/classes.h"
#include "game/economy/classes.h"
#include "game/hero/classes.h"
#include "game/items/classes.h"
#include "game/presentation/classes.h"
#include "game/progress/classes.h"
#include "game/social/classes.h"
#include "game/start/account_popups.h"
#include "game/start/application_init_ui.h"
#include "game/start/click_checker.h"
#include "game/start/control_lists.h"
#include "game/start/game_start_ui.h"
#include "game/start/nickname_ui.h"
#include "game/start/start_scene.h"
#include "game/start/test_scene.h"
#include "game/start/title_popups.h"
#include "game/ui/classes.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/classes.h"
#include "lib/app/server_calls.h"
#include "lib/core/invoke_control.h"
#include "lib/net/platform/tarn_util_sample.h"
#include "lib/net/stress/stress_tool.h"
#include "lib/presentation/classes.h"
#include "lib/ui/classes.h"
#include "lib/ui/test_menu.h"

// Each room enters by one function what others find by name: classes, screens by mode, records, calls of the server.
void PrepareGame() {
  InvokeControl::Collections = {&RegistServerCalls};
  RegisterScreens();
  RegisterPresentation();
  Register<InitScene, StartScene, ApplicationInitUI, GameStartUI, NickNameUI, ClickChecker>();
  Register<OpenSceneManager, StressTool, TestScene, LoadingScene, MTest, MTestItem, MTestWatcher, TarnUtilSample>();
  Register<AccountPopup, AccountLinkPopup, QueuePopup, BanPopup, MaintainingPopup, ServerInfoPopup, ServerInfoCell>();
  // Screens opened by mode need this second entry: the class list tells how to make one, this
  // tells which function opens it.
  SubSceneControl::Register(SCENE_MODE::NICKNAME, &NickNameUI::Open);
  RegisterGameScreens();
  RegisterGamePresentation();
  RegisterCharacters();
  RegisterWorld();
  RegisterItems();
  RegisterEconomy();
  RegisterBattle();
  RegisterCompanions();
  RegisterProgress();
  RegisterSocial();
  RegisterHero();
  RegisterDisplay();
  RegisterSheets();
  // Only the first group is handed over here; the controls of the world are fetched by InitControl
  // itself.
  ApplicationManager::coreControls = CoreControls();
}
