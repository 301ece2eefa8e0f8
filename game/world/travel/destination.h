// Says where a journey leads, on the picture that covers it, with my hero aboard.
#pragma once
#include "engine/ui/draw.h"
#include "game/presentation/model_viewer_ui.h"

struct Destination : Component {
  Ref<Object> words;           // hidden while nobody knows yet
  Ref<Text> tf_place, tf_tip;  // the second for whoever has to wait
  Ref<ModelViewerUI> ship;
  void Activated() override, EachFrame() override;
  FIELDS(Destination, Component, words, tf_place, tf_tip, ship)
};
