// Signs the player in, keeps them signed in, and links a guest to an account of another service.
#pragma once
#include "engine/cloud/cloud.h"
#include "lib/core/refreshable_data.h"
#include "lib/core/state.h"

namespace M {

class JSONResponse;

struct AccountData : RefreshableData<AccountData> {  // written by the server
  std::string server;                                // the game host, "." written as "-"
  int64_t ban = 0;                                   // until then, ms since 1970
  std::string state;                                 // why
  int64_t create = 0, auth = 0;
  std::string fcm;
  void SetData(Ptr<const AccountData> data) override {
    if (data) RefreshableData::SetData(data);  // no data changes nothing
  }
  FIELDS(AccountData, RefreshableData, server, ban, state, create, auth, fcm)
};

struct IAuthProcess : Counted {  // one service that knows players
  virtual Task<Ptr<User>> SignIn() = 0;
  virtual Task<> LinkAsync(Ptr<User>) = 0;
  virtual void LogOut() {}
};

ENUM(REGIST_TYPE, NONE, EDITOR, ASSOCIATE, FACEBOOK, GOOGLE, APPLE)  // ASSOCIATE: a guest

class AuthControl {
 public:
  enum class STATE {
    NONE,
    LOG_OUT,
    PROCESSING,
    SIGN_IN_FIREBASE,
    REGISTED,
    LOGED_IN,
    CHANGE_CHANNEL = 10,
    SESSION_EXPIRED,
    BAN,
    ERROR = 100,
    ERROR_OTHER_SERVER
  };
  using REGIST_TYPE = M::REGIST_TYPE;
  static MState<STATE> state;
  static std::string FirebaseToken, ClaimServer;  // the last identity token, and the server it names
  static Ptr<AccountData> accountData;
  static Dict<REGIST_TYPE, Ptr<IAuthProcess>> authProcesserDic;

  static void Init(), Dispose();
  static const Ptr<M::User>& CurrentUser();
  static REGIST_TYPE Provider();  // kept on the device; NONE: never signed in here
  static std::string AppleID();   // kept, too: who has signed in with Apple on this very device
  static void SetAppleID(const std::string&);
  static bool IsLogin() { return state.Current() == STATE::LOGED_IN; }
  static void LogIn();                  // again, with the kept provider
  static void RegistUser(REGIST_TYPE);  // for the first time
  static void LoginOrRegist();          // whichever it takes; new: a guest
  static Task<> SelectHostStart();      // the game host that the account names, else the one with the least load
  static void Link(REGIST_TYPE, Callback<bool, const std::string&> callback);  // tells a text's key, or an error
  static bool IsLinkedProvider(REGIST_TYPE);
  static std::string Failure;  // why the last sign-in or link failed, for the player; empty: the player turned back
  static Task<> RegistInEmailStart(std::string mail, std::string password);
  static void Signout();
  static void Delete(Callback<JSONResponse&>);

 private:
  static Task<> LogInStart(Cancel), RegistStart(Cancel, REGIST_TYPE), AfterSignIn(Cancel), ReadToken();
  static Task<> LinkStart(REGIST_TYPE, Callback<bool, const std::string&>);
  static Task<> SignInAsGuest();
  static void ForgetAccount();
};

Dict<std::string, std::string> DecodePayload(std::string_view token);  // claims as JSON; empty: no such token

}
