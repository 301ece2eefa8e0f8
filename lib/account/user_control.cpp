/*
 * Keeps the signed-in player's record and those of other players that were looked up, and writes
 * whether this player is on line. SetUserID ties the one lasting `mine` record to the new player's
 * place in the database, and also enters it among the known records. Pause, quit, resume and
 * log-in all pass through WritePresence, which needs the place that SetUserID made. The searches
 * by name and LoadUserInfoDataOnce go to the database each time and leave the known records alone.
 */
#include "lib/account/user_control.h"

#include "lib/account/auth_control.h"
#include "lib/core/message_center.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/http_request.h"
#include "lib/net/request.h"
#include "lib/ui/alarm_control.h"

namespace M {

constinit Event<const std::string&> UserControl::OnSetUserIDEvent;

namespace {

struct Known {  // one player's record and what keeps it fresh
  Ptr<UserInfoData> data;
  Ptr<DBStruct<UserInfoData>> place;
  int64_t read = 0;  // when it was last asked for
};
struct State {
  std::string userID, presence = "ON";
  Ptr<UserInfoData> mine = Make<UserInfoData>();
  Ptr<DBStruct<UserInfoData>> myPlace;
  Dict<std::string, Known> known;
};
State& The() {
  static State& state = *new State;
  return state;
}

void Read(Known& player) {
  // Stamped at the asking, so requests within the next minute don't read again once the record has
  // data.
  player.read = TimeControl::ServerUTCTime();
  player.place->GetValueAsync([](const Ptr<UserInfoData>&) {});  // into its record
}

// A record without data is outdated at every request. One with subscribers never is, as the
// database keeps it current. Any other may be 60 seconds old; at 61 it is read again.
bool IsOutdated(const Known& player) {  // or the last read has failed
  if (!player.data->IsSet()) return true;
  const bool isFollowed = player.data->GetTotalSubscribeCount() > 0;
  return !isFollowed && TimeControl::ServerUTCTime() - player.read > 60 * TimeControl::SEC_TIMESTAMP;
}

void WritePresence(const char* presence) {
  The().presence = presence;
  if (!The().myPlace) return;
  Dict<std::string, std::string> change{{"state", ToText(The().presence)}};
  // Server time is 0 until it is known. "last" is then left out, so the stored time isn't
  // overwritten with 0.
  if (const int64_t now = TimeControl::ServerUTCTime()) change["last"] = std::to_string(now);
  The().myPlace->UpdateData(std::move(change));
}
void GoOnLine(const MNotification&) { WritePresence("ON"); }
void GoOffLine(const MNotification&) { WritePresence("OFF"); }
void OnAuthState(const AuthControl::STATE& state) {
  if (state == AuthControl::STATE::LOGED_IN) WritePresence("ON");
}

constexpr const char* lastLetter = "\xEF\xA3\xBF";  // behind every name that begins with the text

}

void UserControl::Init() {
  MNotificationManager::AddObserver(MMessage::M_APPLICATION_PAUSE, &GoOffLine);
  MNotificationManager::AddObserver(MMessage::M_APPLICATION_QUIT, &GoOffLine);
  MNotificationManager::AddObserver(MMessage::M_APPLICATION_RESUME, &GoOnLine);
  AuthControl::state.AddStateChangeHandler(&OnAuthState);
}
void UserControl::Dispose() {
  The().userID.clear();
  The().myPlace = nullptr;
  The().known.clear();
  MNotificationManager::RemoveObserver(&GoOffLine);
  MNotificationManager::RemoveObserver(&GoOnLine);
  AuthControl::state.RemoveStateChangeHandler(&OnAuthState);
}

const std::string& UserControl::userID() { return The().userID; }
const Ptr<UserInfoData>& UserControl::MyUserInfoData() { return The().mine; }

// An empty ID signs the player out. The same `mine` object serves one player after another, so
// whoever holds it needn't fetch it again. The event comes last: its listeners already find the
// new ID, header and place.
void UserControl::SetUserID(const std::string& id) {
  State& my = The();
  if (!my.userID.empty()) {
    // Must come before userID changes, or the old player's entry would keep pointing to `mine`,
    // which soon holds somebody else's data.
    my.known.Remove(my.userID);
    my.myPlace = nullptr;
  }
  my.userID = my.mine->id = id;
  if (id.empty()) {
    HeaderData::RemoveData("id");
  } else {
    HeaderData::SetData("id", id);
    my.myPlace = Make<DBStruct<UserInfoData>>(USER_INFO_PATH + id);
    my.myPlace->SetRefreshableData(my.mine, RTDB_SYNC_TYPE::ALWAYS);
    // GetUserInfoData with one's own ID thus returns `mine` rather than a second record. Its read
    // time starts at 0, so the first request without subscribers reads it once more.
    my.known[id] = {my.mine, my.myPlace};
  }
  AlarmControl::BelongTo(id);
  OnSetUserIDEvent(id);
}

// Returns the record at once, possibly still without data; the callback is the way to learn when
// it is filled. Later calls with the same ID get the same object until SetUserID or Dispose
// removes the entry. An empty ID gives null and drops the callback.
Ptr<UserInfoData> UserControl::GetUserInfoData(const std::string& id, Callback<UserInfoData&> callback) {
  if (id.empty()) return {};
  Known& player = The().known[id];
  if (!player.data) {
    player = {Make<UserInfoData>(), Make<DBStruct<UserInfoData>>(USER_INFO_PATH + id)};
    player.data->id = id;
    player.place->SetRefreshableData(player.data, RTDB_SYNC_TYPE::SUBSCRIBE_ONLY);
  }
  if (IsOutdated(player)) Read(player);
  const Ptr<UserInfoData> data = player.data;  // the callback may look up others
  data->GetDataOrWait(callback);               // also when this read fails and a later one doesn't
  return data;
}

// Makes a record of its own that nothing refreshes afterwards. The ID is set by hand, since it
// isn't among the stored fields.
Task<Ptr<UserInfoData>> UserControl::LoadUserInfoDataOnce(std::string id, std::optional<Branch> database) {
  const auto data = co_await Make<DBStruct<UserInfoData>>(USER_INFO_PATH + id, database)->GetValueAsync();
  if (data) data->id = id;
  co_return data;
}

// Keyboards add a blank behind a word: no name ends with one.
void UserControl::FindSimpleUserDataOnce(const std::string& typed, Found found, Callback<const std::string&> failed) {
  if (!found) return;
  const std::string begins(Trim(typed));
  // "Ann " becomes the range from "Ann" to "Ann" plus lastLetter: it takes in "Ann" and "Anna" but
  // not "Bob". At most 30 players come back.
  Make<DBStruct<UserInfoData>>(USER_INFO_PATH)
      ->SetOrderByChild("name")
      ->SetStartAt(begins)
      ->SetEndAt(begins + lastLetter)
      ->SetLimitToFirst(30)
      ->GetValueAsyncAsDictionary(std::move(found), std::move(failed));
}
void UserControl::GetSimpleUserDataOnce(const std::string& typed, Found found, Callback<const std::string&> failed) {
  if (!found) return;
  Make<DBStruct<UserInfoData>>(USER_INFO_PATH)
      ->SetOrderByChild("name")
      ->SetEqualTo(std::string(Trim(typed)))
      ->GetValueAsyncAsDictionary(std::move(found), std::move(failed));
}
void UserControl::ChangeName(const std::string& name, Callback<JSONResponse&> callback) {
  Ask("User.ChangeName", name)->Send(std::move(callback));
}

}
