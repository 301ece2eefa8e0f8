/*
 * Shows one character model inside a screen item, and in MinoUI the name belonging to a record.
 * SetData turns a sheet key into a model path, and SetModel swaps the shown copy for a new one.
 * Weapon, look and gesture act on the copy shown at that moment, so they have to follow SetData
 * and be given again after each change of model.
 */
#include "game/character/actors/character_ui.h"

#include "engine/app/resources.h"
#include "game/character/actors/bodies.h"
#include "game/companions/pet_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/account/user_control.h"
#include "lib/presentation/animation_base.h"
#include "lib/ui/mui_manager.h"

std::string CharacterUI::PathOf(TYPE type, const std::string& key) {
  if (type == PET) {
    const auto row = PetAssetData::GetData(key);
    return row ? PetControl::BODY_PATH + row->prefab : "";
  }
  if (type == MONSTER) {
    const auto row = MonsterAssetData::GetData(key);
    return row ? "Prefab/Monster/" + row->prefab : "";
  }
  const auto row = AvatarAssetData::GetData(key);
  return row ? Mino::BODY_PATH + row->prefab : "";
}

void CharacterUI::SetData(TYPE type, const std::string& key) {
  // Cuts off the level: "KNIGHT,12" looks up "KNIGHT". Without a comma find returns npos and
  // substr keeps the whole key.
  SetModel(key.empty() ? "" : PathOf(type, key.substr(0, key.find(','))));
}
void CharacterUI::SetModel(const std::string& path) {
  if (const auto body = Body()) body->ResetWeapon();  // what it holds is the pool's
  if (_character) _character->Destroy();
  // Cleared before the path is checked, so an unknown model leaves the item empty rather than
  // pointing at the destroyed one.
  _character = {};
  animator = {};
  const auto pattern = path.empty() ? nullptr : Resources::Template(path);
  if (!pattern) return;
  _character = Object::Copy(pattern, object);
  animator = _character->Get<Animator>();
  // Bodies taller than a bare head are shrunk to fit: a factor of 0.95 turns a scale of 2 into
  // 1.9. Models without a MinoBody keep their template's scale.
  if (const auto body = Body()) _character->SetScale(_character->Scale() * body->RoomForHat());
  SetLayerAndSort();
}

Ref<MinoBody> CharacterUI::Body() const { return _character ? _character->Get<MinoBody>() : nullptr; }

void CharacterUI::SetLayerAndSort() {
  if (_character) _character->LayerTree(MUIManager::UILayerNum());
}
void CharacterUI::SetWeapon(const std::string& weaponKey) {
  // The layer goes along because the weapon is spawned after SetLayerAndSort went through the
  // model.
  if (const auto body = Body()) body->SetWeapon(weaponKey, MUIManager::UILayerNum());
}

void CharacterUI::SetLook(const MinoData& mino) {
  if (const auto body = Body()) body->SetLook(mino);
}
void CharacterUI::Gesture(int number) const {
  if (animator) PlayGesture(*animator, number);
}

// ---------------------------------------------------------------- a record

Lease<MinoUI> MinoUI::Create(Ptr<MinoData> data) {
  auto screen = MUIManager::SwitchUI<MinoUI>(MUIManager::GetUI<MinoUI>());
  if (screen) screen->SetData(data);
  return screen;
}
void MinoUI::SetData(Ptr<MinoData> data) {
  _minoData = data;
  // Blank until the answer comes, so the new record is never shown under the previous name.
  tf_title->text = "";
  if (!data) return;
  UserControl::GetUserInfoData(data->characterData->id, [self = Lease<MinoUI>(this), data](UserInfoData& user) {
    // By the time of the answer the screen may be gone or show another record. Dispose empties
    // _minoData, so a late answer is dropped then as well.
    if (self && self->_minoData == data) self->tf_title->text = user.name;
  });
}
void MinoUI::Dispose() {
  _minoData = nullptr;
  MUIItem::Dispose();
}
