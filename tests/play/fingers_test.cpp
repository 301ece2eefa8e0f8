// A finger that loses its button: it rests on one while something comes in, is lifted, and nothing answers.
#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "engine/ui/fingers.h"
#include "engine/ui/hit.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "server/fights/loot.h"
#include "server/requests/mail.h"
#include "server/requests/trade.h"
#include "tests/play/tour.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

// Goes through the pages and windows of a veteran's game and lays one finger on each button in
// reach. While the fingers rest, goods, requests, offers and loot come in on the server, and the
// display takes them up. Then each finger is asked whether lifting it would still click the button
// it was laid on. Those that would not are gathered by screen and name, and reported at the end.
constexpr const char* askers = "who asks to be friends";

struct Fingers : testing::TestWithParam<int> {  // the phone's height
  Evening evening;

  void SetUp() override {
    evening.height = GetParam();
    ComeHomeAsVeteran(evening, Membership::MASTER);
  }
  void LetThingsComeIn(const std::string& screen) {
    server::World& world = evening.Server().TheWorld();
    server::Player& me = evening.Me();
    evening.Give({{"GOLD", 7}, {"WOOD", 1}, {"SWORD_2", 1}, {"POTION", 1}});
    {
      server::Changes changes(world, me);
      // The other screens write r14 over and over. The list of requests gets r13, which no screen
      // before it has used.
      changes.Entry("FriendsData", "request", screen == askers ? "r13" : "r14", {{"s", "r1"}, {"p", 0}});
      if (screen.starts_with("Mail"))  // alone there: of too many the oldest goes
        server::SendMail(world, me, {.kind = "GIFT", .gifts = {{"ADD_ITEM", "WOOD", 1}}, .sender = "r1"});
    }
    if (screen.starts_with("Exchange"))
      for (auto& item : world.sheets.All<ItemAssetData>())
        if (item->trade) server::Offer(world, *world.players.At("r1"), item->key, 1, 5);
    server::Reward(world, {{me.id}, "s1", world.sheets.Find<MonsterAssetData>("SLIME"), me.place->map});
    Driver::Listen();
    Driver::Frames(8);
  }
  static bool WouldAnswer(int finger, const Reachable& on) {
    // M:: is needed, since inside this struct the plain name Fingers means the fixture. The pixel
    // is struck anew and must lead to the very object that the finger holds: one that is gone,
    // covered or replaced by a twin fails.
    const auto& held = M::Fingers().at(finger).click;
    const Struck struck = StrikeScreens(on.pixel);
    return held && struck && struck.takes && Taker(struck.node.Get(), Act::Click).Get() == held.Get();
  }
  void LayFingers(const std::string& screen) {  // on all buttons at once
    const auto buttons = ButtonsInReach();
    const int count = static_cast<int>(buttons.size());
    for (int i = 0; i < count; ++i) Driver::Press(i, buttons[i].pixel);
    Driver::Frames(1);
    LetThingsComeIn(screen);
    for (int i = 0; i < count; ++i)
      if (!WouldAnswer(i, buttons[i])) lost.insert(screen + ": " + buttons[i].name);
    // Cancelled and not released, so that no button is clicked and the screen stays open for what
    // follows.
    for (int i = 0; i < count; ++i) TheDeviceInput().touches.push_back({Touch::Cancel, i, buttons[i].pixel});
    Driver::Frames(1);
  }
  void TearDown() override {
    // Reported only here, so one lost button does not end the tour, and the set names each just
    // once.
    for (auto& button : lost) ADD_FAILURE() << button;
  }
  std::set<std::string> lost;
};

TEST_P(Fingers, KeepTheirButtonsOnPages) {
  LayFingers("the display");
  VisitPages([&](auto& page) {
    LayFingers(page.name);
    if (page.name == "FRIENDS") {
      Driver::Tap("FriendListPopupUI/\"Requests\"");
      Driver::Frames(30);
      LayFingers(askers);
    }
  });
}
TEST_P(Fingers, KeepTheirButtonsInWindows) {
  VisitWindows([&](auto& window) { LayFingers(window.name); });
}
// Two heights and two tests make four runs, each with a fresh evening.
INSTANTIATE_TEST_SUITE_P(, Fingers, testing::Values(1334, 1624));

}
