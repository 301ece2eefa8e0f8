/*
 * Checks who is signed in, how that outlasts a restart, and what it opens in the database. The
 * fixture gives every test an emptied folder for its files, and Start configures the cloud again
 * to play a new run of the program. Most tests sign in at a local service, then break something,
 * such as the network, the kept file or the account, and look whether Current still knows the
 * player. The rule they hold to is that trouble alone does not sign a player out, while a plain
 * answer that the account is gone does. The last test brings its own peer for the way through the
 * browser.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/cloud/cloud.h"
#include "engine/net/net.h"
#include "lib/core/util/base64.h"
#include "tests/frames.h"
#include "tests/local_cloud.h"
#include "tests/peer.h"

namespace M {

namespace {

// Plain JSON serves as the token here; "sub" names the account at the provider.
const char* googleToken = R"({"sub":"g1","email":"g1@example.com"})";

struct Accounts : testing::Test {
  Accounts() {
    // The process id keeps test programs that run at the same time out of each other's folders.
    setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-sign-in" + std::to_string(getpid())).c_str(), 1);
    std::filesystem::remove_all(getenv("HONEYTIDE_FILES"));
    // Going to another address and back makes the client let go of the player it holds in memory.
    // Configuring the same address again would keep them.
    Start("127.0.0.1:1");
    Start();  // not the last test's player
  }
  void Start(std::string peer = LocalSignIn()) { Cloud::Configure("dev", peer, ""); }  // as a new run of the program
  // Turns the outcome into text that can be compared: the error's message, or "none" when the task
  // succeeds. Exceptions that are not an Error pass through.
  template <class T> std::string Refusal(const Task<T>& task) {
    try {
      (void)Await(task);
    } catch (const Error& error) { return error.what(); }
    return "none";
  }
};

}

TEST_F(Accounts, KeepAGuestBetweenRuns) {
  EXPECT_FALSE(SignIn::Current());
  const std::string id = Await(SignIn::AsGuest())->id;
  const std::string token = Await(SignIn::Current()->IdToken());
  // Asking again soon gives the token already held.
  EXPECT_EQ(Await(SignIn::Current()->IdToken()), token);

  Start("127.0.0.1:1");  // without a network the player is still known
  ASSERT_TRUE(SignIn::Current());
  EXPECT_EQ(SignIn::Current()->id, id);
  // Without a network there is no token, but the failure must not sign the player out, as the next
  // line checks.
  EXPECT_NE(Refusal(SignIn::Current()->IdToken()), "none");
  ASSERT_TRUE(SignIn::Current());

  Start();
  // Both are asked for before either is awaited, and both must end with the same token.
  auto one = SignIn::Current()->IdToken(), other = SignIn::Current()->IdToken();
  EXPECT_EQ(Await(one), Await(other));
  EXPECT_THAT(SignIn::Current()->providers, testing::IsEmpty());
  SignIn::Out();
  EXPECT_FALSE(SignIn::Current());
  // Out has to clear what is kept as well, or the guest would be back after this.
  Start();
  EXPECT_FALSE(SignIn::Current());
}

TEST_F(Accounts, KeepAGuestWhoseKeyCannotBeRead) {
  const std::string id = Await(SignIn::AsGuest())->id;
  const std::filesystem::path secrets = std::filesystem::path(getenv("HONEYTIDE_FILES")) / "secrets";
  // A directory in place of the file makes reading fail, which is not the same as finding no file.
  std::filesystem::rename(secrets, secrets.string() + "1");
  std::filesystem::create_directory(secrets);
  Start();  // anew inside the program
  // The address has not changed, so the player is still held in memory although the file cannot be
  // read.
  EXPECT_EQ(SignIn::Current()->id, id);
  Start("127.0.0.1:1");
  Start();
  EXPECT_FALSE(SignIn::Current());
  // Somebody may be kept in what cannot be read, so a new guest is refused instead of taking that
  // place.
  EXPECT_NE(Refusal(SignIn::AsGuest()), "none");
  SignIn::Out();
  // Removes only an empty directory and throws otherwise, so nothing may have been written inside.
  std::filesystem::remove(secrets);
  std::filesystem::rename(secrets.string() + "1", secrets);
  // Neither the failed reading nor Out has cost the guest: once the file is back, Current finds
  // them without another Start.
  ASSERT_TRUE(SignIn::Current());
  EXPECT_EQ(SignIn::Current()->id, id);
}

TEST_F(Accounts, KeepAGuestAsSoonAsTheDeviceCan) {
  const std::filesystem::path inTheWay = std::filesystem::path(getenv("HONEYTIDE_FILES")) / "secrets";
  int told = 0;
  // Kept in a variable because Remove below needs the same callback that was added.
  const Callback<> tell = [&] { ++told; };
  DurableWriter::onFailed.Add(tell);
  // Has to come before the directory is made. The client now knows that nobody is kept; otherwise
  // it would meet something unreadable and refuse the guest, as in the test above.
  SignIn::Current();  // there is none yet
  std::filesystem::create_directories(inTheWay);
  // Signing in succeeds although the player cannot be written down yet.
  const std::string id = Await(SignIn::AsGuest())->id;
  EXPECT_TRUE(WaitFor([&] { return told > 0; }));
  std::filesystem::remove(inTheWay);
  // Nobody asks for another try: the file appears by itself once the way is free.
  EXPECT_TRUE(WaitFor([&] { return std::filesystem::is_regular_file(inTheWay); }));
  DurableWriter::onFailed.Remove(tell);
  // The trouble is told once, not again with the later success.
  EXPECT_EQ(told, 1);
  Start("127.0.0.1:1");
  Start();
  ASSERT_TRUE(SignIn::Current());
  EXPECT_EQ(SignIn::Current()->id, id);
}

TEST_F(Accounts, LinkProvidersToTheSamePlayer) {
  const std::string id = Await(SignIn::AsGuest())->id;
  Await(SignIn::Current()->Link({.provider = "google.com", .idToken = googleToken}));
  EXPECT_EQ(SignIn::Current()->id, id);
  EXPECT_THAT(SignIn::Current()->providers, testing::ElementsAre("google.com"));

  SignIn::Out();
  Await(SignIn::AsGuest());
  // The token belongs to the first guest by now, so a second guest cannot link it; signing in with
  // it leads back to the first id.
  EXPECT_EQ(Refusal(SignIn::Current()->Link({.provider = "google.com", .idToken = googleToken})),
            "FEDERATED_USER_ID_ALREADY_LINKED");
  EXPECT_NE(SignIn::Current()->id, id);
  EXPECT_EQ(Await(SignIn::With({.provider = "google.com", .idToken = googleToken}))->id, id);

  const std::string byMail = Await(SignIn::Create("mia@example.com", "secret1"))->id;
  EXPECT_EQ(Refusal(SignIn::Create("mia@example.com", "secret1")), "EMAIL_EXISTS");
  EXPECT_EQ(Refusal(SignIn::With({.mail = "mia@example.com", .password = "wrong"})), "INVALID_PASSWORD");
  // A wrong password leaves the player who was signed in before.
  EXPECT_EQ(SignIn::Current()->id, byMail);
  EXPECT_EQ(Await(SignIn::With({.mail = "mia@example.com", .password = "secret1"}))->id, byMail);
}

TEST_F(Accounts, EndOnlyWhenTheServiceSaysSo) {
  const std::string id = Await(SignIn::AsGuest())->id;
  const std::string accounts =
      "http://" + LocalSignIn() + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts";
  // Deletes the account at the service directly, so the client learns of it only by asking.
  Await(Send({.url = accounts + ":delete",
              .method = "POST",
              .body = "{\"localId\":\"" + id + "\"}",
              .headers = {{"Content-Type", "application/json"}, {"Authorization", AsOwner()}}}));
  // true asks for a new token although one from signing in is still held; with the held one the
  // deletion would go unnoticed.
  EXPECT_NE(Refusal(SignIn::Current()->IdToken(true)), "none");
  EXPECT_FALSE(SignIn::Current());
}

TEST_F(Accounts, KeepAKeyThatIsNotTaken) {
  const std::string id = Await(SignIn::AsGuest())->id;
  const std::string forged =
      ToBase64(R"({"_AuthEmulatorRefreshToken":"1","projectId":"demo-mino","localId":")" + id + "\"}");
  // Written in the form in which the player is kept, so the next start reads this key in place of
  // the good one.
  Secrets::Set("signedIn", "{\"id\":\"" + id + "\",\"refreshToken\":\"" + forged + "\"}");
  const LocalDatabase database;
  // Drops the player in memory, so that the Configure below reads the kept one.
  Start("127.0.0.1:1");
  Cloud::Configure("dev", LocalSignIn(), database.address);
  const Branch config = Branch::At("https://dev-config.localhost");
  EXPECT_EQ(Await(config.Child("info/ASIA1/state").Get()).json, "2") << "what is open to all still shows";
  // This refusal concerns the key and not the account, so unlike after a deletion the player
  // stays.
  EXPECT_EQ(Refusal(SignIn::Current()->IdToken()), "NOT_SEALED");
  EXPECT_TRUE(SignIn::Current()) << "somebody may know a way";
}

// The branch is taken by value, so the coroutine has a copy of its own for as long as it runs.
static Task<int> CountRefusals(Branch branch) {  // of two reads, the second at once after the first
  int refusals = 0;
  for (int i = 0; i < 2; ++i) {
    try {
      co_await branch.Get();
    } catch (const Error&) { ++refusals; }
  }
  co_return refusals;
}

TEST_F(Accounts, OpenTheDatabaseToTheirOwner) {
  const LocalDatabase database;
  Cloud::Configure("dev", LocalSignIn(), database.address);
  const Branch users = Branch::At("https://dev-data.localhost/").Child("user_info");
  std::string refused, heard;
  // Both callbacks write to the locals above. A missing value is noted as "nothing", to tell it
  // from not having heard at all.
  auto on = [&](Branch branch) {
    return branch.On(
        Change::Value, [&](const Snapshot& snapshot) { heard = snapshot.json.empty() ? "nothing" : snapshot.json; },
        [&](const std::string& why) { refused = why; });
  };
  // Nobody is signed in yet, so the watch ends in the second callback.
  on(users.Child("x"));
  EXPECT_TRUE(WaitFor([&] { return !refused.empty(); }));
  EXPECT_NE(Refusal(users.Child("x").Get()), "none");
  const Branch letters = Branch::At("https://dev-mail.localhost/").Child("x");
  letters.Gather();
  // In a gathered branch, too, each read has to be refused by itself, the one right after a
  // refusal included.
  EXPECT_EQ(Await(CountRefusals(letters)), 2);

  const std::string id = Await(SignIn::AsGuest())->id;
  auto watch = on(users.Child(id));
  EXPECT_TRUE(WaitFor([&] { return heard == "nothing"; }));
  Await(users.Child(id).Update({{"state", "\"ON\""}}));
  EXPECT_TRUE(WaitFor([&] { return heard == R"({"state":"ON"})"; }));
  // Being signed in opens only the player's own place; that of x stays shut.
  EXPECT_NE(Refusal(users.Child("x/state").Set("\"ON\"")), "none");

  Await(Send({.url = "http://" + database.address + "/.peer/revoke",
              .method = "POST",
              .headers = {{"Authorization", AsOwner()}}}));
  Await(users.Child(id + "/state").Set("\"OFF\""));
  EXPECT_TRUE(WaitFor([&] { return heard == R"({"state":"OFF"})"; }));  // with a new token
  watch->End();
}

TEST_F(Accounts, ReturnFromTheBrowser) {
  // The local service sends nobody to a provider: this peer plays the service, the provider and the browser.
  std::string end = "?code=c1", heard;
  Peer peer([&](Peer::Line& line) {
    const std::string head = line.ReadTo("\r\n\r\n");
    // 16 is the length of "Content-Length: ", so the number starts right behind it.
    const std::string body = line.Read(std::stoul(head.substr(head.find("Content-Length: ") + 16)));
    auto reply = [&](std::string_view json) {
      line.Write("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(json.size()) + "\r\n\r\n" +
                 std::string(json));
    };
    if (head.find("createAuthUri") != head.npos) {
      reply(R"({"authUri":"https://accounts.example.invalid/","sessionId":"s1"})");
      const size_t address = body.find("http://localhost:");
      const std::string back = body.substr(address, body.find('"', address) - address);
      // Browsers ask for this by themselves; a request without code or error must not end the
      // waiting.
      SendAndWait({.url = back + "favicon.ico"});
      if (!end.empty()) SendAndWait({.url = back + end});
    } else if (head.find("signInWithIdp") != head.npos) {
      heard = body;
      reply(R"({"localId":"a1","idToken":"t","refreshToken":"r","expiresIn":"3600"})");
    } else {
      reply(R"({"users":[{"displayName":"Mia","providerUserInfo":[{"providerId":"apple.com"}]}]})");
    }
  });
  Start("127.0.0.1:" + std::to_string(peer.port));
  EXPECT_EQ(Await(SignIn::InBrowser("apple.com"))->name, "Mia");
  // The address with its code and the session id from the first reply must both reach the service.
  EXPECT_THAT(heard, testing::ContainsRegex(R"("requestUri":"http://localhost:[0-9]+/\?code=c1","sessionId":"s1")"));
  end = "?error=access_denied";
  EXPECT_THROW(Await(SignIn::InBrowser("apple.com")), Stopped);
  end = "";  // the player closes the browser
  const auto waits = SignIn::InBrowser("apple.com");
  // With nobody returning, the task is still waiting after half a second.
  EXPECT_FALSE(WaitFor([&] { return waits.Done(); }, 0.5f));
  TheDeviceInput().back = true;
  EXPECT_THROW(Await(waits), Stopped);
  EXPECT_FALSE(TheDeviceInput().back) << "one press, one step";
  TheDeviceInput().touches = {{Touch::Down, 1, {}}};  // all the while: the finger that opened the browser at first
  const double before = Time::Real();
  EXPECT_THROW(Await(SignIn::InBrowser("apple.com")), Stopped);
  // A finger held down from the start does end the waiting, but only after more than two seconds.
  EXPECT_GT(Time::Real(), before + 2);
  // The input is shared by the whole program, so the touch must not stay for later tests.
  TheDeviceInput() = {};
  // The three tries that were stopped leave the player from the first one signed in.
  EXPECT_EQ(SignIn::Current()->id, "a1");
}

}
