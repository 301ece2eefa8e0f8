/*
 * Switches push messages on or off: the token is stored locally first, then sent, and the former
 * one is put back if the request fails.
 */
#include "game/social/setting_control.h"

#include "engine/app/phone.h"
#include "lib/account/firebase_control.h"

bool SettingControl::IsFCM() { return FirebaseControl::FCMToken().has_value(); }

Task<> SettingControl::SetFCMToken(bool isSet, Callback<> done) {
  const auto before = FirebaseControl::FCMToken();
  std::optional<std::string> token;
  if (isSet) {
    try {
      token = co_await Phone::It()->PushToken();
    } catch (const std::exception&) { LogCaught("SettingControl.SetFCMToken"); }
    // Without a token nothing is stored or sent, but done still runs so that the caller can go on.
    if (!token || token->empty()) co_return done();
  }
  FirebaseControl::SetFCMToken(token);
  auto request = Make<JSOCRequest>("Game", "SetFCM", true);
  token ? request->AddParam(*token) : request->AddParam(std::optional<std::string>());
  request->Send([before, done](JSONResponse& response) {
    if (!response.IsSuccess()) FirebaseControl::SetFCMToken(before);
    done();
  });
}
