// What the player asks of the game server: a class and a method with arguments, sent over the socket.
//   Ask("Item.Equip", id, slot)->Send({use, &EquipUI::OnEquip});  // by its address in the server's table
// A refusal at the level WARNING shows a toast and reaches the caller; a worse one alerts and ends the session.
#pragma once
#include "lib/core/state.h"
#include "lib/net/event_bus.h"

namespace M {

class JSOCRequest : public Counted, public MState<MStateCommon> {
 public:
  JSOCRequest(std::string className, std::string methodName, bool isShowLoadingUI = false);
  ~JSOCRequest() override;

  Ptr<JSOCRequest> SetRequestType(BridgeEventType type) {
    requestType = type;
    return this;
  }
  Ptr<JSOCRequest> SetShowLoadingUI(bool show) {
    isShowLoadingUI = show;
    return this;
  }
  Ptr<JSOCRequest> SetAddress(std::string to) {
    address = std::move(to);
    return this;
  }
  Ptr<JSOCRequest> SetReply(std::string to) {
    reply = std::move(to);
    return this;
  }
  Ptr<JSOCRequest> SetResponse(Callback<JSONResponse&> callback) {
    responseEvent = std::move(callback);
    return this;
  }
  Ptr<JSOCRequest> SetAutoInvoke(bool invoke) {  // off: the callback calls Invoke
    isAutoInvoke = invoke;
    return this;
  }
  Ptr<JSOCRequest> AddParam(const char* value) { return AddParam(std::string(value)); }
  template <class T> Ptr<JSOCRequest> AddParam(const T& value) {
    Add(&value, TypeOf<T>());
    return this;
  }

  // Without callback and indicator it is sent and forgotten. Nothing happens while it waits for an answer.
  void Send(Callback<JSONResponse&> callback) {
    SetResponse(std::move(callback));
    Send();
  }
  void Send();
  void Clear();
  const Ptr<JSONResponse>& Response() const { return response; }

 private:
  void Add(const void* value, const Type&);
  void OnAnswer(JSONResponse&);
  const std::string name;  // "Item.Equip"
  std::unique_ptr<struct Arguments> args;
  std::string address, reply;
  Callback<JSONResponse&> responseEvent;
  Ptr<JSONResponse> response;
  BridgeEventType requestType = BridgeEventType::COM;
  bool isShowLoadingUI, isLoadingShown = false, isAutoInvoke = true;
};

// Shows the loading indicator; ->SetShowLoadingUI(false) doesn't. One question an address at a time: another one is
// never sent while the first waits for its answer. Who has several asks the next one when the answer has come.
template <class... A> Ptr<JSOCRequest> Ask(const std::string& address, const A&... arguments) {
  const size_t point = address.find('.');
  auto request = Make<JSOCRequest>(address.substr(0, point), address.substr(point + 1), true);
  (request->AddParam(arguments), ...);
  return request;
}

}
