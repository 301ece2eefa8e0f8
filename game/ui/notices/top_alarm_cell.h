// Banners of lasting gains, one after the other.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Text;
}

class TopAlarmCell : public MUIItem {
 public:
  Ref<M::Text> tf_title, tf_description;
  int duration = 1500;                                                           // ms
  static void Regist(const std::string& title, const std::string& description);  // waits for ShowStart
  static void ShowStart(), ShowNext();
  static void Forget() { alarmDatas.clear(); }  // what still waits: another player may begin now
  static bool IsPresentation() { return bool(shown); }
  void SetData(const std::string& title, const std::string& description);
  void EachFrame() override;
  FIELDS(TopAlarmCell, MUIItem, tf_title, tf_description, duration)

 private:
  struct AlarmData {
    std::string title, description;
  };
  float left = 0;  // seconds, while it can be seen
  static List<AlarmData> alarmDatas;
  static Lease<TopAlarmCell> shown;
};
