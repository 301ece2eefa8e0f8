// Where the servers are: the least loaded game host, the addresses of downloads, the settings of the network.
#pragma once
#include "engine/base/task.h"
#include "lib/core/state.h"

namespace M {

struct ServerData {  // one game host and its load
  int ccu = 0;
  int64_t update = 0;
  FIELDS(ServerData, ccu, update)
};

class ServerControl {
 public:
  static std::string API_SERVER_ADDRESS, HTTP_SERVER_ADDRESS;  // empty: no host is chosen
  static std::string STORAGE_ADDRESS, ASSET_DATA_ADDRESS, MARKET_DATA_ADDRESS;
  static int TCP_PORT;
  static MState<MStateCommon> state;

  static void Init(), Dispose();
  static void SetServerAddress(const std::string& host);
  static Task<> SelectHost();  // also sets the clock; Error: no host is listed, or the directory can't be read
  static Task<> Connect();     // until the player is in, or it has failed
  static Task<int> GetCCU(std::string serverID);
  static Task<int64_t> GetClientVersion(std::string serverID);

  static std::string SERVER_ID();
  static float TIME_OUT();  // seconds
  static int HTTP_PORT();
  static const std::string& ENCRIPT_KEY();
  static const std::string& UserSession() { return userSession; }
  static void SetUserSession(const std::string& session);  // also the shared header; empty: none

 private:
  static Task<> ConnectNow(Cancel);
  static Task<Dict<std::string, ServerData>> ReadHosts(std::string serverID);
  static std::string userSession;
};

}
