// Plays scripted scenes by key: each once at a time, the queued ones after each other.
#pragma once
#include "engine/movement/timeline.h"

namespace M {

struct TimelineControl {
  static constexpr std::string_view TIMELINE_PATH = "Timeline/";
  static Dict<std::string, Ref<Timeline>> directorDic;  // what plays
  static List<std::string> timelineQueue;               // what waits
  static Ref<Timeline> currentQueueDirector;
  static Event<const std::string&> TimelineEvent;  // from the game to whatever plays
  static Event<> TimelineEndEvent;                 // the last queued one has ended

  static void Init(), Dispose();
  static bool IsInited();
  static bool IsEmpty() { return directorDic.empty() && timelineQueue.empty(); }
  // False: it plays or waits already, or has nothing to queue. Nothing plays, but all is well, when a scene that is to
  // begin now doesn't exist: ask IsEmpty.
  static bool Start(const std::string& timelineKey, bool isQueue);
  static void Stop(const std::string& timelineKey);
  static void SendEvent(const std::string& eventKey) { TimelineEvent(eventKey); }
  static void ClearAllDirector();  // they end without a word

 private:
  static Ref<Timeline> Play(const std::string& timelineKey);
  static void OnStop(const std::string& timelineKey), OnPlaceOut(), PlayNext();
};

}
