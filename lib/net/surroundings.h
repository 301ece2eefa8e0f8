// What messages with the server ask of the rest of the application. Tests bring their own.
#pragma once
#include "engine/base/task.h"

namespace M {

struct Surroundings {
  using Json = boost::json::value;
  std::function<void(const Json& call, std::string_view session)> invoke = [](auto&, auto) {};  // by the server
  std::function<void(std::string title, std::string text, Callback<> done)> showAlert = [](auto, auto, auto) {};
  std::function<void(std::string text)> showToast = [](auto) {};
  std::function<void()> showLoading = [] {}, hideLoading = [] {};
  std::function<void()> restart = [] {}, quit = [] {};
  std::function<bool()> isLeaving = [] { return false; };  // quitting or restarting: a lost connection is no news
  bool (*isAway)() = [] { return false; };                 // in the background, where no pings are expected
  std::function<std::string()> userID = [] { return ""; }, token = userID;
  std::function<void(bool)> loggedIn = [](auto) {};
  std::function<int()> dataVersion = [] { return 0; };
  std::function<std::string()> pushToken = [] { return ""; };  // empty: nothing new
  std::function<void()> pushTokenSent = [] {};
};
Surroundings& TheSurroundings();

}
