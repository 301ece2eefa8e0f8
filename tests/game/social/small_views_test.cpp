// What no button of the game opens yet: made by hand.
#include <boost/json.hpp>

#include "game/character/control/mino_control.h"
#include "game/companions/dragons/dragon.h"
#include "game/data/records/chat_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"
#include "game/data/sheets/place_type.h"
#include "game/social/chat/chat_main_ui.h"
#include "game/social/chat/line_items.h"
#include "game/social/mail/message_ui.h"
#include "game/social/people/friends_control.h"
#include "game/social/people/user_profile_ui.h"
#include "game/ui/scenes/game_sub_menu_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/object_control.h"
#include "tests/game/ui/screens.h"

namespace {

// The layer is fetched in a member initializer, so the base fixture must have the UI manager
// running by the end of its constructor; bases are built before members.
struct SmallViews : ScreensOfGame {
  const Ref<Object> layer = MUIManager::Instance()->UIAbsoluteSafeAreaTrans->object;
  static Ptr<ChatData> Line(int type, const std::string& id, const std::string& text) {
    auto line = Make<ChatData>();
    line->type = type;
    line->id = id;
    line->msg = text;
    return line;
  }
};

TEST_F(SmallViews, ALineIsAsWideAsItsWordsAndWrapsBeyond) {
  auto line = MUIManager::Spawn<ChatMessageMainItemUI>(layer);
  line->SetData(Line(ChannelData::SYSTEM, "", "Short"));
  Pass(0.1f);
  // Measured before the same view gets its longer text, so the comparisons below also show that a
  // reused view grows.
  const float height = line->Height(), width = line->bgRectTrans->Size().x;
  // The last argument is the width at which the words wrap: the message becomes exactly 200 wide
  // and the rest of the text adds to the height.
  line->SetData(Line(ChannelData::EVENT_ADD, "Gained", "Many more words than fit into one line of this view"), 200);
  Pass(0.1f);
  EXPECT_EQ(line->tf_sender->text, "Gained");
  EXPECT_EQ(line->messageRectTrans->Size().x, 200);
  EXPECT_GT(line->Height(), height);
  EXPECT_GT(line->bgRectTrans->Size().x, width);
  // No time passes between the two moves, so the second must add to where the first is heading,
  // not to where the view stands: 50 + 30 = 80.
  line->Move(50);
  line->Move(30);
  Pass(0.3f);
  EXPECT_FLOAT_EQ(line->object->LocalPos().y, 80);
  Picture("chat_line");
}

TEST_F(SmallViews, ABubbleStaysOnTheScreenWithItsTipOverTheSpeaker) {
  auto bubble = ChatBoxUI::Create(layer, "A greeting as long as a bubble is wide", 60);
  ASSERT_TRUE(bubble);
  bubble->followMode = MBillboardItem::TARGET_POSITION;
  const float edge = Ui::Size().x / 2;
  for (float x : {-edge + 60, 0.0f, edge - 60}) {
    bubble->Place(x);
    const float middle = x + bubble->bgRectTrans->pos.x, half = bubble->bgRectTrans->Size().x / 2;
    EXPECT_GE(middle - half, -edge) << x;
    EXPECT_LE(middle + half, edge) << x;
    // Whatever shift keeps the box on the screen, the tip takes back: a box moved by 40 needs its
    // tip at -40 to stay over the speaker.
    EXPECT_EQ(bubble->bgRectTrans->pos.x + bubble->tipTrans->pos.x, 0) << x;
  }
}

TEST_F(SmallViews, ABubbleGoesWithItsSpeaker) {
  const auto speaker = Object::New("speaker");
  const auto bubble = ChatBoxUI::Create(speaker, "Who dares?", 60);
  ASSERT_TRUE(bubble);
  MBillboardManager::ShowBillboard(bubble->layerList[0]);
  Pass(0.1f);
  // The handle turns false once its bubble is gone. It is checked before the speaker goes too, so
  // that the end can be put down to Destroy.
  ASSERT_TRUE(bubble);
  speaker->Destroy();
  Pass(0.1f);
  EXPECT_FALSE(bubble);
}

TEST_F(SmallViews, ABubbleIsForWhoeverIsKnownByThatName) {
  const auto hero = Object::New("hero")->Add<Character>();
  // The hero is a bare object with a component, so the point its bubble follows has to be set by
  // hand.
  hero->moveTrans = hero->object;
  const auto dragon = MObjectPool::Spawn<Dragon>("Prefab/Presentation/PT_DR_AGON");
  ObjectControl::Regist(MinoControl::MY_MINO, Ref<Component>(hero));
  ObjectControl::Regist(Dragon::MODEL_NAME, Ref<Component>(dragon.Get()));
  // Gives what the bubble follows, or null when nobody is registered under the name and no bubble
  // is made.
  const auto above = [](const char* name) {
    const auto bubble = ChatBoxUI::CreateWithMessage(name, "Who dares?", 60);
    return bubble ? bubble->targetTrans.Get() : nullptr;
  };
  EXPECT_EQ(above(MinoControl::MY_MINO), hero->moveTrans.Get());
  EXPECT_EQ(above(Dragon::MODEL_NAME), dragon->hoverTrans.Get());
  EXPECT_FALSE(above("NOBODY"));
}

TEST_F(SmallViews, WhoeverWasAskedWhileAwayFindsTheDot) {
  const auto isLit = [] { return AlarmControl::Count(FriendsControl::REQUEST_ALARM_PATH) > 0; };
  FriendsControl::Init();
  // The second round shows that the dot lights again for a newer request after it has gone out.
  for (const int64_t hour : {1, 2}) {
    const int64_t now = hour * TimeControl::HOUR_TIMESTAMP;
    TimeControl::SetTimestamp(now);
    // The time of asking lies a little before the clock's now, as for a request that came in while
    // the player was away.
    const std::string asked = "r" + std::to_string(now - 1000);
    ModelControl::UpdateField("FriendsData", "friends", {{"ann", {{"s", "f"}}}});  // they come first
    ModelControl::UpdateDictionary("FriendsData", "request", {{"ben", {{"s", asked}}}});
    EXPECT_TRUE(isLit()) << hour;
    ModelControl::UpdateField("FriendsData", "request", boost::json::object());
    EXPECT_FALSE(isLit()) << hour;
  }
  // Both the control and the clock are static and would carry over into later tests.
  FriendsControl::Dispose();
  TimeControl::SetTimestamp(0);
}

TEST_F(SmallViews, TheSubMenuOpensScenesByName) {
  auto menu = MUIManager::AddAbsoluteUI<GameSubMenuUI>();
  menu->ShowSubScene("NO_SUCH_SCENE");
  EXPECT_TRUE(Toasts("DEVELOPING"));
  menu->ShowSubScene("MESSAGE");
  Pass(0.5f);
  const auto messages = Object::All<MessageUI>();
  ASSERT_EQ(messages.size(), 1u);
  const auto page = Object::All<NoticeUI>();
  ASSERT_EQ(page.size(), 1u);
  page[0]->RecordReciveHandler(ChannelData(ChannelData::SYSTEM), Line(ChannelData::SYSTEM, "", "The boat has come"));
  Pass(0.1f);
  EXPECT_EQ(Driver::Text("NoticeUI/tf_message"), "The boat has come");
  Picture("messages");
}

TEST_F(SmallViews, TheStripHasASlotForEachOtherPlayer) {
  auto strip = UserProfileUI::Create();
  EXPECT_TRUE(strip->userProfileItemList.empty());
  // The map has to be there before the state changes, because the strip is filled within SetState:
  // 4 players less oneself make 3 slots, counted before a frame has run.
  PlaceControl::CurrentMapAssetData = Make<MapAssetData>();
  PlaceControl::CurrentMapAssetData->maxUser = 4;
  PlaceControl::Type.SetState(PLACE_TYPE::PUBLIC);
  EXPECT_EQ(strip->userProfileItemList.size(), 3u);
  Pass(0.3f);
  Picture("strip");
  SubSceneControl::state.SetState(SCENE_MODE::PVP);
  Pass(0.6f);
  EXPECT_FALSE(strip->object->Active());
  SubSceneControl::state.SetState(SCENE_MODE::OPEN);
  Pass(0.1f);
  EXPECT_TRUE(strip->object->Active());
  PlaceControl::Type.SetState(PLACE_TYPE::ISLAND);
  EXPECT_TRUE(strip->userProfileItemList.empty());
}

}
