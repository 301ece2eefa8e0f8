/*
 * Holds the actors of all players by user id and steers my own. RegistMino and ReleaseMino keep
 * the dictionary, ModelControl and ObjectControl in step, and MyMino makes my actor when it is
 * first asked for. Walking orders pass through Move, which checks death, stun and a running action
 * before the actor walks. Changes of my record, state and place arrive through the handlers that
 * Init adds and Dispose removes. New levels are gathered and celebrated together after a short
 * delay.
 */
#include "game/character/control/mino_control.h"

#include "engine/movement/physics.h"
#include "game/battle/combat/battle_control.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/actors/mino.h"
#include "game/character/control/target_control.h"
#include "game/character/needs.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/character/stats/effect_value_build_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "lib/presentation/lifetime.h"
#include "lib/presentation/presentation_control.h"
#include "lib/presentation/ui_presentation_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/object_control.h"
#include "lib/ui/popups.h"

Dict<std::string, Lease<Mino>> MinoControl::minoDic;
uint32_t MinoControl::groundLayer = 0;
constinit std::optional<Vec2> MinoControl::stick;
constinit std::optional<Vec3> MinoControl::goal;
constinit Lease<Mino> MinoControl::_myMino;

namespace {

constinit int uncelebrated = 0;  // the newest level, which waits for a free moment
constinit int celebrated = 0;    // the one before all that wait
constinit Task<> blow;           // that brought it, and is seen first: its number and its loot

Task<> CelebrateAfterBlow() {
  constexpr float blowSeconds = 1.4f;
  co_await Delay(blowSeconds);
  UIPresentationControl::AddPresentation(&MinoControl::CelebrateLevel);
}

}

void MinoControl::Init() {
  // A mask with one bit per layer: layer 8 would give 256.
  groundLayer = 1u << LayerNamed("Terrain");
  LockNeeds::level = [] { return GetLevel(); };
  PlaceControl::Type.AddStateChangeHandler(&MinoControl::OnPlaceType);
  MinoData::OnSet.Add(&MinoControl::OnMinoSet);
  MinoData::OnChange.Add(&MinoControl::OnMyChange);
}

void MinoControl::Dispose() {
  PlaceControl::Type.RemoveStateChangeHandler(&MinoControl::OnPlaceType);
  MinoData::OnSet.Remove(&MinoControl::OnMinoSet);
  MinoData::OnChange.Remove(&MinoControl::OnMyChange);
  // Done while the lease still leads to the record; the next line empties it.
  if (_myMino && _myMino->characterData)
    _myMino->characterData->State().RemoveStateChangeHandler(&MinoControl::OnMyState);
  _myMino = {};
  uncelebrated = 0;
  blow.End();
  // The dictionary is emptied before the first actor goes, so nothing called on the way finds a
  // half-disposed one or disturbs the loop.
  for (auto& [userId, mino] : std::exchange(minoDic, {})) {
    ModelControl::Unregist(userId);
    ObjectControl::Unregist(userId);
    if (mino) mino->Dispose(false);
  }
}

// ---------------------------------------------------------------- who is there

const Ptr<MinoData>& MinoControl::MyMinoData() { return DataControl::MyMinoData; }

Lease<Mino> MinoControl::MyMino() {
  // An emptied lease leads to a new registration, which is why callers ask each time instead of
  // keeping the actor.
  if (_myMino) return _myMino;
  const Ptr<MinoData>& data = MyMinoData();
  _myMino = RegistMino(UserControl::userID(), data);
  if (!_myMino) throw Error("no figure for my character");
  ObjectControl::Regist(MY_MINO, Ref<Component>(_myMino.Get()));
  if (!_myMino->object->Get<AudioActivator>()) _myMino->object->Add<AudioActivator>();
  // Reached only when the actor was just fetched, not on each call, so handlers don't pile up.
  data->characterData->State().AddStateChangeHandler(&MinoControl::OnMyState);
  data->effectValueSetData->SubscribeOnlyOne(&MinoControl::OnMyStats);
  return _myMino;
}
void MinoControl::OnMyStats(EffectValueSetData&, const Events&) { BattleControl::CheckBattlePower(); }

Lease<Mino> MinoControl::RegistMino(const std::string& userId, const Ptr<MinoData>& data) {
  Lease<Mino>& mino = minoDic[userId];
  if (mino) return mino;
  mino = MObjectPool::Spawn<Mino>("Prefab/Player/Player");
  if (!mino) return {};
  mino->object->survives = true;
  // mino refers into minoDic and could dangle if SetData led to another registration; the copy
  // stays good. The entry already stands, so a nested call for this user finds it and spawns no
  // second.
  const Lease<Mino> made = mino;
  made->SetData(data);
  ModelControl::Regist(userId, data);
  ObjectControl::Regist(userId, Ref<Component>(made.Get()));
  return made;
}

