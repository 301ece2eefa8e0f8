// Says where a journey leads, on the picture that covers it.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"

struct Destination : Component {
  Ref<Object> words;  // hidden while nobody knows yet
  Ref<Text> tf_place;
  void EachFrame() override;
  FIELDS(Destination, Component, words, tf_place)
};
