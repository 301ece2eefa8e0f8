/*
 * Shows a dragon's body and moves it through the air. SetData subscribes to the record, and a
 * change leads to Refresh, which acts by type: a preview falls back to a default model, while an
 * avatar also looks up its owner. FixedStep flies an avatar towards its target or else its owner,
 * moving the object, while the hover tween moves hoverTrans beneath it, so the two don't disturb
 * each other. The instance is pooled, so OnRecycle has to drop the subscription, the body and the
 * motion.
 */
#include "game/companions/dragons/dragon.h"

#include <cmath>

#include "engine/app/app.h"
#include "engine/movement/physics.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "lib/presentation/particle_control.h"
#include "lib/ui/object_control.h"

namespace {
// A squared speed of 0.1 is about 0.32. Close to the goal the direction is too short to be steady,
// and turning by it would make the dragon twitch.
constexpr float slowest = 0.1f;  // squared; below it a dragon glides without turning
constexpr Vec3 bodyScale(0.4f);
}

const AnimationTable& Dragon::Animations() const {
  return AnimationsOf<IAnimationMoveable, IAnimationLiveable, IAnimationActionable>();
}

// ---------------------------------------------------------------- its record

void Dragon::SetData(const std::string& userID, const Ptr<DragonData>& data) {
  _userID = userID;
  _data = data;
  if (_data) _data->SubscribeFirst({this, &Dragon::OnChange});
  Refresh();
}
void Dragon::Refresh() {
  if (type == PRESENTATION) RefreshPresentation();
  if (type == AVATAR) RefreshAvatar();
}

void Dragon::RefreshPresentation() {
  ReleaseBody();
  ShowBody(_data && !_data->id.empty() ? _data->id : DEFAULT_MODEL, LayerNamed("Presentation"));
}
void Dragon::RefreshAvatar() {
  // Looked up anew at each refresh; without an entry the lease is empty and FixedStep has nobody
  // to follow.
  const auto* owner = MinoControl::minoDic.Find(_userID);
  _owner = owner ? *owner : Lease<Mino>();
  if (!_data || _data->id.empty()) return ReleaseBody();
  // Only a dragon without a body is put at its owner's place. One already flying keeps its
  // position, or each change of the record would make it jump.
  if (!_body && _owner) object->SetPos(_owner->moveTrans->Pos());
  if (_model != _data->id) ReleaseBody();
  if (!_body) ShowBody(_data->id, LayerNamed("Default"));
  object->SetActive(bool(_body));
  if (_body) ParticleControl::Play("CHANGE_AVATAR", {.sourceID = _userID});
}

void Dragon::ShowBody(const std::string& model, int layer) {
  _model = model;
  _body = MObjectPool::Spawn(BODY_PATH + model, hoverTrans, true);
  if (!_body) return;
  _body->SetScale(bodyScale);
  _body->LayerTree(layer);
  animator = _body->Get<Animator>();
}
void Dragon::ReleaseBody() {
  // Cleared first, because the animator belongs to the body that goes back to the pool.
  animator = nullptr;
  MObjectPool::Recycle(std::exchange(_body, {}));
  _model.clear();
}
void Dragon::OnRecycle() {
  ReleaseBody();
  if (const auto data = std::exchange(_data, nullptr)) data->UnsubscribeFirst({this, &Dragon::OnChange});
  _userID.clear();
  _owner = {};
  _target = {};
  _velocity = Vec3(0);
}

// ---------------------------------------------------------------- in the air

void Dragon::Activated() {
  if (type == STRUCTURE) ObjectControl::Regist(MODEL_NAME, this);
  const Vec3 low(0, hoverStart, 0), high(0, hoverEnd, 0);
  hoverTrans->SetLocalPos(low);
  hovering =
      LocalMoveTo(hoverTrans, high, {.seconds = hoverPosDuration, .ease = Ease::inOutQuad, .loops = 0, .back = true});
}
void Dragon::Deactivated() {
  if (auto tween = std::exchange(hovering, nullptr)) tween->Kill();
}

void Dragon::SetSkill(const Lease<Object>& skill) {
  _target = skill;
  _velocity = Vec3(0);
  if (skill) Face(skill->Pos(), object->Pos());
}
void Dragon::Face(Vec3 from, Vec3 to) {
  // Called with the goal as from and the dragon as to. A dragon one unit along x from its goal
  // gets a yaw of -90, one unit along z gives -180.
  const float angle = glm::degrees(std::atan2(to.z - from.z, to.x - from.x));
  object->SetTurn(FromAngles({0, -90 - angle, 0}));
}

void Dragon::FixedStep() {
  if (type != AVATAR || (!_target && !_owner)) return;
  // The target goes before the owner; once its lease is empty the dragon heads back without
  // another call.
  const Vec3 here = object->Pos(), goal = _target ? _target->Pos() : _owner->moveTrans->Pos();
  object->SetPos(Approach(here, goal, _velocity, _target ? 0.3f : 0.5f, Time::step));
  if (glm::dot(_velocity, _velocity) > slowest) Face(goal, here);
}