void MinoControl::ReleaseMino(const std::string& userId, bool withEffect) {
  const auto* held = minoDic.Find(userId);
  // My own actor is not released this way; only Dispose lets it go.
  if (!held || userId == UserControl::userID()) return;
  // Copied before Remove, because held points into the dictionary.
  const Lease<Mino> mino = *held;
  minoDic.Remove(userId);
  ModelControl::Unregist(userId);
  ObjectControl::Unregist(userId);
  if (!mino) return;
  // Taken out of the simulation before the actor goes back to the pool.
  if (mino->characterData) SimulateControl::RemoveSimulateData(userId, mino->characterData);
  mino->Dispose(withEffect);
}

bool MinoControl::IsMyCharacter(const Lease<Character>& character) {
  return character && character->characterData && IsMyCharacter(*character->characterData);
}
bool MinoControl::IsMyCharacter(const CharacterData& data) { return data.IsMine(); }
void MinoControl::MyMinoSetActive(bool isActive) {
  if (isActive)
    MyMino()->Appear();
  else
    MyMino()->Disappear();
}

// ---------------------------------------------------------------- walking

namespace {

Vec3 MyPlace() { return MinoControl::MyMino()->moveTrans->Pos(); }

bool IsTaken(Vec3 place) {             // somebody else stands there, or soon will
  constexpr Vec3 room(1.4f, 1, 2.8f);  // all are seen from before: who stands behind the other is hidden
  return std::ranges::any_of(MinoControl::minoDic, [&](auto& entry) {
    const auto& mino = entry.second;
    if (!mino || !mino->object->ActiveInTree() || MinoControl::IsMyCharacter(*mino->characterData)) return false;
    const auto& path = mino->characterData->paths;
    // Dividing by room turns an ellipse into a circle of radius 1. Somebody 2 aside is free (2 /
    // 1.4 = 1.43), somebody 2 behind is too near (2 / 2.8 = 0.71). A walker counts where his path
    // ends, not where he is now.
    return SimulateControl::DistanceXZ((path.empty() ? mino->moveTrans->Pos() : path.back()) / room, place / room) < 1;
  });
}
// Friends at the same thing stand beside each other, not in one another.
Vec3 FreePlaceAt(const SpotObject& spot) {
  constexpr float step = 30;  // degrees around it
  const Vec3 there = spot.object->Pos(), nearest = NavControl::GetTargetPosition(spot);
  for (const int side : {0, 1, -1, 2, -2, 3, -3, 4, -4, 5, -5, 6}) {
    const Vec3 place = there + FromAngles({0, step * static_cast<float>(side), 0}) * (nearest - there);
    const bool isBehind = side != 0 && place.z > there.z + 0.5f;  // it would hide him
    if (!isBehind && !IsTaken(place)) return place;
  }
  return nearest;
}

}

void MinoControl::Move(Vec3 target, bool isTargetClear, bool isMoveTarget) {
  const CharacterData& me = *MyMinoData()->characterData;
  if (me.mstate.Current() == SIMULATE_STATE::DEAD) return;
  if (ExplorationStateControl::IsState(ExplorationStateControl::STUN)) return Toast("STUN_ALERT");
  const bool canAct = TimeControl::ServerUTCTime() >= me.actionTime;
  // During an action a plain move is dropped, but one with a move target goes on and is kept for
  // later.
  if (!canAct && !isMoveTarget) return;
  // Before the target is shown or kept as goal, so that marker, goal and path all mean the same
  // point.
  MapControl::ChangeMapInnerPosition(target);
  if (isTargetClear) TargetControl::SetTarget({});
  if (isMoveTarget) ShowMoveTarget(target);
  goal = isMoveTarget ? std::optional(target) : std::nullopt;
  // The goal is already set here, so MoveStart for a spot can wait through the action.
  if (!canAct) return MoveNext(target);
  MyMino()->CastStop();
  MyMino()->MoveTo(target, isTargetClear);
}
void MinoControl::Move(const Ref<Object>& target) { Move(NavControl::GetTargetPosition(target), false, false); }
void MinoControl::Move(const SpotObject& spot) { Move(FreePlaceAt(spot), false, true); }
void MinoControl::Move(const std::string& spotId) {
  if (const auto spot = SpotControl::GetSpotObjectInCurrentPlace(spotId)) Move(*spot);
}
void MinoControl::MoveToLoot(const std::string& lootKey) {
  if (const auto spot = SpotControl::GetNearestSpotObjectWithLootKey(MyPlace(), lootKey)) Move(*spot);
}

Steps MinoControl::MoveStart(Vec3 target) {
  Move(target, true, false);
  co_yield MyMino()->WaitForStop();
}
Steps MinoControl::MoveStart(Ref<Object> target) {
  Move(NavControl::GetTargetPosition(target), true, false);
  co_yield MyMino()->WaitForStop();
}
Steps MinoControl::MoveStart(Lease<SpotObject> spot) {
  // This Move sets a goal, which AIMy clears on arrival or when no path leads there any more; the
  // loop below relies on that.
  Move(*spot);
  while (goal) co_yield nullptr;  // he may still have to end a blow
  co_yield MyMino()->WaitForStop();
  // The spot may have vanished during the walk, hence the lease.
  if (spot) MyMino()->LookAt(Lease<Object>(spot->object));
}

