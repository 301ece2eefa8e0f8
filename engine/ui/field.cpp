#include <unicode/brkiter.h>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <cmath>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/ui/draw.h"
#include "engine/ui/fingers.h"
#include "engine/ui/paint/font.h"

namespace M {

namespace {

constexpr float thick = 3;  // the caret

Ref<TextField> focused;

// What a field took over from an input method when it was left: some hand it out once more, to who writes next.
struct {
  std::string text;
  double until = 0;
} taken;

// The next or the last place between two visible characters: an accent or a vowel sign stays with its letter.
size_t Beside(const std::string& text, size_t from, bool forwards) {
  UErrorCode failed = U_ZERO_ERROR;
  std::unique_ptr<icu::BreakIterator> breaks(
      icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), failed));
  UText* opened = utext_openUTF8(nullptr, text.data(), static_cast<int64_t>(text.size()), &failed);
  if (U_FAILURE(failed)) return forwards ? text.size() : 0;
  breaks->setText(opened, failed);
  const int place = forwards ? breaks->following(static_cast<int>(from)) : breaks->preceding(static_cast<int>(from));
  utext_close(opened);
  return place == icu::BreakIterator::DONE ? (forwards ? text.size() : 0) : place;
}

int LettersIn(std::string_view text) {
  return static_cast<int>(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }));
}

// Keyboards offer emoji and what joins or colours them. The game has letters for few: ♥, ★, ♪.
bool CanBeShown(UChar32 letter) {
  if (letter < 0x200 ||
      !(u_hasBinaryProperty(letter, UCHAR_EMOJI) || u_hasBinaryProperty(letter, UCHAR_EMOJI_COMPONENT)))
    return true;
  const auto& fonts = FontsOf("body");
  return !u_hasBinaryProperty(letter, UCHAR_EMOJI_COMPONENT) &&
         std::ranges::any_of(fonts, [&](Font* font) { return font->Has(letter); });
}

}

void TextField::Created() {
  if (!text) return;
  value = text->text;
  caret = value.size();
  if (auto rect = text->object->Get<Rect>()) rect->clips = true;
}

bool TextField::Focused() const { return focused.Get() == this; }

void TextField::Focus() {
  if (Focused()) return;
  if (auto before = focused) before->Leave();
  focused = this;
  caret = value.size();
  taken.until = Time::Real() + .5;
  ShowKeyboard(true);
}

void TextField::Leave() {
  if (!Focused()) return;
  Settle();
  if (!Focused()) return;  // whoever heard of the last word has moved on
  focused = {};
  ShowKeyboard(false);
}
void TextField::Deactivated() { Leave(); }

void TextField::Settle() {  // what an input method still shows was written, as far as the player can see
  if (composing.empty()) return;
  taken = {std::exchange(composing, {}), Time::Real() + .5};
  Write(taken.text);
}

void TextField::BeginAnew() {  // an input method does, behind what it has shown
  if (composing.empty()) return;
  Settle();
  ShowKeyboard(false);  // or it would hand that out much later, once more
  ShowKeyboard(true);
}

bool TextField::Takes(Act act) const { return act == Act::Click; }
void TextField::On(Act act, const Pointer& pointer) {
  if (act != Act::Click) return;
  const size_t place =
      text ? hidden + text->Nearest(Ui::ToLocal(*text->object->Get<Rect>(), pointer.pos)) : value.size();
  if (!composing.empty()) Leave();  // or the input method would go on where the caret was
  Focus();
  caret = std::min(place, value.size());
}

// What of `wanted` may stand beside `rest`. `limit` counts as UTF-16 does, but splits no character.
std::string TextField::Allowed(std::string_view wanted, std::string_view rest) const {
  std::string allowed;
  int units = 0, breaks = static_cast<int>(std::ranges::count(rest, '\n'));
  const auto read = [](std::string_view from, int32_t& i) {
    UChar32 letter;
    U8_NEXT(from.data(), i, static_cast<int32_t>(from.size()), letter);
    return letter;
  };
  for (int32_t i = 0; i < std::ssize(rest);) units += read(rest, i) > 0xffff ? 2 : 1;
  for (int32_t i = 0; i < std::ssize(wanted);) {
    const int32_t start = i;
    const UChar32 letter = read(wanted, i);
    if (letter < 0 || (letter < ' ' && letter != '\n') || !CanBeShown(letter)) continue;
    if (digits && (letter < '0' || letter > '9')) continue;
    if (letter == '\n' && ++breaks >= lines) continue;
    units += letter > 0xffff ? 2 : 1;
    if (limit > 0 && units > limit) break;
    allowed += wanted.substr(start, i - start);
  }
  return allowed;
}

void TextField::Replace(std::string to, size_t place) {
  caret = std::min(place, to.size());
  if (to == value) return;
  value = std::move(to);
  onChange(std::string(value));
}

