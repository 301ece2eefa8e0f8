/*
 * Measures directions with atan2, tests whether an angle falls in an arc, and takes a matrix apart
 * into scale, turn and position. FromMatrix4x4 joins the last three: the scale must be divided out
 * before GetRotation reads the turn.
 */
#include "lib/core/util/math.h"

#include <glm/geometric.hpp>

namespace M {

namespace {
float Heading(float y, float x) { return glm::degrees(std::atan2(y, x)); }
float FullTurn(Vec2 way) {
  const float angle = Heading(way.y, way.x);
  return angle < 0 ? angle + 360 : angle;
}
}

float MUtilMath::AngleXZ(Vec3 from, Vec3 to) { return Heading(to.x - from.x, to.z - from.z); }
bool MUtilMath::IsContainsAngle(Vec2 circleCenter, Vec2 circleTarget, float arcAngle, Vec2 checkPos) {
  return IsContainsAngle(FullTurn(circleTarget - circleCenter), arcAngle, FullTurn(checkPos - circleCenter));
}
bool MUtilMath::IsContainsAngle(float sourceAngle, float arcAngle, float checkAngle) {
  // Measured from the arc's start, so one comparison is enough. Source 350, arc 40, check 5: 5 -
  // 330 = -325, plus 360 is 35, inside.
  float past = checkAngle - (sourceAngle - arcAngle / 2);
  if (past < 0)
    past += 360;
  else if (past > 360)
    past = std::fmod(past, 360.0f);
  return past >= 0 && past <= arcAngle;
}

float MUtil3D::AngleRelativeXY(Vec3 source, Vec3 target) { return Heading(target.y - source.y, target.x - source.x); }
// A way along +x is 0 here but 90 in AngleXZ, which swaps the arguments.
float MUtil3D::AngleRelativeXZ(Vec3 source, Vec3 target) { return Heading(target.z - source.z, target.x - source.x); }

Vec3 MUtil3D::GetScale(const glm::mat4& matrix) {
  Vec3 scale;
  // glm indexes the column first, so these three values are one row; FromMatrix4x4 has to divide
  // by rows to match.
  for (int row = 0; row < 3; ++row) scale[row] = glm::length(Vec3(matrix[0][row], matrix[1][row], matrix[2][row]));
  return scale;
}

Quat MUtil3D::GetRotation(const glm::mat4& matrix) {
  const auto m = [&](int row, int column) { return matrix[column][row]; };
  // w is the cosine of half the angle. Rounding can push the sum just below zero, hence the max.
  const float w = std::sqrt(std::max(0.0f, 1 + m(0, 0) + m(1, 1) + m(2, 2))) / 2;
  if (w > 1e-3f)
    return {w, (m(2, 1) - m(1, 2)) / (4 * w), (m(0, 2) - m(2, 0)) / (4 * w), (m(1, 0) - m(0, 1)) / (4 * w)};
  int a = 0;  // half a turn: w says nothing, the longest axis does
  for (int axis : {1, 2})
    if (m(axis, axis) > m(a, a)) a = axis;
  // b and c follow a in cyclic order, which keeps the sign of w right.
  const int b = (a + 1) % 3, c = (a + 2) % 3;
  const float longest = std::sqrt(std::max(0.0f, 1 + m(a, a) - m(b, b) - m(c, c))) / 2;
  if (longest == 0) return {1, 0, 0, 0};
  Vec3 axes;
  axes[a] = longest;
  axes[b] = (m(a, b) + m(b, a)) / (4 * longest);
  axes[c] = (m(a, c) + m(c, a)) / (4 * longest);
  return {(m(c, b) - m(b, c)) / (4 * longest), axes.x, axes.y, axes.z};
}

void MUtil3D::FromMatrix4x4(Object& object, const glm::mat4& matrix) {
  const Vec3 scale = GetScale(matrix);
  glm::mat4 turn = matrix;
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column)
      if (scale[row] != 0) turn[column][row] /= scale[row];
  object.SetScale(scale);
  object.SetTurn(GetRotation(turn));
  object.SetPos(GetPosition(matrix));
}

}
