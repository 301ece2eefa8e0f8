/*
 * Stands between SDL and the game: turns events of the window, mouse, fingers, keyboard and input
 * method into the DeviceInput of a frame, and answers questions about screen, language and
 * clipboard. ReadDevice drains SDL's queue through ReadEvent, whose helpers fill TheDeviceInput
 * and keep in System what must outlast a frame. OpenDevice has to come first, since it resets
 * System and reads the locale. Without a window no events are polled, and the input is left for
 * the driver to fill.
 */
#include <SDL2/SDL.h>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/app/silence.h"

namespace M {

namespace {

// Stand in the finger list beside SDL's own finger ids, so the mouse gets a pointer id in the same
// way as a finger.
constexpr int64_t mouse = -1, nobody = -2;

struct System {
  bool window = false;
  Vec2 screen{750, 1334};
  int frameRate = 60;
  uint64_t nextFrame = 0;  // in the counter's ticks
  // The index is the pointer id. A lifted finger's slot is overwritten with nobody and not erased,
  // or the ids of the fingers still down would shift.
  List<int64_t> fingers;   // who holds each pointer id
  std::string language, region, clipboard;
  std::string composing;  // by an input method, until it settles
  struct {                // what it composed around this frame's first key, and how much had been typed before that
    std::string text;
    size_t place = 0;
  } ended;
};
// The object is never destroyed, so code that runs while the program exits can still use it.
System& TheSystem() {
  static System& system = *new System;
  return system;
}

// "ko_KR.UTF-8": the language and the region.
std::pair<std::string, std::string> ReadLocale() {
  // The first variable that is set and not empty wins, so LC_ALL overrides the other two.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    std::string text = App::Setting(name).value_or("");
    text = text.substr(0, text.find_first_of(".@"));
    if (text.empty()) continue;
    if (text == "C" || text == "POSIX") return {"en", "US"};
    size_t bar = text.find('_');
    // A language alone, such as "de", leaves the region empty.
    return {text.substr(0, bar), bar == text.npos ? "" : text.substr(bar + 1)};
  }
  std::pair<std::string, std::string> locale{"en", "US"};  // a phone has no such variables
  SDL_Locale* wished = SDL_GetPreferredLocales();
  if (wished && wished->language) locale = {wished->language, wished->country ? wished->country : ""};
  // The strings of the locale lie in this same block, so they must be copied before it is freed.
  SDL_free(wished);
  return locale;
}

// Looks for the finger's own slot first and, only when it comes down, for a free one. With {mouse,
// nobody}, finger 7 coming down takes slot 1; a move of finger 7 before that gets -1, since
// nothing is held.
int PointerOf(int64_t finger, bool down) {
  auto& fingers = TheSystem().fingers;
  for (int64_t wanted : {finger, nobody}) {
    for (size_t i = 0; i < fingers.size(); ++i)
      if (fingers[i] == wanted) {
        fingers[i] = finger;
        return static_cast<int>(i);
      }
    if (!down) return -1;
  }
  fingers.push_back(finger);
  return static_cast<int>(fingers.size()) - 1;
}

void AddTouch(Touch::What what, int64_t finger, Vec2 share) {  // share of the window, y down
  int id = PointerOf(finger, what == Touch::Down);
  if (id < 0) return;  // a mouse that only hovers
  Vec2 screen = TheSystem().screen;
  // SDL counts y downward and touches count it upward: a share of 0.25 on a screen 1334 high
  // becomes 0.75 * 1334 = 1000.5.
  TheDeviceInput().touches.push_back({what, id, {share.x * screen.x, (1 - share.y) * screen.y}});
  // The slot is freed only after the touch is queued, so the lift still carries the id that the
  // press had.
  if (what == Touch::Up || what == Touch::Cancel) TheSystem().fingers[id] = nobody;
}

// Gives a share and not pixels, because the window's size and System::screen may differ. The half
// aims at the middle of a pixel: x = 0 in a width of 750 is 0.5 / 750. If the window is gone, the
// size stays 1 by 1 and nothing is divided by zero.
Vec2 ShareOfWindow(uint32_t window, int x, int y) {
  int width = 1, height = 1;
  if (SDL_Window* shown = SDL_GetWindowFromID(window)) SDL_GetWindowSize(shown, &width, &height);
  return {(static_cast<float>(x) + 0.5f) / static_cast<float>(width),
          (static_cast<float>(y) + 0.5f) / static_cast<float>(height)};
}

constexpr std::pair<SDL_Keycode, const char*> editingKeys[] = {
    {SDLK_BACKSPACE, "backspace"}, {SDLK_DELETE, "delete"}, {SDLK_LEFT, "left"},    {SDLK_RIGHT, "right"},
    {SDLK_HOME, "home"},           {SDLK_END, "end"},       {SDLK_RETURN, "enter"}, {SDLK_KP_ENTER, "enter"}};

bool IsShortcut(int mod) { return mod & (KMOD_CTRL | KMOD_GUI) && !(mod & KMOD_ALT); }  // AltGr is both: it writes

void ReadKey(const SDL_Keysym& key, bool isHeld) {
  DeviceInput& input = TheDeviceInput();
  System& system = TheSystem();
  // Remembers the composition as it stood at the key and where its text belongs. If "한" is being
  // composed when Enter comes, place is 0 and "enter" is queued; when "한" arrives afterwards,
  // ReadText inserts it at 0, before the "enter".
  if (system.ended.text.empty()) system.ended = {system.composing, input.typed.size()};
  // Repeats of a held key are left out, or one long press would go back several times.
  if ((key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK) && !isHeld) input.back = true;
  const bool isV = key.sym == SDLK_v || (key.sym > 127 && key.scancode == SDL_SCANCODE_V);  // where it writes "м"
  if (isV && IsShortcut(key.mod)) input.typed.push_back({.text = Device::Clipboard()});
  for (auto& [edits, name] : editingKeys)
    if (key.sym == edits) input.typed.push_back({.key = name});
}

void ReadText(const std::string& text) {
  auto& typed = TheDeviceInput().typed;
  auto& ended = TheSystem().ended;
  // The exchange also empties ended, so the same syllable typed once more in this frame is
  // appended in its normal order.
  if (text == ended.text)  // an input method hands out a syllable only after the key that has ended it
    typed.insert(typed.begin() + std::exchange(ended, {}).place, {.text = text});
  else if (!IsShortcut(SDL_GetModState()))
    typed.push_back({.text = text});
  TheSystem().composing.clear();
}

void ReadComposing(const std::string& text) {
  System& system = TheSystem();
  // An empty text ends the composition, but ended keeps its copy, by which ReadText recognizes the
  // syllable that follows.
  system.composing = text;
  if (!text.empty() && !system.ended.text.empty()) system.ended.text = text;  // a letter from before that key
}

void ReadWindowEvent(const SDL_WindowEvent& event) {
  DeviceInput& input = TheDeviceInput();
  switch (event.event) {
    case SDL_WINDOWEVENT_MINIMIZED:
      input.away = true;
      break;
    case SDL_WINDOWEVENT_RESTORED:
      input.away = false;
      break;
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      TheSystem().screen = Vec2(event.data1, event.data2);
      break;
    default:
      break;
  }
}

}

