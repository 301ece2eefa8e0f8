/*
 * Makes the classes of the common screens known by type and hooks the sub menu into the scene
 * control. RegisterGameScreens has to run before a template that names one of these classes is
 * built. The menu itself is not made then: only its builder is stored under its mode, and
 * BuildMenu runs when the scene control calls for it.
 */
#include "game/ui/classes.h"

#include "game/ui/notices/log_message_ui.h"
#include "game/ui/notices/noti_alert_ui.h"
#include "game/ui/notices/notice_popup.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "game/ui/popups/confirm_popups.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/scenes/game_sub_menu_ui.h"
#include "game/ui/scenes/menu_popup.h"
#include "game/ui/scenes/side_menu_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/settings/language_popup.h"
#include "game/ui/settings/setting_ui.h"
#include "game/ui/widgets/gauges.h"
#include "game/ui/widgets/marks.h"
#include "game/ui/widgets/progress_title.h"
#include "game/ui/widgets/shore.h"
#include "game/ui/widgets/spot_reel.h"
#include "game/ui/widgets/tabs.h"

namespace {

SubSceneControl::Screens BuildMenu() {
  auto menu = MUIManager::AddAbsoluteUI<MenuPopup>();
  if (menu) menu->SetData();
  // The list has one entry even if the menu could not be made; that entry is then an empty lease.
  return {menu};
}

}

void RegisterGameScreens() {
  Register<SubSceneControl>();
  Register<ConfirmTextPopup, ConfirmUsePopup>();
  Register<DesPopup, InfoPopupUI, SimpleAlert, OptionInfoItem, OptionInfoPopup, WherePopup>();
  Register<SettingGameUI, Switch, LanguagePopup, LanguageCell, CouponUI>();
  Register<GaugeUI, ValueGage, CircleGauge, HeaderWhiteUI, ContainerHeaderUI>();
  Register<NoticePopup, NoticeCell, NotiAlertUI, TopAlarmCell, ProgressTitleUI, MenuPopup, MenuSign, MenuKey,
           GameSubMenuUI>();
  Register<GameSideMenuUI, GameSideMenuItemUI, LogMessageUI, LogMessageItemUI>();
  Register<TabUI, TabItemUI, Stepper, StepperItem, SlotScrollerUI>();
  Register<LongPressUI, LinkBezierLine, IconTile, ColorButtonUI, ImageItemUI, TopBlackUI, Shore>();
  // Not the template used above but a function of SettingUI, which sees to its own registration.
  SettingUI::Register();
  // This overload ties a mode to a builder, whereas the first line of this function registered the
  // class itself.
  SubSceneControl::Register(SCENE_MODE::SUB_MENU, &BuildMenu);
  // Put off: the lambda runs when the collections are gone through, not here.
  InvokeControl::Collections.push_back([] { InvokeControl::Regist<SubSceneControl>(); });
}
