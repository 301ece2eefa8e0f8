/*
 * Plays clips: members that move from key to key, and calls at set moments. Clips::Read turns
 * lines into a Book, Play binds the paths of one clip to members as Tracks in a new Show, and
 * StepClips moves the playing ones on. The member `show` tells what is playing: Stop drops it, and
 * after running a call the code compares it to learn whether its clip still goes on. Read has to
 * come before Play, which finds no clip otherwise.
 */
#include <set>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/app/tween.h"
#include "engine/ui/markup/template.h"
#include "engine/ui/markup/values.h"

namespace M {

using namespace Markup;

namespace {

struct Key {  // a value at a moment
  float time;
  Ease::Kind ease;  // of the way there
  std::string value;
};
struct Clip {
  bool loop = false;
  float length = 0;
  Dict<std::string, List<Key>> members;  // "head.pos"
  List<std::pair<float, Ptr<Calls>>> calls;
};
struct Book : Counted {  // shared by a template and its copies
  Dict<std::string, Clip> clips;
};

// What can glide is a few numbers; all else changes at its moment.
int Numbers(const Type& type) {
  // Keys are read straight into an array of floats, so a Real of another size can't glide.
  if (type.kind == Type::Real && type.size == sizeof(float)) return 1;
  if (type.id == &identity<Vec2>) return 2;
  if (type.id == &identity<Vec3>) return 3;
  return type.id == &identity<Vec4> || type.id == &identity<Color> ? 4 : 0;
}

class Track {  // one member on its way from key to key
 public:
  // The points keep pointers into `keys`, so these must outlive the Track; a Show holds the Book
  // for that.
  Track(Member member, const List<Key>& keys) : member(std::move(member)), numbers(Numbers(this->member.GetType())) {
    for (const Key& key : keys) {
      Point point{key.time, key.ease, {}, &key.value};
      if (numbers) ReadValue(point.at, this->member.GetType(), key.value, this->member.node);
      points.push_back(point);
    }
  }
  void Show(float time) {
    // The last key at or before the time counts; ahead of the first key, that one's value shows.
    // From 0 at second 1 to 10 at second 3, linear, 1.5 gives a share of .25 and so 2.5. The next
    // key lies later than the time, so the division below never meets 0.
    size_t next = 0;
    while (next < points.size() && points[next].time <= time) ++next;
    const Point& before = points[next ? next - 1 : 0];
    if (!numbers) {
      // Such a value is read into the member when its key begins, not again in each frame.
      if (std::exchange(shown, &before) != &before && member.node) member.Read(*before.text);
      return;
    }
    float now[4];
    std::copy(before.at, before.at + 4, now);
    if (next > 0 && next < points.size()) {
      const Point& after = points[next];
      const float share = Ease(after.ease)((time - before.time) / (after.time - before.time));
      for (int i = 0; i < numbers; ++i) now[i] += (after.at[i] - before.at[i]) * share;
    }
    member.Set(now);
  }

