/*
 * Makes the displays that lie over the whole game, keeps a lease on those that others ask for, and
 * passes requests on to them. Init and Dispose belong together, with IsInited between them. The
 * other methods may be called before Init or after Dispose: they check their lease and then do
 * nothing, though the messages of AvoidAuto and EndAuto don't depend on it.
 */
#include "game/display/main_menu_control.h"

#include "game/display/game_pvp_menu_ui.h"
#include "game/display/joystick_ui.h"
#include "game/display/warning_ui.h"
#include "game/progress/quest/quest_alarm_ui.h"
#include "game/social/chat/chat_control.h"
#include "game/social/chat/chat_scene_ui.h"
#include "game/social/people/user_profile_ui.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/ui/notices/noti_alert_ui.h"
#include "game/world/needs.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

constinit Lease<JoystickUI> MainMenuControl::joystick;
constinit Lease<IndicatorUI> MainMenuControl::indicator;
constinit Lease<GameMenuUI> MainMenuControl::gameMenuUI;
constinit Lease<MUIItem> MainMenuControl::gamePVPMenuUI, MainMenuControl::chatSceneUI;
constinit Lease<LogMessageUI> MainMenuControl::systemMessageUI;
constinit Lease<WarningUI> MainMenuControl::warningUI;
constinit Lease<NotiAlertUI> MainMenuControl::notiAlertUI;
bool MainMenuControl::IsInited = false;

namespace {

// LockNeeds in the library is given a function to call, so it can ask for the step of the tutorial
// without knowing the game's WorldNeeds.
void FillNeeds() {
  LockNeeds::tutorialStep = [] { return WorldNeeds::tutorialStep(); };
}

}

void MainMenuControl::Init() {
  // A second call would make every display twice and add the chat receiver again.
  if (IsInited) return;
  FillNeeds();
  joystick = MUIManager::Spawn<JoystickUI>(MUIManager::Instance()->UIAbsoluteSafeAreaTrans->object);
  indicator = IndicatorUI::Create();
  gameMenuUI = GameMenuUI::Create();
  gamePVPMenuUI = GamePVPMenuUI::Create();
  notiAlertUI = NotiAlertUI::Create();
  UserProfileUI::Create();
  QuestAlarmUI::Create();
  chatSceneUI = ChatSceneUI::Create();  // covers what was made before it
  systemMessageUI = LogMessageUI::Create();
  ChatControl::ChatReceiver.Add(&LogMessageUI::ReciveChatMessage);
  warningUI = WarningUI::Create();
  IsInited = true;
}
void MainMenuControl::Dispose() {
  // Taken off before the displays go, so that no chat message is handed to a log that is closing.
  ChatControl::ChatReceiver.Remove(&LogMessageUI::ReciveChatMessage);
  // The joystick was spawned straight into the safe area and not through AddAbsoluteUI, so it is
  // disposed of by itself.
  if (joystick) joystick->Dispose();
  MUIManager::CloseAllAbsoluteUIContainer();
  joystick = {};
  indicator = {};
  gameMenuUI = {};
  gamePVPMenuUI = {};
  chatSceneUI = {};
  systemMessageUI = {};
  warningUI = {};
  notiAlertUI = {};
  // Allows the next Init to build everything anew.
  IsInited = false;
}

void MainMenuControl::ShowMainMenu() {
  if (gameMenuUI) gameMenuUI->ShowMenu();
}
// Leaves with its clip, whereas HideMenu would take it away at once.
void MainMenuControl::HideMainMenu() {
  if (gameMenuUI) gameMenuUI->Leave();
}
void MainMenuControl::ShowChatScene() {
  if (chatSceneUI) chatSceneUI->Show();
}
void MainMenuControl::HideChatScene() {
  if (chatSceneUI) chatSceneUI->Hide();
}

// Only stores the text's key in the action buttons; fighting itself isn't touched here.
void MainMenuControl::PauseAuto(const std::string& why) {
  if (gameMenuUI) gameMenuUI->gameActionUI->pause = why;
}
void MainMenuControl::AvoidAuto(const std::string& foe) {
  // The foe comes as a text's key, too, and is translated before it goes into the sentence.
  DisappearAlertUI::Create(Format(MLocaleManager::Get("AUTO_AVOIDS"), MLocaleManager::Get(foe)));
}
void MainMenuControl::EndAuto(const std::string& why) {
  // Turns off only what is shown, as SetAuto doesn't ask the server. An empty reason ends it
  // without an alert.
  if (gameMenuUI) gameMenuUI->gameActionUI->SetAuto(false);
  if (!why.empty()) MUIManager::ShowAlert(MLocaleManager::Get("AUTO"), MLocaleManager::Get(why));
}
