/*
 * Shows queued alarms one after another, never two at once from here. Regist only queues;
 * ShowStart sets the row going unless one is already being presented. Each alarm counts down its
 * own time, closes and calls up the next, until the queue is empty.
 */
#include "game/ui/notices/top_alarm_cell.h"

#include "engine/app/frame.h"
#include "engine/ui/draw.h"
#include "lib/ui/mui_manager.h"

constinit List<TopAlarmCell::AlarmData> TopAlarmCell::alarmDatas;
constinit Lease<TopAlarmCell> TopAlarmCell::shown;

void TopAlarmCell::Regist(const std::string& title, const std::string& description) {
  alarmDatas.push_back({title, description});
}
void TopAlarmCell::ShowStart() {
  if (!IsPresentation()) ShowNext();
}
void TopAlarmCell::ShowNext() {
  shown = {};
  if (alarmDatas.empty()) return;
  // A copy, because the entry is erased before its texts are used.
  const AlarmData next = alarmDatas.front();
  alarmDatas.erase(alarmDatas.begin());
  shown = MUIManager::AddAbsoluteUI<TopAlarmCell>();
  if (shown) shown->SetData(next.title, next.description);
}
void TopAlarmCell::SetData(const std::string& title, const std::string& description) {
  tf_title->text = title;
  tf_description->text = description;
  // From milliseconds to seconds: 2500 gives 2.5.
  left = static_cast<float>(duration) / 1000;
  ShowForce();
}
void TopAlarmCell::EachFrame() {
  // The first test keeps a finished cell from closing again and skipping an alarm. With .01 left,
  // a frame of .016 brings it below zero, and it closes once.
  if (left <= 0 || (left -= Time::Frame()) > 0) return;
  Close();
  ShowNext();
}
