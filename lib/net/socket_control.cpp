#include "lib/net/socket_control.h"

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "lib/app/locale_manager.h"
#include "lib/net/alerts.h"
#include "lib/net/pinger.h"
#include "lib/net/records/record_player.h"
#include "lib/net/server_control.h"
#include "lib/net/surroundings.h"

namespace M {

namespace json = boost::json;

namespace {

constexpr float authSeconds = 20;
std::unique_ptr<Pinger> pinger;
bool isRefused = false;  // its alert is up already

std::shared_ptr<const json::value> headers;  // none: nobody has set any

std::shared_ptr<const json::value> Share(const json::value& body) { return std::make_shared<const json::value>(body); }
JsonMessage WithHeaders(JsonMessage message) {
  message.h = headers;
  return message;
}

}

MState<SOCKET_STATE> SocketControl::State;
Event<int> SocketControl::OnQueue;
Ptr<Eventbus> SocketControl::eventBus;
std::string SocketControl::ADDRESS_COMMAND;

void SocketControl::Init() {
  pinger = std::make_unique<Pinger>(PING_INTERVAL, TheSurroundings().isAway);
  State.SetState(SOCKET_STATE::NONE);
}

void SocketControl::Dispose() {
  if (auto ended = eventBus) ended->CloseConnection();
  eventBus = nullptr;
  OnQueue.Clear();
  pinger = nullptr;
  RecordControl::Stop();
  State.SetState(SOCKET_STATE::NONE);
}

Task<> SocketControl::Connect(int port) {
  if (State.Current() == SOCKET_STATE::CONNECT || State.Current() == SOCKET_STATE::CERTIFIED) co_return;
  State.SetState(SOCKET_STATE::CONNECT);
  isRefused = false;
  eventBus = Make<Eventbus>();
  eventBus->state.AddStateChangeHandler(&SocketControl::OnState);
  co_await eventBus->Conect(ServerControl::API_SERVER_ADDRESS, port);
}

void SocketControl::OnState(Eventbus::STATE state) {
  if (state == Eventbus::CONNECTED) Auth();
  if (state != Eventbus::CLOSED) return;
  eventBus = nullptr;
  if (pinger) pinger->Set({});
  State.SetState(SOCKET_STATE::NONE);
  if (!isRefused && !TheSurroundings().isLeaving()) AlertDisconnected();
}

void SocketControl::Auth() {
  const auto& around = TheSurroundings();
  json::object body{{"id", around.userID()}, {"ver", around.dataVersion()}, {"token", around.token()}};
  if (const std::string pushToken = around.pushToken(); !pushToken.empty()) body["fcm"] = pushToken;
  Send({.t = BridgeEventType::AUTH, .a = "auth", .b = Share(body)},
       Make<ReplyHandler>("authResult", authSeconds, &SocketControl::OnAuth));
}

void SocketControl::OnAuth(JSONResponse& response) {
  if (response.IsSuccess()) return;  // the LOGIN record goes on
  if (response.Code() == "PLAYER_QUEUE") {
    if (const auto* place =
            response.Extention().is_object() ? response.Extention().get_object().if_contains("queue") : nullptr)
      OnQueue(place->to_number<int>());
    if (response.ErrorLevel() != JSONResponse::ERROR) return;
  }
  isRefused = response.ErrorLevel() != JSONResponse::TIME_OUT;  // else the lost connection is the news
  if (isRefused) AlertAndRestart(MLocaleManager::Get(response.Code()), "");
  eventBus->CloseConnection();
}

void SocketControl::LogIn(const std::string& session) {
  TheSurroundings().pushTokenSent();
  ServerControl::SetUserSession(session);
  if (pinger && eventBus) pinger->Set(eventBus->Pinger());
  State.SetState(SOCKET_STATE::CERTIFIED);
}

void SocketControl::SetHeader(const std::string& key, const std::string& value) {
  json::object all = headers ? headers->as_object() : json::object();
  all[key] = value;
  headers = Share(all);
}

void SocketControl::Send(const JsonMessage& message) { eventBus->Send(WithHeaders(message)); }
bool SocketControl::Send(JsonMessage message, const Ptr<ReplyHandler>& handler) {
  return eventBus->Send(WithHeaders(std::move(message)), handler);
}
void SocketControl::To(std::string address, std::string receiverID, const Json& body) {
  Send({.t = BridgeEventType::TO, .a = std::move(address), .r = std::move(receiverID), .b = Share(body)});
}
void SocketControl::PublishToChannel(std::string address, std::string ch, const Json& body) {
  Send({.t = BridgeEventType::PUB_C, .a = std::move(address), .b = Share(body), .c = std::move(ch)});
}
void SocketControl::To(std::string address, std::string receiverID, const std::string& text) {
  To(std::move(address), std::move(receiverID), Json{{"d", text}});
}
void SocketControl::PublishToChannel(std::string address, std::string ch, const std::string& text) {
  PublishToChannel(std::move(address), std::move(ch), Json{{"d", text}});
}
void SocketControl::PublishToAll(std::string address, const Json& body) {
  Send({.t = BridgeEventType::PUB_A, .a = std::move(address), .b = Share(body)});
}

}
