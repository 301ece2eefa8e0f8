#include "engine/sound/mixer.h"

#include <algorithm>

#include "engine/sound/tone.h"

namespace M {

void Mixer::Play(Samples samples, float left, float right) {
  if (!samples || samples->empty()) return;
  std::lock_guard guard(lock);
  if (voices.size() == most) voices.erase(voices.begin());
  voices.push_back({std::move(samples), 0, left, right});
}

void Mixer::Music(Samples samples) {
  std::lock_guard guard(lock);
  leaving = std::exchange(song, {std::move(samples)});
}

void Mixer::SetVolumes(float newEffects, float newMusic) {
  std::lock_guard guard(lock);
  effects = newEffects, music = newMusic;
}

void Mixer::Mix(float* to, int count) {
  std::fill(to, to + count * 2, 0.f);
  std::lock_guard guard(lock);
  for (Voice& voice : voices) Add(voice, to, count);
  std::erase_if(voices, [](const Voice& voice) { return voice.at >= voice.samples->size(); });
  Add(song, 1, to, count);
  Add(leaving, 0, to, count);
  for (int i = 0; i < count * 2; ++i) to[i] = std::clamp(to[i], -1.f, 1.f);
}

void Mixer::Add(Voice& voice, float* to, int count) const {
  const size_t end = std::min(voice.at + count, voice.samples->size());
  for (; voice.at < end; ++voice.at, to += 2) {
    const float sample = (*voice.samples)[voice.at] * effects;
    to[0] += sample * voice.left, to[1] += sample * voice.right;
  }
}

void Mixer::Add(Song& song, float goal, float* to, int count) const {
  constexpr float step = 1.f / soundRate;  // a second from silence to full
  if (!song.samples || song.samples->empty() || (goal == 0 && song.loud <= 0)) return;
  for (int i = 0; i < count; ++i) {
    song.loud += std::clamp(goal - song.loud, -step, step);
    const float sample = (*song.samples)[song.at] * song.loud * music;
    to[i * 2] += sample, to[i * 2 + 1] += sample;
    song.at = (song.at + 1) % song.samples->size();
  }
}

}
