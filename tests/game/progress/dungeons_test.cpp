/*
 * Checks two screens that follow saved progress: the dungeon list, which has to bring a remembered
 * level back into range, and the story popup, which offers the maps of the region reached. The
 * expected counts come from the loaded sheets, so they follow when maps are added.
 */
#include "engine/ui/input.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/dungeon/story_popup.h"
#include "lib/app/game_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct Dungeons : ScreensOfGame {
  Dungeons() { DataControl::Init(); }
  ~Dungeons() override {
    // The screens end before the data they show is disposed of.
    End();
    DataControl::Dispose();
  }
  static void Cleared(int ofIsland, int ofForest) {
    auto& story = DataControl::MyLoadData->story;
    story["ISLAND"] = ofIsland;
    story["FOREST"] = ofForest;
  }
};

TEST_F(Dungeons, KeepTheLevelThatIsThere) {
  GameControl::PersistantMProperty().SetProperty("G_TIME_CAVE", 99);  // of fewer
  const auto page = MUIManager::AddUI<DungeonLevelUI>();
  const auto cave = page->object->Below<DungeonCell>()[2];
  const auto shows = [&](const std::string& map) { return cave->tf_mapName->text == MLocaleManager::Get(map); };
  // Probes TIME_CAVE_2, TIME_CAVE_3 and so on until one is absent, so the numbers must have no
  // gaps.
  int last = 1;
  while (MapAssetData::GetDataWithoutError("TIME_CAVE_" + std::to_string(last + 1))) ++last;
  EXPECT_TRUE(shows("TIME_CAVE_1"));
  cave->OnClickArrwoLeft();
  EXPECT_TRUE(shows("TIME_CAVE_1"));
  // From level 1 it takes last - 1 clicks to reach the end; the one beyond that checks that the
  // cell stops there.
  for (int i = 0; i < last; ++i) cave->OnClickArrwoRight();
  EXPECT_TRUE(shows("TIME_CAVE_" + std::to_string(last)));
  EXPECT_EQ(GameControl::PersistantMProperty().GetInt("G_TIME_CAVE", 1), last);
}

TEST_F(Dungeons, OpenTheNextMapOfTheStory) {
  const auto maps = [](const char* region) {
    int count = 0;
    while (DungeonControl::StoryMap(region, count + 1)) ++count;
    return count;
  };
  const int ofIsland = maps("ISLAND"), ofForest = maps("FOREST");
  // Clearing the whole island moves the popup on to the forest. With both cleared the forest stays
  // on show, but there is nothing left to enter.
  struct {
    int island, forest, maps;
    bool mayEnter;
  } cases[] = {{0, 0, ofIsland, true},
               {1, 0, ofIsland, true},
               {ofIsland, 0, ofForest, true},
               {ofIsland, ofForest, ofForest, false}};
  for (auto& [island, forest, maps, mayEnter] : cases) {
    Cleared(island, forest);
    MainStoryPopup::Create();
    const auto popup = MUIManager::GetPopup<MainStoryPopup>();
    EXPECT_EQ(std::ssize(popup->mapItemContainer->Children()), maps) << island << forest;
    EXPECT_EQ(popup->bt_enter->Active(), mayEnter) << island << forest;
    popup->Close();
    Pass(0.5f);
  }
}

}
