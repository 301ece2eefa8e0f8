/*
 * Gives an image a small picture of a model, shared by the images that ask for the same path.
 * ShowThumbnail returns at once, perhaps with a picture still blank, while Keep has it filmed by
 * Take and films again if it is lost. Take sets up a stage with a camera, Aim frames the figure by
 * the rules for its folder, and the stage is destroyed once the picture is there.
 */
#include "game/companions/thumbnails.h"

#include <cmath>

#include "engine/app/resources.h"
#include "engine/picture/camera.h"
#include "engine/picture/models/figure.h"
#include "engine/picture/models/look.h"
#include "game/character/actors/bodies.h"
#include "game/character/actors/mino.h"
#include "game/companions/pet_control.h"

namespace {

constexpr int pixels = 192;

struct Framing {
  std::string_view folder;
  float share = 1;  // of its height that is seen, from the top down
  bool lies = false;
};
constexpr Framing framings[] = {
    {Mino::BODY_PATH, 0.72f}, {PetControl::BODY_PATH, 0.8f}, {MinoBody::WEAPON_PATH, 1, true}};

Framing FramingOf(std::string_view path) {
  for (const Framing& framing : framings)
    if (path.starts_with(framing.folder)) return framing;
  // Other folders get the defaults: standing, and seen whole. The view points into path, which
  // must outlive the framing.
  return {path};
}

float HalfHeight(Vec3 half, Vec3 up, bool lies) {
  // Half the box's extent along the camera's up: with up (0, 0.8, 0.6) and half (1, 2, 1) it is
  // 2.2.
  if (lies) return glm::dot(glm::abs(up), half);
  const float lean = glm::radians(TheWorldLook().figureTilt);  // the box of a leaning figure is higher than itself
  // Takes the lean out of the box to get the figure's own half height. Without a tilt it is
  // half.y; at 45 degrees the divisor is zero, so the tilt must stay below that.
  return (half.y * std::cos(lean) - half.z * std::sin(lean)) / std::cos(2 * lean);
}

void Aim(Camera& camera, const Box& box, const Framing& framing) {
  constexpr float away = 40;
  const Vec3 half = (box.max - box.min) / 2.0f, up = camera.object->Up();
  const float height = HalfHeight(half, up, framing.lies), share = framing.share;
  // For a half height of 1 and a share of 0.72 the size is about 0.75 and the camera rises by
  // 0.28, so the view ends just above the head, at 1.03. A figure seen whole also counts its
  // width.
  camera.size = share < 1 ? height * share * 1.04f : std::max(height, half.x) * (framing.lies ? 0.8f : 1.08f);
  Vec3 middle = box.min + half;
  if (!framing.lies) middle.x = camera.only->Pos().x;  // a scarf in the wind counts for nothing
  camera.object->SetPos(middle + up * height * (1 - share) - camera.object->Forward() * away);
}

Task<> Take(std::string path, Ptr<Picture> picture) {
  const auto pattern = Resources::Template(path);
  if (!pattern) co_return;
  const Framing framing = FramingOf(path);
  const auto stage = Object::New("thumbnail");
  stage->survives = true;
  stage->SetPos({0, -6000, 0});  // where no other camera looks
  const auto figure = Object::Copy(pattern, stage);
  if (framing.lies) figure->SetLocalTurn(FromAngles({35, 0, -45}));
  const auto camera = Object::New("camera", stage)->Add<Camera>();
  camera->only = figure;
  camera->background = {0, 0, 0, 0};
  // Off until it has been aimed and given its target, so no unfinished view gets filmed.
  camera->Enable(false);
  camera->object->SetLocalTurn(FromAngles({35, 0, 0}));
  co_await Delay(0.1f, Pace::Real);  // its weapon is in its hand
  const auto bodies = figure->Below<Figure>();
  if (!bodies.empty()) Aim(*camera, bodies.front()->Bounds(), framing);
  camera->target = picture;
  camera->Enable(true);
  co_await Until([=] { return IsFilmed(*picture); });
  stage->Destroy();
}

Task<> Keep(std::string path, Ptr<Picture> picture) {  // a phone may lose pictures in the background
  while (true) {
    co_await Take(path, picture);
    // Still blank means that the model wasn't found; going on would repeat the attempt without
    // end.
    if (!IsFilmed(*picture)) co_return;
    co_await Until([=] { return !IsFilmed(*picture); });
  }
}

struct Thumbnail {
  Ptr<Picture> picture = Picture::New(pixels, pixels);
  Task<> kept;
};

}

void ShowThumbnail(Image& image, const std::string& path) {
  // Both are cleared first, so an empty path leaves the image blank and not with its former
  // picture.
  image.sprite.clear();
  image.picture = {};
  if (path.empty()) return;
  static auto& album = *new Dict<std::string, Thumbnail>;
  Thumbnail& thumbnail = album[path];
  // Keep ends only when filming failed, so a finished task means a new entry or a failed one, and
  // asking again retries it.
  if (thumbnail.kept.Done()) thumbnail.kept = Keep(path, thumbnail.picture);
  image.picture = thumbnail.picture;
}
