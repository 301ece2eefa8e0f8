/*
 * Holds one companion key behind a stone and swaps the stone for the companion when it opens.
 * SetData readies it for a new draw, OnTap only reports the stone through the static event, and
 * GachaOpen does the opening when the owner of the draw asks for it. Three flags keep a stone from
 * being reported or opened twice until SetData resets them.
 */
#include "game/economy/summon/gacha_stone.h"

#include "engine/app/resources.h"
#include "engine/sound/sound.h"
#include "game/character/actors/mino.h"
#include "game/companions/pet_control.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/grade.h"
#include "lib/core/util/transform.h"
#include "lib/presentation/auto_recycle_particle.h"

constinit Event<Ref<GachaStone>> GachaStone::OnClickGachaStone;

void GachaStone::Created() {
  tapGesture = object->Get<Tap>();
  tapGesture->onTap.Add({this, &GachaStone::OnTap});
}

void GachaStone::SetData(GACHA_TYPE type, MODE mode, const std::string& key) {
  _gachaType = type;
  _mode = mode;
  _gachaKey = key;
  _isOpen = isTapped = isOpening = false;
  std::string grade;
  const auto take = [&](const auto& row, const std::string& path) {
    // A key without a row leaves the prefab empty, so the stone opens and nobody appears.
    prefab = row ? path + row->prefab : "";
    grade = row ? row->grade : "";
  };
  if (type == PET)
    take(PetAssetData::GetData(key), PetControl::BODY_PATH);
  else
    take(AvatarAssetData::GetData(key), Mino::BODY_PATH);
  // Relies on the order of GRADE: UNIQUE and whatever follows it count as high.
  _isHighGrade = GradeNamed(grade) >= GRADE::UNIQUE;
  // A stone is used again, and would otherwise keep the colour of an earlier high grade.
  stone->tint.clear();
  if (_isHighGrade) stone->tint["wax"] = Color::Named("honey");
  MUtilTransform::RecycleAllChildTransform(characterContainer);
  ShowStone(true);
}
void GachaStone::SetEmpty() {
  _gachaKey.clear();
  // Counts as open, so taps and GachaOpen pass it by.
  _isOpen = true;
  MUtilTransform::RecycleAllChildTransform(characterContainer);
  ShowStone(false);
}
void GachaStone::ShowStone(bool isShown) {
  stone->object->SetActive(isShown);
  shadowGO->SetActive(isShown);
}

void GachaStone::OnTap(Vec3) {
  if (_isOpen || _mode != TAPPED || std::exchange(isTapped, true)) return;
  OnClickGachaStone(Ref<GachaStone>(this));
}

void GachaStone::PlaySound() const { Sound::Play(_isHighGrade ? "LEGEND" : "REWARD"); }
Task<> GachaStone::GachaOpen(Cancel, bool withEffect) {
  // A second call returns at once, even while the first still waits its half second; isOpening
  // covers that gap, as _isOpen is set only at the end.
  if (_isOpen || std::exchange(isOpening, true)) co_return;
  if (withEffect) {
    const std::string& effect = _isHighGrade ? highEffect : normalEffect;
    if (auto played = AutoRecycleParticle::Create(effect, object)) played->object->LayerTree(object->layer);
    PlaySound();
  }
  co_await Delay(0.5f);
  ShowStone(false);
  ShowCharacter();
  _isOpen = true;
}
void GachaStone::ShowCharacter() {
  const auto pattern = prefab.empty() ? nullptr : Resources::Template(prefab);
  if (!pattern) return;
  const auto character = Object::Copy(pattern, characterContainer);  // one from the pool may look like somebody else
  character->SetLocalPos(Vec3(0));
  character->LayerTree(object->layer);
}