// The caret stays where one writes, unless the text before it is another one.
void TextField::Set(std::string_view to) {
  std::string allowed = Allowed(to);
  if (allowed == value) return;
  const bool stays = caret < value.size() && allowed.starts_with(std::string_view(value).substr(0, caret));
  const size_t place = stays ? caret : allowed.size();
  Replace(std::move(allowed), place);
}

void TextField::Write(std::string_view typed) {
  const std::string fitting = Allowed(typed, value);
  const int wanted = LettersIn(typed), before = LettersIn(value.substr(0, caret));
  Replace(std::string(value).insert(caret, fitting), caret + fitting.size());
  const int written = LettersIn(value.substr(0, caret)) - before;  // a listener may have shortened it
  lost = written > 0 ? std::max(wanted - written, 0) : lost + wanted;
}

void TextField::Edit(std::string_view key) {
  if (key == "left") caret = Beside(value, caret, false);
  if (key == "right") caret = Beside(value, caret, true);
  if (key == "home") caret = 0;
  if (key == "end") caret = value.size();
  if (key == "backspace") Erase(Beside(value, caret, false), caret);
  if (key == "delete") Erase(caret, Beside(value, caret, true));
  if (key == "enter") {
    if (lines > 1) {
      BeginAnew();
      return Write("\n");
    }
    if (!goesOn || !composing.empty()) Leave();
    if (goesOn) Focus();
    onSubmit(std::string(value));
  }
}

void TextField::Erase(size_t from, size_t to) {
  if (from < to) Replace(std::string(value).erase(from, to - from), from);
}

// A phone's keyboard corrects a word by taking letters back, one by one, and writing others at once. It knows nothing
// of limits: letters that had no room are taken back first. A backspace alone always takes one that is seen.
void TextField::Take(const List<Stroke>& typed) {
  const auto isBackspace = [](const Stroke& stroke) { return stroke.key == "backspace"; };
  const bool corrects = std::ranges::any_of(typed, [](const Stroke& stroke) { return !stroke.text.empty(); });
  int unseen = std::min<int>(lost, std::ranges::count_if(typed, isBackspace) - (corrects ? 0 : 1));
  for (const Stroke& stroke : typed) {
    if (!Focused()) return;
    if (isBackspace(stroke) && lost > 0) --lost;
    if (isBackspace(stroke) && unseen-- > 0) continue;
    if (isBackspace(stroke) && corrects) {
      int32_t from = static_cast<int32_t>(caret);
      if (from > 0) U8_BACK_1(reinterpret_cast<const uint8_t*>(value.data()), 0, from);
      Erase(from, caret);
    } else if (!stroke.key.empty()) {
      Edit(stroke.key);
    } else if (stroke.text != std::exchange(taken.text, {}) || Time::Real() > taken.until) {
      Write(stroke.text);
    }
  }
}

void LeaveUntouchedField() {  // a finger elsewhere ends the writing, or the syllable that is on its way
  for (auto& [id, finger] : Fingers()) {
    if (!focused || (finger.click && finger.click.Get() == focused->object.Get())) continue;
    if (!focused->Stays()) return focused->Leave();
    focused->BeginAnew();
  }
}

void HandOutKeys() {
  DeviceInput& input = TheDeviceInput();
  if (!focused) return;
  focused->composing = input.composing;
  focused->Take(List<Stroke>(input.typed));
  if (focused && !focused->Stays()) LeaveUntouchedField();  // else a thumb that lies there would split syllables
  if (focused && std::exchange(input.back, false)) focused->Leave();
}

void TextField::LateFrame() {
  if (!text) return;
  std::string shown = value;
  const size_t end = caret + composing.size();
  if (Focused()) shown.insert(caret, composing);
  auto rect = text->object->Get<Rect>();
  const float room = rect ? rect->Size().x - thick : 0;
  hidden = 0;  // a long line loses its beginning, so that the caret is in sight
  if (lines == 1 && Focused())
    while (hidden < end &&
           Text::Measure(*text, std::string_view(shown).substr(hidden, end - hidden), Vec2(1e6f)).x > room)
      hidden = Beside(shown, hidden, true);
  text->text = shown.substr(hidden);
  if (holder) holder->object->SetActive(shown.empty());
  ShowCaret(end - hidden);
}

void TextField::ShowCaret(size_t place) {
  const bool seen = Focused() && std::fmod(Time::Real(), 1) < .6;
  if (!mark && seen) {
    mark = Object::New("caret", text->object);
    mark->Add<Rect>()->at.pivot = {0, 0};
    mark->Add<Image>()->sprite = "block";
  }
  if (mark) mark->SetActive(seen);
  if (!seen || !mark) return;
  const Area at = text->Before(place), room = text->object->Get<Rect>()->Inner();
  auto rect = mark->Get<Rect>();
  rect->size = {thick, at.size.y};
  rect->SetPlace(Vec3(std::max(std::min(at.min.x - thick / 2, room.Max().x - thick), room.min.x), at.min.y, 0));
  mark->Get<Image>()->color = text->color;
}

}
