// From an empty device through the whole story, by taps and the stick alone. Only the server's time runs faster, while
// the hero hunts and rests.
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/economy/shop/product_cell.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "server/fights/monsters.h"
#include "server/happened.h"
#include "tests/play/newcomer.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

// The story is told as chapters, one method each, that start where the one before left off: same
// hero, same goods, same step. What can't go on throws, Stuck for example, and the test at the end
// catches it and adds the step. Quest() and IsDone() read the client's records, so a wait for them
// also waits until the server's news has arrived.
struct EveningOfANewcomer : Newcomer {
  using Newcomer::Newcomer;
  static const QuestData& Quest() { return *QuestControl::questSetData->mainList[0]; }
  static bool IsDone() { return Quest().value >= Quest().target; }
  // talkingUI is looked at again after the 40 frames, since the talk may end by itself meanwhile.
  // The tap goes to the middle of a screen 750 wide. After twelve lines it returns even if
  // somebody is still speaking.
  static void Listen() {
    Wait("somebody speaks", [] { return bool(TalkControl::talkingUI); });
    for (int lines = 0; TalkControl::talkingUI && lines < 12; ++lines) {
      Driver::Frames(40);
      if (TalkControl::talkingUI) Driver::Tap("375,300");
      Driver::Frames(5);
    }
  }
  static void GoThere() {
    Tap("MainQuestAlarmItemUI");
    Tap("MainQuestUI/bt_move");
  }
  // Claims the reward of the step at which the chapter believes the story to be. The step is
  // checked before the first tap, so a story out of order stops with the number where it really
  // is.
  void TakeReward(int step) {  // of this step, from its card
    Wait("step " + std::to_string(step) + " done", IsDone);
    if (TutorialControl::Step() != step) throw Stuck("it is step " + std::to_string(TutorialControl::Step()));
    BackToWorld();
    Driver::Frames(60);  // the first time a finger comes to point at it, and takes the tap
    Tap(Driver::Shown("MGuide/guideTrans") ? "MGuide/guideTrans" : "MainQuestAlarmItemUI");
    Tap("MainQuestUI/bt_reward");
    Tap("RewardUI/bt_ok");
    // Steps have gaps, such as 201 to 210, so any later one will do.
    Wait("the next step", [&] { return TutorialControl::Step() > step; });
    evening.Picture("step_" + std::to_string(step));
    if (!TalkControl::talkingUI) BackToWorld();
  }
  // The talk may open on arrival or be over before anybody looks, so the result of the first wait
  // is ignored. Either the menu or the speaker is on the screen, which is what the EXPECT_NE says.
  // Listen is called just while the step is still the same, since otherwise it would wait for a
  // talk that won't come.
  void Hear(int step) {  // what is said in the village
    Travel("VILLIGE");
    Driver::Until([] { return bool(TalkControl::talkingUI); }, 5);
    Driver::Frames(40);
    evening.Picture("talk_" + std::to_string(step));
    EXPECT_NE(Driver::Shown("GameMenuUI/bt_menu"), bool(TalkControl::talkingUI)) << "who speaks stands there";
    if (TutorialControl::Step() == step) Listen();  // else it followed the last word at once
    Wait("the next step", [&] { return TutorialControl::Step() > step; });
  }
  void Run(const std::function<void()>& enter, bool hasChest = false);

  void Enchant(const std::string& thing), Beat(const std::string& boss, const std::string& map);

  void Tutorial(), FirstSteps(), Craft(), Strengthen(), IslandCave(), Summon(), DaysWork(), Artifact(), Glade(),
      Trade(), Visit(), Guild(), Lamps(), Growth(), ForestStory(), HoneyCave(), OldGuard(), King(), StartAnew();
  void Play(const char* chapter, void (EveningOfANewcomer::*)());
};

