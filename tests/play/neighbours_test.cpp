// Who plays alone at home: the neighbours are found, answer, are visited and take up a challenge.
#include "server/village/neighbours.h"

#include <gtest/gtest.h>

#include "engine/ui/draw.h"
#include "game/character/control/target_control.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/quest/quest_control.h"
#include "game/social/chat/chat_cell.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/core/util/calendar.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

TEST(Alone, MeetsTheVillage) {
  Evening evening;
  // Before the player enters, so that the friends' window has somebody to offer.
  MoveIn(evening.Server());
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_friends"));
  TapOn("GameMenuUI/bt_friends");
  TapOn("FriendListPopupUI/meetGO");
  ASSERT_TRUE(UntilShown("FriendListItemUI/addGO")) << "somebody to meet, before a name is written";
  // Part of a name is enough: "Mir" must find Mira.
  Driver::Write("FriendListPopupUI/if_search", "Mir");
  TapOn("FriendListPopupUI/tf_search");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("FriendListItemUI/tf_nick") == "Mira"; }));
  TapOn("FriendListItemUI/addGO");
  // Time for her to answer the request; the first tab is opened after it, and she must be listed
  // there to be followed.
  evening.Pass(Calendar::MINUTE);
  TapOn("FriendListPopupUI/tabItemList[0]");
  TapOn("FriendListItemUI/tf_nick");
  TapOn("FriendListItemUI/followGO");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::PlaceID() == "mira"; })) << "she is away, her island isn't";
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(90);
  evening.Picture("her_island");
  QuestControl::MoveToQuest(*QuestAssetData::GetData("MQ_2245"));  // asks for a present
  // MoveToQuest picks a target by itself; for this quest it must have chosen the spot with the key
  // BOARD.
  EXPECT_EQ(TargetControl::SelectedSpotObject()->data->key, "BOARD");

  // Four more minutes for somebody to speak up, since the chat needs a line with a duel to tap on.
  evening.Pass(4 * Calendar::MINUTE);
  TapOn("GameMenuUI/chatMainUI");
  ASSERT_TRUE(UntilShown("ChatCell"));
  evening.Picture("chat");
  TapOn("ChatCell");
  TapOn("ChatCell/bt_duel");
  // The type of the place can change before the arrival is over, so both are asked for.
  EXPECT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::PVP && HasArrived(); }));
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

}
