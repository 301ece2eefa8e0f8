#include "game/social/rank/rank_control.h"

#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/net/socket_control.h"

Ptr<RTDBRankData> RTDBRankControl::MyRankingData = Make<RTDBRankData>();

namespace {

struct Asked : Counted {  // one player's places, and who waits for them
  Ptr<RTDBRankData> data;
  List<Callback<const RTDBRankData&>> waiting;
};
struct State {
  int version = 0;
  Ptr<DBStruct<int>> versionDBS;
  Ptr<DBStruct<RTDBRankData>> mine;
  Dict<std::string, Ptr<Asked>> others;
  Cancel run;
};
State& The() {
  static State& state = *new State;
  return state;
}

std::string PlaceOf(const std::string& userID) { return std::string(RTDBRankControl::RANK) + "/" + userID; }

Task<> Read(Cancel, std::string userID, Ptr<Asked> asked) {
  auto found = Make<RTDBRankData>();
  try {
    const auto place = Make<DBStruct<RTDBRankData>>(PlaceOf(userID), FirebaseControl::rank);
    if (auto there = co_await place->GetValueAsync()) found = there;
    asked->data = found;
  } catch (const std::exception&) {
    LogCaught("RTDBRankControl.GetUserRank");
    if (auto* known = The().others.Find(userID); known && *known == asked) The().others.Remove(userID);
  }
  for (auto& callback : std::exchange(asked->waiting, {})) callback(*found);
}

void Tell(Ptr<JSOCRequest> request) {
  if (SocketControl::State.Current() == SOCKET_STATE::CERTIFIED) request->SetShowLoadingUI(false)->Send();
}

}

void RTDBRankControl::Init() {
  The().version = 0;
  The().versionDBS = Make<DBStruct<int>>(VERSION, FirebaseControl::rank);
  The().versionDBS->AddValueChangeListener(&RTDBRankControl::VersionHangeHandler);
  MyRankingData = Make<RTDBRankData>();
  The().mine = Make<DBStruct<RTDBRankData>>(PlaceOf(UserControl::userID()), FirebaseControl::rank);
  The().mine->SetRefreshableData(MyRankingData, RTDB_SYNC_TYPE::ALWAYS);
}
void RTDBRankControl::Dispose() {
  The().run();
  const State ended = std::exchange(The(), {});
  if (ended.versionDBS) ended.versionDBS->Dispose();
  if (ended.mine) ended.mine->Dispose();
  MyRankingData = Make<RTDBRankData>();
}

void RTDBRankControl::VersionHangeHandler(const std::string&, const int& newVersion) {
  ClearAllRankData();
  if (std::exchange(The().version, newVersion) == 0)
    RefreshRankReward();
  else
    RefreshLater(The().run);
}
void RTDBRankControl::ClearAllRankData() { The().others.clear(); }

Task<> RTDBRankControl::RefreshLater(Cancel) {  // not everybody at once
  co_await Delay(Random::Real(1, 30), Pace::Real);
  RefreshRankReward();
}

void RTDBRankControl::SetPower(int64_t totalPower) { Tell(Ask("Rank.Power", totalPower)); }
void RTDBRankControl::RefreshRankReward() { Tell(Ask("Rank.Refresh")); }

void RTDBRankControl::GetUserRank(const std::string& userID, Callback<const RTDBRankData&> callback) {
  if (userID.empty() || !FirebaseControl::rank) return callback(*Make<RTDBRankData>());
  auto& known = The().others[userID];
  if (known && known->data) return callback(*known->data);
  const bool isAsked = bool(known);
  if (!isAsked) known = Make<Asked>();
  const auto asked = known;
  asked->waiting.push_back(std::move(callback));
  if (!isAsked) Read(The().run, userID, asked);
}
