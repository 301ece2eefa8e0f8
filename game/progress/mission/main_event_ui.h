// What is on: events of a period, the day and the league, each with the time that is left.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/util/calendar.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_item.h"

// Forward declarations suffice here because the three types are named only inside Ref and Ptr; a
// source file that reads their members needs the full headers.
struct GaugeUI;
struct MissionAssetData;
struct MissionValueData;

ENUM(EVENT_TYPE, DAILY, LEAGUE, PERIOD)

struct EventControl {                                    // which detail screen was asked for
  static constexpr int64_t STAYS = 100 * Calendar::DAY;  // what lasts longer needs no clock
  // Static, as is DetailUI, so there is one request for the whole program: asking for another
  // event overwrites the last.
  static EVENT_TYPE DetailUIType;
  static std::string DetailUI;
  static Lease<MUIItem> CreateEventUI(), CreateFixEventUI();  // none: it has none
};

class MainEventItemUI : public MUIItem {  // one event
 public:
  // These must match the paths that MissionControl builds: EVENT_ALARM is the same text as its
  // ALARM_PERIOD, and DAILY_ALARM is its ALARM_DAILY without the closing slash, so it names the
  // parent of paths such as "mission/daily/D_POINT".
  static constexpr const char *EVENT = "EVENT_", *EVENT_ALARM = "event/", *DAILY_ALARM = "mission/daily";
  Ref<Text> tf_title, tf_description, tf_timeLimit;
  Ref<Image> eventImage;
  Ref<Object> prizeContainer, timeGO, lockGO;
  Ref<MAlarmUI> alarmUI;
  EVENT_TYPE eventType = EVENT_TYPE::PERIOD;
  std::string eventID;
  void SetData(EVENT_TYPE, const std::string& eventID), UpdateTime(), OnClick();
  FIELDS(MainEventItemUI, MUIItem, tf_title, tf_description, tf_timeLimit, eventImage, prizeContainer, timeGO, lockGO,
         alarmUI, eventType, eventID)
  METHODS(MainEventItemUI, OnClick)

 private:
  bool IsLocked() const;
  int64_t LeftTime() const;
  List<KeyValueData> Prizes() const;
};

class MainEventUI : public MUIItem {
 public:
  Ref<Object> periodContainer;
  List<Ref<MainEventItemUI>> fixItemList;  // the template's own
  static Lease<MainEventUI> Create();
  void SetData(), Activated() override, Deactivated() override, OnBack() override;
  // Goes through OnBack, so the close button and the back action leave by the same way.
  void OnClickClose() { OnBack(); }
  FIELDS(MainEventUI, MUIItem, periodContainer, fixItemList)
  METHODS(MainEventUI, OnClickClose)

 private:
  void Tick();
  // Kept out of FIELDS, unlike fixItemList, whose rows come with the template.
  List<Lease<MainEventItemUI>> periodItemList;
};

class EventMissionItemUI : public MUIItem {  // a mission of an event
 public:
  enum TYPE : int { NORMAL, DAILTY_TIME, FIXED_TIME };
  Ref<Text> tf_title, tf_description, tf_progress, tf_lastDone, tf_time;
  Ref<GaugeUI> gauge;
  Ref<Object> rewardContainer, bt_progress, bt_done, bt_lastDone, dim, timeBoarder, timeBoarderSpace;
  void SetDate(const Ptr<MissionValueData>&), Refresh(), TimeHandler(), OnClickDone();
  void OnClickMove() {}
  void Activated() override, Deactivated() override;
  // Ignores what changed and redraws the whole row, so Refresh must work from _data and _assetData
  // alone.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  // A renamed member has to be renamed in this list too, odd spellings such as timeBoarder
  // included.
  FIELDS(EventMissionItemUI, MUIItem, tf_title, tf_description, tf_progress, tf_lastDone, tf_time, gauge,
         rewardContainer, bt_progress, bt_done, bt_lastDone, dim, timeBoarder, timeBoarderSpace)
  METHODS(EventMissionItemUI, OnClickDone, OnClickMove)

 private:
  void ShowState(), ShowProgress();
  // Not in FIELDS, so it starts as NORMAL whatever the template holds.
  TYPE _missionType = NORMAL;
  Ptr<MissionValueData> _data;
  Ptr<MissionAssetData> _assetData;
};
