// What hangs over spots: a sign with the spot's kind, name and countdown; the seconds left to an event.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/widgets/billboards.h"

class SpotObject;

class SpotSignboard : public MBillboardItem {
 public:
  Ref<Image> icon;
  Ref<Text> tf_name, tf_activeLeftTime;
  Ref<Object> gaugeGO, targetIconGO, activeLeftTimeGO;  // targetIconGO: the selection mark
  static Lease<SpotSignboard> Create(SpotObject&);
  void SetData(SpotObject&);
  void Refresh(), SetSelect(bool), SetFocus(bool);
  void OnClick() {}
  void RefreshLocale() override { Refresh(); }
  void OnRecycle() override;
  FIELDS(SpotSignboard, MBillboardItem, icon, tf_name, tf_activeLeftTime, gaugeGO, targetIconGO, activeLeftTimeGO)
  METHODS(SpotSignboard, OnClick)

 private:
  void CountDown(), StopTweens();
  Lease<SpotObject> spotObject;
  Ptr<Tween> nameTween, iconTween;
};

class TimeSignboard : public MBillboardItem {
 public:
  static constexpr std::string_view timeFormat = "{0}.<size=20>{1}</size>";  // seconds, tenths
  Ref<Text> tf_time;
  static Lease<TimeSignboard> Create(SpotObject&);
  void SetData(SpotObject&);
  void EachFrame() override;
  FIELDS(TimeSignboard, MBillboardItem, tf_time)

 private:
  int64_t eventTime = 0;
};