 private:
  struct Point {
    float time;
    Ease::Kind ease;
    float at[4];
    const std::string* text;
  };
  Member member;
  int numbers;
  std::vector<Point> points;
  const Point* shown = nullptr;
};

struct Show : Counted {  // a clip that is playing
  Ptr<Book> book;
  const Clip* clip;
  std::vector<Track> tracks;
  // Below 0, the first Step adds no time, and calls at moment 0 still lie ahead.
  float time = -1;  // before the beginning
};

std::vector<Ref<Clips>>& Playing() {
  static auto& playing = *new std::vector<Ref<Clips>>;
  return playing;
}

// The part before the dot needn't be a node: if none has that name, the whole path is looked up on
// `here`.
Member MemberNear(const Ref<Object>& here, std::string_view path) {
  const size_t dot = path.find('.');
  Ref<Object> node = dot == path.npos ? Ref<Object>() : NodeNear(here, path.substr(0, dot));
  if (node)
    path.remove_prefix(dot + 1);
  else
    node = here;
  return FindMember(node, node->Components(), path);
}

Clip ReadClip(const Line& line) {
  Clip clip;
  for (const Word& word : line.words) {
    if (word.text != "loop") throw Error("a clip knows loop=true, not " + std::string(word.text));
    ReadValue(&clip.loop, TypeOf<bool>(), word.value, {});
  }
  for (const Line& moment : line.below) {
    float time = 0;
    ReadValue(&time, TypeOf<float>(), moment.name, {});
    // length is the latest moment so far, so this keeps the keys sorted, as Track::Show needs
    // them. Equal moments pass, negative ones don't.
    if (time < clip.length) throw Error("the moments of a clip stand in order: " + std::string(moment.name));
    clip.length = time;
    // The ease is looked for in a round of its own, so it holds for the whole moment wherever it
    // stands in the line.
    Ease::Kind ease = Ease::linear;
    for (const Word& word : moment.words)
      if (word.text == "ease") ReadValue(&ease, TypeOf<Ease::Kind>(), word.value, {});
    for (const Word& word : moment.words) {
      if (word.kind != Word::Setting) throw Error("a moment has node.member=value, not " + std::string(word.text));
      if (word.text == "call") {
        auto calls = Make<Calls>();
        calls->where = "Clips, " + std::string(line.name);
        calls->text = word.value;
        clip.calls.emplace_back(time, calls);
      } else if (word.text != "ease") {
        clip.members[std::string(word.text)].push_back({time, ease, std::string(word.value)});
      }
    }
  }
  return clip;
}

}

void Clips::Read(const List<Line>& lines) {
  auto read = Make<Book>();
  for (const Line& line : lines) {
    const Clip& clip = read->clips[std::string(line.name)] = ReadClip(line);
    for (auto& [path, keys] : clip.members) Track(MemberNear(object, path), keys);  // tells faults at once
  }
  // Set last, so an error above leaves the old book in place. A Show that is playing keeps its
  // own.
  book = read;
}

// Whatever was playing ends first, even if the new name is unknown.
void Clips::Play(std::string_view name) {
  Stop();
  const auto all = book.As<Book>();
  const Clip* clip = all ? all->clips.Find(std::string(name)) : nullptr;
  if (!clip || !Running()) return;
  auto begun = Make<Show>();
  begun->book = all;
  begun->clip = clip;
  for (auto& [path, keys] : clip->members) begun->tracks.emplace_back(MemberNear(object, path), keys);
  // The first values show at once; calls at moment 0 wait for the first Step.
  for (Track& track : begun->tracks) track.Show(0);
  show = begun;
  auto& playing = M::Playing();
  // Stop leaves the entry for StepClips to sweep out, so a restart may still find it here.
  if (std::find(playing.begin(), playing.end(), Ref<Clips>(this)) == playing.end()) playing.push_back(this);
}
void Clips::Stop() { show = nullptr; }
bool Clips::Playing() const { return bool(show); }

void Clips::Activated() {
  if (!plays.empty()) Play(plays);
}
void Clips::Deactivated() { Stop(); }

void Clips::Step() {
  // This holds the Show, since a call may drop the member in the middle of the step.
  const auto now = show.As<Show>();
  const float length = now->clip->length, before = now->time;
  if (before >= 0) now->time += Time::Frame();
  now->time = std::max(now->time, 0.0f);  // the first step shows the beginning
  for (Track& track : now->tracks) track.Show(std::min(now->time, length));
  // After false this component may be gone, so no member may be touched.
  if (!Call(*now, before, now->time) || now->time < length) return;
  if (!now->clip->loop || length <= 0) return Stop();
  // With length 2, a time of 2.1 goes on at .1, and -1 lets the calls at 0 take part again. A
  // length of 0 has left above, because fmod by 0 gives no number.
  now->time = std::fmod(now->time, length);
  Call(*now, -1, now->time);
}

// Calls may stop the clip, start another or destroy the screen: false.
bool Clips::Call(const Counted& playing, float after, float until) {
  const Ref<Clips> self = this;
  // Keeps the list of calls alive while the loop runs through it.
  const Ptr<Book> held = static_cast<const Show&>(playing).book;
  for (auto& [time, calls] : static_cast<const Show&>(playing).clip->calls) {
    // The span excludes its beginning and includes its end, so neighbouring steps don't run a call
    // twice.
    if (time <= after || time > until) continue;
    calls->Run(object, nullptr);
    if (!self || show.Get() != &playing) return false;
  }
  return true;
}

void StepClips() {
  auto& playing = Playing();
  std::erase_if(playing, [](auto& clips) { return !clips || !clips->Playing(); });
  // This goes through a copy, because a call may start a clip and so add to the list; what is
  // added waits for the next round. A clip may also have been stopped by one before it, hence the
  // second look.
  for (auto& clips : std::vector(playing))
    if (clips && clips->Playing()) Quietly("Clips", [&] { clips->Step(); });
}

}
