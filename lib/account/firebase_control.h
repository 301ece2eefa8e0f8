// The cloud databases: the configuration's, and the six of the chosen server.
#pragma once
#include "engine/cloud/cloud.h"
#include "lib/core/state.h"

namespace M {

class FirebaseControl {
 public:
  enum class STATE { READY, CHECKED, INITIALIZED, PROCESSING, ERROR };
  static constexpr const char *FCM = "fcm", *DEFAULT_SERVER = "ASIA1";
  static MState<STATE> state;
  static std::optional<Branch> config, database, run, mail, league, rank, log;  // none: not open

  static void Init(), Dispose();
  static Task<Branch> GetFirebaseDatabaseAsync(std::string serverID);  // of another server; opened once
  static Task<Snapshot> ReadConfig(std::string path);  // who asks within ten seconds of another shares the answer

  static std::optional<std::string> FCMToken();  // of push messages, kept on the device
  static void SetFCMToken(std::optional<std::string>);
  static std::string RefreshFCMToken;  // received in this run: sent with the log-in

 private:
  static Task<> InitInternal(Cancel);
  static Task<> SetRecommandServerAsync(), SetRTDB(std::string serverID);
};

}
