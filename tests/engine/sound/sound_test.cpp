/*
 * Renders sound into buffers and files and measures what is there: the highest sample, the upward
 * crossings through zero, the moment at which something is heard. The tests climb from a single
 * piece through the mixer to the whole sound system, which they hear through files that SDL's disk
 * driver or the program itself writes. The last two change state that belongs to the process, such
 * as the environment, the device's input and the running app, so the order of their steps matters.
 */
#include "engine/sound/sound.h"

#include <gtest/gtest.h>

#include <SDL2/SDL.h>
#include <unistd.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <sstream>
#include <thread>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "engine/app/frame.h"
#include "engine/app/resources.h"
#include "engine/sound/mixer.h"

using namespace M;

namespace {

// Starts from 0, so an empty list counts as silence. The tests that read a file rely on this while
// nothing is in it yet.
float Loudest(const std::vector<float>& samples) {
  float most = 0;
  for (float sample : samples) most = std::max(most, std::abs(sample));
  return most;
}
// Add gets a hundred frames at a time, two floats for each, so a piece has to go on in one call
// exactly where it stopped in the last. The buffer starts as zeros, and the piece comes by value,
// which lets a const one be played.
std::vector<float> Play(Piece piece, float seconds) {  // what the left ear hears
  const auto count = static_cast<size_t>(seconds * soundRate);
  std::vector<float> both(count * 2), left;
  for (size_t at = 0; at < count; at += 100) piece.Add(both.data() + at * 2, 100);
  for (size_t i = 0; i < count; ++i) left.push_back(both[i * 2]);
  return left;
}
// The two iterators in braces build a vector of just that stretch. Both seconds must lie within
// the samples.
float Loudest(const std::vector<float>& samples, float from, float to) {  // between these seconds
  const auto sample = [&](float second) { return samples.begin() + std::lround(second * soundRate); };
  return Loudest({sample(from), sample(to)});
}
// Counts the steps from below zero to zero or above, one for each full swing: a second of A4 gives
// about 440.
int Waves(const std::vector<float>& samples) {
  int count = 0;
  for (size_t i = 1; i < samples.size(); ++i) count += samples[i - 1] < 0 && samples[i] >= 0;
  return count;
}
std::unique_ptr<Piece> Beep(float seconds) {
  return std::make_unique<Piece>(List<Tone>{{.notes = "A4", .length = seconds, .release = 0.001f, .volume = 0.2f}});
}

}

TEST(Tones, SoundAsWritten) {
  EXPECT_NEAR(Pitch("A4"), 440, 0.01);
  EXPECT_NEAR(Pitch("C4"), 261.63, 0.01);
  EXPECT_NEAR(Pitch("G#5"), 830.61, 0.01);
  EXPECT_EQ(Pitch("-"), 0);
  const Piece one({{.notes = "A4", .length = 1, .release = 0.5f}});
  // A second of the note and half a second of release after it: one and a half times the sample
  // rate.
  EXPECT_EQ(one.Length(), soundRate * 3 / 2u);
  const auto heard = Play(one, 1.6f);
  // The pitch has to hold while the note fades: 440 swings for 1.5 seconds are 660.
  EXPECT_NEAR(Waves(heard), 660, 2);
  EXPECT_NEAR(Loudest(heard), 0.5, 0.08);
  EXPECT_LT(Loudest(heard, 1.49f, 1.6f), 0.001) << "it fades without a click";
  // A step lasts 0.1 seconds and the bar line takes no time. The verse sounds from 0 to 0.2 and
  // from 0.3 to 0.4, the rest between the verses ends at 0.5, and the second verse repeats the
  // pattern from there.
  const auto song = Play(Piece({{.notes = "verse | - verse", .parts = {{"verse", "A4:2 - A4"}}, .length = 0.1f}}), 1);
  for (const auto [from, to] : {std::pair{0.f, 0.2f}, {0.3f, 0.4f}, {0.5f, 0.7f}, {0.8f, 0.9f}})
    EXPECT_GT(Loudest(song, from, to), 0.4) << from;
  // Looks at the end of the rest, which begins at 0.4, so that the release of the note before has
  // run out.
  EXPECT_EQ(Loudest(song, 0.481f, 0.5f), 0) << "a rest";
}