void MinoControl::Warp(Vec3 position) { MyMino()->Warp(position); }
void MinoControl::Warp(const Ref<Object>& target) { Warp(NavControl::GetTargetPosition(target)); }
void MinoControl::ShowMoveTarget(Vec3 position) { PresentationControl::PlayWorldPos("SpotTarget_ground", position); }

Vec3 MinoControl::GetGroundPos(Vec3 origin) {
  // Looks down from height 100 over a length of 300, so ground between 100 and -200 is found.
  // Without a hit the place stays as it was.
  const Hit hit = Physics::Cast({{origin.x, 100, origin.z}, {0, -1, 0}}, 300, groundLayer);
  return hit ? hit.point : origin;
}
void MinoControl::SetGroundPos(Object& object) { object.SetPos(GetGroundPos(object.Pos())); }

// ---------------------------------------------------------------- what befalls my character

void MinoControl::OnMinoSet(MinoData& mino) {
  // Skills are built for every player's record; what follows concerns mine alone.
  SkillControl::BuildUserSkill(mino);
  if (mino.type != MinoData::MY) return;
  SkillControl::CheckAlarm();
  LockControl::SetValue("LEVEL", GetLevel());
  OnLevelChange();
}
void MinoControl::OnMyChange(MinoData& mine, const std::string& field) {
  // Shows only the gain and moves the mark along: with savedExp 100 and exp 130 it reports 30, and
  // the next gain counts from 130.
  if (field == "exp") LogMessageUI::Show("EXP", mine.exp - std::exchange(mine.savedExp, mine.exp));
}

void MinoControl::OnMyState(const SIMULATE_STATE& state) {
  if (state != SIMULATE_STATE::DEAD) return;
  TargetControl::SetTarget({});  // whoever falls aims at nobody
  if (PlaceControl::IsInRun() || PlaceControl::Type.Current() == PLACE_TYPE::PVP) return;  // its end tells by itself
  CharacterNeeds::showFallDown();
}

void MinoControl::OnPlaceType(const PLACE_TYPE&) {
  // Looks at the state again in the new place: a death that was passed over in a run is told once
  // he is elsewhere.
  OnMyState(MyMinoData()->characterData->State().Current());
  MyMino()->ResetExplorationState();
}

// ---------------------------------------------------------------- levels

int MinoControl::GetLevel() { return GetLevel(MyMinoData()->exp); }
int64_t MinoControl::GetNextLevelExp() { return GetNextLevelExp(MyMinoData()->exp); }

float MinoControl::GetExpValue() {
  const int64_t exp = MyMinoData()->exp, start = GetStartLevelExp(exp), next = GetNextLevelExp(exp);
  // With a level from 100 to 300, exp 150 gives 0.25. Where no higher bound follows, the result is
  // 0.
  return next > start ? static_cast<float>(exp - start) / static_cast<float>(next - start) : 0;
}
// Here exp is an amount, not the total: 50 within a level 200 wide gives 0.25.
float MinoControl::GetExpPercentFromCurrentLevel(int64_t exp) {
  const auto level = GetCurrentMinoAssetData(),
             next = MinoAssetData::GetDataWithoutError(std::to_string(GetLevel() + 1));
  return level && next && next->exp > level->exp ? static_cast<float>(exp) / static_cast<float>(next->exp - level->exp)
                                                 : 0;
}
Ptr<MinoAssetData> MinoControl::GetCurrentMinoAssetData() {
  return MinoAssetData::GetDataWithoutError(std::to_string(GetLevel()));
}

void MinoControl::OnLevel() {
  // Effects of the new level come first, so whoever reacts to the lock or to OnLevelChange finds
  // them built.
  EffectValueBuildControl::BuildMinoEffect(*MyMinoData(), true);
  LockControl::SetValue("LEVEL", GetLevel());
  OnLevelChange();
}
void MinoControl::LevelDown() { OnLevel(); }
void MinoControl::LevelUp() {
  // Read before OnLevel overwrites the lock's value with the new level.
  const int before = LockControl::GetValue("LEVEL");
  OnLevel();
  // If a level already waits, only the newest is noted. From 4 to 5 and on to 6 within the delay,
  // celebrated stays 4 and a single popup shows 4 and 6.
  if (std::exchange(uncelebrated, GetLevel())) return;
  celebrated = before;
  blow.End();  // of one that a reward has brought along
  blow = CelebrateAfterBlow();
}
void MinoControl::CelebrateLevel() {
  const int level = std::exchange(uncelebrated, 0);
  // Opens nothing if the level has changed again since it was noted, as after a LevelDown.
  if (level && level == GetLevel())
    OpenByName("CharacterLvupPopup.Open(" + std::to_string(celebrated) + "," + std::to_string(level) + ")");
}
