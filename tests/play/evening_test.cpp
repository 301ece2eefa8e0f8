// From an empty device through the story up to its last step, by taps and the stick alone. Only the server's time runs
// faster while the hero hunts and rests.
#include <gtest/gtest.h>

#include "engine/picture/camera.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/presentation/camera_control.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

struct Stuck : Error {
  using Error::Error;
};

class EveningOfANewcomer : public testing::Test {
 protected:
  Evening evening{"", true};

  // ---- what a thumb does
  static void Wait(const std::string& what, const std::function<bool()>& holds, float seconds = 30) {
    if (!Driver::Until(holds, seconds)) throw Stuck("still not: " + what);
  }
  static void Tap(const std::string& name) {
    Wait(name + " shows", [&] { return Driver::Shown(name); });
    Driver::Frames(30);
    CloseNews();
    Driver::Tap(name);
    Driver::Frames(20);
  }
  static void Say(const std::string& words) {  // taps where it says so
    Wait(words + " shows", [&] { return Driver::Shown('"' + words + '"'); });
    Driver::Frames(30);
    const Area there = Driver::Where('"' + words + '"');
    const Vec2 middle = there.min + there.size / 2.f;
    Driver::Tap(std::to_string(int(middle.x)) + "," + std::to_string(int(middle.y)));
    Driver::Frames(20);
  }
  static void Back() { Driver::Back(), Driver::Frames(30); }
  static void BackToWorld() {
    for (int i = 0; i < 6 && !InWorld(); ++i) Back();
    Wait("in the world", InWorld);
  }
  static void CloseNews() {  // a level may come at any time
    while (Driver::Shown("CharacterLvupPopup")) Back();
  }
  static void Stick(Vec2 way, int frames) {
    const Vec2 thumb(160, 400);
    Driver::Press(0, thumb), Driver::Frames(2);
    Driver::Move(0, thumb + way * 90.f), Driver::Frames(frames);
    Driver::Release(0), Driver::Frames(2);
  }

  // ---- where the hero is
  static bool InWorld() {
    return PlaceControl::State == PLACE_STATE::IN && SubSceneControl::IsBaseMode(SubSceneControl::state.Current()) &&
           Driver::Shown("GameMenuUI/bt_menu") && !Driver::Shown("LoadingSceneUI");
  }
  static bool IsIn(const std::string& map) {
    return PlaceControl::CurrentMapAssetData && PlaceControl::CurrentMapAssetData->key == map && InWorld();
  }
  static Vec2 Here() {
    const Vec3 at = MinoControl::MyMino()->object->Pos();
    return {at.x, at.z};
  }
  static int Mine(const std::string& item) {
    const int* count = DataControl::MyLoadData->inventoryData->data.Find(item);
    return count ? *count : 0;
  }
  static int Level() { return MinoControl::GetLevel(); }
  // As the server has it: when its time runs faster, the picture lags behind.
  const server::Player& Me() { return *evening.Server().PlayerOf(UserControl::userID()); }
  float Health() { return static_cast<float>(Me().Health()) / static_cast<float>(Me().MostHealth()); }

