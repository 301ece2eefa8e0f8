/*
 * Kills the client at random moments while a script flips two settings again and again, and checks
 * after each kill that the device still remembers the same guest and holds no unreadable file. A
 * first run signs the guest in, a second one plays the whole script and is timed, and the moments
 * are drawn from that length. All runs share the device folder of one Evening, so each starts with
 * what the one before left there.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>
#include <chrono>
#include <fstream>
#include <iterator>
#include <random>

#include "tests/play/evening.h"

namespace {

using namespace M;

constexpr const char* signIn =
    "until bt_login\nframes 30\ntap bt_login\nuntil bt_guest\nframes 30\ntap bt_guest\nuntil bt_start\nframes 30\n"
    "tap bt_start\nuntil ConfirmConditionPopup/bt_ok\nframes 30\ntap ConfirmConditionPopup/bt_ok\n"
    "until GameMenuUI/bt_menu 40";
constexpr const char* evening =  // of somebody who can't decide about the settings
    "until bt_start\nframes 30\ntap bt_start\nuntil GameMenuUI/bt_menu 40\nframes 120\ntap GameMenuUI/bt_menu\n"
    "until MenuPopup\nframes 30\ntap MenuPopup/settings\nuntil SettingGameUI\nframes 40\n";
// Repeated 50 times this adds 100 taps and 200 frames of waiting to the evening.
constexpr const char* change = "tap tf_resolution\nframes 2\ntap tf_frame\nframes 2\n";

struct NothingLost : testing::Test {
  int Play(const std::string& script, double most = 60) { return client.PlayElsewhere(script, most); }
  std::string Guest() const {  // as the device remembers it
    std::ifstream file(client.folder / "device/secrets");
    const std::string text(std::istreambuf_iterator<char>(file), {});
    const auto secrets = boost::json::parse(text);
    // The entry is a string that holds JSON itself, so it is parsed a second time to reach the id.
    return std::string(boost::json::parse(secrets.at("signedIn").as_string()).at("id").as_string());
  }
  bool IsWhole() const {  // whatever can't be read is put aside under such a name
    for (auto& file : std::filesystem::recursive_directory_iterator(client.folder / "device"))
      if (file.path().extension() == ".bad") return false;
    return true;
  }
  Evening client;
};

// KILLS says how often, and at other moments each time; KILLS_SEED repeats what went wrong.
TEST_F(NothingLost, WhereverTheClientIsKilled) {
  const char *asked = std::getenv("KILLS"), *chosen = std::getenv("KILLS_SEED");
  // A chosen seed goes first. With KILLS alone the seed is drawn anew, and with neither it is 1,
  // so a plain run repeats its draws.
  const auto seed = chosen ? std::stoul(chosen) : asked ? std::random_device()() : 1;
  std::printf("KILLS_SEED=%lu\n", static_cast<unsigned long>(seed));
  std::mt19937 luck(static_cast<uint32_t>(seed));

  ASSERT_EQ(Play(signIn), 0);
  const std::string guest = Guest();
  std::string whole = evening;
  for (int i = 0; i < 50; ++i) whole += change;
  const auto start = std::chrono::steady_clock::now();
  ASSERT_EQ(Play(whole), 0);
  const std::chrono::duration<double> length = std::chrono::steady_clock::now() - start;

  for (int left = asked ? std::atoi(asked) : 8; left > 0; --left) {
    // The draw spans the measured run: if that took 20 s, a draw of a quarter kills after 5 s.
    const double moment = std::uniform_real_distribution<>(0, length.count())(luck);
    SCOPED_TRACE("killed after " + std::to_string(moment) + " s");
    Play(whole, moment);
    // The killed run's own result tells nothing. What counts is that a fresh start gets as far as
    // its first button on what was left.
    ASSERT_EQ(Play("until bt_start"), 0);
    ASSERT_EQ(Guest(), guest);
    ASSERT_TRUE(IsWhole());
  }
}

}
