/*
 * Checks how progress in a region becomes goal levels, when clues open, what the goal rows show,
 * and how a tree line and a hovering light behave. The fixture installs a new LoadData, and
 * Progress() refers into it, so whatever a test writes there is what RegionControl and
 * TraceControl read. The rows are different: they get their RegionData as an argument, and only
 * the amount in the player's hands comes from the inventory in LoadData.
 */
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/ui/widgets/tabs.h"
#include "game/world/exploration/region_control.h"
#include "game/world/exploration/region_rows.h"
#include "game/world/places/vantor_manager.h"
#include "lib/ui/object_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct Regions : ScreensOfGame {
  Regions() { DataControl::MyLoadData = Make<LoadData>(LoadData::MY); }
  ~Regions() override { DataControl::MyLoadData = nullptr; }
  // Makes a goal in memory without adding it to the sheet. The values are rising thresholds, and
  // id is the key under which progress is looked up.
  static Ptr<RegionAssetData> Goal(REGION_REWARD_TYPE type, List<int> values, const std::string& id = "G") {
    auto row = Make<RegionAssetData>();
    row->key = "R_" + id;
    row->region = "R";
    row->type = type;
    row->id = id;
    row->values = std::move(values);
    return row;
  }
  // Follows MyLoadData, so it may be used only while the fixture has it set.
  static ExplorationSetData& Progress() { return *DataControl::MyLoadData->explorationSetData; }
};

TEST_F(Regions, ReachLevelsByTheirThresholds) {
  using enum REGION_REWARD_TYPE;
  // Has to come before the next line, whose regionMap["R"] creates the entry.
  EXPECT_EQ(RegionControl::GetRewardValue(*Goal(CAVE, {1, 3, 5})), 0) << "nothing is known of the region";
  RegionData& data = Progress().regionMap["R"];
  struct {
    REGION_REWARD_TYPE type;
    int progress, level;
  } cases[] = {{CAVE, 0, 0}, {CAVE, 3, 2}, {CAVE, 9, 3}, {SPOT, 1, 1}, {QUEST, 5, 3}, {ITEM, 2, 2}, {MONSTER, 9, 0}};
  for (auto& [type, progress, level] : cases) {
    // All four maps get the same number, so the goal's type alone makes the difference; MONSTER
    // stays at 0 even so.
    data.item["G"] = data.sights["G"] = data.cave["G"] = data.quest["G"] = progress;
    EXPECT_EQ(RegionControl::GetRewardValue(*Goal(type, {1, 3, 5})), level) << NameOf(type) << " " << progress;
  }
  Progress().regionMap["ISLAND"].item["WOOD"] = 1;  // a goal of the local server's
  EXPECT_EQ(RegionControl::GetRewardValue("ISLAND", ITEM), 1);
  EXPECT_EQ(RegionControl::GetRewardValue("ISLAND", CAVE), 0);
}

TEST_F(Regions, OpenCluesOneAfterTheOther) {
  auto clue = Make<TraceAssetData>();
  clue->key = "NEXT";
  clue->map = "ISLAND";
  EXPECT_TRUE(TraceControl::IsTraceEnable(*clue));
  clue->prevTrace = {"TR_1"};
  EXPECT_FALSE(TraceControl::IsTraceEnable(*clue)) << "nothing was found on the map";
  // The clue's own count does not open it; it takes a find of TR_1 on the same map.
  Progress().traceDataMap["ISLAND"]["NEXT"] = 4;
  EXPECT_FALSE(TraceControl::IsTraceEnable(*clue));
  Progress().traceDataMap["ISLAND"]["TR_1"] = 1;
  EXPECT_TRUE(TraceControl::IsTraceEnable(*clue));
  EXPECT_EQ(TraceControl::GetFindCount(*clue), 4);
}

