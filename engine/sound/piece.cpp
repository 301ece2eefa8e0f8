#include "engine/sound/piece.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace M {

namespace {

constexpr float circle = 2 * std::numbers::pi_v<float>;

float WithinOne(float turn) { return turn - static_cast<float>(static_cast<int>(turn)); }  // quicker than std::floor

class Wave {  // one turn, made of its overtones
 public:
  Wave(std::initializer_list<float> overtones) {
    for (size_t i = 0; i < samples.size(); ++i) {
      float number = 0;
      for (const float loud : overtones)
        samples[i] += loud * std::sin(++number * circle * static_cast<float>(i) / size);
    }
  }
  float At(float turn) const {
    const float place = WithinOne(turn) * size;
    const int before = static_cast<int>(place);
    return samples[before] + (samples[before + 1] - samples[before]) * (place - static_cast<float>(before));
  }

 private:
  static constexpr int size = 1024;
  std::array<float, size + 2> samples{};
};

const Wave sine{1}, triangle{0.81f, 0, -0.09f, 0, 0.032f, 0, -0.017f}, square{0.76f, 0, 0.25f, 0, 0.15f, 0, 0.11f},
    reed{0.3f, 0.18f, 0.12f, 0.07f, 0.05f, 0.04f, 0.025f, 0.02f};

float Samples(float seconds) { return seconds * soundRate; }

}

// ---------------------------------------------------------------- a voice

Voice::Voice(const Tone& tone, uint32_t seed) : tone(tone), beats(Read(tone)), seed(seed * 2654435761u) {
  Chance();
  const float off = std::exp2(tone.stray * (Chance() * 2 - 1) / 12);
  for (Beat& beat : beats) beat.pitch *= off;
  this->tone.soft *= off;
  constexpr float soonest = 0.2f;  // a quicker one blurs
  if (tone.echo > 0) echo.resize(static_cast<size_t>(Samples(tone.length * std::ceil(soonest / tone.length))));
}

size_t Voice::Fades() const {
  constexpr float silent = 0.003f;
  size_t last = beats.length;
  for (const Beat& beat : beats)
    last = std::max(last, beat.start + beat.length + static_cast<size_t>(Samples(tone.release)));
  return echo.empty() ? last : last + echo.size() * static_cast<size_t>(std::log(silent) / std::log(tone.echo) + 1);
}

float Voice::Chance() {
  seed = seed * 1664525 + 1013904223;
  return static_cast<float>(seed >> 8) / (1 << 24);
}

void Voice::Begin(const Beat& beat) {
  notes.push_back({.wait = start + beat.start - now,
                   .length = beat.length,
                   .step = beat.pitch / soundRate,
                   .climb = std::exp2(tone.slide / 12 / static_cast<float>(beat.length)),
                   .loud = tone.volume * (1 - Chance() * 0.15f)});  // nobody strikes twice alike
}

// One that is shorter than its piece begins again by itself: a drum is one bar.
void Voice::BeginNotes(size_t until, size_t round) {
  while (next < beats.size() && start + beats[next].start < until) {
    const size_t turn = round ? (start + beats[next].start) / round : 0;
    if (tone.turns.empty() || tone.turns[turn % tone.turns.size()] != '-') Begin(beats[next]);
    if (++next == beats.size() && round) {
      next = 0;
      start += beats.length;
    }
  }
}

float Voice::Shape(Note& note) {
  note.turn = WithinOne(note.turn + note.step);
  switch (tone.wave) {
    case ToneForm::sine:
      return sine.At(note.turn);
    case ToneForm::triangle:
      return triangle.At(note.turn);
    case ToneForm::square:
      return square.At(note.turn);
    case ToneForm::noise:
      return Chance() * 2 - 1;
    case ToneForm::bell:  // a bar's overtones die away sooner than its tone
      return sine.At(note.turn) +
             note.rings * note.rings * (0.3f * sine.At(note.turn * 4) + 0.1f * sine.At(note.turn * 10));
    case ToneForm::reed:  // two that are never quite in tune
      note.beside = WithinOne(note.beside + note.step * 1.003f);
      return reed.At(note.turn) + reed.At(note.beside);
  }
  return 0;
}

void Voice::Add(Note& note) {
  const float attack = Samples(tone.attack), release = Samples(tone.release);
  const float fade = tone.decay > 0 ? std::pow(0.1f, 1 / Samples(tone.decay)) : 1;
  for (size_t i = std::exchange(note.wait, 0); i < heard.size(); ++i, ++note.time) {
    const float time = static_cast<float>(note.time), over = time - static_cast<float>(note.length);
    const float in = time < attack ? time / attack : 1, out = over > 0 ? 1 - over / release : 1;
    if (out <= 0) return void(note.loud = 0);
    heard[i] += Shape(note) * note.loud * note.rings * in * out * out;
    note.rings *= fade;
    if (over < 0) note.step *= note.climb;
  }
}

void Voice::Dull() {
  if (tone.soft <= 0) return;
  const float share = 1 - std::exp(-circle * tone.soft / soundRate);
  for (float& sample : heard) {
    first += (sample - first) * share;
    sample = second += (first - second) * share;
  }
}

void Voice::Place(float* to) {
  const float left = std::min(1 - tone.side, 1.f), right = std::min(1 + tone.side, 1.f);
  for (const float sample : heard) {
    float back = 0;
    if (!echo.empty()) {
      back = echo[echoAt];
      echo[echoAt] = (sample + back) * tone.echo;
      echoAt = (echoAt + 1) % echo.size();
    }
    *to++ += sample * left + back * right;
    *to++ += sample * right + back * left;
  }
}

void Voice::Add(float* leftAndRight, size_t count, size_t round) {
  BeginNotes(now + count, round);
  heard.assign(count, 0);
  for (Note& note : notes) Add(note);
  std::erase_if(notes, [](const Note& note) { return note.loud == 0; });
  Dull();
  Place(leftAndRight);
  now += count;
}

// ---------------------------------------------------------------- all together

Piece::Piece(const List<Tone>& tones, bool goesRound, uint32_t seed) {
  for (Tone tone : tones) {
    if (tone.parts.empty() && !voices.empty()) tone.parts = voices.back().Parts();  // the same tune, played by another
    voices.emplace_back(tone, seed++);
  }
  if (goesRound)
    for (const Voice& voice : voices) round = std::max(round, voice.Length());
}

void Piece::Add(float* leftAndRight, size_t count) {
  for (Voice& voice : voices) voice.Add(leftAndRight, count, round);
}

size_t Piece::Length() const {
  size_t last = round;
  if (!round)
    for (const Voice& voice : voices) last = std::max(last, voice.Fades());
  return last;
}

}
