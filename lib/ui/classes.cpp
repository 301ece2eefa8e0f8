/*
 * Names the component types of the screens, popups and widgets to the engine in a single function.
 * Nothing here registers itself, so a new component has to be added to one of the lists, and its
 * header to the includes above, for this function to cover it.
 */
#include "lib/ui/classes.h"

#include "engine/ui/draw.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/covers.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/billboards.h"
#include "lib/ui/widgets/buttons.h"
#include "lib/ui/widgets/drag_items.h"
#include "lib/ui/widgets/flow_text.h"
#include "lib/ui/widgets/inputs.h"
#include "lib/ui/widgets/picking.h"
#include "lib/ui/widgets/prize_wheel.h"
#include "lib/ui/widgets/safe_area.h"
#include "lib/ui/widgets/scrolling.h"
#include "lib/ui/widgets/tooltips.h"
#include "lib/ui/widgets/tree_view.h"

namespace M {

// Only types that live on objects belong here: MAlarmUI is listed, while AlarmControl from the
// same header is not, since it has only static members.
void RegisterScreens() {
  Register<MUIManager, MUIItem, MBillboardItem, SafeArea, MLocaleConnect>();
  Register<MAlert, MConfirm, ConfirmConditionPopup, MGivesWay, DisappearAlertUI, MLoading, LoadingSceneUI>();
  Register<MButton, MLongPress, MDrag, GroupToggleButton, GroupToggleContainer, ContentsLocker>();
  Register<MSlider, FocusInputField, ClickEffecter, MAlarmUI>();
  Register<WheelView, WheelLabel, DeterministicWheel, MGuideSource, MGuide, MGuideDrag>();
  Register<MScrollRectTween, MScrollDataLoader, MSnug, MFilled, ScrollConflictManager, ScrollBG, MTreeView,
           MEventBlocker>();
  Register<MDragItem, MDragAnchorItem, MPositionSync, MDragItemInfo, MTooltipUI, MFlowText>();
}

}
