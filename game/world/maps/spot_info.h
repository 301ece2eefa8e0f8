// What an author of maps sets up: a spot put down by hand with a preview of what will stand there, what it sets off,
// and when a scripted scene lets the player act.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"

struct LogicInvokeData;
struct SpotInfoData;

struct SpotInvokeData {
  static constexpr std::array<std::string_view, 2> INVOKE_TYPE_LIST{"ONCE", "EVERY"};
  static constexpr std::string_view EMPRY_STRING_LIST = " [NONE]", INVOKE_TARGET_LIST = "MAP";
  std::string type;
  List<LogicInvokeData> events;
  FIELDS(SpotInvokeData, type, events)
};

struct MapStateConditionData {  // of an interaction in a timeline
  enum TYPE : int { MUST, ANY } type = MUST;
  NAMES(TYPE, MUST, ANY)
  FIELDS(MapStateConditionData, type)
};

class SpotInfo : public Component {
 public:
  static constexpr std::array<std::string_view, 2> COLLISION_LAYER_LIST{"HOME", "AWAY"},
      EVENT_TYPE_DEFAULT_LIST{"SELECT", "EVENT"};
  std::string eventType;  // SELECT, EVENT, or a kind of event
  std::string fix;        // the event itself
  std::string count;
  float scatter = 0;
  std::string startTime;  // 06:30
  int respawn = 0;        // seconds
  std::string group;
  float area = 0, val = 0;
  void SetData(const SpotInfoData&), SetEventType(), SetDumy();
  bool isFixEvent() const { return eventType != "SELECT" && eventType != "EVENT"; }
  bool isSelectEvent() const { return eventType == "SELECT"; }
  bool isAreaEvent() const { return eventType == "AREA"; }
  FIELDS(SpotInfo, Component, eventType, fix, count, scatter, startTime, respawn, group, area, val)
};

struct BuildTimelineUI : Component {  // a named part of a strip
  Ref<Text> tf_title;
  Ref<Rect> layout;
  void SetData(const std::string& key, float width, const Ref<Object>& parent);
  FIELDS(BuildTimelineUI, Component, tf_title, layout)
};
