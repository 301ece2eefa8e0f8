/*
 * Works the buttons of the stress tool with a hundred users and follows its shared counters
 * through login, play, pause, resumption and stop, then plays two short rounds with two users.
 */
#include <gtest/gtest.h>

#include "lib/app/application_manager.h"
#include "lib/net/stress/stress_tool.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

TEST(Stress, LetsAHundredPlayAtOnce) {
  Evening evening;
  evening.Play("StressTool");
  const StressCounts& counts = StressUser::Counts;
  ASSERT_TRUE(Driver::Until([] { return ApplicationManager::state.Current() == APPLICATION_STATE::DONE; }));
  Driver::Tap("loginButton");
  ASSERT_TRUE(Driver::Until([&] { return counts.login == 100; }, 40));
  Driver::Frames(60);  // the last one's loading indicator is gone
  Driver::Tap("playButton");
  ASSERT_TRUE(Driver::Until([&] { return counts.work == 100 && counts.success > 300; }, 60));
  evening.Picture("stress");
  EXPECT_EQ(counts.error + counts.fail, 0);

  Driver::Tap("pauseButton");
  // Waits until each request has had its success, so that the count taken next can grow only if
  // somebody sends during the pause.
  ASSERT_TRUE(Driver::Until([&] { return counts.pause == 100 && counts.success == counts.request; }));
  const int before = counts.request;
  Driver::Frames(300);
  EXPECT_EQ(counts.request, before);
  Driver::Tap("pauseButton");
  EXPECT_TRUE(Driver::Until([&] { return counts.request > before; }));
  Driver::Tap("stopButton");
  EXPECT_EQ(counts.work, 0);

  Object::Any<StressTool>()->OnUserCountChanged("2");
  for (int round = 0; round < 2; ++round) {
    Driver::Tap("loginButton");
    ASSERT_TRUE(Driver::Until([&] { return counts.login == 2; }));
    Driver::Frames(60);
    Driver::Tap("playButton");
    // The first round is stopped while paused, so the second would show another label if the pause
    // had outlived it.
    EXPECT_EQ(Driver::Text("pauseButtonLabel"), "Pause") << "nothing is left of the last round's";
    Driver::Tap("pauseButton");
    Driver::Tap("stopButton");
  }
}

}
