/*
 * Checks how gauges turn numbers into shares and how counts are read from the save. A slider and a
 * ring get the same ranges, including empty ones and values outside. The experience gauge is
 * followed step by step across a level. The player's records are static, so the tests that set
 * them also drop them at the end.
 */
#include "game/ui/widgets/gauges.h"
#include "game/data/experience_table.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"

#include "game/data/data_control.h"
#include "game/display/exp_gauge_ui.h"
#include "game/items/info/item_info_control.h"
#include "lib/core/util/number_text.h"
#include "tests/game/ui/screens.h"

namespace {

struct Gauges : ScreensOfGame {};

TEST_F(Gauges, ShowSharesOfAnyRange) {
  auto made = Object::New("gauge");
  auto gauge = made->Add<GaugeUI>();
  gauge->slider = made->Add<M::Slider>();
  gauge->tf_value = made->Add<M::Text>();
  auto ring = made->Add<CircleGauge>();
  ring->fillImage = made->Add<Image>();
  struct {
    // The ring fills from 0.145 to 0.855, a span of 0.71: 3 of 10 gives 0.145 + 0.3 * 0.71 =
    // 0.358. Values outside are held at the ends. In an empty range the slider stays at 0, while
    // the ring is full above the limit and empty at it.
    int min, max, value;
    float share, arc;
  } rows[] = {{0, 10, 3, 0.3f, 0.358f},
              {5, 10, 2, 0, 0.145f},
              {0, 10, 12, 1, 0.855f},
              {4, 4, 5, 0, 0.855f},
              {4, 4, 4, 0, 0.145f}};
  for (auto& [min, max, value, share, arc] : rows) {
    gauge->SetData(min, max, value);
    EXPECT_FLOAT_EQ(gauge->slider->Share(), share) << value << " of " << min << " to " << max;
    EXPECT_EQ(gauge->tf_value->text, CountText(value, max));
    ring->SetData(min, max, value, true, 0);
    Pass(0.5f);
    EXPECT_NEAR(ring->fillImage->amount, arc, 1e-4f) << value << " of " << min << " to " << max;
  }
}

TEST_F(Gauges, CountExperienceThroughALevel) {
  ExperienceTable::Build();
  DataControl::MyMinoData = Make<MinoData>();
  DataControl::MyMinoData->exp = 140;  // 100 for the second level, 500 for the third
  auto gauge = MUIManager::AddUI<EXPGaugeUI>();
  gauge->ease = Ease::linear;
  // The 50 have already been added to the 140, so the gauge starts at 90 of 100, at 90%. It ends
  // 40 into the 400 of the second level, at 10%.
  gauge->SetData(3, 50, 0.2f);
  Pass(0.1f);
  std::string seen;
  for (int i = 0; i < 26; ++i) {
    const std::string now = Driver::Text("tf_level") + " " + Driver::Text("tf_percent") + ", ";
    // Adds a state only when it differs from the last one, so the text lists the changes in order,
    // however many frames each lasts.
    if (!seen.ends_with(now)) seen += now;
    if (i == 10) Picture("exp_gauge");
    Pass(0.05f);
  }
  EXPECT_TRUE(seen.starts_with("LV.1 90%, ")) << seen;
  EXPECT_NE(seen.find("LV.1 97%, LV.2 0%, "), seen.npos) << seen;
  EXPECT_TRUE(seen.ends_with("LV.2 10%, ")) << seen;
  DataControl::MyMinoData = {};
}

TEST_F(Gauges, KnowWhatIsInTheSave) {
  DataControl::MyLoadData = Make<LoadData>();
  // More than 32 bits can hold, so a count cut to an int on the way would show.
  DataControl::MyLoadData->propertyData->gold = 5'000'000'000;
  DataControl::MyLoadData->inventoryData->data["WOOD"] = 7;
  EXPECT_EQ(ItemInfoControl::GetItemCountWithLong("GOLD"), 5'000'000'000);
  EXPECT_EQ(ItemInfoControl::GetItemCountWithLong("WOOD"), 7);
  EXPECT_EQ(ItemInfoControl::GetItemCountWithLong("SWORD_1"), 0);
  DataControl::MyLoadData = {};
}

}