TEST_F(Regions, ShowTheirGoals) {
  using enum REGION_REWARD_TYPE;
  auto page = Object::New("Page", MUIManager::Instance()->UISafeAreaTrans->object);
  page->Add<Rect>()->size = {620, 900};
  auto flow = page->Add<Flow>();
  flow->columns = 1;
  flow->gap = {0, 16};
  RegionData data;
  data.item["WOOD"] = 1;
  data.sights["PEAK"] = 3;
  data.cave["CAVE"] = 9;
  data.quest["MQ_201"] = 0;
  DataControl::MyLoadData->inventoryData->data["WOOD"] = 12;

  const auto wood = MUIManager::Spawn<RegionItemUI>(page);
  // Level 1 is reached, so the next threshold is values[1], which is 10. The 12 pieces in the
  // inventory are enough for it, and the button to hand them in is shown.
  EXPECT_EQ(wood->SetData(Goal(ITEM, {5, 10, 20}, "WOOD"), data), 1);
  EXPECT_EQ(wood->tf_count->text, "12/10");
  EXPECT_TRUE(wood->registGO->Active());
  EXPECT_EQ(MUIManager::Spawn<RegionSpotUI>(page)->SetData(Goal(SPOT, {1, 3, 5}, "PEAK"), data), 2);
  EXPECT_EQ(MUIManager::Spawn<RegionCaveUI>(page)->SetData(Goal(CAVE, {1, 3, 5}, "CAVE"), data), 3);
  const auto quest = MUIManager::Spawn<RegionQuestUI>(page);
  EXPECT_EQ(quest->SetData(Goal(QUEST, {1}, "MQ_201"), data), 0);
  EXPECT_EQ(quest->tf_title->text, MLocaleManager::Get("MQ_201"));
  Pass(0.2f);
  Picture("region");

  data.item["WOOD"] = 3;
  // The same row is filled again, now with all three levels reached and no threshold left.
  EXPECT_EQ(wood->SetData(Goal(ITEM, {5, 10, 20}, "WOOD"), data), 3);
  EXPECT_FALSE(wood->registGO->Active()) << "there is no more to hand in";
  EXPECT_EQ(wood->stepper->value, 3);
}

TEST_F(Regions, JoinTheNodesOfATree) {
  auto node = Object::New("Line", MUIManager::Instance()->UISafeAreaTrans->object);
  auto line = node->Add<ModuleLineUI>();
  line->line = node->Add<Image>();
  line->enableColor = {0, 1, 0, 1};
  line->activeColor = {1, 0, 0, 1};
  line->disableColor = {0, 0, 1, 1};
  // The line from (0,0) to (0,2) is 2 long, which becomes the scale along x, and a turn brings the
  // x axis onto y.
  line->SetData(ModuleLineUI::ENABLE, {0, 0}, {0, 2});
  EXPECT_FLOAT_EQ(node->Scale().x, 2);
  // Tests what the turn does to the x axis, so a quaternion of either sign passes.
  EXPECT_NEAR(glm::length(node->LocalTurn() * Vec3(1, 0, 0) - Vec3(0, 1, 0)), 0, 1e-5) << "it points up";
  EXPECT_EQ(line->line->color, line->enableColor);
  // ACTIVE_MAX is drawn in disableColor, not activeColor; the three colours differ so that a
  // mix-up shows.
  line->SetData(ModuleLineUI::ACTIVE_MAX, {0, 0}, {0, 2});
  EXPECT_EQ(line->line->color, line->disableColor);
}

// ---------------------------------------------------------------- what hovers over the land

TEST_F(Regions, HaveALightThatHoversAndAnswers) {
  const auto made = Object::Copy(Resources::Template("Prefab/Object/VANTOR"));
  const auto light = made->Get<VantorManager>();
  // Making the copy is enough to have the light registered under its name.
  EXPECT_EQ(ObjectControl::GetObject("VANTOR"), Lease<Component>(light.Get()));
  // Reads the tint anew at each call, since SetState changes it.
  const auto shine = [&] { return light->meshRenderer->tint["shine"]; };
  const Vec3 low = light->hoverTransform->LocalPos();
  Pass(1);
  EXPECT_GT(light->hoverTransform->LocalPos().y, low.y);
  EXPECT_NE(light->hoverTransform->LocalTurn(), Quat(1, 0, 0, 0));

  light->SetState(VantorManager::SPECIAL, 1);
  EXPECT_EQ(shine(), light->specialMaterialList[0]);
  Pass(0.6f);
  // SPECIAL would have ended at 1 s, but ACTIVE replaces it at 0.6 s with a second of its own. At
  // 1.2 s ACTIVE still holds, so the old end no longer counts; at 1.8 s, past its end at 1.6 s,
  // the light is back at IDLE.
  light->SetState(VantorManager::ACTIVE, 1);  // in its place
  Pass(0.6f);
  EXPECT_EQ(light->State.Current(), VantorManager::ACTIVE);
  Pass(0.6f);
  EXPECT_EQ(light->State.Current(), VantorManager::IDLE);
  light->SetState(VantorManager::IDLE, 0.1f);
  Pass(7);
  EXPECT_TRUE(light->State.Current() == VantorManager::IDLE && light->hoverTransform);
  // An inactive object stops hovering, so a second later it is exactly where it was.
  made->SetActive(false);
  const Vec3 rest = light->hoverTransform->LocalPos();
  Pass(1);
  EXPECT_EQ(light->hoverTransform->LocalPos(), rest);
}

}
