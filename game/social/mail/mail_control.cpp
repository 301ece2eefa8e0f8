/*
 * Keeps the player's mail current and asks the server for its rewards. Init works from the current
 * user ID: it starts Scan for the sheet's letters, binds mailListData to the database and
 * registers the one-second tick, while Dispose takes the bindings down. Scan passes letters
 * without a log entry to Sort, which splits them into ready and waiting, and EachSecond sorts the
 * waiting ones again. The Receive methods go through Send, and those that cover sheet letters also
 * drop them from the local list.
 */
#include "game/social/mail/mail_control.h"

#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/social/mail/condition_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/core/time_control.h"
#include "lib/net/answer.h"
#include "lib/net/request.h"
#include "lib/ui/alarm_control.h"

int MailControl::CHECK_SECOND_LEFT = CHECK_SECOND_INTERVAL;
constinit List<Ptr<MailAssetData>> MailControl::EnableAssetMailList, MailControl::CheckAssetMailList;
Ptr<MailListData> MailControl::mailListData = Make<MailListData>();
bool MailControl::IsInitedAssetMail = false;

namespace {

constexpr const char* tick = "MailControl";

struct State {
  Ptr<DBStruct<MailListData>> mine;
  Ptr<DBStruct<MailData>> log;
  Cancel scan;
};
// Allocated once and not deleted, so no destructor runs on it at program exit.
State& The() {
  static State& state = *new State;
  return state;
}

// given runs only after a successful answer; on a failed one the caller hears nothing from here.
void Send(Ptr<JSOCRequest> request, MailControl::Rewards given) {
  request->Send([given](JSONResponse& answer) {
    if (answer.IsSuccess()) given(answer.DataAs<List<KeyValueData>>());
  });
}

void Forget(const List<std::string>& keys) {
  std::erase_if(MailControl::EnableAssetMailList,
                [&](auto& row) { return std::ranges::find(keys, row->key) != keys.end(); });
}

}

void MailControl::Init() {
  const std::string& me = UserControl::userID();
  Scan(The().scan = Cancel());
  // A fresh object for this user, so subscriptions to the former one do not carry over; pages must
  // register on the current mailListData.
  mailListData = Make<MailListData>();
  mailListData->SubscribeOnlyOne(&MailControl::MailListChangeHandler);
  The().mine = Make<DBStruct<MailListData>>(me, FirebaseControl::mail);
  The().mine->SetRefreshableData(mailListData, RTDB_SYNC_TYPE::RTDB_FIELD);
  The().log = Make<DBStruct<MailData>>(me + LOG_PATH, FirebaseControl::mail);
  The().log->SetLimitToLast(LOG_COUNT);
  TimeControl::AddSecondChangeAction(tick, &MailControl::EachSecond);
  CHECK_SECOND_LEFT = CHECK_SECOND_INTERVAL;
}
void MailControl::Dispose() {
  The().scan();
  mailListData->Unsubscribe(&MailControl::MailListChangeHandler);
  // The shared state is emptied first and the old handles disposed of afterwards, so The() no
  // longer offers them meanwhile. They are null if Init has not run.
  const State ended = std::exchange(The(), {});
  if (ended.mine) ended.mine->Dispose();
  if (ended.log) ended.log->Dispose();
  TimeControl::RemoveSecondChangeAction(tick);
  IsInitedAssetMail = false;
}

void MailControl::MailListChangeHandler(MailListData&, const Events& events) {
  const int64_t now = TimeControl::ServerUTCTime();
  for (auto& event : events) {
    // Only additions raise an alarm; changes, removals and letters already over do not.
    const auto* mail = event.type == REFRESH_TYPE::ADD ? event.As<Ptr<MailData>>() : nullptr;
    if (!mail || !*mail || IsOver((*mail)->e)) continue;
    AlarmControl::SetAlarm(event.field == "shopDic" ? SHOP_ALARM_PATH : COMMON_ALARM_PATH, now);
  }
}
// The end itself counts as over: with expires 1000, 999 is still open and 1000 is not.
bool MailControl::IsOver(int64_t expires) { return expires != 0 && TimeControl::ServerUTCTime() >= expires; }
void MailControl::GetLog(Log callback) {
  // Without an open log the callback is not called at all.
  if (The().log) The().log->GetValueAsyncAsDictionary(std::move(callback));
}

