/*
 * Feeds hand-made SDL events to ReadEvent and checks what is read as typed when a key ends a
 * Korean syllable that is still being composed. EndFrame takes the strokes of one frame and then
 * lets ReadDevice close it.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include <cstring>

#include "engine/app/frame.h"

namespace M {
namespace {

void Send(uint32_t type, const char* text) {
  SDL_Event event{};
  event.type = type;
  std::strncpy(type == SDL_TEXTINPUT ? event.text.text : event.edit.text, text, SDL_TEXTINPUTEVENT_TEXT_SIZE - 1);
  ReadEvent(event);
}
void Press(SDL_Keycode key) {
  SDL_Event event{};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = key;
  ReadEvent(event);
}
std::string EndFrame() {  // what was typed in it
  std::string all;
  for (auto& stroke : std::exchange(TheDeviceInput().typed, {}))
    all += stroke.key.empty() ? stroke.text : "<" + stroke.key + ">";
  ReadDevice();
  return all;
}

TEST(DeviceTest, ReadsASyllableBeforeTheKeyThatEndsIt) {
  for (const auto& [key, text, expected] : {std::tuple(SDLK_SPACE, " ", "국 "), std::tuple(SDLK_PERIOD, ".", "국."),
                                            std::tuple(SDLK_RETURN, "", "국<enter>")}) {
    for (bool isSlow : {false, true}) {  // a slow frame holds more of it
      Send(SDL_TEXTINPUT, "한");
      Send(SDL_TEXTEDITING, isSlow ? "구" : "국");
      const std::string before = isSlow ? "" : EndFrame();
      Press(key);
      // Return brings no text, so it is expected as a key, while space and period are expected as
      // text.
      if (*text) Send(SDL_TEXTINPUT, text);
      if (isSlow) {
        Press(SDLK_LSHIFT);
        Send(SDL_TEXTEDITING, "국");
      }
      Send(SDL_TEXTEDITING, "");
      // The finished syllable arrives after the key that ended it, but has to be read before it.
      Send(SDL_TEXTINPUT, "국");
      EXPECT_EQ(before + "|" + EndFrame(), (isSlow ? "|한" : "한|") + std::string(expected));
    }
  }
}

}
}
