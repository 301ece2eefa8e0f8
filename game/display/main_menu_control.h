// What lies over the world as long as the player is in: the stick, the head-up display, the feed.
#pragma once
#include "game/display/game_menu_ui.h"
#include "game/display/indicators/indicator_ui.h"

class JoystickUI;
class LogMessageUI;
class NotiAlertUI;
struct WarningUI;

struct MainMenuControl {
  static Lease<JoystickUI> joystick;
  static Lease<IndicatorUI> indicator;
  static Lease<GameMenuUI> gameMenuUI;
  static Lease<MUIItem> gamePVPMenuUI, chatSceneUI;
  static Lease<LogMessageUI> systemMessageUI;
  static Lease<WarningUI> warningUI;
  static Lease<NotiAlertUI> notiAlertUI;
  static bool IsInited;
  static void Init(), Dispose();
  static void ShowMainMenu(), HideMainMenu(), ShowChatScene(), HideChatScene();
  // The server's word on how "Auto" fares.
  static void PauseAuto(const std::string& why);  // a text's key; empty: he fights
  static void EndAuto(const std::string& why);    // empty: one sees why
  static void AvoidAuto(const std::string& foe);  // who has felled him
  METHODS(MainMenuControl, ShowMainMenu, HideMainMenu, ShowChatScene, PauseAuto, EndAuto, AvoidAuto)
};
