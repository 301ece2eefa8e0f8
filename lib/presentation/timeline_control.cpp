/*
 * Starts scripted scenes by key, each on an object of its own that outlives a change of place, and
 * keeps the playing ones in a dictionary. A scene's stop event leads to OnStop, which drops the
 * entry, lets the next queued scene begin and destroys the object. When the queue has run dry, the
 * end event fires. Leaving a place discards both what plays and what waits; Init must come before
 * any Start.
 */
#include "lib/presentation/timeline_control.h"

#include "engine/app/resources.h"
#include "lib/presentation/needs.h"

namespace M {

constinit Dict<std::string, Ref<Timeline>> TimelineControl::directorDic;
constinit List<std::string> TimelineControl::timelineQueue;
constinit Ref<Timeline> TimelineControl::currentQueueDirector;
constinit Event<const std::string&> TimelineControl::TimelineEvent;
constinit Event<> TimelineControl::TimelineEndEvent;

namespace {

constinit bool isInited = false;
std::string PathOf(const std::string& key) { return std::string(TimelineControl::TIMELINE_PATH) + key; }

}

bool TimelineControl::IsInited() { return isInited; }
void TimelineControl::Init() {
  PresentationNeeds::onPlaceOut.Add(&TimelineControl::OnPlaceOut);
  isInited = true;
}
void TimelineControl::Dispose() {
  PresentationNeeds::onPlaceOut.Remove(&TimelineControl::OnPlaceOut);
  // Scenes are cleared before the events lose their listeners.
  OnPlaceOut();
  isInited = false;
  TimelineEvent.Clear();
  TimelineEndEvent.Clear();
}

bool TimelineControl::Start(const std::string& timelineKey, bool isQueue) {
  if (!isInited || directorDic.Has(timelineKey)) return false;
  // Only a queued scene waits, and only behind another queued one; the rest begin at once beside
  // whatever plays.
  if (isQueue && currentQueueDirector) {
    const bool isWaiting = std::find(timelineQueue.begin(), timelineQueue.end(), timelineKey) != timelineQueue.end();
    // The scene's text is looked for now, so that a missing one is refused here and not when its
    // turn comes.
    if (isWaiting || !Resources::Text(PathOf(timelineKey))) return false;
    timelineQueue.push_back(timelineKey);
    return true;
  }
  auto director = Play(timelineKey);
  if (isQueue) currentQueueDirector = director;
  return true;
}

Ref<Timeline> TimelineControl::Play(const std::string& timelineKey) {
  auto object = Object::New(timelineKey);
  auto director = object->Add<Timeline>();
  if (!director->Play(PathOf(timelineKey))) {
    object->Destroy();
    return nullptr;
  }
  object->survives = true;
  // The key is copied into the callback, since the caller's string may be gone by the time the
  // scene stops.
  director->onStop.Add([timelineKey] { OnStop(timelineKey); });
  return directorDic[timelineKey] = director;
}

void TimelineControl::Stop(const std::string& timelineKey) {
  // Stop works on a copy of the reference, because OnStop may remove the dictionary's entry
  // meanwhile.
  if (auto* director = directorDic.Find(timelineKey); director && *director) Ref(*director)->Stop();
}

void TimelineControl::OnStop(const std::string& timelineKey) {
  const auto* found = directorDic.Find(timelineKey);
  if (!found) return;
  const Ref<Timeline> director = *found;
  // The entry goes before PlayNext, so that whoever hears the end event can find IsEmpty true and
  // may start the same key again.
  directorDic.Remove(timelineKey);
  if (director == currentQueueDirector) PlayNext();
  if (director) director->object->Destroy();
}

void TimelineControl::PlayNext() {
  currentQueueDirector = nullptr;
  // Goes on until a scene really plays: if A and B wait and A can't be loaded, B begins in the
  // same call.
  while (!currentQueueDirector && !timelineQueue.empty()) {
    const std::string next = timelineQueue.front();
    timelineQueue.erase(timelineQueue.begin());
    if (!directorDic.Has(next)) currentQueueDirector = Play(next);  // else it was begun beside the queue
  }
  if (!currentQueueDirector) TimelineEndEvent();  // last: a listener may start the next scene
}

void TimelineControl::ClearAllDirector() {
  // The dictionary is emptied before anything is destroyed. An OnStop that this sets off finds no
  // entry and returns, so no next scene begins and no end event fires.
  for (auto& [key, director] : std::exchange(directorDic, {}))
    if (director) director->object->DestroyNow();  // at the frame's end it might still stop one of the same key
}
void TimelineControl::OnPlaceOut() {  // what waits belongs to the place that ends
  timelineQueue.clear();
  currentQueueDirector = nullptr;
  ClearAllDirector();
}

}
