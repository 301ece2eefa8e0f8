/*
 * Plays the program from a script or a test, frame by frame, as a user would. Play splits a script
 * into lines and Do looks up each command, which mostly ends in a Driver call: a name is resolved
 * to a pixel, touches or keys are put into TheDeviceInput, and Frames runs the steps that consume
 * them. Names are looked up first among the shown nodes of the interface, then in the world.
 * Failures are thrown as Error, and Play turns the first into a log line and the result 1.
 */
#include "engine/app/driver.h"

#include <charconv>
#include <chrono>
#include <fstream>
#include <thread>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/net/net.h"
#include "engine/picture/draw.h"
#include "engine/sound/sound.h"
#include "engine/ui/draw.h"
#include "engine/ui/hit.h"
#include "engine/ui/shown.h"

namespace M {

std::function<bool()> Driver::between;

namespace {

constexpr float moment = 0.001f;  // seconds
int listening = 0;                // for so many frames
float patience = moment;          // in the next of them

// Frames pass as fast as the machine can. What was sent arrives before the next one, however busy the machine is; a
// peer in another process needs real time, or its answer comes too late. Nobody waits for whom nobody has asked.
void GivePeersTime() {
  using namespace std::chrono;
  // Once between reports nothing more to do, traffic still moving is waited for until one second
  // after this point.
  const auto latest = steady_clock::now() + 1s;
  for (;;) {
    if (Driver::between && Driver::between()) continue;
    if (!Tcp::Moving() || steady_clock::now() > latest) break;
    std::this_thread::sleep_for(50us);
  }
  // While an answer is awaited, listening is renewed each frame, so the frames just after it still
  // leave time for whatever else peers pass on. With no between set it is renewed always.
  if (Awaited() || !Driver::between) Driver::Listen();
  // An awaited answer may take as long as the frame itself lasts, so real time keeps step with the
  // program's. A frame that merely listens waits for patience, and the others not at all. Anything
  // waiting in the queue ends the rest early.
  const float rest = Awaited() ? Time::RealFrame() : listening > 0 ? patience : 0;
  // A raised patience serves a single frame; Until has to raise it again before each one.
  patience = moment;
  listening = std::max(0, listening - 1);
  const auto end = steady_clock::now() + duration<double>(rest);
  while (steady_clock::now() < end && !IsQueueWaiting()) std::this_thread::sleep_for(200us);
}

// ---- names

std::string PathOf(const Object& object) {
  const auto parent = object.Parent();
  return parent ? PathOf(*parent) + "/" + object.name : object.name;
}

bool IsCalled(const Object& object, std::string_view name) {
  if (!name.starts_with('"')) return object.name == name;
  // The quotes are cut off: "OK" with its quotes has 4 characters, and substr(1, 2) leaves the two
  // between them.
  const auto text = object.Get<M::Text>();
  return text && text->text == name.substr(1, name.size() - 2);
}

// "ConfirmUsePopup/tf_ok": the last name is the node's own, the others stand above it in this order.
bool HasPath(Ref<Object> object, std::string_view path) {
  // Reads the path from its end. The last name must be the object's own, while the names before it
  // may skip levels: "Popup/tf_ok" fits Popup/Panel/tf_ok. Taking the nearest fitting parent
  // leaves the most parents for the names still to come.
  for (bool first = true; !path.empty(); first = false) {
    const size_t slash = path.rfind('/');
    const std::string_view name = slash == path.npos ? path : path.substr(slash + 1);
    while (object && !IsCalled(*object, name)) object = first ? Ref<Object>() : object->Parent();
    if (!object) return false;
    object = object->Parent();
    path = slash == path.npos ? "" : path.substr(0, slash);
  }
  return true;
}

// Searches from the end, so among nodes of one name the one listed last wins. The pointer leads
// into the lists of ShownCanvases: use it before another frame changes them.
const Shown* FindShown(std::string_view name) {
  auto& canvases = ShownCanvases();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
    for (auto node = canvas->nodes.rbegin(); node != canvas->nodes.rend(); ++node)
      if (canvas->canvas && !canvas->canvas->world && node->object && node->object->ActiveInTree() &&
          HasPath(node->object, name))
        return &*node;
  return nullptr;
}

// Depth first, a parent before its children. With active set, an inactive object is skipped along
// with all that is below it; without it, ThrowNotShown can find hidden objects too.
Ref<Object> FindIn(const List<Ref<Object>>& among, std::string_view name, bool active) {
  for (auto& object : among) {
    if (active && !object->ActiveInTree()) continue;
    if (HasPath(object, name)) return object;
    if (auto below = FindIn(object->Children(), name, active)) return below;
  }
  return {};
}
Ref<Object> FindInWorld(std::string_view name) {
  auto object = FindIn(Object::Roots(), name, true);
  // An object with a Rect above it belongs to the interface, and FindShown has already had its say
  // about those.
  return object && !object->Above<Rect>() ? object : Ref<Object>();
}

// Finds the most exact reason: no such object, an inactive object on the way up to the root, or
// else a place outside the screen.
[[noreturn]] void ThrowNotShown(std::string_view name) {
  auto object = FindIn(Object::Roots(), name, false);
  if (!object) throw Error("there is no " + std::string(name));
  for (Ref<Object> here = object; here; here = here->Parent())
    if (!here->Active()) throw Error(PathOf(*object) + " is hidden: " + here->name + " is not active");
  throw Error(PathOf(*object) + " is off the screen");
}

// ---- places

Area PixelsOf(const Shown& node) {
  // The pivot is a share of the size: 100 by 40 with a pivot of 0.5 reaches from (-50, -20) to
  // (50, 20). All four corners are transformed, since a turned node may have its extremes at any
  // of them.
  const Vec2 from = -node.pivot * node.size, to = from + node.size;
  Vec2 least(1e9f), most(-1e9f);
  for (Vec2 corner : {from, to, Vec2(from.x, to.y), Vec2(to.x, from.y)}) {
    const Vec2 point(node.matrix * Vec4(corner, 0, 1));
    least = glm::min(least, point);
    most = glm::max(most, point);
  }
  // The clip is applied before the change to pixels, the screen after it. If nothing is left, the
  // size turns negative: 800 to 900 on a screen 750 wide becomes 800 to 750, size -50, which
  // IsAway recognizes.
  least = glm::max(least, node.clip.min);
  most = glm::min(most, node.clip.Max());
  least = glm::max(Ui::ToPixel(Vec3(least, 0)), Vec2(0));
  most = glm::min(Ui::ToPixel(Vec3(most, 0)), Device::Screen());
  return {least, most - least};
}
bool IsAway(const Area& area) { return area.size.x < 0 || area.size.y < 0; }  // a text may have no size of its own

// Both parts must be numbers to their last character, so "375,600" is a place, while "375, 600"
// and a name with a comma in it are not.
std::optional<Vec2> ReadPlace(std::string_view text) {
  Vec2 place;
  const size_t comma = text.find(',');
  if (comma == text.npos) return {};
  const auto read = [](std::string_view part, float& number) {
    auto [end, fault] = std::from_chars(part.begin(), part.end(), number);
    return fault == std::errc() && end == part.end();
  };
  if (!read(text.substr(0, comma), place.x) || !read(text.substr(comma + 1), place.y)) return {};
  return place;
}

// An object counts as within itself; if the search runs out of parents, the result is false.
bool IsWithin(Ref<Object> object, const Ref<Object>& top) {
  while (object && object != top) object = object->Parent();
  return bool(object);
}

Vec2 PlaceOnScreen(const Shown& node) {  // a thumb comes down beside the middle
  const Area area = PixelsOf(node);
  if (IsAway(area)) throw Error(PathOf(*node.object) + " is off the screen");
  // At factor 1 a node of 200 by 80 is touched (20, 20) beside its middle, one of 40 by 40 only
  // (10, 10): a quarter of the size at most, so the place stays within the node.
  const Vec2 place = area.min + area.size / 2.f + glm::min(area.size / 4.f, Vec2(20 * Ui::Factor()));
  const Struck struck = StrikeScreens(place);
  if (!struck) throw Error(PathOf(*node.object) + " takes no fingers");
  const Ref<Object> hit = struck.node.Get();
  // A label and the button it belongs to may be siblings, so a text may be struck through a node
  // with the same parent.
  const bool isItsButton = node.object->Get<M::Text>() && hit->Parent() == node.object->Parent();
  // The node that takes the finger may be a part of the named one or stand above it; anything else
  // is in the way.
  if (!IsWithin(hit, node.object) && !IsWithin(node.object, hit) && !isItsButton)
    throw Error(PathOf(*node.object) + " is covered by " + PathOf(*hit));
  if (!struck.takes) throw Error(PathOf(*node.object) + " is switched off by a group above it");
  return place;
}

// Takes the first running camera whose picture has the object on the screen. The interface lies
// over the world, so any node struck at that pixel covers the object.
Vec2 PlaceInWorld(const Ref<Object>& object) {
  for (auto& layer : Object::All<Touches>()) {
    if (!layer->camera || !layer->camera->Running()) continue;
    const Vec2 pixel(layer->camera->ToPixel(object->Pos()));
    if (!Area{{0, 0}, Device::Screen()}.Holds(pixel)) continue;
    if (const Struck covering = StrikeScreens(pixel))
      throw Error(PathOf(*object) + " is covered by " + PathOf(*covering.node.Get()));
    return pixel;
  }
  throw Error(PathOf(*object) + " is off the screen");
}

// A literal place is taken as it is, without a test of what lies there.
Vec2 PlaceOf(std::string_view name) {
  if (auto place = ReadPlace(name)) return *place;
  if (const Shown* node = FindShown(name)) return PlaceOnScreen(*node);
  if (auto object = FindInWorld(name)) return PlaceInWorld(object);
  ThrowNotShown(name);
}

// Where each pressed pointer was last, so that Release can lift it there without being told.
std::map<int, Vec2>& Fingers() {
  static auto& fingers = *new std::map<int, Vec2>;
  return fingers;
}
void AddTouch(Touch::What what, int pointer, Vec2 place) { TheDeviceInput().touches.push_back({what, pointer, place}); }

}

void Driver::Frames(int count) {
  while (count-- > 0 && !App::Quitting()) {
    App::Step();
    // Sound moves on by the same time as the frame, however fast the frames really pass.
    Sound::Pass(Time::RealFrame());
    GivePeersTime();
  }
}

void Driver::Listen() { listening = 20; }

bool Driver::Until(std::function<bool()> holds, float seconds) {
  const double end = Time::Real() + seconds;
  // Tested before the first frame, so a condition that already holds costs no time.
  while (!holds()) {
    if (Time::Real() >= end || App::Quitting()) return false;
    if (Time::Real() > end - seconds / 2)  // perhaps the machine is busy: the rest lasts half a second at least
    {
      Listen();
      // With 20 seconds and frames of 0.05 s, the second half has 200 frames, and each may wait
      // 0.05 / 20 = 0.0025 s: together 0.5 s of real time if nothing arrives.
      patience = std::max(moment, Time::RealFrame() / seconds);
    }
    Frames(1);
  }
  return true;
}

bool Driver::Shown(std::string_view name) {
  const auto* node = FindShown(name);
  // An object of the world counts as shown once it is active; whether a camera sees it is left to
  // PlaceInWorld.
  return node ? node->alpha > 0 && !IsAway(PixelsOf(*node)) : bool(FindInWorld(name));
}

std::string Driver::Text(std::string_view name) {
  const auto* node = FindShown(name);
  if (!node) ThrowNotShown(name);
  const auto texts = node->object->Below<M::Text>(false);
  if (texts.empty()) throw Error(PathOf(*node->object) + " has no text");
  return texts[0]->text;
}

Area Driver::Where(std::string_view name) {
  const auto* node = FindShown(name);
  if (!node) ThrowNotShown(name);
  return PixelsOf(*node);
}

void Driver::Tap(std::string_view name) { Tap(PlaceOf(name)); }
void Driver::Tap(Vec2 place) {
  // At 1/60 s a frame this gives 6: five frames after the press and one after the move, a tenth of
  // a second in all. At least one frame lies between press and move, and the moment keeps a frame
  // time of 0 from dividing by zero.
  const int frames = static_cast<int>(0.1f / std::max(Time::RealFrame(), moment) + 0.5f);
  Press(0, place);
  Frames(std::max(frames - 1, 1));
  Move(0, place + Vec2(3, -2));
  Frames(1);
  Release(0);
  Frames(1);
}

void Driver::Write(std::string_view name, std::string_view text) {
  Tap(name);
  // Counted in bytes, so a letter outside ASCII brings more than one backspace: there may be too
  // many, but not too few.
  const size_t before = Text(name).size();
  auto& typed = TheDeviceInput().typed;
  typed.push_back({.key = "end"});
  for (size_t i = 0; i < before; ++i) typed.push_back({.key = "backspace"});
  Frames(1);
  // Replaces the list, so no key left from the erasing mixes with the new text.
  typed = {{.text = std::string(text)}};
  Frames(1);
}

void Driver::Back() {
  TheDeviceInput().back = true;
  Frames(1);
}

void Driver::Press(int pointer, Vec2 place) { AddTouch(Touch::Down, pointer, Fingers()[pointer] = place); }
void Driver::Move(int pointer, Vec2 place) { AddTouch(Touch::Move, pointer, Fingers()[pointer] = place); }
void Driver::Release(int pointer) {
  AddTouch(Touch::Up, pointer, Fingers()[pointer]);
  Fingers().erase(pointer);
}

void Driver::Picture(std::string_view file) {
  std::ofstream out(std::string(file), std::ios::binary);
  // The flush belongs to the test: a full disk may show only when the buffered bytes are written.
  if (!(out << PictureOfFrame()).flush()) throw Error("can't write " + std::string(file));
}

// ---------------------------------------------------------------- scripts

namespace {

// The words are views into the line it was given, so that line must outlive them; Play keeps it in
// a string while the command runs.
class Words {  // of one command
 public:
  explicit Words(std::string_view line) : rest(line) { Trim(); }
  std::string_view Next() {
    // The quotes stay in the word, because IsCalled needs them to tell a text from a name.
    size_t end = 0;  // blanks within quotes belong to a name
    for (bool isQuoted = false; end < rest.size() && (isQuoted || rest[end] != ' '); ++end)
      if (rest[end] == '"') isQuoted = !isQuoted;
    const std::string_view word = rest.substr(0, end);
    rest.remove_prefix(end);
    Trim();
    return word;
  }
  std::string_view Name() {
    const std::string_view word = Next();
    if (word.empty()) throw Error("a name is missing");
    return word;
  }
  float Number(std::optional<float> otherwise = {}) {
    const std::string word(Next());
    if (word.empty() && otherwise) return *otherwise;
    char* end = nullptr;
    const float number = std::strtof(word.c_str(), &end);
    // Something left after the number, as in "12x", is an error and not 12.
    if (word.empty() || *end) throw Error("a number is missing");
    return number;
  }
  Vec2 Place() {
    const std::string_view word = Next();
    if (auto place = ReadPlace(word)) return *place;
    return PlaceOf(word);
  }
  std::string_view Rest() const { return rest; }

