/*
 * Opens the cloud databases of the server the player belongs to and shares answers read from the
 * configuration database. Init starts InitInternal, which sets up the cloud, settles on a server
 * (the stored one or one recommended for the region) and lets SetRTDB fill the static branches
 * that the rest of the program reads. The outcome shows in state: it leaves READY for INITIALIZED
 * or ERROR, and ApplicationManager::Prepare waits for that. Dispose brings it back to READY, so
 * that Init can run again.
 */
#include "lib/account/firebase_control.h"

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "engine/app/phone.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/net/server_control.h"

namespace M {

constinit MState<FirebaseControl::STATE> FirebaseControl::state;
constinit std::optional<Branch> FirebaseControl::config, FirebaseControl::database, FirebaseControl::run,
    FirebaseControl::mail, FirebaseControl::league, FirebaseControl::rank, FirebaseControl::log;
std::string FirebaseControl::RefreshFCMToken;

namespace {

constinit Dict<std::string, Task<Branch>> others;  // data databases of other servers, open or opening
struct Answer {
  Task<Snapshot> task;
  double asked;
};
constinit Dict<std::string, Answer> answers;  // of the directory

// Result() rethrows what ended the task, and that tells a failure. A task still under way counts
// as not failed, so callers share it instead of asking twice.
template <class T> bool HasFailed(const Task<T>& task) {
  try {
    if (task.Done()) (void)task.Result();
    return false;
  } catch (const std::exception&) { return true; }
}

Cancel& Starting() {
  static Cancel& starting = *new Cancel;
  return starting;
}

MProperty& Shipped() { return MProperty::Get("ApplicationManager", MProperty::RESOURCES); }
MProperty& Kept() { return MProperty::Get("ApplicationManager", MProperty::PERSISTANT); }

void OnTokenReceived(const std::string& token) {
  FirebaseControl::RefreshFCMToken = token;
  FirebaseControl::SetFCMToken(token);
}

struct NotListed : Error {
  using Error::Error;
};
struct Databases {  // of one server
  std::string prefix, domain;
  Branch Open(const std::string& name) const { return Branch::At("https://" + prefix + "-" + name + "." + domain); }
};
// Throws NotListed when prefix or domain is missing or no text. A failed read comes out as another
// exception, and InitInternal depends on the difference: only an unlisted server may be replaced.
// The ID is taken by value because the coroutine uses it after the caller has gone on.
Task<Databases> DatabasesOf(std::string serverID) {
  const Snapshot place = co_await FirebaseControl::config->Child(serverID + "/db").Get();
  const auto text = [&](std::string_view key) {
    for (const Snapshot& child : place.children)
      if (child.key == key && child.Text()) return *child.Text();
    throw NotListed("no database of server " + serverID);
  };
  co_return Databases{.prefix = text("prefix"), .domain = text("domain")};
}

}

std::optional<std::string> FirebaseControl::FCMToken() { return Kept().GetString(FCM); }
void FirebaseControl::SetFCMToken(std::optional<std::string> token) {
  if (token)
    Kept().SetProperty(FCM, *token);
  else
    Kept().SetProperty(FCM, nullptr);
}

void FirebaseControl::Init() {
  // The old Cancel may have been called by Dispose, so each start gets a new one.
  Starting() = Cancel();
  InitInternal(Starting());
}

void FirebaseControl::Dispose() {
  Starting()();
  database.reset();  // a push token that no log-in has taken along waits for the next
  others.clear();
  answers.clear();
  // Prepare waits for state to leave READY. With the old outcome still there, the next start would
  // go on before its databases are open.
  state.SetState(STATE::READY);
}

Task<> FirebaseControl::InitInternal(Cancel) {
  co_await NextFrame();  // whoever waits for the outcome listens by then
  try {
    Cloud::Configure(Shipped().GetString("firebaseApiKey").value_or(""),
                     Shipped().GetString("authEmulator").value_or(""),
                     Shipped().GetString("databaseEmulator").value_or(""));
    // Dispose leaves this handler registered. Removing it first keeps a second Init from handling
    // each token twice.
    Phone::It()->onPushToken.Remove(&OnTokenReceived);
    Phone::It()->onPushToken.Add(&OnTokenReceived);
    config = Branch::At(Shipped().GetString("configDB").value_or(""));
    // Nobody waits here: the task stays in answers, where the next request for this path finds it.
    ReadConfig("qaVer");  // the start will want to know
    if (GameControl::ServerID().value_or("").empty()) co_await SetRecommandServerAsync();
    // C++ allows no co_await inside a catch block, so the handler only sets this flag and the
    // second choice is made below. If that server isn't listed either, the outer catch ends in
    // ERROR.
    bool isGone = false;
    try {
      co_await SetRTDB(GameControl::ServerID().value_or(""));
    } catch (const NotListed&) {
      if (SignIn::Current()) throw;  // whoever has a character there must not be sent elsewhere
      isGone = true;
    }
    if (isGone) {
      co_await SetRecommandServerAsync();
      co_await SetRTDB(GameControl::ServerID().value_or(""));
    }
    state.SetState(STATE::INITIALIZED);
  } catch (const std::exception& error) {
    Log(Level::Error, std::string("[FirebaseControl] InitInternal() error : ") + error.what());
    state.SetState(STATE::ERROR);
  }
}

// Age counts from the asking, not from the arrival: an answer asked for at 100 is shared at 109.9,
// while at 110 the place is read again. A failed answer is replaced at once, whatever its age. The
// branch is opened from the property, so this doesn't depend on config being set.
Task<Snapshot> FirebaseControl::ReadConfig(std::string path) {
  constexpr double fresh = 10;  // seconds
  const Answer* known = answers.Find(path);
  if (known && Time::RealWithSleep() < known->asked + fresh && !HasFailed(known->task)) return known->task;
  const Branch place = Branch::At(Shipped().GetString("configDB").value_or("")).Child(path);
  return (answers[path] = {place.Get(), Time::RealWithSleep()}).task;
}

// Picks at random among the servers whose "rec" holds the player's region, and takes
// DEFAULT_SERVER if there are none. The choice is stored through GameControl, from where
// InitInternal reads it back for SetRTDB.
Task<> FirebaseControl::SetRecommandServerAsync() {
  Snapshot info = co_await config->Child("info").Get();
  const std::string region = MLocaleManager::ISOCodeFromRegion();
  List<std::string> near;
  for (const Snapshot& server : info.children) {
    // New for each row: a row without "rec" counts for no region instead of inheriting the list of
    // the row before.
    List<std::string> recommended;
    Quietly("FirebaseControl", [&] {
      boost::json::value row;
      FromText(row, server.json);
      if (const auto* regions = row.as_object().if_contains("rec")) FromJson(recommended, *regions);
    });
    if (std::ranges::count(recommended, region)) near.push_back(server.key);
  }
  GameControl::SetServerID(near.empty() ? DEFAULT_SERVER : near[Random::Whole(0, static_cast<int>(near.size()))]);
}

Task<> FirebaseControl::SetRTDB(std::string serverID) {
  if (serverID.empty()) throw Error("no server is chosen");
  // Asked for before the wait below, so both reads are under way together. The branches are
  // assigned after both have succeeded; a failure leaves them as they were. A port that is no
  // whole number becomes 0.
  const Task<Snapshot> port = config->Child(serverID + "/port").Get();
  const Databases server = co_await DatabasesOf(serverID);
  ServerControl::TCP_PORT = static_cast<int>((co_await port).Whole().value_or(0));
  database = server.Open("data");
  run = server.Open("run");
  mail = server.Open("mail");
  rank = server.Open("ranking");
  league = server.Open("league");
  log = server.Open("log");
}

namespace {

Task<Branch> OpenData(std::string serverID) { co_return (co_await DatabasesOf(serverID)).Open("data"); }

}

// Keeps the task, not the finished branch: whoever asks while the database is still opening gets
// the same task.
Task<Branch> FirebaseControl::GetFirebaseDatabaseAsync(std::string serverID) {
  auto* known = others.Find(serverID);
  if (known && !HasFailed(*known)) return *known;
  return others[serverID] = OpenData(serverID);  // after a failure the next request tries again
}

}
