// The chosen server, states that the server sets, and the store's rating prompt.
#pragma once
#include <optional>

#include "engine/base/call.h"

namespace M {

class JSONResponse;
class MProperty;

class GameControl {
 public:
  static Dict<std::string, List<std::string>> MERGED_SERVERS_MAP;  // a main server and those merged into it
  static Event<const std::string&> OnServerIDChange;
  static Dict<std::string, std::string> StateDic;

  static void Init(), Dispose();
  static MProperty& PersistantMProperty();  // "GameManager"
  static std::optional<std::string> ServerID();
  static void SetServerID(std::optional<std::string>);  // a merged server becomes its main one
  static std::string GetMainServer(const std::string& serverID);
  static bool HasMoved();  // the chosen server was merged into another, which is the chosen one from now on
  static bool IsValidServerForUser(const std::string& userServer, const std::string& targetServer);

  static void ClearRateData();  // the prompt may be shown again
  static void RedeemCoupon(const std::string& couponCode, Callback<JSONResponse&>);

  // Called by the server.
  static void SetState(const std::string& key, const std::string& value);
  static void ShowRatePopup();
  METHODS(GameControl, SetState, ShowRatePopup)

 private:
  static std::optional<std::string> cachedServerID;
};

inline MProperty& Remembered() { return GameControl::PersistantMProperty(); }  // what this device remembers

}
