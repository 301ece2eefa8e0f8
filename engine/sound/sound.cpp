#include "engine/sound/sound.h"

#include <SDL2/SDL.h>

#include <atomic>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/app/resources.h"
#include "engine/app/silence.h"
#include "engine/picture/draw.h"
#include "engine/sound/mixer.h"
#include "engine/sound/tape.h"
#include "engine/ui/draw.h"

namespace M {

namespace {

using Rows = Dict<std::string, List<Tone>>;
struct SoundBook : Counted {  // resources/Sound/sounds.json
  Rows effects, music;
  FIELDS(SoundBook, effects, music)
};
struct SoundSettings {
  std::optional<float> music, effects;
  FIELDS(SoundSettings, music, effects)
};
constexpr auto settingsFile = "sound.json";

constexpr double retry = 5;  // seconds until the device is asked for again

struct Studio {
  Mixer mixer;
  SDL_AudioDeviceID device = 0;
  double tried = -retry;  // in real time
  std::unique_ptr<Tape> tape;
  uint32_t played = 0;  // effects: none sounds like the last one
  std::string wished;   // music, also while there is no device
  std::string music;    // its row
  std::optional<SoundSettings> settings;
  List<Ref<Listener>> listeners;
};
Studio& TheStudio() {
  static Studio& studio = *new Studio;
  return studio;
}

SoundSettings& Settings() {
  auto& settings = TheStudio().settings;
  if (!settings) {
    settings.emplace();
    Quietly("Sound", [&] {
      if (auto text = Files::Read(Folder::Kept, settingsFile)) FromText(*settings, *text);
    });
  }
  return *settings;
}
void SetVolumes() { TheStudio().mixer.SetVolumes(Settings().effects.value_or(1), Settings().music.value_or(1)); }
void Keep(std::optional<float>& volume, float value) {
  volume = std::clamp(value, 0.f, 1.f);
  Quietly("Sound", [&] { Files::Write(Folder::Kept, settingsFile, ToText(Settings())); });
  SetVolumes();
}

// What plays waits while nobody may hear it, and neither breaks off nor begins with a crackle.
void Hear(float* to, size_t count) {
  static float loud = 0;
  const float goal = Sound::muted || App::Paused() ? 0 : 1;
  const float before = std::exchange(loud, goal);
  if (before == 0 && goal == 0) return void(std::fill(to, to + count * 2, 0.f));
  TheStudio().mixer.Mix(to, count);
  if (before == goal) return;
  for (size_t i = 0; i < count * 2; ++i)
    to[i] *= std::lerp(before, goal, static_cast<float>(i) / static_cast<float>(count * 2));
}
void FillBuffer(void*, uint8_t* bytes, int size) {
  Hear(reinterpret_cast<float*>(bytes), static_cast<size_t>(size) / (2 * sizeof(float)));
}

// Opened with the first sound, and again once it was lost. Only beside a window: a script plays faster than anybody
// could listen.
bool IsOpen() {
  Studio& studio = TheStudio();
  if (studio.tape) return true;
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return false;
  if (SDL_GetAudioDeviceStatus(studio.device) == SDL_AUDIO_PLAYING) return true;
  if (std::abs(Time::Real() - studio.tried) < retry) return false;
  studio.tried = Time::Real();
  SDL_AudioSpec wanted{};
  wanted.freq = soundRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 512;  // a hit is heard when it is seen
  wanted.callback = FillBuffer;
  {
    const Silence silence;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);  // closes what was lost
    studio.device = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 ? SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0) : 0;
  }
  if (!studio.device) {
    Log(Level::Info, std::string("[Sound] silent: ") + SDL_GetError());
    return false;
  }
  SetVolumes();
  SDL_PauseAudioDevice(studio.device, 0);
  Sound::Music(studio.wished);
  return true;
}

Ptr<SoundBook> Book() {
  auto book = Resources::Load<SoundBook>("Sound/sounds");
  return book ? book : Make<SoundBook>();
}

