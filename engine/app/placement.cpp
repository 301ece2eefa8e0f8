// Where objects stand: each knows its place below its parent, and works out that in the world when it is asked.
#include "engine/app/object.h"

namespace M {

// Stops at an object already marked, since those below it were marked with it. Refresh() keeps
// this true by bringing the parent up to date before it clears the child's mark.
void Object::Moved() const {
  if (std::exchange(moved, true)) return;
  for (auto& child : children) child->Moved();
}

void Object::Refresh() const {
  if (parent && (placed || moved)) parent->Refresh();
  if (placing) {
    const Vec3 place = placing->Place();
    if (place != localPos) {
      localPos = place;
      Moved();
    }
  }
  if (!moved) return;
  const glm::mat3 local = glm::mat3_cast(localTurn);
  // Each column is scaled by its own factor, so scale works along the object's own axes, before
  // the turn.
  const glm::mat3 own(local[0] * scale.x, local[1] * scale.y, local[2] * scale.z);
  if (parent) {
    pos = parent->pos + parent->axes * localPos;
    turn = parent->turn * localTurn;
    axes = parent->axes * own;
  } else {
    pos = localPos;
    turn = localTurn;
    axes = own;
  }
  moved = false;
}

Vec3 Object::Pos() const {
  Refresh();
  return pos;
}
Vec3 Object::LocalPos() const { return placing ? placing->Place() : localPos; }
Quat Object::Turn() const {
  Refresh();
  return turn;
}
Vec3 Object::WorldScale() const {
  Refresh();
  // Taking the turn out of the axes leaves the scale on the diagonal; shear from unevenly scaled
  // parents lies beside it and is dropped.
  const glm::mat3 straight = glm::mat3_cast(glm::conjugate(turn)) * axes;
  return {straight[0][0], straight[1][1], straight[2][2]};
}
Vec3 Object::Forward() const { return Turn() * Vec3(0, 0, 1); }
Vec3 Object::Up() const { return Turn() * Vec3(0, 1, 0); }

void Object::SetPos(Vec3 to) { SetLocalPos(parent ? parent->ToLocal(to) : to); }
void Object::SetLocalPos(Vec3 to) {
  if (placing) placing->SetPlace(to);
  localPos = to;
  Moved();
}
void Object::SetScale(Vec3 to) {
  scale = to;
  Moved();
}
// For a unit quaternion the conjugate is the inverse, so this takes the parent's turn out.
void Object::SetTurn(Quat to) { SetLocalTurn(parent ? glm::conjugate(parent->Turn()) * to : to); }
void Object::SetLocalTurn(Quat to) {
  localTurn = glm::normalize(to);
  Moved();
}

Vec3 Object::ToWorld(Vec3 local) const {
  Refresh();
  return pos + axes * local;
}
Vec3 Object::ToLocal(Vec3 world) const {
  Refresh();
  // Axes scaled to zero have no inverse; the answer is then the origin instead of infinities.
  return glm::determinant(axes) == 0 ? Vec3(0) : glm::inverse(axes) * (world - pos);
}
glm::mat4 Object::Matrix() const {
  Refresh();
  glm::mat4 matrix(axes);
  matrix[3] = Vec4(pos, 1);
  return matrix;
}

}
