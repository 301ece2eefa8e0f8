#include "lib/net/surroundings.h"

#include "lib/account/auth_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/assets/downloads/asset_data_control.h"
#include "lib/core/invoke_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace M {

namespace {

constexpr float loadingDelay = 0.25f;

Surroundings TheApplication() {
  return {.invoke = [](auto& call, auto session) { InvokeControl::Invoke(call, session); },
          .showAlert =
              [](auto title, auto text, auto done) {
                MUIManager::CloseCurtain(0);  // a scene's: nobody would lift it any more
                MUIManager::ShowAlert(title, text, done);
              },
          .showToast = [](auto text) { DisappearAlertUI::Create(text, "SAY_NOT"); },
          .showLoading = [] { MUIManager::showLoading(loadingDelay, true); },
          .hideLoading = [] { MUIManager::hideLoading(); },
          .restart = &ApplicationManager::Restart,
          .quit = &ApplicationManager::Quit,
          .isLeaving =
              [] {
                return ApplicationManager::IsQuiting() ||
                       ApplicationManager::state.Current() == APPLICATION_STATE::RESTART;
              },
          .isAway = &ApplicationManager::IsAway,
          .userID = [] { return UserControl::userID(); },
          .token = [] { return AuthControl::FirebaseToken; },
          .loggedIn =
              [](bool isIn) {
                AuthControl::state.SetState(isIn ? AuthControl::STATE::LOGED_IN : AuthControl::STATE::ERROR);
              },
          .dataVersion = [] { return AssetDataControl::menifest.version; },  // loaded: a full device keeps none
          .pushToken = [] { return FirebaseControl::RefreshFCMToken; },
          .pushTokenSent = [] { FirebaseControl::RefreshFCMToken.clear(); }};
}

}

Surroundings& TheSurroundings() {
  static Surroundings& all = *new Surroundings(TheApplication());
  return all;
}

}
