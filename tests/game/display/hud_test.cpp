/*
 * Runs the main menu of the game with a small player record and checks when it shows, what it
 * counts and whether it fits. Begin starts the app, sets place, mode and data, and calls
 * MainMenuControl::Init last, since the menu reads all of them; the destructor takes things down
 * in the reverse order. Tests then change a state or a record, fire its event where needed and
 * look at the widgets. Sheets are loaded once for the whole suite, so a test that replaces one has
 * to load them again.
 */
#include <boost/json.hpp>

#include "engine/app/driver.h"
#include "engine/ui/input.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/config_manager.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/display/game_action_ui.h"
#include "game/display/game_menu_ui.h"
#include "game/display/main_menu_control.h"
#include "game/display/warning_ui.h"
#include "game/start/prepare.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/needs.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/game/all_sheets.h"
#include "tests/kept.h"

namespace {

int step;  // of the tutorial

class HudTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    PrepareGame();
    LoadAllSheets();
    MLocaleManager::Init();
  }
  // A plain function and not SetUp, because some tests choose the screen, the language or a sheet
  // before the app starts. Each test has to call it, as the destructor ends an app that must be
  // running.
  void Begin(int width = 750, int height = 1334, const char* notch = "0") {
    App::Begin({.width = width, .height = height, .window = false, .frame = .05f, .set = {{"notch", notch}}});
    step = 200;
    // Reads the variable at each call, so a test moves the tutorial by assigning to step.
    WorldNeeds::tutorialStep = [] { return step; };
    PlaceControl::CurrentMapAssetData = MapAssetData::GetData("VILLIGE");
    PlaceControl::Type.SetState(PLACE_TYPE::OPEN);
    SubSceneControl::targetState.SetState(SCENE_MODE::NONE);
    ConfigManager::Init();
    EffectValueControl::Init();
    DataControl::Init();
    const auto me = Make<MinoData>();
    FromText(*me, R"({"exp": 250, "characterData": {"id": "me", "hp": 80, "mHP": 120, "mp": 20, "pos": [-12, 3]}})");
    DataControl::MyMinoData->SetData(me);
    LockControl::SetValue("LEVEL", 99);  // no button waits
    MainMenuControl::Init();
    Pass(.2f);
  }
  ~HudTest() override {
    MainMenuControl::Dispose();
    DataControl::Dispose();
    App::End();
  }
  static void Pass(float seconds) {
    // One step per .05 s, the frame length given to App::Begin.
    for (float time = 0; time < seconds; time += .05f) App::Step();
  }
  static bool Shown() { return MainMenuControl::gameMenuUI->object->Active(); }
};

TEST_F(HudTest, ComesAndGoesWithTheMode) {
  Begin();
  using enum SCENE_MODE;
  // The same ISLAND mode shows the menu on an island and hides it in PVP, so neither mode nor
  // place decides alone. Step 100 is enough for the menu, as the OTHER_ISLAND and NONE rows show.
  struct {
    SCENE_MODE mode;
    PLACE_TYPE place;
    int step;
    bool shown;
  } cases[] = {{ISLAND, PLACE_TYPE::ISLAND, 200, true},     {INVENTORY, PLACE_TYPE::ISLAND, 200, false},
               {ANIMATION, PLACE_TYPE::ISLAND, 200, false}, {OPEN, PLACE_TYPE::OPEN, 99, false},
               {OTHER_ISLAND, PLACE_TYPE::OPEN, 100, true}, {NONE, PLACE_TYPE::OPEN, 100, true},
               {MAP, PLACE_TYPE::OPEN, 100, false},         {ISLAND, PLACE_TYPE::PVP, 100, false}};
  for (auto& [mode, place, now, shown] : cases) {
    step = now;
    PlaceControl::Type.SetState(place);
    SubSceneControl::targetState.SetState(mode);
    Pass(.5f);
    EXPECT_EQ(Shown(), shown) << NameOf(mode) << " in " << NameOf(place) << " at " << now;
  }
}

TEST_F(HudTest, CountsDownOnlyWhereTimeRunsOut) {
  Begin();
  // A minute is left in all four places, so the place alone decides whether the board appears.
  DataControl::placeData->endTime = TimeControl::ServerUTCTime() + 60'000;
  using enum PLACE_TYPE;
  for (auto [place, counts] : {std::pair(STORY, true), {OPEN, false}, {LOCK, true}, {ISLAND, false}}) {
    PlaceControl::Type.SetState(place);
    EXPECT_EQ(MainMenuControl::gameMenuUI->timeBoardUI->object->Active(), counts) << NameOf(place);
  }
}

TEST_F(HudTest, KnowsARunByItsPlace) {
  Begin();
  DataControl::MyLoadData->dead["1767268800000"] = {.exp = 1000};
  for (auto [map, isRun] : {std::pair("STORY_ISLAND_1", true), {"VILLIGE", false}}) {
    // The region is set to contradict the map both times: empty during a run, "ISLAND" outside of
    // one. Code that went by the region would fail both rounds.
    DataControl::MyLoadData->explorationData->region = isRun ? "" : "ISLAND";  // another server's may say so for long
    // The map is set before the state, because the check follows SetState at once, with no frame
    // in between, and the menu has to find the new map by then.
    PlaceControl::CurrentMapAssetData = MapAssetData::GetData(map);
    PlaceControl::Type.SetState(PlaceControl::CurrentMapAssetData->type);
    EXPECT_EQ(MainMenuControl::gameMenuUI->deadGO->Active(), !isRun) << map;
  }
}

