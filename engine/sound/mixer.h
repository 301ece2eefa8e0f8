// Adds up what is heard. It knows neither the device nor the game, and runs on the device's thread.
#pragma once
#include <mutex>

#include "engine/base/value.h"

namespace M {

using Samples = std::shared_ptr<const std::vector<float>>;

class Mixer {
 public:
  void Play(Samples, float left, float right);
  void Music(Samples);  // fades over from what plays; none: to silence
  void SetVolumes(float effects, float music);
  void Mix(float* leftAndRight, int count);

 private:
  struct Voice {
    Samples samples;
    size_t at = 0;
    float left = 0, right = 0;
  };
  struct Song {
    Samples samples;
    size_t at = 0;
    float loud = 0;  // on its way to 1, or to 0 when it leaves
  };
  static constexpr size_t most = 16;
  void Add(Voice&, float* to, int count) const;
  void Add(Song&, float goal, float* to, int count) const;

  std::mutex lock;
  std::vector<Voice> voices;  // the oldest first
  Song song, leaving;
  float effects = 1, music = 1;
};

}
