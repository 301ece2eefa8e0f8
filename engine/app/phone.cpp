/*
 * Answers for a device without a shop, an account chooser or push messages: asked for texts it
 * gives empty ones, signing in throws, and buying logs a warning and fails. A video is played as a
 * dark, silent second that counts as watched. The methods called through It() are virtual, so a
 * device's own Phone can take their place.
 */
#include "engine/app/phone.h"

#include "engine/base/promise.h"
#include "engine/sound/sound.h"
#include "engine/ui/draw.h"

namespace M {

// Returned by reference, so that another Phone can be put in. The pointer is never deleted and
// stays usable while statics are torn down.
Ptr<Phone>& Phone::It() {
  static auto& phone = *new Ptr<Phone>(Make<Phone>());
  return phone;
}

Task<std::pair<int, int>> Phone::UpdateState() {
  constexpr int nothingNew = 1;
  co_return std::pair{nothingNew, 0};
}
Task<std::string> Phone::UpdateNow() { co_return ""; }
Task<std::string> Phone::AskForRating() { co_return ""; }

// The co_return behind the throw is never reached, but it makes this a coroutine: the exception
// goes to the task's promise instead of straight out of the call.
Task<Credential> Phone::Google(std::string, std::string) {
  throw Stopped("this device has no account chooser; sign in in the browser");
  co_return Credential{};
}
Task<Credential> Phone::Apple(std::string) {
  throw Stopped("this device has no account chooser; sign in in the browser");
  co_return Credential{};
}

Task<std::string> Phone::PushToken() { co_return ""; }

std::string Phone::Price(std::string_view) { return ""; }
Task<Phone::Payment> Phone::Buy(std::string product, std::string) {
  Log(Level::Warning, "[Phone] there is no shop here that could sell " + product);
  co_return Failed;
}

namespace {

Ref<Object> DarkScreen() {  // above everything, and deaf
  auto screen = Object::New("Video");
  screen->survives = true;
  auto rect = screen->Add<Rect>();
  rect->at = {Vec2(0), Vec2(1), Vec2(0.5f)};
  rect->hits = true;
  screen->Add<Canvas>()->order = 33000;
  auto image = screen->Add<Image>();
  image->sprite = "block";
  image->color = {0, 0, 0, 1};
  auto film = Object::New("film", screen);  // or the game would seem to have stopped
  film->Add<Rect>()->size = Vec2(160);
  film->Add<Image>()->sprite = "film";
  return screen;
}

}

bool Phone::VideoReady() { return true; }
Task<bool> Phone::ShowVideo() {  // a dark second counts as watched
  const bool before = Sound::muted.exchange(true);
  auto screen = DarkScreen();
  co_await Delay(1, Pace::Real);
  if (screen) screen->Destroy();
  // Back to what it was, not to false: a game that was muted before stays muted.
  Sound::muted = before;
  co_return true;
}

}