// The order is the game's: the talks, the name, the look, the stick and the first card each come
// up after the one before.
void EveningOfANewcomer::Tutorial() {
  evening.EnterWorld();
  Listen();
  Wait("a name is asked", [] { return Driver::Shown("NickNameUI"); });
  Driver::Frames(40);
  Driver::Write("if_nickname", "Juniper");
  Tap("NickNameUI/bt_ok");
  Listen();
  Wait("the look", [] { return Driver::Shown("CharacterCustomizingUI") && !MUIManager::IsCurtain(); });
  Tap("CharacterCustomizingUI/bt_ok");
  Listen();
  Wait("the stick", [] { return Driver::Shown("MGuideDrag"); });
  Driver::Frames(40);
  const Area stick = Driver::Where("MGuideDrag/guideTrans");
  const Vec2 middle = stick.min + stick.size / 2.f;
  // One finger goes down in the middle of the shown stick and moves 8 pixels a frame to the right,
  // 88 in the end, before it lets go; the steps between make it a drag and not a jump.
  Driver::Press(1, middle);
  for (int i = 1; i < 12; ++i) {
    Driver::Frames(1);
    Driver::Move(1, middle + Vec2(8.f * static_cast<float>(i), 0));
  }
  Driver::Release(1);
  Listen();
  Tap("MGuide/guideTrans");  // the card of the first quest
  Wait("the quest", [] { return Driver::Shown("MainQuestUI"); });
  Back();
}

void EveningOfANewcomer::FirstSteps() {
  Hunt("ISLAND", false, "a slime", IsDone);
  TakeReward(100);
  Travel("ISLAND");
  GoThere();  // from here on the card leads everywhere
  // One strike for each slime that is missing. The count is read before the tap, so a slime that
  // falls at once isn't overlooked.
  while (!IsDone()) {
    const int fallen = Quest().value;
    Wait("the sword shines", [] { return Driver::Shown("gameActionUI/strikeGO"); });
    Tap("gameActionUI/bt_weapon");
    Wait("a slime falls", [=] { return Quest().value > fallen; });
  }
  TakeReward(200);
  EXPECT_TRUE(MinoControl::MyMino()->petBody) << "nobody walks along";
  GoThere();
  Say("Fell");
  TakeReward(201);
}

void EveningOfANewcomer::Craft() {
  // Picks until there are two herbs. Each round waits for the number to rise, so the next one
  // doesn't set out while the last pick is still on its way.
  while (Mine("HERB") < 2) {
    const int herbs = Mine("HERB");
    GoThere();
    Say("Pick");
    Wait("herbs", [=] { return Mine("HERB") > herbs; });
  }
  GoThere();
  Tap("bt_craft");
  TakeReward(210);
  const int logs = Mine("WOOD");
  GoThere();
  Say("Raise");
  TakeReward(215);
  EXPECT_EQ(Mine("WOOD"), logs) << "the artifact needs them";
  GoThere();
  Tap("CharacterStatUI/blocks[STR]/bt_up");
  Wait("trained", IsDone);
  TakeReward(220);
  Hunt("FOREST_1", false, "the wolves", IsDone);
  TakeReward(230);
}

void EveningOfANewcomer::Strengthen() {
  Rest();
  Forge("SWORD_1", 1);
  TakeReward(240);
}

// Repeats a run until it's won, eight times at most, and throws if none is. The function enter has
// to work again after a lost run, which leaves the hero in the village. Each try begins with a
// rest, so wounds from the last one don't count.
void EveningOfANewcomer::Run(const std::function<void()>& enter, bool hasChest) {
  const auto isOver = [] { return Driver::Shown("ExplorationEndUI/bt_ok"); };
  for (int tries = 0; tries < 8; ++tries) {
    Rest();
    enter();
    Wait("in the run", [] { return Driver::Shown("ExplorationUI"); });
    Driver::Frames(60);
    Tap("gameActionUI/bt_auto");
    // The spot s1.1 is gone once the guards have fallen. Without a chest this stays false, and the
    // wait can end with the run alone.
    const auto isFree = [=] { return hasChest && !SpotControl::GetSpotObjectInCurrentPlace("s1.1"); };
    Wait("its guards have fallen", [&] { return isOver() || isFree(); }, 200);
    if (!isOver()) {
      Wait("a finger shows the chest", [] {
        // News are closed at each poll, because they can come up over the finger.
        CloseNews();
        return Driver::Shown("MGuide");
      });
      Tap("MGuide/guideTrans");
      Say("Open it");
    }
    Wait("its end", isOver);
    Driver::Frames(30);
    // Read before bt_ok closes the screen that tells it.
    const bool isWon = Driver::Shown("ExplorationEndUI/completeGO");
    Tap("ExplorationEndUI/bt_ok");
    Wait("home", [] {
      CloseNews();
      return IsIn("VILLIGE");
    });
    if (isWon) return;
  }
  throw Stuck("lost again and again");
}

