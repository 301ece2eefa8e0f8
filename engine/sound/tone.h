// Sounds made from a few numbers.
#pragma once
#include "engine/base/type.h"

namespace M {

ENUM(ToneForm, sine, triangle, square, noise)
struct Tone {  // one voice of a sound
  ToneForm wave = ToneForm::sine;
  std::string notes;      // "C4 E4+G4 - A5:2": chords with +, rests with -, lengths with :
  float length = 0.1f;    // seconds of a note
  float slide = 0;        // half tones that each note climbs
  float attack = 0.005f;  // seconds until a note is loud
  float release = 0.08f;  // until it has faded; it begins with the note's end
  float volume = 0.5f;
  FIELDS(Tone, wave, notes, length, slide, attack, release, volume)
};

constexpr int soundRate = 32000;     // samples a second
float Pitch(std::string_view note);  // "A4" is 440; 0: no such note
// The voices together, between −1 and 1. Round: the end rings into the beginning, so that it can go on for ever.
std::vector<float> Render(const List<Tone>&, bool round = false);

}
