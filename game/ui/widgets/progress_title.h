// A title with something that turns beside it, for as long as a feature is at work.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Text;
}

class ProgressTitleUI : public MUIItem {
 public:
  Ref<M::Text> tf_title;
  Ref<Object> imageTrans;
  float rotateSpeed = 1, angle = 0;  // degrees a second; degrees
  void SetData(const std::string& title);
  void EachFrame() override;  // also while the game is paused
  FIELDS(ProgressTitleUI, MUIItem, tf_title, imageTrans, rotateSpeed)
};

struct TitleControl {
  static inline Lease<ProgressTitleUI> CurrentProgressTitle;  // one at most
  static Lease<ProgressTitleUI> ShowProgressTitle(const std::string& title, float height);
  static void CloseProgressTitleUI();
};