void EveningOfANewcomer::IslandCave() {
  Hunt("FOREST_1", false, "strong enough for the cave", [] { return Level() >= 4; });
  Rest();
  Wear("Bone sword", "Hide coat");
  Run(
      [this] {
        Travel("ISLAND");
        WalkTo("g1", 5);
        Touch("g1");
        Tap("EventChoiceButtonUI");
      },
      true);
  TakeReward(300);
}

void EveningOfANewcomer::Summon() {
  GoThere();
  Tap("ShopProductGachaCell/price1");
  Tap("ConfirmUsePopup/tf_ok");
  Tap("GachaUI/bt_skip");
  Tap("AvatarSummonUI/bt_ok");
  TakeReward(310);
  Tap("GameMenuUI/bt_menu");
  Tap("MenuPopup/shop");
  Say("Pets");
  Tap("ShopProductGachaCell/price10");
  Tap("ConfirmUsePopup/tf_ok");
  Tap("GachaUI/bt_skip");
  Tap("PetSummonUI/bt_ok");
  BackToWorld();
  Tap("GameMenuUI/bt_menu");
  Tap("MenuPopup/pets");
  Tap("PetInfoUI/bt_equip");
  evening.Picture("pets");
  BackToWorld();
}

void EveningOfANewcomer::DaysWork() {
  GoThere();
  Tap("MissionItemUI/bt_reward");
  Tap("RewardUI/bt_ok");
  TakeReward(320);
}

void EveningOfANewcomer::Artifact() {
  GoThere();
  Tap("ArtifactInfoUI/bt_change");
  TakeReward(330);
}

void EveningOfANewcomer::Glade() {
  Hunt("FOREST_1", false, "strong enough for the glade", [] { return Level() >= 5; });
  Run([this] {
    Tap("GameMenuUI/bt_quest");
    Tap("questUI/moveGO");  // to the map, where the glade is locked
    Wait("the glade on the map", [] { return Driver::Shown("WorldMapUI/bt_move"); });
    Driver::Frames(40);
    evening.Picture("locked");
    Say("Open the way");
  });
  Hunt("FOREST_2", true, "the wicklings", IsDone);
  TakeReward(400);
}

void EveningOfANewcomer::Trade() {
  Travel("VILLIGE");
  const auto isOpen = [] { return Driver::Shown("MarketItemUI/button"); };
  // At most four walks, ending 6, 5, 4 and 3 away from the stall. Before each one it waits up to 2
  // s for the market to be open already.
  for (float near = 6; near > 2 && !Driver::Until(isOpen, 2); --near)  // somebody may stand in front of the stall
  {
    BackToWorld();
    WalkTo("m1", near);
    Touch("m1");
  }
  Tap("MarketItemUI/button");
  BackToWorld();
  TakeReward(410);
}

void EveningOfANewcomer::Visit() {
  GoThere();
  Say("Visit");  // from the map's regions
  // ISLAND is the key of my island and of others, so the place id has to show that this one is
  // somebody else's.
  Wait("on another island", [] { return IsIn("ISLAND") && PlaceControl::PlaceID() != UserControl::userID(); });
  Driver::Frames(60);
  evening.Picture("visit");
  TakeReward(1250);
}

void EveningOfANewcomer::Guild() {
  GoThere();
  Say("Join");
  Wait("in the guild", [] { return Driver::Shown("GuildMainUI"); });
  TakeReward(1700);
}

void EveningOfANewcomer::Lamps() {
  Hear(1705);
  Hunt("FOREST_2", true, "the moths", IsDone);
  TakeReward(1710);
}

void EveningOfANewcomer::Growth() {
  Hunt("FOREST_2", true, "wax for better gear", [] { return Mine("WAX") >= 35; });
  Rest();
  Wear("Candle blade", "Waxed coat");
  Train();
  Tap("GameMenuUI/bt_menu");
  Tap("MenuPopup/shop");
  Say("Goods");
  for (int i = 0; i < 2; ++i) {
    const int wood = Mine("WOOD");
    Wait("the goods", [] { return Driver::Shown("ShopProductUI"); });
    // Named after their titles, the cells can be found by Tap. It is done again in each round, in
    // case the list was drawn anew.
    for (auto& cell : Object::All<ProductCell>()) cell->object->name = cell->tf_title->text;
    Tap("Wood of the day/buyGO");
    Tap("RewardUI/bt_ok");
    Wait("wood", [=] { return Mine("WOOD") > wood; });
  }
  BackToWorld();
  Tap("GameMenuUI/bt_menu");
  Tap("MenuPopup/skills");
  for (const char* step : {"Evolve", "Raise"}) Say(step);
  Driver::Frames(60);
  evening.Picture("skill");
  BackToWorld();
  Hunt("FOREST_2", true, "strong enough for the honey cave",
       [] { return Level() >= 7 && Mine("WAX") >= 30 && Mine("STONE_R") >= 5; });
}

