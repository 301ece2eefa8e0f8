#include <unicode/brkiter.h>
#include <unicode/utf8.h>

#include <cmath>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/ui/draw.h"
#include "engine/ui/fingers.h"

namespace M {

namespace {

Ref<TextField> focused;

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

}

void TextField::Created() {
  if (text) value = text->text, caret = value.size();
}

bool TextField::Focused() const { return focused.Get() == this; }

void TextField::Focus() {
  if (Focused()) return;
  if (auto before = focused) before->Leave();
  focused = this, caret = value.size();
  ShowKeyboard(true);
}

void TextField::Leave() {
  if (!Focused()) return;
  focused = {}, composing.clear();
  ShowKeyboard(false);
}
void TextField::Deactivated() { Leave(); }

bool TextField::Takes(Act act) const { return act == Act::Click; }
void TextField::On(Act act, const Pointer&) {
  if (act == Act::Click) Focus();
}

// `limit` counts as UTF-16 does, but splits no character.
std::string TextField::Allowed(std::string_view wanted) const {
  std::string allowed;
  int units = 0;
  for (int32_t i = 0, length = static_cast<int32_t>(wanted.size()); i < length;) {
    const int32_t start = i;
    UChar32 letter;
    U8_NEXT(wanted.data(), i, length, letter);
    if (letter < 0 || (letter < ' ' && !(letter == '\n' && lines > 1))) continue;
    if (digits && (letter < '0' || letter > '9')) continue;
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

void TextField::Set(std::string_view to) {
  std::string allowed = Allowed(to);
  const size_t end = allowed.size();
  Replace(std::move(allowed), end);
}

void TextField::Write(std::string_view typed) {
  const std::string before = value.substr(0, caret), after = value.substr(caret);
  std::string all = Allowed(before + std::string(typed) + after);
  if (all.size() < before.size() + after.size()) return;  // full: what stands there stays
  const size_t place = all.ends_with(after) ? all.size() - after.size() : all.size();
  Replace(std::move(all), place);
}

void TextField::Edit(std::string_view key) {
  if (key == "left") caret = Beside(value, caret, false);
  if (key == "right") caret = Beside(value, caret, true);
  if (key == "home") caret = 0;
  if (key == "end") caret = value.size();
  if (key == "backspace" && caret > 0) {
    const size_t from = Beside(value, caret, false);
    Replace(std::string(value).erase(from, caret - from), from);
  }
  if (key == "delete" && caret < value.size())
    Replace(std::string(value).erase(caret, Beside(value, caret, true) - caret), caret);
  if (key == "enter") {
    if (lines > 1) return Write("\n");
    Leave();
    onSubmit(std::string(value));
  }
}

void HandOutKeys() {
  DeviceInput& input = TheDeviceInput();
  if (!focused) return;
  for (auto& [id, finger] : Fingers())  // a finger elsewhere ends the writing
    if (!focused->Stays() && (!finger.click || finger.click.Get() != focused->object.Get())) return focused->Leave();
  if (std::exchange(input.back, false)) return focused->Leave();
  focused->composing = input.composing;
  if (!input.typed.empty()) focused->Write(input.typed);
  for (const std::string& key : List<std::string>(input.editing))
    if (focused) focused->Edit(key);
}

void TextField::LateFrame() {
  if (!text) return;
  std::string shown = value;
  const size_t end = caret + composing.size();
  if (Focused()) shown.insert(caret, composing);
  auto rect = text->object->Get<Rect>();
  const float room = rect ? rect->Size().x : 0;
  size_t from = 0;  // a long line loses its beginning, so that the caret is in sight
  if (lines == 1 && Focused())
    while (from < end && Text::Measure(*text, std::string_view(shown).substr(from, end - from), Vec2(1e6f)).x > room)
      from = Beside(shown, from, true);
  text->text = shown.substr(from);
  if (holder) holder->object->SetActive(shown.empty());
  ShowCaret(std::string_view(shown).substr(from, end - from), room);
}

void TextField::ShowCaret(std::string_view before, float room) {
  const bool seen = Focused() && std::fmod(Time::Real(), 1) < .6;
  if (!mark && seen) {
    mark = Object::New("caret", text->object);
    mark->Add<Rect>();
    mark->Add<Image>()->sprite = "block";
  }
  if (mark) mark->SetActive(seen);
  if (!seen || !mark) return;
  const float height = text->px * text->line, part = static_cast<int>(text->align) % 3 * .5f;
  const std::string_view line = before.substr(before.rfind('\n') + 1);
  const float free = room - Text::Measure(*text, text->text, Vec2(room, 1e6f)).x;
  auto rect = mark->Get<Rect>();
  rect->size = {3, text->px * 1.2f}, rect->at = {{0, .5f}, {0, .5f}, {0, .5f}};
  rect->pos = {free * part + Text::Measure(*text, line, Vec2(1e6f)).x, 0};
  if (lines > 1) {  // written from the top
    rect->at.min.y = rect->at.max.y = rect->at.pivot.y = 1;
    rect->pos.y = height - std::max(height, Text::Measure(*text, before, Vec2(room, 1e6f)).y);
  }
  mark->Get<Image>()->color = text->color;
}

}
