/*
 * Exercises the start and end of controls, the property stores kept as JSON, and the server and
 * rating logic that builds on them, then platform names, log lines and loader addresses. Stores
 * live both in memory and in a file, so the tests call MProperty::Forget to make the next access
 * read the file again. The fixture removes the files and forgets the stores before and after a
 * test, which keeps one test's settings out of the next.
 */
#include <gmock/gmock.h>
#include <sys/resource.h>

#include "engine/app/files.h"
#include "engine/app/phone.h"
#include "lib/app/application_manager.h"
#include "lib/app/control_manager.h"
#include "lib/app/debug.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"
#include "lib/assets/downloads/loader.h"

using namespace M;
using testing::ElementsAre;

namespace {

List<std::string> calls;
struct First {
  static void Init() { calls.push_back("first"); }
  static void Dispose() {
    // Recorded before the throw, so the list shows that this Dispose ran even though it failed.
    calls.push_back("-first");
    throw Error("it must not stop the others");
  }
};
struct Inner {
  static void Init() { calls.push_back("inner"); }
  static void Dispose() { calls.push_back("-inner"); }
};
struct Outer {
  static void Init() {
    // A control registered during another's Init is started at once, before the outer one has
    // finished.
    ControlManager::RegistControl(ControlOf<Inner>("Inner"));
    calls.push_back("outer");
  }
  static void Dispose() { calls.push_back("-outer"); }
};

struct Stores : testing::Test {
  void SetUp() override { Clean(); }
  void TearDown() override {
    Clean();
    // The map is static and would otherwise still redirect server ids in later tests.
    GameControl::MERGED_SERVERS_MAP.clear();
  }
  void Clean() {
    for (const char* name : {"M/MProperty/Test.json", "M/MProperty/Test.json.bad", "M/MProperty/GameManager.json"})
      Files::Remove(Folder::Kept, name);
    MProperty::Forget();
  }
  MProperty& Store() { return MProperty::Get("Test", MProperty::PERSISTANT); }
};

}

TEST(ControlManager, DisposesInReverseOrder) {
  // The second run gives the same list only if disposing also forgets the controls, so that they
  // can start again.
  for (int run = 0; run < 2; ++run) {
    calls.clear();
    ControlManager::RegistControl(ControlOf<First>("First"));
    ControlManager::RegistControl(ControlOf<Outer>("Outer"));
    ControlManager::RegistControl(ControlOf<First>("First"));
    ControlManager::DisposeAllControl();
    // The repeated First starts once. Outer takes its place before its Init runs, so Inner counts
    // as the later one and is disposed before it.
    EXPECT_THAT(calls, ElementsAre("first", "inner", "outer", "-inner", "-outer", "-first"));
  }
}

TEST_F(Stores, WritesDefaultsBackAndReadsThemAgain) {
  EXPECT_EQ(Store().GetInt("FRAME", 50), 50);
  EXPECT_EQ(Store().GetFloat("SCREEN_RES", 0.85f), 0.85f);
  EXPECT_EQ(Store().GetString("locale", "ko"), "ko");
  Store().SetProperty("time", int64_t{1767225600123});
  // Asking with a default stores that default, so three reads and one write leave four entries, in
  // the order of their first use.
  EXPECT_EQ(Files::Read(Folder::Kept, "M/MProperty/Test.json"),
            R"({"FRAME":50,"SCREEN_RES":8.5E-1,"locale":"ko","time":1767225600123})");
  MProperty::Forget();
  // The stored 50 wins over the new default 30.
  EXPECT_EQ(Store().GetInt("FRAME", 30), 50);
  EXPECT_EQ(Store().GetFloat("SCREEN_RES"), 0.85f);
  EXPECT_EQ(Store().GetString("SCREEN_RES"), "0.85");
  EXPECT_EQ(Store().GetLong("time"), 1767225600123);
  EXPECT_EQ(Store().GetString("missing"), std::nullopt);
  EXPECT_THROW(Store().GetInt("locale"), Error);
  // Setting null removes the key instead of storing a null.
  Store().SetProperty("locale", nullptr);
  EXPECT_FALSE(Store().Has("locale"));
}

TEST_F(Stores, KeepsAsideWhatItCannotRead) {
  // The text breaks off inside a string, so it can't be parsed. The store opens empty and the
  // unread text moves to the .bad file.
  Files::Write(Folder::Kept, "M/MProperty/Test.json", R"({"loginProvider":"GUE)");
  EXPECT_TRUE(Store().GetKeys().empty());
  EXPECT_EQ(Files::Read(Folder::Kept, "M/MProperty/Test.json.bad"), R"({"loginProvider":"GUE)");
}