void ReadEvent(const SDL_Event& event) {
  DeviceInput& input = TheDeviceInput();
  switch (event.type) {
    case SDL_QUIT:
      input.quit = true;
      break;
    case SDL_APP_DIDENTERBACKGROUND:
      input.away = true;
      break;
    case SDL_APP_WILLENTERFOREGROUND:
      input.away = false;
      break;
    case SDL_WINDOWEVENT:
      ReadWindowEvent(event.window);
      break;
    case SDL_KEYDOWN:
      ReadKey(event.key.keysym, event.key.repeat != 0);
      break;
    case SDL_TEXTINPUT:
      ReadText(event.text.text);
      break;
    case SDL_TEXTEDITING:
      ReadComposing(event.edit.text);
      break;
    case SDL_MOUSEWHEEL:
      input.wheel += event.wheel.preciseY;
      input.wheelAt = ShareOfWindow(event.wheel.windowID, event.wheel.mouseX, event.wheel.mouseY);
      input.wheelAt = Vec2(input.wheelAt.x, 1 - input.wheelAt.y) * TheSystem().screen;
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      // SDL also reports fingers as a made-up mouse. Those events are dropped here and for motion,
      // or one finger would count as two pointers.
      if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button != SDL_BUTTON_LEFT) break;
      AddTouch(event.type == SDL_MOUSEBUTTONDOWN ? Touch::Down : Touch::Up, mouse,
               ShareOfWindow(event.button.windowID, event.button.x, event.button.y));
      break;
    case SDL_MOUSEMOTION:
      if (event.motion.which == SDL_TOUCH_MOUSEID) break;
      AddTouch(Touch::Move, mouse, ShareOfWindow(event.motion.windowID, event.motion.x, event.motion.y));
      break;
    case SDL_FINGERDOWN:
      // SDL already gives finger positions as shares from 0 to 1, so ShareOfWindow is not needed.
      AddTouch(Touch::Down, event.tfinger.fingerId, {event.tfinger.x, event.tfinger.y});
      break;
    case SDL_FINGERMOTION:
      AddTouch(Touch::Move, event.tfinger.fingerId, {event.tfinger.x, event.tfinger.y});
      break;
    case SDL_FINGERUP:
      AddTouch(Touch::Up, event.tfinger.fingerId, {event.tfinger.x, event.tfinger.y});
      break;
    default:
      break;
  }
}

