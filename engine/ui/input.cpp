#include "engine/ui/input.h"

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/ui/fingers.h"
#include "engine/ui/hit.h"

namespace M {

namespace {

constexpr float still = 10;   // canvas units that a finger may tremble
constexpr float drift = 120;  // and that a button may move beneath it, as in a window that still comes up

std::map<int, Finger> fingers;
std::vector<Ref<Touches>> inOrder;  // who is asked first
List<Touch> waiting;  // for the next frame, from whoever came down after a tap: it may have opened a window over all

void Send(const Lease<Object>& node, Act act, const Pointer& pointer) {
  if (!node) return;
  std::vector<Lease<Component>> users;
  for (Component* component : node->Components())
    if (component->Running() || pointer.cancelled)
      if (auto* user = component->As<PointerUser>(); user && user->Takes(act))
        users.push_back(Ref<Component>(component));
  for (auto& user : users)
    if (user) Quietly(user->GetType().name, [&] { user->As<PointerUser>()->On(act, pointer); });
}

bool ForScreens(const Touches& layer) { return !layer.camera.GetLife(); }
bool IsOnScreens(const Finger& finger) { return !finger.layer || ForScreens(*finger.layer); }

void Cancel(Finger& finger, const Object* node) {  // for this node; the others go on
  Pointer pointer = finger.pointer;
  pointer.cancelled = true;
  const auto holds = [&](const Lease<Object>& one) { return one && one.Get() == node; };
  if (holds(finger.click)) finger.click = {};
  if (holds(finger.up)) Send(std::exchange(finger.up, {}), Act::Up, pointer);
  if (!holds(finger.drag)) return;
  const Lease<Object> drag = std::exchange(finger.drag, {});
  if (std::exchange(finger.dragging, false)) Send(drag, Act::EndDrag, pointer);
  finger.isFree = IsOnScreens(finger);
}

struct Grip : Component {  // on whatever holds a pointer: tells when it can't any longer
  void Deactivated() override {
    for (auto& [id, finger] : fingers) Cancel(finger, object.Get());
  }
};

void Hold(const Lease<Object>& node) {
  if (node && !node->Get<Grip>()) node->Add<Grip>();
}

bool TakesInput(const Object& node) {
  for (const Object* here = &node; here; here = here->Parent().Get())
    if (auto group = here->Get<Group>(); group && group->Enabled() && !group->takes) return false;
  return true;
}

void DropWhoStopped(Finger& finger) {
  const auto check = [&](Lease<Object> node, Act act) {
    if (node && !(Takes(*node, act) && TakesInput(*node))) Cancel(finger, node.Get());
  };
  check(finger.up, Act::Up);
  check(finger.click, Act::Click);
  check(finger.drag, Act::Drag);
}

bool IsFar(const Pointer& pointer) { return glm::distance(pointer.pos, pointer.press) > still * Ui::Factor(); }

Struck Strike(Finger& finger, Vec2 pixel) {  // the first layer that hits something keeps the finger
  bool asked = false;
  const auto screens = [&] {
    if (!std::exchange(asked, true)) return StrikeScreens(pixel);
    return Struck{};
  };
  const auto present = inOrder;
  if (std::none_of(present.begin(), present.end(), [](auto& layer) { return layer && ForScreens(*layer); }))
    if (auto struck = screens()) return struck;
  for (auto& layer : present) {
    if (!layer) continue;
    if (auto struck = ForScreens(*layer) ? screens() : StrikeWorld(*layer, pixel)) {
      finger.layer = layer;
      return struck;
    }
  }
  return {};
}

// A thumb that taps on means what it has tapped, never what has come up or been uncovered beneath it since.
struct {
  double time = -1;   // of the next frame: since then one sees what it has opened
  Vec2 place{-1e6f};  // nowhere
  bool isOfThisFrame = false;
  Lease<Tap> thing;       // that the first of the quick taps meant in the world
  Lease<Object> pressed;  // by the last of them that meant something
  Lease<Object> beneath;  // what another tap there would press by now
  double since = -1;      // when that came
} lastTap;

constexpr float thumb = 80;      // canvas units that one wanders while it taps on
constexpr double moment = 0.35;  // seconds: to see what has come, and for the thumb to stop

bool IsNear(Vec2 pixel, float reach = thumb) { return glm::distance(pixel, lastTap.place) < reach * Ui::Factor(); }
bool IsQuick(Vec2 pixel, float reach = thumb) {
  constexpr double quick = 0.3;  // seconds
  return std::abs(Time::Real() - lastTap.time) < quick && IsNear(pixel, reach);
}

void RememberTap(const Finger& finger) {
  const Vec2 pixel = finger.pointer.pos;
  if (finger.pressed)
    lastTap = {.place = pixel, .thing = finger.first, .pressed = finger.pressed, .beneath = finger.pressed};
  lastTap.isOfThisFrame |= IsNear(pixel);  // the thumb goes on, also when it has pressed nothing
}

// The world is one, however it glides. None: a cover or a closing window, which only stops fingers for a moment.
Ref<Object> WhatTakes(const Finger& finger, const Struck& struck) {
  if (!struck || !struck.takes) return {};
  if (!IsOnScreens(finger)) return finger.layer->object;
  const Ref<Object> button = Taker(struck.node.Get(), Act::Click);
  return button ? button : struck.node.Get();
}

void LookBeneathTheThumb() {
  constexpr double stopped = 1;  // seconds
  if (Time::Real() > lastTap.time + stopped) {
    lastTap = {};
    return;
  }
  for (auto& [id, finger] : fingers)
    if (finger.click && finger.click == lastTap.pressed) return;  // it only shrinks beneath the thumb
  Finger next;
  const Struck struck = Strike(next, lastTap.place);
  const Lease<Object> now = WhatTakes(next, struck);
  if (!now || now == lastTap.beneath) return;
  lastTap.beneath = now;
  lastTap.since = now == lastTap.pressed ? -1 : Time::Real();
}

bool IsMeant(const Lease<Object>& pressed, Vec2 pixel) {
  return !IsQuick(pixel) || pressed == lastTap.pressed || Time::Real() >= lastTap.since + moment;
}

// Two taps strike a foe. After the first the view may glide on, and the second meets bare ground. What only passes
// beneath a thumb that taps its way along the ground is not remembered.
void TakeAim(Finger& finger, const Struck& struck) {
  const Vec2 pixel = finger.pointer.pos;
  const Lease<Tap>& thing = lastTap.thing;
  const bool isGround = struck.node.Get() == finger.layer->object.Get();
  finger.tap = struck.node->Above<Tap>();
  if (isGround && thing && thing->Running() && IsQuick(pixel, thumb / 2)) finger.tap = thing;
  finger.first = !isGround && thing && IsQuick(pixel) ? thing : finger.tap;
}

void Press(int id, Vec2 pos) {
  if (!Input::many && !fingers.empty()) return;
  Finger& finger = fingers[id] = {};
  finger.since = Time::Real();
  finger.pointer = {id, static_cast<int>(fingers.size()), pos, pos, Vec2(0), false};
  for (auto& [other, one] : fingers) one.pointer.count = finger.pointer.count;
  const Pointer pointer = finger.pointer;
  for (auto& layer : std::vector(inOrder))
    if (layer && ForScreens(*layer)) layer->onBegan(pointer);

  const Struck struck = Strike(finger, pos);
  if (!struck || !struck.takes) return;
  const Lease<Object> pressed = WhatTakes(finger, struck);
  if (IsMeant(pressed, pos)) finger.pressed = pressed;  // else it may still drag
  if (finger.layer && !ForScreens(*finger.layer)) {
    finger.isFree = false;
    finger.layer->onBegan(pointer);
    if (finger.pressed) TakeAim(finger, struck);
    finger.point = struck.point;
  }
  if (!struck.node) return;
  Lease<Object> down = Taker(struck.node.Get(), Act::Down);
  finger.up = Taker(struck.node.Get(), Act::Up);
  finger.click = Taker(struck.node.Get(), Act::Click);
  if (finger.click && !finger.pressed) down = finger.up = finger.click = {};
  if (finger.click) {
    finger.held = finger.click->ToLocal(Ui::ToWorld(pos));
    finger.place = finger.click->Pos();
  }
  finger.drag = Taker(struck.node.Get(), Act::Drag);
  if (down || finger.up || finger.click || finger.drag) finger.isFree = false;
  Hold(finger.up);
  Hold(finger.click);
  Hold(finger.drag);
  Send(down, Act::Down, pointer);
}

// A thumb that came down a moment too early, on what covered the world, needn't come down again: it may drag there, but
// not tap. Nor need one whose ground has gone, as on a journey: it begins anew where it is by now.
void TakeHoldOfTheWorld(Finger& finger) {
  const bool hadGround = finger.layer.GetLife() && !(finger.layer && finger.layer->Running());
  if (hadGround) {
    finger.pointer.press = finger.pointer.pos;
    finger.far = false;
  }
  Finger now;
  if (!(finger.isFree || hadGround) || !Strike(now, finger.pointer.press)) return;
  if (!now.layer || ForScreens(*now.layer)) return;
  finger.layer = now.layer;
  finger.isFree = false;
}

bool AtOnce(const Object& node) {
  for (Component* component : node.Components())
    if (auto* user = component->As<PointerUser>(); user && component->Running() && user->AtOnce()) return true;
  return false;
}

void Move(Finger& finger, Vec2 pos) {
  Pointer& pointer = finger.pointer;
  pointer.move = pos - pointer.pos;
  pointer.pos = pos;
  if (pointer.move == Vec2(0)) return;
  const bool far = finger.far |= IsFar(pointer);
  if (far) finger.tap = {};
  if (!finger.drag) return;
  if (far) {
    if (finger.click != finger.drag) finger.click = {};
    if (finger.up && finger.up != finger.drag) Send(std::exchange(finger.up, {}), Act::Up, Pointer(pointer));
  }
  if (finger.drag && !finger.dragging && (far || AtOnce(*finger.drag))) {
    finger.dragging = true;
    Send(finger.drag, Act::BeginDrag, Pointer(pointer));
  }
  if (finger.dragging) Send(finger.drag, Act::Drag, Pointer(pointer));
}

bool IsClicked(const Object& node, const Struck& struck) {
  return struck && struck.takes && Taker(struck.node.Get(), Act::Click).Get() == &node;
}
// A finger that lay still has what it pressed, also when that has shrunk or moved a bit from beneath it: unless
// something has come in front of it there, and of the point that was pressed.
bool IsStillOn(const Object& node, const Finger& finger) {
  const Vec2 pixel = finger.pointer.pos;
  const bool isNear = glm::distance(node.Pos(), finger.place) <= drift;  // the rim of a large one goes further
  if (!finger.far && isNear && IsOnScreens(finger))
    return IsClicked(node, StrikeScreens(pixel, &node)) ||
           IsClicked(node, StrikeScreens(Ui::ToPixel(node.ToWorld(finger.held))));
  Finger again;
  return IsClicked(node, Strike(again, pixel));
}

void Release(Finger& finger, Vec2 pos, bool cancelled) {
  finger.isLifted = true;
  Pointer pointer = finger.pointer;
  pointer.move = pos - pointer.pos;
  pointer.pos = pos;
  pointer.cancelled = cancelled;
  finger.pointer = pointer;
  finger.far |= IsFar(pointer);
  Send(std::exchange(finger.up, {}), Act::Up, pointer);
  const Lease<Object> click = std::exchange(finger.click, {});
  const bool clicks = click && !cancelled && IsStillOn(*click, finger);
  const bool isShort = Time::Real() < finger.since + moment;  // who lay there for longer has seen what came meanwhile
  const bool isTap = clicks || finger.tap || (isShort && !finger.far);
  if (isTap && !cancelled) RememberTap(finger);
  if (clicks) Send(click, Act::Click, pointer);
  const Lease<Object> drag = std::exchange(finger.drag, {});
  if (std::exchange(finger.dragging, false)) Send(drag, Act::EndDrag, pointer);
  if (const Lease<Tap> tap = std::exchange(finger.tap, {}); tap && tap->Running() && !cancelled)
    tap->onTap(finger.point);
}

void HandOut(const Touch& touch) {
  const auto& [what, id, pos] = touch;
  if (what == Touch::Down) {
    if (auto old = fingers.find(id); old != fingers.end()) {
      Release(old->second, pos, true);
      fingers.erase(id);
    }
    Press(id, pos);
    return LeaveUntouchedField();
  }
  auto found = fingers.find(id);
  if (found == fingers.end()) return;
  DropWhoStopped(found->second);
  if (what == Touch::Move) return Move(found->second, pos);
  Release(found->second, pos, what == Touch::Cancel);
  fingers.erase(id);
  for (auto& [other, one] : fingers) one.pointer.count = static_cast<int>(fingers.size());
}

}

// The mouse's wheel moves the list under the pointer; over the world it is two fingers that part.
void TurnWheel(float notches, Vec2 pixel) {
  Finger none;
  const Struck struck = notches != 0 ? Strike(none, pixel) : Struck{};
  if (!struck || !struck.takes) return;
  if (none.layer && !ForScreens(*none.layer)) {
    for (auto& pinch : Object::All<Pinch>())
      if (pinch && pinch->object->Above<Touches>() == none.layer) pinch->Turn(notches, pixel);
    return;
  }
  Ref<Object> node = struck.node.Get();
  while (node && !(node->Get<Scroll>() && node->Get<Scroll>()->Turn(notches))) node = node->Parent();
}

std::map<int, Finger>& Fingers() { return fingers; }

void HandOutPointers() {
  if (std::exchange(lastTap.isOfThisFrame, false)) lastTap.time = Time::Real();
  LookBeneathTheThumb();
  for (auto& [id, finger] : fingers) DropWhoStopped(finger);
  List<Touch> touches = std::exchange(waiting, {});
  for (const Touch& touch : TheDeviceInput().touches) touches.push_back(touch);
  for (const Touch& touch : touches) {
    const bool waits = !waiting.empty() || (touch.what == Touch::Down && lastTap.isOfThisFrame);
    if (waits)
      waiting.push_back(touch);
    else
      HandOut(touch);
  }
  for (auto& [id, finger] : fingers) TakeHoldOfTheWorld(finger);
  TurnWheel(TheDeviceInput().wheel, TheDeviceInput().wheelAt);
  StepGestures();
  HandOutKeys();
}

void LetGoOfAll() {
  waiting.clear();
  for (auto& [id, finger] : std::exchange(fingers, {})) Release(finger, finger.pointer.pos, true);
  lastTap = {};
  StepGestures();
}

void Touches::Activated() {
  if (std::find(inOrder.begin(), inOrder.end(), Ref<Touches>(this)) == inOrder.end()) inOrder.push_back(this);
}
void Touches::Deactivated() { Remove(); }
void Touches::Insert(int index) {
  Remove();
  std::erase_if(inOrder, [](auto& layer) { return !layer; });
  inOrder.insert(inOrder.begin() + std::clamp<int>(index, 0, inOrder.size()), this);
}
void Touches::Remove() { std::erase(inOrder, Ref<Touches>(this)); }

bool Input::many = true;
bool Input::Back() { return TheDeviceInput().back; }
float Input::Wheel() { return TheDeviceInput().wheel; }
double Input::Since() {
  for (auto& [id, finger] : fingers)
    if (finger.isLifted) return finger.since;
  return Time::Real();
}
bool Input::MissedWhatCame(double time) {
  constexpr double quick = 0.4;  // seconds
  return Since() <= time + quick;
}
List<Pointer> Input::Fingers() {
  List<Pointer> down;
  for (auto& [id, finger] : fingers)
    if (!finger.isLifted) down.push_back(finger.pointer);
  return down;
}

}
