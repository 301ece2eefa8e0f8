#include "engine/sound/tone.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

namespace M {

namespace {

template <class F> void EachPart(std::string_view text, char mark, F call) {
  while (!text.empty()) {
    const std::string_view part = text.substr(0, text.find(mark));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    if (!part.empty()) call(part);
  }
}

float Shape(ToneForm wave, float turn, uint32_t& seed) {  // turn: of the circle, 0 to 1
  switch (wave) {
    case ToneForm::sine:
      return std::sin(turn * 2 * std::numbers::pi_v<float>);
    case ToneForm::triangle:
      return 1 - 4 * std::abs(turn - 0.5f);
    case ToneForm::square:
      return turn < 0.5f ? 0.6f : -0.6f;
    case ToneForm::noise:
      break;
  }
  seed = seed * 1664525 + 1013904223;
  return static_cast<float>(seed >> 8) / (1 << 23) - 1;
}

void AddNote(std::vector<float>& to, const Tone& tone, float pitch, float start, float length) {
  const auto first = static_cast<size_t>(start * soundRate);
  const auto count = static_cast<size_t>((length + tone.release) * soundRate);
  to.resize(std::max(to.size(), first + count));
  const float climb = std::exp2(tone.slide / 12 / (length * soundRate));  // of the pitch, from sample to sample
  float turn = 0, step = pitch / soundRate;
  uint32_t seed = 1;
  for (size_t i = 0; i < count; ++i) {
    const float time = static_cast<float>(i) / soundRate;
    const float in = tone.attack > 0 ? std::min(time / tone.attack, 1.f) : 1;
    const float out = time > length ? 1 - (time - length) / tone.release : 1;
    to[first + i] += Shape(tone.wave, turn, seed) * in * out * out * tone.volume;
    turn += step, turn -= std::floor(turn);
    if (time < length) step *= climb;
  }
}

float AddTone(std::vector<float>& to, const Tone& tone) {  // its length without what rings on
  float start = 0;
  EachPart(tone.notes, ' ', [&](std::string_view word) {
    const size_t colon = word.find(':');
    float lengths = 1;
    if (colon != word.npos) std::from_chars(word.begin() + colon + 1, word.end(), lengths);
    const float length = std::max(tone.length * lengths, 0.001f);
    EachPart(word.substr(0, colon), '+', [&](std::string_view note) {
      if (const float pitch = Pitch(note); pitch > 0) AddNote(to, tone, pitch, start, length);
    });
    start += length;
  });
  to.resize(std::max(to.size(), static_cast<size_t>(start * soundRate)));  // a rest at the end counts
  return start;
}

}

float Pitch(std::string_view note) {
  constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};  // of A to G above C
  if (note.size() < 2 || note[0] < 'A' || note[0] > 'G') return 0;
  const bool sharp = note[1] == '#';
  const int octave = note.back() - '0';
  if (octave < 0 || octave > 9) return 0;
  return 440 * std::exp2(static_cast<float>(steps[note[0] - 'A'] + sharp - 9 + (octave - 4) * 12) / 12);
}

std::vector<float> Render(const List<Tone>& tones, bool round) {
  std::vector<float> samples;
  float length = 0;
  for (const Tone& tone : tones) length = std::max(length, AddTone(samples, tone));
  if (const auto end = static_cast<size_t>(length * soundRate); round && end) {
    for (size_t i = end; i < samples.size(); ++i) samples[i % end] += samples[i];
    samples.resize(end);
  }
  for (float& sample : samples) sample = std::clamp(sample, -1.f, 1.f);
  return samples;
}

}
