/*
 * Owns the fixed parts of the head-up display through static leases. Init makes them once and
 * Dispose lets them go, after which Init may build them anew. The duel display and the chat come
 * from ScreenNeeds, so their owners must have entered their makers before Init runs. The show and
 * hide calls do nothing while their lease is empty, so they may come before Init or after Dispose.
 */
#include "game/ui/hud/main_menu_control.h"

#include "game/ui/hud/joystick_ui.h"
#include "game/ui/hud/log_message_ui.h"
#include "game/ui/hud/noti_alert_ui.h"
#include "game/ui/hud/warning_ui.h"
#include "game/ui/needs.h"
#include "game/world/needs.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/mui_manager.h"

constinit Lease<JoystickUI> MainMenuControl::joystick;
constinit Lease<IndicatorUI> MainMenuControl::indicator;
constinit Lease<GameMenuUI> MainMenuControl::gameMenuUI;
constinit Lease<MUIItem> MainMenuControl::gamePVPMenuUI, MainMenuControl::chatSceneUI;
constinit Lease<LogMessageUI> MainMenuControl::systemMessageUI;
constinit Lease<WarningUI> MainMenuControl::warningUI;
constinit Lease<NotiAlertUI> MainMenuControl::notiAlertUI;
bool MainMenuControl::IsInited = false;

namespace {

void FillNeeds() {
  // Wrapped in a lambda so that WorldNeeds is read at each call: a function entered there later
  // still takes effect.
  LockNeeds::tutorialStep = [] { return WorldNeeds::tutorialStep(); };
}

}

void MainMenuControl::Init() {
  // A second call would make the display twice and lose the leases on the first.
  if (IsInited) return;
  FillNeeds();
  joystick = MUIManager::Spawn<JoystickUI>(MUIManager::Instance()->UIAbsoluteSafeAreaTrans->object);
  indicator = IndicatorUI::Create();
  gameMenuUI = GameMenuUI::Create();
  // Still empty after this if nobody has entered a maker; the chat below likewise.
  gamePVPMenuUI = ScreenNeeds::makeDuel();
  chatSceneUI = ScreenNeeds::makeChat();
  systemMessageUI = LogMessageUI::Create();
  warningUI = WarningUI::Create();
  // Gives back no lease, so nothing here can show or hide the quests later.
  ScreenNeeds::showQuests();
  notiAlertUI = NotiAlertUI::Create();
  IsInited = true;
}
void MainMenuControl::Dispose() {
  // The joystick was spawned straight into the safe area and not through AddAbsoluteUI, so it is
  // disposed of by itself.
  if (joystick) joystick->Dispose();
  MUIManager::CloseAllAbsoluteUIContainer();
  // Emptied so that later show and hide calls find nothing, instead of reaching a closed display.
  joystick = {}, indicator = {}, gameMenuUI = {}, gamePVPMenuUI = {}, chatSceneUI = {}, systemMessageUI = {},
  warningUI = {}, notiAlertUI = {};
  IsInited = false;
}

void MainMenuControl::ShowMainMenu() {
  if (gameMenuUI) gameMenuUI->ShowMenu();
}
void MainMenuControl::HideMainMenu() {
  if (gameMenuUI) gameMenuUI->HideMenu();
}
void MainMenuControl::ShowChatScene() {
  if (chatSceneUI) chatSceneUI->Show();
}
void MainMenuControl::HideChatScene() {
  if (chatSceneUI) chatSceneUI->Hide();
}
