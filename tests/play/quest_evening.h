// An evening in which things happen for quests: foes fall, somebody talks, rewards are taken.
#pragma once
#include <gtest/gtest.h>

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/quest_data.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/talking_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "server/happened.h"
#include "tests/play/evening.h"

namespace M {

struct QuestEvening : testing::Test {
  Evening evening;
  // The world is entered here, so a test body begins with the player logged in. The argument lets
  // a derived fixture start with the tutorial.
  explicit QuestEvening(bool tutorial = false) : evening("", tutorial) { evening.EnterWorld(); }

  static bool Wait(std::function<bool()> holds) { return Driver::Until(std::move(holds), 30); }
  // Waits for the mode and the arrival and doesn't just look; false means the time ran out.
  static bool IsIn(SCENE_MODE mode) {
    return Wait([&] { return SubSceneControl::state.Current() == mode && PlaceControl::State == PLACE_STATE::IN; });
  }
  // Changes the server's side through its own counting. The client learns of it later, so callers
  // wait for what they expect to see.
  void Happen(std::string_view word, const std::string& key, int count = 1) {  // as if the player had done it
    auto& world = evening.Server().TheWorld();
    server::Changes changes(world, evening.Me());
    server::Happened(world, changes, word, {{"KEY", key}}, count);
  }
  // Opens the step on the server, then sets the list and the step once more through Changes so
  // that the client hears of them, and waits until it shows the quest. A failed ASSERT leaves this
  // method alone; the test goes on.
  void TurnTo(int step) {  // of the story
    auto& world = evening.Server().TheWorld();
    server::OpenStep(world.sheets, evening.Me(), step);
    server::Changes(world, evening.Me()).Set(&QuestSetData::mainList, evening.Me().Get(&QuestSetData::mainList));
    server::Changes(world, evening.Me()).Set(&QuestSetData::step, step);
    const std::string key = "MQ_" + std::to_string(step);
    ASSERT_TRUE(Wait([&] { return QuestControl::questSetData->mainList[0]->key == key; }));
  }
  // Server and client each keep a position, so the player is put beside the foe in both. The blow
  // is prepared before the target is set. The foe is looked up anew each time, and an empty result
  // means that it fell.
  void Slay(const std::string& id) {  // with one blow
    const auto foe = [id] { return SpotControl::GetSpotObjectInCurrentPlace(id); };
    ASSERT_TRUE(Wait([&] { return bool(foe()); })) << id;
    const Vec3 there = foe()->object->Pos();
    server::Player& me = evening.Me();
    me.Stand({there.x - 1, there.z});
    MinoControl::MyMino()->Warp({there.x - 1, 0, there.z});
    Driver::Frames(30);
    evening.Server().Hits(UserControl::userID(), {"-999"});
    MinoControl::SetTarget(id);
    EXPECT_TRUE(Wait([&] { return !foe(); })) << id;
  }
  // Taps through at most twelve lines, so a talk that doesn't end fails instead of hanging. It
  // looks again after the pause, because the talk may have closed by then.
  void Listen() {  // to all that is said
    for (int lines = 0; TalkControl::talkingUI && lines < 12; ++lines) {
      Driver::Frames(40);
      if (TalkControl::talkingUI) Driver::Tap("375,300");
      Driver::Frames(5);
    }
    if (TalkControl::talkingUI) evening.Picture("unheard");
    EXPECT_FALSE(TalkControl::talkingUI);
  }
  // Waits for the rewards to be laid out before the picture and the tap, and returns once the
  // screen has gone, so the next tap can't land on it.
  void TakeReward(const char* picture) {
    ASSERT_TRUE(UntilShown("RewardUI"));
    Driver::Frames(70);
    evening.Picture(picture);
    Driver::Tap("RewardUI/bt_ok");
    ASSERT_TRUE(UntilGone("RewardUI"));
    Driver::Frames(30);
  }
};

}
