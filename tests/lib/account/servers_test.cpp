/*
 * Checks how a server is chosen at the start and how its settings lead to its databases. The tests
 * change the config database, restart the controls with or without a chosen server, and look at
 * the state and the server ID that result. Since the restart doesn't sign out, an account lives
 * through it unless the test ends it.
 */
#include <gmock/gmock.h>

#include "engine/app/phone.h"
#include "lib/app/locale_manager.h"
#include "lib/net/server_control.h"
#include "tests/lib/account/device.h"

namespace M {

namespace {

struct Servers : DeviceTest {
  using Cloud = FirebaseControl;
  // An empty optional stands for a device where no server was chosen yet. Start() has already
  // waited, so the state returned is the outcome.
  Cloud::STATE BeginWith(std::optional<std::string> server) {
    Stop();
    GameControl::SetServerID(server);
    Start();
    return Cloud::state.Current();
  }
};

}

TEST_F(Servers, OpenTheDatabasesOfTheChosenOne) {
  RegistGuest();
  Put("config", "EU1/port", "7010");
  EXPECT_EQ(BeginWith("EU1"), Cloud::STATE::INITIALIZED);
  EXPECT_EQ(ServerControl::TCP_PORT, 7010);
  Put("log", "notiTime/noti", "\"X\"");
  EXPECT_EQ(Await(Cloud::log->Child("notiTime/noti").Get()).Text(), "X");

  // Deletes the server's database entry. With an account on the device the start must fail and
  // keep EU1; after the sign-out another server is taken.
  Put("config", "EU1/db", "null");
  EXPECT_EQ(BeginWith("EU1"), Cloud::STATE::ERROR);
  EXPECT_EQ(GameControl::ServerID(), "EU1");  // kept: who has a character there must not be sent elsewhere
  AuthControl::Signout();
  EXPECT_EQ(BeginWith("EU1"), Cloud::STATE::INITIALIZED);
  EXPECT_NE(GameControl::ServerID(), "EU1") << "a newcomer has nothing to lose there";
  Put("config", "EU1/db", R"({"prefix":"dev","domain":"localhost"})");
  EXPECT_EQ(BeginWith("EU1"), Cloud::STATE::INITIALIZED);
}

TEST_F(Servers, AreRecommendedByRegion) {
  const std::string here = "[\"" + MLocaleManager::ISOCodeFromRegion() + "\"]";
  // Entries come as a plain number, as objects with a list of regions, and as one with only a
  // state. EU1 wins because its list holds this device's region.
  Put("config", "info", R"({"AMER1":7,"ASIA1":{"rec":["XX"]},"EU1":{"rec":)" + here + R"(},"NONE":{"state":2}})");
  BeginWith({});
  EXPECT_EQ(GameControl::ServerID(), "EU1");
  // With its list gone EU1 has no claim left, and ASIA1 is expected, though AMER1 sorts before it.
  Put("config", "info/EU1/rec", "null");
  BeginWith({});
  EXPECT_EQ(GameControl::ServerID(), "ASIA1");
}

TEST_F(Servers, LearnWhereToSendMessagesAlsoAfterARestart) {
  Phone::It()->onPushToken("p1");
  BeginWith("EU1");
  EXPECT_EQ(Cloud::RefreshFCMToken, "p1");
  // The token is static and would outlive this test.
  Cloud::RefreshFCMToken.clear();
}

TEST_F(Servers, ShareTheOpeningOfAnothersDatabase) {
  const auto first = Cloud::GetFirebaseDatabaseAsync("EU1"), second = Cloud::GetFirebaseDatabaseAsync("EU1");
  // Two requests made without waiting share a single run, and a later one finds it done.
  EXPECT_EQ(first.GetRun(), second.GetRun());
  Await(first);
  EXPECT_TRUE(Cloud::GetFirebaseDatabaseAsync("EU1").Done());
  EXPECT_THROW(Await(Cloud::GetFirebaseDatabaseAsync("NEW1")), Error);
  // The same ID opens once its entry exists, so the earlier failure must not be remembered.
  Put("config", "NEW1/db", R"({"prefix":"dev","domain":"localhost"})");
  Await(Cloud::GetFirebaseDatabaseAsync("NEW1"));
}

}
