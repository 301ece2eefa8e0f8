/*
 * Signs players in with the identity service and keeps the one who is in, in memory and in the
 * device's secret store. The ways in meet in Authenticate, which takes the tokens, reads the
 * profile and makes the account current. Tokens are handed out by Account::IdToken, which
 * refreshes them when they near their end. The one Session is shared by all of this, and the
 * player can change during any wait, so coroutines compare CurrentUser with their account before
 * they touch it. UserChanged tells the database to start its streams again.
 */
#include <boost/json.hpp>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/app/frame.h"
#include "engine/cloud/account.h"
#include "engine/cloud/browser.h"
#include "engine/cloud/tree.h"
#include "engine/net/net.h"

namespace M {

namespace {

using Json = boost::json::object;
constexpr const char* secret = "signedIn";  // where the user is kept between runs
constexpr double early = 300;               // seconds before a token's end

struct Account final : User {
  std::string refreshToken, idToken;
  double until = 0;  // of the idToken
  Task<std::string> refreshing;

  Task<std::string> IdToken(bool fresh) override;
  Task<> Link(Credential) override;
  Task<> LinkInBrowser(std::string provider) override;
  // The idToken and its end are not listed, so an account read back has until at 0 and its first
  // IdToken refreshes.
  FIELDS(Account, id, name, providers, refreshToken)
};

struct Session {
  CloudAddresses addresses;
  // A null pointer is something else: the store was read, or the player signed out, and nobody is
  // in.
  std::optional<Ptr<Account>> user;  // none: not read yet
};
Session& TheSession() {
  static Session& session = *new Session;
  return session;
}

bool IsOnThisMachine(std::string_view peer) {
  // The colon belongs to the comparison: without it a longer host name that merely begins with
  // localhost would pass.
  return peer.empty() || peer.starts_with("127.0.0.1:") || peer.starts_with("localhost:") || peer.starts_with("[::1]:");
}

Ptr<Account> ReadStoredUser() {
  const auto text = Secrets::Get(secret);  // throws when it can't tell
  auto kept = Make<Account>();
  if (text) Quietly("SignIn", [&] { FromText(*kept, *text); });
  // Without an id or a refresh token nothing can be done with the account, so it counts as nobody.
  return kept->id.empty() || kept->refreshToken.empty() ? Ptr<Account>() : kept;
}
Ptr<Account> CurrentUser() {
  auto& user = TheSession().user;
  // If the reading throws, user stays unset and the next call tries again.
  if (!user) Quietly("SignIn", [&] { user = ReadStoredUser(); });
  return user.value_or(nullptr);
}

void SetCurrentUser(const Ptr<Account>& account) {
  // Compared before the session is changed. A refresh stores the same account with new tokens, and
  // that must not restart the database's streams.
  const bool isOther = CurrentUser() != account;
  TheSession().user = account;
  // The text is made here, so later changes to the account don't reach a write that is still
  // waiting.
  DurableWriter::Write(secret, [text = ToText(*account)] { Secrets::Set(secret, text); });
  if (isOther) UserChanged()();
}

std::string Text(const Json& json, std::string_view name) {
  const auto* value = json.if_contains(name);
  return value && value->is_string() ? std::string(value->get_string()) : std::string();
}

// Tells a decision of the service from a failure on the way to it; CurrentToken treats the two
// differently.
struct Refusal : Error {  // in the service's own word
  using Error::Error;
};

// What the service answers.
Task<Json> AskService(std::string service, std::string method, std::string type, std::string body) {
  const auto& [apiKey, peer, database] = TheCloud();
  // A peer plays several services, so the service's name becomes the first part of its path.
  Request request{.url = (peer.empty() ? "https://" : "http://" + peer + "/") + service + "/v1/" + method +
                         "?key=" + Escaped(apiKey),
                  .method = "POST",
                  .body = body,
                  .headers = {{"Content-Type", type}}};
  const Reply reply = co_await Send(request);
  // Only a refusal has a body worth reading; with other faults the service itself has said
  // nothing.
  if (reply.fault != Reply::None && reply.fault != Reply::Refused) throw Error("sign-in: " + reply.error);
  Json answer;
  try {
    answer = ReadJson(reply.body).as_object();
  } catch (const std::exception&) {}
  if (reply.fault == Reply::None) co_return answer;
  const auto* error = answer.if_contains("error");
  const std::string message = error && error->is_object() ? Text(error->get_object(), "message") : "";
  const std::string word = message.substr(0, message.find(' '));  // "WEAK_PASSWORD : at least six characters"
  // "Invalid value" gives "Invalid", whose small letters show that it is prose; then the whole
  // message goes into a plain Error.
  const bool isWord = !word.empty() && word.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ_") == word.npos;
  if (isWord) throw Refusal(word);
  throw Error("sign-in: " + (message.empty() ? reply.error : message));
}
Task<Json> AskAccounts(std::string method, Json body) {
  return AskService("identitytoolkit.googleapis.com", method, "application/json", boost::json::serialize(body));
}

void TakeTokens(Account& account, const std::string& idToken, const std::string& refreshToken,
                const std::string& seconds) {
  // Checked before anything is assigned, so a bad answer leaves the account's old tokens in place.
  if (idToken.empty() || refreshToken.empty()) throw Error("NO_TOKEN");
  account.idToken = idToken;
  account.refreshToken = refreshToken;
  // "3600" lets the token end in an hour, and IdToken renews it after 3300 seconds. An empty text
  // counts as 0, so the next call renews it at once.
  account.until = Time::RealWithSleep() + std::strtod(seconds.c_str(), nullptr);
}

Task<> ReadProfile(Ptr<Account> account) {
  const Json answer = co_await AskAccounts("accounts:lookup", {{"idToken", account->idToken}});
  const auto& user = answer.at("users").as_array().at(0).as_object();
  account->name = Text(user, "displayName");
  // Linking reads the profile of the same account again; without this its providers would be
  // listed twice.
  account->providers.clear();
  if (const auto* providers = user.if_contains("providerUserInfo"))
    for (auto& provider : providers->as_array()) account->providers.push_back(Text(provider.as_object(), "providerId"));
}

// Signs in, or gives `linked` one provider more.
Task<Ptr<User>> Authenticate(std::string method, Json body, Ptr<Account> linked = nullptr) {
  body["returnSecureToken"] = true;
  // With a token in the body the service adds the provider to that account instead of signing in
  // to another.
  if (linked) body["idToken"] = co_await linked->IdToken(false);
  const Json answer = co_await AskAccounts(method, body);
  // The account belongs to someone else, or the mail is known from another provider: no token comes with it.
  if (const std::string refusal = Text(answer, "errorMessage"); !refusal.empty()) throw Error(refusal);
  if (answer.contains("needConfirmation")) throw Error("NEED_CONFIRMATION");
  const std::string id = Text(answer, "localId");
  // A link must come back with the same id; otherwise another account's tokens would get into this
  // one.
  if (id.empty() || (linked && linked->id != id)) throw Error("NO_TOKEN");
  // A linked account is changed in place, so those who hold the User see the new provider.
  auto account = linked ? linked : Make<Account>();
  account->id = id;
  TakeTokens(*account, Text(answer, "idToken"), Text(answer, "refreshToken"), Text(answer, "expiresIn"));
  // Only a new guest skips this, having neither name nor provider to read.
  if (linked || method != "accounts:signUp" || body.contains("email")) {
    try {
      co_await ReadProfile(account);
    } catch (const std::exception&) { LogCaught("SignIn"); }  // the player is in all the same
  }
  // Someone else may have signed in while a link was under way; then the account keeps its tokens
  // but doesn't become current.
  if (!linked || CurrentUser() == linked) SetCurrentUser(account);
  co_return account;
}

Task<Ptr<User>> AuthenticateWith(Credential credential, Ptr<Account> linked = nullptr) {
  if (credential.provider.empty() || credential.provider == "password")
    return Authenticate(linked ? "accounts:signUp" : "accounts:signInWithPassword",
                        {{"email", credential.mail}, {"password", credential.password}}, linked);
  Dict<std::string, std::string> form{{"id_token", credential.idToken}, {"providerId", credential.provider}};
  if (!credential.nonce.empty()) form["nonce"] = credential.nonce;
  return Authenticate("accounts:signInWithIdp", {{"requestUri", "http://localhost"}, {"postBody", Form(form)}}, linked);
}

bool TurnedBack(double since) {  // they are in the game again, and have closed the browser perhaps
  constexpr double quick = 2;    // seconds: the finger that opened it may still tap
  // The back press is used up here, so the game doesn't act on it as well. With the browser opened
  // at second 100, a touch at 101.5 is ignored and one at 102.5 turns back.
  const auto& touches = TheDeviceInput().touches;
  return std::exchange(TheDeviceInput().back, false) ||
         (Time::Real() > since + quick &&
          std::any_of(touches.begin(), touches.end(), [](auto& touch) { return touch.what == Touch::Down; }));
}

Task<Ptr<User>> AuthenticateInBrowser(std::string provider, Ptr<Account> linked = nullptr) {
  // Listens before the address is asked for and until this coroutine ends. Turning back destroys
  // it, and that wakes the waiting thread.
  BrowserReturn visit;
  const Json way =
      co_await AskAccounts("accounts:createAuthUri", {{"providerId", provider}, {"continueUri", visit.Address()}});
  Device::OpenUrl(Text(way, "authUri"));
  const auto returned = visit.Wait();
  for (const double opened = Time::Real(); !returned.Done() && !TurnedBack(opened);) co_await NextFrame();
  // Empty when the player turned back or nobody came in time; both end as Stopped, like an error
  // reported in the address.
  const std::string address = returned.Done() ? returned.Result() : "";
  if (address.empty() || address.find("error=") != address.npos) throw Stopped("CANCELED");
  co_return co_await Authenticate("accounts:signInWithIdp",
                                  {{"requestUri", address}, {"sessionId", Text(way, "sessionId")}}, linked);
}

Task<std::string> Refresh(Ptr<Account> account) {
  Json answer;
  try {
    answer = co_await AskService("securetoken.googleapis.com", "token", "application/x-www-form-urlencoded",
                                 Form({{"grant_type", "refresh_token"}, {"refresh_token", account->refreshToken}}));
  } catch (const Error& error) {
    // Nothing else ends a stored user: a guest's account would be lost with it.
    for (std::string_view word : {"INVALID_REFRESH_TOKEN", "TOKEN_EXPIRED", "USER_DISABLED", "USER_NOT_FOUND"})
      if (word == error.what() && CurrentUser() == account) SignIn::Out();
    throw;
  }
  TakeTokens(*account, Text(answer, "id_token"), Text(answer, "refresh_token"), Text(answer, "expires_in"));
  // Stores the refresh token, which may be a new one. If the player has changed meanwhile, the
  // account is updated but not stored.
  if (CurrentUser() == account) SetCurrentUser(account);
  co_return account->idToken;
}

Task<std::string> Account::IdToken(bool fresh) {
  if (!fresh && Time::RealWithSleep() < until - early) co_return idToken;
  // A refresh under way is joined, even by callers who want a fresh token.
  if (refreshing.Done()) refreshing = Refresh(this);
  // Waits on a copy, since a later call can put a new task in refreshing.
  const auto shared = refreshing;
  co_return co_await shared;
}
Task<> Account::Link(Credential credential) { co_await AuthenticateWith(credential, this); }
Task<> Account::LinkInBrowser(std::string provider) { co_await AuthenticateInBrowser(provider, this); }

}

void Cloud::Configure(std::string apiKey, std::string signInPeer, std::string databasePeer) {
  if (!IsOnThisMachine(signInPeer) || !IsOnThisMachine(databasePeer))
    throw Error("a cloud peer runs on this machine only");
  CloudAddresses addresses{std::move(apiKey), std::move(signInPeer), std::move(databasePeer)};
  // Other addresses mean another store of users, so the session forgets its user and CurrentUser
  // reads the kept one again. With the same addresses the user in memory stays.
  Session& session = TheSession();
  // A device without space may hold the user nowhere else. Whether the service still knows them is asked again.
  if (session.addresses != addresses) session = {std::move(addresses), {}};
  // An end at 0 makes the next IdToken ask the service.
  if (const auto user = CurrentUser()) user->until = 0;
  // Raised for the same user too, so that running streams move to the new addresses.
  UserChanged()();
}
const CloudAddresses& TheCloud() { return TheSession().addresses; }

Event<>& UserChanged() {
  static auto& changed = *new Event<>;
  return changed;
}
Task<std::string> CurrentToken(bool fresh) {
  const auto user = CurrentUser();
  if (!user) co_return "";
  try {
    co_return co_await user->IdToken(fresh);
  } catch (const Refusal&) {  // of their key, too: what is open to all can still be read
  } catch (const Error&) {
    // If the player has changed, the failure concerns an account that is no longer in, and the
    // caller goes on without a token.
    if (CurrentUser() == user) throw;
  }
  co_return "";
}

Ptr<User> SignIn::Current() { return CurrentUser(); }
Task<Ptr<User>> SignIn::AsGuest() {
  // CurrentUser has just tried to read the store, so a user still unset means that it could not be
  // read.
  if (!CurrentUser() && !TheSession().user)
    throw Error("nobody knows whose island this device holds");  // a new key would replace it
  co_return co_await Authenticate("accounts:signUp", Json());
}
Task<Ptr<User>> SignIn::With(Credential credential) { return AuthenticateWith(std::move(credential)); }
Task<Ptr<User>> SignIn::Create(std::string mail, std::string password) {
  return Authenticate("accounts:signUp", Json{{"email", mail}, {"password", password}});
}
Task<Ptr<User>> SignIn::InBrowser(std::string provider) { return AuthenticateInBrowser(std::move(provider)); }
void SignIn::Out() {
  // This call also reads the store if that hasn't happened yet, which the next check relies on.
  const bool wasIn = bool(CurrentUser());
  if (!TheSession().user) return;  // nobody has come in, and the key that can't be read may be a guest's only one
  // A null account, not an unset one: otherwise CurrentUser would read the store again, perhaps
  // before the removal is done.
  TheSession().user = Ptr<Account>();
  DurableWriter::Write(secret, [] { Secrets::Remove(secret); });
  if (wasIn) UserChanged()();
}

}
