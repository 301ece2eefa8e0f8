/*
 * Opens the exploration windows through MUIManager::AddUI, fills them with SetData from sheet rows
 * or hand-made records, and checks the widgets that result. The fixture puts a new LoadData into
 * DataControl before InfoControl::Init and takes it away after the test. Handlers such as
 * OnClickArea and Spin are called directly, and Pass lets time go by before Picture takes the
 * screen.
 */
#include "game/world/exploration/region_screens.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/progress/mission/mission_control.h"
#include "game/world/exploration/exploration_ruin_ui.h"
#include "game/world/exploration/run_choices.h"
#include "game/world/maps/info_control.h"
#include "lib/core/time_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct RegionScreens : ScreensOfGame {
  RegionScreens() {
    DataControl::MyLoadData = Make<LoadData>(LoadData::MY);
    InfoControl::Init();
  }
  ~RegionScreens() override { DataControl::MyLoadData = nullptr; }
};

TEST_F(RegionScreens, OfferTheAreasOfARegion) {
  const auto screen = MUIManager::AddUI<ExplorationMapUI>();
  const auto buttons = [&] { return screen->buttonContainer->Children().size(); };
  size_t maps = 0;
  for (auto [key, map] : MapAssetData::dataDic) maps += map->region == "FOREST";
  screen->SetData(ExplorationAssetData::GetData("FOREST"));
  // One FOREST map gets no button, so the count is one less than the sheet's rows for that region.
  EXPECT_EQ(buttons(), maps - 1);
  EXPECT_EQ(screen->tf_title->text, MLocaleManager::Get("FOREST_1"));
  EXPECT_EQ(screen->itemContainer->Children().size(),
            InfoControl::GetItemListFromMap(*MapAssetData::GetData("FOREST_1")).size());
  Pass(0.3f);
  Picture("areas");
  // Area 7 has no map: it is still selected, but its title is empty. The SetData after it must go
  // back to area 1 and replace the buttons, not add a second set.
  screen->OnClickArea(7);
  EXPECT_EQ(screen->SelectedArea(), 7);
  EXPECT_EQ(screen->tf_title->text, "") << "there is no such map";
  screen->SetData(ExplorationAssetData::GetData("FOREST"));
  EXPECT_EQ(buttons(), maps - 1);
  EXPECT_EQ(screen->SelectedArea(), 1);
}

TEST_F(RegionScreens, TurnTheWheelOfARuin) {
  auto used = Make<MissionValueData>();
  used->value = 2;
  // Must be in the dictionary before SetData, which makes "2 of 3" from it.
  MissionControl::MissionValueDataDic["D_E_RUIN"] = used;
  const auto ruin = MUIManager::AddUI<ExplorationRuinUI>();
  ruin->SetData();
  const auto& slices = ruin->wheel->wheel->slices;
  ASSERT_EQ(slices.size(), 4u);
  // Slices 0 and 2 take color1, slices 1 and 3 take color2.
  for (size_t i = 0; i < slices.size(); ++i) EXPECT_EQ(slices[i].color, i % 2 ? ruin->color2 : ruin->color1);
  EXPECT_EQ(slices[3].key, "X5");
  EXPECT_EQ(ruin->tf_limit->text, "Today: 2 of 3");
  EXPECT_TRUE(ruin->IsReady());
  Pass(0.3f);
  Picture("ruin");
  // Spin counts from one and targetIndex from zero, so 3 becomes 2.
  ruin->Spin(3);
  EXPECT_FALSE(ruin->IsReady());
  EXPECT_EQ(ruin->wheel->targetIndex, 2);
  ruin->SetData();
  EXPECT_TRUE(ruin->IsReady()) << "opened again";
}

TEST_F(RegionScreens, TellWhatGoesAlongAndWhatASpotMayLend) {
  DataControl::MyMinoData = Make<MinoData>(MinoData::MY);
  InventoryControl::Init();
  const auto ready = MUIManager::AddUI<ExplorationReadyUI>();
  DataControl::MyMinoData->preset->ava = "AVA_1,0";
  ready->SetData(DataControl::MyMinoData);
  Pass(0.3f);
  Picture("ready");
  EXPECT_EQ(ready->items->ItemTotalCount(), 0) << "rations alone may go along";
  ready->Close();

  const auto run = Make<ExplorationData>();
  // Three kinds of goods share a single row, which with the heading makes two entries.
  run->bag = {{"WOOD", 3}, {"HERB", 1}, {"STONE", 2}};
  const auto bag = MUIManager::AddUI<ExplorationBagUI>();
  bag->SetData(run);
  Pass(0.3f);
  Picture("run_bag");
  EXPECT_EQ(bag->items->ItemTotalCount(), 2) << "a heading and one row";
  bag->Close();

  const auto spot = Make<SpotData>();
  const auto choice = MUIManager::AddUI<ExplorationChoiceStateUI>();
  choice->SetData(spot, "");
  // Without a character the spot has no states to list; with one, there is a child for each key of
  // the sheet.
  EXPECT_TRUE(choice->stateContainer->Children().empty());
  spot->character = Make<CharacterData>();
  for (auto& key : StateAssetData::GetKeyList()) spot->character->stateMap[key].value = 60000;
  choice->SetData(spot, "");
  Pass(0.3f);
  Picture("states");
  EXPECT_EQ(choice->stateContainer->Children().size(), StateAssetData::GetKeyList().size());
  // The fixture's own destructor resets MyLoadData alone, so this record is let go here.
  DataControl::MyMinoData = nullptr;
}

}
