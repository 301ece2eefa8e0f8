#include "game/display/fight_view.h"

#include "engine/app/app.h"
#include "engine/picture/draw.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/records/character_data.h"
#include "game/display/main_menu_control.h"
#include "lib/presentation/camera/camera_control.h"

namespace {

std::optional<Vec3> ToFoe(const Mino& me) {
  constexpr float reach = 6;
  const auto& foe = TargetControl::SelectedCharacter;
  if (!foe || !foe->characterData || !TargetControl::IsFoe(*foe)) return {};
  const Vec3 way = foe->moveTrans->Pos() - me.moveTrans->Pos();
  return glm::length(way) <= reach ? std::optional(way) : std::nullopt;
}

Vec3 GroundAt(const Camera& camera, Vec2 pixel) {
  const Ray ray = camera.RayAt(pixel);
  return ray.from - ray.along * (ray.from.y / ray.along.y);
}
Vec3 ToRoom() {  // on the ground, from the middle of the screen to the middle of what the display leaves free
  const auto& display = MainMenuControl::gameMenuUI;
  const auto camera = CameraControl::MainCamera();
  if (!camera || !display || !display->object->Active()) return Vec3(0);
  const Vec2 room = Ui::ToPixel(display->fightRoom->object->Pos());
  return GroundAt(*camera, room) - GroundAt(*camera, Ui::ToPixel(Vec3(0)));
}

}

void FightView::FixedStep() {
  const auto me = object->Above<Mino>();
  if (!MinoControl::IsMyCharacter(Lease<Character>(me))) return;
  const bool fightsByHimself = me->characterData->auto_;  // from foe to foe: a camera that went along would rock
  const auto foe = ToFoe(*me);
  Vec3 wanted(0);
  if (foe || fightsByHimself) wanted -= ToRoom();
  if (foe && !fightsByHimself) wanted += *foe / 2.f;
  constexpr float pace = 3;  // nearer by this share in a second
  offset += (wanted - offset) * (pace * Time::step);
  object->SetPos(me->moveTrans->Pos() + offset);
}
