// The coast that full screens end with. It lies behind everything and takes only the room that a page leaves: it sinks
// as the page grows.
#pragma once
#include "engine/ui/rect.h"
#include "game/game.h"

struct Shore : Component {
  Ref<Rect> coast;  // as high as its trees
  Ref<Object> land;
  Ref<Group> sun, clouds;  // each comes with the room that it needs
  float foot = 0;          // how much a side menu covers, or what else lies along the lower edge
  void LateFrame() override;
  FIELDS(Shore, Component, coast, land, sun, clouds, foot)

 private:
  float Room() const;
  float room = 0;
};
