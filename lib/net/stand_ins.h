// Stand-ins for controls of other folders that are not built yet. Whoever builds one calls it where these are called
// and takes its line out; the file goes with the last one.
#pragma once
#include "engine/base/task.h"
#include "lib/core/invoke_control.h"

namespace M {

struct StandIns {
  using Json = boost::json::value;
  std::function<void(const Json& call, std::string_view session)> invoke =
      [](const Json& call, std::string_view session) { InvokeControl::Invoke(call, session); };
  // MUIManager; DisappearAlertUI::Create; the loading indicator after 0.25 s, with a dim
  std::function<void(std::string title, std::string text, Callback<> done)> showAlert = [](auto, auto, auto) {};
  std::function<void(std::string text)> showToast = [](auto) {};
  std::function<void()> showLoading = [] {}, hideLoading = [] {};
  // ApplicationManager: Restart, Quit; quitting or restarting
  std::function<void()> restart = [] {}, quit = [] {};
  std::function<bool()> isLeaving = [] { return false; };
  // UserControl, AuthControl; its state LOGED_IN or ERROR; AssetDataControl
  std::function<std::string()> userID = [] { return ""; }, token = userID;
  std::function<void(bool)> loggedIn = [](auto) {};
  std::function<int()> dataVersion = [] { return 0; };
  // FirebaseControl.RefreshFCMToken, cleared once it was sent
  std::function<std::string()> pushToken = [] { return ""; };
  std::function<void()> pushTokenSent = [] {};
};
StandIns& TheStandIns();

}
