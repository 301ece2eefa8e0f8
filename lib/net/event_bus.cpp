/*
 * Turns the socket's byte stream into messages and brings each answer to whoever asked. Bytes go
 * through Receive, the frame reader and JsonMessage::Read to ProcessRecivedMessage, which picks
 * the way by type. A request waits in replyHandlerDic under its address and leaves it in one of
 * three ways: an answer, its time running out, or the end of the connection. Its awaiting member,
 * emptied before the callback in all three, tells a timer that is still running that the matter is
 * settled.
 */
#include "lib/net/event_bus.h"

#include <boost/json.hpp>

#include "lib/core/time_control.h"
#include "lib/net/records/record_player.h"

namespace M {

namespace json = boost::json;

namespace {

constexpr float connectSeconds = 15;

const json::value* Member(const std::shared_ptr<const json::value>& whole, std::string_view name) {
  const auto* object = whole ? whole->if_object() : nullptr;
  return object ? object->if_contains(name) : nullptr;
}
std::optional<std::string> Text(const json::value* value) {
  if (!value || !value->is_string()) return {};
  return std::string(value->get_string());
}

}

// ---------------------------------------------------------------- messages

std::string JsonMessage::ToFrame() const {
  // A COM goes out without its type. Read doesn't mirror this: a frame without "t" stays NONE and
  // is ignored.
  json::object frame;
  if (t != BridgeEventType::COM) frame["t"] = static_cast<int>(t);
  if (!a.empty()) frame["a"] = a;
  if (r) frame["r"] = *r;
  if (b) frame["b"] = *b;
  if (h) frame["h"] = *h;
  if (!c.empty()) frame["c"] = c;
  return PackFrame(json::serialize(frame));
}

std::string JsonMessage::ToString() const {
  json::object text{{"type", std::to_string(static_cast<int>(t))}, {"adr", a.empty() ? "null" : a}};
  if (r) text["reply"] = *r;
  text["body"] = b ? *b : json::value();
  text["headers"] = h ? *h : json::value();
  return json::serialize(text);
}

JsonMessage JsonMessage::Read(std::string_view frame) {
  auto whole = std::make_shared<const json::value>(ReadJson(frame));
  if (!whole->is_object()) throw Error("a frame is no JSON object");
  boost::system::error_code error;
  JsonMessage message;
  if (const auto* type = Member(whole, "t")) message.t = static_cast<BridgeEventType>(type->to_number<int>(error));
  message.a = Text(Member(whole, "a")).value_or("");
  message.r = Text(Member(whole, "r"));
  message.c = Text(Member(whole, "c")).value_or("");
  // Shares ownership of the whole document but points at the member, so the body outlives this
  // function without a copy.
  if (const auto* body = Member(whole, "b")) message.b = {whole, body};
  if (const auto* headers = Member(whole, "h")) message.h = {whole, headers};
  return message;
}

std::string JsonMessage::GetHeader(std::string_view key) const { return Text(Member(h, key)).value_or(""); }
std::optional<std::string> JsonMessage::BodyText(std::string_view key) const { return Text(Member(b, key)); }

// ---------------------------------------------------------------- answers

void ReplyHandler::Handle(const JsonMessage& message) {
  awaiting.reset();
  auto response = Make<JSONResponse>();
  response->SetData(message.b);
  responseHandler(*response);
}
void ReplyHandler::HandleError(std::string code, JSONResponse::ERROR_LEVEL level) {
  awaiting.reset();
  auto response = Make<JSONResponse>();
  response->SetErrorData(std::move(code), level);
  responseHandler(*response);
}

// ---------------------------------------------------------------- the connection

Task<> Eventbus::Conect(std::string host, int port) {
  std::string fault;
  try {
    state.SetState(CONNECTING);
    auto connected = co_await Tcp::Connect(host, port, connectSeconds);
    // CloseConnection may have run during the wait. The new socket is then not taken over, and the
    // CloseConnection below returns at once.
    if (state.Current() != CONNECTING) throw Error("closed meanwhile");
    socket = connected;
    socket->onData.Add({this, &Eventbus::Receive});
    socket->onClose.Add({this, &Eventbus::OnClose});
    state.SetState(CONNECTED);
    co_return;
  } catch (const std::exception& error) { fault = error.what(); }
  CloseConnection();
  throw Error("Not connected " + host + " " + std::to_string(port) + "\n" + fault);
}

void Eventbus::CloseConnection() {
  if (state.Current() == CLOSING || state.Current() == CLOSED) return;
  state.SetState(CLOSING);
  End();
}

void Eventbus::OnClose(const std::string& reason) {
  Log(Level::Info, "[Eventbus] " + reason);
  End();
}

void Eventbus::End() {
  // Both members are emptied before the handlers are called, so a callback that comes back into
  // this class finds neither the old socket nor the old handlers.
  if (auto ended = std::exchange(socket, nullptr)) ended->Close();
  for (auto& [address, handler] : std::exchange(replyHandlerDic, {})) {
    handler->awaiting.reset();
    Quietly("Eventbus", [&] { handler->onLost(); });
  }
  state.SetState(CLOSED);
}

void Eventbus::Send(const JsonMessage& message) {
  if (!socket) throw Error("[EventBus] SendStart() SendFrame error.\nCan not send the message\nthere is no connection");
  socket->Send(message.ToFrame());
}

bool Eventbus::Send(JsonMessage message, const Ptr<ReplyHandler>& handler) {
  if (!handler) return false;
  if (replyHandlerDic.Has(handler->address)) {
    Log(Level::Warning, "[Eventbus] " + handler->address + " is asked already: nothing was sent");
    return false;
  }
  // With handler address "x" and a body of {"t":"x"} the reply address goes out as ""; a body
  // without "t", or with another one, sends "x".
  const bool isUsualAddress = Text(Member(message.b, "t")) == handler->address;
  message.r = isUsualAddress ? "" : handler->address;
  // Throws without a connection. Coming first, it then leaves no handler and no timer behind.
  Send(message);
  replyHandlerDic[handler->address] = handler;
  TimeOut(handler);
  return true;
}

Task<> Eventbus::TimeOut(Ptr<ReplyHandler> handler) {
  co_await Delay(handler->timeOut, Pace::Real);
  // Settled already. The address may belong to a newer request by now, and going on would remove
  // that one's handler.
  if (!handler->awaiting) co_return;
  replyHandlerDic.Remove(handler->address);
  handler->HandleError("ERROR", JSONResponse::TIME_OUT);
}

std::function<void()> Eventbus::Pinger() const {
  // Holds the sender and the finished frame but not the bus, so a call from another thread touches
  // none of its members.
  return [send = socket->Sender(), frame = JsonMessage{.t = BridgeEventType::PING}.ToFrame()] { send(frame); };
}

void Eventbus::RegistHandler(const std::string& address, Callback<const JsonMessage&> handler) {
  handlerDic[address].Add(std::move(handler));
}
void Eventbus::UnregistHandler(const std::string& address, const Callback<const JsonMessage&>& handler) {
  if (auto* handlers = handlerDic.Find(address)) handlers->Remove(handler);
}

// ---------------------------------------------------------------- what comes in

void Eventbus::Receive(std::string_view bytes) {
  try {
    frames.Add(bytes);
    // One delivery may hold several frames or only part of one. The state is asked anew each time
    // because a handled message can close the connection; the frames after it are then left.
    while (IsConnected()) {
      const auto frame = frames.Next();
      if (!frame) return;
      ProcessRecivedMessage(JsonMessage::Read(*frame));
    }
  } catch (const std::exception& error) {
    Log(Level::Error, std::string("[Eventbus] ") + error.what());
    CloseConnection();
  }
}

void Eventbus::ProcessRecivedMessage(const JsonMessage& message) {
  switch (message.t) {
    case BridgeEventType::PING:
      if (const auto* time = Member(message.b, "t"))
        Quietly("Eventbus", [&] { TimeControl::SetTimestamp(time->to_number<int64_t>()); });
      break;
    case BridgeEventType::COM:
      return ProcessCommand(message, message.a);
    case BridgeEventType::ERROR:
      // An ERROR names the request in "r", where a COM has it in "a".
      return ProcessCommand(message, message.r.value_or(""));
    case BridgeEventType::PUB_A:
    case BridgeEventType::PUB_C:
    case BridgeEventType::TO:
      Quietly("Eventbus", [&] { RecordControl::recordFactory->PlayPublishRecord(message); });
      break;
    default:
      break;
  }
}

// First what the answer brings along, then whoever listens to its address, then whoever asked.
void Eventbus::ProcessCommand(const JsonMessage& message, const std::string& address) {
  const auto* waiting = replyHandlerDic.Find(address);
  // With isAutoInvoke off, applying the calls is left to the handler. A message nobody waits for
  // is applied here too, even without an address.
  if (!waiting || (*waiting)->isAutoInvoke)
    Quietly("JSONResponse", [&] { Make<JSONResponse>()->SetData(message.b).Invoke(message.GetHeader("session")); });
  if (address.empty()) return;
  if (message.t == BridgeEventType::COM)
    if (auto* handlers = handlerDic.Find(address)) (*handlers)(message);
  // Looked up again: the calls and listeners above may have sent or settled requests, so the
  // earlier pointer may no longer be valid.
  if (auto* handler = replyHandlerDic.Find(address)) {
    const auto asked = *handler;
    replyHandlerDic.Remove(address);  // it may ask the same again
    Quietly("ReplyHandler", [&] { asked->Handle(message); });
  }
}

}
