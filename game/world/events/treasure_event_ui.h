// A search that takes its time; then it sends itself.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/input.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class SpotObject;

class TreasureEventUI : public MUIItem {
 public:
  Ref<Slider> slider;
  float searchDuration = 2;
  void SetData(SpotObject&, const std::string& eventKey);
  void Close() override;
  FIELDS(TreasureEventUI, MUIItem, slider, searchDuration)

 private:
  void StopSearch(), Found();
  Ptr<Tween> search;
};