  // ---- what players do all the time
  static void Listen() {
    Wait("somebody speaks", [] { return bool(TalkControl::talkingUI); });
    for (int lines = 0; TalkControl::talkingUI && lines < 12; ++lines) {
      Driver::Frames(40);
      if (TalkControl::talkingUI) Driver::Tap("375,300");
      Driver::Frames(5);
    }
  }
  void Travel(const std::string& map, bool isFar = false) {
    if (IsIn(map)) return;
    BackToWorld();
    Tap("GameMenuUI/bt_map");
    if (isFar) Say("Far");
    Tap("WorldMap/" + map);
    Tap("WorldMapUI/bt_move");
    Wait(
        "in " + map, [&] { return IsIn(map); }, 60);
    Driver::Frames(60);
  }
  void WalkTo(const std::string& spot, float near) {
    for (int i = 0; i < 60; ++i) {
      const auto there = SpotControl::GetSpotObjectInCurrentPlace(spot);
      if (!there) throw Stuck("no " + spot + " here");
      const Vec3 at = there->object->Pos();
      const Vec2 way = Vec2(at.x, at.z) - Here();
      if (glm::length(way) <= near) return;
      Stick(glm::normalize(way), 12);
    }
    throw Stuck("no way to " + spot);
  }
  void Touch(const std::string& spot) {
    const Vec3 middle = SpotControl::GetSpotObjectInCurrentPlace(spot)->object->Pos() + Vec3(0, 1.5f, 0);
    const Vec3 pixel = CameraControl::MainCamera()->ToPixel(middle);
    Driver::Tap(std::to_string(int(pixel.x)) + "," + std::to_string(int(pixel.y)));
    Driver::Frames(20);
  }
  void Rest() {
    Travel("VILLIGE");
    evening.Hurry(20);
    const bool isWell = Driver::Until([&] { return Health() > 0.95f; }, 60);
    evening.Hurry(1);
    if (!isWell) throw Stuck("a rest that doesn't help");
  }
  void Hunt(const std::string& map, bool isFar, const std::string& what, const std::function<bool()>& isEnough) {
    for (int rounds = 0; !isEnough(); ++rounds) {
      if (rounds == 99) throw Stuck("hunted in vain: " + what);
      if (Health() < 0.9f) Rest();
      Travel(map, isFar);
      CloseNews();
      Tap("gameActionUI/bt_auto");
      evening.Hurry(16);
      Driver::Until([&] { return isEnough() || Health() < 0.35f || Me().IsDead(); }, 60);
      evening.Hurry(1);
      if (Me().IsDead()) ++deaths, Wait("up again", [&] { return !Me().IsDead(); });
      if (Me().autoRange > 0) Tap("gameActionUI/bt_auto");
    }
    std::printf("%s: level %d, %d deaths\n", what.c_str(), Level(), deaths);
  }
  int deaths = 0;

  // ---- the story
  static const QuestData& Quest() { return *QuestControl::questSetData->mainList[0]; }
  static bool IsDone() { return Quest().value >= Quest().target; }
  void TakeReward(int step) {  // of this step, from its card
    Wait("step " + std::to_string(step) + " done", IsDone);
    if (TutorialControl::Step() != step) throw Stuck("it is step " + std::to_string(TutorialControl::Step()));
    BackToWorld();
    Tap("MainQuestAlarmItemUI");
    Tap("MainQuestUI/bt_reward");
    Tap("RewardUI/bt_ok");
    Wait("the next step", [&] { return TutorialControl::Step() > step; });
    std::printf("%4d done after %.0f s\n", step, Time::Real());
    evening.Picture("step_" + std::to_string(step));
    BackToWorld();
  }

  void Tutorial(), FirstSteps(), Craft(), Strengthen(), IslandCave(), Summon(), DaysWork(), Artifact(), Glade(),
      Trade(), Visit(), Guild(), BetterGear(), StartAnew();
  void Run(const std::function<void()>& enter, bool hasChest = false);
  void Wear(const std::string& sword, const std::string& coat);  // made by the hero
};

void EveningOfANewcomer::Tutorial() {
  evening.EnterWorld();
  Listen();
  Wait("a name is asked", [] { return Driver::Shown("NickNameUI"); });
  Driver::Frames(40);
  Driver::Write("if_nickname", "Juniper");
  Tap("NickNameUI/bt_ok");
  Listen();
  Tap("CharacterCustomizingUI/bt_ok");
  Listen();
  Wait("the stick", [] { return Driver::Shown("MGuideDrag"); });
  Driver::Frames(40);
  const Area stick = Driver::Where("MGuideDrag/guideTrans");
  const Vec2 middle = stick.min + stick.size / 2.f;
  Driver::Press(1, middle);
  for (int i = 1; i < 12; ++i) Driver::Frames(1), Driver::Move(1, middle + Vec2(8.f * static_cast<float>(i), 0));
  Driver::Release(1);
  Listen();
  Tap("MGuide/guideTrans");  // the card of the first quest
  Wait("the quest", [] { return Driver::Shown("MainQuestUI"); });
  Back();
}

