/*
 * Turns a drag on a lone stone into camera shake, zoom and finally its opening, and fills the
 * illustration popup. SetData decides by the mode whether the overlay takes the pointer at all. On
 * then records how far the finger is from where it pressed, EachFrame shakes the stage by that
 * distance, and Release opens the stone or lets it rest.
 */
#include "game/economy/summon/gacha_ui.h"

#include <glm/geometric.hpp>

#include "game/character/actors/character_ui.h"
#include "game/companions/avatar_control.h"
#include "game/companions/companion_cells.h"
#include "game/data/config/names.h"
#include "game/data/sheets/asset_characters.h"
#include "lib/app/locale_manager.h"
#include "lib/assets/sprite_control.h"

void GachaUI::SetData(const Lease<Gacha>& gacha) {
  _gacha = gacha;
  _isDrag = false;
  _dragDistance = _dragDelta = 0;
  isAlone = gacha->Mode() != Gacha::TEN;
  shakeParticle->SetActive(false);
  descriptionGO->SetActive(isAlone);
  tapGO->SetActive(!isAlone);
  touchEffectTrans->object->SetActive(isAlone);
  touchEffectTrans->object->SetScale(Vec3(1));
  if (isAlone) touchAnimator->Play("Hide");
}

void GachaUI::On(Act act, const Pointer& pointer) {
  _dragDistance = glm::distance(pointer.press, pointer.pos);
  if (act == Act::Down) {
    _isDrag = true;
    _dragDelta = 0;
    touchAnimator->Play("Start");
    shakeParticle->SetActive(true);
  } else if (act == Act::Drag && _isDrag) {
    // With a threshold of 160 and a limit of 2, a drag of 240 gives 1.5 and a scale of 2.5; one of
    // 400 would give 2.5 and is held at 2.
    _dragDelta = std::min(_dragDistance / dragThreshold, dragMaxSize);
    touchEffectTrans->object->SetScale(Vec3(1 + _dragDelta));
  } else if (act == Act::Up && _isDrag) {
    Release(pointer.cancelled);
  }
}
void GachaUI::EachFrame() {
  if (!_isDrag || !_gacha) return;
  // At a distance of 200 and a power of 0.01 the camera jumps up to 2 either way.
  const auto shake = [&] { return Random::Real(-_dragDistance, _dragDistance) * shakePower; };
  const float x = shake(), y = shake();
  _gacha->SetNoise({x, y, _dragDelta * zoom});
}
void GachaUI::Release(bool cancelled) {
  // Cleared first, so EachFrame can't shake over the position set below.
  _isDrag = false;
  touchAnimator->Play("End");
  shakeParticle->SetActive(false);
  if (!_gacha) return;
  const bool opens = !cancelled && _dragDistance > dragThreshold;
  // An opening keeps the camera near until OpenDragged resets it a second later.
  _gacha->SetNoise(opens ? Vec3(0, 0, _dragDelta * zoom) : Vec3(0));
  // Stays last, because DragOpen closes this overlay.
  if (opens) _gacha->DragOpen();
}
void GachaUI::OnClickSkip() {
  // Skip closes this overlay, so the call goes through a copy of the lease.
  if (const auto gacha = _gacha) gacha->Skip();
}

void GachaIllust::SetData(const std::string& key) {
  const auto row = AvatarAssetData::GetData(key);
  tf_grade->text = row ? MLocaleManager::Get(row->grade) : "";
  tf_name->text = MLocaleManager::Get(key);
  const auto avatar = AvatarControl::Find(key);
  avatarCell->object->SetActive(bool(avatar));
  if (avatar) avatarCell->SetData(AvatarFrameMiniCell::SUMMON, avatar);
  const std::string picture = SpriteControl::GetSprite(ConfigManager::ILLUST_PATH + key);
  // Either the picture or the figure is shown, never both.
  const bool isPainted = !picture.empty();
  avatarIllust->object->SetActive(isPainted);
  figure->object->SetActive(!isPainted);
  if (isPainted)
    avatarIllust->sprite = picture;
  else
    figure->SetData(CharacterUI::PLAYER, key);
}
