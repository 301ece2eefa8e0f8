/*
 * Starts a video, expects its screen and the muted sound halfway through, and expects both gone
 * after it has succeeded.
 */
#include "engine/app/phone.h"

#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "engine/base/promise.h"
#include "engine/sound/sound.h"

using namespace M;

TEST(PhoneTest, ShowsADarkSecondForAVideo) {
  App::Begin({.window = false, .frame = 0.05f});
  auto video = Phone::It()->ShowVideo();
  // Ten frames of 0.05 seconds make half a second, so the video still runs.
  Driver::Frames(10);
  EXPECT_TRUE(Driver::Shown("Video") && Sound::muted);
  EXPECT_TRUE(Driver::Until([&] { return video.Done(); }, 1));
  EXPECT_TRUE(video.Result());
  Driver::Frames(1);
  EXPECT_FALSE(Driver::Shown("Video") || Sound::muted);
  App::End();
}
