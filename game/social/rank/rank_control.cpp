/*
 * Reads the rankings by power, level and duels from the database and keeps them for as long as
 * their version holds. VersionHangeHandler hears of a new version, empties what was kept, has the
 * server asked for a refresh and then raises OnNewRanking. Reads under way remember the version
 * they began with, so an outdated page never gets into the lists. Init must come before the
 * version and my own places are followed; Dispose stops the reads and resets the shared state.
 */
#include "game/social/rank/rank_control.h"

#include "game/battle/combat/battle_control.h"
#include "game/data/config/people.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "game/items/info/item_info_control.h"
#include "game/social/rank/rank_board_ui.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/socket_control.h"

// Init and Dispose each put a new object here, so a Ptr kept from before them no longer follows my
// places.
Ptr<RTDBRankData> RTDBRankControl::MyRankingData = Make<RTDBRankData>();
constinit Event<> RTDBRankControl::OnNewRanking;

namespace {

struct Asked : Counted {  // one player's places, and who waits for them
  // None while the read is under way; once set, later callers are answered at once.
  Ptr<RTDBRankData> data;
  List<Callback<const RTDBRankData&>> waiting;
};
struct Top {  // of one ranking
  RTDBRankControl::Ranking list;
  std::optional<int> version;  // none: not read yet
  bool isLast = false;         // there are no more
};
struct State {
  // 0 until the first version has come, which is how VersionHangeHandler knows the first from the
  // later ones.
  int version = 0;
  Top top[3];
  Ptr<DBStruct<int>> versionDBS;
  Ptr<DBStruct<RTDBRankData>> mine;
  Dict<std::string, Ptr<Asked>> others;
  bool willRefresh = false;
  // Handed to each read and delay started here; Dispose calls it.
  Cancel run;
};
State& The() {
  static State& state = *new State;
  return state;
}

std::string PlaceOf(const std::string& userID) { return std::string(RTDBRankControl::RANK) + "/" + userID; }

// The ID is taken by value and `asked` as a Ptr, so both last through the wait even if the cache
// is emptied. A player without a record is kept with places of 0. After a failure those waiting
// get the same zeros, but the entry goes, so the next call reads again.
Task<> Read(Cancel, std::string userID, Ptr<Asked> asked) {
  auto found = Make<RTDBRankData>();
  try {
    const auto place = Make<DBStruct<RTDBRankData>>(PlaceOf(userID), FirebaseControl::rank);
    if (auto there = co_await place->GetValueAsync()) found = there;
    asked->data = found;
  } catch (const std::exception&) {
    LogCaught("RTDBRankControl.GetUserRank");
    // The cache may have been emptied and the player asked for anew meanwhile; that newer entry
    // must stay.
    if (auto* known = The().others.Find(userID); known && *known == asked) The().others.Remove(userID);
  }
  // The list is taken out first, as a callback may ask again while the loop runs.
  for (auto& callback : std::exchange(asked->waiting, {})) callback(*found);
}

// In the order of RANK_TYPE, which is the index: POWER gives "p", LEVEL "lv", PVP "pvp".
constexpr const char* fields[] = {"p", "lv", "pvp"};
// A page starts at a place, not at an offset: from 1 it takes up to 20 records whose place is 1 or
// more, which passes over the 0 of those who have none.
Task<RTDBRankControl::Ranking> ReadPage(RTDBRankControl::RANK_TYPE type, int from) {
  if (!FirebaseControl::rank) throw Error("no rankings are open");
  const Branch all = FirebaseControl::rank->Child(RTDBRankControl::RANK).ByChild(fields[type]);
  const Snapshot found = co_await all.From(double(from)).First(RTDBRankControl::RANK_LOAD_COUNT).Get();
  RTDBRankControl::Ranking page;
  for (const Snapshot& child : found.children)
    Quietly("RTDBRankControl", [&] {  // what can't be read is left out
      const auto places = Make<RTDBRankData>();
      FromText(*places, child.json);
      // PlaceIn gives the place once more from the parsed record; one below `from` is left out.
      if (const int rank = RTDBRankControl::PlaceIn(*places, type); rank >= from) page.push_back({child.key, rank});
    });
  co_return page;
}

using GotRanking = Callback<const RTDBRankControl::Ranking&>;
Task<> ReadFirst(Cancel, RTDBRankControl::RANK_TYPE type, GotRanking callback) {
  // Noted before the wait, to be compared after it.
  const int version = The().version;
  RTDBRankControl::Ranking page;
  try {
    page = co_await ReadPage(type, 1);
    // Only a page of the current version is kept. The caller gets the page either way, and after a
    // failure an empty one that isn't kept, so the next call tries again.
    if (version == The().version) The().top[type] = {page, version};
  } catch (const std::exception&) { LogCaught("RTDBRankControl.GetTopRank"); }
  callback(page);
}
Task<> ReadNext(Cancel, RTDBRankControl::RANK_TYPE type, GotRanking callback) {
  const int version = The().version;
  // The reference stays good through the wait, as the state is never freed, but a new version may
  // empty what it refers to. Hence `isStill` below.
  Top& top = The().top[type];
  try {
    // With a list that ends at place 20, this reads from 21.
    const auto page = co_await ReadPage(type, top.list.back().rank + 1);
    const bool isStill = version == The().version && !top.list.empty();
    if (isStill && page.empty()) top.isLast = true;
    // Two calls at once may both read from 21. The first brings the list to 40; the second page
    // begins at 21, not above 40, and is dropped instead of doubling the rows.
    if (isStill && !page.empty() && page.front().rank > top.list.back().rank)
      top.list.insert(top.list.end(), page.begin(), page.end());
  } catch (const std::exception&) { LogCaught("RTDBRankControl.GetNextTopRank"); }
  // A copy, since the callback may itself cause the list to change.
  callback(RTDBRankControl::Ranking(top.list));
}

// Without a certified connection the request is dropped, not kept for later.
void Tell(Ptr<JSOCRequest> request) {
  if (SocketControl::State.Current() == SOCKET_STATE::CERTIFIED) request->SetShowLoadingUI(false)->Send();
}

}

