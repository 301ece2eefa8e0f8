// Whatever pages there are, one after the other: each screen that covers the world, with each entry of its side menu,
// and each window that a button of theirs, or of the display, opens.
#pragma once
#include "engine/app/object.h"
#include "tests/play/evening.h"

namespace M {

struct Reachable {  // a button that a finger can press there
  Ref<Object> button;
  Vec2 pixel;
  std::string name;  // alike for cells of one list
};
using Covered = std::function<void(const Ref<Object>& button, const Ref<Object>& by)>;
std::vector<Reachable> ButtonsInReach(const Covered& covered = {});  // which is told of those that no finger reaches
void Press(const Reachable&);                                        // and waits for what it opens

void GoHome();  // to the display

struct Stop {
  std::string name, window;    // window: its own name; empty: a page
  std::function<void()> open;  // anew, from the world
};
using Visit = std::function<void(const Stop&)>;             // it is open
void VisitPages(const Visit&), VisitWindows(const Visit&);  // of windows each kind once

}
