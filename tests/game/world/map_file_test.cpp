#include <gmock/gmock.h>

#include <boost/json.hpp>

#include "game/data/effects/effect_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"
#include "game/world/maps/info_control.h"
#include "game/world/maps/map_bound_container.h"
#include "game/world/maps/map_file.h"
#include "tests/game/all_sheets.h"

using testing::Contains, testing::ElementsAre, testing::IsSupersetOf, testing::Not;

namespace {

struct Maps : testing::Test {
  static void SetUpTestSuite() {
    RegisterSheets();
    LoadAllSheets();
    InfoControl::Init();
  }
};

TEST_F(Maps, AreWrittenWithoutWhatIsAsUsual) {
  MapRawData map;
  FromText(map, R"({"size":{"x":40,"y":20},"stage":"ISLAND","startType":"POSITION","start":[1,2],
    "questLogic":[{"condition":{"mission":"Q0","value":1,"conditions":[{"type":"ANY","key":"MAP"}]},
      "events":[{"type":"MAP_STATE","sk":"GATE","sv":"OPEN"},{"type":"SPOT_STATE","spot":"s1"},{"type":999,"sub":"?"}]}],
    "spotDataMap":{"s1":{"pos":{"x":3,"y":0},"fix":"SLIME","respawn":10},"s2":{}}})");
  const auto told = boost::json::parse(MapFile::Write(map)).as_object();
  EXPECT_EQ(told.at("spotDataMap"),
            boost::json::parse(
                R"({"s1":{"pos":{"x":3.0,"y":0.0},"respawn":10,"fix":"SLIME"},"s2":{"pos":{"x":0.0,"y":0.0}}})"));
  EXPECT_FALSE(told.contains("startVector"));
  EXPECT_EQ(told.at("startType"), "POSITION");
  EXPECT_EQ(told.at("questLogic").at(0).at("condition").at("conditions").at(0).at("type"), "ANY");
  const auto& events = told.at("questLogic").at(0).at("events").as_array();
  EXPECT_FALSE(events[0].as_object().contains("spot"));
  EXPECT_EQ(events[0].at("sk"), "GATE");
  EXPECT_EQ(events[1].at("spot"), "s1");
  EXPECT_EQ(events[2].at("type"), 999) << "what only a newer server knows";
  EXPECT_THAT(MapFile::InvokeTargets(map), ElementsAre("MAP", "s1", "s2"));
  EXPECT_THAT(MapFile::StateValues("LOCK"), Contains("UNLOCK"));
  EXPECT_THAT(MapBoundContainer::GetVector2FromPoints({1, 2, 3, 4, 5}), ElementsAre(Vec2(1, 2), Vec2(3, 4)));
}

TEST_F(Maps, TellWhereMonstersLiveAndWhatTheyLeave) {
  const auto* homes = InfoControl::GetRegionListFromMonster("SLIME_RED");
  ASSERT_TRUE(homes);
  EXPECT_THAT(*homes, Contains(MapAssetData::GetData("FOREST_1")));
  auto island = MapAssetData::GetData("ISLAND");
  EXPECT_THAT(*InfoControl::GetMonsterListFromMap(*island), IsSupersetOf({"SLIME", "TREE", "CAVE", "EXIT"}));
  const auto finds = InfoControl::GetItemListFromMap(*island);
  EXPECT_THAT(finds, Contains("WOOD"));
  EXPECT_THAT(finds, Not(Contains(""))) << "an exit leaves nothing";
  EXPECT_EQ(InfoControl::GetRegionListFromMonster("NOBODY"), nullptr);
  const auto stats = InfoControl::GetEffectValueSetData("SLIME");
  EXPECT_EQ(stats, InfoControl::GetEffectValueSetData("SLIME"));
  EXPECT_EQ(stats->appliedDic.At("MAX_HP").value, 40);
  EXPECT_TRUE(InfoControl::IsEnableSkill(""));
}

TEST_F(Maps, AskForAllFoesThatAreThere) {
  const auto isFoe = [](const auto& spot) { return EventAssetData::GetData(spot.second.fix)->type == "MONSTER"; };
  for (auto [key, map] : MapAssetData::dataDic)
    for (auto& quest : map->mapData.questLogic)
      if (quest.condition.mission == "MAP_BATTLE")
        EXPECT_EQ(quest.condition.value, std::ranges::count_if(map->mapData.spotDataMap, isFoe)) << key;
}

TEST_F(Maps, TellWhatNewSheetsSay) {  // a restart may bring some
  const MapAssetData island = *MapAssetData::GetData("ISLAND");
  EXPECT_GT(InfoControl::GetItemListFromMap(island).size(), 1u);
  LootAssetData::SetData(boost::json::parse(R"([{"key":"SLIME","resultMap":{"PEARL":1,"STONE":1}}])").as_array(), 2);
  InfoControl::Init();
  EXPECT_EQ(InfoControl::GetLootableItemDic("SLIME").At("PEARL"), 50);
  EXPECT_THAT(InfoControl::GetItemListFromMap(island), ElementsAre("PEARL", "STONE"));
}

}
