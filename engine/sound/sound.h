// What is heard.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Sound {
  static void Play(std::string_view name, float volume = 1);  // flat; a missing sound is silent
  static void PlayAt(std::string_view name, Vec3 place, float volume = 1);
  static void Music(std::string_view playlist);               // the one that plays already goes on
  static std::optional<float> MusicVolume(), EffectVolume();  // kept on the device; none: never set
  static void SetMusicVolume(float), SetEffectVolume(float);
  static bool muted;                 // everything, later sounds too; the volumes stay
  static List<std::string> Names();  // of all effects
};
struct Listener : Component {  // the one activated last hears; without any, the camera does
  void Activated() override;
  void Deactivated() override;
  FIELDS(Listener, Component)
};

}
