// What a player does every day, with one thumb: no way is long, and no tap waits for the next screen.
#include <gtest/gtest.h>

#include <fstream>

#include "game/items/cells/inventory_item_cell.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/application_manager.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// The taps are made in order, then arrives is asked until it holds: it judges the outcome, not the
// last tap.
struct Journey {
  const char* name;
  std::vector<std::string> taps;
  std::function<bool()> arrives;
};

// A path such as itemContainer/SWORD_1 finds a cell by the name given here. Tapped repeats it at
// each try, since cells may appear or change after the last one.
void NameCells() {  // by what they show
  for (auto& cell : Object::All<InventoryItemCell>())
    if (cell->invenItemData()) cell->object->name = cell->invenItemData()->key;
}
// False means not yet, and Until tries again.
bool Tapped(const std::string& name) {
  NameCells();
  if (!Driver::Shown(name)) return false;
  try {
    Driver::Tap(name);
  } catch (const Error&) { return false; }  // still covered by what goes away
  return true;
}

TEST(OneHand, FindsEveryDaysWaysShort) {
  Evening evening;
  evening.ComeHome();
  auto& me = evening.Me();
  evening.Give({{"STONE_R", 9}, {"WOOD", 5}});
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("bt_start"));

  // Set anew before each journey. The lambdas hold them by reference, so each compares with what
  // there was when its own journey began.
  int64_t gold = 0, exp = 0, stones = 0;
  const auto experience = [&] { return me.Mino().at("exp").to_number<int64_t>(); };
  const auto isHome = [] { return HasArrived() && !SubSceneControl::CurrentSceneData && !MUIManager::TakesBack(); };
  const List<Journey> journeys{
      {"log in", {"bt_start"}, isHome},
      {"take what is ready",
       {"GameMenuUI/bt_mail", "MailCommonUI/bt_all", "RewardUI/bt_ok"},
       [&] { return CountOf(me, "GOLD") > gold; }},
      {"hunt", {"gameActionUI/bt_auto"}, [&] { return experience() > exp; }},
      {"forge",
       {"GameMenuUI/bt_bag", "itemContainer/SWORD_1", "ItemEquipInfoPopup/bt_reinforce", "materialContainer/STONE_R",
        "InventoryReinforceUI/forge"},
       [&] { return CountOf(me, "STONE_R") < stones; }},
      {"sell",
       {"GameMenuUI/bt_menu", "\"Exchange\"", "\"Sell\"", "ExchangeSaleUI/WOOD", "ExchangeSalePopup/bt_sell"},
       [&] { return !me.trades.empty(); }},
  };
  std::ofstream report(evening.folder / "one_hand.txt");
  for (auto& [name, taps, arrives] : journeys) {
    gold = CountOf(me, "GOLD");
    exp = experience();
    stones = CountOf(me, "STONE_R");
    report << name << ":";
    for (auto& tap : taps) {
      const double begin = Time::Now();
      // A tap gets 5 seconds. One that fails is noted, and the rest still goes on.
      EXPECT_TRUE(Driver::Until([&] { return Tapped(tap); }, 5)) << name << ": " << tap;
      report << " " << Time::Now() - begin << " s " << tap;
      // Forge with GameMenuUI/bt_bag gives "forge bt_bag". Without a slash find returns npos, and
      // npos + 1 is 0, so the whole name stays.
      evening.Picture(std::string(name) + " " + tap.substr(tap.find('/') + 1));
    }
    const double begin = Time::Now();
    EXPECT_TRUE(Driver::Until(arrives, 30)) << name;
    report << ", there after " << Time::Now() - begin << " s\n" << std::flush;
    // The next journey starts from the world, so whatever is still open is closed first, in five
    // steps at most.
    for (int i = 0; i < 5 && !isHome(); ++i) {
      Driver::Back();
      Driver::Frames(40);
    }
  }
}

}
