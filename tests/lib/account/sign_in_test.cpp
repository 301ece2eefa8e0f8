#include <gmock/gmock.h>

#include "engine/app/files.h"
#include "engine/app/phone.h"
#include "lib/account/auth_providers.h"
#include "lib/net/server_control.h"
#include "tests/lib/account/device.h"

namespace M {

namespace {
using SignInAccount = DeviceTest;
}

TEST_F(SignInAccount, KeepsAGuestUntilTheySignOut) {
  const std::string guest = RegistGuest();
  EXPECT_NE(guest, "");

  Stop();
  Start();  // the next evening
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::ASSOCIATE);
  AuthControl::LoginOrRegist();
  EXPECT_TRUE(UntilState(STATE::REGISTED));
  EXPECT_EQ(UserControl::userID(), guest);

  GameControl::PersistantMProperty().Remove("loginProvider");  // the settings are lost
  Stop();
  Start();
  // The provider must still be known though the setting that named it is gone, which a signed-in
  // user makes possible; after the sign-out below it is NONE.
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::ASSOCIATE);
  AuthControl::LogIn();
  EXPECT_TRUE(UntilState(STATE::REGISTED));
  EXPECT_EQ(UserControl::userID(), guest);

  AuthControl::Signout();
  EXPECT_EQ(AuthControl::state.Current(), STATE::LOG_OUT);
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::NONE);
  Stop();
  Start();
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::NONE) << "nor is the former guest found again";
  EXPECT_NE(RegistGuest(), guest);
}

TEST_F(SignInAccount, BeginsAnewWhenTheServiceForgotIt) {
  const std::string guest = RegistGuest();
  // Deletes the account behind the device's back. The next start must still open the databases,
  // and the login must make a new guest instead of ending in an error.
  Ask("POST", LocalSignIn() + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts:delete",
      R"({"localId":")" + guest + "\"}");
  Stop();
  Start();
  EXPECT_EQ(FirebaseControl::state.Current(), FirebaseControl::STATE::INITIALIZED);
  AuthControl::LogIn();
  EXPECT_TRUE(UntilState(STATE::REGISTED));
  EXPECT_NE(UserControl::userID(), guest);
}

TEST_F(SignInAccount, MayBeADevelopersByMail) {
  Await(AuthControl::RegistInEmailStart("dev@example.com", "secret1"));
  const std::string id = AuthControl::CurrentUser()->id;
  AuthControl::Signout();
  // The secrets are set after the sign-out because signing out removes them, as the check of
  // userPASSWORD further down shows.
  Secrets::Set("userUUID", "dev@example.com");
  Secrets::Set("userPASSWORD", "secret1");
  GameControl::PersistantMProperty().SetProperty("loginProvider", "EDITOR");
  AuthControl::LogIn();
  EXPECT_TRUE(UntilState(STATE::REGISTED));
  EXPECT_EQ(UserControl::userID(), id);

  // An unknown provider doesn't stop the login while there is an account to go on with. After the
  // sign-out the same setting leads to LOG_OUT, and the provider is reset to NONE.
  GameControl::PersistantMProperty().SetProperty("loginProvider", "FACEBOOK");  // no such service any more
  AuthControl::state.SetState(STATE::NONE);
  AuthControl::LogIn();
  EXPECT_TRUE(UntilState(STATE::REGISTED));
  AuthControl::Signout();
  EXPECT_FALSE(Secrets::Get("userPASSWORD"));
  GameControl::PersistantMProperty().SetProperty("loginProvider", "FACEBOOK");
  AuthControl::LogIn();
  EXPECT_EQ(AuthControl::state.Current(), STATE::LOG_OUT);
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::NONE);
}

