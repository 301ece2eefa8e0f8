#include "game/ui/classes.h"

#include "game/ui/confirm_popups.h"
#include "game/ui/info_popups.h"

void RegisterGameScreens() {
  Register<ConfirmTextPopup, ConfirmUsePopup>();
  Register<DesPopup, InfoPopupUI, SimpleAlert, OptionInfoItem, OptionInfoPopup, WherePopup>();
}
