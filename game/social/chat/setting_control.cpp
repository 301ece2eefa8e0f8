/*
 * My settings for the chat are read from the log database and handed on: the banned ids and the
 * time limit to ChatControl, the watched ids to WatchData. Init empties the old data and starts
 * Load, which fills the places that the other methods write to; while a place is not there, they
 * return without doing anything. Dispose stops the loading and takes all places away. The token
 * for messages is apart from this: it is stored locally, then sent to the server.
 */
#include "game/social/chat/setting_control.h"

#include "engine/app/phone.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/ui/popups.h"

ChatBanData SettingControl::BanData;
constinit Event<> SettingControl::OnBanChange;
Ptr<WatchData> SettingControl::WatchData = Make<::WatchData>();

namespace {

struct Places {  // of my settings in the log database
  std::optional<Branch> ban;
  Ptr<DBStruct<int64_t>> chatLimit;
  Ptr<DBStruct<WatchData>> watch;
  Cancel loading;
};
Places& The() {
  static Places& places = *new Places;
  return places;
}

}

void SettingControl::Init() {
  BanData.banSet.clear();
  WatchData = Make<::WatchData>();
  Load(The().loading);
}
void SettingControl::Dispose() {
  // Loading is stopped first, or it could go on to fill the places that are emptied below.
  The().loading();
  OnBanChange.Clear();
  // The places are swapped for empty ones before the structs are disposed of, so AddBan and
  // AddWatch find nothing to write to from here on.
  const Places ended = std::exchange(The(), {});
  if (ended.chatLimit) ended.chatLimit->Dispose();
  if (ended.watch) ended.watch->Dispose();
}

Task<> SettingControl::Load(Cancel) {
  const std::string mine = SETTING + UserControl::userID();
  // Set before the wait, so a ban can be added or lifted while the list is still being read. What
  // is read is only inserted, which keeps ids added meanwhile.
  The().ban = FirebaseControl::log->Child(mine + BAN);
  try {
    const Snapshot kept = co_await The().ban->Get();
    for (const Snapshot& blocked : kept.children) BanData.banSet.insert(blocked.key);
  } catch (const std::exception&) { LogCaught("SettingControl.Load"); }  // nobody is blocked then
  // This and all that follows runs after a failed read too, then with whatever ids the set holds.
  ChatControl::ChatBan = &BanData;
  ChatControl::ServerChatLimitTime = 0;
  The().chatLimit = Make<DBStruct<int64_t>>(mine + CHAT_LIMIT, FirebaseControl::log);
  The().chatLimit->AddValueChangeListener(&SettingControl::OnChatLimitChangeHandler,
                                          [] { ChatControl::ServerChatLimitTime = 0; });  // lifted
  The().watch = Make<DBStruct<::WatchData>>(mine, FirebaseControl::log);
  The().watch->SetRefreshableData(WatchData, RTDB_SYNC_TYPE::RTDB_FIELD);
}
void SettingControl::OnChatLimitChangeHandler(const std::string&, const int64_t& limitTime) {
  ChatControl::ServerChatLimitTime = limitTime;
}

// ---------------------------------------------------------------- whom to silence

Task<> SettingControl::AddBan(std::string id) {
  // The id is taken by value because it is needed after the wait, when a caller's string may be
  // gone.
  if (id.empty() || !The().ban) co_return;
  // The set changes before the database is written, so a second call for the same id during the
  // write is told that it is there already.
  if (!BanData.banSet.insert(id).second) co_return Toast("ALREADY_CHAT_BAN");
  co_await The().ban->Child(id).Set("true");
  Toast("ADDED_CHAT_BAN");
  OnBanChange();
}
Task<> SettingControl::RemoveBan(std::string id) {
  // Erasing gives 0 for an id that is not banned, and then neither the database nor the listeners
  // are touched.
  if (!The().ban || !BanData.banSet.erase(id)) co_return;
  co_await The().ban->Child(id).Remove();
  OnBanChange();
}

// ---------------------------------------------------------------- whom to see

void SettingControl::AddWatch(const std::string& id) {
  if (id.empty() || !The().watch) return;
  // The limit is checked first, so with a full list even somebody who is on it already gets
  // WATCH_MAX.
  if (WatchData->watch.size() >= WATCH_MAX) return Toast("WATCH_MAX");
  if (WatchData->watch.Has(id)) return Toast("ALREADY_WATCH");
  The().watch->SetData(WATCH + id, true);
  Toast("WATCH_ADDED");
}
void SettingControl::AddWatchWithName(const std::string& name) {
  UserControl::GetSimpleUserDataOnce(name, [](const Dict<std::string, Ptr<UserInfoData>>& found) {
    const bool isSomebodyElse = !found.empty() && found.begin()->first != UserControl::userID();
    if (isSomebodyElse)
      AddWatch(found.begin()->first);
    else
      Toast("NOT_FOUND_USER");
  });
}
void SettingControl::RemoveWatch(const std::string& id) {
  if (!id.empty() && The().watch) The().watch->Reference().Child(WATCH + id).Remove();
}

// ---------------------------------------------------------------- messages

bool SettingControl::IsFCM() { return FirebaseControl::FCMToken().has_value(); }

Task<> SettingControl::SetFCMToken(bool isSet, Callback<> done) {
  // Kept for the answer: the new token is set before the server is asked, and a refusal puts this
  // one back.
  const auto before = FirebaseControl::FCMToken();
  std::optional<std::string> token;
  if (isSet) {
    try {
      token = co_await Phone::It()->PushToken();
    } catch (const std::exception&) { LogCaught("SettingControl.SetFCMToken"); }
    // Without a token from the phone nothing is changed or sent, but done is still called, so the
    // caller isn't left waiting.
    if (!token || token->empty()) co_return done();
  }
  FirebaseControl::SetFCMToken(token);
  auto request = Ask("Game.SetFCM");
  if (token)
    request->AddParam(*token);
  else
    request->AddParam(std::optional<std::string>());
  request->Send([before, done](JSONResponse& response) {
    if (!response.IsSuccess()) FirebaseControl::SetFCMToken(before);
    done();
  });
}
