// Red dots: whatever wants attention below "MENU" lights the dot at "MENU".
#pragma once
#include "engine/app/object.h"

namespace M {

class MProperty;
struct MAlarmUI;

struct AlarmChecker {
  std::string path;  // what begins with it is checked
  std::function<bool(const std::string& path)> checkCallback;
  bool IsAlarm(const std::string& path) const { return checkCallback(path); }
  const std::string& GetPath() const { return path; }
};

class AlarmControl {
 public:
  static constexpr char SEPERATOR = '/';
  static void Init(), Dispose();
  static void BelongTo(const std::string& account);  // who plays on this device now: others have dots of their own

  // Raised until it is removed; a persistent one outlives the program.
  static void AddAlarm(const std::string& path, bool isPersistance = false);
  static void RemoveAlarm(const std::string& path, bool isPersistance = false);
  static void RemoveAllAlarmStartWith(const std::string& prefix, bool isPersistance = false);  // the store stays
  static void CheckAndRemoveAlarm(const AlarmChecker&);

  // For content of a time in server milliseconds, until it is read. Older content stays read, also after a restart.
  static void SetAlarm(const std::string& path, int64_t time);
  static void ReadAlarm(const std::string& path), ReadAlarm(const std::string& path, int64_t time);

  static int Count(const std::string& path);  // alarms there and below
  static void Regist(MAlarmUI&), Unregist(MAlarmUI&);

 private:
  struct AlarmData {
    bool activeSelf = false;
    int count = 0;
    int64_t time = 0;
    List<Ref<MAlarmUI>> alarms;
    void Light();
  };
  static void Raise(AlarmData&), Lower(AlarmData&);
  static MProperty& AlarmProperty();
  static Dict<std::string, AlarmData> _alarmDataDic;
  static std::string account;  // empty: nobody's
};

struct MAlarmUI : Component {  // a dot on a screen
  bool isAlarm = false, autoRegist = true;
  std::string _path;
  Ref<Object> alarmGO;
  Event<> OnEvent, OffEvent;
  const std::string& Path() const { return _path; }
  bool IsRegisted() const { return _isRegisted; }
  void SetData(const std::string& path), SetAlarm(bool isAlarm);
  void Created() override, Activated() override, Deactivated() override, Destroyed() override;
  FIELDS(MAlarmUI, Component, autoRegist, _path, alarmGO, OnEvent, OffEvent)

 private:
  friend AlarmControl;
  void Refresh();
  bool _isRegisted = false;
};

}