void EveningOfANewcomer::FirstSteps() {
  Hunt("ISLAND", false, "a slime", IsDone);
  TakeReward(100);
  Hunt("ISLAND", false, "three slimes", IsDone);
  TakeReward(200);
  Travel("ISLAND");
  WalkTo("t1", 5);
  Touch("t1");
  Tap("EventChoiceButtonUI");
  TakeReward(201);
}

void EveningOfANewcomer::Craft() {
  Tap("GameMenuUI/bt_menu"), Tap("MenuPopup/craft");
  Tap("recipeContainer/\"Potion\"");
  if (!Mine("HERB")) Tap("swapGO");  // gold will do, too
  Tap("bt_craft");
  Wait("a potion", [] { return Mine("POTION") > 0; });
  TakeReward(210);
  Tap("GameMenuUI/bt_stat");
  for (int i = 0; i < 5 && !Driver::Until(IsDone, 2); ++i) Tap("CharacterStatUI/blocks[STR]/bt_up");  // it may fail
  Back();
  TakeReward(220);
  Hunt("FOREST_1", false, "the wolves", IsDone);
  TakeReward(230);
}

void EveningOfANewcomer::Strengthen() {
  Tap("GameMenuUI/bt_bag");
  Tap("itemContainer/InventoryItemCell");
  Tap("ItemEquipInfoPopup/bt_reinforce");
  Tap("materialContainer/InventoryItemCell");
  for (int stones = 3; stones > 0 && !Driver::Until(IsDone, 3); --stones) Tap("InventoryReinforceUI/forge");
  TakeReward(240);
}

void EveningOfANewcomer::Run(const std::function<void()>& enter, bool hasChest) {
  const auto isOver = [] { return Driver::Shown("ExplorationEndUI/bt_ok"); };
  for (int tries = 0; tries < 8; ++tries) {
    Rest();
    enter();
    Wait("in the run", [] { return Driver::Shown("ExplorationUI"); });
    Driver::Frames(60);
    Tap("gameActionUI/bt_auto");
    const auto isFree = [=] { return hasChest && !SpotControl::GetSpotObjectInCurrentPlace("s1.1"); };
    Wait(
        "its guards have fallen", [&] { return isOver() || isFree(); }, 200);
    if (!isOver()) CloseNews(), WalkTo("c1", 4), Touch("c1"), Tap("EventChoiceButtonUI");
    Wait("its end", isOver);
    Driver::Frames(30);
    const bool isWon = Driver::Shown("ExplorationEndUI/completeGO");
    Tap("ExplorationEndUI/bt_ok");
    Wait("home", [] { return IsIn("VILLIGE"); });
    if (isWon) return;
  }
  throw Stuck("lost again and again");
}

void EveningOfANewcomer::IslandCave() {
  Hunt("FOREST_1", false, "strong enough for the cave", [] { return Level() >= 4; });
  Wear("Bone sword", "Hide coat");
  Run([this] { Travel("ISLAND"), WalkTo("g1", 5), Touch("g1"), Tap("EventChoiceButtonUI"); }, true);
  TakeReward(300);
}

void EveningOfANewcomer::Summon() {
  Tap("GameMenuUI/bt_shop");
  Tap("costIcon1"), Tap("ConfirmUsePopup/tf_ok");
  Tap("GachaUI/bt_skip"), Tap("AvatarSummonUI/bt_ok");
  TakeReward(310);
}

void EveningOfANewcomer::DaysWork() {
  Tap("GameMenuUI/bt_menu"), Tap("MenuPopup/missions");
  Tap("MissionItemUI/bt_reward"), Tap("RewardUI/bt_ok");
  TakeReward(320);
}

