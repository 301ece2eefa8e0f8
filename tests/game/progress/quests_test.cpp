/*
 * Checks quests from their data to the screens: the alarm dots, states and chapters, then the card
 * on the display, the popup, the panel and the ruins. Quest data is changed field by field through
 * ModelControl, and the dots and open screens are expected to follow without being told. The
 * fixture starts each test at step 200 with three main quests: one paid, one waiting for its
 * reward and one still running. Other quest kinds are patched in where they are needed.
 */
#include <boost/json.hpp>

#include "engine/app/resources.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_world.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/quest/main_quest_ui.h"
#include "game/progress/quest/quest_alarm_ui.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/quest/quest_popup_ui.h"
#include "game/progress/quest/quest_ui.h"
#include "game/progress/quest/ruins_ui.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "lib/ui/alarm_control.h"
#include "tests/game/ui/screens.h"

namespace {

// MQ_200 stands here twice, once paid and once at 1 of 3, so a key alone does not tell which entry
// is meant. The dots therefore use step and index, as in 200_1.
constexpr const char* main3 = R"([
  {"index":0,"key":"MQ_200","target":3,"value":3,"reward":true,"active":true},
  {"index":1,"key":"MQ_201","target":1,"value":1,"active":true},
  {"index":2,"key":"MQ_200","target":3,"value":1,"active":true}])";

struct Quests : ScreensOfGame {
  Quests() {
    DataControl::Init();
    QuestControl::Init();
    MissionControl::Init();
    TutorialControl::Init();
    // A static pointer, so the destructor sets it back to null for whoever comes next.
    PlaceControl::CurrentMapAssetData = MapAssetData::GetData("ISLAND");
    // Patched only after the controls are up, so they learn of these values as changes.
    Patch("step", "200");
    Patch("mainList", main3);
  }
  ~Quests() override {
    End();
    TutorialControl::Dispose();
    MissionControl::Dispose();
    QuestControl::Dispose();
    DataControl::Dispose();
    PlaceControl::CurrentMapAssetData = nullptr;
  }
  // The text must be valid JSON, since parse throws on anything else. A bare 200 is a number, and
  // a list replaces the whole list.
  static void Patch(const char* field, std::string_view json) {
    ModelControl::UpdateField("QuestSetData", field, boost::json::parse(json));
  }
  // A path also counts what lies beneath it: QUEST_MAIN is lit as long as QUEST_MAIN/201_1 is.
  static bool Lit(const char* path) { return AlarmControl::Count(path) > 0; }
};

TEST_F(Quests, LightADotForEachRewardThatWaits) {
  EXPECT_FALSE(Lit("QUEST_MAIN/200_0")) << "paid";
  EXPECT_TRUE(Lit("QUEST_MAIN/200_1"));
  EXPECT_FALSE(Lit("QUEST_MAIN/200_2"));
  Patch("step", "201");  // the step is in their names
  EXPECT_FALSE(Lit("QUEST_MAIN/200_1"));
  EXPECT_TRUE(Lit("QUEST_MAIN/201_1"));
  // Changes one entry by its place. With entry 1 paid and entry 2 at 1 of 3, no main quest has
  // anything to give.
  ModelControl::UpdateListAt("QuestSetData", "mainList", 1,
                             boost::json::parse(R"({"key":"MQ_201","target":1,"value":1,"reward":true})"));
  EXPECT_FALSE(Lit("QUEST_MAIN"));
  EXPECT_EQ(QuestControl::FirstUnpaid(), 2);
  Patch("mainList", R"([{"key":"MQ_200","reward":true},{"key":"MQ_201","reward":true}])");
  EXPECT_EQ(QuestControl::FirstUnpaid(), 1) << "the last one, when all are";

  Patch("sub", R"({"REGION":{"target":5,"value":5,"active":true}})");
  EXPECT_TRUE(Lit("QUEST_SUB/REGION"));
  Patch("sub", R"({"REGION":{"target":5,"value":5,"active":false,"reward":true}})");
  EXPECT_FALSE(Lit("QUEST_SUB"));
  Patch("side", R"({"target":5,"value":4})");
  EXPECT_FALSE(Lit("QUEST_SIDE"));
  Patch("side", R"({"target":5,"value":5})");
  EXPECT_TRUE(Lit("QUEST_SIDE"));
  // A target of 0 means that no side quest is running, so the dot now says that one can be
  // fetched.
  Patch("side", R"({"target":0})");
  EXPECT_TRUE(Lit("QUEST_SIDE")) << "there are more";
  auto counted = Make<MissionValueData>();
  // Today's id, so that the count of 5 is not dropped as an old one.
  counted->id = MissionControl::GetMissionValueData("SIDE")->id;
  counted->value = 5;
  MissionControl::UpdateMissionValueDataDic({{"SIDE", counted}});
  EXPECT_FALSE(Lit("QUEST_SIDE")) << "that was the day's last";
}

