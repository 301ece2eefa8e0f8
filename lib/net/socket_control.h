// The session's one connection to the game host: opened, certified, kept alive by pings, and missed when it is lost.
#pragma once
#include "lib/net/event_bus.h"

namespace M {

ENUM(SOCKET_STATE, NONE, CONNECT, CERTIFIED, ERROR)

class SocketControl {
 public:
  using Json = boost::json::value;
  static constexpr int PING_INTERVAL = 8000;  // ms
  static MState<SOCKET_STATE> State;
  static Event<int> OnQueue;           // the player's place in the line before log-in
  static std::string ADDRESS_COMMAND;  // of the place where the player is

  static void Init(), Dispose();
  static Task<> Connect(int port);  // done when the connection stands; Error: it does not
  static void LogIn(const std::string& session);

  static void SetAddeess(const std::string& address) { ADDRESS_COMMAND = address + ".c"; }
  static void SetHeader(const std::string& key, const std::string& value);  // goes along with every frame from now on

  // Error: there is no connection.
  static void Send(const JsonMessage&);
  static bool Send(JsonMessage, const Ptr<ReplyHandler>&);
  static void To(std::string address, std::string receiverID, const Json& body);
  static void PublishToChannel(std::string address, std::string ch, const Json& body);
  static void To(std::string address, std::string receiverID, const std::string& text);  // as {"d": text}
  static void PublishToChannel(std::string address, std::string ch, const std::string& text);
  static void PublishToAll(std::string address, const Json& body);
  static const Ptr<Eventbus>& EventBus() { return eventBus; }
  METHODS(SocketControl, LogIn)

 private:
  static void OnState(Eventbus::STATE), OnAuth(JSONResponse&), Auth();
  static Ptr<Eventbus> eventBus;
};

}
