// Sounds and music written as text: resources/Sound/sounds.json.
#pragma once
#include "engine/base/type.h"

namespace M {

// Bell: struck wood or metal. Reed: strings, an organ.
ENUM(ToneForm, sine, triangle, square, noise, bell, reed)
struct Tone {  // one voice of a sound
  ToneForm wave = ToneForm::sine;
  std::string notes;                     // "C4 E4+G4 - A5:2 verse": chords with +, rests with -, lengths with :, parts
  Dict<std::string, std::string> parts;  // notes that come more than once, by name; none: those of the voice before
  std::string turns;                     // "x-x": in which rounds of a piece it plays; else in all
  float length = 0.1f;                   // seconds of a note
  float slide = 0;                       // half tones that each note climbs
  float attack = 0.005f;                 // seconds until a note is loud
  float decay = 0;                       // until a tenth is left of what was struck; 0: it stays loud
  float release = 0.08f;                 // until it has faded; it begins with the note's end
  float soft = 0;                        // Hz above which it is dull
  float side = 0;                        // −1 left, 1 right
  float echo = 0;                        // how much of it comes back, a note later, from the other side
  float stray = 0;                       // half tones by which it is off, each time another way
  float volume = 0.5f;
  FIELDS(Tone, wave, notes, parts, turns, length, slide, attack, decay, release, soft, side, echo, stray, volume)
};

constexpr int soundRate = 32000;     // samples a second
float Pitch(std::string_view note);  // "A4" is 440; 0: no such note

struct Beat {  // a note in its voice, in samples
  size_t start = 0, length = 0;
  float pitch = 0;
};
struct Beats : std::vector<Beat> {
  size_t length = 0;  // with the rests at its end
};
Beats Read(const Tone&);

}
