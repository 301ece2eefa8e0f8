// The full menu: a cell for each feature of the game.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Text;
}

class MenuPopup : public MUIItem {
 public:
  Ref<M::Text> tf_userID;
  void SetData(), OnClickMenuItem(const std::string& menu), OnClickUserID();
  void OnBack() override;
  void RefreshLocale() override { SetData(); }
  FIELDS(MenuPopup, MUIItem, tf_userID)
  METHODS(MenuPopup, OnClickMenuItem, OnClickUserID)
};
