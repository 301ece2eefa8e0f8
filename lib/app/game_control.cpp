/*
 * Keeps the player's server choice in a persistent store and translates it through the map of
 * merged servers, so that callers get the main server. ServerID reads through a cache that
 * SetServerID refreshes and Dispose drops; HasMoved rewrites a stored choice that a merge has
 * outdated. The same store remembers whether the rating prompt was shown, and a dictionary holds
 * states set by key.
 */
#include "lib/app/game_control.h"

#include <algorithm>

#include "engine/app/phone.h"
#include "engine/ui/input.h"
#include "lib/app/property.h"
#include "lib/net/request.h"

namespace M {

constinit Dict<std::string, List<std::string>> GameControl::MERGED_SERVERS_MAP;
constinit Event<const std::string&> GameControl::OnServerIDChange;
constinit Dict<std::string, std::string> GameControl::StateDic;
constinit std::optional<std::string> GameControl::cachedServerID;

namespace {

constexpr const char *serverKey = "ServerID", *ratedKey = "rated";

}

MProperty& GameControl::PersistantMProperty() { return MProperty::Get("GameManager", MProperty::PERSISTANT); }

void GameControl::Init() { Input::many = true; }

// The stored server and the merge map stay; only the cache and the states go.
void GameControl::Dispose() {
  cachedServerID.reset();
  StateDic.clear();
}

std::optional<std::string> GameControl::ServerID() {
  auto stored = PersistantMProperty().GetString(serverKey);
  // With no merges known the stored value is returned uncached, so a map that is filled later
  // still takes effect on the next call.
  if (!stored || MERGED_SERVERS_MAP.empty()) return stored;
  if (!cachedServerID) cachedServerID = GetMainServer(*stored);
  return cachedServerID;
}

void GameControl::SetServerID(std::optional<std::string> value) {
  if (!value) {
    cachedServerID.reset();
    return PersistantMProperty().SetProperty(serverKey, nullptr);
  }
  const std::string main = GetMainServer(*value);
  PersistantMProperty().SetProperty(serverKey, main);
  if (MERGED_SERVERS_MAP.empty()) return;
  cachedServerID = main;
  // Comes last, so a handler that asks for ServerID already gets the new one.
  OnServerIDChange(main);
}

// With the map {"1": ["2", "3"]}, "3" gives "1", while "1" and an unlisted "9" give themselves.
// Main servers are tested first, so a server that is a key is never translated further.
std::string GameControl::GetMainServer(const std::string& serverID) {
  if (serverID.empty() || MERGED_SERVERS_MAP.Has(serverID)) return serverID;
  for (auto& [main, merged] : MERGED_SERVERS_MAP)
    if (std::find(merged.begin(), merged.end(), serverID) != merged.end()) return main;
  return serverID;
}

// Not a plain query: it stores the main server, so a second call returns false unless the map has
// changed again. A stored "3" merged into "1" gives true once and leaves "1" behind.
bool GameControl::HasMoved() {
  const auto stored = PersistantMProperty().GetString(serverKey);
  if (!stored || GetMainServer(*stored) == *stored) return false;
  SetServerID(stored);
  return true;
}

// Works in one direction: a user of "2" fits target "1" when "2" was merged into "1", but a user
// of "1" does not fit target "2".
bool GameControl::IsValidServerForUser(const std::string& userServer, const std::string& targetServer) {
  if (userServer.empty() || targetServer.empty()) return false;
  if (userServer == targetServer) return true;
  auto* merged = MERGED_SERVERS_MAP.Find(targetServer);
  return merged && std::find(merged->begin(), merged->end(), userServer) != merged->end();
}

void GameControl::SetState(const std::string& key, const std::string& value) {
  if (!key.empty()) StateDic[key] = value;
}

namespace {

Task<> AskOnce() {  // the prompt that closed, with whatever answer, is not shown again
  const std::string fault = co_await Phone::It()->AskForRating();
  // A fault leaves the flag unset, so a later ShowRatePopup asks again.
  if (fault.empty()) GameControl::PersistantMProperty().SetProperty(ratedKey, true);
}

}

void GameControl::RedeemCoupon(const std::string& couponCode, Callback<JSONResponse&> callback) {
  Ask("Game.RedeemCoupon", couponCode)->Send(std::move(callback));
}

void GameControl::ShowRatePopup() {
  if (!PersistantMProperty().GetBool(ratedKey)) AskOnce();
}
void GameControl::ClearRateData() { PersistantMProperty().Remove(ratedKey); }

}
