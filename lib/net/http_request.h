// A request to the game host over HTTP, for what must work before or without the socket.
#pragma once
#include "engine/base/task.h"
#include "lib/core/state.h"
#include "lib/net/answer.h"

namespace M {

class InvokeData;
struct Request;

struct HeaderData {  // sent with every request: "id", "session", "asset"
  static Dict<std::string, std::string> headers;
  static void SetData(const std::string& key, const std::string& value) { headers[key] = value; }
  static void RemoveData(const std::string& key) { headers.Remove(key); }
};

// co_await Make<JSONRequest>("Game", "GetTimestamp", true)->Send();
class JSONRequest : public Counted, public MState<MStateCommon> {
 public:
  using Headers = Dict<std::string, std::string>;
  static bool GlobalEncrypt;
  JSONRequest(std::string_view className, std::string_view methodName, bool isShowLoadingUI);
  JSONRequest(const InvokeData&, bool isShowLoadingUI);  // its key is the address: Game/GetTimestamp

  Ptr<JSONRequest> SetShowLoadingUI(bool show) {
    isShowLoadingUI = show;
    return this;
  }
  Ptr<JSONRequest> SetEncrypt(bool encrypt) {
    isEncrypt = encrypt;
    return this;
  }
  Ptr<JSONRequest> SetHeader(Headers headers) {  // in place of the shared
    header = std::move(headers);
    return this;
  }
  Ptr<JSONRequest> SetTimeout(float seconds) {
    timeOut = seconds;
    return this;
  }
  Ptr<JSONRequest> SetResponse(Callback<JSONResponse&> callback) {
    responseEvent.Add(std::move(callback));
    return this;
  }
  Ptr<JSONRequest> AddParam(const char* value) { return AddParam(std::string(value)); }
  template <class T> Ptr<JSONRequest> AddParam(const T& value) {
    Add(&value, TypeOf<T>());
    return this;
  }

  // While it runs, another Send waits for the same answer. A lost connection alerts, and nobody is called.
  Task<> Send(Callback<JSONResponse&> callback = {});
  void Clear();  // aborts
  const Ptr<JSONResponse>& response() const { return answer; }
  bool isAutoInvoke = true;  // the answer's calls and records are applied first

 private:
  void Add(const void* value, const Type&);
  Request ToRequest() const;
  Task<> SendStart(Cancel);
  std::string path;
  List<std::string> args;  // as JSON
  std::optional<Headers> header;
  Listeners<JSONResponse&> responseEvent;
  Ptr<JSONResponse> answer = Make<JSONResponse>();
  float timeOut;
  bool isShowLoadingUI, isEncrypt = GlobalEncrypt;
  Cancel run;
  Task<> running;
};

}