TEST(Pieces, GoRound) {
  // Four steps of sound and four of rest make a round of 0.8 seconds. At a volume of 0.1 the tune
  // stays below the limit of 0.11, so whatever is louder must be the drum.
  const Tone tune{.notes = "A4:4 -:4", .length = 0.1f, .volume = 0.1f};
  // Its bar is two steps long and is repeated to fill the round. The turns say in which rounds it
  // plays: not in the first, but in the second, at 0.8, 1.0, 1.2 and 1.4 seconds.
  const Tone drum{.notes = "A4 -", .turns = "-x", .length = 0.1f, .release = 0.01f};
  const auto heard = Play(Piece({tune, drum}, true), 2.4f);
  EXPECT_LT(Loudest(heard, 0, 0.8f), 0.11) << "the drum waits for the second round";
  for (const float beat : {0.8f, 1.f, 1.2f, 1.4f}) {
    EXPECT_GT(Loudest(heard, beat, beat + 0.1f), 0.4) << "one bar of it is enough: " << beat;
    EXPECT_LT(Loudest(heard, beat + 0.12f, beat + 0.2f), 0.11) << beat;
  }
  // The third round begins at 1.6 and takes the turns from their beginning, so the drum is silent
  // again. The 0.02 seconds leave room for its release.
  EXPECT_LT(Loudest(heard, 1.62f, 2.4f), 0.11);
}

TEST(Pieces, SoundSoftStruckAndFromAWall) {
  // A7 is 3520 Hz, far above the 400 given here, so hardly a tenth of the usual loudness of 0.5
  // may be left.
  const auto dull = Play(Piece({{.notes = "A7", .length = 1, .soft = 400}}), 1);
  EXPECT_LT(Loudest(dull, 0.5f, 1), 0.05);
  const auto struck = Play(Piece({{.wave = ToneForm::bell, .notes = "A4", .length = 1, .decay = 0.5f}}), 1);
  EXPECT_NEAR(Loudest(struck, 0.5f, 0.52f), 0.05, 0.01) << "a tenth is left";
  // Play hears the left ear, where a note at side 1 is not heard at all. What arrives there after
  // 0.2 seconds, when the note has ended, can be nothing but the echo.
  const auto echo = Play(Piece({{.notes = "A4", .length = 0.2f, .side = 1, .echo = 0.5f}}), 0.7f);
  EXPECT_EQ(Loudest(echo, 0, 0.2f), 0) << "it sounds at the right";
  EXPECT_GT(Loudest(echo, 0.2f, 0.4f), 0.2) << "and comes back from the left";
}

TEST(Mixers, AddUpWhatPlays) {
  Mixer mixer;
  std::vector<float> both(soundRate / 5);  // a tenth of a second
  // Takes the next tenth of a second from the mixer and gives the peaks of left and right. The
  // buffer isn't emptied in between, so Mix has to overwrite what an earlier call left there.
  const auto loudest = [&] {
    mixer.Mix(both.data(), both.size() / 2);
    std::pair<float, float> most;
    for (size_t i = 0; i < both.size(); i += 2)
      most = {std::max(most.first, both[i]), std::max(most.second, both[i + 1])};
    return most;
  };
  mixer.Play(Beep(0.09f), 1, 0.5f);
  const auto [one, half] = loudest();
  EXPECT_NEAR(one, 0.18, 0.02);
  EXPECT_NEAR(half, one / 2, 0.001);
  // The first beep has ended by now. These two start on the same sample and swing together, so
  // their peaks add up to exactly twice one beep.
  mixer.Play(Beep(0.09f), 1, 1);
  mixer.Play(Beep(0.3f), 1, 1);
  EXPECT_NEAR(loudest().first, one * 2, 0.001);
  // Loudness goes with the square of the volume: 0.5 gives 0.25, which is a quarter of the one
  // long beep that still plays.
  mixer.SetVolumes(0.5f, 1);
  EXPECT_NEAR(loudest().first, one / 4, 0.001) << "the short one is over; half as loud to the ear";
  // Even at a quarter, a hundred beeps of about 0.18 would add up to 4.5, far more than the 1 a
  // sample may reach.
  for (int i = 0; i < 100; ++i) mixer.Play(Beep(1), 1, 1);
  EXPECT_NEAR(loudest().first, 0.95, 0.01) << "as much as the device can";
}

