#include "engine/sound/sound.h"

#include <SDL2/SDL.h>

#include <atomic>
#include <thread>

#include "engine/app/files.h"
#include "engine/app/frame.h"
#include "engine/app/silence.h"
#include "engine/base/task.h"
#include "engine/picture/draw.h"
#include "engine/sound/mixer.h"
#include "engine/sound/tone.h"

namespace M {

namespace {

struct SoundBook : Counted {  // resources/Sound/sounds.json
  Dict<std::string, List<Tone>> effects, music;
  FIELDS(SoundBook, effects, music)
};
struct SoundSettings {
  std::optional<float> music, effects;
  FIELDS(SoundSettings, music, effects)
};
constexpr auto settingsFile = "sound.json";

struct Studio {
  Mixer mixer;
  SDL_AudioDeviceID device = 0;
  bool tried = false;
  std::map<std::string, Samples, std::less<>> effects;
  std::string playlist;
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
void Keep(std::optional<float>& volume, float value) {
  volume = std::clamp(value, 0.f, 1.f);
  Quietly("Sound", [&] { Files::Write(Folder::Kept, settingsFile, ToText(Settings())); });
  TheStudio().mixer.SetVolumes(Settings().effects.value_or(1), Settings().music.value_or(1));
}

void FillBuffer(void* muted, uint8_t* bytes, int size) {
  if (std::atomic_ref(*static_cast<bool*>(muted)).load(std::memory_order_relaxed))
    std::fill(bytes, bytes + size, uint8_t{0});  // what plays waits
  else
    TheStudio().mixer.Mix(reinterpret_cast<float*>(bytes), size / static_cast<int>(2 * sizeof(float)));
}

// Opened with the first sound, and only beside a window: a script plays faster than anybody could listen.
bool IsOpen() {
  Studio& studio = TheStudio();
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return false;
  if (std::exchange(studio.tried, true)) return studio.device;
  SDL_AudioSpec wanted{};
  wanted.freq = soundRate, wanted.format = AUDIO_F32SYS, wanted.channels = 2, wanted.samples = 1024;
  wanted.callback = FillBuffer, wanted.userdata = &Sound::muted;
  {
    const Silence silence;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) studio.device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  }
  if (!studio.device) return Log(Level::Info, std::string("[Sound] silent: ") + SDL_GetError()), false;
  studio.mixer.SetVolumes(Settings().effects.value_or(1), Settings().music.value_or(1));
  SDL_PauseAudioDevice(studio.device, 0);
  return true;
}

Ptr<SoundBook> Book() {
  auto book = Resources::Load<SoundBook>("Sound/sounds");
  return book ? book : Make<SoundBook>();
}

// A row of its own, else that of the longest beginning: "TALK_" speaks for everybody.
const List<Tone>* RowOf(const Dict<std::string, List<Tone>>& rows, std::string_view name) {
  if (auto* own = rows.Find(std::string(name))) return own;
  const List<Tone>* best = nullptr;
  size_t longest = 0;
  for (auto& [key, tones] : rows)
    if (key.ends_with('_') && key.size() > longest && name.starts_with(key)) best = &tones, longest = key.size();
  return best;
}

Samples ReadFile(std::string_view name) {
  auto file = Resources::Text("Sound/" + std::string(name) + ".wav");
  if (!file) return {};
  SDL_AudioSpec spec;
  uint8_t* bytes = nullptr;
  uint32_t size = 0;
  if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(file->data(), static_cast<int>(file->size())), 1, &spec, &bytes, &size))
    throw Error(std::string(name) + ".wav: " + SDL_GetError());
  std::unique_ptr<uint8_t, decltype(&SDL_FreeWAV)> held(bytes, SDL_FreeWAV);
  SDL_AudioCVT convert;
  if (SDL_BuildAudioCVT(&convert, spec.format, spec.channels, spec.freq, AUDIO_F32SYS, 1, soundRate) < 0)
    throw Error(std::string(name) + ".wav: " + SDL_GetError());
  std::vector<uint8_t> room(static_cast<size_t>(size) * std::max(convert.len_mult, 1));
  std::copy(bytes, bytes + size, room.begin());
  convert.buf = room.data(), convert.len = static_cast<int>(size), convert.len_cvt = convert.len;
  if (convert.needed) SDL_ConvertAudio(&convert);
  auto* first = reinterpret_cast<const float*>(room.data());
  return std::make_shared<std::vector<float>>(first, first + convert.len_cvt / sizeof(float));
}

Samples EffectNamed(std::string_view name) {
  auto& known = TheStudio().effects;
  if (auto found = known.find(name); found != known.end()) return found->second;
  Samples samples;
  Quietly("Sound", [&] {
    samples = ReadFile(name);
    if (samples) return;
    const auto book = Book();
    if (auto* row = RowOf(book->effects, name)) samples = std::make_shared<std::vector<float>>(Render(*row));
  });
  return known[std::string(name)] = samples;
}

void PlayBeside(std::string_view name, float loud, float side) {  // side: −1 left, 1 right
  if (loud > 0.01f && !Sound::muted && IsOpen())
    TheStudio().mixer.Play(EffectNamed(name), loud * std::min(1 - side, 1.f), loud * std::min(1 + side, 1.f));
}

}

bool Sound::muted = false;

void Sound::Play(std::string_view name, float volume) { PlayBeside(name, volume, 0); }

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

// A piece takes a moment to be worked out: meanwhile the old one goes on.
void Sound::Music(std::string_view playlist) {
  Studio& studio = TheStudio();
  if (studio.playlist == playlist || !IsOpen()) return;
  studio.playlist = playlist;
  Samples file;
  Quietly("Sound", [&] { file = ReadFile(playlist); });
  const auto book = Book();
  const List<Tone>* row = RowOf(book->music, playlist);
  if (file || !row) return studio.mixer.Music(file);
  std::thread([row = *row, name = studio.playlist] {
    Post([samples = std::make_shared<const std::vector<float>>(Render(row, true)), name] {
      if (TheStudio().playlist == name) TheStudio().mixer.Music(samples);
    });
  }).detach();
}

std::optional<float> Sound::MusicVolume() { return Settings().music; }
std::optional<float> Sound::EffectVolume() { return Settings().effects; }
void Sound::SetMusicVolume(float volume) { Keep(Settings().music, volume); }
void Sound::SetEffectVolume(float volume) { Keep(Settings().effects, volume); }
List<std::string> Sound::Names() { return Book()->effects.Keys(); }

void Listener::Activated() { TheStudio().listeners.push_back(this); }
void Listener::Deactivated() { std::erase(TheStudio().listeners, Ref<Listener>(this)); }

}