namespace {

void FindScreen() {
  const Silence silence;
  // Must be set before the video subsystem starts.
  SDL_SetHint(SDL_HINT_ANDROID_BLOCK_ON_PAUSE, "0");  // else nobody would hear that the game sleeps
  // The 0 keeps a value that the user has already set.
  setenv("SDL_VIDEO_X11_WMCLASS", "honeytide", 0);    // what task switchers call it
  if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0)
    throw Error(std::string("no window: ") + SDL_GetError());
  // SDL may fall back to its offscreen driver by itself. That counts as having no screen, unless
  // the driver was asked for by setting.
  if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen" && !App::Setting("SDL_VIDEODRIVER"))
    throw Error("no window: there is no screen here");
}

}

DeviceInput& TheDeviceInput() {
  static DeviceInput& input = *new DeviceInput;
  return input;
}

void OpenDevice(Vec2 size, bool window) {
  System& system = TheSystem();
  // Replaces the whole state, so the locale can only be filled in afterwards. The video subsystem
  // must be up before OpenPicture makes use of a window.
  system = {.window = window, .screen = size};
  std::tie(system.language, system.region) = ReadLocale();
  if (window) FindScreen();
  OpenPicture(size, window);
}

void CloseDevice() {
  // The picture goes while the video subsystem still runs, and the window flag is read before the
  // state is reset.
  ClosePicture();
  if (TheSystem().window) SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
  TheSystem() = {};
}

void ReadDevice() {
  // Places in ended are indexes into one frame's typed list, so they must not live on into the
  // next frame.
  TheSystem().ended = {};
  if (!TheSystem().window) return;  // the driver writes TheDeviceInput itself
  SDL_Event event;
  while (SDL_PollEvent(&event)) ReadEvent(event);
  // A finger lifted while the game is away may never be reported. Forgetting them all frees their
  // slots, and a late move of such a finger is then ignored by PointerOf.
  if (TheDeviceInput().away.value_or(false)) TheSystem().fingers.clear();
  TheDeviceInput().composing = TheSystem().composing;
}

void ShowKeyboard(bool shown) {
  // Both copies are cleared, so a half-composed syllable does not turn up in the next text field.
  TheSystem().composing.clear();
  TheDeviceInput().composing.clear();
  if (!TheSystem().window) return;
  if (shown)
    SDL_StartTextInput();
  else
    SDL_StopTextInput();
}

void AwaitNextFrame() {
  System& system = TheSystem();
  const uint64_t second = SDL_GetPerformanceFrequency(), now = SDL_GetPerformanceCounter();
  // Ticks per frame: a counter of 1,000,000,000 a second at 60 frames gives 16,666,666. The lower
  // bound of 1 keeps a rate of 0 from dividing by zero.
  uint64_t frame = second / std::max(App::Paused() ? 10 : system.frameRate, 1);
  if (system.nextFrame > now) SDL_Delay(static_cast<uint32_t>((system.nextFrame - now) * 1000 / second));
  // Adding to the planned time and not to now keeps the pace even, and a delay shorter than a
  // frame is caught up. After a longer one the plan restarts at now, so no burst of frames
  // follows. The inner min keeps the unsigned subtraction from wrapping.
  system.nextFrame = std::max(system.nextFrame, now - std::min(now, frame)) + frame;
}

Vec2 Device::Screen() { return TheSystem().screen; }
Area Device::SafeArea() {  // --set notch=90: as if a camera took so much of the upper edge
  const auto notch = App::Setting("notch");
  // y grows upward, so only the height shrinks: 1334 with a notch of 90 leaves 1244.
  return {{0, 0}, Screen() - Vec2(0, notch ? std::strtof(notch->c_str(), nullptr) : 0)};
}
void Device::SetResolution(Vec2 size) { TheSystem().screen = glm::max(size, Vec2(1)); }
void Device::SetFrameRate(int framesPerSecond) { TheSystem().frameRate = framesPerSecond; }
void Device::KeepAwake() {
  if (TheSystem().window) SDL_DisableScreenSaver();
}

std::string Device::Language() { return TheSystem().language; }
std::string Device::Region() { return TheSystem().region; }
std::string Device::Platform() { return SDL_GetPlatform(); }
std::string Device::Version() { return "1.0.0"; }
std::string Device::AppId() { return "honeytide"; }

std::string Device::Clipboard() {
  if (!TheSystem().window) return TheSystem().clipboard;
  char* text = SDL_GetClipboardText();
  std::string copy = text ? text : "";
  // SDL hands over a buffer that the caller must free, hence the copy.
  SDL_free(text);
  return copy;
}
void Device::SetClipboard(std::string_view text) {
  // Kept even with a window: a string_view need not end in a zero, and SDL needs a C string.
  TheSystem().clipboard = text;
  if (TheSystem().window) SDL_SetClipboardText(TheSystem().clipboard.c_str());
}
void Device::OpenUrl(std::string_view address) {
  if (!address.starts_with("https://") && !address.starts_with("http://"))
    return Log(Level::Warning, "[Device] only addresses of the web are opened");
  if (TheSystem().window && SDL_OpenURL(std::string(address).c_str()) != 0)
    Log(Level::Warning, std::string("[Device] no browser: ") + SDL_GetError());
}
float Device::KeyboardHeight() { return 0; }

}
