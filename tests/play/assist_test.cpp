/*
 * Closes the game while assist is on, lets the server run on without a client, then starts the
 * game again and reads from the popup what was gained meanwhile.
 */
#include <gtest/gtest.h>

#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/world/assist/assist_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/net/answer.h"
#include "server/economy/goods.h"
#include "tests/play/evening.h"

using namespace M;

// The game is closed, the hero goes on; the next start tells what that has brought.
TEST(Assist, TellsWhatItHasBroughtAtTheNextStart) {
  Evening evening;
  evening.ComeHome();
  bool isAccepted = false;
  AssistControl::AssistOn = true;
  AssistControl::ReturnHP = 0.3f;
  AssistControl::SetAssist([&](JSONResponse& answer) { isAccepted = answer.IsSuccess(); });
  ASSERT_TRUE(Driver::Until([&] { return isAccepted; }));
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("bt_start"));
  const server::Player& me = *evening.Server().PlayerOf(UserControl::userID());
  // The frames below count as time away only once the server has noticed that the connection is
  // gone.
  ASSERT_TRUE(Driver::Until([&] { return !me.connection; }));
  EXPECT_TRUE(me.place) << "still there";
  // Declared inside the if, changes lives for this one statement and is gone before the frames run
  // on.
  if (server::Changes changes(evening.Server().TheWorld(), evening.Me()); true)
    server::AddThing(changes, server::NewThing("SWORD_1", 3));
  Driver::Frames(3600);
  Driver::Tap("bt_start");
  ASSERT_TRUE(UntilShown("AssistResultPopup/tf_exp"));
  Driver::Frames(60);
  evening.Picture("result");
  EXPECT_NE(Driver::Text("AssistResultPopup/tf_exp"), "EXP +0");
  EXPECT_GT(DataControl::MyMinoData->exp, 0);
  // The 3 handed to NewThing above comes back here as "+3".
  EXPECT_EQ(Driver::Text("AssistResultPopup/tf_lv"), "+3");
  TapOn("AssistResultPopup/tf_lv");
  EXPECT_TRUE(UntilShown("ItemViewPopup")) << "a touch tells of it";
  Driver::Frames(30);
  evening.Picture("found");
}
