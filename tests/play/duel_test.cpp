/*
 * Plays duels against Mia on the client's screens while the test steers the server behind them: it
 * fixes the next hits, refuses a request or lets somebody vanish. The fixture brings the player to
 * the village and waits for Mia; a test then reaches the arena by taps or by a direct
 * PlaceControl::Move. Client and server get there at different moments, so a step waits for the
 * state it builds on, and frames pass before taps and pictures. What the screens show is checked
 * next to the server's own record of the duel.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "game/battle/combat/battle_control.h"
#include "game/battle/combat/target_popup.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/actors/bodies.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/place_type.h"
#include "game/display/game_pvp_menu_ui.h"
#include "game/social/chat/chat_cell.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"
#include "server/fights/duel.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

struct Duel : testing::Test {
  // GoogleTest allows no ASSERT in a constructor, so a missing Mia is noted here and the test body
  // still runs.
  Duel() {
    evening.ComeHome();
    PlaceControl::Move("VILLIGE");
    EXPECT_TRUE(Driver::Until([] { return PlaceControl::GetMino("mia") && Driver::Shown("GameMenuUI/bt_menu"); }));
    Driver::Frames(60);
  }
  // Her pixel is worked out from camera and position at each call, because both may have moved
  // since the last tap.
  static void TapMia() {
    const Vec3 pixel =
        CameraControl::MainCamera()->ToPixel(PlaceControl::GetMino("mia")->moveTrans->Pos() + Vec3(0, 1.2f, 0));
    Driver::Tap(Vec2(pixel));
    Driver::Frames(10);
  }
  static bool IsInArena() {
    return Driver::Until([] {
      return PlaceControl::Type.Current() == PLACE_TYPE::PVP && PlaceControl::State == PLACE_STATE::IN &&
             PlaceControl::GetMino("mia") && Driver::Shown("GamePVPMenuUI/tf_time");
    });
  }
  // Mia has to stand to the right: me at x = 1 puts her at 4.8, give or take 0.1. Opposite signs
  // of Scale().x turn the two bodies towards each other. A failed ASSERT leaves this function
  // alone, and the calling test goes on.
  static void IsFaceToFace() {
    const auto me = MinoControl::MyMino(), mia = PlaceControl::GetMino("mia");
    ASSERT_TRUE(Driver::Until([&] { return bool(mia->minoBody); }));
    Driver::Frames(10);
    EXPECT_NEAR(mia->moveTrans->Pos().x - me->moveTrans->Pos().x, 3.8f, 0.1f);
    EXPECT_GT(me->minoBody->object->Scale().x, 0);
    EXPECT_LT(mia->minoBody->object->Scale().x, 0) << "she turns her back";
  }
  static bool IsInVillage() {
    return Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN && Driver::Shown("bt_menu"); });
  }
  const server::Player& Me() { return *evening.Server().PlayerOf(UserControl::userID()); }
  Evening evening;
};

}

TEST_F(Duel, BeginsInTheChatAndEndsInTheLog) {
  TapOn("GameMenuUI/chatMainUI");
  // Searches the cells anew at each call and gives an empty Ref if none fits, so it serves both as
  // a condition and as the way to the cell.
  const auto greeting = [] {
    for (auto& cell : Object::All<ChatCell>())
      if (cell->tf_message->text.find("bread") != std::string::npos && cell->menuGO) return cell;
    return Ref<ChatCell>();
  };
  ASSERT_TRUE(MeetMia([&] { return bool(greeting()); })) << "she greets whoever comes near";
  Driver::Frames(30);
  greeting()->OnClick();
  TapOn("ChatCell/bt_duel");
  ASSERT_TRUE(IsInArena());
  const auto clock = [] { return Object::All<GamePVPMenuUI>()[0]->tf_time->text; };
  ASSERT_TRUE(Driver::Until([&] { return !clock().empty(); }));
  EXPECT_EQ(Driver::Text("GamePVPMenuUI/tf_otherName"), "Mia");
  EXPECT_FALSE(Driver::Shown("GameMenuUI"));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  Driver::Frames(60);
  evening.Picture("arena");
  IsFaceToFace();

  const std::string before = clock();
  // The button's middle is kept while it can be seen; the same pixel is tapped again once the
  // result has come up. A corner at (600, 1100) and a size of 100 by 100 would give (650, 1150).
  const Area button = Driver::Where("GamePVPMenuUI/SkillButtonUI/icon");
  const Vec2 skill = button.min + button.size / 2.f;
  // The id names who strikes. Set before the first tap, these make the course of the fight
  // certain, and the last one ends it.
  evening.Server().Hits(Me().id, {"-12", "-18:C", "-999"});
  TapMia();
  TapMia();
  ASSERT_TRUE(Driver::Until([&] { return Me().place->duel->copy.Health() < Me().place->duel->copy.MostHealth(); }));
  Driver::Frames(25);
  evening.Picture("fight");
  // The server's end of the duel and her death as the client sees it are two events, so each is
  // awaited.
  ASSERT_TRUE(Driver::Until([&] { return Me().place->duel->isOver; }));
  const auto mia = PlaceControl::GetMino("mia");
  ASSERT_TRUE(Driver::Until([&] { return mia->characterData->State().Current() == SIMULATE_STATE::DEAD; }));
  for (int taps = 0; taps < 2; ++taps) TargetControl::Touch(mia);
  Driver::Frames(20);
  EXPECT_FALSE(Driver::Shown("DisappearAlertUI")) << "who has fallen was no friend";
  EXPECT_FALSE(Driver::Shown("PVPResultUI")) << "the last blow is seen first";
  EXPECT_NE(clock(), before);
  ASSERT_TRUE(UntilShown("PVPResultUI/bt_ok"));
  Driver::Frames(30);
  Driver::Tap(skill);
  Driver::Frames(30);
  EXPECT_EQ(Driver::Text("PVPResultUI/tf_loseName"), "Mia") << "the tap was meant for the fight";
  evening.Picture("won");
  // The first request to leave is refused but counted, so the result has to stay usable for a
  // second tap. One refused and one granted make the two counted below.
  evening.Server().Next("Place.Exit").Refuse("OVERCROWDING");
  Driver::Tap("PVPResultUI/bt_ok");
  ASSERT_TRUE(Driver::Until([&] { return evening.Server().Count("Place.Exit") == 1; }));
  Driver::Frames(60);
  Driver::Tap("PVPResultUI/bt_ok");
  ASSERT_TRUE(IsInVillage());
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("GamePVPMenuUI"); }, 1));
  EXPECT_EQ(BattleControl::PVPEndTime, 0) << "the next duel has a clock of its own";
  EXPECT_EQ(evening.Server().Count("Place.Exit"), 2);

  Driver::Frames(60);
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/duels");
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("PvpLogCell") && Driver::Text("PvpLogCell/tf_name") == "Mia"; }));
  Driver::Frames(40);
  evening.Picture("log");
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Duel, NeedsNobodyChosenAndStrikesNoFriend) {
  const auto isTold = [](const char* key) {
    return Driver::Until([=] {
      for (auto& line : Object::All<LogMessageItemUI>())
        if (line->tf_message->text == MLocaleManager::Get(key)) return true;
      return false;
    });
  };
  // Fetches the skill afresh at each call, since activeTime changes. Waiting until it is past
  // leaves the target as the ground for a refusal.
  const auto slash = [] { return MinoControl::MyMinoData()->characterData->skillMap.At("SLASH"); };
  ASSERT_TRUE(Driver::Until([&] { return slash().activeTime < TimeControl::ServerUTCTime(); }));
  TargetControl::SetTarget(PlaceControl::GetMino("mia"));
  SkillControl::UseUserSkill(slash());
  EXPECT_TRUE(isTold("NOT_FOUND_TARGET")) << "a friend is no foe";
  EXPECT_EQ(evening.Server().Count("Mino.UseSkillWithTarget"), 0);
  // The first message must be gone, or isTold would find it again and the second check would prove
  // nothing.
  ASSERT_TRUE(Driver::Until([] { return Object::All<LogMessageItemUI>().empty(); }));
  TargetControl::SetTarget(PlaceControl::GetMino("mia"));
  TapOn("GameMenuUI/bt_weapon");
  EXPECT_TRUE(isTold("NOT_FOUND_TARGET"));

  BattleControl::PVPTargetID = "mia";
  PlaceControl::Move(PLACE_TYPE::PVP, "mia", 0, true);
  ASSERT_TRUE(IsInArena());
  // With nobody chosen, the skill has to find the opponent by itself.
  ASSERT_FALSE(TargetControl::SelectedCharacter);
  evening.Server().Hits(Me().id, {"-12"});
  TapOn("GamePVPMenuUI/SkillButtonUI/icon");
  const auto& copy = Me().place->duel->copy;
  EXPECT_TRUE(Driver::Until([&] { return copy.Health() < copy.MostHealth(); }));
}

TEST_F(Duel, BeginsWithNobodyFromTheListOfWhoIsNear) {
  const auto isTold = [](const char* key) {
    return Driver::Until([=] {
      return Driver::Shown("DisappearAlertUI") && Driver::Text("DisappearAlertUI/tf_title") == MLocaleManager::Get(key);
    });
  };
  TapOn("GameMenuUI/bt_search");
  // An empty list is refreshed at each poll, because she may come near after the popup was opened.
  ASSERT_TRUE(MeetMia([] {
    if (!Driver::Shown("TargetPopup/TargetCell")) Object::All<TargetPopup>()[0]->Refresh();
    return Driver::Shown("TargetPopup/TargetCell");
  }));
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("TargetCell/tf_name") == "Mia"; }));
  Driver::Tap("TargetCell");
  Driver::Frames(20);
  EXPECT_EQ(TargetControl::SelectedCharacter->CharacterID(), "mia");
  evening.Picture("near");
  Driver::Tap("TargetCell");
  EXPECT_TRUE(isTold("CAN_NOT_NONE_PVP"));
  // Tells the player's place that she has left, while the popup still holds her cell; the next tap
  // therefore meets somebody who is no longer there.
  evening.Server().TheWorld().ShowPresence(*evening.Server().PlayerOf("mia"), nullptr, Me().place);
  ASSERT_TRUE(Driver::Until([] { return !PlaceControl::GetMino("mia"); }));
  Driver::Tap("TargetCell");
  EXPECT_TRUE(isTold("OFFLINE_USER"));
  EXPECT_TRUE(Driver::Shown("TargetPopup/emptyGO"));
}

TEST_F(Duel, EndsAtOnceWhenTheOpponentHasGone) {
  BattleControl::PVPTargetID = "mia";
  PlaceControl::Move(PLACE_TYPE::PVP, "mia", 0, true);
  ASSERT_TRUE(IsInArena());
  evening.Server().TheWorld().ShowPresence(Me().place->duel->copy, nullptr, Me().place);
  ASSERT_TRUE(Driver::Until([] { return !PlaceControl::GetMino("mia"); }));
  // Her next blow would decide the duel, yet the player must come home alive and without a result.
  evening.Server().Hits("mia", {"-999"});
  EXPECT_TRUE(IsInVillage());
  Driver::Frames(60);
  EXPECT_FALSE(Driver::Shown("PVPResultUI"));
  EXPECT_FALSE(Driver::Shown("FallDownUI"));
  EXPECT_EQ(evening.Server().Count("Place.Exit"), 1);
  EXPECT_FALSE(Me().IsDead());

  PlaceControl::Move(PLACE_TYPE::PVP, "mia", 0, true);
  ASSERT_TRUE(IsInArena());
  IsFaceToFace();
}

TEST_F(Duel, IsLostWithoutAWordOfRising) {
  BattleControl::PVPTargetID = "mia";
  PlaceControl::Move(PLACE_TYPE::PVP, "mia", 0, true);
  ASSERT_TRUE(IsInArena());
  evening.Server().Hits("mia", {"-999"});
  ASSERT_TRUE(UntilShown("PVPResultUI/bt_ok"));
  Driver::Frames(60);
  EXPECT_EQ(Driver::Text("PVPResultUI/tf_winName"), "Mia");
  evening.Picture("lost");
  EXPECT_FALSE(Driver::Shown("FallDownUI"));
  // This button also leaves the arena, so no tap on bt_ok follows.
  Driver::Tap("PVPResultUI/bt_share");
  ASSERT_TRUE(IsInVillage());
  TapOn("GameMenuUI/chatMainUI");
  EXPECT_TRUE(Driver::Until([] {
    for (auto& cell : Object::All<ChatCell>())
      if (cell->tf_message->text.find("lost a duel to Mia") != std::string::npos) return true;
    return false;
  })) << "everybody hears of it";
  Driver::Frames(40);
  evening.Picture("told");
}
