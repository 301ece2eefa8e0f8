/*
 * Reads lines of states from a text and runs an animator through them. StateFile parses a text
 * once per name and shares it; a Machine collects written values, and Step picks a line with Next,
 * enters it and then lets Play move the clip's time. Machines point into the file's list of
 * states, so that list must stay unchanged once built. A line whose conditions name a trigger may
 * interrupt the current state; a line without one waits until that state rests or has ended.
 */
#include "engine/movement/states.h"

#include "engine/app/resources.h"
#include "engine/ui/markup/values.h"

namespace M {

namespace {

// The example gives two conditions: AttackTrigger is a trigger without a number, Action is no
// trigger and must equal 2.
List<Condition> ReadConditions(std::string_view text) {  // "AttackTrigger,Action=2"
  List<Condition> conditions;
  for (std::string_view part : Markup::Split(text, ',')) {
    const size_t equals = part.find('=');
    const std::string_view name = part.substr(0, equals);
    Condition& condition = conditions.emplace_back(Condition{Id(name), name.ends_with("Trigger"), {}});
    if (equals != part.npos) FromText(condition.equals, part.substr(equals + 1));
  }
  return conditions;
}

StateLine ReadState(const Line& line) {
  StateLine state;
  state.name = line.name;
  state.id = Id(line.name);
  for (const Word& word : line.words) {
    // From the first class on, every word belongs to the users, so a line's own settings, `when`
    // and `until` must stand before it.
    if (word.kind == Word::Class || !state.users.empty())
      state.users.push_back(word);
    else if (word.text == "when" || word.text == "until")
      (word.text == "when" ? state.when : state.until) = ReadConditions(word.value);
    else
      Markup::ReadMember(&state, TypeOf<StateLine>(), word.text, word.value, {});
  }
  state.rests = std::none_of(state.when.begin(), state.when.end(), [](auto& one) { return one.isTrigger; });
  return state;
}

}

StateFile::StateFile(std::string lines) : text(std::move(lines)) {
  // Parses the member, not the argument, because the words are views into the text they were read
  // from.
  for (const Line& line : ParseLines(text)) {
    StateLine& state = states.emplace_back(ReadState(line));
    for (auto* conditions : {&state.when, &state.until})
      for (const Condition& condition : *conditions) parameters[condition.id] = condition.isTrigger;
  }
}

Ptr<const StateFile> StateFile::Get(const std::string& name) {
  static auto& files = *new std::unordered_map<std::string, Ptr<const StateFile>>;
  // The entry is made before reading, so a missing file leaves a null that later calls return
  // without trying again.
  auto [place, isNew] = files.try_emplace(name);
  if (isNew)
    Quietly("Animator", [&] {
      auto text = Resources::Text("Animation/" + name);
      if (!text) throw Error("no file Animation/" + name);
      place->second = Make<StateFile>(std::move(*text));
    });
  return place->second;
}

Machine::~Machine() {
  for (auto& [line, told] : users)
    for (User& user : told) user.type->drop(user.self);
}

void Machine::Write(uint32_t id, float value) {
  const bool* isTrigger = file->parameters.Find(id);
  if (!isTrigger) return;
  // Ids that no condition of the file names were dropped above; even an unchanged value counts as
  // written.
  values[id] = value;
  written = true;
  triggered |= *isTrigger;
}

bool Machine::Holds(const List<Condition>& conditions) const {
  return std::all_of(conditions.begin(), conditions.end(), [&](const Condition& condition) {
    auto found = values.find(condition.id);
    // A number nobody has written counts as -1, so "Action=-1" holds at the start. An empty list
    // of conditions always holds.
    if (condition.equals) return (found == values.end() ? -1 : found->second) == *condition.equals;
    return found != values.end() && found->second != 0;
  });
}

// Or the weapon of one blow would spoil the next.
void Machine::UseUp(const List<Condition>& conditions) {
  // Triggers go back to 0 and compared numbers to -1; plain flags keep their value.
  for (const Condition& condition : conditions)
    if (condition.isTrigger || condition.equals) values[condition.id] = condition.isTrigger ? 0 : -1;
}

bool Machine::Ended() const {
  if (!state || !clip) return true;
  // A held state stays on its last pose until something is written after the clip has run out; its
  // `until` is not asked.
  if (state->hold) return time >= clip->length && written;
  const bool isTold = !state->until.empty() && Holds(state->until);
  return isTold || (!state->loop && time >= clip->length);
}

const StateLine* Machine::Next() const {
  const StateLine* rest = nullptr;
  for (const StateLine& line : file->states) {
    // The order of the file is the priority: the first fitting line with a trigger wins at once,
    // even over an unfinished state or over itself.
    if ((!line.rests && !triggered) || !Holds(line.when)) continue;
    if (!line.rests) return &line;
    if (!rest) rest = &line;
  }
  if (state && !state->rests && !Ended()) return nullptr;
  // The resting line that already plays is not entered again, so its clip runs on.
  return rest == state ? nullptr : rest;
}

void Machine::Enter(Animator& animator, const StateLine& line) {
  Leave(animator);
  if (!line.rests) UseUp(line.when);
  // The pose shown last is what Play fades out of, so it is kept before the new clip writes over
  // it.
  before = pose;
  since = time = 0;
  written = false;
  state = &line;
  auto* other = animator.instead.Find(line.clip);
  clip = Clip::Get(other ? *other : line.clip);

  auto [place, isNew] = users.try_emplace(&line);
  // The classes are made on the first entry only and keep their members for later ones; the
  // destructor drops them.
  for (size_t i = 0; isNew && i < line.users.size(); ++i) {
    const Word& word = line.users[i];
    if (word.kind == Word::Class) {
      const Type* type = TypeNamed(word.text);
      if (!type || !type->make) throw Error(line.name + ": no class " + std::string(word.text));
      void* self = type->make();
      place->second.push_back({type, self, static_cast<StateUser*>(type->As(self, &identity<StateUser>))});
    } else {
      // There is a last user to take the setting, since ReadState lets the list begin only with a
      // class.
      const User& user = place->second.back();
      Markup::ReadMember(user.self, *user.type, word.text, word.value, animator.object);
    }
  }
  for (auto& user : place->second)
    if (user.face) Quietly(user.type->name, [&] { user.face->Enter(animator); });
}

void Machine::Leave(Animator& animator) {
  if (!state) return;
  if (state->loop) UseUp(state->until);
  for (auto& user : users[state])
    if (user.face) Quietly(user.type->name, [&] { user.face->Leave(animator); });
  state = nullptr;
}

void Machine::Reset(Animator& animator) {
  Leave(animator);
  values.clear();
  pose.clear();
  before.clear();
  pause = 0;
  added = nullptr;
}

void Machine::Step(Animator& animator, float seconds) {
  if (const StateLine* next = Next()) Enter(animator, *next);
  // Once a resting state is reached, leftover triggers are cleared, or an old one could fire much
  // later. In other states they stay and may still fit.
  if (state && state->rests && std::exchange(triggered, false))
    for (auto& [id, isTrigger] : file->parameters)
      if (isTrigger) values[id] = 0;  // no line can use it
  // A pause of 0.01 s in a frame of 0.016 s leaves 0.006 s to play.
  const float paused = std::min(pause, seconds);
  pause -= paused;
  Play(seconds - paused);
}

void Machine::Show(Pose& shown) const {
  shown = pose;
  if (!added) return;
  Pose more;
  added->At(addedTime, more);
  shown.resize(std::max(shown.size(), more.size()));
  for (size_t i = 0; i < more.size(); ++i) {
    shown[i].turn += more[i].turn;
    shown[i].move += more[i].move;
    shown[i].size *= more[i].size;
  }
}

void Machine::Play(float seconds) {
  if (added && (addedTime += seconds) >= added->length) added = nullptr;
  if (!state || !clip) return;
  const float length = clip->length, from = time, to = time + seconds * state->speed;
  const bool loops = state->loop && length > 0;
  // One pass for each round of the clip that the step touches: with length 1, from 0.9 to 2.1, the
  // rounds start at 0, 1 and 2.
  for (float start = loops ? std::floor(from / length) * length : 0; start < to; start += length) {
    // The start of the step counts and its end does not, so a call on the border of two steps is
    // made once.
    for (auto& [at, method] : clip->calls)
      if (start + at >= from && start + at < to) due.push_back(method);
    if (!loops) break;
  }
  time = to;
  since += seconds;
  if (time < length) written = false;
  if (!seen) return;
  clip->At(loops ? std::fmod(time, length) : time, pose);
  // The fade runs in real seconds, whatever the speed: 0.025 s into a fade of 0.1 s the weight is
  // 0.25. A fade of 0 never gets here, so nothing is divided by it.
  if (since < state->fade) Blend(before, pose, since / state->fade);
}

}
