// With which account the player comes in, and how a guest gets one.
#pragma once
#include "game/game.h"
#include "lib/account/auth_control.h"
#include "lib/ui/mui_item.h"

struct AccountPopup : MUIItem {
  // SetData shows either login or logout, never both.
  Ref<Object> login, logout, google, apple;
  void SetData();
  void OnClickLogOut(), OnClickApple(), OnClickGoogle(), OnClickGuest(), OnClickClose();
  // The back key must not just close: OnClickClose also breaks off a sign-in that is still
  // running.
  void OnBack() override { OnClickClose(); }
  FIELDS(AccountPopup, MUIItem, login, logout, google, apple)
  METHODS(AccountPopup, OnClickLogOut, OnClickApple, OnClickGoogle, OnClickGuest, OnClickClose)
};

struct AccountLinkPopup : MUIItem {
  Ref<Object> google, apple;
  void SetData(Callback<> onAccountLickedHandler);
  void OnClickApple(), OnClickGoogle();
  FIELDS(AccountLinkPopup, MUIItem, google, apple)
  METHODS(AccountLinkPopup, OnClickApple, OnClickGoogle)

 private:
  void Link(REGIST_TYPE), OnLinkCompleteHandler(bool success, const std::string& msg);
  // Kept while the link is under way, then passed to the alert that tells the outcome.
  Callback<> _onAccountLickedHandler;
};
