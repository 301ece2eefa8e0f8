// A draw from the first stone to the results, with a legend among ten.
#include <gtest/gtest.h>

#include "game/character/actors/bodies.h"
#include "game/economy/shop/product_cell.h"
#include "game/economy/summon/gacha_ui.h"
#include "game/economy/summon/summon_results.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "server/changes.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

struct Summon : testing::Test {
  Evening evening;

  void Enter() {
    evening.Play();
    evening.ComeHome();
  }
  // Ends with the stones on the screen. The draws are laid down before the tap, because the server
  // uses them up when it carries out the purchase.
  void Buy(std::string_view button, const List<double>& draws) {
    OpenByName("ShopUI.SetUI(GACHA)");
    ASSERT_TRUE(UntilShown("ShopProductGachaCell"));
    Driver::Frames(60);
    evening.Server().TheWorld().luck.NextDraws(draws);
    Driver::Tap(button);
    Answer();
  }
  static void Answer() {
    ASSERT_TRUE(UntilShown("ConfirmUsePopup/tf_ok"));
    Driver::Frames(30);
    Driver::Tap("ConfirmUsePopup/tf_ok");
    ASSERT_TRUE(UntilShown("GachaUI"));
    Driver::Frames(30);
  }
  // Moves finger 1 down by 20 a frame and leaves it pressed, so that a picture can be taken in the
  // middle of the drag. The caller has to release it.
  static void Drag(float length) {
    const Vec2 from(320, 600);
    Driver::Press(1, from);
    for (float way = 0; way <= length; way += 20) {
      Driver::Frames(1);
      Driver::Move(1, from + Vec2(0, way));
    }
    Driver::Frames(10);
  }
};

TEST_F(Summon, WithoutStarDustOneHearsWhereItComesFrom) {
  Enter();
  OpenByName("ShopUI.SetUI(GACHA)");
  ASSERT_TRUE(UntilShown("\"Old friends\""));
  // The cells share their names, so the last one gets its own, by which its button can be found.
  Object::All<ShopProductGachaCell>().back()->object->name = "old";
  TapOn("old/price1");
  EXPECT_TRUE(UntilShown("\"You cannot afford that. Ten crystals spent bring one star dust.\""));
  Driver::Frames(20);
  evening.Picture("no_dust");
}

TEST_F(Summon, OneStoneOpensByALongDrag) {
  Enter();
  Buy("ShopProductGachaCell/price1", {0.0, 0.0});
  evening.Picture("one");
  // A drag of 80 must leave the stone shut and the screen open, while the 300 below opens it.
  Drag(80);
  Driver::Release(1);
  Driver::Frames(180);
  EXPECT_TRUE(Driver::Shown("GachaUI")) << "a short one opens nothing";
  Drag(300);
  evening.Picture("drag");
  Driver::Release(1);
  const auto stage = Object::All<GachaStage>()[0];
  ASSERT_TRUE(Driver::Until([&] { return stage->oneGachaStone->IsOpen(); }));
  const auto stars = stage->effectContainer->Below<Particles>();
  ASSERT_EQ(stars.size(), 1u);
  EXPECT_TRUE(stars[0]->Alive()) << "they uncover who came";
  evening.Picture("hatched");
  ASSERT_TRUE(UntilShown("AvatarSummonUI/bt_ok"));
  Driver::Frames(40);
  evening.Picture("result");
  EXPECT_EQ(Object::All<SummonCell>().size(), 1u);
  Driver::Tap("AvatarSummonUI/bt_ok");
  ASSERT_TRUE(UntilShown("ShopGachaUI"));
  Driver::Frames(60);
  evening.Picture("shop");
}

TEST_F(Summon, ResultsWaitWhileCrystalsAreBought) {
  Enter();
  // Ten crystals pay for the first stone, and then too few are left for another, which is why
  // summoning again leads to ShopCashUI. The temporary Changes ends with this statement, before
  // the frames run.
  server::Changes(evening.Server().TheWorld(), evening.Me()).Field("PropertyData", "cash", 10);
  Driver::Frames(30);
  Buy("ShopProductGachaCell/price1", {0.0, 0.0});
  TapOn("GachaUI/bt_skip");
  TapOn("AvatarSummonUI/\"" + MLocaleManager::Get("SUMMON_AGAIN") + "\"");
  TapOn("MConfirm/tf_ok");
  ASSERT_TRUE(UntilShown("ShopCashUI"));
  // The results make way for the shop but aren't lost: after Back their OK button is there again.
  EXPECT_TRUE(UntilGone("AvatarSummonUI"));
  Driver::Frames(30);
  Driver::Back();
  TapOn("AvatarSummonUI/bt_ok");
  EXPECT_TRUE(UntilShown("ShopGachaUI"));
}

