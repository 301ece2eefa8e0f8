// A guild's story map is cleared.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/scrolling.h"

// A screen that SetData fills and starts, and that OK and the back action leave in the same way,
// ending the exploration too.
class ClearUI : public MUIItem {
 public:
  Ref<Text> tf_map;
  Ref<MScrollRectTween> scrollRectTween;
  Ref<MUIItem> buttonContainerUI;
  void SetData(const std::string& mapKey);
  void OnClickOK() { OnBack(); }
  void OnBack() override, OnRecycle() override;
  FIELDS(ClearUI, MUIItem, tf_map, scrollRectTween, buttonContainerUI)
  METHODS(ClearUI, OnClickOK)

 private:
  Steps Reveal();
  // Kept so that OnRecycle can stop a reveal still under way.
  Ptr<MCoroutine> revealing;
};
