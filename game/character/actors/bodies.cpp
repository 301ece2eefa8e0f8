/*
 * Turns a player's record into what is seen of them: SetLook makes worn models, tints and a scarf
 * of its choices, and a pet gets the scarf colour of its owner. SetWeapon, ResetWeapon and
 * HideWeapon share one pooled weapon that stands in for the body's own. Calls from the body's
 * clips, apart from the weapon's arc, are handed up to the Character above it. The pet moves
 * itself frame by frame towards its follow target.
 */
#include "game/character/actors/bodies.h"

#include <glm/geometric.hpp>

#include "engine/app/app.h"
#include "engine/app/tween.h"
#include "game/character/actors/character.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_items.h"

namespace {

void WearScarf(Figure& figure, const MinoData& mino) {  // coral is mine alone; the same player, the same colour
  static constexpr const char* others[] = {"lagoon", "honey", "indigo", "leaf", "cocoa", "steel"};
  if (mino.type == MinoData::MY || mino.type == MinoData::DUMY) return void(figure.tint.Remove("scarf"));
  // The colour depends on the id alone, so it needs no storing. For the id "ab" the sum is 97 * 31
  // + 98 = 3105, and 3105 % 6 = 3 picks "leaf". Long ids wrap around in the unsigned sum, and the
  // cast gives the same result whether char is signed or not.
  uint32_t sum = 0;
  for (char letter : mino.characterData->id) sum = sum * 31 + static_cast<uint8_t>(letter);
  figure.tint["scarf"] = Color::Named(others[sum % std::size(others)]);
}

}

// ---------------------------------------------------------------- the look

void Custom::SetLook(const MinoData& mino) {
  const int* chosen = mino.customData.Find(choice);
  // A choice that is missing, negative or past the end of colors falls through to the loop below,
  // which drops the tint so that an earlier colour does not linger.
  if (chosen && *chosen >= 0 && *chosen < static_cast<int>(colors.size())) return SetData(colors[*chosen]);
  for (auto& figure : meshFilterList) figure->tint.Remove(part);
}

Ref<Figure> MinoBody::Body() const {
  const auto figures = object->Below<Figure>();
  return figures.empty() ? nullptr : figures[0];
}

float MinoBody::RoomForHat() const {
  constexpr float bareHead = 4.75f;
  const auto body = Body();
  // Dividing by the world scale gives the height in the body's own units, however large it is
  // shown. A height of 5 yields 4.75 / 5 = 0.95; a height of 4, or no figure at all, yields 1, so
  // nothing is ever enlarged.
  const float height = body ? (body->Bounds().max.y - object->Pos().y) / object->WorldScale().y : 0;
  return height > bareHead ? bareHead / height : 1;
}

void MinoBody::SetLook(const MinoData& mino) {
  const auto body = Body();
  if (!body) return;
  const std::string sex = mino.GetCustomData("GENDER") ? "f_" : "m_";
  // Emptied first, or a second call would put new hair on top of the old. With GENDER set and HAIR
  // 3 the first entry becomes "f_hair_3".
  body->wears.clear();
  for (const auto& [choice, model] : {std::pair("HAIR", "hair_"), {"EYEBROW", "eyebrow_"}, {"BEARD", "beard_"}})
    body->wears.push_back(sex + model + std::to_string(mino.GetCustomData(choice)));
  for (auto& custom : customs) custom->SetLook(mino);
  WearScarf(*body, mino);
}

// ---------------------------------------------------------------- the body

void MinoBody::Created() {
  animator = object->Get<Animator>();
  oriScale = object->Scale();
  // A Custom that lists no figures of its own colours the first figure below the body.
  for (auto& custom : customs)
    if (custom->meshFilterList.empty()) custom->meshFilterList = {Body()};
}

void MinoBody::SetWeapon(const std::string& weaponLookKey, int layerNum) {
  // Comes before the lookup, so an empty or unknown key leaves the hand with the body's own weapon
  // and the former look goes back to the pool.
  ResetWeapon();
  const auto row = weaponLookKey.empty() ? nullptr : WeaponAssetData::GetData(weaponLookKey);
  if (!row) return;
  customWeaponGO = MObjectPool::Spawn(WEAPON_PATH + row->prefab, rightHandTrans, true);
  if (!customWeaponGO) return;
  customWeaponGO->LayerTree(layerNum);
  // Hidden only once the look has been spawned; a failed spawn keeps the own weapon in view.
  if (weaponGO) weaponGO->SetActive(false);
}
void MinoBody::ResetWeapon() {
  MObjectPool::Recycle(std::exchange(customWeaponGO, {}));
  if (weaponGO) weaponGO->SetActive(true);
}

void MinoBody::HideWeapon() {
  // ResetWeapon shows the body's own weapon again, so hiding it has to come second.
  ResetWeapon();
  if (weaponGO) weaponGO->SetActive(false);
}

void MinoBody::FootL() {
  if (const auto walker = object->Above<Character>()) walker->FootL();
}
void MinoBody::FootR() {
  if (const auto walker = object->Above<Character>()) walker->FootR();
}
void MinoBody::Guard() {
  if (const auto fighter = object->Above<Character>()) fighter->Guard();
}
void MinoBody::Strike() {
  if (const auto worker = object->Above<Character>()) worker->Strike();
}
void MinoBody::Apply() {
  if (blow) blow->Play("cut");
}

// ---------------------------------------------------------------- the pet

void PetBody::Created() {
  animator = object->Get<Animator>();
  oriScale = object->Scale();
}

void PetBody::SetFollowTarget(const Lease<Character>& owner) {
  followTarget = owner ? Lease<Object>(owner->moveTrans) : nullptr;
  // Speed gathered towards the former target must not carry over into the new chase.
  velocity = Vec3(0);
  if (!owner) object->SetLocalPos(Vec3(0));
}

void PetBody::SetOwner(const MinoData& owner) {
  for (auto& figure : object->Below<Figure>()) WearScarf(*figure, owner);
}

void PetBody::EachFrame() {
  if (!followTarget) return;
  const Vec3 here(object->Pos().x, 0, object->Pos().z), there = followTarget->Pos();
  Vec3 way(there.x - here.x, 0, there.z - here.z);
  const float length = glm::length(way);
  // Standing on the target gives no direction; the zero vector avoids a division by zero and makes
  // the target itself the goal.
  way = length > 1e-5f ? way / length : Vec3(0);
  // The goal lies on the line to the target, short of it by followDistance. From x 0 to a target
  // at x 10 with distance 2 it is x 8; from x 9 it is also x 8, so a pet that is too close backs
  // away.
  const Vec3 goal = Vec3(there.x, 0, there.z) - way * followDistance;
  const Vec3 next = Approach(here, goal, velocity, smoothTime, Time::Frame());
  object->SetPos({next.x, 0, next.z});
  // A negative x scale mirrors the pet when its target is to the left. It starts from oriScale,
  // not the current scale, so the sign cannot flip back and forth; with no direction the last
  // facing stays.
  if (way != Vec3(0)) object->SetScale({way.x < 0 ? -oriScale.x : oriScale.x, oriScale.y, oriScale.z});
}