TEST_F(Quests, KnowTheirStateAndChapter) {
  // The times in the cases are one millisecond ahead of this clock and one behind it. Ahead the
  // quest waits; behind it is over, although its value still meets the target.
  TimeControl::SetTimestamp(1'000'000);
  using enum QUEST_STATE;
  struct {
    const char* sub;
    QUEST_STATE state;
  } cases[] = {{"{}", NONE},
               {R"({"REGION":{"target":5,"value":1}})", PROCEED},
               {R"({"REGION":{"target":5,"value":5}})", DONE},
               {R"({"REGION":{"target":5,"value":5,"time":1000001}})", WAIT},
               {R"({"REGION":{"target":5,"value":5,"time":999999}})", NONE}};
  for (auto& [sub, state] : cases) {
    Patch("sub", sub);
    EXPECT_EQ(QuestControl::GetSubQuestState("REGION"), state) << sub;
  }
  // The region's entry is still there from the last case, yet a step this early locks it.
  Patch("step", "0");
  EXPECT_EQ(QuestControl::GetSubQuestState("REGION"), LOCK);
  EXPECT_EQ(QuestControl::GetSideQuestState(), LOCK);

  const auto& tiers = QuestControl::mainQuestList;
  // The tiers are keyed by step in rising order. A step before the first key has no chapter, and
  // one between two keys belongs to a tier already begun.
  const int first = tiers.begin()->first;
  EXPECT_EQ(QuestControl::GetMainQuestChapter(first - 1), 0);
  EXPECT_EQ(QuestControl::GetMainQuestChapter(first), 1);
  EXPECT_EQ(QuestControl::GetMainQuestChapter(first + 1), 1);
  EXPECT_EQ(QuestControl::GetMainQuestChapter(1'000'000), 0) << "behind the last";
}

TEST_F(Quests, StandOnTheHeadUpDisplay) {
  const auto list = QuestAlarmUI::Create();
  SubSceneControl::state.SetState(SCENE_MODE::ISLAND);
  Pass(0.5f);
  Picture("quest_card");
  EXPECT_EQ(list->itemContainer->Children().size(), 1u);
  EXPECT_EQ(Driver::Text("MainQuestAlarmItemUI/tf_value"), "(1/3)") << "the last of three";
  // GONE is not active and gets no card, so the main quest and REGION make two.
  Patch("sub", R"({"REGION":{"key":"MQ_200","target":5,"value":1,"active":true},"GONE":{"active":false}})");
  EXPECT_EQ(list->itemContainer->Children().size(), 2u);
  const Area card = Driver::Where("MainQuestAlarmItemUI");
  Driver::Press(1, card.min + card.size / 2.f);
  Driver::Frames(1);
  // The list is replaced between press and release. The tap must still open the screen, so the
  // card under the finger has to survive the update.
  Patch("mainList", main3);  // a foe falls meanwhile
  Driver::Release(1);
  EXPECT_TRUE(Driver::Until([] { return Driver::Shown("MainQuestUI"); }, 2)) << "the finger lay on it";
  Patch("step", "99");
  SubSceneControl::state.SetState(SCENE_MODE::ISLAND);
  EXPECT_EQ(list->itemContainer->Children().size(), 0u) << "still being led";
  // The scene state is static and would otherwise stay for later tests.
  SubSceneControl::state.SetState(SCENE_MODE::NONE);
}

TEST_F(Quests, OpenOnTheFirstThatIsNotPaid) {
  const auto screen = MUIManager::ShowPopup<MainQuestUI>();
  screen->SetData();
  Pass(0.5f);
  Picture("main_quest");
  EXPECT_EQ(screen->tf_questTitle->text, MLocaleManager::Get("MQ_201"));
  EXPECT_TRUE(screen->bt_reward->Active());
  screen->OnClickIndex(2);  // running: either the way there or the mark
  EXPECT_TRUE(screen->bt_move->Active());
  EXPECT_FALSE(screen->progressGO->Active());
  EXPECT_FALSE(screen->bt_next->Active());
  // Everything is reached but entry 0 is unpaid, so the next button is offered and answers with an
  // alert about the reward left behind.
  Patch("mainList", R"([{"key":"MQ_200","target":1,"value":1},{"key":"MQ_201","target":1,"value":1,"reward":true}])");
  Pass(0.1f);
  Picture("all_reached");
  Driver::Tap("MainQuestUI/bt_next");
  EXPECT_EQ(Driver::Text("DisappearAlertUI/tf_title"), MLocaleManager::Get("REMAIN_QUEST_REWARD"));
  // The next change comes while the screen is hidden and must be on it when it returns.
  screen->HideImmediate();
  const auto& story = QuestControl::mainQuestList;
  // The key of the last tier in the story. This quest has no place to go to, so the progress mark
  // takes the place of the move button.
  const std::string last = story.At(story.Keys().back())->key;
  Patch("mainList", R"([{"key":")" + last + R"(","target":1,"active":true}])");  // the list comes before the step
  screen->ShowImmediate();
  EXPECT_EQ(screen->tf_questTitle->text, MLocaleManager::Get(last));
  EXPECT_FALSE(screen->bt_move->Active());
  EXPECT_TRUE(screen->progressGO->Active());
  Patch("mainList", "[]");
  EXPECT_EQ(screen->tf_questTitle->text, "");
  EXPECT_FALSE(screen->bt_move->Active() || screen->bt_reward->Active() || screen->bt_next->Active());
}

