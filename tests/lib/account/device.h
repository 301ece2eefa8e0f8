// A device of its own for each test, with the cloud's stand-ins around it.
#pragma once
#include <boost/json.hpp>
#include <filesystem>

#include "engine/net/net.h"
#include "lib/account/auth_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"
#include "tests/frames.h"
#include "tests/local_cloud.h"

namespace M {

// Members are built before the constructor's body and destroyed after the destructor's, so the
// local database is there for the whole life of the controls. Tests call Stop() and Start()
// between these to play a restart of the program.
struct DeviceTest : testing::Test {
  using STATE = AuthControl::STATE;

  DeviceTest() {
    // The process ID keeps two test programs running side by side out of each other's folder.
    // Tests within one process share it, and it isn't emptied here.
    setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-account" + std::to_string(getpid())).c_str(), 1);
    auto& settings = MProperty::Get("ApplicationManager", MProperty::RESOURCES);
    settings.SetProperty("configDB", "https://dev-config.localhost");
    settings.SetProperty("firebaseApiKey", "dev");
    settings.SetProperty("authEmulator", LocalSignIn());
    settings.SetProperty("databaseEmulator", database.address);
    GameControl::SetServerID("ASIA1");
    Start();
  }
  // Signing out comes first, while the controls still run; Stop() alone would leave the user to be
  // found by the next Start().
  ~DeviceTest() override {
    AuthControl::Signout();
    Stop();
  }
  // Waits until the state leaves READY, whether for INITIALIZED or ERROR, so a test can also start
  // with a database that won't open and look at the result.
  void Start() {
    FirebaseControl::Init();
    EXPECT_TRUE(WaitFor([] { return FirebaseControl::state.Current() != FirebaseControl::STATE::READY; }));
    AuthControl::Init();
    UserControl::Init();
  }
  // Undoes Start() in reverse order and leaves the user signed in.
  void Stop() {
    UserControl::Dispose();
    AuthControl::Dispose();
    FirebaseControl::Dispose();
  }

  // Compares the current state, so a REGISTED left from before satisfies it at once. Tests that
  // log in again therefore set NONE first.
  static bool UntilState(STATE state) {
    return WaitFor([&] { return AuthControl::state.Current() == state; });
  }
  std::string RegistGuest() {
    AuthControl::RegistUser(REGIST_TYPE::ASSOCIATE);
    EXPECT_TRUE(UntilState(STATE::REGISTED));
    return UserControl::userID();
  }

  // As the game server, which may do everything.
  static std::string Ask(const std::string& method, const std::string& address, const std::string& body = "") {
    const Reply reply = Await(Send({.url = "http://" + address,
                                    .method = method,
                                    .body = body,
                                    .headers = {{"Authorization", AsOwner()}, {"Content-Type", "application/json"}}}));
    EXPECT_EQ(reply.fault, Reply::None) << reply.status << " " << reply.body;
    return reply.body;
  }
  // Put("log", "notiTime", json) writes to /notiTime.json?ns=dev-log and replaces what was there;
  // the JSON null deletes it.
  void Put(const std::string& name, const std::string& path, const std::string& json) const {
    Ask("PUT", database.address + "/" + path + ".json?ns=dev-" + name, json);
  }
  std::string Get(const std::string& name, const std::string& path) const {
    return Ask("GET", database.address + "/" + path + ".json?ns=dev-" + name);
  }
  void Fail(const std::string& how) const { Ask("POST", database.address + "/.peer/fail", how); }
  // The claims travel as a string holding JSON, not as a nested object, so serialize() has to
  // escape their quotes.
  static void Claim(const std::string& user, const std::string& claims) {  // seen by the next token
    Ask("POST", LocalSignIn() + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts:update",
        boost::json::serialize(boost::json::object{{"localId", user}, {"customAttributes", claims}}));
  }

  const LocalDatabase database;
};

}