void RTDBRankControl::Init() {
  // Back to 0 before listening starts, so the first version counts as the first.
  The().version = 0;
  The().versionDBS = Make<DBStruct<int>>(VERSION, FirebaseControl::rank);
  The().versionDBS->AddValueChangeListener(&RTDBRankControl::VersionHangeHandler);
  MyRankingData = Make<RTDBRankData>();
  The().mine = Make<DBStruct<RTDBRankData>>(PlaceOf(UserControl::userID()), FirebaseControl::rank);
  The().mine->SetRefreshableData(MyRankingData, RTDB_SYNC_TYPE::ALWAYS);
  BattleControl::OnTopPower.Add(&RTDBRankControl::SetPower);
  RankBoardUI::Follow();
}
void RTDBRankControl::Dispose() {
  BattleControl::OnTopPower.Remove(&RTDBRankControl::SetPower);
  // Stopped before the state is replaced, because `run` is part of it.
  The().run();
  const State ended = std::exchange(The(), {});
  // There is none if Dispose comes without Init.
  if (ended.versionDBS) ended.versionDBS->Dispose();
  if (ended.mine) ended.mine->Dispose();
  MyRankingData = Make<RTDBRankData>();
  OnNewRanking.Clear();
}

// From 0 to 7 the refresh is asked for at once. From 7 to 8 a random wait begins, and a 9 that
// comes during it adds no second one. OnNewRanking comes last, so whoever reads again on hearing
// it finds the caches empty and the new version set.
void RTDBRankControl::VersionHangeHandler(const std::string&, const int& newVersion) {
  ClearAllRankData();
  if (std::exchange(The().version, newVersion) == 0)
    RefreshRankReward();
  else if (!std::exchange(The().willRefresh, true))
    RefreshLater(The().run);
  OnNewRanking();
}
void RTDBRankControl::ClearAllRankData() {
  // Reads under way hold their own Ptr and still answer those who wait.
  The().others.clear();
  for (Top& top : The().top) top = {};
}

Task<> RTDBRankControl::RefreshLater(Cancel) {  // not everybody at once; one request for all that come meanwhile
  co_await Delay(Random::Real(1, 30), Pace::Real);
  // Reset before asking, so a version that comes from now on starts a new wait.
  The().willRefresh = false;
  RefreshRankReward();
}

void RTDBRankControl::SetPower(int64_t totalPower) { Tell(Ask("Rank.Power", totalPower)); }
void RTDBRankControl::RefreshRankReward() { Tell(Ask("Rank.Refresh")); }

