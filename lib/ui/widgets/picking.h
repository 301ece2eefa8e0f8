// Fingers on solid things in the world, and on graphics that keep the world from hearing them.
#pragma once
#include "engine/movement/physics.h"
#include "engine/ui/input.h"
#include "lib/core/singleton.h"

namespace M {

struct Camera;

class MPickManager : public MSingletonWithComponent<MPickManager> {
 public:
  enum STATE { NONE, PRESS };
  using PickEvent = Callback<const Hit&>;
  static STATE state;
  static Hit lastPickedInfo;
  static float pickDelta;  // how far a finger may stray from where it came down and still pick
  void SetCamera(Ref<Camera> camera) { _camera = camera; }  // none: the game's
  void AddPressEvent(PickEvent action) { _pressHandler.Add(action); }
  void AddMoveEvent(PickEvent action) { _moveHandler.Add(action); }
  void AddReleaseEvent(PickEvent action) { _releaseHandler.Add(action); }
  void AddPickEvent(PickEvent action) { _pickHandler.Add(action); }
  void EachFrame() override;

 private:
  void Cast(Vec2 pixel), Release();
  Ref<Camera> _camera;
  Event<const Hit&> _pressHandler, _moveHandler, _releaseHandler, _pickHandler;
  Vec3 _pressPos{0};
};

struct MIEventListener {  // an interface for whatever follows fingers in the world
  virtual ~MIEventListener() = default;
  bool isEnableListen = true;
};
struct MEventBlocker : Component, PointerUser {
  List<Ref<Object>> eventListenerGOList;  // don't listen while a finger is down here
  bool Takes(Act act) const override { return act == Act::Down || act == Act::Up; }
  void On(Act, const Pointer&) override;
  FIELDS(MEventBlocker, Component, eventListenerGOList)
};

}
