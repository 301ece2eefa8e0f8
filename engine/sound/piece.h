// A sound or a piece of music, worked out while it is heard: a long one takes no room, and nobody waits for it.
#pragma once
#include "engine/sound/tone.h"

namespace M {

class Voice {
 public:
  Voice(const Tone&, uint32_t seed);
  void Add(float* leftAndRight, size_t count, size_t round);  // round: samples of its piece's; 0: it plays once
  const Dict<std::string, std::string>& Parts() const { return tone.parts; }
  size_t Length() const { return beats.length; }
  size_t Fades() const;  // when nothing is left of it

 private:
  struct Note {
    size_t wait = 0, time = 0, length = 0;            // in samples
    float step = 0, climb = 1, turn = 0, beside = 0;  // of the circle, 0 to 1
    float loud = 1, rings = 1;                        // how much is left of what was struck
  };
  float Chance();  // 0 to 1
  void Begin(const Beat&), BeginNotes(size_t until, size_t round);
  void Add(Note&);
  float Shape(Note&);
  void Dull(), Place(float* to);

  Tone tone;
  Beats beats;
  size_t next = 0, start = 0, now = 0;  // the beat that comes next, and when its first one came
  uint32_t seed;
  std::vector<Note> notes;  // that sound
  std::vector<float> heard, echo;
  size_t echoAt = 0;
  float first = 0, second = 0;  // what has been dulled once and twice
};

class Piece {
 public:
  explicit Piece(const List<Tone>&, bool goesRound = false, uint32_t seed = 1);
  void Add(float* leftAndRight, size_t count);
  size_t Length() const;  // of a round, or until all has faded

 private:
  std::vector<Voice> voices;
  size_t round = 0;
};

}
