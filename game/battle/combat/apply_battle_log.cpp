/*
 * Shows a number or word over a target and takes it away when its clip ends. The Show overloads
 * lead to the last one, which takes an object from the pool, dresses it, finds its place in front
 * of the camera, moves older numbers out of the way and starts the clip. EachFrame gives it back
 * to the pool.
 */
#include "game/battle/combat/apply_battle_log.h"

#include "engine/app/app.h"
#include "engine/picture/camera.h"
#include "game/character/actors/character.h"
#include "game/ui/settings/setting_values.h"
#include "lib/presentation/camera/camera_control.h"

Vec3 TypeData::Dress(Text& text) const {
  text.px = fontSize;
  text.color = fontColor;
  // Evenly spread to both sides: offset 10 with random 5 lands between 5 and 15.
  const auto beside = [](float most) { return Random::Real(-most, most); };
  return {offset.x + beside(random.x), offset.y + beside(random.y), 0};
}

namespace {

// Whoever stands in the picture has all of his number in it.
Vec3 InPicture(const Camera& camera, Vec3 target, Vec3 number, float width) {
  const float end = Device::Screen().x, x = camera.ToPixel(target).x;
  if (x < 0 || x > end) return number;
  Vec3 pixel = camera.ToPixel(number);
  constexpr float edge = 0.5f;  // the camera moves on while it is read
  // Half the width in pixels, found by projecting a point that far to the camera's right. On a
  // screen of 1000 with least 120, a number at 40 moves to 120.
  const float least = camera.ToPixel(number + camera.object->Turn() * Vec3(width / 2 + edge, 0, 0)).x - pixel.x;
  pixel.x = std::clamp(pixel.x, least, end - least);
  return camera.ToWorld(pixel);
}

}

Lease<ApplyBattleLog> ApplyBattleLog::Show(const Character& target, LOG_TYPE type, int damage,
                                           const Lease<Character>& by) {
  return Show(target, type, std::to_string(damage), by);
}
Lease<ApplyBattleLog> ApplyBattleLog::Show(const Character& target, LOG_TYPE type, const std::string& text,
                                           const Lease<Character>& by) {
  const Vec3 here = target.object->Pos();
  // A striker at a larger x sends the number to the left; without one it isn't mirrored.
  return Show(here, type, text, by && by->object->Pos().x > here.x);
}
Lease<ApplyBattleLog> ApplyBattleLog::Show(Vec3 position, LOG_TYPE type, const std::string& text, bool isLeft) {
  constexpr size_t most = 20;
  // Callers must expect an empty lease: numbers can be switched off, and no more than 20 are shown
  // at once.
  if (!SettingValues::DamageText() || Object::All<ApplyBattleLog>().size() >= most) return {};
  auto log = MObjectPool::Spawn<ApplyBattleLog>("Prefab/UI/ApplyBattleLog");
  if (!log) return {};
  // In the order of LOG_TYPE, not of the fields. NORMAL has no look and leaves font and colour
  // alone.
  const TypeData* looks[] = {nullptr,           &log->damageSetting, &log->healSetting, &log->critSetting,
                             &log->missSetting, &log->blockSetting,  &log->hurtSetting};
  std::string clip = log->damageSetting.animationClip;  // a plain number rises, too
  if (const TypeData* look = looks[static_cast<int>(type)]) {
    log->targetOffset = look->Dress(*log->tf_log);
    if (isLeft) log->targetOffset.x = -log->targetOffset.x;
    clip = look->animationClip;
  }
  log->tf_log->text = text;
  constexpr float before = 4, grown = 1.4f;  // a wing, or whatever else the wounded moves; what the clips make of it
  const float height = log->tf_log->px * log->object->Scale().y * 1.3f;
  Vec3 there = position + log->targetOffset;
  if (const auto camera = CameraControl::MainCamera()) {
    there += glm::normalize(camera->object->Pos() - there) * before;
    // Needs the text and font set above. The huge width keeps the text on one line while it is
    // measured.
    there = InPicture(*camera, position, there, log->tf_log->Wants({1e5f, 0}).x * log->object->Scale().x * grown);
  }
  const float top = there.y + height * 3;              // whoever wakes the phone hears of many blows at once
  for (auto& older : Object::All<ApplyBattleLog>()) {  // makes room, or neither could be read
    const Vec3 at = older->object->Pos();
    if (older == log || glm::distance(Vec2(at.x, at.z), Vec2(there.x, there.z)) >= 1) continue;
    // With height .5 and the new number at 2, older ones go from 2 to 2.5, 3 and 3.5; at 3.5 the
    // next blow recycles them.
    if (at.y < top)
      older->object->SetPos(at + Vec3(0, height, 0));
    else
      MObjectPool::Recycle(older->object);
  }
  log->object->SetPos(there);
  // An object from the pool may still be where its last clip left it.
  log->fontTrans->SetLocalPos({});
  log->anim->Play(clip);
  return log;
}

void ApplyBattleLog::EachFrame() {
  if (!anim->Playing()) MObjectPool::Recycle(object);
}