void RTDBRankControl::GetUserRank(const std::string& userID, Callback<const RTDBRankData&> callback) {
  if (userID.empty() || !FirebaseControl::rank) return callback(*Make<RTDBRankData>());
  // Makes an empty entry for a player not asked for before; several callers for one player share a
  // single read.
  auto& known = The().others[userID];
  if (known && known->data) return callback(*known->data);
  const bool isAsked = bool(known);
  if (!isAsked) known = Make<Asked>();
  // A Ptr of its own, as `known` refers into the dictionary, which Read may change.
  const auto asked = known;
  // Queued before Read starts, so that even a read that ends at once finds it.
  asked->waiting.push_back(std::move(callback));
  if (!isAsked) Read(The().run, userID, asked);
}

void RTDBRankControl::GetTopRank(RANK_TYPE type, Callback<const Ranking&> callback) {
  const Top& top = The().top[type];
  // A list not read yet has no version and so never equals the current one, not even 0.
  if (top.version == The().version) return callback(Ranking(top.list));
  ReadFirst(The().run, type, std::move(callback));
}
void RTDBRankControl::GetNextTopRank(RANK_TYPE type, Callback<const Ranking&> callback) {
  const Top& top = The().top[type];
  if (top.list.empty()) return GetTopRank(type, std::move(callback));
  // With full pages of 20 the limit of 200 is reached after ten; from then on the same list is
  // given again.
  if (top.isLast || top.list.size() >= RANK_LOAD_MAX) return callback(Ranking(top.list));
  ReadNext(The().run, type, std::move(callback));
}

int RTDBRankControl::PlaceIn(const RTDBRankData& places, RANK_TYPE type) {
  return std::array{places.p, places.lv, places.pvp}[type];
}
// Takes the first band whose last rank isn't below `rank`, so the bands must be listed in rising
// order. With bands ending at 1, 10 and 100, rank 5 passes the first and gets the second; rank 101
// gets empty text.
std::string RTDBRankControl::GetRewardForRank(RANK_TYPE type, int rank) {
  namespace Config = ConfigManager;
  const auto& rewards = type == POWER   ? Config::RANK_REWARD_P
                        : type == LEVEL ? Config::RANK_REWARD_LV
                                        : Config::RANK_REWARD_PVP;
  std::string text;
  for (auto& [last, state] : rewards) {
    if (rank > last) continue;
    const auto row = StateAssetData::GetData(state);
    // A state without a row in the sheet adds no text.
    for (const KeyValueData& ability : row ? row->abilityList : List<KeyValueData>()) {
      const AbilityLine line = ItemInfoControl::GetAbility(ability);
      text += (text.empty() ? "" : ", ") + line.description + " +" + line.value;
    }
    break;
  }
  return text;
}
// Gives -1 too when the stored value is missing or no whole number. A failed read isn't caught
// here and reaches whoever awaits it.
Task<int> RTDBRankControl::GetPrevRanking(std::string userID, RANK_TYPE type) {
  if (userID.empty() || !FirebaseControl::rank) co_return -1;
  const Snapshot found = co_await FirebaseControl::rank->Child(PREV + userID + "/" + fields[type]).Get();
  co_return static_cast<int>(found.Whole().value_or(-1));
}

// ---------------------------------------------------------------- events

std::string RankControl::RewardIndexToString(const std::string& rewardIndex) {
  return Format(MLocaleManager::Get("RANK_INDEX"), rewardIndex);
}
void RankControl::GetRankItemData(const std::string& rankKey, int count, Callback<const List<Snapshot>&> callback) {
  Make<DBStruct<RTDBRankData>>(rankKey, FirebaseControl::rank)
      ->SetOrderByChild("s")
      ->SetLimitToLast(count)
      ->GetChildrenSnapshotAsync(std::move(callback));
}
// Unlike Tell, this doesn't look at the state of the socket first.
void RankControl::GetRank(const std::string& rankKey, Callback<JSONResponse&> callback) {
  Ask("Event.GetRank", rankKey)->Send(std::move(callback));
}
void RankControl::GetRankReward(const std::string& dateID, const std::string& missionKey,
                                Callback<JSONResponse&> callback) {
  Ask("Event.GetRankReward", dateID, missionKey)->Send(std::move(callback));
}