TEST(Mixers, FadeFromSongToSong) {
  const auto song = [](float side) {
    return std::make_unique<Piece>(List<Tone>{{.notes = "A4", .length = 1, .release = 0, .side = side}}, true);
  };
  Mixer mixer;
  std::vector<float> second(soundRate * 2);
  // Counts in floats, not in frames, and must start at an even place, or left and right would be
  // exchanged.
  const auto sides = [&](size_t from, size_t to) {
    float left = 0, right = 0;
    for (size_t i = from; i < to; i += 2) {
      left = std::max(left, second[i]);
      right = std::max(right, second[i + 1]);
    }
    return std::pair(left, right);
  };
  const size_t end = second.size(), late = end - 400;
  mixer.Music(song(-1));
  mixer.Mix(second.data(), soundRate);
  EXPECT_LT(sides(0, 400).first, 0.01);
  const float full = sides(late, end).first;
  EXPECT_GT(full, 0.4);
  // In the middle of the second both songs stand at about half, and at its end the old one has
  // gone. One song is at the far left and the other at the far right, so each can be measured
  // alone.
  mixer.Music(song(1));
  mixer.Mix(second.data(), soundRate);
  EXPECT_NEAR(sides(end / 2, end / 2 + 400).first, full / 2, 0.05);
  EXPECT_NEAR(sides(end / 2, end / 2 + 400).second, full / 2, 0.05);
  EXPECT_LT(sides(late, end).first, 0.01);
  EXPECT_GT(sides(late, end).second, 0.4);
  mixer.Music(nullptr);
  mixer.Mix(second.data(), soundRate);
  EXPECT_LT(sides(late, end).second, 0.01);
}

struct Scores : Counted {
  Dict<std::string, List<Tone>> effects, music;
  FIELDS(Scores, effects, music)
};

// A wrong letter would only be a rest, and a bar too much would part the voices for good.
TEST(Scores, AreWrittenWithoutSlips) {
  const auto scores = Resources::Load<Scores>("Sound/sounds");
  ASSERT_TRUE(scores);
  for (auto* rows : {&scores->effects, &scores->music})
    for (auto& [name, tones] : *rows) {
      const Dict<std::string, std::string>* parts = nullptr;
      std::set<size_t> lengths;
      for (const Tone& tone : tones) {
        // A voice without parts of its own uses those of the last voice that had some. The first
        // voice sets the pointer in any case, so it isn't null further down.
        if (!parts || !tone.parts.empty()) parts = &tone.parts;
        // The notes within the parts are appended, so they are checked too, and a word that names
        // a part can be skipped below.
        std::string all = tone.notes;
        for (auto& [part, notes] : tone.parts) all += " " + notes;
        std::istringstream words(all);
        for (std::string word; words >> word;) {
          if (parts->Find(word)) continue;
          // "C4+E4:2" loses its length and is then read as C4 and E4. A word without a colon stays
          // whole.
          std::istringstream chord(word.substr(0, word.find(':')));
          for (std::string note; std::getline(chord, note, '+');)
            EXPECT_TRUE(Pitch(note) > 0 || note == "-" || note == "|") << name << ": " << word;
        }
        // Voices without parts of their own aren't compared. The set may therefore be empty, which
        // is why one length is the most and not the rule.
        if (!tone.parts.empty()) lengths.insert(Read(tone).length);
      }
      EXPECT_LE(lengths.size(), 1u) << name << ": its voices don't end together";
    }
}

