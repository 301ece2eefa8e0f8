/*
 * Runs a pooled particle effect from launch to return. Spawn copies the public settings into the
 * values of this run and starts Live, a task that waits a frame and the delay, launches a flight
 * if the mode asks for one, plays the systems and stops them when the duration is over. EachFrame
 * does the rest: it steers the following modes and gives the object back when no system has a
 * living particle. The two meet in _state. A target or delay has to be set before Live reads it,
 * which the frame of waiting makes possible.
 */
#include "lib/presentation/auto_recycle_particle.h"

#include "engine/app/app.h"
#include "lib/core/util/transform.h"

namespace M {

using enum PARTICLE_MODE;

Lease<AutoRecycleParticle> AutoRecycleParticle::Spawn(const std::string& path, Ref<Object> parent, bool copyPlacement) {
  const MObjectPool::Pattern pattern(path);
  if (!pattern.object) return {};
  // A template without this component gets one before it is spawned, so plain particle objects can
  // be used as effects too.
  if (!pattern.object->Get<AutoRecycleParticle>()) pattern.object->Add<AutoRecycleParticle>();
  auto effect = MObjectPool::Spawn<AutoRecycleParticle>(pattern, parent, copyPlacement);
  if (!effect) return {};
  // A reused effect may still hold what the last run's setters wrote. SetDelay, SetDuration and
  // SetMode change just these copies, so the public fields stay as the template for the next run.
  effect->_mode = effect->mode;
  effect->_currentDelay = effect->delay;
  effect->_currentDuration = effect->duration;
  effect->_curve.reset();
  effect->Play();
  return effect;
}
Lease<AutoRecycleParticle> AutoRecycleParticle::Create(const std::string& path, Ref<Object> parent) {
  auto effect = Spawn(path, parent, true);
  if (!effect) Log(Level::Error, "not found " + path);
  return effect;
}
Lease<AutoRecycleParticle> AutoRecycleParticle::CreateWithSetPosition(const std::string& path, Ref<Object> parent) {
  auto effect = Create(path);
  if (effect) effect->SetPosition(parent);
  return effect;
}

void AutoRecycleParticle::Created() {
  if (particleList.empty()) particleList = object->Below<Particles>();
}

// ---------------------------------------------------------------- its life

void AutoRecycleParticle::Play() {
  // A second Play restarts the effect: were the old task left running, both would write _state and
  // stop the systems at different times.
  EndLife();
  _life = Live();
}

Task<> AutoRecycleParticle::Live() {
  _state = WAIT_FOR_PLAY;
  // Stopped before the wait, so that no system emits while the delay runs.
  for (auto& system : particleList) system->Stop();
  co_await NextFrame();  // whoever made it places and times it first
  if (_currentDelay != 0) co_await Delay(_currentDelay);
  OnStart();
  if (_mode == BEZIER || _mode == PARABOLA) Fly();
  // Fly stops the effect at once when its target has gone, which leaves _state at READY. Playing
  // on would start systems in an object that is already back in the pool.
  if (_state != WAIT_FOR_PLAY) co_return;  // nobody is left to fly to
  for (auto& system : particleList) system->Play();
  _state = PLAY;
  if (_currentDuration == 0) co_return;
  co_await Delay(_currentDuration);
  Stop();
}

void AutoRecycleParticle::EachFrame() {
  if (_state == WAIT_FOR_RECYCLE) {
    const bool isAlive = std::any_of(particleList.begin(), particleList.end(), [](auto& one) { return one->Alive(); });
    if (!isAlive) Recycle();
  } else if (_state == PLAY) {
    // A NORMAL effect does not wait for its duration: from the next frame on it leaves as soon as
    // nothing is alive. With a duration of 1 and particles that are gone after 0.3 seconds, it is
    // recycled at about 0.3.
    if (_mode == NORMAL) _state = WAIT_FOR_RECYCLE;
    if (_mode == FOLLOW || _mode == FOLLOW_AND_DESTROTY) Follow();
  }
}

void AutoRecycleParticle::EndLife() {
  if (auto tween = std::exchange(_moveTween, nullptr)) tween->Kill();
  std::exchange(_life, {}).End();
}
// Ends the task but not the flight, so the last particles fade while the effect still moves.
// EachFrame recycles it afterwards.
void AutoRecycleParticle::Stop() {
  std::exchange(_life, {}).End();
  for (auto& system : particleList) system->Stop();
  _state = WAIT_FOR_RECYCLE;
  OnStop();
}
void AutoRecycleParticle::StopImmediate() {
  std::exchange(_life, {}).End();
  for (auto& system : particleList) system->Stop();
  Recycle();
}
void AutoRecycleParticle::Recycle() {
  // READY comes before the call into the pool, because OnRecycle takes another state to mean that
  // somebody else recycled the object, and would stop it again.
  _state = READY;
  MObjectPool::Recycle(Lease<Object>(object));
}
void AutoRecycleParticle::OnRecycle() {
  EndLife();
  if (_state != READY) StopImmediate();
}

// ---------------------------------------------------------------- where it is

void AutoRecycleParticle::SetPosition(Ref<Object> standard) {
  if (!standard) return;
  // WORLD places the effect once and leaves it there; LOCAL makes it a child, so it moves along
  // with the standard. UI changes nothing here.
  if (spaceMode == WORLD) object->SetPos(standard->ToWorld(offset));
  if (spaceMode == LOCAL) {
    object->SetParent(standard);
    object->SetLocalPos(offset);
  }
}

void AutoRecycleParticle::SetMoveForward(float speed) {
  // The way is speed times the duration field: 2 seconds at speed 3 give 6 units. A delay has to
  // be set before this call, since the tween takes it over now.
  const Vec3 end = object->Pos() + object->Forward() * (duration * speed);
  _moveTween = MoveTo(object, end, {.seconds = duration, .delay = _currentDelay});
}

void AutoRecycleParticle::SetFollowTarget(Lease<Object> target, Vec3 offset, float speed, bool arrivalDestroy) {
  if (!target) return StopImmediate();
  _target = target;
  _targetOffset = offset;
  _speed = speed;
  // How near counts as arrived for FOLLOW_AND_DESTROTY: speed 10 gives 0.2 units.
  _deltaLength = speed * 0.02f;
  _mode = arrivalDestroy ? FOLLOW_AND_DESTROTY : FOLLOW;
}

void AutoRecycleParticle::Follow() {
  if (!_target || !_target->ActiveInTree()) return Stop();
  const Vec3 way = _target->Pos() + _targetOffset - object->Pos();
  const float length = glm::length(way);
  if (_mode == FOLLOW_AND_DESTROTY && length < _deltaLength) return Stop();
  if (length <= 0.00001f) return;
  // The share of the way that this frame covers: speed 10, a frame of 0.02 and 0.5 left give 0.4,
  // so it moves 0.2. With 0.1 left the share would be 2 and is cut to 1.
  object->SetPos(object->Pos() + way * std::min(_speed * Time::Frame() / length, 1.0f));  // never past it
  if (lookForward) object->SetTurn(Facing(way));
}

bool AutoRecycleParticle::SetFlight(PARTICLE_MODE flight, Lease<Object> target, Vec3 offset, float moveDuration) {
  // Without a time to fly in, the mode stays as it was and false is returned. An effect that plays
  // until it is stopped cannot fly either.
  if (moveDuration == 0 || _currentDuration == 0) return false;
  if (!target) {
    StopImmediate();
    return false;
  }
  _target = target;
  _offset = offset;
  _moveDuration = moveDuration;
  _mode = flight;
  return true;
}
void AutoRecycleParticle::SetBezireTarget(Lease<Object> target, Vec3 offset, float amplify, float moveDuration) {
  // _speed holds the amplification here, not a speed; Fly passes it on to the curve.
  if (SetFlight(BEZIER, target, offset, moveDuration)) _speed = amplify;
}
void AutoRecycleParticle::SetParabolaTarget(Lease<Object> target, float height, float moveDuration) {
  SetFlight(PARABOLA, target, {0, height, 0}, moveDuration);
}

void AutoRecycleParticle::Fly() {
  if (!_target) return StopImmediate();
  // The target's place is read once, so a target that walks on is not chased.
  const Vec3 from = object->Pos(), to = _target->Pos(), way = to - from, up(0, 1, 0);
  const auto unit = [](Vec3 vector) {
    const float length = glm::length(vector);
    return length > 1e-5f ? vector / length : Vec3(0);
  };
  const bool isThrown = _mode == PARABOLA;
  const Vec3 along = unit(way), side = unit(glm::cross(up, along));
  // A throw bends over the middle at an absolute height: from (0,0,0) to (10,0,4) with height 5
  // the control point is (5,5,2). Otherwise the offset is laid along the flight: flying towards
  // +z, an offset of (2,3,1) is added as it stands. Straight up, side is zero and the x part drops
  // out.
  const Vec3 control = isThrown ? Vec3((from.x + to.x) / 2, _offset.y, (from.z + to.z) / 2)
                                : from + along * _offset.z + side * _offset.x + up * _offset.y;
  _moveTween = MUtilTransform::MoveBezierCurves(object, to, control, _moveDuration, isThrown ? 0 : _speed,
                                                _curve.value_or(Ease::inQuart));
}

}
