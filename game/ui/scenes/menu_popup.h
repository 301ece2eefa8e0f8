// The full menu: a cell for each feature of the game.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

namespace M {
struct MAlarmUI;
struct MButton;
struct Text;
}

class MenuPopup : public MUIItem {
 public:
  Ref<M::Text> tf_userID;
  static std::string Announce(int before, int level);  // names what has opened meanwhile, and marks it as new
  void SetData(), OnClickMenuItem(const std::string& menu), OnClickUserID();
  void OnBack() override;
  void RefreshLocale() override { SetData(); }
  FIELDS(MenuPopup, MUIItem, tf_userID)
  METHODS(MenuPopup, OnClickMenuItem, OnClickUserID)
};

struct MenuSign : Component {  // of a page that a level opens: pale until then, and new until it is touched
  Ref<MButton> button;
  Ref<Object> lockGO;
  Ref<MAlarmUI> news;
  void Created() override;
  void Lock() { Show(false); }
  void Unlock() { Show(true); }
  FIELDS(MenuSign, Component, button, lockGO, news)
  METHODS(MenuSign, Lock, Unlock)

 private:
  void Show(bool isOpen), OnClick();
};

struct MenuKey : Component {  // what leads to the menu has dots for open pages alone
  void Created() override, Destroyed() override;
  void Activated() override { Refresh(); }
  FIELDS(MenuKey, Component)

 private:
  void Refresh();
};
