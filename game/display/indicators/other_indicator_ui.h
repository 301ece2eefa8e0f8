// Whose island this is, with its owner's level and points.
#pragma once
#include "game/game.h"
#include "lib/account/user_control.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Text;
}

class OtherIndicatorUI : public MUIItem {
 public:
  Ref<M::Text> tf_name, tf_point;
  // Set by SetData and used for the popup behind the profile button.
  std::string userID;
  void SetData(const std::string& userID), Refresh(), OnClickProfile();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void RefreshLocale() override { Refresh(); }
  void OnRecycle() override;
  FIELDS(OtherIndicatorUI, MUIItem, tf_name, tf_point)
  METHODS(OtherIndicatorUI, OnClickProfile)

 private:
  void ShowPoint(const std::string&, const int& point);
  // Empty after recycling; Refresh then leaves the title alone.
  Ptr<UserInfoData> userProfileData;
  // Kept so that listening can be ended when the owner changes or the item is recycled.
  Ptr<DBStruct<int>> DBSPoint;
};
