/*
 * Lists the users whose presence the player watches: WatchPopup draws one WatchCell for each key
 * in SettingControl::WatchData, and both redraw through Refresh when the data they registered for
 * changes.
 */
#include "game/social/chat/watch_popup.h"

#include "game/social/chat/setting_control.h"
#include "game/ui/popups/confirm_popups.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/widgets/cells.h"

void WatchPopup::SetData() {
  RegistRefreshableData(SettingControl::WatchData);
  Refresh();
}
void WatchPopup::Refresh() {
  const auto& watched = SettingControl::WatchData->watch;
  tf_count->text = NumberText(watched.size()) + "/" + NumberText(SettingControl::WATCH_MAX);
  FillList<WatchCell>(container, watched.Keys());
}
void WatchPopup::OnClickAdd() { ConfirmTextPopup::Create("", 1, &SettingControl::AddWatchWithName, {}); }

void WatchCell::SetData(const std::string& id) {
  _id = id;
  _userInfoData = UserControl::GetUserInfoData(id);
  if (_userInfoData) RegistRefreshableData(_userInfoData);
  Refresh();
}
void WatchCell::Refresh() {
  // Until the user's record is set, neither light shows and the name stays blank, so an unknown
  // user doesn't pass for an offline one.
  const bool isKnown = _userInfoData && _userInfoData->IsSet(), isOn = isKnown && _userInfoData->state == "ON";
  onlineGO->SetActive(isOn);
  offlineGO->SetActive(isKnown && !isOn);
  tf_name->text = isKnown ? _userInfoData->name : "";
}
void WatchCell::OnClickRemove() { SettingControl::RemoveWatch(_id); }
