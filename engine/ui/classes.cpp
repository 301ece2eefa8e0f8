#include "engine/ui/classes.h"

#include <set>

#include "engine/movement/animator.h"
#include "engine/movement/physics.h"
#include "engine/movement/timeline.h"
#include "engine/picture/models/figure.h"
#include "engine/picture/particles.h"
#include "engine/sound/sound.h"
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "engine/ui/markup/template.h"

namespace M {

namespace {

std::set<const Type*>& Ours() {
  static auto& ours = *new std::set<const Type*>;
  return ours;
}
template <class... T> void RegisterOurs() {
  Register<T...>();
  (Ours().insert(&TypeOf<T>()), ...);
}

}

void RegisterEngine() {
  if (!Ours().empty()) return;
  RegisterOurs<Rect, Canvas, Group, Image, Text, Flow, Clips>();
  RegisterOurs<Button, Slider, TextField, Scroll, Rows, Pager, Touches, Tap, SignOf, Pinch>();
  RegisterOurs<Camera, Light, Renderer, Figure, Held, Stage, Animator, Collider, Body, Particles, Timeline>();
  RegisterOurs<Listener, Heard>();
}

bool IsOfEngine(const Type& type) { return Ours().contains(&type); }

}