void EveningOfANewcomer::Artifact() {
  Tap("GameMenuUI/bt_menu"), Tap("MenuPopup/artifacts");
  Tap("ArtifactInfoUI/bt_change");
  TakeReward(330);
}

void EveningOfANewcomer::Wear(const std::string& sword, const std::string& coat) {
  Tap("GameMenuUI/bt_menu"), Tap("MenuPopup/craft"), Say("Gear");
  for (const std::string& piece : {sword, coat}) {
    const std::string recipe = "recipeContainer/\"" + piece + '"';
    for (int i = 0; i < 9 && !Driver::Shown(recipe); ++i) Driver::Play("drag 320,200 320,400 10\nframes 60");
    Tap(recipe), Tap("bt_craft");
    Wait(piece + " made", [] { return !Driver::Shown("CraftItemUI/bt_stop"); });
  }
  evening.Picture(coat);
  BackToWorld();
  Tap("GameMenuUI/bt_bag"), Say("Best");
  evening.Picture("in a " + coat);
  BackToWorld();
}

void EveningOfANewcomer::Glade() {
  Hunt("FOREST_1", false, "strong enough for the glade", [] { return Level() >= 5; });
  Run([this] {
    Tap("GameMenuUI/bt_quest"), Tap("questUI/moveGO");  // to the map, where the glade is locked
    Wait("the glade on the map", [] { return Driver::Shown("WorldMapUI/bt_move"); });
    Driver::Frames(40);
    evening.Picture("locked");
    Say("See what opens it");
  });
  Hunt("FOREST_2", true, "the wicklings", IsDone);
  TakeReward(400);
}

void EveningOfANewcomer::Trade() {
  Travel("VILLIGE");
  WalkTo("m1", 4), Touch("m1");
  Tap("MarketItemUI/button");
  BackToWorld();
  TakeReward(410);
}

void EveningOfANewcomer::Visit() {
  Tap("GameMenuUI/bt_map"), Tap("WorldMapUI/bt_regions");
  Say("Visit");
  Wait("on another island", [] { return IsIn("ISLAND") && PlaceControl::PlaceID() != UserControl::userID(); });
  Driver::Frames(60);
  evening.Picture("visit");
  TakeReward(1250);
}

void EveningOfANewcomer::Guild() {
  Tap("GameMenuUI/bt_menu"), Tap("MenuPopup/guild");
  Say("Join");
  Wait("in the guild", [] { return Driver::Shown("GuildMainUI"); });
  TakeReward(1700);
}

void EveningOfANewcomer::BetterGear() {
  Hunt("FOREST_2", true, "strong enough for better gear", [] { return Level() >= 7 && Mine("WAX") >= 35; });
  Wear("Candle blade", "Waxed coat");
}

void EveningOfANewcomer::StartAnew() {
  const auto all = [] {
    const auto& mine = *DataControl::MyLoadData;
    return std::tuple(MinoControl::MyMinoData()->exp, mine.propertyData->gold, mine.propertyData->cash,
                      mine.inventoryData->data, mine.clear, TutorialControl::Step(), Quest().value);
  };
  Travel("VILLIGE");
  const auto before = all();
  evening.StopServer(), evening.StartServer();
  ApplicationManager::Restart();
  Tap("bt_start");
  Wait("back again", InWorld);
  EXPECT_EQ(all(), before);
}

TEST_F(EveningOfANewcomer, LeadsToTheLastStep) {
  try {
    Tutorial(), FirstSteps(), Craft(), Strengthen(), IslandCave(), Summon(), DaysWork(), Artifact(), Glade();
    Trade(), Visit(), Guild(), BetterGear(), StartAnew();
  } catch (const std::exception& error) {
    evening.Picture("stuck");
    FAIL() << error.what() << ", at step " << TutorialControl::Step();
  }
}

}
