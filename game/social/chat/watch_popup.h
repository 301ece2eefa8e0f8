// Whose presence I want to see.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/account/user_control.h"
#include "lib/ui/mui_item.h"

// The popup follows the watch list and each cell follows its own user's record. Changes reach both
// through RefreshableDataHandler, which simply redraws.
struct WatchPopup : MUIItem {
  Ref<Text> tf_count;
  Ref<Object> container;
  void SetData(), OnClickAdd();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(WatchPopup, MUIItem, tf_count, container)
  METHODS(WatchPopup, OnClickAdd)

 private:
  void Refresh();
};

struct WatchCell : MUIItem {
  Ref<Object> onlineGO, offlineGO;
  Ref<Text> tf_name;
  void SetData(const std::string& id), OnClickRemove();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(WatchCell, MUIItem, onlineGO, offlineGO, tf_name)
  METHODS(WatchCell, OnClickRemove)

 private:
  void Refresh();
  std::string _id;
  // May be none, or there but not yet set; Refresh checks for both before it reads a name or
  // state.
  Ptr<UserInfoData> _userInfoData;
};
