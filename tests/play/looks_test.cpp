/*
 * Changes the hero's hair and eyebrows in the customizing screen and follows the choice to the
 * hero on the island, the server's saved record and the greeter at the title. In between, another
 * character's record is changed on the server to see her body follow. Each stage builds on the one
 * before: the buttons pressed early decide the numbers expected in the record and the names of the
 * models later.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "engine/picture/models/look.h"
#include "game/character/actors/bodies.h"
#include "game/character/actors/greeters.h"
#include "game/character/control/mino_control.h"
#include "game/data/sheets/asset_characters.h"
#include "game/hero/character_customizing_ui.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "server/changes.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

const Figure& BodyOf(const Mino& mino) { return *mino.minoBody->Body(); }
bool Wears(const Figure& body, const std::string& model) { return std::ranges::count(body.wears, model) > 0; }

}

// Another hair, seen in the preview, on the island, and by whoever looks at me.
TEST(Looks, AreTriedOnChosenAndSeen) {
  Evening evening;
  evening.EnterWorld();
  // Gives the record a skin colour that isn't touched below, to see that saving keeps it.
  server::Changes(evening.Server().TheWorld(), evening.Me())
      .Field("MinoData", "customData", {{"GENDER", 0}, {"SKIN_COLOR", 2}});
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(120);
  evening.Picture("before");
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/look");
  ASSERT_TRUE(UntilShown("CharacterCustomizingUI"));
  Driver::Frames(60);
  evening.Picture("gender");
  const auto screen = Object::All<CharacterCustomizingUI>()[0];
  size_t buttons = 0;
  for (auto& group : screen->object->Below<GroupToggleContainer>()) buttons += group->groupToggleButtons.size();
  // One button for each row of the sheet, and two more for the genders.
  EXPECT_EQ(buttons, MinoCustomAssetData::dataDic.size() + 2) << "all that the server takes, and two genders";
  for (auto [key, row] : MinoCustomAssetData::dataDic) {
    std::string model = key;
    // Models are named like the rows but in small letters, as F_HAIR_3 and f_hair_3. The cast is
    // needed because tolower mustn't get a negative char.
    for (char& letter : model) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    if (!row->sex.empty() && !row->isEmpty && key != "M_HAIR_0") EXPECT_TRUE(TheModels().Has(model)) << model;
  }
  // The index of a button is the number that gets saved: 1 here, then 3, 4 and 2 below for the
  // hair, its colour and the eyebrow.
  screen->tgc_gender->groupToggleButtons[1]->button->onClick();
  Driver::Frames(10);
  screen->SelectTab("HAIR");
  Driver::Frames(20);
  EXPECT_TRUE(screen->hairFemaleContainer->Active());
  EXPECT_FALSE(screen->hairMaleContainer->Active());
  screen->tgc_f_hair->groupToggleButtons[3]->button->onClick();
  screen->tgc_hairColr->groupToggleButtons[4]->button->onClick();
  Driver::Frames(20);
  evening.Picture("hair");
  screen->SelectTab("EYEBROW");
  screen->tgc_f_eyebrow->groupToggleButtons[2]->button->onClick();
  Driver::Frames(20);
  evening.Picture("face");
  Driver::Tap("CharacterCustomizingUI/bt_ok");
  const auto& me = MinoControl::MyMino();
  ASSERT_TRUE(Driver::Until([&] { return Wears(BodyOf(*me), "f_hair_3"); }));
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  evening.Picture("after");

  const server::Player& saved = evening.Me();
  // Compared as text, so the order of the keys counts, too. SKIN_COLOR 2 comes from the start of
  // the test, the rest from the pressed buttons.
  EXPECT_EQ(boost::json::serialize(saved.Mino().at("customData")),
            R"({"GENDER":1,"SKIN_COLOR":2,"HAIR":3,"HAIR_COLOR":4,"EYEBROW":2})");
  EXPECT_EQ(saved.shown.at("customData"), saved.Mino().at("customData")) << "where others read it";

  // A copy, since saved refers to the live player and the later check would otherwise compare the
  // record with itself.
  const boost::json::value chosen = saved.Mino().at("customData");
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/look");
  ASSERT_TRUE(UntilShown("CharacterCustomizingUI"));
  EXPECT_EQ(screen->tgc_f_hair->selectedToggleButton, screen->tgc_f_hair->groupToggleButtons[3]);
  TapOn("CharacterCustomizingUI/bt_ok");
  Driver::Frames(60);
  EXPECT_EQ(saved.Mino().at("customData"), chosen) << "who changes nothing loses nothing";
  Driver::Back();

  PlaceControl::Move("VILLIGE");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::GetMino("mia") && Driver::Shown("GameMenuUI/bt_menu"); }));
  const Lease<Mino> mia = PlaceControl::GetMino("mia");
  // She may be found before her body is there, and BodyOf follows the pointer unchecked.
  ASSERT_TRUE(Driver::Until([&] { return bool(mia->minoBody); }));
  EXPECT_TRUE(BodyOf(*mia).tint.Has("scarf")) << "coral is mine";
  evening.Server().TheWorld().cloud.Put("data", "mino/mia/customData", {{"GENDER", 1}, {"HAIR", 2}});
  EXPECT_TRUE(Driver::Until([&] { return Wears(BodyOf(*mia), "f_hair_2"); })) << "others see it at once";
  Driver::Frames(120);
  evening.Picture("mia");

  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("GameStartUI/bt_start"));
  EXPECT_TRUE(Wears(*Object::All<Greeters>()[0]->hero, "f_hair_3")) << "I greet myself";
  Driver::Frames(30);
  evening.Picture("title");
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}