TEST_F(HudTest, WarnsBelowThreeTenthsOfALife) {
  Begin();
  CharacterData& me = *DataControl::MyMinoData->characterData;
  // The limit is 200 x 0.3 = 60, and 60 itself no longer warns. The record's own mHP of 120 would
  // put it at 36, where 59 is no danger, so the test also proves that the applied value counts.
  EffectValueControl::SetAppliedEffectValue(*me.effectValueSetData, "MAX_HP", 200);
  for (auto [health, warns] : {std::pair(59, true), {60, false}}) {
    me.hp = health;
    // Writing hp tells nobody; the warning reacts to this event.
    me.OnHPChangeEvent({}, health);
    EXPECT_EQ(MainMenuControl::warningUI->waringGO->Active(), warns) << health;
  }
}

TEST_F(HudTest, CountsWhateverHeals) {
  // LOG heals nothing, FEAST heals but is FOOD, and the two flasks are what the button counts. The
  // sheet is replaced before Begin, so the menu is built with these items.
  ItemAssetData::SetData(boost::json::parse(R"([
    {"key":"LOG","type":"MATERIAL"},
    {"key":"SMALL_FLASK","type":"FLASK","ability":[{"type":"ADD_HP","value":10}]},
    {"key":"FEAST","type":"FOOD","ability":[{"type":"ADD_HP","value":900}]},
    {"key":"FLASK","type":"FLASK","ability":[{"type":"ADD_HP","value":50}]}])")
                             .as_array(),
                         1);
  Begin();
  auto& bag = DataControl::MyLoadData->inventoryData->data;
  const auto shown = [] {
    // The bag is changed directly, so the buttons have to be asked to read it again.
    const auto& buttons = MainMenuControl::gameMenuUI->gameActionUI;
    buttons->SetData();
    return buttons->tf_potions->text;
  };
  bag = {{"LOG", 9}, {"FEAST", 2}};
  EXPECT_EQ(shown(), "0");
  bag["FLASK"] = 7;
  EXPECT_EQ(shown(), "7");
  bag["SMALL_FLASK"] = 3;
  // Stocks are not added up, which would give 10. SMALL_FLASK wins although it came into the bag
  // last: it stands earlier in the sheet and heals less, 10 against 50.
  EXPECT_EQ(shown(), "3") << "the first one first";
  // The suite loads its sheets only once, so the real items have to be put back for later tests.
  LoadAllSheets();
}

TEST_F(HudTest, BeginsAnewAfterARestart) {
  Begin();
  const auto first = MainMenuControl::gameMenuUI;
  // A second Init without Dispose must keep the existing menu and build no other.
  MainMenuControl::Init();
  EXPECT_EQ(MainMenuControl::gameMenuUI, first);
  MainMenuControl::Dispose();
  MainMenuControl::Init();
  Pass(.2f);
  EXPECT_EQ(Driver::Text("GameMenuUI/tf_level"), "2") << "it tells all anew";
  // One listener each after two rounds of Init: Dispose has to unsubscribe the old menu, or each
  // restart would add another.
  EXPECT_EQ(DataControl::MyMinoData->EXPChangeEvent.Count(), 1u);
  EXPECT_EQ(DataControl::MyMinoData->characterData->OnMPChangeEvent.Count(), 1u);
}

TEST_F(HudTest, NoCameraCoversAButton) {
  Begin(1080, 2340, "130");
  for (const char* name : {"WorldMapUI", "GachaUI", "ExplorationDetailUI"}) {
    auto screen = MUIManager::AddUI(std::string("Prefab/GameScene/") + name, false);
    ASSERT_TRUE(screen) << name;
    Pass(.1f);
    // Pixels count upwards from the bottom, so the strip under the notch begins at 2340 - 130 =
    // 2210. The position of the button is compared, not its upper edge.
    for (auto& button : screen->object->Below<Button>(false))
      EXPECT_LT(Ui::ToPixel(button->object->Pos()).y, 2340 - 130) << name << " " << button->object->name;
    screen->Close();
  }
}

TEST_F(HudTest, FitsScreensAndLanguages) {
  struct {
    const char *name, *language;
    int width, height;
    const char* notch;
  } cases[] = {{"hud_en.png", "EN", 750, 1334, "0"},
               {"hud_ko.png", "KO", 750, 1334, "0"},
               {"hud_th.png", "TH", 1080, 2340, "90"}};
  for (auto& [name, language, width, height, notch] : cases) {
    // Set before Begin, so the menu is built in this language from the start.
    MLocaleManager::SetISOCode(language);
    Begin(width, height, notch);
    // One flat colour on the canvas, so the kept picture does not depend on a game world.
    auto meadow = Object::New("meadow", MUIManager::Instance()->UICanvasTrans->object)->Add<Image>();
    meadow->object->Add<Rect>()->size = {2000, 2000};
    meadow->sprite = "block";
    meadow->color = Color::Named("meadow");
    Pass(.5f);
    ExpectAsKept(std::string("tests/game/ui/pictures/") + name);
    // Each case needs an app with another screen size, so the work of the destructor is done by
    // hand here.
    MainMenuControl::Dispose();
    DataControl::Dispose();
    App::End();
  }
  MLocaleManager::SetISOCode("EN");
  // The loop has ended its last app, and the destructor needs a running one to take down.
  Begin();
}

}