TEST_F(SignInAccount, LeavesNothingToTheNext) {
  const std::string banned = RegistGuest();
  Put("data", "account/" + banned, R"({"ban":4102444800000,"state":"CHEAT"})");
  // The ban has to arrive before the sign-out, or finding it 0 afterwards would prove nothing.
  EXPECT_TRUE(WaitFor([] { return AuthControl::accountData->ban != 0; }));
  Put("data", "user_info/" + banned, R"({"name":"Mira"})");
  // Kept to show that the next user gets the same object, emptied in place, so pointers held
  // elsewhere stay good.
  const Ptr<AccountData> record = AuthControl::accountData;
  FirebaseControl::SetFCMToken("p1");

  AuthControl::Signout();
  EXPECT_EQ(AuthControl::FirebaseToken, "");
  // Reads the waiting token and clears it in one step, as it is static and would last beyond the
  // test.
  EXPECT_EQ(std::exchange(FirebaseControl::RefreshFCMToken, ""), "p1") << "the device gets the next one's messages";
  FirebaseControl::SetFCMToken({});
  RegistGuest();
  EXPECT_EQ(AuthControl::accountData, record);
  EXPECT_EQ(record->ban, 0);
  EXPECT_EQ(record->state, "");

  std::string name;  // the former account is one of many others now
  UserControl::GetUserInfoData(banned, [&](UserInfoData& data) { name = data.name; });
  EXPECT_TRUE(WaitFor([&] { return name == "Mira"; }));
}

TEST_F(SignInAccount, GoesToTheHostOfItsAccount) {
  RegistGuest();
  // The account names its host with dashes, and "10-0-0-7" becomes the address 10.0.0.7.
  AuthControl::accountData->server = "10-0-0-7";
  Await(AuthControl::SelectHostStart());
  EXPECT_EQ(ServerControl::API_SERVER_ADDRESS, "10.0.0.7");
}

TEST_F(SignInAccount, FollowsTheServerInItsToken) {
  const std::string guest = RegistGuest();
  // ASIA7 was merged into ASIA1, the server DeviceTest chooses. A claim of either is accepted, a
  // missing one or one that isn't text counts as empty, and EU1 is refused, though ClaimServer
  // still tells it.
  GameControl::MERGED_SERVERS_MAP = {{"ASIA1", {"ASIA7"}}};
  const struct {
    const char *claims, *server;
    STATE state;
  } cases[] = {{"{}", "", STATE::REGISTED},
               {R"({"SERVER":"ASIA1"})", "ASIA1", STATE::REGISTED},
               {R"({"SERVER":"ASIA7"})", "ASIA7", STATE::REGISTED},
               {R"({"SERVER":5})", "", STATE::REGISTED},
               {R"({"SERVER":"EU1"})", "EU1", STATE::ERROR_OTHER_SERVER}};
  for (auto& [claims, server, state] : cases) {
    SCOPED_TRACE(claims);
    Claim(guest, claims);
    // Without this the REGISTED of the round before would end the wait at once.
    AuthControl::state.SetState(STATE::NONE);
    AuthControl::LogIn();
    EXPECT_TRUE(UntilState(state));
    EXPECT_EQ(AuthControl::ClaimServer, server);
  }
  GameControl::MERGED_SERVERS_MAP.clear();
}

TEST_F(SignInAccount, TriesAgainAfterARefusal) {
  const std::string guest = RegistGuest();
  AuthControl::state.SetState(STATE::NONE);
  // Five refusals, so the peer gives in after a while and the loop below can end.
  Fail(R"({"path":"/account","method":"GET","status":500,"count":5})");
  AuthControl::LogIn();
  EXPECT_TRUE(UntilState(STATE::ERROR));
  // The sign-in itself went through, and the user's ID stays although their account data couldn't
  // be read.
  EXPECT_EQ(UserControl::userID(), guest);
  EXPECT_TRUE(WaitFor([&] {  // the peer refuses a few times more
    // Tries again only from ERROR, so a login under way is left to finish.
    if (AuthControl::state.Current() == STATE::ERROR) AuthControl::LogIn();
    return AuthControl::state.Current() == STATE::REGISTED;
  }));
}

TEST_F(SignInAccount, EndsWithTheSignOutInBetween) {
  // The different numbers of frames let the sign-out meet the registration at different stages.
  for (int frames : {1, 5, 20, 60}) {
    AuthControl::RegistUser(REGIST_TYPE::ASSOCIATE);
    for (int i = 0; i < frames; ++i) Await(NextFrame());
    AuthControl::Signout();
    // Answers still on their way get sixty frames to arrive, and none may bring the user back.
    for (int i = 0; i < 60; ++i) Await(NextFrame());
    EXPECT_EQ(AuthControl::state.Current(), STATE::LOG_OUT);
    EXPECT_EQ(UserControl::userID(), "");
  }
}

