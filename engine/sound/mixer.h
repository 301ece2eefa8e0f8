// Adds up what is heard, left and right in turn. It knows neither the device nor the game, and runs on the device's
// thread.
#pragma once
#include <mutex>

#include "engine/sound/piece.h"

namespace M {

class Mixer {
 public:
  void Play(std::unique_ptr<Piece>, float left, float right);
  void Music(std::unique_ptr<Piece>);           // fades over from what plays; none: to silence
  void SetVolumes(float effects, float music);  // from 0 to 1, as one hears them
  void Mix(float* to, size_t count);

 private:
  struct Effect {
    std::unique_ptr<Piece> piece;
    float left = 0, right = 0;
    size_t rest = 0;  // samples until it has faded
  };
  struct Song {
    std::unique_ptr<Piece> piece;
    float loud = 0;  // on its way to 1, or to 0 when it leaves
  };
  static constexpr size_t most = 32;  // one more isn't missed; one that broke off would be
  void Add(Effect&, float* to, size_t count);
  void Add(Song&, float* to, size_t count), MakeRoom(float* to, size_t count);

  std::mutex lock;
  std::vector<Effect> playing;
  std::vector<Song> songs;  // the last one stays
  std::vector<float> played;
  float effects = 1, music = 1;
  float room = 1;  // for what is too loud together
};

}
