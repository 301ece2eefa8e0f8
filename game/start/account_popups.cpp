/*
 * Lets the player pick an account to sign in with, sign out, or tie a guest's play to a real
 * account. The buttons only pass a type to AuthControl, and what follows from signing in is
 * handled by whoever listens to its state. Linking is the exception: its answer comes back here,
 * behind a curtain that stays up until then.
 */
#include "game/start/account_popups.h"

#include "game/progress/talk/tutorial_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"

void AccountPopup::SetData() {
  const bool isKnown = AuthControl::Provider() != REGIST_TYPE::NONE;
  login->SetActive(!isKnown);
  logout->SetActive(isKnown);
}
void AccountPopup::OnClickLogOut() {
  // Any other provider signs out at once; only a guest is asked first, and signs out only on
  // agreeing.
  if (AuthControl::Provider() != REGIST_TYPE::ASSOCIATE) return AuthControl::Signout();
  MUIManager::ShowConfirm(MLocaleManager::Get("GEUST_LOGOUT_WARRING"), &AuthControl::Signout, {});  // gone for good
}
void AccountPopup::OnClickClose() {
  if (AuthControl::state.Current() == AuthControl::STATE::PROCESSING) AuthControl::Signout();  // in a browser, say
  Close();
}
void AccountPopup::OnClickApple() { AuthControl::RegistUser(REGIST_TYPE::APPLE); }
void AccountPopup::OnClickGoogle() { AuthControl::RegistUser(REGIST_TYPE::GOOGLE); }
void AccountPopup::OnClickGuest() { AuthControl::RegistUser(REGIST_TYPE::ASSOCIATE); }

// ---------------------------------------------------------------- a guest gets an account

void AccountLinkPopup::SetData(Callback<> onAccountLickedHandler) {
  _onAccountLickedHandler = std::move(onAccountLickedHandler);
}
void AccountLinkPopup::OnClickApple() { Link(REGIST_TYPE::APPLE); }
void AccountLinkPopup::OnClickGoogle() { Link(REGIST_TYPE::GOOGLE); }

void AccountLinkPopup::Link(REGIST_TYPE type) {
  // The curtain goes up before the request, so that an answer given at once still finds one to
  // take down.
  TutorialControl::ShowCurtain();
  AuthControl::Link(type, {this, &AccountLinkPopup::OnLinkCompleteHandler});
}

void AccountLinkPopup::OnLinkCompleteHandler(bool, const std::string& msg) {
  TutorialControl::HideCurtain();
  // The flag is not looked at: success and failure take the same path, and the message key
  // decides. Without a text for that key the popup stays open and keeps its handler for the next
  // call.
  const auto text = MLocaleManager::GetOrNull(msg);
  if (!text) return;  // the service's own words; the text for players follows
  const std::string why = std::exchange(AuthControl::Failure, {});
  Close();  // both have the same title
  // A stored failure text wins over the general one. Taking the handler out of the field means it
  // is handed on only once.
  MUIManager::ShowAlert(MLocaleManager::Get("ACCOUNT_LINK"), why.empty() ? *text : why,
                        std::exchange(_onAccountLickedHandler, {}));
}