// A row of its own, else that of a shorter name: FOREST is heard in FOREST_GLADE, and TALK speaks for everybody.
std::string RowOf(const Rows& rows, std::string name) {
  while (!name.empty() && !rows.Find(name)) name.resize(name.find('_') == name.npos ? 0 : name.rfind('_'));
  return name;
}

void PlayBeside(std::string_view name, float loud, float side) {  // side: −1 left, 1 right
  if (loud <= 0.01f || Sound::muted || !IsOpen()) return;
  Studio& studio = TheStudio();
  const auto book = Book();
  if (const std::string row = RowOf(book->effects, std::string(name)); !row.empty())
    studio.mixer.Play(std::make_unique<Piece>(book->effects.At(row), false, ++studio.played),
                      loud * std::min(1 - side, 1.f), loud * std::min(1 + side, 1.f));
}

}

std::atomic<bool> Sound::muted = false;

void Sound::Play(std::string_view name, float volume) {
  constexpr double frame = 0.01;
  static auto& last = *new Dict<std::string, double>;
  const double now = Time::Real(), before = std::exchange(last[std::string(name)], now);
  if (before == 0 || std::abs(now - before) > frame) PlayBeside(name, volume, 0);  // a new game's time begins anew
}

void Sound::PlayAt(std::string_view name, Vec3 place, float volume) {
  constexpr float near = 8, far = 40;  // full until there; silent from there
  auto& listeners = TheStudio().listeners;
  const auto camera = Object::Any<Camera>();
  const Ref<Object> ear = !listeners.empty() ? listeners.back()->object : camera ? camera->object : Ref<Object>();
  if (!ear) return Play(name, volume);
  const Vec3 way = place - ear->Pos(), right = camera ? camera->object->Turn() * Vec3(1, 0, 0) : Vec3(1, 0, 0);
  const float loud = 1 - std::clamp((glm::length(way) - near) / (far - near), 0.f, 1.f);
  PlayBeside(name, volume * loud * loud, std::clamp(glm::dot(way, right) / far, -0.7f, 0.7f));
}

void Sound::Music(std::string_view name) {
  Studio& studio = TheStudio();
  studio.wished = name;
  if (!IsOpen()) return;
  const auto book = Book();
  const std::string row = RowOf(book->music, std::string(name));
  if (std::exchange(studio.music, row) == row) return;
  studio.mixer.Music(row.empty() ? nullptr : std::make_unique<Piece>(book->music.At(row), true));
}

std::string Sound::Playing() { return TheStudio().music; }

void Sound::WriteTo(std::string_view file) { TheStudio().tape = file.empty() ? nullptr : std::make_unique<Tape>(file); }
void Sound::Pass(float seconds) {
  if (!TheStudio().tape) return;
  static float owed = 0;
  owed += seconds * soundRate;
  std::vector<float> heard(static_cast<size_t>(owed) * 2);
  owed -= std::floor(owed);
  Hear(heard.data(), heard.size() / 2);
  TheStudio().tape->Add(heard);
}

std::optional<float> Sound::MusicVolume() { return Settings().music; }
std::optional<float> Sound::EffectVolume() { return Settings().effects; }
void Sound::SetMusicVolume(float volume) { Keep(Settings().music, volume); }
void Sound::SetEffectVolume(float volume) { Keep(Settings().effects, volume); }
List<std::string> Sound::Names() { return Book()->effects.Keys(); }

void Heard::EachFrame() {
  if (Time::Now() < due) return;
  due = every > 0 ? Time::Now() + every : std::numeric_limits<double>::infinity();
  if (object->Above<Rect>())
    Sound::Play(sound);
  else
    Sound::PlayAt(sound, object->Pos());
}
void Listener::Activated() { TheStudio().listeners.push_back(this); }
void Listener::Deactivated() { std::erase(TheStudio().listeners, Ref<Listener>(this)); }

}
