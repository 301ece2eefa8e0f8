/*
 * Keeps the models of whatever moves in a place, with what a character needs beyond that. Each
 * SetData goes through TakeSimulated for the common fields, adds its own and refreshes last, so
 * that listeners find the model complete. A character also owns a mover, which UpdateSimulate
 * steps and ClearData or the destructor disposes of. Its stats aren't stored but read from its
 * effect values at each call.
 */
#include "game/data/records/character_data.h"

#include <cmath>

#include "engine/app/object.h"
#include "game/data/effects/effect_data.h"
#include "game/data/effects/effect_source.h"
#include "game/data/effects/effect_values.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"

// ---------------------------------------------------------------- whatever is simulated

template <class T> Vec3 SimulateData<T>::Pos() const { return trans ? trans->Pos() : Vec3(pos.x, 0, pos.y); }

template <class T> void SimulateData<T>::TakeSimulated(const SimulateData& data) {
  id = data.id;
  key = data.key;
  layer = data.layer;
  state = data.state;
  // `state` keeps what the server said, while mstate is the live one that may have moved on since,
  // so it is set anew.
  mstate.SetState(state);
  rad = data.rad;
  ext = data.ext;
  posTime = data.posTime;
  pos = data.pos;
  // Without a body the position is only stored, and Pos answers from it.
  if (trans) trans->SetPos({pos.x, 0, pos.y});
  hp = data.hp;
  mp = data.mp;
}

// The templates are defined in this file only, so each type that uses them must be listed here or
// it won't link.
template struct SimulateData<SimulateDataOrigin>;
template struct SimulateData<SkillObjectData>;
template struct SimulateData<CharacterData>;

void SimulateDataOrigin::SetData(Ptr<const SimulateDataOrigin> data) {
  if (!data) return;
  TakeSimulated(*data);
  Refresh();
}

void SkillObjectData::SetData(Ptr<const SkillObjectData> data) {
  if (!data) return;
  TakeSimulated(*data);
  skillData = data->skillData;
  speed = data->speed;
  // Replaces the layer just taken over, whatever the server sent.
  layer = "SKILL";
  Refresh();
}

// ---------------------------------------------------------------- characters

constinit void (*CharacterData::makeMover)(CharacterData&) = [](auto&) {};

// There is a set of effect values from the start, so stats can be read before an owner puts in a
// shared one.
CharacterData::CharacterData(SIMULATE_TYPE type) : effectValueSetData(Make<EffectValueSetData>()) { this->type = type; }
CharacterData::~CharacterData() {
  if (ai) ai->Dispose();
}

void CharacterData::SetData(Ptr<const CharacterData> data) {
  // No data and data without an id are the same: the character is gone. This path ends without a
  // Refresh.
  if (!data || data->id.empty()) {
    refreshableDataState = REFRESHABLE_DATA_STATE::NONE;
    return ClearData();
  }
  refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  TakeSimulated(*data);
  type = data->type;
  auto_ = data->auto_;
  move = data->move;
  mHP = data->mHP;
  // The old states are kept aside to find those that are missing from the new map.
  const auto before = std::exchange(stateMap, data->stateMap);
  makeMover(*this);
  if (IsMine())
    for (auto& [state, lasting] : before)  // it ended without a word
      if (!stateMap.Has(state))
        EffectValues::RemoveEffectValue(*effectValueSetData, EffectSources::STATE_SOURCE + state, true);
  OnHPChangeEvent({}, hp);
  Refresh();
}

// A character without an id is never mine, even while no user is known.
bool CharacterData::IsMine() const { return !id.empty() && id == UserControl::userID(); }

void CharacterData::ClearData() {
  // Needs the id, so it comes before that is cleared.
  if (!id.empty()) ModelControl::Unregist(id, this);
  // The field is emptied before Dispose runs, so nothing reached from there, nor the destructor
  // later, can dispose of the mover twice.
  if (auto mover = std::exchange(ai, nullptr)) mover->Dispose();
  hp = 0;
  id.clear();
  key.clear();
  stateMap.clear();
  skillMap.clear();
  skillRateMap.clear();
}

void CharacterData::UpdateSimulate() {
  // A step may drop the last outside reference to this character; holding one here keeps it alive
  // until Simulated has been called.
  const Ptr<CharacterData> alive = this;
  // Likewise the copy keeps the mover, even if ClearData empties the field during its step.
  if (auto mover = ai) mover->Simulate();
  Simulated();
}

// ---------------------------------------------------------------- stats

namespace {

int Whole(float value) {              // toward zero, never beyond what fits
  // The largest int would round up to 2^31 as a float and no longer fit. Floats of this size lie
  // 128 apart, so this is 2147483648 - 128.
  constexpr float most = 2147483520;  // the largest float below 2^31
  return static_cast<int>(std::clamp(value, -most, most));
}

}

float CharacterData::Applied(const char* stat) const { return EffectValues::GetAppliedValue(effectValueSetData, stat); }
float CharacterData::Original(const char* stat) const {
  return EffectValues::GetOriginalValue(effectValueSetData, stat);
}

// The nearest, as the server and the hero's page have it: who is well isn't shown a point short.
int CharacterData::MaxHP() const { return Whole(std::nearbyint(Applied("MAX_HP"))); }
int CharacterData::MaxMP() const { return Whole(std::nearbyint(Applied("MAX_MP"))); }
float CharacterData::GetMove() const { return Applied(MOVE); }
float CharacterData::OriMove() const { return Original(MOVE); }
float CharacterData::GetDetect() const { return Applied("DETECT"); }
// Effects can't push agility below a quarter of the original: with 40 to begin with and 5 left, it
// is 10.
int CharacterData::GetAgility() const { return std::max(GetAgilityInternal(), Whole(GetAgilityOri() * 0.25f)); }
int CharacterData::GetAgilityInternal() const { return Whole(Applied("AGILITY")); }
int CharacterData::GetAgilityOri() const { return Whole(Original("AGILITY")); }
// Never negative, whatever lowers it; the armor getters below set no such floor.
int CharacterData::GetAttack() const { return std::max(GetAttackInternal(), 0); }
int CharacterData::GetAttackInternal() const { return Whole(Applied("ATTACK")); }
int CharacterData::GetAttackOri() const { return Whole(Original("ATTACK")); }
int CharacterData::GetArmorP() const { return GetArmorPInternal(); }
int CharacterData::GetArmorPInternal() const { return Whole(Applied("ARMOR_P")); }
int CharacterData::GetArmorPOri() const { return Whole(Original("ARMOR_P")); }
int CharacterData::GetArmorM() const { return GetArmorMInternal(); }
int CharacterData::GetArmorMInternal() const { return Whole(Applied("ARMOR_M")); }
int CharacterData::GetArmorMOri() const { return Whole(Original("ARMOR_M")); }
int CharacterData::GetCrit() const { return Whole(Applied("CRIT")); }
int CharacterData::GetCritOri() const { return Whole(Original("CRIT")); }

MODEL_HERE(CharacterData)
