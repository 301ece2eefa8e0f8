// Stand-ins for controls of other folders that are not built yet. Whoever builds one calls it where these are called
// and takes its line out; the file goes with the last one.
#pragma once
#include "engine/base/task.h"

namespace M {

struct StandIns {
  using Json = boost::json::value;
  std::function<void(const Json& call, std::string_view session)> invoke;  // InvokeControl::Invoke
  std::function<void(int64_t)> setTimestamp;                               // TimeControl
  std::function<Task<bool>()> getTimestamp;                                // TimeControl: in sync afterwards
  std::function<void(std::string title, std::string text, Callback<> done)> showAlert;  // MUIManager
  std::function<void(std::string text)> showToast;                                      // DisappearAlertUI::Create
  std::function<void()> showLoading, hideLoading;  // MUIManager, 0.25 s, with a dim
  std::function<void()> restart, quit;             // ApplicationManager
  std::function<bool()> isLeaving;                 // ApplicationManager: quitting or restarting
  std::function<std::string()> userID, token, pushToken,
      serverID;                         // UserControl, AuthControl, FirebaseControl, GameControl
  std::function<void()> pushTokenSent;  // FirebaseControl
  std::function<void(bool)> loggedIn;   // AuthControl.state: LOGED_IN or ERROR
  std::function<int()> dataVersion;     // AssetDataControl
};
StandIns& TheStandIns();

}