TEST_F(Stores, WritesNothingOverWhatItCouldNotRead) {
  Store().SetProperty("loginProvider", "GUEST");
  MProperty::Forget();
  rlimit files;
  getrlimit(RLIMIT_NOFILE, &files);
  // With a soft limit of 0 no new file can be opened, so reading fails although the file is there.
  // The hard limit stays as it was, which allows the soft one to be raised again.
  const rlimit none{0, files.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  EXPECT_TRUE(Store().GetKeys().empty());
  setrlimit(RLIMIT_NOFILE, &files);
  // The store in memory lacks loginProvider at this point. Writing it out would wipe GUEST from
  // the file, so the change must not reach the disk.
  Store().SetProperty("FRAME", 30);
  MProperty::Forget();
  EXPECT_EQ(Store().GetString("loginProvider"), "GUEST");
}

TEST_F(Stores, AMergedServerBecomesItsMainOne) {
  GameControl::SetServerID("C");
  EXPECT_EQ(GameControl::ServerID(), "C");
  // A has taken in B and C, so an id of C now leads to A.
  GameControl::MERGED_SERVERS_MAP = {{"A", {"B", "C"}}};
  EXPECT_EQ(GameControl::ServerID(), "A");
  EXPECT_TRUE(GameControl::HasMoved());
  EXPECT_EQ(GameControl::PersistantMProperty().GetString("ServerID"), "A");
  // The store holds A by now, so the move is reported once.
  EXPECT_FALSE(GameControl::HasMoved());
  GameControl::SetServerID("B");
  EXPECT_EQ(GameControl::PersistantMProperty().GetString("ServerID"), "A");
  // The relation has one direction: a user of A may use the merged C, but not the other way round.
  EXPECT_TRUE(GameControl::IsValidServerForUser("C", "A"));
  EXPECT_FALSE(GameControl::IsValidServerForUser("A", "C"));
  EXPECT_EQ(GameControl::GetMainServer("D"), "D");
}

TEST_F(Stores, TheRatingPromptComesUntilItWasAnswered) {
  struct Shop : Phone {
    std::string fault = "no connection";
    int asked = 0;
    // The returned text is the fault, and an empty one means that the prompt succeeded.
    Task<std::string> AskForRating() override {
      ++asked;
      co_return fault;
    }
  };
  const auto shop = Make<Shop>();
  const auto before = std::exchange(Phone::It(), Ptr<Phone>(shop));
  GameControl::ShowRatePopup();
  shop->fault.clear();
  GameControl::ShowRatePopup();
  GameControl::ShowRatePopup();
  // The first call failed and left the prompt open, the second succeeded, and the third no longer
  // asks.
  EXPECT_EQ(shop->asked, 2);
  GameControl::ClearRateData();
  GameControl::ShowRatePopup();
  EXPECT_EQ(shop->asked, 3);
  // Phone::It() is shared by the whole process, so the former phone has to come back.
  Phone::It() = before;
}

TEST(Platform, IsAPhonesByItsNameAlone) {
  for (auto [system, platform] :
       {std::pair("iOS", PLATFORM::IOS), {"Android", PLATFORM::GOOGLE}, {"Linux", PLATFORM::EDITOR}})
    EXPECT_EQ(ApplicationManager::PlatformNamed(system), platform) << system;
}

namespace {
struct Shop {
  static void Open() { MDebug::Log("open"); }
};
}
TEST(Log, NamesItsCaller) {
  std::string said;
  LogTo([&](Level, std::string_view line) { said += line; });
  Shop::Open();
  // The sink holds a reference to a local string and has to go before that string does.
  LogTo({});
  EXPECT_EQ(said, "[Shop] Open() - open");
}

TEST(Loader, ReadsAddressesAndRefusesDangerousOnes) {
  MLoaderItemInfo info("https://a.example/store/x.gd?v=3&e=60");
  EXPECT_EQ(info.path, "/store/x.gd");
  EXPECT_EQ(info.version, 3);
  EXPECT_EQ(info.expiration, 60);
  EXPECT_TRUE(info.IsSafe());
  EXPECT_TRUE(MLoaderItemInfo("https://a.example/store/a%20blank.png").IsSafe());
  // Refused are paths without a file name, dot segments, backslashes, doubled slashes, and names
  // in the folders M/MProperty and MLoader, where a download could replace a kept store.
  for (const char* path :
       {"", "/", "/../x", "/a/./b", "/a\\b", "/M/MProperty/GameManager.json", "/MLoader/_at.json", "/a//b"})
    EXPECT_FALSE(MLoaderItemInfo("https://a.example" + std::string(path)).IsSafe()) << path;
}
