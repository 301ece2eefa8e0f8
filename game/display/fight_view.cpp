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

Lease<Character> FoeOf(const Mino& me) {  // near enough to be seen together
  constexpr float reach = 6;
  const auto& foe = TargetControl::SelectedCharacter;
  if (!foe || !foe->characterData || !TargetControl::IsFoe(*foe)) return {};
  if (glm::distance(foe->moveTrans->Pos(), me.moveTrans->Pos()) > reach) return {};
  // Who fights by himself goes from foe to foe: a camera that went along would rock. A boss stays.
  return me.characterData->auto_ && foe->characterData->type != SIMULATE_TYPE::BOSS ? Lease<Character>() : foe;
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

Vec3 ToFight(const Mino& me) {  // from the hero to where the camera has all of it in the room
  const auto foe = FoeOf(me);
  if (!foe && !me.characterData->auto_) return Vec3(0);
  constexpr float seen = 1.4f;  // above the ground that it follows: what the camera looks at by itself
  const Vec3 way = foe ? foe->moveTrans->Pos() - me.moveTrans->Pos() : Vec3(0);
  const float tallest = std::max(me.height, foe ? foe->height : 0);
  return way / 2.f + Vec3(0, tallest / 2 - seen, 0) - ToRoom();
}

}

void FightView::FixedStep() {
  const auto me = object->Above<Mino>();
  if (!MinoControl::IsMyCharacter(Lease<Character>(me))) return;
  constexpr float pace = 3;  // nearer by this share in a second
  const Vec3 goal = me->moveTrans->Pos() + ToFight(*me);
  object->SetPos(glm::mix(object->Pos(), goal, pace * Time::step));
}
