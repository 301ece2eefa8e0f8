#include "engine/sound/sound.h"

#include <gtest/gtest.h>

#include <SDL2/SDL.h>
#include <unistd.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>

#include "engine/sound/mixer.h"
#include "engine/sound/tone.h"

using namespace M;

namespace {

float Loudest(const std::vector<float>& samples) {
  float most = 0;
  for (float sample : samples) most = std::max(most, std::abs(sample));
  return most;
}
int Waves(const std::vector<float>& samples) {
  int count = 0;
  for (size_t i = 1; i < samples.size(); ++i) count += samples[i - 1] < 0 && samples[i] >= 0;
  return count;
}
Samples Flat(size_t count, float value) { return std::make_shared<std::vector<float>>(count, value); }

}

TEST(Tones, SoundAsWritten) {
  EXPECT_NEAR(Pitch("A4"), 440, 0.01);
  EXPECT_NEAR(Pitch("C4"), 261.63, 0.01);
  EXPECT_NEAR(Pitch("G#5"), 830.61, 0.01);
  EXPECT_EQ(Pitch("-"), 0);
  const auto one = Render({{.notes = "A4", .length = 1, .release = 0.5f}});
  EXPECT_EQ(one.size(), soundRate * 3 / 2u);
  EXPECT_NEAR(Waves(one), 660, 2);
  EXPECT_NEAR(Loudest(one), 0.5, 0.01);
  EXPECT_LT(std::abs(one.back()), 0.001) << "it fades without a click";
  const auto song = Render({{.notes = "A4:2 - A4", .length = 0.5f, .release = 0.1f}});
  EXPECT_EQ(song[soundRate * 5 / 4], 0) << "a rest";
  const auto round = Render({{.notes = "A4:2 - A4", .length = 0.5f, .release = 0.1f}}, true);
  EXPECT_EQ(round.size(), soundRate * 2u);
  EXPECT_GT(std::abs(round[soundRate / 1000]), std::abs(song[soundRate / 1000])) << "the end rings into the beginning";
  EXPECT_LE(Loudest(Render({{.notes = "A4+A4+A4", .volume = 1}})), 1);
}

TEST(Mixers, AddUpWhatPlays) {
  Mixer mixer;
  std::vector<float> heard(200);
  mixer.Play(Flat(50, 0.25f), 1, 0.5f);
  mixer.Play(Flat(100, 0.25f), 1, 1);
  mixer.SetVolumes(0.5f, 1);
  mixer.Mix(heard.data(), 100);
  EXPECT_FLOAT_EQ(heard[0], 0.25f);
  EXPECT_FLOAT_EQ(heard[1], 0.1875f);
  EXPECT_FLOAT_EQ(heard[199], 0.125f) << "the short one is over";
  for (int i = 0; i < 40; ++i) mixer.Play(Flat(1000, 0.1f), 1, 1);
  mixer.Mix(heard.data(), 100);
  EXPECT_FLOAT_EQ(heard[0], 0.8f) << "sixteen at once";
}

TEST(Mixers, FadeFromSongToSong) {
  Mixer mixer;
  std::vector<float> second(soundRate * 2);
  mixer.Music(Flat(1000, 0.5f));
  mixer.Mix(second.data(), soundRate);
  EXPECT_LT(second[0], 0.01);
  EXPECT_NEAR(second.back(), 0.5, 0.01) << "it goes round";
  mixer.Music(Flat(1000, -0.5f));
  mixer.Mix(second.data(), soundRate);
  EXPECT_NEAR(second[soundRate], 0, 0.01) << "half and half";
  EXPECT_NEAR(second.back(), -0.5, 0.01);
  mixer.Music({});
  mixer.Mix(second.data(), soundRate);
  EXPECT_NEAR(second.back(), 0, 0.01);
}

// The device writes to a file here: what was played is in it.
TEST(Sounds, ReachTheDevice) {
  const auto home = std::filesystem::temp_directory_path() / ("sound" + std::to_string(getpid()));
  std::filesystem::create_directories(home);
  const auto heard = (home / "heard").string();
  for (auto [name, value] : std::initializer_list<std::pair<const char*, std::string>>{{"SDL_VIDEODRIVER", "dummy"},
                                                                                       {"SDL_AUDIODRIVER", "disk"},
                                                                                       {"SDL_DISKAUDIOFILE", heard},
                                                                                       {"SDL_DISKAUDIODELAY", "10"},
                                                                                       {"HONEYTIDE_FILES", home}})
    setenv(name, value.c_str(), 1);
  ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
  EXPECT_FALSE(Sound::EffectVolume());
  Sound::SetEffectVolume(0.5f);
  EXPECT_EQ(Sound::EffectVolume(), 0.5f);
  const auto loudest = [&] {
    std::ifstream file(heard, std::ios::binary);
    const std::vector<char> bytes(std::istreambuf_iterator<char>(file), {});
    const auto* samples = reinterpret_cast<const float*>(bytes.data());
    return Loudest({samples, samples + bytes.size() / sizeof(float)});
  };
  Sound::Play("NO SUCH SOUND");
  Sound::muted = true;
  Sound::Play("BUTTON_CLICK");
  Sound::muted = false;
  std::this_thread::sleep_for(std::chrono::milliseconds(40));
  EXPECT_EQ(loudest(), 0);
  Sound::Play("TALK_BEAR");
  for (int i = 0; i < 200 && loudest() < 0.1; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
  EXPECT_GE(loudest(), 0.1);
  EXPECT_LT(loudest(), 0.25) << "at half the volume";
  SDL_Quit();
  std::filesystem::remove_all(home);
}
