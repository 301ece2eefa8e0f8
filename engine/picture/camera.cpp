/*
 * Works out what a camera sees, and turns points into pixels and back. View::Of builds both
 * matrices from the place and turn of the camera's object, not its scale, and the other questions
 * start from them. ToWorld undoes the lens by hand, so both must keep the same use of `size` and
 * HalfHeight.
 */
#include "engine/picture/camera.h"

#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/app.h"
#include "engine/ui/rect.h"

namespace M {

namespace {

// Half the height that it sees at a distance of one. A taller screen only gains world, above and below.
float HalfHeight(const Camera& camera) {
  const float taller = camera.target ? 1 : Ui::Size().y / Ui::design.y;
  return std::tan(glm::radians(camera.fov) / 2) * taller;
}

}

View View::Of(const Camera& camera) { return Of(camera, camera.nearest, camera.farthest); }

View View::Of(const Camera& camera, float n, float f) {
  View view;
  view.pixels = camera.target ? Vec2(camera.target->width, camera.target->height) : Device::Screen();
  const Vec3 at = camera.object->Pos();
  const Quat turn = camera.object->Turn();
  const Vec3 axes[] = {turn * Vec3(1, 0, 0), turn * Vec3(0, 1, 0), turn * Vec3(0, 0, 1)};
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) view.toEye[column][row] = axes[row][column];
    view.toEye[3][row] = -glm::dot(axes[row], at);
  }
  const float aspect = view.pixels.x / std::max(1.0f, view.pixels.y);
  glm::mat4 lens(0);
  // No perspective: w stays 1, and a depth of n comes out as -1, of f as 1.
  if (camera.size != 0) {
    lens[0][0] = 1 / (camera.size * aspect);
    lens[1][1] = 1 / camera.size;
    lens[2][2] = 2 / (f - n);
    lens[3][2] = -(f + n) / (f - n);
    lens[3][3] = 1;
  } else {
    // Here w becomes the distance along the view: at n the depth is -n / n = -1, at f it is f / f
    // = 1.
    const float grow = 1 / HalfHeight(camera);
    lens[0][0] = grow / aspect;
    lens[1][1] = grow;
    lens[2][2] = (f + n) / (f - n);
    lens[2][3] = 1;
    lens[3][2] = -2 * f * n / (f - n);
  }
  view.toScreen = lens * view.toEye;
  return view;
}

// False only if all eight corners lie beyond the same side, so a box just past a corner of the
// view may still count as seen. Comparing with w, undivided, also works for corners behind the
// camera.
bool View::Sees(const Box& box) const {
  int outside[6] = {};
  for (int corner = 0; corner < 8; ++corner) {
    const glm::vec4 at = toScreen * glm::vec4(corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
                                              corner & 4 ? box.max.z : box.min.z, 1);
    for (int axis = 0; axis < 3; ++axis) {
      outside[axis * 2] += at[axis] < -at.w;
      outside[axis * 2 + 1] += at[axis] > at.w;
    }
  }
  for (int count : outside)
    if (count == 8) return false;
  return true;
}

// The box's extent along the camera's up, scaled by the lens. Seen level with `size` 5 on 1080
// pixels, a box 2 high gives 2 * 0.2 / 1 * 540 = 216.
float View::PixelsHigh(const Box& box) const {
  const Vec3 middle = (box.min + box.max) / 2.0f;
  const float depth = std::max(0.01f, (toScreen * glm::vec4(middle, 1)).w);
  const Vec3 up(toEye[0][1], toEye[1][1], toEye[2][1]);
  const float along = glm::length(Vec3(toScreen[0][1], toScreen[1][1], toScreen[2][1]));
  return glm::dot(glm::abs(up), box.max - box.min) * along / depth * pixels.y / 2;
}

// Shrinks towards the eye, so each point stays on its line of sight. With `upright` 0.5, height 2
// and distance 10, the share is 0.9: one unit nearer.
glm::mat4 View::Upright(const glm::mat4& place) const {
  if (upright == 0) return place;
  const Vec3 eye = -Vec3(toEye[3]) * glm::mat3(toEye);
  const float away = (toEye * place[3]).z, share = 1 - upright * std::max(place[3].y, 0.0f) / std::max(away, 1.0f);
  return glm::translate(glm::mat4(1), eye * (1 - share)) * glm::scale(glm::mat4(1), Vec3(share)) * place;
}

Vec3 Camera::ToPixel(Vec3 world) const {
  const View view = View::Of(*this);
  const glm::vec4 at = view.toScreen * glm::vec4(world, 1);
  const Vec2 share = Vec2(at) / (at.w == 0 ? 1e-6f : at.w) * 0.5f + 0.5f;
  return {share * view.pixels, (view.toEye * glm::vec4(world, 1)).z};
}

Vec3 Camera::ToWorld(Vec3 pixel) const {
  const View view = View::Of(*this);
  const Vec2 share = Vec2(pixel) / view.pixels * 2.0f - 1.0f;
  const float aspect = view.pixels.x / view.pixels.y;
  const float high = size != 0 ? size : HalfHeight(*this) * pixel.z;
  return object->Pos() + object->Turn() * Vec3(share.x * high * aspect, share.y * high, pixel.z);
}

Ray Camera::RayAt(Vec2 pixel) const {
  // Two depths instead of the eye and one point: without perspective, rays are parallel and don't
  // meet in the eye.
  const Vec3 from = ToWorld({pixel, nearest});
  return {from, glm::normalize(ToWorld({pixel, nearest + 1}) - from)};
}

}
