#include "game/ui/classes.h"

#include "game/ui/hud/exp_gauge_ui.h"
#include "game/ui/hud/game_menu_ui.h"
#include "game/ui/hud/indicator_ui.h"
#include "game/ui/hud/joystick_ui.h"
#include "game/ui/hud/log_message_ui.h"
#include "game/ui/hud/main_menu_control.h"
#include "game/ui/hud/noti_alert_ui.h"
#include "game/ui/hud/other_indicator_ui.h"
#include "game/ui/hud/side_menu_ui.h"
#include "game/ui/hud/top_alarm_cell.h"
#include "game/ui/hud/warning_ui.h"
#include "game/ui/popups/confirm_popups.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/popups/notice_popup.h"
#include "game/ui/scenes/game_sub_menu_ui.h"
#include "game/ui/scenes/menu_popup.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/settings/language_popup.h"
#include "game/ui/settings/setting_ui.h"
#include "game/ui/widgets/gauges.h"
#include "game/ui/widgets/marks.h"
#include "game/ui/widgets/progress_title.h"
#include "game/ui/widgets/spot_reel.h"
#include "game/ui/widgets/tabs.h"

namespace {

SubSceneControl::Screens BuildMenu() {
  auto menu = MUIManager::AddAbsoluteUI<MenuPopup>();
  if (menu) menu->SetData();
  return {menu};
}

}

void RegisterGameScreens() {
  Register<SubSceneControl>();
  Register<ConfirmTextPopup, ConfirmUsePopup>();
  Register<DesPopup, InfoPopupUI, SimpleAlert, OptionInfoItem, OptionInfoPopup, WherePopup>();
  Register<GameMenuUI, MyCharacterProfileUI, WarningUI, IndicatorUI, JoystickUI>();
  Register<SettingGameUI, Switch, LanguagePopup, LanguageCell, CouponUI>();
  Register<GaugeUI, ValueGage, CircleGauge, EXPGaugeUI, OtherIndicatorUI, HeaderWhiteUI, ContainerHeaderUI>();
  Register<NoticePopup, NoticeCell, NotiAlertUI, TopAlarmCell, ProgressTitleUI, MenuPopup, GameSubMenuUI>();
  Register<GameSideMenuUI, GameSideMenuItemUI, LogMessageUI, LogMessageItemUI>();
  Register<TabUI, TabItemUI, Stepper, StepperItem, SlotScrollerUI>();
  Register<LongPressUI, LinkBezierLine, IconTile, ColorButtonUI, ImageItemUI, TopBlackUI>();
  SettingUI::Register();
  SubSceneControl::Register(SCENE_MODE::SUB_MENU, &BuildMenu);
  InvokeControl::Collections.push_back([] {
    InvokeControl::Regist<SubSceneControl>();
    InvokeControl::Regist<MainMenuControl>();
  });
}