void EveningOfANewcomer::ForestStory() {
  Rest();
  // Goes up from level 1 one at a time and stops as soon as the quest is satisfied, so the number
  // of levels isn't written here.
  for (int level = 1; !IsDone(); ++level) Forge("SWORD_4", level);
  TakeReward(1720);
  Run(
      [] {
        GoThere();
        Wait("the forest's story", [] { return Driver::Shown("DungeonCell/askedGO"); });
        // The cell whose askedGO is active is the one that the quest wants, and it gets a name
        // that Tap can find.
        for (auto& cell : Object::All<DungeonCell>())
          if (cell->askedGO->Active()) cell->object->name = "asked";
        Tap("asked/enter");
      },
      true);
  TakeReward(1730);
}

void EveningOfANewcomer::HoneyCave() {
  const auto isRich = [] { return Level() >= 8 && Mine("HIDE") >= 35 && Mine("WAX") >= 30; };
  Rest();
  Train();
  Hunt("CAVE_1", true, "the grey wolves", IsDone);
  Travel("VILLIGE");
  TakeReward(1740);
  Hear(1745);
  Hunt("CAVE_1", true, "hides for the best gear", isRich);
  Rest();
  Wear("Tidecutter", "Keeper's coat");
  TakeReward(1750);
  Train();
  Hunt("CAVE_1", true, "the blue candles", IsDone);
  TakeReward(1760);
}

// Needs at least one STONE_E in the bag. A smaller number of stones is the sign that the server
// has done it; the power itself isn't checked.
void EveningOfANewcomer::Enchant(const std::string& thing) {
  const int stones = Mine("STONE_E");
  GoThere();
  TapThing("equipContainer", thing);
  TapThing("materialContainer", "STONE_E");
  Tap("enchant");
  Wait("a new power", [=] { return Mine("STONE_E") < stones; });
  Driver::Frames(60);
  evening.Picture("enchanted " + thing);
  BackToWorld();
}

void EveningOfANewcomer::OldGuard() {
  Hunt("CAVE_1", true, "a charm stone", [] { return Mine("STONE_E") > 0; });
  Rest();
  Enchant("SWORD_5");
  TakeReward(1770);
  Hunt("CAVE_1", true, "the old guard", IsDone);
  Travel("VILLIGE");
  TakeReward(1780);
  Hear(1785);
  Hunt("CAVE_1", true, "strong enough for the king", [] { return Level() >= 10; });
  Rest();
  // Gear, potions and level 10 are made ready here, because Beat gives up after five tries.
  Forge("SWORD_5", 4);
  Forge("COAT_5", 4);
  Tap("gameActionUI/bt_potion");
  Tap("CharacterPotionUI/bt_up");  // better ones, from herbs
  BackToWorld();
  Brew(40);
}

// Five tries, counted even when the way to the boss fails: 0 to 4 set out, and 5 throws. From the
// second on 20 potions are brewed, if there are 400 gold. IsDone decides, not the boss's fall, so
// the quest has to have counted it.
void EveningOfANewcomer::Beat(const std::string& boss, const std::string& map) {
  for (int tries = 0; !IsDone(); ++tries) {
    if (tries == 5) throw Stuck("no match for " + boss);
    Rest();
    if (tries > 0 && Gold() >= 400) Brew(20);  // the first ones are drunk
    Travel(map, true);
    const auto isThis = [&](auto& monster) { return monster->row->key == boss; };
    // The spot's id is looked up among the server's monsters after Travel, because Me().place is
    // the boss's map by then. The map has to have this boss.
    const std::string spot = (*std::ranges::find_if(Me().place->monsters, isThis))->id;
    if (!FightWayTo(spot, 3.5f)) continue;  // further off it may stand beneath a button
    evening.Picture(boss);
    Fight(spot);
  }
}

