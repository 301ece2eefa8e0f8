#include "engine/sound/mixer.h"

#include <algorithm>
#include <cmath>

namespace M {

void Mixer::Play(std::unique_ptr<Piece> piece, float left, float right) {
  const size_t length = piece->Length();
  std::lock_guard guard(lock);
  if (playing.size() < most) playing.push_back({std::move(piece), left, right, length});
}

void Mixer::Music(std::unique_ptr<Piece> piece) {
  std::lock_guard guard(lock);
  songs.push_back({std::move(piece)});
}

void Mixer::SetVolumes(float newEffects, float newMusic) {
  std::lock_guard guard(lock);
  effects = newEffects * newEffects;
  music = newMusic * newMusic;
}

void Mixer::Mix(float* to, size_t count) {
  std::fill(to, to + count * 2, 0.f);
  std::lock_guard guard(lock);
  for (Effect& effect : playing) Add(effect, to, count);
  std::erase_if(playing, [](const Effect& effect) { return effect.rest == 0; });
  for (Song& song : songs) Add(song, to, count);
  std::erase_if(songs, [&](const Song& song) { return &song != &songs.back() && song.loud <= 0; });
  MakeRoom(to, count);
}

void Mixer::Add(Effect& effect, float* to, size_t count) {
  played.assign(count * 2, 0);
  effect.piece->Add(played.data(), count);
  for (size_t i = 0; i < played.size(); ++i) to[i] += played[i] * (i % 2 ? effect.right : effect.left) * effects;
  effect.rest -= std::min(effect.rest, count);
}

void Mixer::Add(Song& song, float* to, size_t count) {
  constexpr float step = 1.f / soundRate;  // a second from silence to full
  if (!song.piece) return;
  played.assign(count * 2, 0);
  song.piece->Add(played.data(), count);
  const float goal = &song == &songs.back() ? 1 : 0;
  for (size_t i = 0; i < played.size(); ++i) {
    if (i % 2 == 0) song.loud += std::clamp(goal - song.loud, -step, step);
    to[i] += played[i] * song.loud * music;
  }
}

// Ten blows at once press everything down for a moment instead of crackling.
void Mixer::MakeRoom(float* to, size_t count) {
  constexpr float most = 0.95f, step = 2.f / soundRate;
  for (const float* end = to + count * 2; to < end; to += 2) {
    const float loudest = std::max(std::abs(to[0]), std::abs(to[1]));
    room = std::min({room + step, 1.f, most / std::max(loudest, most)});
    to[0] *= room;
    to[1] *= room;
  }
}

}