TEST_F(Quests, HaveATabEachHoweverMany) {
  // One entry and eleven more make twelve. Index 11 is the last of them, and its tab reads 12.
  std::string all = R"([{"key":"MQ_200","target":1})";
  for (int more = 0; more < 11; ++more) all += R"(,{"key":"MQ_201","target":1})";
  Patch("mainList", all + "]");
  const auto screen = MUIManager::ShowPopup<MainQuestUI>();
  screen->SetData();
  Pass(0.5f);
  Driver::Tap("MainQuestUI/QuestTabItemUI");
  screen->OnClickIndex(11);
  Pass(0.1f);
  Driver::Tap("\"12\"");
}

TEST_F(Quests, StandInTheirPanelUntilPaid) {
  // The panel is part of a larger menu, so just that part is copied under the canvas and switched
  // on by hand.
  const auto pattern = Resources::Template("Prefab/UI/display/GameMenuUI")->Below<QuestUI>()[0]->object;
  const auto panel = Object::Copy(pattern, MUIManager::Instance()->UICanvasTrans->object)->Get<QuestUI>();
  panel->object->SetActive(true);
  EXPECT_EQ(panel->tf_name->text, MLocaleManager::Get("MQ_201")) << "the first is paid";
  EXPECT_TRUE(panel->doneGO->Active());
  // Paying entry 1 must move the panel on to entry 2, which is running and so offers the way
  // there.
  ModelControl::UpdateListAt("QuestSetData", "mainList", 1,
                             boost::json::parse(R"({"key":"MQ_201","target":1,"value":1,"reward":true})"));
  EXPECT_EQ(panel->tf_name->text, MLocaleManager::Get("MQ_200"));
  EXPECT_TRUE(panel->moveGO->Active());
  QuestUI::SetQuestMode("SIDE");
  EXPECT_EQ(panel->tf_task->text, MLocaleManager::Get("FAVOUR_WAITS"));
  EXPECT_TRUE(panel->getGO->Active());
  // No value is sent with the quest: the 2 in "2/3" has to come from the herbs in the inventory.
  Patch("side", R"({"key":"SIDE_HERB","target":3,"active":true})");
  DataControl::MyLoadData->inventoryData->SetDictionaryData("data", {{"HERB", 2}});
  EXPECT_EQ(panel->tf_count->text, "2/3") << "what the bag holds";
}

TEST_F(Quests, TellAllAboutOne) {
  // Entry 1 is reached and unpaid, so the popup offers to finish it and not to accept it or hand
  // something over.
  const auto quest = DataControl::MyLoadData->questSetData->mainList[1];
  QuestControl::ShowQuestPopup(quest);
  Pass(0.5f);
  Picture("quest_popup");
  EXPECT_EQ(Driver::Text("QuestPopupUI/tf_title"), MLocaleManager::Get("MQ_201"));
  EXPECT_TRUE(Driver::Shown("QuestPopupUI/done"));
  EXPECT_FALSE(Driver::Shown("QuestPopupUI/accept") || Driver::Shown("QuestPopupUI/offer"));
  QuestControl::HideQuestPopup();
  Pass(0.5f);
  EXPECT_FALSE(Driver::Shown("QuestPopupUI"));
}

TEST_F(Quests, WaitForWhatTheRuinsWish) {
  TimeControl::SetTimestamp(1'000'000);
  // The first ruin rests until 1,060,000, a minute after the clock set above. The second has no
  // time and asks for its offering at once.
  Patch("ruin", R"([{"index":4,"ext":{"WOOD":5},"time":1060000},{"index":5,"ext":{"SWORD_1":1}}])");
  const auto screen = MUIManager::ShowPopup<RuinsUI>();
  screen->SetData(*QuestControl::questSetData);
  Pass(0.5f);
  Picture("ruins");
  const auto card = [&](size_t i) { return screen->questItemContainer->Children()[i]->Get<QuestItemUI>(); };
  EXPECT_EQ(card(0)->State.Current(), QUEST_STATE::WAIT);
  EXPECT_EQ(card(1)->State.Current(), QUEST_STATE::PROCEED_WITH_OFFER);
  EXPECT_TRUE(card(1)->bt_whereGO->Active());
  // One millisecond past the rest. No new data is sent, so the card has to notice the time by
  // itself while frames pass.
  TimeControl::SetTimestamp(1'060'001);
  Pass(0.5f);
  EXPECT_EQ(card(0)->State.Current(), QUEST_STATE::PROCEED_WITH_OFFER);
  // The ticket must also have come to rest at the place where it is shown.
  EXPECT_EQ(card(0)->ticketTrans->pos, card(0)->showTicketPos);
}

}
