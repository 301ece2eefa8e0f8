/*
 * Shows the name, level and points of the owner of the island being visited. SetData starts two
 * sources: the profile, whose changes lead to Refresh, and a stored number of points with its own
 * listener. The item is used again from a pool, so both are let go in OnRecycle.
 */
#include "game/display/indicators/other_indicator_ui.h"

#include "engine/ui/draw.h"
#include "game/hero/character_popups.h"
#include "lib/account/firebase_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/ui/popups.h"

namespace {
void Welcome(UserInfoData& owner) {
  DisappearAlertUI::Create(Format(MLocaleManager::Get("ISLAND_WELCOME_MESSAGE"), owner.name));
}
}

void OtherIndicatorUI::SetData(const std::string& id) {
  userID = id;
  // The points of the owner before must not stand there until the new ones arrive.
  tf_point->text.clear();
  userProfileData = UserControl::GetUserInfoData(id, &Welcome);
  RegistRefreshableData(userProfileData);
  // SetData may come twice without a recycling between, and the old listener would go on writing
  // another owner's points.
  if (DBSPoint) DBSPoint->Dispose();
  DBSPoint = Make<DBStruct<int>>(id + "/point", FirebaseControl::run);
  DBSPoint->AddValueChangeListener({this, &OtherIndicatorUI::ShowPoint});
  Refresh();
}
void OtherIndicatorUI::ShowPoint(const std::string&, const int& point) { tf_point->text = std::to_string(point); }
void OtherIndicatorUI::Refresh() {
  // The title is built only when there is a profile, since a change of language can call this
  // without one.
  if (userProfileData)
    tf_name->text = "Lv." + std::to_string(userProfileData->level) +
                    Format(MLocaleManager::Get("OTHER_ISLNAD_TITLE"), userProfileData->name);
}
void OtherIndicatorUI::OnClickProfile() { CharacterPopupUI::Create(userID); }
void OtherIndicatorUI::OnRecycle() {
  MUIItem::OnRecycle();
  // The member is emptied first, so a later SetData can't dispose of the same points again.
  if (auto points = std::exchange(DBSPoint, {})) points->Dispose();
  userProfileData = {};
}
