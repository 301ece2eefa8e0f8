/*
 * Restarts the application from a second-tick action, from a coroutine and from a data listener,
 * and checks that the start button returns and that the counts of objects, routines and
 * subscriptions settle where they stood after the first round. Held takes these counts as it is
 * constructed, so a fresh one can be compared with the one kept in first. The other test has the
 * server cut the line behind a black curtain and expects the alert to be tappable all the same.
 */
#include <gtest/gtest.h>

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/core/routines/routine.h"
#include "lib/core/time_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

int Count(const List<Ref<Object>>& objects) {
  int count = 0;
  for (auto& object : objects) count += 1 + Count(object->Children());
  return count;
}

struct Held {  // would grow if a restart left something behind
  int objects = Count(Object::Roots());
  int routines = MCoroutineManager::Instance()->TotalCount();
  int listeners = DataControl::MyLoadData->GetTotalSubscribeCount() + DataControl::MyMinoData->GetTotalSubscribeCount();
  size_t observers = DataControl::OnTimeChange.Count();
  bool operator==(const Held&) const = default;
};

Steps RestartInARoutine() {
  co_yield nullptr;
  ApplicationManager::Restart();
}
void RestartInATick() { TimeControl::AddSecondChangeAction("test", &ApplicationManager::Restart); }
void RestartInAListener() {
  DataControl::MyLoadData->Subscribe([](LoadData&, const Events&) { ApplicationManager::Restart(); });
  DataControl::MyLoadData->Refresh();
}

TEST(Restart, MayComeFromAnywhereAndLeavesNothingBehind) {
  Evening evening;
  evening.Play();
  evening.SetOut();
  std::optional<Held> first;
  // Six rounds use each of the three ways twice, since i % 3 runs 0, 1, 2, 0, 1, 2.
  for (int i = 0; i < 6; ++i) {
    // The button must be gone first, or the wait after the restart could be satisfied by the old
    // screen.
    ASSERT_TRUE(Driver::Until([] { return !Driver::Shown("bt_start"); })) << i;
    if (i % 3 == 0) RestartInATick();
    if (i % 3 == 1) MCoroutiner::StartCoroutine(RestartInARoutine());
    if (i % 3 == 2) RestartInAListener();
    ASSERT_TRUE(UntilShown("bt_start")) << i;
    Driver::Frames(30);
    Driver::Tap("bt_start");
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_map")) << i;
    // Only the first round waits 600 frames before its snapshot; the later ones poll until their
    // counts match it.
    Driver::Frames(first ? 0 : 600);  // what comes and goes has gone
    if (!first) first = Held();
    EXPECT_TRUE(Driver::Until([&] { return Held() == *first; })) << i;
  }
}

TEST(Restart, IsOfferedThoughASceneHasDrawnItsCurtain) {
  Evening evening;
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_map"));
  MUIManager::ShowCurtain(Color(0, 0, 0, 1), 0);
  evening.Server().Of(UserControl::userID())->Close("a cut line");
  ASSERT_TRUE(UntilShown("MAlert/bt_ok"));
  Driver::Frames(30);
  Driver::Tap("MAlert/bt_ok");
  EXPECT_TRUE(UntilShown("bt_start"));
}

}