// The device writes to a file here: what was played is in it.
TEST(Sounds, ReachTheDevice) {
  // The process id keeps tests that run side by side out of each other's files.
  const auto home = std::filesystem::temp_directory_path() / ("sound" + std::to_string(getpid()));
  std::filesystem::create_directories(home);
  const auto heard = (home / "heard").string();
  for (auto [name, value] : std::initializer_list<std::pair<const char*, std::string>>{{"SDL_VIDEODRIVER", "dummy"},
                                                                                       {"SDL_AUDIODRIVER", "disk"},
                                                                                       {"SDL_DISKAUDIOFILE", heard},
                                                                                       {"SDL_DISKAUDIODELAY", "10"},
                                                                                       {"HONEYTIDE_FILES", home}})
    setenv(name, value.c_str(), 1);
  // The environment has to be set before this, because SDL chooses its drivers by it.
  ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
  EXPECT_FALSE(Sound::EffectVolume());
  Sound::SetEffectVolume(0.5f);
  EXPECT_EQ(Sound::EffectVolume(), 0.5f);
  // Reads the whole file anew as raw floats. The device may be in the middle of a write, so the
  // division drops a float that isn't complete.
  const auto loudest = [&] {
    std::ifstream file(heard, std::ios::binary);
    const std::vector<char> bytes(std::istreambuf_iterator<char>(file), {});
    const auto* samples = reinterpret_cast<const float*>(bytes.data());
    return Loudest({samples, samples + bytes.size() / sizeof(float)});
  };
  Sound::Play("NO SUCH SOUND");
  // A sound asked for while muted is dropped, not put off: it must not be heard after muted is
  // false again.
  Sound::muted = true;
  Sound::Play("BUTTON_CLICK");
  Sound::muted = false;
  std::this_thread::sleep_for(std::chrono::milliseconds(40));
  EXPECT_EQ(loudest(), 0);
  Sound::Play("TALK_BEAR");
  // The device writes at its own pace, so this looks every 5 milliseconds and gives up after about
  // 20 seconds.
  for (int i = 0; i < 4000 && loudest() < 0.02; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
  EXPECT_GE(loudest(), 0.02);
  EXPECT_LT(loudest(), 0.1) << "at half the volume";
  // Ends the device before the folder it writes to is removed.
  SDL_Quit();
  std::filesystem::remove_all(home);
}

TEST(Sounds, AreWrittenDownForScripts) {
  const auto file = std::filesystem::temp_directory_path() / ("heard" + std::to_string(getpid()));
  App::Begin({.window = false, .frame = 1 / 60.f});
  Sound::WriteTo(file.string());
  // How many bytes loudest() has already judged. Each call moves it to the end of the file, so
  // every check hears just what was written since the one before.
  size_t known = 0;
  const auto loudest = [&] {  // of what is new
    std::ifstream in(file, std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(in), {});
    std::vector<float> samples;
    // Skips the header of 44 bytes, then joins two bytes, the low one first, into a signed sample:
    // 0x00 and 0xC0 make -16384, which is -0.5.
    for (size_t at = std::max(known, size_t{44}); at < bytes.size(); at += 2)
      samples.push_back(static_cast<float>(static_cast<int16_t>(uint8_t(bytes[at]) | bytes[at + 1] << 8)) / 32768);
    known = bytes.size();
    return Loudest(samples);
  };
  Sound::Music("INTRO");
  Driver::Frames(120);
  EXPECT_GT(loudest(), 0.1);
  // 120 frames at a sixtieth are two seconds, and a moment of sound takes four bytes: two ears
  // with 16 bits each.
  EXPECT_NEAR(static_cast<double>(known), 44 + 2 * soundRate * 4, 8) << "two seconds";
  TheDeviceInput().away = true;
  App::Step();
  Sound::Pass(0.1f);
  EXPECT_GT(loudest(), 0) << "it fades";
  // The whole of this second must be silent, so the fade has to be over within the tenth before
  // it.
  Sound::Pass(1);
  EXPECT_EQ(loudest(), 0) << "nothing plays on in a pocket";
  TheDeviceInput().away = false;
  App::Step();
  Sound::Pass(1);
  EXPECT_GT(loudest(), 0.1);

  Sound::Music("");
  Driver::Frames(120);
  // The result isn't needed. The call moves known past the end of the music, so the next check
  // hears nothing but DONE.
  loudest();
  const auto play = [&](int times) {
    while (times-- > 0) Sound::Play("DONE");
    Driver::Frames(60);
    return loudest();
  };
  const float one = play(1);
  EXPECT_GT(one, 0.02);
  // Ten calls before the same frame must sound as loud as one, not ten times as loud.
  EXPECT_NEAR(play(10), one, 0.01) << "ten pieces come off the anvil at once";
  App::End();
  App::Begin({.window = false, .frame = 1 / 60.f});  // a new game, whose time begins anew
  // known still counts from the first game, so the second has to write on behind it in the same
  // file.
  EXPECT_GT(play(1), 0.02);
  App::End();
  std::filesystem::remove(file);
}
