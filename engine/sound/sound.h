// What is heard.
#pragma once
#include <atomic>

#include "engine/app/object.h"

namespace M {

struct Sound {
  // A name without a row sounds like the beginning of it that has one: FOOT_STEP_CAVE like FOOT_STEP. None: silence.
  static void Play(std::string_view name, float volume = 1);  // flat; several of a kind in a frame sound like one
  static void PlayAt(std::string_view name, Vec3 place, float volume = 1);
  static void Music(std::string_view name);                   // what plays already goes on
  static std::string Playing();                               // the music's row; empty: silence
  static std::optional<float> MusicVolume(), EffectVolume();  // kept on the device; none: never set
  static void SetMusicVolume(float), SetEffectVolume(float);
  static std::atomic<bool> muted;    // everything, later sounds too; the volumes stay
  static List<std::string> Names();  // of all effects
  // For scripts, which play faster than anybody could listen: what is heard from now on, in the game's time; "" ends
  // it.
  static void WriteTo(std::string_view wavFile), Pass(float seconds);
};
struct Heard : Component {  // in a template: sounds whenever it appears; in the world, from where it stands
  std::string sound;
  float every = 0;  // seconds until it sounds again; 0: once
  void Activated() override { due = 0; }
  void EachFrame() override;
  FIELDS(Heard, Component, sound, every)

 private:
  double due = 0;
};
struct Listener : Component {  // the one activated last hears; without any, the camera does
  void Activated() override;
  void Deactivated() override;
  FIELDS(Listener, Component)
};

}