TEST_F(Summon, TenStonesAreTappedAndTheLegendDragged) {
  Enter();
  // A dyed body goes back into the pool, from which a stone may take it again. Whoever hatches
  // from the first stone must not wear that dye.
  const auto neighbour = MObjectPool::Spawn<MinoBody>("Prefab/Body/AVA_1");
  neighbour->Body()->tint["scarf"] = Color::Named("leaf");
  MObjectPool::Recycle(neighbour);
  // Nine stones use two draws each, which makes 18 zeros, so 0.995 falls on the grade of the
  // tenth, at index 9.
  List<double> draws(18, 0.0);  // a grade, then who of it
  draws.insert(draws.end(), {0.995, 0.0, 0.0});
  Buy("ShopProductGachaCell/price10", draws);
  evening.Picture("ten");
  const auto stage = Object::All<GachaStage>()[0];
  ASSERT_EQ(stage->temGachaStone.size(), 10u);
  EXPECT_TRUE(stage->temGachaStone[9]->IsHighGrade());
  const auto tap = [&](int stone) {
    // Stones stand in the scene and have no button to name, so a point a little above the foot is
    // turned into a pixel by the stage's own camera.
    const Vec3 middle = stage->temGachaStone[stone]->object->Pos() + Vec3(0, 0.8f, 0);
    const Vec3 on = stage->gameCamera->camera->ToPixel(middle);
    Driver::Tap(on);
  };
  for (int i = 0; i < 4; ++i) {
    tap(i);
    Driver::Frames(20);
  }
  Driver::Frames(60);
  evening.Picture("four");
  const auto hatched = stage->temGachaStone[0]->characterContainer->Below<MinoBody>();
  ASSERT_EQ(hatched.size(), 1u);
  EXPECT_FALSE(hatched[0]->Body()->tint.Has("scarf")) << "a neighbour's, who has gone";
  // Stones 0 to 3 are open, and the others must not have opened along with them.
  for (int i = 0; i < 10; ++i) EXPECT_EQ(stage->temGachaStone[i]->IsOpen(), i < 4) << i;
  // A tap doesn't open the legend but shows how to, and the long drag that follows does it.
  tap(9);
  ASSERT_TRUE(UntilShown("GachaUI/descriptionGO"));
  Driver::Frames(20);
  evening.Picture("legend");
  Drag(300);
  Driver::Release(1);
  ASSERT_TRUE(UntilShown("GachaIllust/figure"));
  for (auto& stars : stage->effectContainer->Below<Particles>()) EXPECT_FALSE(stars->Alive()) << "one has seen her";
  Driver::Frames(40);
  evening.Picture("illustration");
  // Closes only the illustration. The stones are still there, five of them untouched, and skipping
  // leads to the results of all.
  Driver::Back();
  Driver::Frames(60);
  evening.Picture("back");
  Driver::Tap("GachaUI/bt_skip");
  ASSERT_TRUE(UntilShown("AvatarSummonUI/bt_ok"));
  Driver::Frames(60);
  evening.Picture("results");
  EXPECT_EQ(Object::All<AvatarSummonUI>().size(), 1u);
  Driver::Back();  // is OK
  ASSERT_TRUE(UntilShown("ShopGachaUI"));
  Driver::Frames(30);
  Driver::Back();
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
}

TEST_F(Summon, WhateverComesEndsInItsResults) {
  Enter();
  // One, several with a key that nobody has, more than the ten stones of a purchase, and the same
  // one twice. In each case there must be one cell for every key, so NOBODY counts as well.
  const struct {
    GachaStone::GACHA_TYPE type;
    List<std::string> keys;
  } cases[] = {{GachaStone::PET, {"PET_1"}},
               {GachaStone::PET, {"PET_1", "NOBODY", "PET_1"}},
               {GachaStone::AVATAR, List<std::string>(12, "AVA_1")},
               {GachaStone::AVATAR, {"AVA_2", "AVA_2"}}};
  for (auto& [type, keys] : cases) {
    // The second call comes while the first is still playing, and only its results may remain: one
    // popup, with cells for keys and none for this AVA_1.
    Gacha::Create(type, {"AVA_1"});  // still plays when the next one comes
    Gacha::Create(type, keys);
    ASSERT_TRUE(UntilShown("GachaUI/bt_skip")) << keys.size();
    Driver::Frames(20);
    // A single one is left by Back and several by the skip button, so both ways to the results are
    // tried.
    if (keys.size() == 1)
      Driver::Back();
    else
      Driver::Tap("GachaUI/bt_skip");
    const char* results = type == GachaStone::PET ? "PetSummonUI/bt_ok" : "AvatarSummonUI/bt_ok";
    ASSERT_TRUE(UntilShown(results)) << keys.size();
    Driver::Frames(120);
    EXPECT_EQ(MUIManager::PopupCount(), 1) << keys.size();
    EXPECT_EQ(Object::All<SummonCell>().size(), keys.size());
    Driver::Back();
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu")) << keys.size();
    Driver::Frames(60);
  }
  Gacha::Create(GachaStone::PET, {"PET_1", "PET_1", "PET_1"});
  ASSERT_TRUE(UntilShown("GachaUI/bt_skip"));
  Driver::Frames(20);
  // Registered while the stones are on the screen. Back follows the skip without a frame of its
  // own between them, and the notice must still appear once everything is closed.
  TopAlarmCell::Regist("New", "Health +5");
  Driver::Tap("GachaUI/bt_skip");
  Driver::Back();  // and away
  EXPECT_TRUE(UntilShown("TopAlarmCell")) << "what they give is told all the same";
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  // Long enough for results that were still on their way to open, which must not happen once the
  // player has left.
  Driver::Frames(200);
  EXPECT_EQ(MUIManager::PopupCount(), 0) << "nothing opens over the world";
}

}