 private:
  void Trim() {
    while (rest.starts_with(' ')) rest.remove_prefix(1);
    while (rest.ends_with(' ') || rest.ends_with('\r')) rest.remove_suffix(1);
  }
  std::string_view rest;
};

void WaitFor(Words& words, bool shown) {
  // Read in a statement of its own, so the name is taken from the line before the optional number
  // of seconds.
  const std::string name(words.Name());
  if (Driver::Until([&] { return Driver::Shown(name) == shown; }, words.Number(20))) return;
  if (!shown) throw Error(name + " is still shown");
  if (FindShown(name))
    throw Error(name + " is seen through");
  else
    ThrowNotShown(name);
}

void Drag(Words& words) {  // from one place to another, in so many frames
  const Vec2 from = words.Place(), to = words.Place();
  const int frames = static_cast<int>(words.Number(10));
  Driver::Press(0, from);
  for (int i = 1; i <= frames; ++i) {
    Driver::Frames(1);
    // With 10 frames the finger moves by tenths, and the last step has a share of exactly 1, so it
    // ends on the target. With 0 frames the loop is skipped and nothing is divided.
    Driver::Move(0, glm::mix(from, to, static_cast<float>(i) / static_cast<float>(frames)));
  }
  Driver::Frames(1);
  Driver::Release(0);
  Driver::Frames(1);
}

void CheckText(Words& words) {
  const std::string text = Driver::Text(words.Name());
  // The whole text has to match, not a part; Words has already trimmed the blanks at both ends of
  // the line.
  if (text != words.Rest()) throw Error("it says \"" + text + "\"");
}

const std::map<std::string_view, void (*)(Words&)>& Commands() {
  static const auto& all = *new std::map<std::string_view, void (*)(Words&)>{
      {"tap", [](Words& words) { Driver::Tap(words.Name()); }},
      {"until", [](Words& words) { WaitFor(words, true); }},
      {"gone", [](Words& words) { WaitFor(words, false); }},
      {"picture", [](Words& words) { Driver::Picture(words.Name()); }},
      {"hear", [](Words& words) { Sound::WriteTo(words.Name()); }},
      {"frames", [](Words& words) { Driver::Frames(static_cast<int>(words.Number())); }},
      {"wait", [](Words& words) { Driver::Until([] { return false; }, words.Number()); }},
      {"write",
       [](Words& words) {
         const std::string_view name = words.Name();
         Driver::Write(name, words.Rest());
       }},
      {"says", CheckText},
      {"drag", Drag},
      {"press", [](Words& words) { Driver::Press(0, words.Place()); }},
      {"move", [](Words& words) { Driver::Move(0, words.Place()); }},
      {"release", [](Words&) { Driver::Release(0); }},
      {"back", [](Words&) { Driver::Back(); }}};
  return all;
}

}

void Driver::Do(std::string_view command) {
  Words words(command);
  const auto known = Commands().find(words.Next());
  if (known == Commands().end()) throw Error("there is no such command");
  known->second(words);
}

int Driver::Play(std::string_view script) {
  // Blank lines and remarks are counted as well, so the number in the log matches the line in the
  // script.
  for (int number = 1; !script.empty(); ++number) {
    const std::string_view line = script.substr(0, script.find('\n'));
    // Takes the line break along; the min is for a last line without one.
    script.remove_prefix(std::min(line.size() + 1, script.size()));
    const std::string said(Words(line).Rest());
    if (said.empty() || said.starts_with("//")) continue;
    try {
      Do(said);
    } catch (const std::exception& error) {
      Log(Level::Error, "[Driver] line " + std::to_string(number) + ", " + said + ": " + error.what());
      return 1;
    }
  }
  return 0;
}

}
