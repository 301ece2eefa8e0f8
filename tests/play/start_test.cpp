/*
 * Plays the way from the first screen through the title into the world, with something broken or
 * unusual on it. A test prepares its trouble in the server, the environment or a static hook,
 * mostly before Play, and then follows the screens by their names. ApplicationManager::Restart
 * begins the way again within the same process, so static state lives on; the tests that swap the
 * phone or hook the config sheet therefore undo that at their end.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>
#include <fstream>

#include "engine/app/phone.h"
#include "game/data/sheets/asset_texts.h"
#include "game/start/account_popups.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/app/scene_manager.h"
#include "lib/app/version.h"
#include "lib/assets/downloads/asset_data_control.h"
#include "lib/net/server_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
namespace json = boost::json;

struct Start : testing::Test {
  // Writes a setting into the server's cloud and polls the server until the cloud is idle, so a
  // start that follows reads the new value. The tests pass nullptr to withdraw a setting.
  void Put(const std::string& path, const json::value& value) {
    server::Cloud& cloud = evening.Server().TheWorld().cloud;
    cloud.Put("config", path, value);
    while (!cloud.Idle()) evening.PollServer();
  }
  Evening evening;
};

// Whatever stops it, the button of its alert begins anew.
TEST_F(Start, CanBeRepeated) {
  evening.Server().Next("GET /static/asia1/AssetData/assetVer").Status(500);
  evening.Play();
  ASSERT_TRUE(UntilShown("MAlert/bt_ok"));
  Driver::Frames(30);
  evening.Picture("failed");
  TapOn("MAlert/bt_ok");
  EXPECT_TRUE(UntilShown("bt_login"));
  Driver::Frames(30);
  evening.Picture("title");
  // Counted while one title screen stands. After the restart there is one title again, so a higher
  // count would mean that the old screen still listens.
  const size_t before = MLocaleManager::OnRefreshText.Count();
  // Not a number, so the start stops at its alert. It is withdrawn before OK is tapped, or the new
  // attempt would stop there too.
  Put("qaVer", "soon");
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("MAlert/bt_ok"));
  Put("qaVer", nullptr);
  TapOn("MAlert/bt_ok");
  EXPECT_TRUE(UntilShown("bt_login"));
  EXPECT_EQ(MLocaleManager::OnRefreshText.Count(), before) << "gone screens don't listen";
}

TEST_F(Start, ShowsItsNameAndInKoreaForWhomItIs) {
  setenv("LC_ALL", "ko_KR", 1);
  evening.Play();
  for (const char* shown : {"Splash", "UserGradeLOGO", "bt_login"}) EXPECT_TRUE(UntilShown(shown)) << shown;
}

TEST_F(Start, SpeaksALanguageThatItOffers) {
  setenv("LC_ALL", "fr_FR", 1);
  evening.Play();
  ASSERT_TRUE(UntilShown("bt_login"));
  EXPECT_EQ(MLocaleManager::ISOCode(), "en");
}

TEST_F(Start, AsksForAnUpdateUntilThereIsOne) {
  evening.Play();
  ASSERT_TRUE(UntilShown("ApplicationInitUI"));
  ASSERT_TRUE(Driver::Until([] { return ApplicationManager::state.Current() == APPLICATION_STATE::DONE; }));
  ApplicationManager::state.SetState(APPLICATION_STATE::UPDATE);
  for (int i = 0; i < 2; ++i) TapOn("MAlert/bt_ok");
  EXPECT_TRUE(UntilShown("MAlert/bt_ok"));
}

TEST_F(Start, MovesTestersToTheirServerAndBack) {
  Put("QA", {{"db", {{"prefix", "dev"}, {"domain", "localhost"}}}, {"port", 1}, {"clientVer", 1}});
  // Not this build's number, so the first start stays off the testers' server. The build's own
  // number then leads to QA, and its withdrawal at the end of the first round leads the second
  // back to ASIA1.
  Put("qaVer", 1'000'000);
  evening.Play();
  ASSERT_TRUE(UntilShown("bt_login"));
  EXPECT_FALSE(QAControl::IsQA);
  Put("qaVer", ApplicationManager::BuildNumber());
  for (const char* server : {"QA", "ASIA1"}) {
    ApplicationManager::Restart();
    EXPECT_TRUE(Driver::Until([&] { return GameControl::ServerID() == server; })) << server;
    Driver::Frames(120);  // and there they stay
    EXPECT_EQ(GameControl::ServerID(), server);
    Put("qaVer", nullptr);
  }
}

// Whoever chose a server that has been merged into another since plays on in that one, with its databases and sheets.
TEST_F(Start, FollowsAServerThatWasMerged) {
  // Adds a row to the config sheet once its data is complete. The map lists under a server those
  // merged into it, so EU1 becomes ASIA1, and the address of the sheets follows.
  ShareConfigAssetData::rows.SetDataComplete = [] {
    auto merged = Make<ShareConfigAssetData>();
    merged->key = "MERGED_SERVERS_MAP";
    merged->value = R"({"ASIA1":["EU1"]})";
    ShareConfigAssetData::rows.rows[merged->key] = merged;
  };
  evening.Play();
  GameControl::SetServerID("EU1");
  ASSERT_TRUE(UntilShown("bt_login"));
  EXPECT_EQ(GameControl::ServerID(), "ASIA1");
  EXPECT_TRUE(ServerControl::ASSET_DATA_ADDRESS.ends_with("/asia1/AssetData/")) << ServerControl::ASSET_DATA_ADDRESS;
  // Both are static and would otherwise still be set for tests that run later in this process.
  ShareConfigAssetData::rows.SetDataComplete = nullptr;
  GameControl::MERGED_SERVERS_MAP.clear();
}

// The change of scene takes every popup away, the alert too.
TEST_F(Start, TellsWhoLosesTheConnectionOnTheWayIn) {
  evening.SetOut();
  ASSERT_TRUE(Driver::Until([&] { return evening.Server().Count("Rank.Refresh") > 0; }));  // the controls have begun
  EXPECT_FALSE(MSceneManager::IsLoadingSceneUIFadingIn()) << "the display would shine through";
  // Cut while the world is still loading. The alert must be there after the scene has changed, and
  // its OK must lead back to bt_start.
  evening.Server().Of(UserControl::userID())->Close("the test cuts the line");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::State == PLACE_STATE::IN; }));
  Driver::Frames(60);
  EXPECT_TRUE(Driver::Shown("MAlert"));
  TapOn("MAlert/bt_ok");
  TapOn("bt_start");
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
}

TEST_F(Start, FetchesAWorldAnewThatHasChangedMeanwhile) {
  evening.EnterWorld();
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("bt_start"));
  AssetDataControl::menifest.version = 2;  // as if loaded yesterday
  TapOn("bt_start");
  ASSERT_TRUE(UntilShown("MAlert/bt_ok"));
  Driver::Frames(30);
  evening.Picture("renewed");
  for (const char* button : {"MAlert/bt_ok", "bt_start"}) TapOn(button);
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
}

TEST_F(Start, TakesAwayWhatCoveredTheScreen) {
  struct SlowPhone : Phone {
    bool HasAccounts() const override { return true; }
    // Nobody completes this task, so the curtain stays until Restart takes it away.
    Task<Credential> Google(std::string, std::string) override { return Later<Credential>().task; }
  };
  const auto before = std::exchange(Phone::It(), Make<SlowPhone>());
  evening.ComeHome();
  MUIManager::ShowPopup<AccountLinkPopup>()->SetData({});
  TapOn("AccountLinkPopup/google");
  Driver::Frames(30);
  EXPECT_TRUE(MUIManager::IsCurtain());
  ApplicationManager::Restart();
  Driver::Frames(2);
  TapOn("bt_start");
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Phone::It() = before;
}

TEST_F(Start, LetsANewcomerPlayOnADeviceWithoutSpace) {
  // Written before Play, so the device is full from the start. The guest must still have the same
  // id after the restart below.
  std::ofstream(evening.folder / "device") << "full";
  evening.Play();
  for (const char* button : {"MAlert/bt_ok", "bt_login", "bt_guest", "bt_start"}) TapOn(button);
  TapOn("ConfirmConditionPopup/bt_ok");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  const std::string me = UserControl::userID();
  ApplicationManager::Restart();
  TapOn("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_EQ(UserControl::userID(), me);
}

}
