// The wheel of an old ruin: a few turns a day, and the server says where it stops.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/widgets/billboards.h"
#include "lib/ui/widgets/prize_wheel.h"

namespace M {
class JSONResponse;
}

class ExplorationRuinUI : public MUIItem {
 public:
  static constexpr const char* PREFIX = "X";
  Ref<Text> tf_limit, tf_refreshTime;
  Ref<DeterministicWheel> wheel;
  Color color1, color2;  // of its slices, in turn
  void SetData(), OnClickSpin(), Spin(int result);
  void SecondChangeHandler(), SpinCompleteHandler();
  void Created() override, Activated() override, Deactivated() override;
  bool IsReady() const { return isReady; }
  FIELDS(ExplorationRuinUI, MUIItem, tf_limit, tf_refreshTime, wheel, color1, color2)
  METHODS(ExplorationRuinUI, OnClickSpin)

 private:
  void OnAnswer(JSONResponse&);
  bool isReady = false;
  List<KeyValueData> rewards;  // told once the wheel has stopped
};

struct RuinStampUI : MBillboardItem {  // over a ruin, with a red dot
  Ref<MAlarmUI> alarm;
  void SetData() {}
  FIELDS(RuinStampUI, MBillboardItem, alarm)
};
