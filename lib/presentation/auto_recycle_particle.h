// An effect from the pool: it waits, plays, perhaps flies, and goes back when its last particle has gone.
#pragma once
#include "engine/app/tween.h"
#include "engine/picture/particles.h"
#include "lib/core/object_pool.h"

namespace M {

ENUM(PARTICLE_MODE, NORMAL = 0, MOVE_FORWARD = 1, FOLLOW = 10, FOLLOW_AND_DESTROTY = 11,
     FOLLOW_AND_DESTROTY_FROM_SOURCE = 12, BEZIER = 20, PARABOLA = 21)
ENUM(ATTACH_TARGET, NONE = 0, WORLD = 1, SOURCE = 2, CHARACTER_HEAD = 3, CHARACTER_ROTATE = 4, GROUND = 10)

class AutoRecycleParticle : public Component, public IObjectPoolItem {
 public:
  List<Ref<Particles>> particleList;  // without any, all below
  PARTICLE_MODE mode = PARTICLE_MODE::NORMAL;
  ATTACH_TARGET attach = ATTACH_TARGET::WORLD;
  float delay = 0, duration = 1;
  enum SPACE_MODE : int { LOCAL, WORLD, UI } spaceMode = WORLD;
  Vec3 offset{0};
  bool lookForward = false;  // a following effect turns to where it flies
  Event<> OnStart, OnStop;
  NAMES(SPACE_MODE, LOCAL, WORLD, UI)
  FIELDS(AutoRecycleParticle, Component, particleList, mode, attach, delay, duration, spaceMode, offset, lookForward,
         OnStart, OnStop)

  // Settings made in the frame of the creation count for this run. None: no such template, which is logged.
  static Lease<AutoRecycleParticle> Create(const std::string& path, Ref<Object> parent = {});
  static Lease<AutoRecycleParticle> CreateWithSetPosition(const std::string& path, Ref<Object> parent);
  // The same in silence. Without `copyPlacement` whoever calls this places it.
  static Lease<AutoRecycleParticle> Spawn(const std::string& path, Ref<Object> parent, bool copyPlacement);

  void Play(), Stop(), StopImmediate();  // Stop: no new particles, but those in the air live on
  void SetPosition(Ref<Object> standard);
  void SetPosition(float x, float y, float z) { object->SetPos({x, y, z}); }
  void SetLocalPosition(float x, float y, float z) { object->SetLocalPos({x, y, z}); }
  void SetRotation(float x, float y, float z) { object->SetTurn(FromAngles({x, y, z})); }
  void SetLocalRotation(float x, float y, float z) { object->SetLocalTurn(FromAngles({x, y, z})); }
  void SetDelay(float seconds) { _currentDelay = seconds; }
  void SetDuration(float seconds) { _currentDuration = seconds; }  // 0: until it is stopped
  void SetCurve(Ease curve) { _curve = std::move(curve); }
  void SetMode(PARTICLE_MODE mode) { _mode = mode; }
  void SetMoveForward(float speed);
  void SetFollowTarget(Lease<Object> target, Vec3 offset, float speed, bool arrivalDestroy);
  void SetBezireTarget(Lease<Object> target, Vec3 offset, float amplify, float moveDuration);
  void SetParabolaTarget(Lease<Object> target, float height, float moveDuration);
  Lease<Object> Target() const { return _target; }
  METHODS(AutoRecycleParticle, Play, Stop, StopImmediate)

  void Created() override;
  void EachFrame() override;
  void OnRecycle() override;

 private:
  enum STATE { READY = 1, PLAY, WAIT_FOR_PLAY, WAIT_FOR_RECYCLE } _state = READY;
  Task<> Live();
  void Fly(), Follow(), EndLife(), Recycle();
  bool SetFlight(PARTICLE_MODE, Lease<Object> target, Vec3 offset, float moveDuration);

  PARTICLE_MODE _mode = PARTICLE_MODE::NORMAL;
  Lease<Object> _target;
  Vec3 _targetOffset{0}, _offset{0};
  float _speed = 0, _moveDuration = 0, _deltaLength = 0, _currentDelay = 0, _currentDuration = 0;
  Ptr<Tween> _moveTween;
  Task<> _life;
  std::optional<Ease> _curve;
};

}
