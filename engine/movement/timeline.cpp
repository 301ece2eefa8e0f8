/*
 * Plays a list of cues against a clock, telling each when it begins and when it finishes. Play
 * reads the file into a new Playing, Step moves the clock from one beginning or end to the next,
 * and Stop finishes the cues that still run. Cues may stop, replace or destroy the timeline while
 * they are told, so Step and Stop hold the Playing themselves and test the timeline after each
 * call.
 */
#include "engine/movement/timeline.h"
#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/app/resources.h"
#include "engine/ui/markup/template.h"
#include "engine/ui/markup/values.h"

namespace M {

struct Playing : Counted {
  enum class At : uint8_t { Waits, Runs, Done };
  struct Entry {
    Ptr<Cue> cue;
    At at = At::Waits;
  };
  List<Entry> cues;  // in the order of the file
  double end = 0;
  bool begun = false;
};

namespace {

Ptr<Cue> ReadCue(const Line& line, const Ref<Object>& near) {
  if (line.words.empty() || line.words[0].kind != Word::Class) throw Error("a cue begins with its class");
  const Type* type = TypeNamed(line.words[0].text);
  void* self = type && type->make ? type->make() : nullptr;
  auto* cue = self ? static_cast<Cue*>(type->As(self, &identity<Cue>)) : nullptr;
  if (!cue) {
    // The object was made before its class proved to be no cue, so it has to be dropped here.
    if (self) type->drop(self);
    throw Error(std::string(line.words[0].text) + " is no cue");
  }
  auto made = Ptr<Cue>::Adopt(cue);
  FromText(made->start, line.name);
  for (const Word& word : std::span(line.words).subspan(1))
    Markup::ReadMember(self, *type, word.text, word.value, near);
  return made;
}

// The nearest beginning or end after `now`, at most `until`: for a cue from 1 to 3, with now 1 and
// until 2.5, it is 2.5.
double NextMoment(const Playing& run, double now, double until) {
  for (auto& entry : run.cues)
    for (const double due : {entry.cue->start, entry.cue->start + entry.cue->length})
      if (due > now) until = std::min(until, due);
  return until;
}

}

bool Timeline::Play(std::string_view path) {
  const auto text = Resources::Text(path);
  // Without a file, whatever is playing goes on.
  if (!text) return false;
  Stop();
  auto read = Make<Playing>();
  Quietly("Timeline", [&] {
    for (const Line& line : ParseLines(*text))
      Quietly(std::string(path) + ":" + std::to_string(line.number), [&] {
        auto cue = ReadCue(line, object);
        read->end = std::max(read->end, cue->start + cue->length);
        read->cues.push_back({cue});
      });
  });
  time = 0;
  speed = 1;
  playing = read;
  return true;
}

void Timeline::Stop() {
  // Taken out first, so a Stop from within a cue or a listener finds nothing left to do.
  const auto stopped = std::exchange(playing, nullptr);
  if (!stopped) return;
  const Ref<Timeline> self = this;
  // Cues that still wait are marked as done without a word; only running ones hear Finish.
  for (auto& entry : stopped->cues)
    if (self && std::exchange(entry.at, Playing::At::Done) == Playing::At::Runs)
      Quietly("Cue", [&] { entry.cue->Finish(*this, false); });
  if (self) onStop();
}

void Timeline::Destroyed() { playing = nullptr; }

// From one beginning or end to the next: a long frame passes over nobody who stops the clock.
void Timeline::Step(float seconds) {
  const auto run = playing;
  const double until = std::exchange(run->begun, true) ? time + seconds * speed : time;  // first: the beginning
  const Ref<Timeline> self = this;
  const auto goesOn = [&] { return self && playing == run; };
  do {
    const double now = time = NextMoment(*run, time, until);  // who stops the clock stops none of this moment's others
    const auto tell = [&](Playing::Entry& entry, Playing::At before, Playing::At after, double due, auto call) {
      // Asked anew for every cue, because the one before may have ended this run.
      if (!goesOn() || entry.at != before || due > now) return;
      entry.at = after;
      Quietly("Cue", call);
    };
    for (auto& entry : run->cues)
      tell(entry, Playing::At::Waits, Playing::At::Runs, entry.cue->start, [&] { entry.cue->Begin(*this); });
    // Beginnings come first, so a cue of length 0 begins and finishes in the same moment, and a
    // cue that follows another begins before that one finishes.
    for (auto& entry : run->cues)
      tell(entry, Playing::At::Runs, Playing::At::Done, entry.cue->start + entry.cue->length,
           [&] { entry.cue->Finish(*this, true); });
  } while (goesOn() && speed != 0 && time < until);
  // A cue that sets the speed to 0 at the very end keeps the timeline from stopping.
  if (goesOn() && speed != 0 && time >= run->end) Stop();
}

void StepTimelines() {
  for (auto& timeline : Object::All<Timeline>())
    if (timeline && timeline->playing) timeline->Step(Time::Frame());
}

}
