/*
 * Builds a model viewer from a bare pattern, hands it a player, an item, a dragon and an unknown
 * name in turn, and judges each by the pixels drawn. Classes and sheets are loaded once for the
 * suite, while the app begins and ends with each test. The turn of the model and the number of
 * cameras are checked along the way.
 */
#include <gmock/gmock.h>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/picture/camera.h"
#include "engine/ui/classes.h"
#include "game/character/classes.h"
#include "game/companions/classes.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/presentation/classes.h"
#include "game/presentation/model_viewer_ui.h"
#include "lib/ui/classes.h"
#include "lib/ui/mui_manager.h"
#include "tests/game/all_sheets.h"

namespace {

struct ViewerTest : testing::Test {
  static void SetUpTestSuite() {
    RegisterEngine();
    RegisterScreens();
    RegisterCharacters();
    RegisterCompanions();
    RegisterGamePresentation();
    RegisterSheets();
    LoadAllSheets();
  }
  void SetUp() override { App::Begin({.width = 375, .height = 667, .window = false, .frame = 0.02f}); }
  void TearDown() override {
    // Closes the screens while the app they live in is still running.
    MUIManager::CloseAllUIImmediately();
    App::End();
  }
};

}

TEST_F(ViewerTest, AViewerShowsWhoeverItIsGiven) {
  // The pattern is filled in completely before AddUI makes the viewer from it.
  auto pattern = Object::NewPattern("viewer");
  pattern->Add<Rect>();
  auto made = pattern->Add<ModelViewerUI>();
  made->rawImage = Object::New("image", pattern)->Add<Image>();
  made->cameraLocalPos = {0, 3, -14};
  made->FOV = 30;
  made->textureSize = {300, 300};
  made->maxSize = {2, 2, 2};
  auto viewer = MUIManager::AddUI<ModelViewerUI>(pattern);
  auto player = Make<MinoData>(MinoData::DUMY);
  player->preset->ava = "AVA_1,1";
  player->refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  // Counts pixels more than half opaque, which works because the background stays transparent: an
  // empty view gives 0.
  auto seen = [&] {
    App::Step();
    App::Step();
    PictureOfFrame();
    const auto pixels = viewer->rawImage->picture->Read();
    return std::count_if(pixels.begin(), pixels.end(), [](Vec4 pixel) { return pixel.a > 0.5f; });
  };
  viewer->SetData(player);
  EXPECT_GT(seen(), 5000);
  // Dragging 90 to the right turns the model by -90 degrees, which reads as 270.
  viewer->On(Act::Drag, {.move = {90, 0}});
  EXPECT_NEAR(Angles(viewer->modelContainer()->LocalTurn()).y, 270, 0.1f);
  viewer->SetData(*ItemAssetData::GetData("SWORD_1"));
  EXPECT_GT(seen(), 200);
  auto dragon = Make<DragonData>();
  dragon->id = "DR_1";
  viewer->SetData(dragon);
  EXPECT_GT(seen(), 1000);
  EXPECT_EQ(viewer->viewerType(), VIEWER_TYPE::DR_AGON);
  viewer->SetData("NOBODY");
  EXPECT_EQ(seen(), 0);
  EXPECT_NEAR(Angles(viewer->modelContainer()->LocalTurn()).y, 0, 0.1f);
  // Counted while the viewer is active, so its own camera is included.
  const size_t filming = Object::All<Camera>().size();
  viewer->object->SetActive(false);
  EXPECT_EQ(Object::All<Camera>().size(), filming - 1) << "nobody looks";
  viewer->object->SetActive(true);
  EXPECT_EQ(Object::All<Camera>().size(), filming);
  viewer->Close();
}
