/*
 * Keeps a tree of alarms by path, in which each node counts what is raised at it and below, and
 * lights the dots bound to it while the count is above 0. Alarms come in two kinds: those raised
 * until removed, and those with a time, which last until read. Both raise and lower every prefix
 * of their path. The store holds 0 for a persistent raised alarm and the time for one that was
 * read, under a name of its own for each account.
 */
#include "lib/ui/alarm_control.h"

#include "lib/app/property.h"
#include "lib/core/time_control.h"

namespace M {

constinit Dict<std::string, AlarmControl::AlarmData> AlarmControl::_alarmDataDic;
std::string AlarmControl::account;

namespace {
// "MENU/SHOP/NEW" gives "MENU", "MENU/SHOP" and "MENU/SHOP/NEW".
List<std::string> Prefixes(const std::string& path) {  // the root first, then down to the path itself
  List<std::string> prefixes;
  for (size_t end = 0; (end = path.find(AlarmControl::SEPERATOR, end)) != path.npos; ++end)
    prefixes.push_back(path.substr(0, end));
  prefixes.push_back(path);
  return prefixes;
}
}

MProperty& AlarmControl::AlarmProperty() {
  return MProperty::Get(account.empty() ? "ALARM" : "ALARM_" + account, MProperty::PERSISTANT);
}

void AlarmControl::Init() {
  // A stored time only says up to when the path was read and lights nothing; a stored 0 raises the
  // alarm again. It needn't be written back, so AddAlarm is called without persistence.
  for (auto& key : AlarmProperty().GetKeys())
    if (const int64_t time = AlarmProperty().GetLong(key))
      _alarmDataDic[key].time = time;
    else
      AddAlarm(key);
}
void AlarmControl::BelongTo(const std::string& id) {
  if (id == account) return;
  // The nodes stay, because the dots on the screens are bound to them; only their state is wiped.
  // The former account's store isn't touched.
  for (auto& path : _alarmDataDic.Keys()) {
    AlarmData& data = _alarmDataDic[path];
    data.activeSelf = false;
    data.count = 0;
    data.time = 0;
    data.Light();
  }
  // Must come before Init, since the store's name is made from the account.
  account = id;
  Init();
}
void AlarmControl::Dispose() {
  for (auto& [path, data] : std::exchange(_alarmDataDic, {}))
    for (auto& badge : data.alarms)
      if (badge) badge->_isRegisted = false;
}

// ---------------------------------------------------------------- nodes

void AlarmControl::AlarmData::Light() {
  std::erase_if(alarms, [](auto& badge) { return !badge; });
  const bool lit = count > 0;
  for (auto& badge : List(alarms))  // an event of one may close the screen of another
    if (badge) badge->SetAlarm(lit);
}
void AlarmControl::Raise(AlarmData& data) {
  // Every raise lights the dots again and so fires their OnEvent, not just the first one.
  ++data.count;
  data.Light();
}
void AlarmControl::Lower(AlarmData& data) {
  if (data.count > 0) --data.count;
  // The dots go out only with the last alarm: with "MENU/A" and "MENU/B" raised, "MENU" counts 2
  // and stays lit when A is removed.
  if (data.count == 0) data.Light();
}
int AlarmControl::Count(const std::string& path) {
  const AlarmData* data = _alarmDataDic.Find(path);
  return data ? data->count : 0;
}

// ---------------------------------------------------------------- raised

void AlarmControl::AddAlarm(const std::string& path, bool isPersistance) {
  // activeSelf marks an alarm raised at this very path, so that it is counted once however often
  // it is added. A node that is lit only from below can still be raised itself.
  if (path.empty() || _alarmDataDic[path].activeSelf) return;
  if (isPersistance) AlarmProperty().SetProperty(path, int64_t{0});
  _alarmDataDic[path].activeSelf = true;
  for (auto& prefix : Prefixes(path)) Raise(_alarmDataDic[prefix]);
}

void AlarmControl::RemoveAlarm(const std::string& path, bool isPersistance) {
  const AlarmData* raised = _alarmDataDic.Find(path);
  if (path.empty() || !raised || !raised->activeSelf) return;
  if (isPersistance) AlarmProperty().Remove(path);
  _alarmDataDic[path].activeSelf = false;
  // An event fired by Lower may have changed the dictionary, and [] would create a missing node
  // anew.
  for (auto& prefix : Prefixes(path))
    if (_alarmDataDic.Find(prefix)) Lower(_alarmDataDic[prefix]);
}

void AlarmControl::RemoveAllAlarmStartWith(const std::string& prefix, bool) {
  for (auto& path : _alarmDataDic.Keys()) {
    // Compares plain text and not whole names: "MENU" also takes in "MENU2/A".
    if (!path.starts_with(prefix)) continue;
    AlarmData& data = _alarmDataDic[path];
    data.activeSelf = false;
    data.count = 0;
    data.Light();
  }
}

void AlarmControl::CheckAndRemoveAlarm(const AlarmChecker& checker) {
  // The callback is also asked about nodes that exist only as parents or for a dot; RemoveAlarm
  // passes over those that weren't raised themselves. What is removed leaves the store too.
  for (auto& path : _alarmDataDic.Keys())
    if (path.starts_with(checker.GetPath()) && !checker.IsAlarm(path)) RemoveAlarm(path, true);
}

// ---------------------------------------------------------------- read once

void AlarmControl::SetAlarm(const std::string& path, int64_t time) {
  if (path.empty()) return;
  // Content counts as new only if it is later than what was last told or read, and only while the
  // path is dark. After reading at 500, a time of 500 changes nothing and 600 lights the dots.
  if (const AlarmData* data = _alarmDataDic.Find(path); data && (data->count > 0 || data->time >= time)) return;
  for (auto& prefix : Prefixes(path)) {
    AlarmData& data = _alarmDataDic[prefix];
    data.time = time;
    Raise(data);
  }
}

void AlarmControl::ReadAlarm(const std::string& path) {  // all that was told of, though this clock may be behind
  const AlarmData* told = _alarmDataDic.Find(path);
  // Told at 900 while the clock says 850, it is read at 900; 850 would be turned away as too old.
  ReadAlarm(path, std::max(TimeControl::ServerUTCTime(), told ? told->time : 0));
}
void AlarmControl::ReadAlarm(const std::string& path, int64_t time) {
  const AlarmData* read = _alarmDataDic.Find(path);
  if (!read || time < read->time) return;
  // Settled once for the whole path: if it wasn't lit, its parents keep the counts they owe to
  // other alarms.
  const bool counted = read->count > 0;
  AlarmProperty().SetProperty(path, time);
  for (auto& prefix : Prefixes(path)) {
    AlarmData& data = _alarmDataDic[prefix];
    data.time = time;
    if (counted) Lower(data);
  }
}

// ---------------------------------------------------------------- dots

void AlarmControl::Regist(MAlarmUI& badge) {
  AlarmData& data = _alarmDataDic[badge._path];
  if (std::find(data.alarms.begin(), data.alarms.end(), Ref<MAlarmUI>(&badge)) == data.alarms.end())
    data.alarms.push_back(&badge);
  // Set before SetAlarm, whose event may bind the dot to another path; SetData must then know that
  // it has to leave this one.
  badge._isRegisted = true;
  badge.SetAlarm(data.count > 0);
}
void AlarmControl::Unregist(MAlarmUI& badge) {
  if (_alarmDataDic.Find(badge._path)) std::erase(_alarmDataDic[badge._path].alarms, Ref<MAlarmUI>(&badge));
  badge._isRegisted = false;
}

void MAlarmUI::Created() {
  if (alarmGO) alarmGO->SetActive(false);
  if (autoRegist && !_path.empty()) SetData(std::string(_path));
}
void MAlarmUI::Activated() { Refresh(); }
void MAlarmUI::Deactivated() {
  if (alarmGO) alarmGO->SetActive(false);
}
void MAlarmUI::Destroyed() {
  if (_isRegisted) AlarmControl::Unregist(*this);
}

void MAlarmUI::SetData(const std::string& path) {
  // Must happen while _path is still the old one, as Unregist finds the node by it.
  if (_isRegisted) AlarmControl::Unregist(*this);
  _path = path;
  if (!path.empty()) return AlarmControl::Regist(*this);
  isAlarm = false;
  Refresh();
}
void MAlarmUI::SetAlarm(bool on) {
  isAlarm = on;
  Refresh();
  if (on)
    OnEvent();
  else
    OffEvent();  // may bind it to another path
}
void MAlarmUI::Refresh() {
  // On a hidden screen only isAlarm is kept; Activated calls this again and shows it then.
  if (alarmGO && object->ActiveInTree()) alarmGO->SetActive(isAlarm);
}

}