// ---------------------------------------------------------------- letters to everybody

bool MailControl::IsEnableMailAsset(const MailAssetData& row) {
  const DateTime now = TimeControl::GetDateTimeByMillseconds(TimeControl::ServerUTCTime());
  // A row without an end is never enabled, while a missing start sets no limit. The empty list is
  // tested here because ConditionControl::IsValid answers false for one.
  return row.end && now < *row.end && (!row.start || now > *row.start) &&
         (row.conditionList.empty() || ConditionControl::IsValid(row.conditionList));
}

void MailControl::Sort(const Ptr<MailAssetData>& row) {  // one with a fault costs only itself
  Quietly("MailControl", [&] {
    // Tested before either push, so a row whose condition throws lands in neither list and is not
    // tried again until the next Scan.
    const bool isEnabled = IsEnableMailAsset(*row);
    (isEnabled ? EnableAssetMailList : CheckAssetMailList).push_back(row);
    if (isEnabled) AlarmControl::SetAlarm(COMMON_ALARM_PATH, TimeControl::ServerUTCTime());
  });
}

Task<> MailControl::Scan(Cancel) {
  EnableAssetMailList.clear();
  CheckAssetMailList.clear();
  const DateTime now = TimeControl::GetDateTimeByMillseconds(TimeControl::ServerUTCTime());
  const std::string log = UserControl::userID() + LOG_PATH + "/";
  List<std::pair<Ptr<MailAssetData>, Task<Snapshot>>> reads;  // all at once
  for (auto [key, row] : MailAssetData::dataDic)
    if (row->end && *row->end > now) reads.emplace_back(row, FirebaseControl::mail->Child(log + row->key).Get());
  for (auto& [row, read] : reads) {
    try {
      // An entry in the log under the row's key means it was already taken. A failed read leaves
      // out that row alone, and the loop goes on with the rest.
      if ((co_await read).json.empty()) Sort(row);
    } catch (const std::exception&) { LogCaught("MailControl"); }
  }
  // Opens the gate for EachSecond, which leaves the lists alone while they are still being filled.
  IsInitedAssetMail = true;
}

void MailControl::EachSecond() {
  // The counter stands still until the scan is done. From 60, the first 59 ticks return here and
  // the 60th sorts.
  if (!IsInitedAssetMail || --CHECK_SECOND_LEFT > 0) return;
  CHECK_SECOND_LEFT = CHECK_SECOND_INTERVAL;
  const size_t before = EnableAssetMailList.size();
  // The list is swapped out first because Sort pushes rows that still wait back into it; looping
  // over the live list would change it underfoot.
  for (auto& row : std::exchange(CheckAssetMailList, {})) Sort(row);
  // Sort only adds to the enabled list, so a larger size means new letters. Rows that have ended
  // meanwhile stay in it, which is why readers test IsEnableMailAsset again.
  if (EnableAssetMailList.size() > before) mailListData->Refresh();  // an open list shows the new ones
}

// ---------------------------------------------------------------- taking it

void MailControl::ReceiveAsset(const std::string& assetID, Rewards given) {
  Send(Ask("Mail.ReceiveAsset", assetID), [assetID, given](const List<KeyValueData>& rewards) {
    // Forgotten before given runs, so a page that refreshes in the callback no longer finds the
    // letter.
    Forget({assetID});
    given(rewards);
  });
}
void MailControl::Receive(const std::string& mailID, Rewards given) { Send(Ask("Mail.Receive", mailID), given); }
void MailControl::ReceiveShop(const std::string& mailID, Rewards given) {
  Send(Ask("Mail.ReceiveShop", mailID), given);
}
void MailControl::ReceiveAll(Rewards given) {
  List<std::string> keys;
  for (auto& row : EnableAssetMailList)
    if (IsEnableMailAsset(*row)) keys.push_back(row->key);
  // The keys are kept with the request, so a letter that becomes ready before the answer is not
  // forgotten with them. The request goes out even with no keys.
  Send(Ask("Mail.ReceiveAll", keys), [keys, given](const List<KeyValueData>& rewards) {
    Forget(keys);
    given(rewards);
  });
}
void MailControl::ReceiveShopAll(Rewards given) { Send(Ask("Mail.ReceiveShopAll"), given); }