TEST_F(SignInAccount, BecomesSafeWithAnotherService) {
  struct GooglePhone : Phone {
    bool isRefused = true;
    bool HasAccounts() const override { return true; }
    // Refuses first, then gives a credential. Its token is bare JSON, and "sub" is what identifies
    // the user at the service.
    Task<Credential> Google(std::string, std::string) override {
      if (isRefused) throw Stopped("turned back");
      co_return Credential{.provider = "google.com", .idToken = R"({"sub":"g7","email":"g7@example.com"})"};
    }
  };
  const auto phone = Make<GooglePhone>();
  const auto before = std::exchange(Phone::It(), phone);
  const std::string guest = RegistGuest();
  std::string told;
  // Joins the texts of the calls, each with a space after it, so an extra or missing message shows
  // in the comparison.
  const auto link = [&] {
    told.clear();
    AuthControl::Link(REGIST_TYPE::GOOGLE, [&](bool, const std::string& text) { told += text + " "; });
    EXPECT_TRUE(WaitFor([&] { return !told.empty(); }));
    return told;
  };
  EXPECT_EQ(link(), "turned back ACCOUNT_LINK_FAILED ");
  // A refused link leaves the guest as they were.
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::ASSOCIATE);
  phone->isRefused = false;
  EXPECT_EQ(link(), "ACCOUNT_LINK_SUCCESS ");
  EXPECT_EQ(AuthControl::Provider(), REGIST_TYPE::GOOGLE);
  EXPECT_EQ(link(), "ALREADY_LINKED ");

  AuthControl::Signout();
  AuthControl::RegistUser(REGIST_TYPE::GOOGLE);  // on another device, say
  EXPECT_TRUE(UntilState(STATE::REGISTED));
  // The same Google user leads back to the guest's ID, so the link joined the two and made no
  // second account.
  EXPECT_EQ(UserControl::userID(), guest);
  Phone::It() = before;
}

TEST_F(SignInAccount, ProvesToAppleThatItAsked) {
  struct ApplePhone : Phone {
    std::string hashed;
    // Stays open until the test finishes it, which holds the first sign-in halfway.
    Later<> window;  // of Apple's own
    Task<Credential> Apple(std::string hashedNonce) override {
      hashed = hashedNonce;
      co_await window.task;
      onAppleID("001.a1");
      co_return Credential{.provider = "apple.com", .idToken = R"({"sub":"a1","email":"a1@example.com"})"};
    }
  };
  const auto phone = Make<ApplePhone>();
  const auto before = std::exchange(Phone::It(), phone);
  const auto apple = MakeNativeAppleProvider();
  // Not awaited yet: it has to be waiting at the window when the second one is tried.
  const auto first = apple->SignIn();
  EXPECT_THROW(Await(apple->SignIn()), Error) << "while the first one waits";
  phone->window.Finish();
  EXPECT_TRUE(Await(first));
  // 64 hexadecimal digits are 256 bits, the length of a SHA-256 hash; the regex must match the
  // whole text.
  EXPECT_THAT(phone->hashed, testing::MatchesRegex("[0-9a-f]{64}"));
  EXPECT_EQ(AuthControl::AppleID(), "001.a1");
  phone->onAppleID("");
  EXPECT_EQ(AuthControl::AppleID(), "");
  Phone::It() = before;
}

TEST(Token, GivesItsClaims) {
  const struct {
    const char* token;
    // Holds the claim as JSON text, quotes included; empty means the token gives no such claim.
    std::string server;
  } cases[] = {
      {"h.eyJTRVJWRVIiOiJBIn0.s", "\"A\""},  // {"SERVER":"A"}
      {"h.eyJTRVJWRVIiOiJBPz8_In0.s", "\"A???\""}, {"h.e30.s", ""}, {"h.e30", ""}, {"h.e.s", ""}, {"h.bm9uZQ.s", ""}};
  for (auto& [token, server] : cases) {
    auto claims = DecodePayload(token);
    EXPECT_EQ(claims.Has("SERVER") ? claims.At("SERVER") : "", server) << token;
  }
}

}
