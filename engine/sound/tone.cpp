#include "engine/sound/tone.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace M {

namespace {

template <class F> void EachPart(std::string_view text, char mark, F call) {
  while (!text.empty()) {
    const std::string_view part = text.substr(0, text.find(mark));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    if (!part.empty()) call(part);
  }
}

void AddWord(Beats& to, std::string_view word, float noteLength) {
  const size_t colon = word.find(':');
  float lengths = 1;
  if (colon != word.npos) std::from_chars(word.begin() + colon + 1, word.end(), lengths);
  const auto length = static_cast<size_t>(std::lround(std::max(noteLength * lengths, 0.001f) * soundRate));
  EachPart(word.substr(0, colon), '+', [&](std::string_view note) {
    if (const float pitch = Pitch(note); pitch > 0) to.push_back({to.length, length, pitch});
  });
  to.length += length;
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

Beats Read(const Tone& tone) {
  Beats beats;
  const auto add = [&](std::string_view word) {
    if (word != "|") AddWord(beats, word, tone.length);  // bars are for the eye
  };
  EachPart(tone.notes, ' ', [&](std::string_view word) {
    if (auto* part = tone.parts.Find(std::string(word)))
      EachPart(*part, ' ', add);
    else
      add(word);
  });
  return beats;
}

}
