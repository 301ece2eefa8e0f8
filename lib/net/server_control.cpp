/*
 * Keeps the game server's addresses and the player's session, and leads the client to a
 * connection. Init comes first, as it builds the storage paths and supplies the clock's source.
 * SelectHost then picks the least busy host from the database and synchronizes the time, and
 * Connect opens the socket to it. Dispose ends a connecting task and forgets host and session,
 * after which Connect does nothing until a host is set again.
 */
#include "lib/net/server_control.h"

#include <boost/json.hpp>

#include "engine/base/text.h"
#include "lib/account/firebase_control.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"
#include "lib/core/time_control.h"
#include "lib/net/alerts.h"
#include "lib/net/http_request.h"
#include "lib/net/socket_control.h"
#include "lib/net/surroundings.h"

namespace M {

namespace {

MProperty& Settings() { return MProperty::Get("ApplicationManager", MProperty::RESOURCES); }
Cancel& TheRun() {  // ends with the control
  static Cancel& run = *new Cancel;
  return run;
}

Task<std::optional<int64_t>> AskTheTime() {
  // Who plays already doesn't wait for it: the indicator would swallow the first tap after a phone has woken.
  const bool isAwaited = SocketControl::State.Current() != SOCKET_STATE::CERTIFIED;
  auto request = Make<JSONRequest>("Game", "GetTimestamp", isAwaited);
  co_await request->Send();
  const JSONResponse& answer = *request->response();
  // A refused request gives no time, while an answer without "timestamp" throws.
  if (!answer.IsSuccess()) co_return std::nullopt;
  co_return answer.Data().at("timestamp").to_number<int64_t>();
}

}

std::string ServerControl::API_SERVER_ADDRESS, ServerControl::HTTP_SERVER_ADDRESS;
std::string ServerControl::STORAGE_ADDRESS, ServerControl::ASSET_DATA_ADDRESS, ServerControl::MARKET_DATA_ADDRESS;
int ServerControl::TCP_PORT = 0;
MState<MStateCommon> ServerControl::state;
std::string ServerControl::userSession;

void ServerControl::Init() {
  TimeControl::AskServer = &AskTheTime;
  // No slash is added after the storage path, so the setting must end with one: "files/" and
  // server "KR" give "files/kr/" and "files/kr/AssetData/".
  STORAGE_ADDRESS = Settings().GetString("storagePath").value_or("") + Lower(SERVER_ID()) + "/";
  ASSET_DATA_ADDRESS = STORAGE_ADDRESS + "AssetData/";
  MARKET_DATA_ADDRESS = STORAGE_ADDRESS + "Market/";
}

// The storage paths and the port stay as they are.
void ServerControl::Dispose() {
  TheRun()();
  TheRun() = Cancel();
  SetUserSession("");
  API_SERVER_ADDRESS.clear();
  HTTP_SERVER_ADDRESS.clear();
}

std::string ServerControl::SERVER_ID() { return GameControl::ServerID().value_or(""); }
// Read once and kept, so a later change of the setting has no effect; HTTP_PORT reads its setting
// at each call.
float ServerControl::TIME_OUT() {
  static const float seconds = Settings().GetFloat("networkTimeout", 15);
  return seconds;
}
int ServerControl::HTTP_PORT() { return Settings().GetInt("httpPort", 80); }
const std::string& ServerControl::ENCRIPT_KEY() {
  static const std::string& key = *new std::string(Settings().GetString("networkSecureKey").value_or(""));
  return key;
}
// An empty session takes the header away instead of sending it empty.
void ServerControl::SetUserSession(const std::string& session) {
  userSession = session;
  if (session.empty())
    HeaderData::RemoveData("session");
  else
    HeaderData::SetData("session", session);
}

void ServerControl::SetServerAddress(const std::string& host) {
  API_SERVER_ADDRESS = host;
  HTTP_SERVER_ADDRESS = "http://" + host + ":" + std::to_string(HTTP_PORT());
}

Task<Dict<std::string, ServerData>> ServerControl::ReadHosts(std::string serverID) {
  const Snapshot listed = co_await FirebaseControl::ReadConfig(serverID + "/server");
  Dict<std::string, ServerData> hosts;
  for (auto& host : listed.children) {
    ServerData data;
    // An unreadable entry is left out and the other hosts still count.
    if (Quietly("ServerControl", [&] { FromText(data, host.json); })) hosts[host.key] = data;
  }
  co_return hosts;
}

Task<> ServerControl::SelectHost() {
  const auto hosts = co_await ReadHosts(SERVER_ID());
  // Loads of 40, 12 and 30 select the 12; among equals the first one met wins. With no hosts the
  // result is end().
  const auto least = std::min_element(hosts.begin(), hosts.end(),
                                      [](auto& one, auto& other) { return one.second.ccu < other.second.ccu; });
  if (least == hosts.end()) {
    state.SetState(MStateCommon::ERROR);
    AlertDisconnected();
    throw Error("[ServerControl] no host is listed");
  }
  // A key "a-b-c" becomes the host "a.b.c".
  std::string host = least->first;
  std::replace(host.begin(), host.end(), '-', '.');  // keys of the database hold no "."
  SetServerAddress(host);
  co_await TimeControl::GetTimestampStart();
  // A failed synchronization doesn't throw, unlike a missing host: callers see it only in the
  // state.
  if (!TimeControl::IsSync()) state.SetState(MStateCommon::ERROR);
}

Task<> ServerControl::Connect() { return ConnectNow(TheRun()); }
Task<> ServerControl::ConnectNow(Cancel) {
  if (API_SERVER_ADDRESS.empty() || HTTP_SERVER_ADDRESS.empty()) co_return;
  // The fault is held back so that loggedIn hears the outcome in either case, and is thrown on
  // afterwards.
  std::exception_ptr fault;
  try {
    // The socket may still be in CONNECT when this returns, so the loop waits for it to reach
    // another state; only CERTIFIED counts as logged in.
    co_await SocketControl::Connect(TCP_PORT);
    while (SocketControl::State.Current() == SOCKET_STATE::CONNECT) co_await NextFrame();
  } catch (const Error&) { fault = std::current_exception(); }
  TheSurroundings().loggedIn(SocketControl::State.Current() == SOCKET_STATE::CERTIFIED);
  if (fault) std::rethrow_exception(fault);
}

// Adds up the players of all readable hosts; a server without hosts gives 0.
Task<int> ServerControl::GetCCU(std::string serverID) {
  int sum = 0;
  for (auto& [host, data] : co_await ReadHosts(serverID)) sum += data.ccu;
  co_return sum;
}

Task<int64_t> ServerControl::GetClientVersion(std::string serverID) {
  const Snapshot version = co_await FirebaseControl::ReadConfig(serverID + "/clientVer");
  // A missing or non-whole value throws, so no caller mistakes it for a version.
  if (auto number = version.Whole()) co_return *number;
  throw Error("[ServerControl] no client version is listed");
}

}
