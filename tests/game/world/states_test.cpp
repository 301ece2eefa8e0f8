/*
 * Checks how long ExplorationStateControl keeps states on a CharacterData and which events that
 * sets off. The fixture runs the app without a window, sets the clock, loads two states from JSON
 * and subscribes a listener that joins all events into one string. Tests move the clock with
 * SetTimestamp; a state that is over stays in the record until CheckAndEndState removes it.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/time_control.h"

namespace {

using States = ExplorationStateControl;
constexpr int64_t noon = 1'767'268'800'000;

struct StatesTest : testing::Test {
  StatesTest() {
    App::Begin({.window = false, .frame = .02f});
    DataControl::Init();
    TimeControl::SetTimestamp(noon);
    StateAssetData::SetData(boost::json::parse(R"([
      {"key":"SPEED","type":"POSITIVE","removeTypeList":["DEAD"]},
      {"key":"STUN","type":"NEGATIVE"}])")
                                .as_array(),
                            1);
    mine->SubscribeOnlyOne({this->heard.Get(), &Heard::On});
  }
  ~StatesTest() override {
    DataControl::Dispose();
    App::End();
  }
  struct Heard : Counted {
    std::string all;
    void On(CharacterData&, const Events& events) {
      for (auto& event : events) all += std::string(NameOf(event.type)) + " " + event.key + " ";
    }
  };
  Ptr<Heard> heard = Make<Heard>();
  // Set before the constructor's body runs, so before DataControl::Init; without a MyMinoData at
  // that moment it is a record of its own.
  Ptr<CharacterData> mine = DataControl::MyMinoData ? DataControl::MyMinoData->characterData : Make<CharacterData>();
};

TEST_F(StatesTest, HoldUntilTheirEnd) {
  States::SetState(*mine, "SPEED", noon);
  EXPECT_FALSE(States::GetState(*mine, "SPEED")) << "over before it came";
  States::SetState(*mine, "SPEED", noon + 1000);
  States::SetState(*mine, "SPEED", noon + 2000);
  EXPECT_EQ(heard->all, "ADD SPEED ") << "a new end is no new state";
  // At exactly the end the state no longer counts for IsState, but it is removed only when the
  // clock is past it, here at 2001.
  TimeControl::SetTimestamp(noon + 2000);
  EXPECT_FALSE(States::IsState(*mine, "SPEED"));
  States::CheckAndEndState(*mine);
  EXPECT_TRUE(States::GetState(*mine, "SPEED")) << "at its very end it is still there";
  TimeControl::SetTimestamp(noon + 2001);
  States::CheckAndEndState(*mine);
  EXPECT_EQ(heard->all, "ADD SPEED REMOVE SPEED ");

  // An end of 0 means that time alone does not end the state.
  States::SetState(*mine, "STUN", 0);
  TimeControl::SetTimestamp(noon + 100'000'000);
  States::CheckAndEndState(*mine);
  EXPECT_TRUE(States::IsState(*mine, "STUN")) << "until it is taken away";
}

TEST_F(StatesTest, AreTakenAwayByOccasion) {
  States::SetState(*mine, "SPEED", 0);
  States::SetState(*mine, "STUN", 0);
  // SPEED lists DEAD in its removeTypeList and STUN does not, so only SPEED goes.
  States::DeleteStateType(*mine, "DEAD");
  EXPECT_FALSE(States::GetState(*mine, "SPEED"));
  EXPECT_TRUE(States::GetState(*mine, "STUN"));
  // REMOVE is sent even for a state that was not there.
  States::DeleteState(*mine, "NOTHING");
  EXPECT_TRUE(heard->all.ends_with("REMOVE NOTHING "));
}

}
