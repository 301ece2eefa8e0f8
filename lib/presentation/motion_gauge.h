// A bar that glides to its new value, with the way still to go in another colour.
#pragma once
#include "engine/ui/draw.h"
#include "lib/ui/mui_item.h"

namespace M {

struct MotionGauge : MUIItem {
  enum VALUE_MODE : int { NONE, NORMAL, PERCENT } valueMode = NONE;  // the text beside it: none of ours, "5/10", "50%"
  Ref<Text> tf_value;
  Ref<Rect> gaugeTrans, gaugeAreaTrans, targetGaugeTrans;
  Ease targetEase;
  float targetDuration = 0.5f;
  bool isApplyValueUI = false;  // shows the difference above it
  Vec3 applyValueUIOffset{0};
  NAMES(VALUE_MODE, NONE, NORMAL, PERCENT)
  FIELDS(MotionGauge, MUIItem, valueMode, tf_value, gaugeTrans, gaugeAreaTrans, targetGaugeTrans, targetEase,
         targetDuration, isApplyValueUI, applyValueUIOffset)

  void Created() override;
  void SetData(float minValue, float maxValue, VALUE_MODE valueMode);
  float Value() const { return _value; }
  void SetValue(float value) {
    _value = value;
    OnUpdateGauge();
  }
  int SetTargetValue(float value);  // glides there; the difference, 0 when it is or was under way already
  void ResetTargetValue();          // stops where it is, for whoever has the bar next
  void Refresh() { OnUpdateGauge(); }
  void OnUpdateGauge();
  void SetText(const std::string& text);

 private:
  float WidthOf(float value) const;
  std::string ValueText() const;
  float _minValue = 0, _maxValue = 0, _range = 0, _value = 0;
  std::optional<float> targetValue;  // the last one reached, too
  Ptr<Tween> _gaugeTweener;
};

}
