#include "game/ui/classes.h"

#include "game/ui/confirm_popups.h"
#include "game/ui/game_menu_ui.h"
#include "game/ui/indicator_ui.h"
#include "game/ui/info_popups.h"
#include "game/ui/log_message_ui.h"
#include "game/ui/marks.h"
#include "game/ui/side_menu_ui.h"
#include "game/ui/spot_reel.h"
#include "game/ui/tabs.h"
#include "game/ui/warning_ui.h"

void RegisterGameScreens() {
  Register<ConfirmTextPopup, ConfirmUsePopup>();
  Register<DesPopup, InfoPopupUI, SimpleAlert, OptionInfoItem, OptionInfoPopup, WherePopup>();
  Register<GameMenuUI, MyCharacterProfileUI, WarningUI, IndicatorUI>();
  Register<GameSideMenuUI, GameSideMenuItemUI, LogMessageUI, LogMessageItemUI>();
  Register<TabUI, TabItemUI, Stepper, StepperItem, SlotScrollerUI>();
  Register<LongPressUI, LinkBezierLine, ColorButtonUI, ImageItemUI>();
}