void EveningOfANewcomer::King() {
  Beat("MOSSBACK_KING", "CAVE_1");
  evening.Picture("king_fallen");
  Travel("VILLIGE");
  TakeReward(1800);
  Hear(1900);
  Hear(2005);
  evening.Picture("next_tale");
}

void EveningOfANewcomer::StartAnew() {
  // Taken before and after the restart. The inventory goes into a std::map, so that the order of
  // its entries doesn't matter when the two are compared.
  const auto all = [] {
    const auto& mine = *DataControl::MyLoadData;
    std::map<std::string, int> things;
    for (auto& [key, count] : mine.inventoryData->data) things[key] = count;
    return std::tuple(MinoControl::MyMinoData()->exp, mine.propertyData->gold, mine.propertyData->cash, things,
                      mine.clear, TutorialControl::Step(), Quest().value);
  };
  Travel("VILLIGE");
  const auto before = all();
  // The server comes back on the same ports and with the saved players, and has to be there before
  // the client starts again.
  evening.StopServer();
  evening.StartServer();
  ApplicationManager::Restart();
  Tap("bt_start");
  Wait("back again", InWorld);
  EXPECT_EQ(all(), before);
}

void EveningOfANewcomer::Play(const char* chapter, void (EveningOfANewcomer::*play)()) {
  const auto begin = std::chrono::steady_clock::now();
  (this->*play)();
  const std::chrono::duration<double> took = std::chrono::steady_clock::now() - begin;
  std::printf("%-12s %5.1f s, level %2d after %3d min, %d deaths\n", chapter, took.count(), Level(),
              static_cast<int>(Minutes()), deaths);
  std::fflush(stdout);
}

TEST_F(EveningOfANewcomer, LeadsToTheEndOfTheStory) {
  using E = EveningOfANewcomer;
  // The order matters: each chapter begins at the step that the former one opened.
  static constexpr std::pair<const char*, void (E::*)()> story[] = {{"tutorial", &E::Tutorial},
                                                                    {"first steps", &E::FirstSteps},
                                                                    {"craft", &E::Craft},
                                                                    {"forge", &E::Strengthen},
                                                                    {"island cave", &E::IslandCave},
                                                                    {"summon", &E::Summon},
                                                                    {"missions", &E::DaysWork},
                                                                    {"artifact", &E::Artifact},
                                                                    {"glade", &E::Glade},
                                                                    {"trade", &E::Trade},
                                                                    {"visit", &E::Visit},
                                                                    {"guild", &E::Guild},
                                                                    {"lamps", &E::Lamps},
                                                                    {"growth", &E::Growth},
                                                                    {"forest", &E::ForestStory},
                                                                    {"honey cave", &E::HoneyCave},
                                                                    {"old guard", &E::OldGuard},
                                                                    {"king", &E::King},
                                                                    {"start anew", &E::StartAnew}};
  try {
    for (auto& [chapter, play] : story) Play(chapter, play);
  } catch (const std::exception& error) {
    evening.Picture("stuck");
    FAIL() << error.what() << ", at step " << TutorialControl::Step();
  }
}

// ---------------------------------------------------------------- the lands behind the king

// Who has beaten him goes on chapter by chapter, as the sheets tell them. What hours of hunting bring is given.
struct EveningOfAHero : EveningOfANewcomer {
  EveningOfAHero() : EveningOfANewcomer(false) {}
  // The tier of the last Grow; Chapter makes the sword's key of it, 7 giving SWORD_7.
  int gear = 0;

