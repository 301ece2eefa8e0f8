// The client's end of the one connection to the game host: frames out and in, and who waits for which answer.
#pragma once
#include "engine/net/net.h"
#include "lib/core/state.h"
#include "lib/net/answer.h"
#include "lib/net/frame_codec.h"

namespace M {

ENUM(BridgeEventType, NONE = 0, PING = 1, AUTH = 2, REC = 3, COM = 4, PUB_A = 6, PUB_C = 7, DIRECT = 8, TO = 9,
     QUEUE = 10, ERROR = 20)

struct JsonMessage {
  using Json = boost::json::value;
  BridgeEventType t = BridgeEventType::NONE;  // a frame without it is ignored
  std::string a;                              // address of a request or publish; of the request that is answered
  std::optional<std::string> r;               // reply address; "": the same as the body's "t". For TO the receiver
  std::shared_ptr<const Json> b;              // body; none: left out
  std::string c;                              // channel of a PUB_C
  std::shared_ptr<const Json> h;              // headers; none: left out

  std::string ToFrame() const, ToString() const;      // ToString: for the log
  static JsonMessage Read(std::string_view frame);    // Error: no JSON object
  std::string GetHeader(std::string_view key) const;  // of a received frame; empty: no such header
  std::optional<std::string> BodyText(std::string_view key) const;
};

struct ReplyHandler : Counted {  // one pending answer
  ReplyHandler(std::string address, float timeOut, Callback<JSONResponse&> responseHandler)
      : address(std::move(address)), timeOut(timeOut), responseHandler(std::move(responseHandler)) {}
  void Handle(const JsonMessage&);
  void HandleError(std::string code, JSONResponse::ERROR_LEVEL);

  const std::string address;
  const float timeOut;  // seconds of real time
  const Callback<JSONResponse&> responseHandler;
  Callback<> onLost;         // the connection ended first: no answer will come
  bool isAutoInvoke = true;  // the answer's calls and records are applied before the handler hears of it
  std::optional<Awaiting> awaiting{std::in_place};  // until it is done
};

class Eventbus : public Counted {
 public:
  enum STATE { NONE, CONNECTING, CONNECTED, CLOSING, CLOSED };
  MState<STATE> state{NONE};

  Task<> Conect(std::string host, int port);  // once for each instance; Error: no connection
  bool IsConnected() const { return state.Current() == CONNECTED; }
  void CloseConnection();

  void Send(const JsonMessage&);                     // Error: there is no connection
  bool Send(JsonMessage, const Ptr<ReplyHandler>&);  // false: its address is taken, and nothing was sent
  std::function<void()> Pinger() const;              // for another thread; without a connection it does nothing

  void RegistHandler(const std::string& address, Callback<const JsonMessage&>);
  void UnregistHandler(const std::string& address, const Callback<const JsonMessage&>&);

 private:
  Task<> TimeOut(Ptr<ReplyHandler>);
  void Receive(std::string_view bytes), OnClose(const std::string& reason), End();
  void ProcessRecivedMessage(const JsonMessage&), ProcessCommand(const JsonMessage&, const std::string& address);
  Ptr<Tcp> socket;
  FrameReader frames{16 << 20};
  Dict<std::string, Listeners<const JsonMessage&>> handlerDic;
  Dict<std::string, Ptr<ReplyHandler>> replyHandlerDic;
};

}
