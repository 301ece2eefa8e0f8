#include "game/ui/classes.h"

#include "game/battle/game_action_ui.h"
#include "game/ui/confirm_popups.h"
#include "game/ui/gauges.h"
#include "game/ui/hud/exp_gauge_ui.h"
#include "game/ui/hud/game_menu_ui.h"
#include "game/ui/hud/indicator_ui.h"
#include "game/ui/hud/log_message_ui.h"
#include "game/ui/hud/noti_alert_ui.h"
#include "game/ui/hud/other_indicator_ui.h"
#include "game/ui/hud/side_menu_ui.h"
#include "game/ui/hud/top_alarm_cell.h"
#include "game/ui/hud/warning_ui.h"
#include "game/ui/info_popups.h"
#include "game/ui/language_popup.h"
#include "game/ui/marks.h"
#include "game/ui/menu_popup.h"
#include "game/ui/notice_popup.h"
#include "game/ui/progress_title.h"
#include "game/ui/setting_ui.h"
#include "game/ui/spot_reel.h"
#include "game/ui/tabs.h"
#include "game/world/places/sub_scene_control.h"

namespace {

SubSceneControl::Screens BuildSettings() {
  SettingUI::MainUI = MUIManager::AddUI<SettingUI>();
  return {SettingUI::MainUI};
}
SubSceneControl::Screens BuildMenu() {
  auto menu = MUIManager::AddAbsoluteUI<MenuPopup>();
  if (menu) menu->SetData();
  return {menu};
}

}

void RegisterGameScreens() {
  Register<ConfirmTextPopup, ConfirmUsePopup>();
  Register<DesPopup, InfoPopupUI, SimpleAlert, OptionInfoItem, OptionInfoPopup, WherePopup>();
  Register<GameMenuUI, GameActionUI, MyCharacterProfileUI, WarningUI, IndicatorUI>();
  Register<SettingUI, SettingGameUI, Switch, LanguagePopup, LanguageCell, CouponUI>();
  Register<GaugeUI, ValueGage, CircleGauge, EXPGaugeUI, OtherIndicatorUI, HeaderWhiteUI, ContainerHeaderUI>();
  Register<NoticePopup, NoticeCell, NotiAlertUI, TopAlarmCell, ProgressTitleUI, MenuPopup>();
  Register<GameSideMenuUI, GameSideMenuItemUI, LogMessageUI, LogMessageItemUI>();
  Register<TabUI, TabItemUI, Stepper, StepperItem, SlotScrollerUI>();
  Register<LongPressUI, LinkBezierLine, ColorButtonUI, ImageItemUI>();
  SubSceneControl::Register(SCENE_MODE::SETTING, &BuildSettings);
  SubSceneControl::Register(SCENE_MODE::SUB_MENU, &BuildMenu);
}
