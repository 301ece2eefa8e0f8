// Asks the maker's platform server for functions by name: one request a second, one answer a second, in order.
#pragma once
#include "engine/base/task.h"

namespace M {

class TarnHttpsObject {
 public:
  using ResponseDelegate = Callback<int, const std::optional<std::string>&>;  // id and answer; none: see getError
  struct HttpRequestError {
    int reqStatusCode;
    std::string msg;
  };
  static float requestTermTime;  // seconds between two of them

  static void Configure();  // as the settings say
  // An empty address: nothing is sent, and every request fails.
  static void setHollinService(const std::string& reqUrl, const std::string& serviceName, const std::string& hollinKey);
  static void setCheckApply(bool flag);  // tell the platform and the version with every request
  static int addRequest(const std::string& functionName, const std::string& reqPlainData, ResponseDelegate);  // its id
  static std::optional<HttpRequestError> getError(int id);                                                    // once
  static void Dispose();

 private:
  struct RequestInfo {
    int id;
    std::string function, reqData;
    ResponseDelegate resDelegate;
    std::optional<std::string> resData;
  };
  static Task<> Post(Cancel), Deliver(Cancel);
  static Task<std::string> Ask(RequestInfo);
  static List<RequestInfo> requests, responses;
};

}