  void Grow(int level, int tier) {
    M::Grow(evening.Server().TheWorld(), Me(), level, gear = tier);
    Wait("grown", [=] { return Level() == level; });
    BackToWorld();
    Tap("GameMenuUI/bt_bag");
    Say("Best");
    BackToWorld();
  }
  // Builds facts that meet each condition of the quest and reports them as if they had happened,
  // so the server's own counting does the rest.
  void Count(const QuestAssetData& row, int times) {  // as done
    server::Facts facts;
    for (auto& condition : row.condition) facts[condition.key] = condition.condition.value;
    server::Changes changes(evening.Server().TheWorld(), Me());
    server::Happened(evening.Server().TheWorld(), changes, row.mission, facts, times);
  }
  // Changes the server's record first and then sets both fields through Changes, so that the
  // client hears of them too.
  void TurnTo(int step) {  // later in the story
    server::OpenStep(evening.Server().TheWorld().sheets, Me(), step);
    server::Changes changes(evening.Server().TheWorld(), Me());
    changes.Set(&QuestSetData::mainList, Me().Get(&QuestSetData::mainList));
    changes.Set(&QuestSetData::step, step);
  }
  void HandIn(const std::string& good) {  // the card's way leads to its source, and once there is enough to the hand
    // With too few of the good the card leads to WherePopup, with enough to the offer. That is why
    // GoThere may come twice.
    if (Mine(good) < Quest().target) {
      GoThere();
      Wait("where it is found", [] { return Driver::Shown("WherePopup"); });
      evening.Picture("source");
      BackToWorld();
      evening.Give({{good, Quest().target}});
    }
    GoThere();
    Tap("QuestPopupUI/offer");
    evening.Picture("hand_in");
    Say("OK");
    Wait("handed in", IsDone);
  }
  // Plays one step, chosen by the kind of mission. A STEP is just heard and has no reward to take.
  // What none of the branches completes is counted as done, and then the reward is taken in the
  // village.
  void Chapter() {
    constexpr int fought = 3;  // of many foes
    const int step = TutorialControl::Step();
    const auto row = QuestAssetData::GetData(Quest().key);
    const std::string sword = "SWORD_" + std::to_string(gear);
    if (row->mission == "STEP") return Hear(step);
    if (row->mission == "F_KILL") {
      // With a target of 20, 17 are counted and 3 are really fought; a target of 3 or less is
      // fought in full.
      if (Quest().target > fought) Count(*row, Quest().target - fought);
      const auto foe = MonsterAssetData::GetData(row->condition[0].condition.value);
      if (foe->type == "BOSS")
        Beat(foe->key, foe->map);
      else
        Hunt(foe->map, true, foe->key, IsDone);
    }
    for (int level = 1; row->mission == "REINFORCE" && !IsDone(); ++level) Forge("SWORD_1", level);  // none breaks yet
    while (row->mission == "ENCHANT" && !IsDone()) Enchant(sword);
    if (row->mission == "CRAFT") Brew(1);
    if (row->mission == "QUEST_OFFER") HandIn(row->condition[0].condition.value);
    // The full target is enough whatever has been counted before, since IsDone is content with
    // more.
    if (!IsDone()) Count(*row, Quest().target);
    Travel("VILLIGE");
    TakeReward(step);
  }
};

// For each land the hero is grown once and then plays chapters until its last step is reached:
// level 14 and gear 6 up to step 2030, for example.
TEST_F(EveningOfAHero, LeadsThroughThreeLands) {
  static constexpr struct {
    int until, level, gear;
  } lands[] = {{2030, 14, 6}, {2055, 17, 7}, {2130, 20, 8}};
  evening.EnterWorld();
  // Written straight into the server's record, without going through Changes. Stopping and
  // starting the server and restarting the client makes both read it anew.
  OpenStep(evening.Server().TheWorld().sheets, Me(), 2005);
  Me().Mino().at("skill").at("ACTIVE").at("skillMap") = boost::json::object{{"SLASH_3", 0}};
  Me().Model("Preset")["skill"] = {{"A0", {{"id", "SLASH_3"}, {"on", true}}}};
  evening.StopServer();
  evening.StartServer();
  ApplicationManager::Restart();
  Tap("bt_start");
  Wait("back again", InWorld);
  try {
    for (auto& land : lands) {
      const auto begin = std::chrono::steady_clock::now();
      Grow(land.level, land.gear);
      while (TutorialControl::Step() < land.until) Chapter();
      const std::chrono::duration<double> took = std::chrono::steady_clock::now() - begin;
      std::printf("until %d: %5.1f s, %d deaths\n", land.until, took.count(), deaths);
    }
    Travel("ISLAND");
    TurnTo(2290);  // what lies between asks for nothing else
    Hear(2290);
    TurnTo(QuestControl::mainQuestList.Keys().back());  // past whatever chapters are newer
    evening.Picture("end");
    Tap("MainQuestAlarmItemUI");
    evening.Picture("end_quest");
    EXPECT_FALSE(Driver::Shown("MainQuestUI/bt_reward") || Driver::Shown("MainQuestUI/bt_move")) << "nothing to do";
  } catch (const std::exception& error) {
    evening.Picture("stuck");
    FAIL() << error.what() << ", at step " << TutorialControl::Step();
  }
}

}
