/*
 * Takes a player from a stored or newly chosen sign-in to a loaded account record and tells its
 * progress through state. LogIn and RegistUser set PROCESSING and start a run; both ways lead
 * through SIGN_IN_FIREBASE to AfterSignIn, which reads the token, checks the server it names,
 * binds accountData to the database and ends at REGISTED. A run carries a copy of the current
 * Cancel, and a new run, Signout or Dispose ends it. Init has to come first, since it makes the
 * record and the providers.
 */
#include "lib/account/auth_control.h"

#include <boost/json.hpp>

#include "engine/app/files.h"
#include "engine/net/net.h"
#include "lib/account/auth_providers.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/app/version.h"
#include "lib/core/model_control.h"
#include "lib/core/util/base64.h"
#include "lib/core/util/format.h"
#include "lib/net/request.h"
#include "lib/net/server_control.h"
#include "lib/ui/mui_manager.h"

namespace M {

constinit MState<AuthControl::STATE> AuthControl::state;
std::string AuthControl::FirebaseToken, AuthControl::ClaimServer, AuthControl::Failure;
constinit Ptr<AccountData> AuthControl::accountData;
constinit Dict<REGIST_TYPE, Ptr<IAuthProcess>> AuthControl::authProcesserDic;

namespace {

constexpr const char *providerKey = "loginProvider", *accountPath = "account/", *appleKey = "APPLE_ID";
constexpr const char *mailKey = "userUUID", *passwordKey = "userPASSWORD";  // of a developer's account

constinit Ptr<User> user;
constinit Ptr<DBStruct<AccountData>> accountDBS;
std::string lastUserId;    // whose account record is held
bool isTokenRead = false;  // since the start: a later sign-in wants to know of new claims

Cancel& SigningIn() {
  static Cancel& run = *new Cancel;
  return run;
}
// Ends the run under way, then lays out a fresh Cancel. Runs hold copies of the old one, so their
// Done() turns true while the next run starts unmarked.
void EndSignIn() {  // without a trace
  SigningIn()();
  SigningIn() = Cancel();
}

void Follow(AccountData&, const Events&) {}  // the record always has a subscriber, so it follows the database

void LogFailure(REGIST_TYPE type, const std::exception& error) {
  const char* step = type == REGIST_TYPE::ASSOCIATE ? "SignInAnonymouslyAsync() error : "
                     : type == REGIST_TYPE::EDITOR  ? "SignInWithCredentialAsync() error : "
                                                    : "RegistUser() ";
  Log(Level::Error, std::string("[AuthControl] ") + step + error.what());
}

// The service's own words are for the log.
std::string Explain(REGIST_TYPE type, const std::exception& error) {
  // Asked before the connection, so that a stopped sign-in gives no text even when offline.
  if (dynamic_cast<const Stopped*>(&error)) return {};
  if (!Online()) return MLocaleManager::Get("NO_CONNECTION");
  if (type != REGIST_TYPE::GOOGLE && type != REGIST_TYPE::APPLE) return MLocaleManager::Get("AUTH_FAILED");
  const std::string_view why = error.what();
  // Both codes mean that the identity already belongs to some account; other errors get the
  // general text.
  const bool isTaken = why == "FEDERATED_USER_ID_ALREADY_LINKED" || why == "EMAIL_EXISTS";
  return Format(MLocaleManager::Get(isTaken ? "ACCOUNT_TAKEN" : "SIGN_IN_UNAVAILABLE"),
                type == REGIST_TYPE::GOOGLE ? "Google" : "Apple");
}

// The first known service in the list wins, and a user with neither counts as a guest.
REGIST_TYPE ProviderOf(const User& known) {
  for (auto& provider : known.providers) {
    if (provider == "google.com") return REGIST_TYPE::GOOGLE;
    if (provider == "apple.com") return REGIST_TYPE::APPLE;
  }
  return REGIST_TYPE::ASSOCIATE;
}

void SetState(AuthControl::STATE state) { AuthControl::state.SetState(state); }
using STATE = AuthControl::STATE;

}

const Ptr<User>& AuthControl::CurrentUser() { return user; }

void AuthControl::Init() {
  // Made once and kept through Dispose and a later Init. Sign-ins refill this object instead of
  // replacing it, so its subscribers stay.
  if (!accountData) accountData = Make<AccountData>();
  ModelControl::Regist("AccountData", accountData);
  accountData->SubscribeOnlyOne(&Follow);
  authProcesserDic = {{REGIST_TYPE::APPLE, MakeAppleProvider()}, {REGIST_TYPE::GOOGLE, MakeGoogleProvider()}};
  isTokenRead = false;
  // The settings may be lost or unreadable: the key to a guest's island must not go with them.
  if (const auto known = SignIn::Current(); known && Provider() == REGIST_TYPE::NONE)
    GameControl::PersistantMProperty().SetProperty(providerKey, NameOf(ProviderOf(*known)));
}
// Needs an earlier Init, as it uses accountData unasked. The user and the stored provider stay, so
// a later Init and LogIn can go on with them.
void AuthControl::Dispose() {
  EndSignIn();
  accountData->Unsubscribe(&Follow);
  accountDBS = nullptr;
  SetState(STATE::NONE);
  authProcesserDic.clear();
}

// A missing key and a name that is no REGIST_TYPE both give NONE, which Init and LoginOrRegist
// take as no stored sign-in.
REGIST_TYPE AuthControl::Provider() {
  auto name = GameControl::PersistantMProperty().GetString(providerKey);
  return name ? ValueNamed<REGIST_TYPE>(*name).value_or(REGIST_TYPE::NONE) : REGIST_TYPE::NONE;
}

std::string AuthControl::AppleID() { return GameControl::PersistantMProperty().GetString(appleKey).value_or(""); }
void AuthControl::SetAppleID(const std::string& id) {
  if (id.empty()) return GameControl::PersistantMProperty().Remove(appleKey);
  GameControl::PersistantMProperty().SetProperty(appleKey, id);
}

// ---------------------------------------------------------------- signing in

void AuthControl::LogIn() {
  // From any other state, ERROR for instance, a new run starts, so LogIn serves as the retry, too.
  if (state.Current() == STATE::LOGED_IN || state.Current() == STATE::PROCESSING) return;
  // The old run ends before the copy is taken; the other way round the new run would hold the
  // cancelled one.
  EndSignIn();
  const Cancel run = SigningIn();
  SetState(STATE::PROCESSING);
  LogInStart(run);
}
void AuthControl::RegistUser(REGIST_TYPE type) {
  // Stricter than LogIn: after an ERROR the way back leads through Signout, which sets LOG_OUT.
  if (state.Current() != STATE::NONE && state.Current() != STATE::LOG_OUT) return;
  EndSignIn();
  const Cancel run = SigningIn();
  SetState(STATE::PROCESSING);
  RegistStart(run, type);
}

void AuthControl::LoginOrRegist() {
  if (Provider() == REGIST_TYPE::NONE)
    RegistUser(REGIST_TYPE::ASSOCIATE);
  else
    LogIn();
}

Task<> AuthControl::RegistInEmailStart(std::string mail, std::string password) {
  try {
    user = co_await SignIn::Create(mail, password);
  } catch (const std::exception& error) {
    LogFailure(REGIST_TYPE::EDITOR, error);
    co_return SetState(STATE::ERROR);
  }
  SetState(STATE::SIGN_IN_FIREBASE);
}

// The record names the host only once it has been read; before that, or where it names none,
// SelectHost chooses. A stored "a-b-c" becomes the host "a.b.c".
Task<> AuthControl::SelectHostStart() {
  std::string host = accountData->server;
  if (host.empty()) co_return co_await ServerControl::SelectHost();
  std::replace(host.begin(), host.end(), '-', '.');  // keys of the database hold no "."
  ServerControl::SetServerAddress(host);
}

// A signed-in user is reused, because each anonymous sign-in makes a new user, while the guest's
// data hangs on the old id.
Task<> AuthControl::SignInAsGuest() {
  user = SignIn::Current();
  if (!user) user = co_await SignIn::AsGuest();
}

// Whoever hears of a state may sign out or restart: then the run is over.

Task<> AuthControl::LogInStart(Cancel run) {
  // An editor signs in again with the stored mail and password. Google and Apple players are taken
  // from the session still held, without a window; only if there is none does RegistStart ask
  // them.
  const REGIST_TYPE provider = Provider();
  try {
    if (provider == REGIST_TYPE::ASSOCIATE)
      co_await SignInAsGuest();
    else if (provider == REGIST_TYPE::EDITOR)
      user = co_await SignIn::With(
          {.mail = Secrets::Get(mailKey).value_or(""), .password = Secrets::Get(passwordKey).value_or("")});
    else
      user = SignIn::Current();
  } catch (const std::exception& error) {
    LogFailure(provider, error);
    // Set before the state, so that whoever hears ERROR can already read the reason. Signout
    // leaves it standing.
    Failure = Explain(provider, error);
    // Signout also removes the editor's stored mail and password. For the others the provider
    // stays stored, and LogIn can be tried again.
    co_return provider == REGIST_TYPE::EDITOR ? Signout() : SetState(STATE::ERROR);
  }
  if (!user) co_return (void) RegistStart(run, provider);  // it shows the service's own sign-in again
  SetState(STATE::SIGN_IN_FIREBASE);
  if (!run.Done()) co_await AfterSignIn(run);
}

Task<> AuthControl::RegistStart(Cancel run, REGIST_TYPE type) {
  try {
    // Null for types without a service, such as FACEBOOK or NONE. These end in the throw below and
    // leave the same way as a failed sign-in.
    auto* provider = authProcesserDic.Find(type);
    if (type == REGIST_TYPE::ASSOCIATE)
      co_await SignInAsGuest();
    else if (provider)
      user = co_await (*provider)->SignIn();
    else
      throw Error("not supported type : " + std::string(NameOf(type)));
  } catch (const std::exception& error) {
    LogFailure(type, error);
    Failure = Explain(type, error);
    // ERROR comes first, for the listeners, then LOG_OUT through Signout, so that RegistUser works
    // again. If a listener has already signed out or begun anew, another Signout would end that
    // new run.
    SetState(STATE::ERROR);
    if (!run.Done()) Signout();
    co_return;
  }
  SetState(STATE::SIGN_IN_FIREBASE);
  if (run.Done()) co_return;
  // Stored only for a run still wanted, or it would bring back what a Signout has just cleared. It
  // comes before AfterSignIn, so that LogIn can retry when the account could not be read.
  GameControl::PersistantMProperty().SetProperty(providerKey, NameOf(type));
  co_await AfterSignIn(run);
}

Task<> AuthControl::AfterSignIn(Cancel) {
  // Must run before ReadToken, since ForgetAccount clears the token as well. The same user signing
  // in again keeps what is held.
  if (user->id != lastUserId) ForgetAccount();
  lastUserId = user->id;
  UserControl::SetUserID(user->id);
  co_await ReadToken();
  // A token that names no server fits every server. A mismatch ends the run before the account
  // record is opened, except in QA.
  const bool isElsewhere =
      !ClaimServer.empty() && !GameControl::IsValidServerForUser(ClaimServer, GameControl::ServerID().value_or(""));
  if (!QAControl::IsQA && isElsewhere) co_return SetState(STATE::ERROR_OTHER_SERVER);
  try {
    accountDBS = Make<DBStruct<AccountData>>(accountPath + user->id);
    // Follow already subscribes to accountData, so this opens the watch at once. The awaited read
    // below makes sure that the answer is in before REGISTED is told; an account without a record
    // leaves accountData as it is.
    accountDBS->SetRefreshableData(accountData, RTDB_SYNC_TYPE::SUBSCRIBE_ONLY);
    co_await accountDBS->GetValueAsync();
  } catch (const std::exception& error) {
    LogCaught("AuthControl.AfterSignIn");
    Failure = Explain(REGIST_TYPE::ASSOCIATE, error);
    co_return SetState(STATE::ERROR);
  }
  SetState(STATE::REGISTED);
}

Task<> AuthControl::ReadToken() {
  try {
    // Passes false for the first read since Init and true for each later one; a read that fails
    // counts, too.
    FirebaseToken = co_await user->IdToken(std::exchange(isTokenRead, true));
    auto claims = DecodePayload(FirebaseToken);
    const std::string* server = claims.Find("SERVER");
    ClaimServer.clear();
    // Claims are JSON text, so a server KR1 arrives as "KR1" with its quotes, which FromText takes
    // off. A number or null starts without a quote and leaves ClaimServer empty.
    if (server && server->starts_with('"')) FromText(ClaimServer, *server);
  } catch (const std::exception& error) {
    // The error stops here, and AfterSignIn goes on with whatever token and server are held.
    Log(Level::Error, std::string("TokenAsync encountered an error: ") + error.what());
  }
}

// ---------------------------------------------------------------- linking and leaving

bool AuthControl::IsLinkedProvider(REGIST_TYPE type) {
  return type == REGIST_TYPE::GOOGLE && user &&
         std::find(user->providers.begin(), user->providers.end(), "google.com") != user->providers.end();
}

void AuthControl::Link(REGIST_TYPE type, Callback<bool, const std::string&> callback) {
  // Both refusals come before showLoading, as only the callback given to LinkStart hides it again.
  if (!user || !SignIn::Current()) return callback(false, "NOT_FOUND_USER");
  if (IsLinkedProvider(type)) return callback(false, "ALREADY_LINKED");
  MUIManager::showLoading(0.25f, true);
  LinkStart(type, [callback](bool linked, const std::string& text) {
    MUIManager::hideLoading();
    callback(linked, text);
  });
}

Task<> AuthControl::LinkStart(REGIST_TYPE type, Callback<bool, const std::string&> callback) {
  auto* provider = authProcesserDic.Find(type);
  if (!provider) co_return callback(false, "NOT_FOUND_IAUTH");
  std::string why;
  try {
    co_await (*provider)->LinkAsync(user);
  } catch (const std::exception& error) {
    why = error.what();
    Failure = Explain(type, error);
    Log(Level::Info, "[AuthControl] " + why);
  }
  if (!why.empty()) {
    // Such a failure is told twice, first in the service's own words and then as a text's key, so
    // the callback must bear two calls.
    callback(false, why);
    co_return callback(false, "ACCOUNT_LINK_FAILED");
  }
  // From now on LogIn no longer takes the player for a guest: without a kept session it opens this
  // service's sign-in instead of making a new guest.
  GameControl::PersistantMProperty().SetProperty(providerKey, NameOf(type));
  callback(true, "ACCOUNT_LINK_SUCCESS");
}

void AuthControl::ForgetAccount() {  // what belongs to an account ends with it
  // Dropped first, as its watch could otherwise fill the record again that is emptied below.
  accountDBS = nullptr;
  FirebaseToken.clear();
  ClaimServer.clear();
  // An empty record and not null, which AccountData::SetData ignores.
  if (accountData) accountData->SetData(Make<AccountData>());
}

// The run is ended first and LOG_OUT is told last, so a listener finds everything cleared and may
// start the next sign-in at once. After Dispose there is no Google provider, hence the check of
// Find.
void AuthControl::Signout() {
  EndSignIn();
  if (auto* google = authProcesserDic.Find(REGIST_TYPE::GOOGLE)) (*google)->LogOut();
  SignIn::Out();
  user = nullptr;
  ForgetAccount();
  for (const char* secret : {mailKey, passwordKey}) DurableWriter::Write(secret, [=] { Secrets::Remove(secret); });
  GameControl::PersistantMProperty().SetProperty(providerKey, nullptr);
  FirebaseControl::RefreshFCMToken = FirebaseControl::FCMToken().value_or("");  // the next account wants messages, too
  UserControl::SetUserID("");
  ServerControl::SetUserSession("");
  SetState(STATE::LOG_OUT);
}

void AuthControl::Delete(Callback<JSONResponse&> callback) {
  Ask("User.Delete")->Send([callback](JSONResponse& answer) {
    // Comes before the callback, which thus finds the player signed out. A failed request leaves
    // them signed in.
    if (answer.IsSuccess()) Signout();  // or the next start would bring the account back to life
    callback(answer);
  });
}

Dict<std::string, std::string> DecodePayload(std::string_view token) {
  // Exactly two dots are needed. Without any, first is npos, first + 1 wraps to 0 and the second
  // search fails as well, so one check covers both.
  const size_t first = token.find('.'), second = token.find('.', first + 1);
  if (second == token.npos || token.find('.', second + 1) != token.npos) {
    Log(Level::Error, "Invalid JWT token format.");
    return {};
  }
  std::string part(token.substr(first + 1, second - first - 1));
  std::replace(part.begin(), part.end(), '-', '+');
  std::replace(part.begin(), part.end(), '_', '/');
  // 10 characters lack 2 signs, 11 lack 1 and 12 none. 9 would lack 3, a length that no whole
  // number of bytes encodes to, so it is refused.
  const size_t missing = (4 - part.size() % 4) % 4;
  if (missing == 3) {
    Log(Level::Error, "Illegal base64url string!");
    return {};
  }
  part.append(missing, '=');
  Dict<std::string, std::string> claims;
  Quietly("DecodePayload", [&] {
    const boost::json::value payload = ReadJson(FromBase64(part));
    // Each value stays JSON text whatever its type, so a string keeps its quotes. as_object throws
    // if the payload is no object.
    for (auto& claim : payload.as_object()) claims[std::string(claim.key())] = boost::json::serialize(claim.value());
  });
  return claims;
}

}
